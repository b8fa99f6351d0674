/*
 * Defines the preview tables and the functions that create them and detect them in a database.
 * previewTables gathers pointers to the static Table objects, addPreviewTables runs the create
 * statement of each, and hasPreviewTables looks up the first one in the SQLite schema.
 * previewOnlyRefusal turns that answer into a message for the user. A new preview table takes
 * effect only once it is added to the list as well as given a tableOf specialisation.
 */
#include "app/database/rows/preview.h"
#include "app/core/literals.h"
#include "app/database/preview_tables.h"
#include "app/database/table.h"

namespace zeq {

// The order lines are one column of this row, so a change to a line rewrites the whole value.
// created_at, submitted_at and cancelled_at are separate, so a cancelled order can still show when
// it was submitted.
template <>
const Table& tableOf<PurchaseOrderRow>() {
    using Row = PurchaseOrderRow;
    static const Table table("preview_purchase_orders", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"reference", &Row::reference},
                                 {"supplier_id", &Row::supplierId},
                                 {"storage_id", &Row::storageId},
                                 {"note", &Row::note},
                                 {"cancel_reason", &Row::cancelReason},
                                 {"status", &Row::status},
                                 {"lines", &Row::lines},
                                 {"created_at", &Row::createdAt},
                                 {"expected_on", &Row::expectedOn},
                                 {"submitted_at", &Row::submittedAt},
                                 {"cancelled_at", &Row::cancelledAt},
                             });
    return table;
}

// The key is bundle_id with position, not product_id. Bundle b1 can hold the same product at
// positions 1 and 2, but not two components at position 1, so reordering has to avoid two rows
// briefly sharing a position.
template <>
const Table& tableOf<BundleComponentRow>() {
    using Row = BundleComponentRow;
    static const Table table("preview_bundle_components", {"bundle_id", "position"},
                             {
                                 {"bundle_id", &Row::bundleId},
                                 {"position", &Row::position},
                                 {"product_id", &Row::productId},
                                 {"quantity", &Row::quantity},
                             });
    return table;
}

// started_at, closed_at and settled_at are stored separately from status, so a change of status
// has to write the matching time itself.
template <>
const Table& tableOf<ConsignmentRow>() {
    using Row = ConsignmentRow;
    static const Table table("preview_consignments", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"reference", &Row::reference},
                                 {"supplier_id", &Row::supplierId},
                                 {"storage_id", &Row::storageId},
                                 {"note", &Row::note},
                                 {"status", &Row::status},
                                 {"lines", &Row::lines},
                                 {"started_at", &Row::startedAt},
                                 {"closed_at", &Row::closedAt},
                                 {"settled_at", &Row::settledAt},
                             });
    return table;
}

// ColumnRole::onlyRow on id marks this as a table for one program, so its values apply to the
// whole database and carry no branch or member column.
template <>
const Table& tableOf<LoyaltyProgramRow>() {
    using Row = LoyaltyProgramRow;
    static const Table table("preview_loyalty_programs", {"id"},
                             {
                                 {"id", &Row::id, ColumnRole::onlyRow},
                                 {"name", &Row::name},
                                 {"active", &Row::active},
                                 {"unit_amount", &Row::unitAmount},
                                 {"points_per_unit", &Row::pointsPerUnit},
                                 {"min_redeem_points", &Row::minRedeemPoints},
                                 {"point_value", &Row::pointValue},
                                 {"adjustment_reasons", &Row::adjustmentReasons},
                                 {"owner_threshold", &Row::ownerThreshold},
                                 {"version", &Row::version},
                             });
    return table;
}

// The key is number, marked ColumnRole::numbered, instead of an id. reversed_number is a plain
// column in which an entry can name another entry by its number, so entries must not be
// renumbered.
template <>
const Table& tableOf<PointsEntryRow>() {
    using Row = PointsEntryRow;
    static const Table table("preview_points_entries", {"number"},
                             {
                                 {"number", &Row::number, ColumnRole::numbered},
                                 {"member_id", &Row::memberId},
                                 {"points", &Row::points},
                                 {"kind", &Row::kind},
                                 {"reason", &Row::reason},
                                 {"source", &Row::source},
                                 {"reference", &Row::reference},
                                 {"reversed_number", &Row::reversedNumber},
                                 {"created_at", &Row::createdAt},
                                 {"actor_label", &Row::actorLabel},
                                 {"note", &Row::note},
                             });
    return table;
}

// The first call builds any Table in the list that is not built yet. The stored pointers stay
// valid because they refer to function-local statics. Keep the purchase orders first, or choose
// the new first entry with care, since hasPreviewTables takes it as the sign for the whole set.
const std::vector<const Table*>& previewTables() {
    static const std::vector<const Table*> tables{&tableOf<PurchaseOrderRow>(), &tableOf<ConsignmentRow>(),
                                                  &tableOf<BundleComponentRow>(),
                                                  &tableOf<LoyaltyProgramRow>(), &tableOf<PointsEntryRow>()};
    return tables;
}

// Creates the tables in list order, one statement at a time.
void addPreviewTables(Database& database) {
    for (const Table* table : previewTables())
        database.run(table->createStatement());
}

bool hasPreviewTables(Database& database) {
    // The name is bound to the placeholder instead of being joined into the SQL. sqlite_master
    // lists the objects of the database, so a count of 0 gives false and 1 gives true.
    return database.value<qint64>("SELECT COUNT(*) FROM sqlite_master WHERE name = ?",
                                  QString::fromLatin1(previewTables().front()->name())) > 0;
}

// Returns a null QString when the preview tables exist, meaning there is nothing to refuse.
// Otherwise it returns Mongolian text saying that this record is not sent to the server and so is
// not made at the register. The schema is queried on every call, so the answer follows tables
// created in the meantime.
QString previewOnlyRefusal(Database& database) {
    return hasPreviewTables(database) ? QString()
                                      : u"Энэ бүртгэл серверт илгээгддэггүй тул кассанд хийхгүй."_s;
}

}  // namespace zeq
