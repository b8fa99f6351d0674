#include "app/fiscal/sale_remainder.h"

#include "app/checkout/fiscal_receipt.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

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
                left.line.quantity -= returned.quantity;
                left.amount -= returned.amount;
            }
        }
        if (left.line.quantity > Thousandths()) kept.push_back(std::move(left));
    }
    return kept;
}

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
        receipt.totals.lines.push_back({.line = line, .amount = amount, .payable = amount});
        receipt.totals.itemsTotal += amount;
    }
    receipt.totals.due = receipt.totals.itemsTotal;
    return receipt;
}

QString queueReversalRecord(Database& database, const LocalReceipt& sale, const SaleReturnRecord& record,
                            const QString& orderId, ReversalMethod method, const QString& receiptId,
                            const QString& replacementId, const QString& date) {
    Tugriks taxed;
    for (const ReturnedLine& returned : record.lines) {
        const auto& lines = sale.totals.lines;
        const bool isKnown = returned.lineIndex >= 0 && size_t(returned.lineIndex) < lines.size();
        if (isKnown && productHasTaxCategories(lines[size_t(returned.lineIndex)].line))
            taxed += returned.amount;
    }
    return enqueueOutboxOperation(
        database,
        {.type = u"fiscal.record_reversal"_s,
         .occurredAt = now(),
         .payload = reversalPayload(orderId, method, receiptId, replacementId, date, taxed, record.reason),
         .groupId = sale.id});
}

SaleReturnRecord markRefundPaymentsHanded(SaleReturnRecord record, const QString& operationId,
                                          const QString& attemptId) {
    for (RefundPayment& payment : record.refunds) {
        if (payment.operationId != operationId) continue;
        payment.status = RefundPaymentStatus::handed;
        payment.attemptId = attemptId;
    }
    return record;
}

}  // namespace zeq
