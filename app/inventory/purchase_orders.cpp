/*
 * Keeps purchase orders as rows of a preview table, with the lines of each order as JSON in one
 * column. Reading goes through orderFrom and writing through put, which must agree on every field.
 * An order begins as a draft or as submitted, takes goods in one or more deliveries until nothing
 * is awaited, and ends as received or cancelled. Each change by a person is checked first and
 * answered with a Refusal if it can't be made; takeGoods belongs to the booking of a receipt and
 * returns none.
 */
#include "app/inventory/purchase_orders.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/preview.h"
#include "app/inventory/document_numbers.h"
#include "app/inventory/entry_lines.h"
#include "app/inventory/storage.h"
#include "app/inventory/supplier.h"
#include "app/server/staff_access.h"

namespace zeq {

using Status = PurchaseOrderStatus;

namespace {

const Refusal notDraft{u"Зөвхөн ноорог захиалгыг өөрчилнө."_s, {}};

// Quantities and costs are stored as the raw integers of their types, so 2.5 units stand as 2500.
// The keys must match those that orderFrom reads.
Json linesToJson(const std::vector<PurchaseOrderLine>& lines) {
    Json list = Json::array();
    for (const PurchaseOrderLine& line : lines)
        list.push_back({{"product_id", line.productId},
                        {"quantity", line.quantity.value},
                        {"received", line.received.value},
                        {"unit_cost", line.unitCost.value}});
    return {{"lines", std::move(list)}};
}

// Lenient towards what is stored: an unknown status reads as a draft, and lines that aren't valid
// JSON give an order without lines.
PurchaseOrder orderFrom(const PurchaseOrderRow& row) {
    PurchaseOrder order{.id = row.id,
                        .reference = row.reference,
                        .supplierId = row.supplierId,
                        .storageId = row.storageId,
                        .note = row.note,
                        .cancelReason = row.cancelReason,
                        .status = fromWire<Status>(row.status).value_or(Status::draft),
                        .createdAt = row.createdAt,
                        .expectedOn = row.expectedOn ? parseDay(*row.expectedOn) : std::nullopt,
                        .submittedAt = row.submittedAt,
                        .cancelledAt = row.cancelledAt};
    const Json document = parseJson(row.lines.toUtf8()).value_or(Json());
    for (const Fields& line : Fields(document, {}).objects("lines"))
        order.lines.push_back({line.text("product_id"), Thousandths(line.integer("quantity")),
                               Thousandths(line.integer("received")), Tugriks(line.integer("unit_cost"))});
    return order;
}

std::vector<PurchaseOrder> readOrders(Database& database) {
    std::vector<PurchaseOrder> orders;
    // A database without the preview tables has no orders; the query below would fail there.
    if (!hasPreviewTables(database)) return orders;
    // The reference settles the order of those created at the same moment.
    for (const auto& row : database.all<PurchaseOrderRow>("ORDER BY created_at DESC, reference DESC"))
        orders.push_back(orderFrom(row));
    return orders;
}

}  // namespace

PurchaseOrders::PurchaseOrders(Database& database, const Host& host)
    : database_(database), host_(host), all_(database, readOrders) {}

std::optional<PurchaseOrder> PurchaseOrders::find(const QString& id) const {
    const auto row = database_.find<PurchaseOrderRow>(id);
    return row ? std::optional(orderFrom(*row)) : std::nullopt;
}

void PurchaseOrders::put(const PurchaseOrder& order) {
    database_.put(PurchaseOrderRow{
        order.id, order.reference, order.supplierId, order.storageId, order.note, order.cancelReason,
        wireText(order.status), jsonText(linesToJson(order.lines)), order.createdAt,
        order.expectedOn ? std::optional(dayText(*order.expectedOn)) : std::nullopt, order.submittedAt,
        order.cancelledAt});
}

std::optional<Refusal> PurchaseOrders::save(const PurchaseOrderDraft& draft, bool isSent) {
    if (auto refusal = supplyRefusal(host_, u"po"_s, draft.supplierId, draft.storageId, draft.lines,
                                     u"Захиалах бараа нэмээгүй байна."_s))
        return refusal;
    // A draft with an id that isn't stored is treated as new, but keeps that id.
    const auto stored = draft.id.isEmpty() ? std::nullopt : find(draft.id);
    // Once sent, an order can't be rewritten, since the lines below start again with nothing
    // received.
    if (stored && stored->status != Status::draft) return notDraft;
    // The number and the time of creation survive a rewrite, so the order keeps its place in the
    // list.
    PurchaseOrder order{.id = draft.id,
                        .reference = stored ? stored->reference : QString(),
                        .supplierId = draft.supplierId,
                        .storageId = draft.storageId,
                        .note = draft.note.trimmed(),
                        .status = isSent ? Status::submitted : Status::draft,
                        .createdAt = stored ? stored->createdAt : now(),
                        .expectedOn = draft.expectedOn,
                        .submittedAt = isSent ? std::optional(now()) : std::nullopt};
    // A line without a cost is stored with a cost of 0.
    for (const StockQuantityLine& line : draft.lines)
        order.lines.push_back({line.productId, line.quantity, {}, line.unitCost.value_or(Tugriks())});
    // The number is drawn in the same transaction that stores the order, so a failed write doesn't
    // leave one of them without the other. The id follows from the number: "PO-0001" gives
    // "po-0001".
    database_.transaction([&] {
        if (order.reference.isEmpty()) order.reference = countedDocumentNumber(database_, u"PO"_s);
        if (order.id.isEmpty()) order.id = order.reference.toLower();
        put(order);
    });
    return {};
}

std::optional<Refusal> PurchaseOrders::cancel(const QString& id, const QString& reason) {
    if (const auto refusal = permissionRefusal(host_, Permission::purchasingWrite))
        return Refusal{*refusal, {}};
    if (reason.trimmed().isEmpty()) return Refusal{u"Цуцлах шалтгаанаа бичнэ үү."_s, u"po-cancel-reason"_s};
    auto order = find(id);
    // Drafts can be cancelled as well as orders under way; what is received or cancelled already
    // stays as it is.
    if (!order || order->isOver()) return notDraft;
    order->status = Status::cancelled;
    order->cancelledAt = now();
    order->cancelReason = reason.trimmed();
    put(*order);
    return {};
}

std::optional<Refusal> PurchaseOrders::deleteDraft(const QString& id) {
    if (const auto refusal = permissionRefusal(host_, Permission::purchasingWrite))
        return Refusal{*refusal, {}};
    const auto order = find(id);
    // Only a draft disappears for good. An order that was sent keeps its row and can at most be
    // cancelled.
    if (!order || order->status != Status::draft) return notDraft;
    database_.remove<PurchaseOrderRow>(id);
    return {};
}

bool PurchaseOrders::awaitsGoods(const QString& id) const {
    const auto order = find(id);
    return order && order->isAwaited();
}

void PurchaseOrders::takeGoods(const QString& id, const std::vector<StockQuantityLine>& goods) {
    // The order must exist: value() throws otherwise, and the surrounding transaction with it.
    PurchaseOrder order = find(id).value();
    // Adds to what came before, so deliveries of 4 and then 6 fill a line of 10. Several entries
    // of one product add up, and products that no line names are passed over.
    for (PurchaseOrderLine& line : order.lines)
        for (const StockQuantityLine& each : goods)
            if (each.productId == line.productId) line.received = line.received + each.quantity;
    // Awaited stops at 0, so a line that got more than was ordered counts as filled and doesn't
    // make up for another that is short.
    const bool isWhole = std::ranges::all_of(
        order.lines, [](const PurchaseOrderLine& line) { return line.awaited().isZero(); });
    order.status = isWhole ? Status::received : Status::partiallyReceived;
    put(order);
}

}  // namespace zeq
