/*
 * Turns records of the feed into rows of the till's mirror tables, by a list that says for each
 * kind which member goes into which column and through which reader. describeFormats gives what is
 * special to a kind, and addColumns then adds the remaining columns of its table with readers
 * chosen by column type. findEntityFormat looks up a kind, and readEntity runs its readers in
 * their order until one refuses. The list and its index are built at first use and don't change
 * afterwards, so pointers into them stay good.
 */
#include "app/sync/entity_formats.h"

#include <QHash>
#include <algorithm>

#include "app/core/literals.h"
#include "app/database/mirrors.h"

namespace zeq {

using namespace pulled;

namespace {

void list(const Fields& record, const char* key) {
    if (!record.member(key).is_array()) record.refuse(key);
}

// The array is kept whole as JSON text in one column; its entries aren't looked at.
Json listAsReceived(const Fields& record, const char* key) {
    list(record, key);
    return jsonText(record.member(key));
}

Json resourceKind(const Fields& record, const char* key) {
    const QString kind = record.text(key);
    if (kind != u"staff" && kind != u"room") record.refuse(key);
    return kind;
}

// Both ends count: 0 and 6 pass, -1 and 7 are refused.
Json weekday(const Fields& record, const char* key) {
    const qint64 day = record.integer(key);
    if (day < 0 || day > 6) record.refuse(key);
    return day;
}

/// Of a price, added to it or in it: never below nothing, never more than the whole.
Json taxShare(const Fields& record, const char* key) {
    const qint64 share = record.integer(key);
    // With a denominator of 100, shares of 0 and 100 pass and 101 is refused. The numerator is the
    // one that is named as wrong.
    if (share < 0 || share > record.integer("rate_denominator")) record.refuse(key);
    return share;
}

Json productOfRoute(const Fields& record, const char* key) {
    const auto product = record.optionalText(key);
    // A route has to name a product or a category, since its natural keys need one of the two
    // besides the branch. The check sits with the product, but it is the category that is named as
    // wrong.
    if (!product && !record.has("category_id")) record.refuse("category_id");
    return optionalText(record, key);
}

Json targetType(const Fields& record, const char* key) {
    return record.optionalText(key).value_or(u"all"_s);
}

/// As the server wrote it: 2.5 stays "2.5".
QString figureText(const Json& value) {
    if (value.is_null()) return u"0"_s;
    // jsonText would put quotes around a string, so that is taken as it is: "2.50" keeps its last
    // zero.
    return value.is_string() ? value.get<QString>() : jsonText(value);
}

// `line` picks what is stored of each entry, and other members are dropped. One entry that isn't
// an object refuses the whole record under the list's key. An empty list becomes "[]".
template <class Line>
Json documentLines(const Fields& record, const char* key, Line line) {
    list(record, key);
    Json lines = Json::array();
    for (const Json& entry : record.member(key)) {
        if (!entry.is_object()) record.refuse(key);
        lines.push_back(line(Fields(entry, record.path())));
    }
    return jsonText(lines);
}

Json receiptLines(const Fields& record, const char* key) {
    return documentLines(record, key, [](const Fields& line) {
        // A second view of the same line, so that the leniency holds for the cost alone and the
        // product is still read strictly.
        const Fields cost(line.json(), line.path(), Fields::lenient);
        return Json{{"product_id", line.text("product_id")},
                    {"quantity_received", figureText(line.member("quantity_received"))},
                    {"unit_cost_amount", cost.optionalInteger("unit_cost_amount").value_or(0)}};
    });
}

Json transferLines(const Fields& record, const char* key) {
    return documentLines(record, key, [](const Fields& line) {
        Json result{{"product_id", line.text("product_id")}};
        for (const char* figure : {"quantity_requested", "quantity_dispatched", "quantity_received"})
            result[figure] = figureText(line.member(figure));
        // A line without a note gets an empty text, so each stored line bears the same five
        // members.
        result["discrepancy_note"] =
            line.has("discrepancy_note") ? line.member("discrepancy_note") : Json("");
        return result;
    });
}

/// What doesn't follow from the tables' columns.
std::vector<EntityFormat> describeFormats() {
    // A kind with nothing but its name takes all from its table's columns. A third value in a key
    // is the column where it differs from the member: a receipt's "destination_storage_id" goes to
    // "storage_id". The order of natural keys matters: a kitchen route with a category is compared
    // by branch and category, and by branch and product only when it has no category. Owned rows
    // go when their record is deleted, as a dining table's states, reservations and open orders
    // do.
    return {
        {"branch",
         {{"sales_channels", textList},
          {"location_latitude", optionalDecimal},
          {"location_longitude", optionalDecimal}}},
        {"tax_category"},
        {"tax_rule", {{"rate_numerator", taxShare}}},
        {"product_category"},
        {"product",
         {{"sku", textOrEmpty},
          {"tax_category_id", textOrEmpty},
          {"excise_stamp_required", flagOrFalse},
          {"tag_ids", textListOrEmpty}},
         {},
         {{"mirror_barcodes", "product_id"}}},
        {"barcode", {}, {{"code"}}},
        {"payment_method"},
        {"storage"},
        {"stock", {{"quantity", quantity, "quantity_micro"}}},
        {"operational_policy", {{"service_charge_basis_points", integerOrZero}}},
        {"customer_loan_balance"},
        {"dining_table",
         {},
         {},
         {{"mirror_table_states", "table_id"},
          {"mirror_table_reservations", "table_id"},
          {"mirror_open_table_orders", "table_id"}}},
        {"dining_table_state"},
        {"table_reservation"},
        {"staff", {{"role_ids", textListOrEmpty}}},
        {"roles", {{"is_system", flagOrFalse}, {"permissions", textListOrEmpty}}},
        {"supplier"},
        {"tag"},
        {"discount_rule", {{"target_type", targetType}, {"target_ids", textListOrEmpty}}},
        {"member_tier"},
        {"kitchen_route",
         {{"product_id", productOfRoute}},
         {{"branch_id", "category_id"}, {"branch_id", "product_id"}}},
        {"open_table_order", {{"lines", listAsReceived}}},
        {"booking_resource", {{"kind", resourceKind}, {"service_ids", textListOrEmpty}}},
        {"branch_hours", {{"weekday", weekday}}, {{"branch_id", "weekday"}}},
        {"appointment",
         {{"customer_phone", textOrEmpty}, {"note", textOrEmpty}, {"deposit_amount", integerOrZero}},
         {},
         {{"mirror_appointment_services", "appointment_id"}}},
        {"appointment_service", {{"sort", integerOrZero}}},
        {"item_pause", {}, {{"branch_id", "product_id"}}},
        {"order_number",
         {{"business_date", businessDate}, {"prefix", textOrEmpty}, {"summary", textOrEmpty}}},
        {"table_assignment", {{"business_date", businessDate}}},
        {"transfer", {{"lines", transferLines}, {"note", textOrEmpty}, {"cancelled_reason", textOrEmpty}}},
        {"goods_receipt",
         {{"lines", receiptLines},
          {"supplier_id", textOrEmpty},
          {"destination_storage_id", text, "storage_id"},
          {"supplier_document_number", textOrEmpty, "paper_number"}}},
    };
}

PulledReader readerFor(const FieldType* type) {
    const bool isOptional = type->nullable;
    // Instants are told by their type itself, before the SQL type is looked at: in a TEXT column
    // they would otherwise be read as plain text.
    if (type == &fieldType<Instant>()) return time;
    if (type == &fieldType<std::optional<Instant>>()) return optionalTime;
    if (qstrcmp(type->sqlType, "TEXT") == 0) return isOptional ? optionalText : text;
    if (type->flag) return flag;
    // Whatever is left is read as an integer. A column that holds something else needs a key of
    // its own in describeFormats, as "location_latitude" has.
    return isOptional ? optionalInteger : integer;
}

/// The server's name for a column is the same, without the till's "server_" before it.
void addColumns(EntityFormat& format) {
    // Without the closing zero this is 7, so a column "server_x" is read from the member "x".
    constexpr size_t own = sizeof("server_") - 1;
    for (const Column& column : format.table->columns()) {
        const auto isColumn = [&](const PulledKey& key) { return qstrcmp(key.column, column.name) == 0; };
        // The generation is the till's own count and is set when the row is written. Described
        // keys are compared by column, not by member: "quantity_micro" is already filled from
        // "quantity" and mustn't be read a second time.
        if (isColumn({"generation", nullptr}) || std::ranges::any_of(format.keys, isColumn)) continue;
        const bool isServers = qstrncmp(column.name, "server_", own) == 0;
        // The key points into the column's name and copies nothing, so the table has to live as
        // long as the format.
        format.keys.push_back(
            {isServers ? column.name + own : column.name, readerFor(column.type), column.name});
    }
}

}  // namespace

const std::vector<EntityFormat>& entityFormats() {
    static const std::vector<EntityFormat> all = [] {
        auto formats = describeFormats();
        for (EntityFormat& format : formats) {
            // The table has to be set first, as addColumns goes through its columns.
            format.table = &mirrorTableFor(QString::fromUtf8(format.kind));
            addColumns(format);
        }
        return formats;
    }();
    return all;
}

const EntityFormat* findEntityFormat(const QString& kind) {
    // The index points into the vector of entityFormats, which is complete before the first
    // pointer is taken.
    static const QHash<QString, const EntityFormat*> byKind = [] {
        QHash<QString, const EntityFormat*> formats;
        for (const EntityFormat& format : entityFormats())
            formats.insert(QString::fromUtf8(format.kind), &format);
        return formats;
    }();
    return byKind.value(kind);
}

Json readEntity(const EntityFormat& format, const Json& entity) {
    const Fields record(entity, QString::fromUtf8(format.kind));
    Json::object_t row;
    // One place more is for the generation, which is added before the row is stored.
    row.reserve(format.keys.size() + 1);
    for (const PulledKey& key : format.keys) {
        Json value = key.read(record, key.key);
        // Each column comes once: no need to look for it.
        row.emplace_back(key.column, std::move(value));
    }
    return row;
}

}  // namespace zeq
