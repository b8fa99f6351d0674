#pragma once

#include "app/checkout/payment_model.h"
#include "app/core/host.h"
#include "app/sale/pricing.h"

class QWidget;

namespace zeq {

/// What the parts of the payment window work on together.
struct PaymentDesk {
    /// `due`: what is still to be paid of the sale.
    PaymentDesk(Host& host, SaleTotals sale, Tugriks due);

    /// The order gets the member at once; all amounts are cleared.
    void setMember(const std::optional<QString>& id);
    Task<> pickMember(const QWidget* from);
    Task<> pickBuyer(const QWidget* from);
    void clearBuyer();

    Host& host;
    const SaleTotals sale;
    /// With the deposit of a booking.
    const Tugriks paidBefore;
    const bool filesReceipts;
    /// A till that files receipts may be told to sell nothing on credit.
    const bool allowsCredit;
    const bool isOwner;
    PaymentModel model;
    Observable<std::optional<ReceiptBuyer>> buyer;
    Observable<bool> wantsCitizen;
    /// Back to the amount that was typed last.
    std::function<void()> refocus;
};

inline bool isCitizen(const ReceiptBuyer& buyer) {
    return !buyer.consumerNumber.isEmpty();
}

}  // namespace zeq
