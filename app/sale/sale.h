#pragma once

#include "app/admin/payment_method.h"
#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/database/live.h"
#include "app/sale/parked_orders.h"
#include "app/sale/pricing.h"

namespace zeq {

using SaleOrderController = Observable<SaleOrder>;

/// The order being sold. The till has one, whichever screen shows it.
struct CurrentOrderState : HostQuery<SaleOrderController&> {};

enum class OrderMoney {
    none,
    taken,  // some may have come: the order stays where its sale finds it
    sold    // all has come, and the sale is being kept
};
struct OrderMoneyQuery : HostQuery<OrderMoney> {};

/// Changes the order and tells who watches it: `editOrder(order, addProductToOrder, product)`.
template <class Edit, class... Values>
auto editOrder(SaleOrderController& controller, Edit edit, const Values&... values) {
    SaleOrder order = *controller;
    if constexpr (std::is_void_v<decltype(edit(order, values...))>) {
        edit(order, values...);
        controller.set(std::move(order));
    } else {
        auto result = edit(order, values...);
        controller.set(std::move(order));
        return result;
    }
}

/// What a scanner's code sells. Null: nothing on sale has it.
const Product* soldWithCode(const ProductList& products, const QString& code);

/// What every price follows just now: `priceOrder(order, priceRules(host))`.
PriceRules priceRules(const Host& host);
/// What goes back to whoever gave cash for an order that wasn't sold: it is noted as it was handed over.
Tugriks changeOf(const Host& host, const SaleOrder& order);
/// Refreshes when they change. It leaves the goods alone: a till starts without reading them all.
void watchPriceRules(Refresh& refresh, const Host& host);
/// The most that the signed-in person may take off by hand on this till; 0: nothing.
BasisPoints highestDiscount(const Host& host);

/// Codes that were scanned before the next order could begin, each with its count ("3*…"). They survive the
/// program.
struct NextCodesState : HostQuery<Observable<QStringList>&> {};
/// Puts the first of them into the current order and gives what it sells; none: nothing on sale has it.
struct TakeNextCodeChange : HostChange<std::optional<Product>> {};

/// The orders that cashiers put aside, oldest first.
struct HeldOrdersQuery : HostQuery<const Live<std::vector<ParkedOrder>>&> {};
/// Puts the current order aside and starts an empty one. Gives the number under which it is found; empty: it
/// has no lines, or its sale is being kept.
struct HoldOrderCommand : HostCommand<QString> {};
/// Makes a held order the current one. False: there is no such order, or the current one has lines.
struct ResumeHeldOrderCommand : HostCommand<bool> {
    QString number;
};
struct DropHeldOrderCommand : HostCommand<> {
    QString number;
};

/// Money that was asked for by phone has come: it pays the order that it was asked for, wherever that stands.
/// Below 0: it has gone back.
struct NoteMoneyByPhoneChange : HostChange<> {
    QString reference;
    QString methodId;
    Tugriks amount;
};

/// What was given for a visit that wasn't sold, and nothing else of its order: that stands in the till only
/// while it is paid.
struct VisitMoneyQuery : HostQuery<SaleOrder> {
    QString appointmentId;
};
/// It is sold.
struct ForgetVisitMoneyChange : HostChange<> {
    QString appointmentId;
};

/// What lies in the drawer, or stands in the card terminal's sum, for orders that weren't sold, wherever they
/// wait.
struct GivenForUnsoldQuery : HostQuery<Tugriks> {
    PaymentKind kind = PaymentKind::cash;
};
/// What a visit's guest paid when the hour was booked.
struct VisitDepositQuery : HostQuery<Tugriks> {
    QString appointmentId;
};

/// The way of selling that the cashier chose last; none since the start.
struct ChosenSaleModeState : HostQuery<Observable<std::optional<SaleMode>>&> {};

}  // namespace zeq
