#pragma once

#include "app/checkout/payment.h"
#include "app/core/host.h"
#include "app/sale/pricing.h"

class QWidget;

namespace zeq {

/// Takes what is due of a priced sale: how much in which way, for which member, on whose e-receipt. None: the
/// customer didn't pay.
Task<std::optional<CheckoutPayment>> takePayment(const QWidget* from, Host& host, SaleTotals sale,
                                                 Tugriks due);

}  // namespace zeq
