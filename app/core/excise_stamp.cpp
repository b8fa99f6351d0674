/*
 * Tests whether the text as a whole is 32 hexadecimal digits, in either case.
 */
#include "app/core/excise_stamp.h"

#include <QRegularExpression>

#include "app/core/text.h"

namespace zeq {

bool isExciseStamp(const QString& text) {
    static const QRegularExpression form(u"[A-Fa-f0-9]{32}"_s);
    return matchesWhole(form, text);
}

}  // namespace zeq
