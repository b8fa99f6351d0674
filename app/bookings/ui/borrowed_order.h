#pragma once

#include "app/core/task.h"
#include "app/sale/sale.h"

namespace zeq {

/// The till's one order while a visit is paid. What was being sold is put aside before and comes back after,
/// however the payment ends.
class BorrowedOrder {
  public:
    BorrowedOrder(const Host& host, SaleOrder visit) : host_(host), visit_(std::move(visit)) {}
    ~BorrowedOrder();
    BorrowedOrder(const BorrowedOrder&) = delete;

    /// True.
    Task<bool> take();

  private:
    const Host& host_;
    SaleOrder visit_;
    bool isTaken_ = false;
    /// The number under which the order was put aside; empty: there was none.
    QString heldNumber_;
};

}  // namespace zeq
