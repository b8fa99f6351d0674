/*
 * Works out what a sale is still worth after its returns, and shapes the result as a filing
 * request, a receipt or a message for the server. The kept lines from remainingReturnableLines
 * feed both requestForKept and newRefundReceipt, so untaxed goods appear in neither. The list of
 * returns must include the one being filed, or its goods would be counted as kept.
 */
#include "app/fiscal/sale_remainder.h"

#include "app/checkout/fiscal_receipt.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

// Returns are matched by the line's position in the sale, not by product, since one product may
// stand on several lines. The sale's lines must therefore keep their order.
std::vector<ReturnableLine> remainingReturnableLines(const LocalReceipt& sale,
                                                     const std::vector<SaleReturnRecord>& returns) {
    std::vector<ReturnableLine> kept;
    for (size_t i = 0; i < sale.totals.lines.size(); ++i) {
        const SaleLineTotals& sold = sale.totals.lines[i];
        if (!productHasTaxCategories(sold.line)) continue;
        ReturnableLine left{sold.line, sold.payable};
        for (const SaleReturnRecord& record : returns) {
            for (const ReturnedLine& returned : record.lines) {
                if (returned.lineIndex != int(i)) continue;
                // Of 3 pieces for 9000, a return of 1 for 3000 leaves 2 for 6000. The amount is
                // subtracted as it was returned, not worked out again from a price.
                left.line.quantity -= returned.quantity;
                left.amount -= returned.amount;
            }
        }
        // A receipt over nothing can't be filed.
        if (left.line.quantity > Thousandths() && left.amount > Tugriks()) kept.push_back(std::move(left));
    }
    return kept;
}

// Refunds by the same method add up over all returns: 2000 and 500 in cash give 2500.
std::map<QString, Tugriks> refundedByMethod(const std::vector<SaleReturnRecord>& returns) {
    std::map<QString, Tugriks> refunded;
    for (const SaleReturnRecord& record : returns) {
        for (const RefundPayment& payment : record.refunds)
            refunded[payment.methodId] += payment.amount;
    }
    return refunded;
}

FilingRequest requestForKept(const ProductList& products, const LocalReceipt& sale,
                             const std::vector<ReturnableLine>& kept,
                             const std::vector<SaleReturnRecord>& returns) {
    FilingRequest request{.originSaleId = sale.id, .branchId = sale.branchId, .requiresStamps = false};
    Tugriks total;
    for (const auto& [line, amount] : kept) {
        request.lines.push_back({line, amount});
        // The catalogue's present barcodes replace those kept with the sale. A product no longer
        // in the catalogue keeps the old ones.
        if (const Product* known = products.find(line.product.id))
            request.lines.back().line.product.barcodes = known->barcodes;
        total += amount;
    }
    // The tenders have to cover the kept goods alone, so the split is given their total along with
    // what each method has already paid back.
    request.tenders = splitRefundOverPayments(sale.payments, refundedByMethod(returns), total);
    std::erase_if(request.tenders, [](const PaymentTender& tender) { return tender.amount.isZero(); });
    return request;
}

// Keeps the sale's identity, so it stands for the same sale with fewer goods. The payments are
// taken as given and aren't checked against the amount due.
LocalReceipt newRefundReceipt(const LocalReceipt& sale, const std::vector<ReturnableLine>& kept,
                              std::vector<PaymentTender> payments) {
    LocalReceipt receipt;
    receipt.id = sale.id;
    receipt.number = sale.number;
    receipt.completedAt = sale.completedAt;
    receipt.branchId = sale.branchId;
    receipt.storageId = sale.storageId;
    receipt.actor = sale.actor;
    receipt.staffId = sale.staffId;
    receipt.tableName = sale.tableName;
    receipt.payments = std::move(payments);
    for (const auto& [line, amount] : kept) {
        // The kept amount comes from what was payable, so it serves as both figures. Lines of 6000
        // and 1500 make 7500 due.
        receipt.totals.lines.push_back({.line = line, .amount = amount, .payable = amount});
        receipt.totals.itemsTotal += amount;
    }
    receipt.totals.due = receipt.totals.itemsTotal;
    return receipt;
}

// With 3000 of taxed and 2000 of untaxed goods returned, this gives 3000. A line index outside the
// sale is passed over. Zero tells ReturnFiling::file that the e-receipt needn't change.
Tugriks taxedAmountOf(const SaleReturnRecord& record, const LocalReceipt& sale) {
    Tugriks taxed;
    for (const ReturnedLine& returned : record.lines) {
        const auto& lines = sale.totals.lines;
        const bool isKnown = returned.lineIndex >= 0 && size_t(returned.lineIndex) < lines.size();
        if (isKnown && productHasTaxCategories(lines[size_t(returned.lineIndex)].line))
            taxed += returned.amount;
    }
    return taxed;
}

// Call it inside the transaction that accepts the filing, as ReturnFiling::keep does, so that the
// message can't be queued without it. The amount sent is this return's taxed part, not what
// remains of the sale.
QString queueReversalRecord(Database& database, const LocalReceipt& sale, const SaleReturnRecord& record,
                            const Reversal& reversal) {
    const auto& [orderId, method, receiptId, replacementId, date] = reversal;
    return enqueueOutboxOperation(database,
                                  {.type = u"fiscal.record_reversal"_s,
                                   .occurredAt = now(),
                                   .payload = reversalPayload(orderId, method, receiptId, replacementId, date,
                                                              taxedAmountOf(record, sale), record.reason),
                                   .groupId = sale.id});
}

}  // namespace zeq
