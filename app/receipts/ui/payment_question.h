#pragma once

#include "app/receipts/payment_requests.h"

class QWidget;

namespace zeq {

/// Has a person look whether the money of this request has come, or gone. As it stands afterwards: still
/// waiting when they can't tell yet.
Task<PaymentRequest> askAboutPayment(const QWidget* from, const Host& host, PaymentRequest request);

/// Takes money that comes past the till for a sale: all that is wanted, or a part that was here already.
/// None: it hasn't come, and the person knows.
Task<std::optional<PaymentRequest>> takeArrivedPayment(const QWidget* from, const Host& host,
                                                       PaymentMethod method, UnusedPaymentQuery wanted);

}  // namespace zeq
