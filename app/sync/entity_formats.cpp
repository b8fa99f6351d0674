#include "app/sync/entity_formats.h"

#include <QHash>

#include "app/core/literals.h"
#include "app/database/mirrors.h"

namespace zeq {

using namespace pulled;

namespace {

Json list(const Fields& record, const char* key) {
    if (!record.member(key).is_array()) record.refuse(key);
    return {};
}

Json listAsReceived(const Fields& record, const char* key) {
    list(record, key);
    return jsonText(record.member(key));
}

Json resourceKind(const Fields& record, const char* key) {
    const QString kind = record.text(key);
    if (kind != u"staff" && kind != u"room") record.refuse(key);
    return kind;
}

Json weekday(const Fields& record, const char* key) {
    const qint64 day = record.integer(key);
    if (day < 0 || day > 6) record.refuse(key);
    return day;
}

/// Of a price, added to it or in it: never below nothing, never more than the whole.
Json taxShare(const Fields& record, const char* key) {
    const qint64 share = record.integer(key);
    if (share < 0 || share > record.integer("rate_denominator")) record.refuse(key);
    return share;
}

Json productOfRoute(const Fields& record, const char* key) {
    const auto product = record.optionalText(key);
    if (!product && !record.has("category_id")) record.refuse("category_id");
    return optionalText(record, key);
}

Json targetType(const Fields& record, const char* key) {
    return record.optionalText(key).value_or(u"all"_s);
}

/// As the server wrote it: 2.5 stays "2.5".
QString figureText(const Json& value) {
    if (value.is_null()) return u"0"_s;
    return value.is_string() ? value.get<QString>() : jsonText(value);
}

template <class Line>
Json documentLines(const Fields& record, const char* key, Line line) {
    Json lines = Json::array();
    for (const Json& entry : record.member(key)) {
        if (!entry.is_object()) record.refuse(key);
        lines.push_back(line(Fields(entry, record.path())));
    }
    return jsonText(lines);
}

Json receiptLines(const Fields& record, const char* key) {
    return documentLines(record, key, [](const Fields& line) {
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
        result["discrepancy_note"] =
            line.has("discrepancy_note") ? line.member("discrepancy_note") : Json("");
        return result;
    });
}

const PulledKey id{"id", text}, version{"version", integer},
    updatedAt{"updated_at", time, "server_updated_at"};

std::vector<EntityFormat> describeFormats() {
    return {
        {"branch",
         {id,
          {"code", optionalText},
          {"name", text},
          {"timezone", text},
          {"address_line1", optionalText},
          {"address_line2", optionalText},
          {"district", optionalText},
          {"city", optionalText},
          {"country_code", optionalText},
          {"phone", optionalText},
          {"sales_channels", textList},
          {"active", flag},
          {"fiscal_merchant_tin", optionalText},
          {"fiscal_branch_no", optionalText},
          {"fiscal_district_code", optionalText},
          {"location_latitude", optionalDecimal},
          {"location_longitude", optionalDecimal},
          {"location_accuracy_m", optionalInteger},
          version,
          updatedAt}},
        {"tax_category",
         {id,
          {"code", text},
          {"name", text},
          {"description", optionalText},
          {"active", flag},
          version,
          updatedAt}},
        {"tax_rule",
         {id,
          {"tax_category_id", text},
          {"rate_numerator", taxShare},
          {"rate_denominator", integer},
          {"inclusive", flag},
          {"effective_from", time},
          {"effective_to", optionalTime},
          version,
          updatedAt}},
        {"product_category",
         {id,
          {"parent_id", optionalText},
          {"name", text},
          {"description", optionalText},
          {"sort_order", integer},
          {"active", flag},
          {"classification_code", optionalText},
          version,
          updatedAt}},
        {"product",
         {id,
          {"kind", text},
          {"sku", textOrEmpty},
          {"name", text},
          {"description", optionalText},
          {"category_id", optionalText},
          {"supplier_id", optionalText},
          {"tax_category_id", textOrEmpty},
          {"unit", text},
          {"price_amount", integer},
          {"price_currency", text},
          {"price_exponent", integer},
          {"cost_amount", optionalInteger},
          {"track_stock", flag},
          {"active", flag},
          {"classification_code", optionalText},
          {"tax_product_code", optionalText},
          {"excise_stamp_required", flagOrFalse},
          {"city_tax_category_id", optionalText},
          {"image_url", optionalText},
          {"tag_ids", textListOrEmpty},
          {"duration_minutes", optionalInteger},
          version,
          updatedAt},
         {},
         {{"mirror_barcodes", "product_id"}}},
        {"barcode",
         {{"code", text},
          id,
          {"product_id", text},
          {"symbology", optionalText},
          {"is_primary", flag},
          {"created_at", time, "server_created_at"}},
         {{"code"}}},
        {"payment_method",
         {id,
          {"code", text},
          {"kind", text},
          {"display_name", text},
          {"enabled", flag},
          {"sort_order", integer},
          version,
          updatedAt}},
        {"storage",
         {id,
          {"branch_id", text},
          {"code", optionalText},
          {"name", text},
          {"is_default", flag},
          {"active", flag},
          version,
          updatedAt}},
        {"stock",
         {id,
          {"product_id", text},
          {"storage_id", text},
          {"quantity", quantity, "quantity_micro"},
          version,
          updatedAt}},
        {"operational_policy",
         {id,
          {"branch_id", optionalText},
          {"stock_policy", text},
          {"max_manual_discount_basis_points", integer},
          {"void_needs_reason", flag},
          {"service_charge_basis_points", integerOrZero},
          {"service_charge_product_id", optionalText},
          version,
          updatedAt}},
        {"customer_loan_balance",
         {id,
          {"loan_enabled", flag},
          {"credit_limit_minor", integer},
          {"balance_minor", integer},
          {"entry_count", integer},
          {"last_entry_at", optionalTime},
          {"currency", optionalText}}},
        {"dining_table",
         {id,
          {"branch_id", text},
          {"name", text},
          {"zone", text},
          {"seats", integer},
          {"position", integer},
          {"active", flag},
          {"x", optionalInteger},
          {"y", optionalInteger},
          {"width", optionalInteger},
          {"height", optionalInteger},
          {"shape", optionalText},
          version,
          updatedAt},
         {},
         {{"mirror_table_states", "table_id"},
          {"mirror_table_reservations", "table_id"},
          {"mirror_open_table_orders", "table_id"}}},
        {"dining_table_state",
         {id,
          {"table_id", text},
          {"branch_id", text},
          {"device_id", text},
          {"order_id", optionalText},
          {"reservation_id", optionalText},
          {"staff_id", optionalText},
          {"opened_at", time},
          {"released_at", optionalTime},
          {"release_reason", optionalText},
          {"guests", optionalInteger},
          {"bill_requested_at", optionalTime},
          {"cleaned_at", optionalTime},
          {"device_name", optionalText},
          version}},
        {"table_reservation",
         {id,
          {"branch_id", text},
          {"table_id", text},
          {"guest_name", text},
          {"phone", text},
          {"party_size", integer},
          {"note", text},
          {"starts_at", time},
          {"ends_at", time},
          {"state", text},
          {"ended_at", optionalTime},
          version,
          updatedAt}},
        {"staff",
         {id,
          {"branch_id", optionalText},
          {"employee_code", optionalText},
          {"display_name", text},
          {"email", optionalText},
          {"phone", optionalText},
          {"job_title", optionalText},
          {"pin_hash", optionalText},
          {"status", text},
          {"role_ids", textListOrEmpty},
          version,
          updatedAt}},
        {"roles",
         {id,
          {"code", text},
          {"display_name", text},
          {"description", optionalText},
          {"is_system", flagOrFalse},
          {"permissions", textListOrEmpty},
          version,
          updatedAt}},
        {"supplier",
         {id,
          {"code", optionalText},
          {"name", text},
          {"contact_name", optionalText},
          {"phone", optionalText},
          {"email", optionalText},
          {"address", optionalText},
          {"registration_number", optionalText},
          {"tax_id", optionalText},
          {"payment_terms_days", optionalInteger},
          {"note", optionalText},
          {"active", flag},
          version,
          updatedAt}},
        {"tag", {id, {"name", text}, version, updatedAt}},
        {"discount_rule",
         {id,
          {"name", text},
          {"kind", text},
          {"percent_bp", optionalInteger},
          {"amount_minor", optionalInteger},
          {"currency", optionalText},
          {"target_type", targetType},
          {"target_ids", textListOrEmpty},
          {"precedence", integer},
          {"exclusive", flag},
          {"active", flag},
          {"starts_on", optionalText},
          {"ends_on", optionalText},
          version,
          updatedAt}},
        {"member_tier",
         {id,
          {"name", text},
          {"points_enabled", flag},
          {"loan_enabled", flag},
          {"loan_limit_minor", integer},
          {"currency", text},
          {"active", flag},
          version,
          updatedAt}},
        {"kitchen_route",
         {{"branch_id", text},
          {"category_id", optionalText},
          {"product_id", productOfRoute},
          id,
          {"station", text},
          version,
          updatedAt},
         {{"branch_id", "category_id"}, {"branch_id", "product_id"}}},
        {"open_table_order",
         {{"lines", listAsReceived},
          id,
          {"table_id", text},
          {"branch_id", text},
          {"state_id", text},
          {"device_id", text},
          {"device_name", optionalText},
          {"staff_id", optionalText},
          {"seq", integer},
          {"currency", text},
          {"exponent", integer},
          {"total_amount", integer},
          version,
          updatedAt}},
        {"booking_resource",
         {{"kind", resourceKind},
          id,
          {"branch_id", text},
          {"staff_id", optionalText},
          {"name", text},
          {"color", text},
          {"sort", integer},
          {"active", flag},
          {"service_ids", textListOrEmpty},
          version,
          updatedAt},
         {{"branch_id", "staff_id"}}},
        {"branch_hours",
         {{"branch_id", text},
          {"weekday", weekday},
          id,
          {"opens_minute", optionalInteger},
          {"closes_minute", optionalInteger},
          version,
          updatedAt},
         {{"branch_id", "weekday"}}},
        {"appointment",
         {id,
          {"branch_id", text},
          {"resource_id", text},
          {"customer_id", optionalText},
          {"customer_name", text},
          {"customer_phone", textOrEmpty},
          {"starts_at", time},
          {"ends_at", time},
          {"state", text},
          {"note", textOrEmpty},
          {"deposit_amount", integerOrZero},
          {"deposit_currency", optionalText},
          {"deposit_exponent", optionalInteger},
          {"deposit_method", optionalText},
          {"order_id", optionalText},
          {"device_id", optionalText},
          {"staff_id", optionalText},
          version,
          updatedAt},
         {},
         {{"mirror_appointment_services", "appointment_id"}}},
        {"appointment_service",
         {id,
          {"appointment_id", text},
          {"branch_id", text},
          {"product_id", optionalText},
          {"name", text},
          {"duration_minutes", integer},
          {"price_amount", integer},
          {"price_currency", text},
          {"price_exponent", integer},
          {"sort", integerOrZero}}},
        {"item_pause",
         {{"branch_id", text},
          {"product_id", text},
          id,
          {"paused_at", time},
          {"staff_id", optionalText},
          {"device_id", text}},
         {{"branch_id", "product_id"}}},
        {"order_number",
         {{"business_date", businessDate},
          id,
          {"branch_id", text},
          {"number", integer},
          {"prefix", textOrEmpty},
          {"order_id", optionalText},
          {"dine", text},
          {"state", text},
          {"summary", textOrEmpty},
          {"device_id", optionalText},
          {"staff_id", optionalText},
          {"created_at", time},
          {"ready_at", optionalTime},
          {"handed_at", optionalTime},
          version}},
        {"table_assignment",
         {{"business_date", businessDate},
          id,
          {"branch_id", text},
          {"table_id", text},
          {"staff_id", optionalText},
          {"assigned_at", time},
          {"assigned_by_staff_id", optionalText},
          {"device_id", optionalText},
          version}},
        {"transfer",
         {{"lines", list, nullptr},
          id,
          {"reference", text},
          {"from_storage_id", text},
          {"to_storage_id", text},
          {"status", text},
          {"note", textOrEmpty},
          {"lines", transferLines},
          {"created_at", time},
          {"dispatched_at", optionalTime},
          {"last_received_at", optionalTime},
          {"received_at", optionalTime},
          {"cancelled_at", optionalTime},
          {"cancelled_reason", textOrEmpty},
          updatedAt}},
        {"goods_receipt",
         {{"lines", list, nullptr},
          id,
          {"reference", text},
          {"supplier_id", textOrEmpty},
          {"destination_storage_id", text, "storage_id"},
          {"status", text},
          {"supplier_document_number", textOrEmpty, "paper_number"},
          {"lines", receiptLines},
          {"received_at", time},
          {"finalized_by", optionalText},
          updatedAt}},
    };
}

}  // namespace

const std::vector<EntityFormat>& entityFormats() {
    static const std::vector<EntityFormat> all = [] {
        auto formats = describeFormats();
        for (EntityFormat& format : formats)
            format.table = &mirrorTableFor(QString::fromUtf8(format.kind));
        return formats;
    }();
    return all;
}

const EntityFormat* findEntityFormat(const QString& kind) {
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
    row.reserve(format.keys.size() + 1);
    for (const PulledKey& key : format.keys) {
        Json value = key.read(record, key.key);
        // Each column comes once: no need to look for it.
        if (key.column) row.emplace_back(key.column, std::move(value));
    }
    return row;
}

}  // namespace zeq
