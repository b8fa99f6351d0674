#include "app/checkout/sale_history.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"

namespace zeq {

namespace {

const QByteArray newestFirst = " ORDER BY completed_at DESC, number DESC";

std::vector<LocalReceipt> receiptsOf(const std::vector<LocalSaleRow>& rows) {
    std::vector<LocalReceipt> receipts;
    for (const LocalSaleRow& row : rows) {
        try {
            receipts.push_back(
                receiptFromJson(Fields(parseJson(row.snapshot.toUtf8()).value_or(Json()), row.id)));
        } catch (const Failure&) {
            reportFailure(std::current_exception(), u"read a kept sale"_s);
        }
    }
    return receipts;
}

}  // namespace

int SaleHistory::count() const {
    return int(*database_.value<qint64>("SELECT COUNT(*) FROM local_sales WHERE registration = ?",
                                        readRegistrationId(database_)));
}

std::vector<LocalReceipt> SaleHistory::page(const SalesWanted& wanted) const {
    const Instant from = wanted.firstDay ? startOfDay(*wanted.firstDay) : Instant();
    const Instant end = startOfDay(wanted.lastDay ? wanted.lastDay->addDays(1) : QDate(9999, 1, 1));
    const SaleInList behind = wanted.behind.value_or(SaleInList{end, {}});
    return receiptsOf(database_.all<LocalSaleRow>(
        "WHERE registration = ? AND completed_at >= ? AND completed_at <= ? AND (completed_at, number) < (?, "
        "?)" +
            newestFirst + " LIMIT ?",
        readRegistrationId(database_), from, behind.time, behind.time, behind.number, wanted.length));
}

std::vector<LocalReceipt> SaleHistory::between(Instant from, Instant to) const {
    return receiptsOf(database_.all<LocalSaleRow>(
        "WHERE registration = ? AND completed_at >= ? AND completed_at < ?" + newestFirst,
        readRegistrationId(database_), from, to));
}

std::vector<std::vector<PaymentTender>> SaleHistory::paymentsBetween(Instant from, Instant to) const {
    Rows rows = database_.query(
        "SELECT id, json_object('payments', snapshot -> '$.payments') FROM local_sales "
        "WHERE registration = ? AND completed_at >= ? AND completed_at < ? AND json_valid(snapshot)",
        readRegistrationId(database_), from, to);
    std::vector<std::vector<PaymentTender>> payments;
    while (rows.next()) {
        try {
            const auto json = parseJson(rows.get<QString>(1).toUtf8());
            payments.push_back(receiptPaymentsFromJson(Fields(json.value_or(Json()), rows.get<QString>(0))));
        } catch (const Failure&) {
            reportFailure(std::current_exception(), u"read a kept sale"_s);
        }
    }
    return payments;
}

std::optional<LocalReceipt> SaleHistory::find(const QString& saleId) const {
    auto receipts = receiptsOf(database_.all<LocalSaleRow>("WHERE id = ?", saleId));
    return receipts.empty() ? std::nullopt : std::optional(std::move(receipts.front()));
}

}  // namespace zeq
