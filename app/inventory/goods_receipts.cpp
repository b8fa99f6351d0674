#include "app/inventory/goods_receipts.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/stock.h"
#include "app/inventory/stock_journal.h"

namespace zeq {

namespace {

Json localLines(const std::vector<StockQuantityLine>& lines) {
    Json list = Json::array();
    for (const StockQuantityLine& line : lines)
        list.push_back({{"item_id", line.productId}, {"quantity", line.quantity.value}});
    return list;
}

Json mirrorLines(const std::vector<StockQuantityLine>& lines) {
    Json list = Json::array();
    for (const StockQuantityLine& line : lines) {
        list.push_back({{"product_id", line.productId},
                        {"quantity_received", formatThousandths(line.quantity)},
                        {"unit_cost_amount", line.unitCost.value_or(Tugriks()).value}});
    }
    return list;
}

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
    const auto stored = database.find<MirrorGoodsReceiptRow>(receipt.id);
    database.put(MirrorGoodsReceiptRow{receipt.id, receipt.reference, receipt.supplierId, receipt.storageId,
                                       status, receipt.paperNumber, jsonText(mirrorLines(receipt.lines)),
                                       receipt.receivedAt, finalizedBy, now(),
                                       stored ? stored->generation : 0});
}

/// The day in UTC, as the server counts it, and the end of the id.
QString purchaseReference(const GoodsReceipt& receipt) {
    const QString day = isoText(receipt.receivedAt).left(10).remove(u'-');
    return u"GR-%1-%2"_s.arg(day, QString(receipt.id).remove(u'-').right(6).toUpper());
}

}  // namespace

QString nextDocumentNumber(const QString& prefix, const QStringList& references) {
    static const QRegularExpression digits(u"[0-9]+"_s);
    qint64 highest = 0;
    for (const QString& reference : references) {
        if (!reference.startsWith(prefix + u'-')) continue;
        const QString number = reference.mid(prefix.size() + 1);
        if (matchesWhole(digits, number)) highest = std::max(highest, number.toLongLong());
    }
    return prefix + u'-' + QString::number(highest + 1).rightJustified(4, u'0');
}

std::variant<GoodsReceipt, GoodsReceiptProblem> GoodsReceipts::post(GoodsReceipt receipt,
                                                                    const StockActor& actor) {
    if (receipt.lines.empty()) return GoodsReceiptProblem::noLines;
    const auto isEmpty = [](const StockQuantityLine& line) { return line.quantity < Thousandths(1); };
    if (std::any_of(receipt.lines.begin(), receipt.lines.end(), isEmpty))
        return GoodsReceiptProblem::invalidQuantity;
    const Instant moment = now();
    receipt.receivedAt = std::min(receipt.receivedAt, moment);
    receipt.id = newUuidV7(receipt.receivedAt);
    receipt.actorLabel = actor.label;
    receipt.paperNumber = receipt.paperNumber.trimmed();
    receipt.finalizedBy = receipt.isPurchase ? actor.staffId : QString();
    return database_.transaction([&] {
        receipt.isPurchase ? savePurchase(receipt) : saveLocal(receipt);
        for (const StockQuantityLine& line : receipt.lines) {
            writeStockMovement(database_,
                               {{},
                                line.productId,
                                receipt.storageId,
                                line.quantity,
                                u"Татан авалт"_s,
                                MovementSource::receipt,
                                receipt.reference,
                                moment,
                                moment,
                                actor.label},
                               actor.staffId);
        }
        return receipt;
    });
}

void GoodsReceipts::saveLocal(GoodsReceipt& receipt) {
    const QString registration = readRegistrationId(database_);
    QStringList references;
    Rows rows =
        database_.query("SELECT reference FROM local_goods_receipts WHERE registration = ?", registration);
    while (rows.next())
        references.push_back(rows.get<QString>(0));
    receipt.reference = nextDocumentNumber(u"RC"_s, references);
    database_.insert(LocalGoodsReceiptRow{receipt.id, receipt.reference, receipt.storageId,
                                          jsonText(localLines(receipt.lines)), receipt.receivedAt,
                                          receipt.actorLabel, registration});
}

void GoodsReceipts::savePurchase(GoodsReceipt& receipt) {
    receipt.reference = purchaseReference(receipt);
    const std::vector<TouchedRecord> touched{{u"goods_receipt"_s, receipt.id}};
    const QString path = u"/inventory/goods-receipts"_s;
    api_.write({.method = u"POST"_s, .path = path, .body = createBody(receipt), .touched = touched},
               [&] { putMirrorRow(database_, receipt, u"draft"_s, {}); });
    api_.write({.method = u"POST"_s,
                .path = path + u'/' + pathSegment(receipt.id) + u"/finalize"_s,
                .body = Json{{"staff_id", receipt.finalizedBy},
                             {"occurred_at", isoText(receipt.receivedAt)},
                             {"stock_moved_by_till", true}},
                .touched = touched},
               [&] { putMirrorRow(database_, receipt, u"finalized"_s, receipt.finalizedBy); });
}

}  // namespace zeq
