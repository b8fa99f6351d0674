/*
 * Builds feed answers as JSON for the sync tests. A test takes a record from a shared table,
 * changes members of a copy, wraps it as an insert or a delete, and puts such changes into a page
 * as a pull would receive it. Apart from the id that an insert needs, the content isn't checked,
 * so a deliberately wrong record goes through like a right one.
 */
#include "tests/sync/feed.h"

namespace zeq::feed {

namespace {

// Parsed while the program starts, so a slip in the text ends the whole run before the tests
// begin. The ids tie records together: barcode, stock and item_pause point to product p1. Tests
// expect values worked out from these, such as 5000000 from the quantity "5", so a change here has
// to be carried over there.
const Json samples = Json::parse(R"({
"branch": {"id": "b1", "name": "Төв салбар", "timezone": "Asia/Ulaanbaatar", "sales_channels": ["register"],
    "active": true},
"tax_category": {"id": "tc1", "code": "VAT", "name": "НӨАТ", "active": true},
"tax_rule": {"id": "tr1", "tax_category_id": "tc1", "rate_numerator": 10, "rate_denominator": 100,
    "inclusive": true, "effective_from": "2024-01-01"},
"product_category": {"id": "pc1", "name": "Кофе", "sort_order": 1, "active": true},
"product": {"id": "p1", "kind": "goods", "name": "Латте", "unit": "pcs", "price_amount": 8900,
    "price_currency": "MNT", "price_exponent": 0, "track_stock": true, "active": true},
"barcode": {"id": "bc1", "product_id": "p1", "code": "8650000000011", "is_primary": true,
    "created_at": "2024-05-01T08:00:00+08:00"},
"payment_method": {"id": "pm1", "code": "cash", "kind": "cash", "display_name": "Бэлэн", "enabled": true,
    "sort_order": 1},
"storage": {"id": "s1", "branch_id": "b1", "name": "Агуулах", "is_default": true, "active": true},
"stock": {"id": "sl1", "product_id": "p1", "storage_id": "s1", "quantity": "5"},
"operational_policy": {"id": "op1", "stock_policy": "warn", "max_manual_discount_basis_points": 1000,
    "void_needs_reason": false},
"customer_loan_balance": {"id": "c1", "loan_enabled": true, "credit_limit_minor": 100000, "balance_minor": 5000,
    "entry_count": 2},
"dining_table": {"id": "t1", "branch_id": "b1", "name": "1", "zone": "Заал", "seats": 4, "position": 1,
    "active": true},
"dining_table_state": {"id": "ts1", "table_id": "t1", "branch_id": "b1", "device_id": "d1",
    "opened_at": "2024-05-01T00:00:00Z"},
"table_reservation": {"id": "r1", "branch_id": "b1", "table_id": "t1", "guest_name": "Бат", "phone": "99112233",
    "party_size": 2, "note": "", "starts_at": "2024-05-01T00:00:00Z", "ends_at": "2024-05-01T02:00:00Z",
    "state": "booked"},
"staff": {"id": "st1", "display_name": "Сараа", "status": "active"},
"roles": {"id": "ro1", "code": "cashier", "display_name": "Кассир"},
"supplier": {"id": "su1", "name": "Нийлүүлэгч", "active": true},
"tag": {"id": "tg1", "name": "Шинэ"},
"discount_rule": {"id": "dr1", "name": "Өглөө", "kind": "percent", "precedence": 1, "exclusive": false,
    "active": true},
"member_tier": {"id": "mt1", "name": "Алт", "points_enabled": true, "loan_enabled": false, "loan_limit_minor": 0,
    "currency": "MNT", "active": true},
"kitchen_route": {"id": "kr1", "branch_id": "b1", "category_id": "pc1", "station": "bar"},
"open_table_order": {"id": "oo1", "table_id": "t1", "branch_id": "b1", "state_id": "ts1", "device_id": "d1",
    "seq": 3, "lines": [{"name": "Латте", "price": 1.50}], "currency": "MNT", "exponent": 0, "total_amount": 8900},
"booking_resource": {"id": "br1", "branch_id": "b1", "kind": "room", "name": "Өрөө 1", "color": "#aabbcc",
    "sort": 1, "active": true},
"branch_hours": {"id": "bh1", "branch_id": "b1", "weekday": 1},
"appointment": {"id": "a1", "branch_id": "b1", "resource_id": "br1", "customer_name": "Болд",
    "starts_at": "2024-05-01T00:00:00Z", "ends_at": "2024-05-01T01:00:00Z", "state": "booked"},
"appointment_service": {"id": "as1", "appointment_id": "a1", "branch_id": "b1", "name": "Үс засах",
    "duration_minutes": 45, "price_amount": 25000, "price_currency": "MNT", "price_exponent": 0},
"item_pause": {"id": "ip1", "branch_id": "b1", "product_id": "p1", "paused_at": "2024-05-01T00:00:00Z",
    "device_id": "d1"},
"order_number": {"id": "on1", "branch_id": "b1", "business_date": "2024-05-01T00:00:00Z", "number": 17,
    "dine": "here", "state": "waiting", "created_at": "2024-05-01T00:00:00Z"},
"table_assignment": {"id": "ta1", "branch_id": "b1", "table_id": "t1", "business_date": "2024-05-01",
    "assigned_at": "2024-05-01T00:00:00Z"},
"transfer": {"id": "tf1", "reference": "TR-1", "from_storage_id": "s1", "to_storage_id": "s2", "status": "draft",
    "lines": [{"product_id": "p1"}], "created_at": "2024-05-01T00:00:00Z"},
"goods_receipt": {"id": "gr1", "reference": "GR-1", "destination_storage_id": "s1", "status": "draft",
    "lines": [{"product_id": "p1", "quantity_received": 2.5, "unit_cost_amount": "100", "extra": 1}],
    "received_at": "2024-05-01T00:00:00Z"}
})");

}  // namespace

