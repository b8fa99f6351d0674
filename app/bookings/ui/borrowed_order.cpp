/*
 * Lends the till's current order to a visit: take() puts aside what is there and sets the visit,
 * and the destructor clears it and resumes the held order in the background.
 */
#include "app/bookings/ui/borrowed_order.h"

#include "app/core/literals.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

Task<> bringBack(const Host& host, QString number) {
    co_await host.carryOut(ResumeHeldOrderCommand{{}, number});
}

}  // namespace

Task<bool> BorrowedOrder::take() {
    SaleOrderController& order = host_.answer(CurrentOrderState{});
    if (order->source.mode == SaleMode::table) {
        host_.write(LeaveTableChange());
    } else if (!order->lines.empty()) {
        heldNumber_ = co_await host_.carryOut(HoldOrderCommand());
        // Without a number nothing was put aside, so the visit isn't set.
        if (heldNumber_.isEmpty()) co_return false;
    }
    const SaleOrder money = host_.answer(VisitMoneyQuery{{}, visit_.source.reference});
    visit_.given = money.given;
    visit_.requests = money.requests;
    order.set(visit_);
    isTaken_ = true;
    co_return true;
}

BorrowedOrder::~BorrowedOrder() {
    SaleOrderController& order = host_.answer(CurrentOrderState{});
    // Another order may be there by now; it is left alone.
    if (isTaken_ && order->source == visit_.source) order.set({});
    if (!heldNumber_.isEmpty()) background(u"take a held order up again"_s, bringBack(host_, heldNumber_));
}

}  // namespace zeq
