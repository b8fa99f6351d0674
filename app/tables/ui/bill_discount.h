#pragma once

#include "app/core/task.h"
#include "app/sale/sale.h"

class QWidget;

namespace zeq {

/// Lets a cashier type the discount of the whole bill, as far as the branch gives one.
Task<> openBillDiscount(const QWidget* from, SaleOrderController& order, BasisPoints highest);

}  // namespace zeq
