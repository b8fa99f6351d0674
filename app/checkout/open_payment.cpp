#include "app/checkout/open_payment.h"

#include "app/checkout/receipt_summary.h"
#include "app/core/error.h"
#include "app/core/text.h"
#include "app/database/database.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"

namespace zeq {

static const QString rowId = u"payment:"_s;

void noteOpenPayment(Database& database, const LocalReceipt& sale) {
    database.put(LocalParkedOrderRow{.id = rowId,
                                     .kind = u"payment"_s,
                                     .parkedAt = sale.completedAt,
                                     .snapshot = jsonText(receiptToJson(sale)),
                                     .registration = readRegistrationId(database)});
}

void forgetOpenPayment(Database& database) {
    database.remove<LocalParkedOrderRow>(rowId);
}

std::optional<LocalReceipt> readOpenPayment(Database& database) {
    const auto row = database.find<LocalParkedOrderRow>(rowId);
    if (!row || row->registration != readRegistrationId(database)) return {};
    const Json json = parseJson(row->snapshot.toUtf8()).value_or(Json());
    try {
        return receiptFromJson(Fields(json, row->id));
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"read an interrupted payment"_s);
        return {};
    }
}

QString openPaymentText(const std::vector<PaymentTender>& tenders, Tugriks credit) {
    QStringList parts;
    for (const PaymentTender& tender : tenders)
        parts << tender.methodName + u' ' + formatMoney(tender.amount);
    if (credit > Tugriks()) parts << u"Кредит "_s + formatMoney(credit);
    return parts.join(u", "_s);
}

QString paidBeforeText(const QString& money) {
    return money + u" төлж байсан. Мөнгө орсон бол дахин авахгүйгээр төлбөрийг батална уу."_s;
}

}  // namespace zeq
