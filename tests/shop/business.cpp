/*
 * Small helpers that the answers share: they read fields of a request, make ids and money objects,
 * and fetch records that must exist.
 */
#include "tests/shop/business.h"

#include <QUuid>

namespace zeq::shop {

QString Ask::text(const char* key) const {
    return textOf(body, key);
}
QString Ask::staffId() const {
    return textOf(staff, "id");
}
QString Ask::deviceId() const {
    return textOf(device, "id");
}
QString Ask::branchId() const {
    return textOf(device, "branch_id");
}

Json Ask::actor() const {
    QString named = text("staff_id");
    return orNull(named.isEmpty() ? staffId() : named);
}

QString newId() {
    return QUuid::createUuid().toString(QUuid::WithoutBraces);
}

QString derivedId(const QString& text) {
    return sampleId(text);
}

Json moneyJson(qint64 tugriks) {
    return {{"amount", tugriks}, {"currency", "MNT"}, {"exponent", 0}};
}

qint64 moneyOf(const Json& object, const char* key) {
    // A missing key counts as 0 as well.
    auto member = object.find(key);
    return member == object.end() ? 0 : integerOf(*member, "amount");
}

Json orNull(const QString& text) {
    return text.isEmpty() ? Json() : Json(text);
}

const Json& needed(Ask& ask, const char* kind, const QString& id) {
    // For the kind product the refusal is 404 with product.not_found. The reference points into
    // the book, so it shows later writes to that record and ends when the record is removed.
    if (const Json* record = ask.book().find(QLatin1StringView(kind), id)) return *record;
    throw Refused{404, QLatin1StringView(kind) + u".not_found"_s, id};
}

}  // namespace zeq::shop
