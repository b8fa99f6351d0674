/*
 * Takes one snapshot of the order and what surrounds it, and answers the panel's questions from
 * that. readCartFacts copies the order first, because the totals and the member are worked out
 * from it, and fills in the kitchen's part last. The member functions look only at the copied
 * values, so whoever draws from one snapshot doesn't mix two states of the order. watchCartFacts
 * ties a Refresh to the sources, so that a change there asks for a new snapshot.
 */
#include "app/sale/ui/cart_facts.h"

#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/core/literals.h"
#include "app/sale/order_line.h"
#include "app/server/staff_access.h"
#include "app/server/terminal_device.h"

namespace zeq {

namespace {

// Makes each query with its defaults, so one that needs an id doesn't fit here.
template <class... Queries>
void watch(Refresh& refresh, const Host& host) {
    (refresh.watch(host.answer(Queries{})), ...);
}

void readMember(CartFacts& facts, const Host& host) {
    // With no customer, or one for whom no member is found, the debt keeps its default.
    if (!facts.order.customerId) return;
    facts.member = host.answer(MemberQuery{{}, *facts.order.customerId});
    if (facts.member) facts.memberDebt = host.answer(MemberDebtQuery{{}, facts.member->id});
}

void readKitchen(CartFacts& facts, const Host& host) {
    facts.sendsToKitchen = *host.answer(KitchenSendingQuery{});
    // When switched off, the stations, the refusal and the busy mark keep their defaults.
    if (!facts.sendsToKitchen) return;
    facts.stations = *host.answer(KitchenStationsQuery{});
    facts.voidRefusal = host.answer(KitchenVoidRefusalQuery{}).value().value_or(QString());
    facts.isSending = host.answer(KitchenDispatchQuery{})->busy;
}

}  // namespace

const OrderLine* CartFacts::line(const QString& productId) const {
    return lineOf(order, productId);
}

const OrderLine* CartFacts::selectedLine() const {
    return order.selectedProductId ? line(*order.selectedProductId) : nullptr;
}

QString CartFacts::stationOf(const OrderLine& line) const {
    return sendsToKitchen ? stations.of(line.product) : QString();
}

// Needs a station too: a line with 2 sent whose product has no station doesn't count, and so
// doesn't hold up clearing.
bool CartFacts::isSent(const OrderLine& line) const {
    return line.sentQuantity > Thousandths() && !stationOf(line).isEmpty();
}

bool CartFacts::hasUnsentLines() const {
    return sendsToKitchen && std::ranges::any_of(order.lines, [this](const OrderLine& line) {
               return lineNeedsKitchenSend(line, [this](auto& product) { return stations.of(product); });
           });
}

bool CartFacts::hasSentLines() const {
    return std::ranges::any_of(order.lines, [this](const OrderLine& line) { return isSent(line); });
}

// The order of the checks picks the text: a payment under way is told before a missing kitchen
// right.
QString CartFacts::clearRefusal() const {
    if (order.lines.empty()) return u"Хоосон"_s;
    // Whoever took the money may have gone: what the next customer buys would be taken for what was paid.
    if (isPaying) return u"Борлуулалт бүртгэгдэж байна. Түр хүлээнэ үү."_s;
    // Without any right a person takes out line by line what no kitchen has seen.
    return hasSentLines() ? voidRefusal : QString();
}

CartFacts readCartFacts(const Host& host) {
    CartFacts facts{.order = *host.answer(CurrentOrderState{})};
    facts.totals = priceOrder(facts.order, priceRules(host));
    facts.held = host.answer(HeldOrdersQuery{})->size();
    facts.table = *host.answer(CurrentTableQuery{});
    facts.mostDiscount = highestDiscount(host);
    // Zero has two reasons: the person's own refusal is told if there is one, else that the till
    // gives no discount.
    if (facts.mostDiscount.isZero()) {
        facts.mayNotDiscount = permissionRefusal(host, Permission::ordersDiscount)
                                   .value_or(u"Хаалттай: энэ кассанд гараар хөнгөлөлт өгөхгүй."_s);
    }
    facts.mayNotReadReceipts = permissionRefusal(host, Permission::ordersRead).value_or(QString());
    facts.isPaying = *host.answer(OrderBeingPaidQuery{});
    readMember(facts, host);
    readKitchen(facts, host);
    return facts;
}

void watchCartFacts(Refresh& refresh, const Host& host) {
    watchPriceRules(refresh, host);
    watch<CurrentOrderState, OrderBeingPaidQuery, HeldOrdersQuery, SignedInStaffQuery, ThisTerminalQuery,
          MembersQuery, CurrentTableQuery, KitchenSendingQuery, KitchenStationsQuery, KitchenVoidRefusalQuery,
          KitchenDispatchQuery>(refresh, host);
}

}  // namespace zeq
