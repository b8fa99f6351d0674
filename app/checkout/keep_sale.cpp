/*
 * Writes one finished sale to the till's database and queues the operations that report it to the
 * server. keepSale runs the steps of SaleWriting in a fixed order over one shared receipt: the
 * first step sets its number and final points, which the later ones store and send. Queued
 * operations follow as order.create, the payment captures, order.complete and the filing record. A
 * refused redemption throws before the sale's row is written.
 */
#include "app/checkout/keep_sale.h"

#include "app/admin/payment_request.h"
#include "app/catalog/catalog.h"
#include "app/checkout/sale_history.h"
#include "app/checkout/sale_payloads.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"
#include "app/inventory/stock.h"
#include "app/members/loyalty.h"
#include "app/members/member.h"
#include "app/sale/order_line.h"

namespace zeq {

namespace {

/// A member made on this till whom the server hasn't taken yet.
bool memberCreationPending(Database& database, const QString& registration, const QString& memberId) {
    // Looks for a queued customer creation with this id, in any of the states listed, for this
    // registration only. json_valid is asked because SQLite's ->> raises an error on malformed
    // JSON.
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE registration = ? "
            "AND state IN ('pending', 'rejected', 'blocked', 'aside') AND operation_type = 'api.call' "
            "AND json_valid(payload) AND payload ->> '$.method' = 'POST' "
            "AND payload ->> '$.path' = '/customers' AND payload ->> '$.body.id' = ?",
            registration, memberId)
        .has_value();
}

/// The writing of one sale, step by step in the order that the server gets to see.
class SaleWriting {
  public:
    // The receipt is held by reference and changed in place, so it must outlive this object.
    SaleWriting(Database& database, const Host& host, LocalReceipt& receipt)
        : database_(database), host_(host), receipt_(receipt), registration_(readRegistrationId(database)) {}

    // Has to run before writeSale, which stores the number and the earned points as they are then.
    void changePoints() {
        receipt_.number = SaleHistory(database_).nextNumber();
        const QString member = receipt_.customerId.value_or(QString());
        // A true answer from the write means refusal. Spent points have already lowered what the
        // buyer pays, so the sale can't go on without them.
        if (receipt_.pointsRedeemed > 0 &&
            host_.write(RedeemPointsChange{{}, member, receipt_.pointsRedeemed, receipt_.number})) {
            throw PointsRefused();
        }
        // Earned points are only a bonus: without a member, or when the award is refused, they
        // become zero and the sale goes on. The empty member is tested first, so no award is tried
        // for nobody.
        if (receipt_.pointsEarned > 0 &&
            (member.isEmpty() ||
             host_.write(AwardPointsChange{{}, member, receipt_.pointsEarned, receipt_.number}))) {
            receipt_.pointsEarned = 0;
        }
    }

    void writeSale() {
        database_.insert(LocalSaleRow{receipt_.id, receipt_.number, receipt_.completedAt, receipt_.branchId,
                                      receipt_.storageId, receipt_.totals.due,
                                      jsonText(receiptToJson(receipt_)), registration_});
        // False for a sale without a customer as well as for one whose creation is still queued,
        // so the order's body can tell such a customer from one the server has.
        const bool customerKnown =
            receipt_.customerId && !memberCreationPending(database_, registration_, *receipt_.customerId);
        // The only operation queued under an id of its own, the receipt's; the others pass none.
        queue(u"order.create"_s, orderCreateBody(receipt_, customerKnown), receipt_.id);
    }

    void moveStock() {
        std::vector<OrderLine> lines;
        for (const SaleLineTotals& priced : receipt_.totals.lines) {
            // Lines with a service charge are no goods and take nothing from the stock.
            if (priced.line.serviceCharge <= BasisPoints()) lines.push_back(priced.line);
        }
        RecordSaleStockChange change{
            {}, receipt_.id, receipt_.number, receipt_.storageId, receipt_.completedAt, {}};
        for (const auto& [product, quantity] :
             sumQuantitiesByProduct(lines, host_.answer(CatalogProductsQuery{}).value()))
            change.entries.push_back({product.id, quantity});
        host_.write(change);
    }

    void chargeCredit() {
        // Both a customer and a credit above zero are needed for a charge.
        if (!receipt_.customerId || receipt_.credit <= Tugriks()) return;
        host_.write(ChargeMemberCreditChange{{},
                                             receipt_.id,
                                             receipt_.number,
                                             *receipt_.customerId,
                                             receipt_.branchId,
                                             receipt_.credit,
                                             receipt_.creditBalanceAfter,
                                             receipt_.creditReason,
                                             receipt_.actor,
                                             receipt_.completedAt});
    }

    // Captures are queued in the order of the tenders, and order.complete after them, even when
    // there are no payments at all.
    void queuePayments() {
        QStringList requests;
        for (const PaymentTender& tender : receipt_.payments) {
            if (needsCapture(tender)) queue(u"payment.capture"_s, paymentCaptureBody(tender));
            // Collected whether or not the tender needs a capture, so that each payment request
            // can be given the sale's number.
            if (tender.attemptId) requests += *tender.attemptId;
        }
        if (!requests.isEmpty()) host_.write(SetPaymentRequestsDetailChange{{}, requests, receipt_.number});
        queue(u"order.complete"_s, orderCompleteBody());
    }

    void writeFiling(const SaleFilingState& state) {
        // The record and the filing are independent: either may be there without the other, and
        // with neither this step does nothing.
        if (state.record) queue(u"fiscal.record_filing"_s, *state.record);
        if (state.filing) host_.write(AcceptFilingChange{{}, *state.filing});
    }

  private:
    void queue(const QString& type, Json payload, std::optional<QString> id = {}) {
        // Operations carry the sale's completion time, not the time of queueing.
        enqueueOutboxOperation(database_,
                               {type, receipt_.completedAt, std::move(payload), receipt_.id, std::move(id)});
    }

    Database& database_;
    const Host& host_;
    LocalReceipt& receipt_;
    QString registration_;
};

}  // namespace

// The receipt is this function's own copy. SaleWriting changes that copy, which is how the number
// and the corrected points reach the caller while the caller's original stays as it was.
LocalReceipt keepSale(Database& database, const Host& host, LocalReceipt receipt,
                      const SaleFilingState& filing) {
    SaleWriting writing(database, host, receipt);
    writing.changePoints();
    writing.writeSale();
    writing.moveStock();
    writing.chargeCredit();
    writing.queuePayments();
    writing.writeFiling(filing);
    return receipt;
}

}  // namespace zeq
