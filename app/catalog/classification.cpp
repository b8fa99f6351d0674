/*
 * Takes the digits 0 to 9 alone; an empty text passes neither check, and nothing here looks a code
 * up.
 */
#include "app/catalog/classification.h"

#include "app/core/text.h"

namespace zeq {

bool isClassificationCode(const QString& text) {
    static const QRegularExpression form(u"[0-9]{7}"_s);
    return matchesWhole(form, text);
}

bool isTaxProductCode(const QString& text) {
    static const QRegularExpression form(u"[0-9]{3,10}"_s);
    return matchesWhole(form, text);
}

}  // namespace zeq
