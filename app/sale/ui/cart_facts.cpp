#include "app/sale/ui/cart_facts.h"

#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/sale/order_line.h"
#include "app/server/staff_access.h"
#include "app/server/terminal_device.h"

namespace zeq {

namespace {

template <class Query>
void watch(Refresh& refresh, const Host& host) {
    if (host.handles<Query>()) refresh.watch(host.answer(Query{}));
}

void readMember(CartFacts& facts, const Host& host) {
    if (!facts.order.customerId || !host.handles<MembersQuery>()) return;
    const auto& members = *host.answer(MembersQuery{});
    const auto member = std::ranges::find(members, *facts.order.customerId, &MemberProfile::id);
    if (member == members.end()) return;
    facts.member = *member;
    facts.memberDebt = host.answer(MemberDebtQuery{{}, member->id});
}

void readKitchen(CartFacts& facts, const Host& host) {
    facts.sendsToKitchen = host.handles<KitchenSendingQuery>() && *host.answer(KitchenSendingQuery{});
    if (!facts.sendsToKitchen) return;
    facts.stations = *host.answer(KitchenStationsQuery{});
    facts.voidRefusal = host.answer(KitchenVoidRefusalQuery{}).value().value_or(QString());
    facts.isSending = host.answer(KitchenDispatchQuery{})->busy;
}

}  // namespace

const OrderLine* CartFacts::line(const QString& productId) const {
    const auto line = std::ranges::find(
        order.lines, productId, [](const OrderLine& line) -> auto& { return line.product.id; });
    return line == order.lines.end() ? nullptr : &*line;
}

const OrderLine* CartFacts::selectedLine() const {
    return order.selectedProductId ? line(*order.selectedProductId) : nullptr;
}

QString CartFacts::stationOf(const OrderLine& line) const {
    return sendsToKitchen ? stations.of(line.product) : QString();
}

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

QString CartFacts::clearRefusal() const {
    if (order.lines.empty()) return u"Хоосон"_s;
    return !mayClear || (hasSentLines() && !voidRefusal.isEmpty()) ? u"Эрхгүй"_s : QString();
}

CartFacts readCartFacts(const Host& host, bool isPaying) {
    CartFacts facts{.order = *host.answer(CurrentOrderQuery{})};
    facts.totals = priceOrder(facts.order, priceRules(host));
    facts.held = host.answer(HeldOrdersQuery{})->size();
    if (host.handles<CurrentTableQuery>()) facts.table = *host.answer(CurrentTableQuery{});
    facts.mostDiscount = highestDiscount(host);
    facts.mayClear = !permissionRefusal(host, Permission::ordersVoid);
    facts.isPaying = isPaying;
    readMember(facts, host);
    readKitchen(facts, host);
    return facts;
}

void watchCartFacts(Refresh& refresh, const Host& host) {
    watch<CurrentOrderQuery>(refresh, host);
    watch<HeldOrdersQuery>(refresh, host);
    watch<CurrentBranchQuery>(refresh, host);
    watch<TaxCategoriesQuery>(refresh, host);
    watch<TaxPriceModeQuery>(refresh, host);
    watch<ActiveDiscountsQuery>(refresh, host);
    watch<SignedInStaffQuery>(refresh, host);
    watch<ThisTerminalQuery>(refresh, host);
    watch<MembersQuery>(refresh, host);
    watch<CurrentTableQuery>(refresh, host);
    watch<KitchenSendingQuery>(refresh, host);
    watch<KitchenStationsQuery>(refresh, host);
    watch<KitchenVoidRefusalQuery>(refresh, host);
    watch<KitchenDispatchQuery>(refresh, host);
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    if (!branch.isEmpty()) refresh.watch(host.answer(BranchPoliciesQuery{{}, branch}));
}

}  // namespace zeq