// The reference stays valid for the whole run. Don't call this while statics of another source
// file are being initialised: samples may not have been parsed by then.
const Json& sample(const QString& kind) {
    static const Json complete = [] {
        Json all = samples;
        for (auto& [kind, record] : all.items()) {
            record["version"] = 1;
            // Offset and fraction both have to be dealt with by the reader: this is 00:00:00.25 in
            // UTC, stored as 1714521600.
            record["updated_at"] = "2024-05-01T08:00:00.250+08:00";
        }
        return all;
    }();
    // An unknown kind throws std::out_of_range instead of giving an empty record.
    return complete.at(kind.toStdString());
}

// The record is taken by value, so the shared sample stays as it was.
Json with(Json record, const Json& members) {
    for (const auto& [key, value] : members.items()) {
        // Since null is the sign for removal, this can't put a null into a record. Taking out an
        // absent member does nothing.
        if (value.is_null()) {
            record.erase(key);
        } else {
            // Adds the member if the record lacked it. Nested values are replaced whole: new lines
            // take the place of the old list and aren't merged into it.
            record[key] = value;
        }
    }
    return record;
}

Json insert(const QString& kind, const Json& record) {
    // The seq is 1 in each change built here; a test that needs another sets it through with(). A
    // record without an id throws at at().
    return {{"seq", 1},
            {"entity_type", kind},
            {"entity_id", record.at("id")},
            {"op", "insert"},
            {"entity", record}};
}

// A delete names its record by the id alone and has no entity member.
Json remove(const QString& kind, const QString& id) {
    return {{"seq", 1}, {"entity_type", kind}, {"entity_id", id}, {"op", "delete"}};
}

Json page(const std::vector<Json>& changes, const QString& nextCursor, bool hasMore) {
    return {{"changes", changes}, {"next_cursor", nextCursor}, {"has_more", hasMore}};
}

}  // namespace zeq::feed
