#pragma once

#include "app/checkout/ui/payment_desk.h"

namespace zeq {

/// What is being paid for, line by line, and how its total comes about.
QWidget* orderReview(const PaymentDesk& desk);

/// A line of an order's sum.
struct TotalText {
    QString key;
    QString label;
    QString value;
};
/// What the goods cost, what is taken off, and the taxes.
std::vector<TotalText> totalTexts(const SaleTotals& sale, BasisPoints discount);

}  // namespace zeq
