/*
 * Describes the tables for stock levels, suppliers, transfers, goods receipts, storages, movements
 * and deliveries. The mirror tables carry server_updated_at and generation, while the local ones
 * carry registration instead. Some things have a table of both kinds, with similar but not equal
 * columns, so a query or row type for one can't simply be used for the other. Each description is
 * a function's static object: it is built once, and the returned reference stays good until the
 * program shuts down.
 */
#include "app/database/rows/stock.h"

#include "app/database/table.h"

namespace zeq {

template <>
const Table& tableOf<MirrorStockLevelRow>() {
    using Row = MirrorStockLevelRow;
    // A level is identified by id here, while product_id and storage_id are plain columns. In
    // stock_level_answers those two are part of the key, so a row there can't be matched to one
    // here by key alone.
    static const Table table("mirror_stock_levels", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"product_id", &Row::productId},
                                 {"storage_id", &Row::storageId},
                                 {"quantity_micro", &Row::quantityMicro},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

template <>
const Table& tableOf<MirrorSupplierRow>() {
    using Row = MirrorSupplierRow;
    // Neither code nor registration_number is part of the key; a supplier whose code changes keeps
    // its row, because id stays the same.
    static const Table table("mirror_suppliers", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"code", &Row::code},
                                 {"name", &Row::name},
                                 {"contact_name", &Row::contactName},
                                 {"phone", &Row::phone},
                                 {"email", &Row::email},
                                 {"address", &Row::address},
                                 {"registration_number", &Row::registrationNumber},
                                 {"tax_id", &Row::taxId},
                                 {"payment_terms_days", &Row::paymentTermsDays},
                                 {"note", &Row::note},
                                 {"active", &Row::active},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

template <>
const Table& tableOf<MirrorTransferRow>() {
    using Row = MirrorTransferRow;
    // The columns last_received_at and received_at are separate and must not be swapped: if both
    // members have the same type, the compiler accepts either order. The reason is spelled
    // cancelled_reason here but cancel_reason in local_transfers. Unlike most mirror tables in
    // this file, this one has no version column.
    static const Table table("mirror_transfers", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"reference", &Row::reference},
                                 {"from_storage_id", &Row::fromStorageId},
                                 {"to_storage_id", &Row::toStorageId},
                                 {"status", &Row::status},
                                 {"note", &Row::note, "''"},
                                 {"lines", &Row::lines},
                                 {"created_at", &Row::createdAt},
                                 {"dispatched_at", &Row::dispatchedAt},
                                 {"last_received_at", &Row::lastReceivedAt},
                                 {"received_at", &Row::receivedAt},
                                 {"cancelled_at", &Row::cancelledAt},
                                 {"cancelled_reason", &Row::cancelledReason, "''"},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

template <>
const Table& tableOf<MirrorGoodsReceiptRow>() {
    using Row = MirrorGoodsReceiptRow;
    // The lines of a receipt are one column of its row, so they are stored and replaced together
    // with the receipt. There is no version column, so code that compares versions across mirror
    // tables can't include this one.
    static const Table table("mirror_goods_receipts", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"reference", &Row::reference},
                                 {"supplier_id", &Row::supplierId},
                                 {"storage_id", &Row::storageId},
                                 {"status", &Row::status},
                                 {"paper_number", &Row::paperNumber, "''"},
                                 {"lines", &Row::lines},
                                 {"received_at", &Row::receivedAt},
                                 {"finalized_by", &Row::finalizedBy},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

template <>
const Table& tableOf<MirrorStorageRow>() {
    using Row = MirrorStorageRow;
    // The columns is_default and active are plain ones outside the key. This description therefore
    // sets no limit on how many storages of a branch are marked as default.
    static const Table table("mirror_storages", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"code", &Row::code},
                                 {"name", &Row::name},
                                 {"is_default", &Row::isDefault},
                                 {"active", &Row::active},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

template <>
const Table& tableOf<LocalStockMovementRow>() {
    using Row = LocalStockMovementRow;
    // Each movement has its own id, so two changes of the same item in the same storage stay
    // apart: a delta of 5 and one of -2 are two rows, with a sum of 3. The product column is
    // called item_id here, not product_id as in the level tables, which matters when they are
    // joined.
    static const Table table("local_stock_movements", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"item_id", &Row::itemId},
                                 {"storage_id", &Row::storageId},
                                 {"delta", &Row::delta},
                                 {"reason", &Row::reason},
                                 {"source", &Row::source},
                                 {"source_ref", &Row::sourceRef},
                                 {"occurred_at", &Row::occurredAt},
                                 {"recorded_at", &Row::recordedAt},
                                 {"actor_label", &Row::actorLabel},
                                 {"operation_id", &Row::operationId},
                                 {"registration", &Row::registration, "''"},
                             });
    return table;
}

template <>
const Table& tableOf<StockLevelAnswerRow>() {
    using Row = StockLevelAnswerRow;
    // The key is made of three columns, so one product in two storages takes two rows under the
    // same registration, and the same pair under another registration takes a third. A further
    // answer for the same three values belongs to the existing row; quantity_micro, version and
    // answered_at are what can differ in it.
    static const Table table("stock_level_answers", {"registration", "product_id", "storage_id"},
                             {
                                 {"registration", &Row::registration},
                                 {"product_id", &Row::productId},
                                 {"storage_id", &Row::storageId},
                                 {"quantity_micro", &Row::quantityMicro},
                                 {"version", &Row::version},
                                 {"answered_at", &Row::answeredAt},
                             });
    return table;
}

template <>
const Table& tableOf<LocalGoodsReceiptRow>() {
    using Row = LocalGoodsReceiptRow;
    // This table is narrower than mirror_goods_receipts: it has no supplier, status or paper
    // number, but it has actor_label and registration.
    static const Table table("local_goods_receipts", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"reference", &Row::reference},
                                 {"storage_id", &Row::storageId},
                                 {"lines", &Row::lines},
                                 {"received_at", &Row::receivedAt},
                                 {"actor_label", &Row::actorLabel},
                                 {"registration", &Row::registration, "''"},
                             });
    return table;
}

template <>
const Table& tableOf<LocalDeliveryRow>() {
    using Row = LocalDeliveryRow;
    // With registration as the whole key, there is at most one document for each registration. A
    // second delivery under the same one can't be a row of its own and has to go into that
    // document or replace it.
    static const Table table("local_deliveries", {"registration"},
                             {{"registration", &Row::registration}, {"document", &Row::document}});
    return table;
}

template <>
const Table& tableOf<LocalTransferRow>() {
    using Row = LocalTransferRow;
    // The content is kept in document, where mirror_transfers has lines, and there is no
    // last_received_at. The order of the columns differs as well, so values should be matched by
    // name and not by position. Note, cancel_reason and registration carry the SQL literal for
    // empty text, while the time columns carry none.
    static const Table table("local_transfers", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"reference", &Row::reference},
                                 {"from_storage_id", &Row::fromStorageId},
                                 {"to_storage_id", &Row::toStorageId},
                                 {"note", &Row::note, "''"},
                                 {"status", &Row::status},
                                 {"document", &Row::document},
                                 {"created_at", &Row::createdAt},
                                 {"dispatched_at", &Row::dispatchedAt},
                                 {"received_at", &Row::receivedAt},
                                 {"cancelled_at", &Row::cancelledAt},
                                 {"cancel_reason", &Row::cancelReason, "''"},
                                 {"registration", &Row::registration, "''"},
                             });
    return table;
}

}  // namespace zeq
