#include "tests/shop/business.h"

#include <QUuid>

namespace zeq {

QString Ask::staffId() const {
    return textOf(staff, "id");
}
QString Ask::deviceId() const {
    return textOf(device, "id");
}
QString Ask::branchId() const {
    return textOf(device, "branch_id");
}

QString newId() {
    return QUuid::createUuid().toString(QUuid::WithoutBraces);
}

QString textOf(const Json& object, const char* key) {
    if (!object.is_object()) return {};
    auto member = object.find(key);
    return member != object.end() && member->is_string() ? member->get<QString>() : QString();
}

qint64 integerOf(const Json& object, const char* key, qint64 otherwise) {
    if (!object.is_object()) return otherwise;
    auto member = object.find(key);
    return member != object.end() && member->is_number_integer() ? member->get<qint64>() : otherwise;
}

}  // namespace zeq
