#pragma once

#include "app/admin/payment_request.h"

namespace zeq {

struct LocalPaymentRequestRow;

/// The table of requests.
class PaymentRequests {
  public:
    explicit PaymentRequests(Database& database) : database_(database) {}

    PaymentRequest take(const TakePaymentChange& payment);
    PaymentRequest refund(const RequestRefundChange& refund);
    /// Throws for a reference that isn't there.
    PaymentRequest check(const QString& reference, std::optional<bool> done);
    PaymentRequest noteSentBack(const NoteMoneySentBackChange& change);
    QStringList part(const PartMoneyByPhoneChange& change);
    void setDetail(const QStringList& references, const QString& detail);
    /// Once, before anybody reads the orders. Earlier releases kept in an order what was given for it, and
    /// not by which requests; what came and no sale needed was sent back without a note, and nobody was asked
    /// again whether the rest had come.
    void takeOverEarlier();

    std::optional<PaymentRequest> find(const QString& reference) const;
    std::vector<PaymentRequest> waiting() const;
    std::vector<PaymentRequest> withoutSale() const;
    /// Money that no sale and no return has named, and repayments: from the first moment up to, and without,
    /// the second.
    std::vector<PaymentRequest> unclaimed(Instant from, Instant to) const;
    /// Of the last 24 hours.
    std::optional<PaymentRequest> unused(const UnusedPaymentQuery& wanted) const;

  private:
    void giveToStoredOrders();
    PaymentRequest start(const QString& code, PaymentRequest request);
    LocalPaymentRequestRow rowOf(const QString& reference) const;
    qint64 nextNumber() const;

    Database& database_;
};

}  // namespace zeq
