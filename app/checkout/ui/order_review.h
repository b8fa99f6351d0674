#pragma once

#include "app/checkout/ui/payment_desk.h"

namespace zeq {

/// What is being paid for, line by line, and how its total comes about.
QWidget* orderReview(const PaymentDesk& desk);

}  // namespace zeq
