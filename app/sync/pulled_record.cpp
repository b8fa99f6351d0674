/*
 * Turns single members of a record from the server into the JSON values that the mirror tables
 * hold. The strict readers refuse a member of the wrong form, and the optional ones fall back on
 * null, zero, false or an empty text where it is missing. Times become whole seconds since 1970,
 * and a list becomes one JSON text. No state is kept between calls, so the readers can run in any
 * order.
 */
#include "app/sync/pulled_record.h"

#include "app/core/text.h"

namespace zeq::pulled {

namespace {

template <class T>
Json orNull(const std::optional<T>& value) {
    return value ? Json(*value) : Json();
}

/// Times without a zone are the till's own; a bare date is its first moment.
std::optional<Instant> momentOf(const QString& text) {
    if (const auto moment = parseIso(text)) return moment;
    // Reached when the text doesn't parse as it stands: 2024-05-01T09:30:00 is taken as 09:30 at
    // +08:00, which is 01:30 UTC.
    if (const auto moment = parseIso(text + u"+08:00"_s)) return moment;
    if (const auto day = parseDay(text)) return startOfDay(*day);
    return {};
}

// `refuse` has to throw, as the moment is dereferenced right after it. Fractions are floored, not
// cut: 12.7 seconds become 12, and half a second before 1970 becomes -1.
Json storedTime(const Fields& record, const char* key, const QString& text) {
    const auto moment = momentOf(text);
    // An offset can push the last day of 9999 past what the database takes.
    if (!moment || businessDay(*moment).year() > 9999) record.refuse(key);
    return std::chrono::floor<std::chrono::seconds>(*moment).time_since_epoch().count();
}

Json listText(const std::vector<QString>& texts) {
    return jsonText(Json(texts));
}

}  // namespace

// Texts make up most of a feed: they pass through as they are, without a QString between.
Json text(const Fields& record, const char* key) {
    const Json& value = record.member(key);
    if (!value.is_string()) record.refuse(key);
    return value;
}
Json optionalText(const Fields& record, const char* key) {
    return record.has(key) ? text(record, key) : Json();
}
Json textOrEmpty(const Fields& record, const char* key) {
    return record.has(key) ? text(record, key) : Json("");
}
Json integer(const Fields& record, const char* key) {
    return record.integer(key);
}
Json optionalInteger(const Fields& record, const char* key) {
    return orNull(record.optionalInteger(key));
}
Json integerOrZero(const Fields& record, const char* key) {
    return record.optionalInteger(key).value_or(0);
}
Json flag(const Fields& record, const char* key) {
    return record.flag(key);
}
Json flagOrFalse(const Fields& record, const char* key) {
    return record.optionalFlag(key).value_or(false);
}
Json time(const Fields& record, const char* key) {
    return storedTime(record, key, record.text(key));
}
Json optionalTime(const Fields& record, const char* key) {
    return record.has(key) ? time(record, key) : Json();
}
Json textList(const Fields& record, const char* key) {
    if (!record.has(key)) record.refuse(key);
    return listText(record.texts(key));
}
Json textListOrEmpty(const Fields& record, const char* key) {
    return listText(record.texts(key));
}
// 2.5 is stored as the text 2.500000. Anything that is no number goes to `optionalText`, which
// gives null for a missing member and refuses what isn't text.
Json optionalDecimal(const Fields& record, const char* key) {
    const Json& value = record.member(key);
    if (!value.is_number()) return optionalText(record, key);
    return QString::number(value.get<double>(), 'f', 6);
}
Json quantity(const Fields& record, const char* key) {
    return record.quantity(key).value;
}
// The day is taken as written, with no change of zone: 2024-05-01T23:30:00Z gives 2024-05-01.
Json businessDate(const Fields& record, const char* key) {
    return record.text(key).left(10);
}

}  // namespace zeq::pulled
