/*
 * Reads one member of a JSON object and falls back to a default where the object, the member or
 * its expected type isn't there, instead of throwing.
 */
#include "app/sample/members_of.h"

namespace zeq::sample {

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

}  // namespace zeq::sample
