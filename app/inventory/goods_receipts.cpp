/*
 * Books goods that come in and lists them from three places: the mirror of the server's receipts,
 * the till's own table of opening stock, and calls in the outbox that have no mirror row. post
 * checks a receipt, gives it its id and time, then saves it and writes its stock movements in one
 * transaction. A purchase goes out as two server calls, create and finalize, while opening stock
 * stays in the local table. The listing methods must agree on what counts as a receipt, so they
 * share unknownToServer and one SQL condition.
 */
#include "app/inventory/goods_receipts.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"
#include "app/database/rows/stock.h"
#include "app/inventory/document_numbers.h"
#include "app/inventory/entry_lines.h"
#include "app/inventory/stock_journal.h"

namespace zeq {

namespace {

// Keeps quantities as whole thousandths and leaves the cost out, so a local receipt reads back
// without one.
Json localLines(const std::vector<StockQuantityLine>& lines) {
    Json list = Json::array();
    for (const StockQuantityLine& line : lines)
        list.push_back({{"item_id", line.productId}, {"quantity", line.quantity.value}});
    return list;
}

// Writes quantities as decimal text, unlike localLines. A missing cost is stored as 0, so after a
// round trip through the mirror "no cost" and "cost 0" look the same.
Json mirrorLines(const std::vector<StockQuantityLine>& lines) {
    Json list = Json::array();
    for (const StockQuantityLine& line : lines) {
        list.push_back({{"product_id", line.productId},
                        {"quantity_received", formatThousandths(line.quantity)},
                        {"unit_cost_amount", line.unitCost.value_or(Tugriks()).value}});
    }
    return list;
}

// Here a missing cost or paper number is left out altogether, while a missing supplier is sent as
// null. The outbox reader below depends on these keys.
Json createBody(const GoodsReceipt& receipt) {
    Json body{{"id", receipt.id},
              {"reference", receipt.reference},
              {"supplier_id", receipt.supplierId.isEmpty() ? Json() : Json(receipt.supplierId)},
              {"destination_storage_id", receipt.storageId}};
    if (!receipt.paperNumber.isEmpty()) body["supplier_document_number"] = receipt.paperNumber;
    body["received_at"] = isoText(receipt.receivedAt);
    body["lines"] = Json::array();
    for (const StockQuantityLine& line : receipt.lines) {
        Json entry{{"product_id", line.productId}, {"quantity", formatThousandths(line.quantity)}};
        if (line.unitCost) entry["unit_cost"] = moneyJson(*line.unitCost);
        body["lines"].push_back(std::move(entry));
    }
    return body;
}

void putMirrorRow(Database& database, const GoodsReceipt& receipt, const QString& status,
                  const std::optional<QString>& finalizedBy) {
    // The row is replaced whole, so the generation it already had is carried over; a new row
    // starts at 0. savePurchase writes the same id twice and relies on this.
    const auto stored = database.find<MirrorGoodsReceiptRow>(receipt.id);
    database.put(MirrorGoodsReceiptRow{receipt.id, receipt.reference, receipt.supplierId, receipt.storageId,
                                       status, receipt.paperNumber, jsonText(mirrorLines(receipt.lines)),
                                       receipt.receivedAt, finalizedBy, now(),
                                       stored ? stored->generation : 0});
}

// The stored text is a bare array. It is wrapped in an object because Fields looks lines up by a
// key.
Json linesIn(const QString& text) {
    return {{"lines", storedJson(text)}};
}

GoodsReceipt receiptFrom(const LocalGoodsReceiptRow& row) {
    GoodsReceipt receipt{.id = row.id,
                         .reference = row.reference,
                         .storageId = row.storageId,
                         .actorLabel = row.actorLabel,
                         .receivedAt = row.receivedAt};
    const Json document = linesIn(row.lines);
    for (const Fields& line : Fields(document, {}).objects("lines"))
        receipt.lines.push_back({line.text("item_id"), Thousandths(line.integer("quantity")), {}});
    return receipt;
}

GoodsReceipt receiptFrom(const MirrorGoodsReceiptRow& row) {
    GoodsReceipt receipt{.isPurchase = true,
                         .id = row.id,
                         .reference = row.reference,
                         .storageId = row.storageId,
                         .supplierId = row.supplierId,
                         .paperNumber = row.paperNumber,
                         .finalizedBy = row.finalizedBy.value_or(QString()),
                         .receivedAt = row.receivedAt};
    const Json document = linesIn(row.lines);
    for (const Fields& line : Fields(document, {}, Fields::lenient).objects("lines")) {
        // The text is read in millionths and then brought to thousandths. A line without a
        // quantity counts as zero instead of making the whole receipt unreadable.
        const auto quantity = line.optionalQuantity("quantity_received").value_or(Millionths());
        receipt.lines.push_back({line.text("product_id"), toThousandths(quantity),
                                 Tugriks(line.optionalInteger("unit_cost_amount").value_or(0))});
    }
    return receipt;
}

/// As it was to be made at the server.
GoodsReceipt receiptFrom(const ReplayedOperation& operation) {
    // at throws when there is no body, so the caller has to check for one first, as
    // unknownToServer does.
    const Fields body(operation.payload.at("body"), {}, Fields::lenient);
    const auto textOf = [&](const char* key) { return body.optionalText(key).value_or(QString()); };
    // Takes the fields from the request that createBody wrote. If the received time is missing or
    // doesn't parse, the time of the operation stands in for it.
    GoodsReceipt receipt{.isPurchase = true,
                         .id = textOf("id"),
                         .reference = textOf("reference"),
                         .storageId = textOf("destination_storage_id"),
                         .supplierId = textOf("supplier_id"),
                         .paperNumber = textOf("supplier_document_number"),
                         .finalizedBy = operation.payload.value("staff_id", Json("")).get<QString>(),
                         .receivedAt = parseIso(textOf("received_at")).value_or(operation.occurredAt)};
    for (const Fields& line : body.optionalObjects("lines")) {
        // A line sent without a cost stays without one here, while the mirror would show 0.
        const auto cost = line.optionalObject("unit_cost");
        receipt.lines.push_back(
            {line.optionalText("product_id").value_or(QString()),
             toThousandths(line.optionalQuantity("quantity").value_or(Millionths())),
             cost ? std::optional(Tugriks(cost->optionalInteger("amount").value_or(0))) : std::nullopt});
    }
    return receipt;
}

// Used both to send a receipt and to recognise one in the outbox. The finalize call ends in
// "/finalize" and so doesn't match, which keeps one purchase from being listed twice.
const QString receiptsPath = u"/inventory/goods-receipts"_s;

// Leaves out local receipts whose id the mirror has, since those are read from there. Its
// placeholder comes first, so the registration must be the first value bound wherever this is
// used.
const QByteArray own = "registration = ? AND id NOT IN (SELECT id FROM mirror_goods_receipts)";

}  // namespace

// Goes on from the last receipt shown, not from a row count, so receipts added at the top
// meanwhile don't shift the next page.
std::vector<GoodsReceipt> GoodsReceipts::page(const GoodsReceipt* behind, int length) const {
    // Without a receipt to go on from, a date far in the future lets everything through.
    const Instant time = behind ? behind->receivedAt : startOfDay(QDate(9999, 1, 1));
    const QString reference = behind ? behind->reference : QString();
    // Time and reference are compared as a pair, and strictly, so the receipt behind which the
    // page starts isn't repeated. Receipts of the same instant are still told apart by their
    // reference.
    const QByteArray place =
        " AND (received_at, reference) < (?, ?) ORDER BY received_at DESC, reference DESC LIMIT ?";
    std::vector<GoodsReceipt> receipts;
    // Each table is asked for a full page, because all of the newest receipts may lie in one of
    // them. For a length of 20, up to 40 rows come from the tables and the final cut keeps 20.
    for (const auto& row : database_.all<MirrorGoodsReceiptRow>("WHERE 1" + place, time, reference, length))
        receipts.push_back(receiptFrom(row));
    for (const auto& row : database_.all<LocalGoodsReceiptRow>(
             "WHERE " + own + place, readRegistrationId(database_), time, reference, length))
        receipts.push_back(receiptFrom(row));
    // Receipts from the outbox don't come through SQL, so the same limit is applied to them by
    // hand.
    for (GoodsReceipt& receipt : unknownToServer()) {
        if (std::tie(receipt.receivedAt, receipt.reference) < std::tie(time, reference))
            receipts.push_back(std::move(receipt));
    }
    // Must match the ORDER BY of the queries; with another order the cut below could drop receipts
    // that no later page would show.
    std::ranges::sort(receipts, [](const GoodsReceipt& a, const GoodsReceipt& b) {
        return std::tie(a.receivedAt, a.reference) > std::tie(b.receivedAt, b.reference);
    });
    if (receipts.size() > size_t(length)) receipts.resize(length);
    return receipts;
}

// Rebuilds receipts from the calls that create them. Refused calls are marked as such, and those
// still to be replayed are not.
std::vector<GoodsReceipt> GoodsReceipts::unknownToServer() const {
    std::vector<GoodsReceipt> receipts;
    const auto add = [&](const std::vector<ReplayedOperation>& operations, bool areRefused) {
        for (const ReplayedOperation& operation : operations) {
            const Json path = operation.payload.value("path", Json(""));
            // Other calls share the outbox, so both the path and a body are required before
            // receiptFrom may read it.
            if (!path.get<QString>().endsWith(receiptsPath) || !operation.payload.contains("body")) continue;
            GoodsReceipt receipt = receiptFrom(operation);
            receipt.isRefused = areRefused;
            // A receipt that has a mirror row is already listed from there; without this it would
            // appear and be counted twice.
            if (!database_.find<MirrorGoodsReceiptRow>(receipt.id)) receipts.push_back(std::move(receipt));
        }
    };
    add(refusedOperations(database_, {u"api.call"_s}), true);
    add(operationsToReplay(database_, {u"api.call"_s}), false);
    return receipts;
}

// Adds up the same three places that page reads, with the same condition on the local table, so
// the count fits the list.
int GoodsReceipts::count() const {
    return int(unknownToServer().size()) +
           int(*database_.value<qint64>("SELECT (SELECT COUNT(*) FROM mirror_goods_receipts) + "
                                        "(SELECT COUNT(*) FROM local_goods_receipts WHERE " +
                                            own + ")",
                                        readRegistrationId(database_)));
}

// The receipt's place among the mirrored ones of its supplier, oldest first and itself included,
// so the earliest gives 1. The id decides between receipts of the same instant.
int GoodsReceipts::numberWithSupplier(const GoodsReceipt& receipt) const {
    return int(
        *database_.value<qint64>("SELECT COUNT(*) FROM mirror_goods_receipts WHERE supplier_id = ? AND "
                                 "(received_at, id) <= (?, ?)",
                                 receipt.supplierId, receipt.receivedAt, receipt.id));
}

// Takes its own copy of the receipt, fills it in and gives that back, so the caller gets the id
// and reference from the result. Both refusals come before anything is written.
std::variant<GoodsReceipt, Refusal> GoodsReceipts::post(GoodsReceipt receipt, const StockActor& actor,
                                                        const ProductList& products) {
    if (receipt.lines.empty()) return Refusal{u"Бараа уншуулаагүй байна."_s, {}};
    const auto isEmpty = [](const StockQuantityLine& line) { return line.quantity < Thousandths(1); };
    if (std::any_of(receipt.lines.begin(), receipt.lines.end(), isEmpty))
        return Refusal{wrongQuantityText(), {}};
    const Instant moment = now();
    // A time in the future is brought back to now, an earlier one is kept. This has to come before
    // the id, which is made from the received time.
    receipt.receivedAt = std::min(receipt.receivedAt, moment);
    receipt.id = newUuidV7(receipt.receivedAt);
    receipt.actorLabel = actor.label;
    receipt.paperNumber = receipt.paperNumber.trimmed();
    receipt.finalizedBy = receipt.isPurchase ? actor.staffId : QString();
    // Document, outgoing calls and stock change stand or fall together, so no receipt is kept
    // without its movements.
    return database_.transaction([&] {
        // Comes before the movements because saving gives the receipt its reference, and each
        // movement carries it as its source.
        receipt.isPurchase ? savePurchase(receipt) : saveLocal(receipt);
        std::vector<StockMovement> movements;
        for (const StockQuantityLine& line : receipt.lines) {
            // Only a product known not to be tracked is skipped; one missing from the list still
            // gets its movement. The skipped line stays in the saved receipt.
            const Product* product = products.find(line.productId);
            // What isn't counted has a cost all the same.
            if (product && !product->trackStock) continue;
            // Movements bear the moment of booking, not the received time: a delivery dated
            // yesterday raises the stock from now on and doesn't alter yesterday's.
            movements.push_back({.itemId = line.productId,
                                 .storageId = receipt.storageId,
                                 .delta = line.quantity,
                                 .reason = u"Татан авалт"_s,
                                 .source = MovementSource::receipt,
                                 .sourceRef = receipt.reference,
                                 .occurredAt = moment,
                                 .recordedAt = moment,
                                 .actorLabel = actor.label});
        }
        // A receipt of untracked products alone is still saved, just without a stock change.
        if (!movements.empty()) writeStockMovements(database_, movements, {.staffId = actor.staffId});
        return receipt;
    });
}

void GoodsReceipts::saveLocal(GoodsReceipt& receipt) {
    // Takes the number after the highest this registration has. It runs inside post's transaction,
    // so reading the number and storing the row belong together.
    receipt.reference = nextDocumentNumber(database_, "local_goods_receipts", u"RC"_s);
    database_.insert(LocalGoodsReceiptRow{receipt.id, receipt.reference, receipt.storageId,
                                          jsonText(localLines(receipt.lines)), receipt.receivedAt,
                                          receipt.actorLabel, readRegistrationId(database_)});
}

void GoodsReceipts::savePurchase(GoodsReceipt& receipt) {
    // Built from the day and the end of the id, so no counter has to be shared with the server.
    receipt.reference = serverReference(u"GR"_s, receipt.receivedAt, receipt.id);
    const std::vector<TouchedRecord> touched{{u"goods_receipt"_s, receipt.id}};
    const QString& path = receiptsPath;
    // The create call must go first, since the finalize call names the receipt by its id in the
    // path. Each write comes with its own mirror change, which takes the row from draft to
    // finalized.
    api_.write({.method = u"POST"_s, .path = path, .body = createBody(receipt), .touched = touched},
               [&] { putMirrorRow(database_, receipt, u"draft"_s, {}); });
    // The flag says that the stock was already moved here, which post does with its own movements.
    // The received time goes along again as the time of finalizing.
    api_.write({.method = u"POST"_s,
                .path = path + u'/' + pathSegment(receipt.id) + u"/finalize"_s,
                .body = Json{{"staff_id", receipt.finalizedBy},
                             {"occurred_at", isoText(receipt.receivedAt)},
                             {"stock_moved_by_till", true}},
                .touched = touched},
               [&] { putMirrorRow(database_, receipt, u"finalized"_s, receipt.finalizedBy); });
}

}  // namespace zeq
