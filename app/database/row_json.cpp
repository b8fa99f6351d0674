/*
 * Turns a row struct into JSON without knowing its type: the table's columns give each field's
 * name, offset and type, and valueOf tries the known types until one fits.
 */
#include "app/database/row_json.h"

namespace zeq {

namespace {

/// "operation_id" becomes "operationId".
std::string memberName(const char* column) {
    std::string name;
    for (const char* letter = column; *letter; ++letter) {
        // An underscore at the end has no letter to raise and stays.
        if (*letter == '_' && letter[1])
            name += char(std::toupper(*++letter));
        else
            name += *letter;
    }
    return name;
}

Json jsonOf(const QString& text) {
    return text;
}
Json jsonOf(bool flag) {
    return flag;
}
Json jsonOf(qint64 number) {
    return number;
}
Json jsonOf(Instant moment) {
    // Rounds down, before 1970 too.
    return std::chrono::floor<std::chrono::milliseconds>(moment).time_since_epoch().count();
}
template <class Unit>
Json jsonOf(Figure<Unit> figure) {
    // The bare number, without its unit.
    return figure.value;
}

template <class T>
bool write(Json& value, const FieldType* type, const void* field) {
    // The address of the type's descriptor identifies it, and only a match makes the cast below
    // valid.
    if (type == &fieldType<T>()) {
        value = jsonOf(*static_cast<const T*>(field));
    } else if (type == &fieldType<std::optional<T>>()) {
        const auto& present = *static_cast<const std::optional<T>*>(field);
        value = present ? jsonOf(*present) : Json();
    } else {
        return false;
    }
    return true;
}

template <class... T>
Json valueOf(const FieldType* type, const void* field) {
    // Stays null if none of the types fits; the fold stops at the first that does.
    Json value;
    (write<T>(value, type, field) || ...);
    return value;
}

}  // namespace

// `row` must point to the struct that the table describes, as the offsets are applied unchecked.
Json detail::rowJson(const Table& table, const void* row) {
    Json json = Json::object();
    for (const Column& column : table.columns()) {
        json[memberName(column.name)] =
            valueOf<QString, bool, qint64, Instant, Tugriks, Hundredths, Thousandths, Millionths,
                    BasisPoints>(column.type, static_cast<const char*>(row) + column.offset);
    }
    return json;
}

}  // namespace zeq
