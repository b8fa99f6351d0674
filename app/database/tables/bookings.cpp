/*
 * Describes the tables for bookings, and that of the branches, by pairing SQL names with members
 * of the row types. Each description is a static made at the first call. The order of a list sets
 * the order of columns and parameters in the statements, while the member pointer finds the value,
 * so the order of members in the row type does not matter. Whether a column may be NULL follows
 * from its member being optional.
 */
#include "app/database/rows/bookings.h"

#include "app/database/table.h"

namespace zeq {

// The default of service_ids carries its own single quotes because it is pasted into the SQL; it
// is the text of an empty JSON array. It serves rows that were there before the column was added.
// Insert and put name every column, so they write the member's value and do not fall back on it.
template <>
const Table& tableOf<MirrorBookingResourceRow>() {
    using Row = MirrorBookingResourceRow;
    static const Table table("mirror_booking_resources", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"kind", &Row::kind},
                                 {"staff_id", &Row::staffId},
                                 {"name", &Row::name},
                                 {"color", &Row::color},
                                 {"sort", &Row::sort},
                                 {"active", &Row::active},
                                 {"service_ids", &Row::serviceIds, "'[]'"},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// The key is id alone, so the table accepts several rows for the same branch and weekday. Nor does
// it set any order between opens_minute and closes_minute. Whoever reads the hours must allow for
// both.
template <>
const Table& tableOf<MirrorBranchHoursRow>() {
    using Row = MirrorBranchHoursRow;
    static const Table table("mirror_branch_hours", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"weekday", &Row::weekday},
                                 {"opens_minute", &Row::opensMinute},
                                 {"closes_minute", &Row::closesMinute},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// A put writes all twenty columns. To change one, such as state, read the row first: a row with
// only some members filled would overwrite the note, the deposit and the rest with its initial
// values. The ids of branch, resource, customer and order are plain columns, so SQLite does not
// check that what they point to exists.
template <>
const Table& tableOf<MirrorAppointmentRow>() {
    using Row = MirrorAppointmentRow;
    static const Table table("mirror_appointments", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"resource_id", &Row::resourceId},
                                 {"customer_id", &Row::customerId},
                                 {"customer_name", &Row::customerName},
                                 {"customer_phone", &Row::customerPhone},
                                 {"starts_at", &Row::startsAt},
                                 {"ends_at", &Row::endsAt},
                                 {"state", &Row::state},
                                 {"note", &Row::note},
                                 {"deposit_amount", &Row::depositAmount},
                                 {"deposit_currency", &Row::depositCurrency},
                                 {"deposit_exponent", &Row::depositExponent},
                                 {"deposit_method", &Row::depositMethod},
                                 {"order_id", &Row::orderId},
                                 {"device_id", &Row::deviceId},
                                 {"staff_id", &Row::staffId},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// Unlike the other mirror tables described here, this one has no version and no server_updated_at,
// only a generation. Code that handles such tables by column name gets null from Table::column for
// those two. Name and price stand in the row itself, beside product_id, and can be read without
// the product.
template <>
const Table& tableOf<MirrorAppointmentServiceRow>() {
    using Row = MirrorAppointmentServiceRow;
    static const Table table("mirror_appointment_services", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"appointment_id", &Row::appointmentId},
                                 {"branch_id", &Row::branchId},
                                 {"product_id", &Row::productId},
                                 {"name", &Row::name},
                                 {"duration_minutes", &Row::durationMinutes},
                                 {"price_amount", &Row::priceAmount},
                                 {"price_currency", &Row::priceCurrency},
                                 {"price_exponent", &Row::priceExponent},
                                 {"sort", &Row::sort},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// At most one row for an appointment, and a put replaces its lines as a whole. There is no id
// column, so storedRow, which searches by id, cannot be used on this table.
template <>
const Table& tableOf<LocalVisitRow>() {
    using Row = LocalVisitRow;
    static const Table table("local_visits", {"appointment_id"},
                             {{"appointment_id", &Row::appointmentId}, {"lines", &Row::lines}});
    return table;
}

// A column added to an existing file stands last there, wherever it is in this list. That does no
// harm, as the statements name their columns and do not rely on the order in the file. Renaming an
// entry is different: the statements would then ask for a column that an existing file does not
// have.
template <>
const Table& tableOf<MirrorBranchRow>() {
    using Row = MirrorBranchRow;
    static const Table table("mirror_branches", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"code", &Row::code},
                                 {"name", &Row::name},
                                 {"timezone", &Row::timezone},
                                 {"address_line1", &Row::addressLine1},
                                 {"address_line2", &Row::addressLine2},
                                 {"district", &Row::district},
                                 {"city", &Row::city},
                                 {"country_code", &Row::countryCode},
                                 {"phone", &Row::phone},
                                 {"sales_channels", &Row::salesChannels},
                                 {"active", &Row::active},
                                 {"fiscal_merchant_tin", &Row::fiscalMerchantTin},
                                 {"fiscal_branch_no", &Row::fiscalBranchNo},
                                 {"fiscal_district_code", &Row::fiscalDistrictCode},
                                 {"location_latitude", &Row::locationLatitude},
                                 {"location_longitude", &Row::locationLongitude},
                                 {"location_accuracy_m", &Row::locationAccuracyM},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

}  // namespace zeq
