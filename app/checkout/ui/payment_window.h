#pragma once

#include "app/checkout/ui/payment_desk.h"

namespace zeq {

/// Takes what is due of a priced sale: how much in which way, for which member, on whose e-receipt. None: the
/// customer didn't pay. What the desk knows of an earlier attempt stands there already.
Task<std::optional<CheckoutPayment>> takePayment(const QWidget* from, std::shared_ptr<PaymentDesk> desk);

}  // namespace zeq
