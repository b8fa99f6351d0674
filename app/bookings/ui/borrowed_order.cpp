#include "app/bookings/ui/borrowed_order.h"

#include "app/core/literals.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

Task<> bringBack(const Host& host, QString number) {
    co_await host.carryOut(ResumeHeldOrderCommand{{}, number});
}

}  // namespace

Task<> BorrowedOrder::take() {
    SaleOrderController& order = host_.answer(CurrentOrderState{});
    if (order->source.mode == SaleMode::table) {
        co_await host_.carryOut(LeaveTableCommand());
    } else if (!order->lines.empty()) {
        co_await host_.carryOut(HoldOrderCommand());
        heldNumber_ = host_.answer(HeldOrdersQuery{})->back().slot;
    }
    order.set(visit_);
    isTaken_ = true;
}

BorrowedOrder::~BorrowedOrder() {
    SaleOrderController& order = host_.answer(CurrentOrderState{});
    if (isTaken_ && order->source == visit_.source) order.set({});
    if (!heldNumber_.isEmpty()) background(u"take a held order up again"_s, bringBack(host_, heldNumber_));
}

}  // namespace zeq
