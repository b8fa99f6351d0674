/*
 * Holds the one order being sold in `order_` and lets the rest follow by watching it: one watch
 * saves it, another keeps the scale open while goods by weight are in it. Orders leave by
 * `putAside` and come back by `takeUp`; both move the stored copy in a transaction before they
 * touch `order_`. `start` loads what was saved before it sets the watches that would save it, so
 * that loading doesn't count as a change. Change and the money given for unsold orders are worked
 * out from the same `priceRules` as the prices.
 */
#include "app/sale/sale_module.h"

#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/core/counted_code.h"
#include "app/core/device_settings.h"
#include "app/core/literals.h"
#include "app/sale/leave_counter.h"
#include "app/sale/order_edits.h"
#include "app/sale/scale.h"
#include "app/server/staff_access.h"
#include "app/server/terminal_device.h"

namespace zeq {

namespace {

// Empty without a branch, with a rate of zero or less, without a product for the charge, or when
// the catalogue doesn't find that product.
std::optional<ServiceCharge> serviceChargeOfBranch(const Host& host) {
    const QString branchId = host.answer(CurrentBranchQuery{})->id;
    if (branchId.isEmpty()) return {};
    const BranchPolicies policies = *host.answer(BranchPoliciesQuery{{}, branchId});
    if (policies.serviceCharge <= BasisPoints() || !policies.serviceChargeProductId) return {};
    // It ends where it is switched off, not with whoever archives the service.
    const Product* product = host.answer(CatalogProductsQuery{})->find(*policies.serviceChargeProductId);
    if (!product) return {};
    return ServiceCharge{policies.serviceCharge, *product};
}

}  // namespace

const Product* soldWithCode(const ProductList& products, const QString& code) {
    const auto found = products.withCode(code);
    const auto product = std::ranges::find_if(found, &Product::active);
    return product == found.end() ? nullptr : *product;
}

PriceRules priceRules(const Host& host) {
    return {.taxMode = *host.answer(TaxPriceModeQuery{}),
            .taxes = *host.answer(TaxCategoriesQuery{}),
            .discounts = *host.answer(ActiveDiscountsQuery{}),
            .serviceCharge = serviceChargeOfBranch(host)};
}

// Only cash goes back, so what was paid otherwise is used up first: with 10000 due, 4000 by card
// and 10000 in cash, the cash has 6000 to cover and 4000 goes back. If the card alone pays more
// than is due, the rest counts as 0, so the change doesn't exceed the cash.
Tugriks changeOf(const Host& host, const SaleOrder& order) {
    if (order.given.empty()) return {};
    Tugriks cash, rest = priceOrder(order, priceRules(host)).due;
    // The deposit isn't among the money in `given`, so it is taken off what is still owed.
    if (order.source.mode == SaleMode::booking)
        rest -= host.answer(VisitDepositQuery{{}, order.source.reference});
    for (const PaymentMethod& method : *host.answer(PaymentMethodsQuery{})) {
        const Tugriks given = moneyGiven(order, method.id);
        method.kind == PaymentKind::cash ? cash += given : rest -= given;
    }
    return std::max(cash - std::max(rest, Tugriks()), Tugriks());
}

void watchPriceRules(Refresh& refresh, const Host& host) {
    refresh.watch(host.answer(TaxPriceModeQuery{}));
    refresh.watch(host.answer(TaxCategoriesQuery{}));
    refresh.watch(host.answer(ActiveDiscountsQuery{}));
    refresh.watch(host.answer(CurrentBranchQuery{}));
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    if (!branch.isEmpty()) refresh.watch(host.answer(BranchPoliciesQuery{{}, branch}));
}

BasisPoints highestDiscount(const Host& host) {
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    const bool mayDiscount =
        !permissionRefusal(host, Permission::ordersDiscount) && mayUse(host, TerminalCapability::discounts);
    if (branch.isEmpty() || !mayDiscount) return {};
    return host.answer(BranchPoliciesQuery{{}, branch})->maxManualDiscount;
}

/// As it waits for somebody who has gone, and has got his change.
static SaleOrder withoutChange(const Host& host, SaleOrder order) {
    Tugriks change = changeOf(host, order);
    if (change.isZero()) return order;
    std::map<QString, Tugriks> given = order.given;
    for (const PaymentMethod& method : *host.answer(PaymentMethodsQuery{})) {
        if (method.kind != PaymentKind::cash) continue;
        // No method gives back more than it took: change of 4000 out of 3000 and 7000 leaves 0 and
        // 6000.
        const Tugriks back = std::min(change, moneyGiven(order, method.id));
        given[method.id] -= back;
        change -= back;
    }
    setMoneyGiven(order, given);
    return order;
}

SaleModule::SaleModule(Database& database, const Host& host)
    : database_(database), host_(host), held_(database, [this](Database& database) {
          return loadParkedOrders(database, ParkedKind::held, products());
      }) {}

// The handlers hold `this`, so this object has to outlive whoever calls them. Those for states
// need their `-> auto&`: without it a lambda returns a copy, and watchers wouldn't follow the
// order that is being sold.
TillModule SaleModule::module() {
    using std::placeholders::_1;
    return {.id = u"orders"_s,
            .handlers = {
                answers<CurrentOrderState>([this](auto&) -> auto& { return order_; }),
                answers<NextCodesState>([this](auto&) -> auto& { return nextCodes_; }),
                writes<TakeNextCodeChange>([this](auto&) { return takeNextCode(); }),
                answers<HeldOrdersQuery>([this](auto&) -> auto& { return held_; }),
                answers<VisitMoneyQuery>([this](auto& query) { return visitMoney(query.appointmentId); }),
                answers<GivenForUnsoldQuery>([this](auto& query) { return givenForUnsold(query.kind); }),
                writes<NoteMoneyByPhoneChange>([this](auto& change) { noteMoneyByPhone(change); }),
                writes<ForgetVisitMoneyChange>([this](auto& change) {
                    deleteParkedOrder(database_, ParkedKind::visit, change.appointmentId);
                }),
                answers<ChosenSaleModeState>([this](auto&) -> auto& { return chosenMode_; }),
                writes<LeaveCounterChange>([this](auto&) { leaveCounter(); }),
                carriesOut<HoldOrderCommand>(std::bind(&SaleModule::hold, this, _1)),
                carriesOut<ResumeHeldOrderCommand>(std::bind(&SaleModule::resume, this, _1)),
                carriesOut<DropHeldOrderCommand>(std::bind(&SaleModule::drop, this, _1)),
            }};
}

// The file is read before the watch is set, so reading doesn't write it again. An empty choice
// isn't written, which leaves the last one in the file. A failed write is only reported, and
// selling goes on.
void SaleModule::rememberMode() {
    const DeviceFile file(host_.answer(DeviceSettingsQuery{}).folder() + u"/zeq_sale_mode.txt"_s);
    chosenMode_.set(fromWire<SaleMode>(file.readText()));
    modeKeeper_ = chosenMode_.watch([this, file] {
        if (!*chosenMode_) return;
        try {
            file.write(wireText(**chosenMode_).toUtf8());
        } catch (...) {
            reportFailure(std::current_exception(), u"remember the way of selling"_s);
        }
    });
}

void SaleModule::start() {
    rememberMode();
    const bool any =
        database_.value<qint64>("SELECT 1 FROM local_parked_orders WHERE kind = 'current'").has_value();
    // Most starts find no order, and needn't wait for the whole catalogue.
    if (any) {
        for (ParkedOrder& parked : loadParkedOrders(database_, ParkedKind::current, products())) {
            // Copied before the source and the name are taken out below, because `keepCurrent`
            // compares with what the database holds.
            kept_ = parked.order;
            // Where it can be seen. Until it is paid the counter's order is one like the register's.
            const bool isThere =
                kept_.source.mode == SaleMode::registerSale && *chosenMode_ == SaleMode::counter;
            if (!isThere) chosenMode_.set(kept_.source.mode);
            // Its customer is called once it is paid there; elsewhere nobody is.
            if (kept_.source.mode == SaleMode::counter) parked.order.source = {};
            // The name moves from the order to `seller_`, by which `changeSeller` notices that
            // somebody else has signed in. `keepCurrent` writes it back as `heldBy`.
            seller_ = std::exchange(parked.order.heldBy, {});
            order_.set(std::move(parked.order));
        }
    }
    keeper_ = order_.watch([this] { keepCurrent(); });
    weigher_ = order_.watch([this] { followScale(); });
    // The order was loaded before its watch was set, so goods by weight that it already has need
    // this call to open the scale.
    followScale();
    sellers_ = host_.answer(SignedInStaffQuery{}).watch([this] { changeSeller(); });
    nextCodes_.set(loadNextCodes(database_));
    codesKeeper_ = nextCodes_.watch([this] { storeNextCodes(database_, *nextCodes_); });
}

// Whichever screen sells.
void SaleModule::followScale() {
    const bool isWeighed = std::ranges::any_of(
        order_->lines, [](const OrderLine& line) { return line.product.unit == ItemUnit::kilogram; });
    // Each reading sets the order and so leads back here. Without this line the scale's watch
    // would be reset from within its own callback.
    if (isWeighed == scale_.has_value()) return;
    weight_ = {};
    scale_.reset();
    if (!isWeighed) return;
    scale_ = host_.answer(ScaleQuery{}).watch([this] {
        const auto& reading = host_.answer(ScaleQuery{})->reading;
        if (!reading) return;
        SaleOrder order = *order_;
        weight_.read(order, Thousandths(reading->grams), reading->steady);
        order_.set(std::move(order));
    });
}

// Needs at least one code in `nextCodes_`; "3*…" adds three. None comes back when nothing on sale
// has the code, but also when `addProductsToOrder` gives a true result. Either way the code leaves
// the list.
std::optional<Product> SaleModule::takeNextCode() {
    const CountedCode next = countedCode(nextCodes_->front());
    const Product* found = soldWithCode(products(), next.code);
    auto product = found ? std::optional(*found) : std::nullopt;
    // Wherever the program ends, it stands in one place.
    database_.transaction([&] {
        if (product && editOrder(order_, addProductsToOrder, *product, next.count)) product.reset();
        nextCodes_.set(nextCodes_->mid(1));
    });
    return product;
}

// What is stored differs from what is shown: the selection is dropped, and for a table or a visit
// an empty order takes the place of the current one. `kept_` changes only after the save has
// succeeded, so an order that couldn't be saved still differs from it and the next try isn't
// skipped.
void SaleModule::keepCurrent() {
    SaleOrder order = *order_;
    order.selectedProductId.reset();
    try {
        // Tables and visits keep their orders themselves. What was given for a visit stands here only.
        if (order.source.mode == SaleMode::booking) keepVisitMoney(order);
        if (order.source.mode == SaleMode::table || order.source.mode == SaleMode::booking) order = {};
        // The number belongs to whoever pays first.
        if (order.source.mode == SaleMode::counter) order.source.reference.clear();
        if (!order.lines.empty()) order.heldBy = seller_;
        if (order == kept_) return;
        storeCurrentOrder(database_, order);
        kept_ = std::move(order);
    } catch (const Failure&) {
        // The order is what it is, and everybody who watches it has to hear of it.
        reportFailure(std::current_exception(), u"keep the order that is being sold"_s);
        // The next try starts from `order_` as it is by then, so edits made meanwhile are saved
        // too.
        again_.set(5s, [this] { keepCurrent(); });
    }
}

// Signing out changes nothing, and `seller_` keeps the last name, so the same person finds the
// order again. The first sign-in only notes the name: there is no earlier one to put the order
// aside under.
void SaleModule::changeSeller() {
    const auto& person = *host_.answer(SignedInStaffQuery{});
    if (!person) return;
    const QString before = std::exchange(seller_, person->displayName);
    const SaleMode mode = order_->source.mode;
    const bool isOwn = mode == SaleMode::registerSale || mode == SaleMode::counter;
    // What somebody has paid for stays where its sale finds it.
    const bool isPaid = host_.answer(OrderMoneyQuery{}) != OrderMoney::none || !order_->given.empty();
    if (before.isEmpty() || before == seller_ || !isOwn || isPaid) return;
    // The member whom he had chosen isn't his colleague's customer.
    if (order_->lines.empty()) return order_.set({});
    try {
        putAside(before);
    } catch (const Failure&) {
        // He finds it where it was.
        reportFailure(std::current_exception(), u"put a colleague's order aside"_s);
    }
}

void SaleModule::leaveCounter() {
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    if (!order_->lines.empty()) putAside(staff ? staff->displayName : QString());
}

// The change is taken out first, since `givenForUnsold` later counts a held order's cash in full.
// If the transaction throws, `order_` is still as it was.
QString SaleModule::putAside(const QString& heldBy) {
    const SaleOrder order = withoutChange(host_, *order_);
    // Wherever the program ends, the order stands in one place; it is let go only when it is saved.
    const QString number = database_.transaction([&] {
        deleteParkedOrder(database_, ParkedKind::current, {});
        return holdOrder(database_, order, heldBy);
    });
    order_.set({});
    return number;
}

// The saved copy is a whole order, but only its money and requests are passed on. Without a copy
// the answer is an empty order.
SaleOrder SaleModule::visitMoney(const QString& appointmentId) const {
    for (const ParkedOrder& parked : loadParkedOrders(database_, ParkedKind::visit, products())) {
        if (parked.slot == appointmentId)
            return {.given = parked.order.given, .requests = parked.order.requests};
    }
    return {};
}

// The order being sold is looked at first: an open visit has a saved copy with the same requests,
// and that one would otherwise get the money. The first order that has the reference takes the
// amount, and the search ends there; if none has it, nothing changes.
void SaleModule::noteMoneyByPhone(const NoteMoneyByPhoneChange& came) {
    const auto [reference, methodId, amount] = std::tie(came.reference, came.methodId, came.amount);
    if (order_->requests.contains(reference))
        return editOrder(order_, addMoneyByPhone, reference, methodId, amount);
    for (const ParkedKind kind : {ParkedKind::held, ParkedKind::table, ParkedKind::visit}) {
        for (auto& [slot, parkedAt, order] : loadParkedOrders(database_, kind, products())) {
            if (!order.requests.contains(reference)) continue;
            addMoneyByPhone(order, reference, methodId, amount);
            return storeParkedOrder(database_, kind, slot, parkedAt, order);
        }
    }
}

void SaleModule::keepVisitMoney(const SaleOrder& visit) {
    const SaleOrder known = visitMoney(visit.source.reference);
    // Saving sets a new time, so it is done only when the money or the requests differ, not at
    // every change of the goods.
    if (visit.given == known.given && visit.requests == known.requests) return;
    if (visit.given.empty() && visit.requests.isEmpty())
        deleteParkedOrder(database_, ParkedKind::visit, visit.source.reference);
    else
        storeParkedOrder(database_, ParkedKind::visit, visit.source.reference, now(), visit);
}

// Cash counts without its change: 10000 given where 6000 is due adds 6000. Other kinds count in
// full.
Tugriks SaleModule::givenForUnsold(PaymentKind kind) const {
    Tugriks given;
    const auto count = [&](const SaleOrder& order, Tugriks change) {
        for (const PaymentMethod& method : *host_.answer(PaymentMethodsQuery{}))
            if (method.kind == kind) given += moneyGiven(order, method.id);
        if (kind == PaymentKind::cash) given -= change;
    };
    count(*order_, changeOf(host_, *order_));
    for (const ParkedKind waits : {ParkedKind::held, ParkedKind::table, ParkedKind::visit}) {
        for (const ParkedOrder& parked : loadParkedOrders(database_, waits, products())) {
            // The one at the table or visit that is open just now has been counted.
            if (waits != ParkedKind::held && parked.order.source == order_->source) continue;
            // Held orders were put aside without their change, whatever they cost by now.
            count(parked.order, waits == ParkedKind::held ? Tugriks() : changeOf(host_, parked.order));
        }
    }
    return given;
}

const ProductList& SaleModule::products() const {
    return host_.answer(CatalogProductsQuery{}).value();
}

Task<QString> SaleModule::hold(HoldOrderCommand) {
    // Somebody has paid for it, and may have gone since: put aside it would be sold once more.
    const bool isSold = host_.answer(OrderMoneyQuery{}) == OrderMoney::sold;
    if (order_->lines.empty() || isSold) co_return QString();
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    co_return putAside(staff ? staff->displayName : QString());
}

Task<bool> SaleModule::resume(ResumeHeldOrderCommand command) {
    // Whoever comes back for his goods may give his number first.
    const std::optional<QString> member = order_->customerId;
    // He may have brought something that nobody knows, too.
    const QStringList unsold = order_->unsold;
    // `takeUp` replaces the whole order, which is why the member and the unknown codes are read
    // before it and put back after. A member that the held order has already stays.
    if (!order_->lines.empty() || !takeUp(command.number)) co_return false;
    if (member && !order_->customerId) editOrder(order_, setOrderMember, member);
    for (const QString& code : unsold)
        editOrder(order_, noteUnsold, code);
    co_return true;
}

bool SaleModule::takeUp(const QString& number) {
    // Taking the held order and storing it as the current one succeed or fail together, so it
    // can't be lost in between. Watchers hear of it only after that.
    auto order = database_.transaction([&] {
        auto taken = takeHeldOrder(database_, number, products());
        if (taken) storeCurrentOrder(database_, *taken);
        return taken;
    });
    if (order) order_.set(std::move(*order));
    return order.has_value();
}

Task<> SaleModule::drop(DropHeldOrderCommand command) {
    // Comes before the deletion, so that a refusal leaves the order in place.
    requirePermission(host_, Permission::ordersVoid);
    deleteParkedOrder(database_, ParkedKind::held, command.number);
    co_return;
}

}  // namespace zeq
