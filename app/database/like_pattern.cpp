#include "app/database/like_pattern.h"

#include "app/core/literals.h"

namespace zeq {

QString escapeLikePattern(QString text) {
    // The backslash first, or those of the other two would be doubled.
    return text.replace(u'\\', u"\\\\"_s).replace(u'%', u"\\%"_s).replace(u'_', u"\\_"_s);
}

}  // namespace zeq
