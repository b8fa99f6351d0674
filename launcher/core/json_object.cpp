/*
 * Checks times and reads optional texts out of JSON objects, so that a missing field and a
 * malformed one are told apart.
 */
#include "launcher/core/json_object.h"

#include "app/core/text.h"

namespace zeq {

void checkTime(const Fields& fields, const char* key) {
    static const QRegularExpression form(
        u"\\d{4}-\\d\\d-\\d\\dT\\d\\d:\\d\\d:\\d\\d(\\.\\d{1,9})?(Z|[+-]\\d\\d:\\d\\d)"_s);
    const auto text = fields.optionalText(key);
    // A missing time passes. The pattern alone would accept a month 13, so parseIso has to take
    // the text as well.
    if (text && !(matchesWhole(form, *text) && parseIso(*text))) fields.refuse(key);
}

QString textOrEmpty(const Fields& fields, const char* key) {
    return fields.optionalText(key).value_or(QString());
}

}  // namespace zeq
