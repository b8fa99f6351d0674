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
    }
    visit_.given = host_.answer(VisitMoneyQuery{{}, visit_.source.reference});
    order.set(visit_);
    isTaken_ = true;
    co_return true;
}

void BorrowedOrder::keepMoney(const SaleOrder& order) const {
    if (order.given == visit_.given) return;
    try {
        host_.write(KeepVisitMoneyChange{{}, order});
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"keep what was given for a visit"_s);
    }
}

BorrowedOrder::~BorrowedOrder() {
    SaleOrderController& order = host_.answer(CurrentOrderState{});
    if (isTaken_ && order->source == visit_.source) {
        keepMoney(*order);
        order.set({});
    } else if (isTaken_) {
        keepMoney({.source = visit_.source});
    }
    if (!heldNumber_.isEmpty()) background(u"take a held order up again"_s, bringBack(host_, heldNumber_));
}

}  // namespace zeq
