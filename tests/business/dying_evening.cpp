/*
 * Plays a random evening in a restaurant where one till at a time is switched off for an hour and
 * the others look after its guests. die() writes down what each party had and owed,
 * payForTheDead() holds that against what another till was told, and comeBack() checks by taken_
 * and left_ that nobody pays twice or never. For each sale settle() works out the price a second
 * time before the money is taken, and noteSale() compares it with the receipt and adds it to
 * running sums. check() then holds those sums against the drawers, the shelves, the server's book
 * and the tax service.
 */
#include "tests/business/dying_evening.h"

#include <gtest/gtest.h>

#include "app/checkout/fiscal_receipt.h"
#include "app/checkout/pay_checks.h"
#include "app/checkout/sale_history.h"
#include "app/core/text.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kitchen/kitchen.h"
#include "app/kitchen/order_number_rules.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/server/terminal_device.h"
#include "app/tables/tables_module.h"
#include "tests/support/tax_desk.h"

namespace zeq {

namespace {

// With the rule for past midnight the house opens at 23:00 on 1 May 2026, so the date changes an
// hour later; else it opens at 17:00.
Instant openingOf(const HouseRules& rules) {
    const Instant day = startOfDay(QDate(2026, 5, 1));
    return rules.contains(HouseRule::pastMidnight) ? day + 23h : day + 17h;
}

DyingEvening::Dishes dishesOf(const std::vector<OrderLine>& lines) {
    DyingEvening::Dishes dishes;
    // Three ordered and two sent give {3, 1}. This assigns and doesn't add, so it counts on one
    // line for each product.
    for (const OrderLine& line : lines)
        dishes[line.product.id] = {line.quantity, line.quantity - line.sentQuantity};
    return dishes;
}

/// Whether guests who had all this can be those of whom somebody was told that. Else they say that it isn't
/// theirs, or still wait for something.
bool isPartOf(const DyingEvening::Dishes& told, const DyingEvening::Dishes& had) {
    // All they had must have gone to the kitchen, and no dish may be told in a greater count than
    // they had. With three soups had and sent, a told count of two fits and four doesn't; one
    // unsent soup rules them out whatever was told.
    const auto isServed = [](const auto& dish) { return dish.second.unsent.isZero(); };
    return std::ranges::all_of(had, isServed) && std::ranges::all_of(told, [&had](const auto& dish) {
               const auto same = had.find(dish.first);
               return same != had.end() && same->second.count >= dish.second.count;
           });
}

}  // namespace

// The base class is built first and reads the rules before they are moved into rules_. From there
// on the parameter is empty-handed, and the body has to ask rules_ or has().
DyingEvening::DyingEvening(quint32 seed, HouseRules rules)
    : Evening(seed, openingOf(rules), rules.contains(HouseRule::twoTills) ? 2 : 3),
      rules_(std::move(rules)),
      offersOn_(today()) {
    hasKitchenPaper_ = !has(HouseRule::noStations) && !has(HouseRule::noKitchenPrinters);
    // Writes units into the book, so it comes before tellRules() brings the book's state to the
    // tills.
    if (inHundred(40)) sellByMeasure();
    setHouseRules(business_, rules_);
    // noteStock() dereferences this, so it has to be there before the first sale.
    shelves_.emplace(business_.book());
    tellRules();
    // Duties may come up at any moment, so each looks for itself whether it has something to do:
    // die() gives up while another till is dead, payForTheDead() and seatOthers() while none is.
    addDuty(6, &DyingEvening::die);
    addDuty(12, &DyingEvening::payForTheDead);
    addDuty(4, &DyingEvening::seatOthers);
    addDuty(6, &DyingEvening::promise);
    addDuty(2, &DyingEvening::runOutOfPaper);
    addDuty(2, &DyingEvening::changeRules);
    addDuty(2, &DyingEvening::tidyMenu);
    addDuty(2, &DyingEvening::feast);
    addDuty(4, &DyingEvening::partGuests);
    addDuty(2, &DyingEvening::losePowerAsTheyPay);
}

void DyingEvening::tellRules() {
    business_.synchronise();
    // What the tax service is told they ask for behind their pull.
    business_.pass(5s);
    // A till that is off keeps its old entry. goesBy() then reckons its sales by the rules it last
    // heard, as when it comes back without a line and sells before it is told of newer ones.
    for (const auto& till : business_.tills())
        if (till->isOn()) known_[till->number()] = rules_;
}

// Salads by weight, beer by the litre.
void DyingEvening::sellByMeasure() {
    const auto setUnit = [this](const QString& id, const char* unit) {
        // Changes a copy and puts the whole record back. The product must be in the book, as
        // nothing looks whether it was found.
        Json product = *business_.book().find(u"product"_s, id);
        product["unit"] = unit;
        business_.book().put(u"product"_s, id, product);
    };
    // Goes by the place in dishes_: another order of that list would put the units on other
    // dishes.
    setUnit(dishes_[5], "kg");
    setUnit(dishes_[6], "kg");
    setUnit(dishes_[7], "l");
}

void DyingEvening::changeRules(PlayedTill& till) {
    if (!dead_) business_.synchronise();
    const bool hadOffers = has(HouseRule::dishesOfTheDay);
    office_.turnOne(random_, rules_, !dead_);
    // As long as the offers are off, each change of rules moves this day along, so it names the
    // day on which they came on. If they were on already it stays, and what is ordered after
    // midnight costs the full price in owedFor().
    if (!hadOffers) offersOn_ = today();
    note(till, u"hears of new rules"_s, QString::fromStdString(namesOf(rules_)));
    tellRules();
}

// The office takes a dish off the menu, or puts it back.
void DyingEvening::tidyMenu(PlayedTill& till) {
    // The first dish is left out of the draw, so it stays on the menu whatever the office does.
    const QString id = dishes_[1 + upTo(int(dishes_.size()) - 2)];
    Json product = *business_.book().find(u"product"_s, id);
    product["active"] = !product["active"].get<bool>();
    business_.book().put(u"product"_s, id, product);
    note(till, u"has another menu"_s,
         u"%1 %2"_s.arg(till.product(id).name).arg(product["active"].get<bool>()));
}

void DyingEvening::feast(PlayedTill& till) {
    // A result from open() is a refusal, and then there is no feast.
    if (till->tables().open().open(table(1 + upTo(13)), 8 + upTo(30))) return;
    for (int rounds = 4 + upTo(8); rounds > 0; --rounds)
        order(till, inHundred(70) ? dishes_ : goods_);
    note(till, u"serves a feast"_s, orderLinesSummary(till.order()->lines));
    if (inHundred(70)) sendToKitchen(till);
    till->tables().open().leave();
}

// Some sit down elsewhere with what they had. All together pay the same.
void DyingEvening::partGuests(PlayedTill& till) {
    OpenTables& open = till->tables().open();
    const auto& orders = open.state()->orders;
    if (orders.empty()) return;
    const QString id = std::next(orders.begin(), upTo(int(orders.size()) - 1))->first;
    const QString to = table(1 + upTo(13));
    if (open.open(id) || open.state()->isInUse(to) || id == to) return;
    // A copy, since moveLine() changes the order that this would otherwise walk through.
    const std::vector<OrderLine> lines = till.order()->lines;
    // A table without an order owes nothing. So the sum below also holds where all of the lines
    // have moved and only the new table is left to pay.
    const auto dueAt = [&](const QString& tableId) {
        const TableOrderEntry* entry = open.state()->orderOf(tableId);
        return entry ? priceOrder(entry->order, priceRules(till->host())).due : Tugriks();
    };
    const Tugriks due = priceOrder(*till.order(), priceRules(till->host())).due;
    // Each line stays or goes, whole or by one piece: of three beers all three move, or one. The
    // open order is looked at before every move, as earlier ones may have emptied it.
    for (const OrderLine& line : lines)
        if (inHundred(50) && open.current().value())
            open.moveLine(line.product.id, inHundred(50) ? line.quantity : Thousandths(1000), to);
    open.leave();
    // Two tables round their shares apart from each other, so each line may add a little: three
    // lines allow a difference of 2 * 3 + 2 = 8 tugriks.
    EXPECT_NEAR(double(due.value), double((dueAt(id) + dueAt(to)).value), 2.0 * double(lines.size()) + 2);
    note(till, u"parts guests"_s, orderLinesSummary(lines));
}

// They have paid, or pay then: their order is there again.
void DyingEvening::losePowerAsTheyPay(PlayedTill& till) {
    const auto& orders = till->tables().open().state()->orders;
    if (orders.empty()) return;
    const QString id = std::next(orders.begin(), upTo(int(orders.size()) - 1))->first;
    ASSERT_FALSE(till->tables().open().open(id));
    sendToKitchen(till);
    expectPayable(till);
    // This payment doesn't go through settle(), which otherwise sets the sum that noteSale()
    // compares with the receipt.
    owed_ = owedFor(till, *till.order());
    // Taken after the order went to the kitchen, so that the unsent counts match those of the
    // order that should be there after the restart.
    const Dishes dishes = dishesOf(till.order()->lines);
    const int sales = SaleHistory(till.database()).count();
    {
        Flows flows;
        // The till is a parameter and not a capture: a coroutine keeps its parameters in its own
        // frame, while the captures would be gone with the temporary lambda.
        flows.start([](PlayedTill& till) -> Task<> { co_await till.selling(); }(till));
        // The cut comes at a random moment of the payment, so the evenings between them meet it
        // before, during and after the sale is stored. The flows end before the till restarts
        // beneath them.
        business_.pass(milliseconds(upTo(600)));
        flows.endAll();
    }
    till.restart();
    signIn(till);
    SaleHistory history(till.database());
    // One more sale than before means that the payment was stored before the cut. Then the order
    // must be gone; without the sale it must still be there with the same dishes.
    const bool isKept = history.count() > sales;
    note(till, u"loses its power as guests pay"_s, isKept ? u"sold"_s : u"not sold"_s);
    const TableOrderEntry* left = till->tables().open().state()->orderOf(id);
    EXPECT_EQ(left != nullptr, !isKept) << "they pay twice, or never";
    if (isKept) return noteSale(till, history.page({.length = 1}).front());
    ASSERT_TRUE(left);
    EXPECT_EQ(dishesOf(left->order.lines), dishes);
    // Filings that the cut left without an answer are settled by what the tax service really
    // holds, before the guests pay again. The list is copied, as each write changes what is
    // unanswered.
    for (const FiscalFiling& filing : std::vector(*till->host().answer(UnansweredFilingsQuery{}))) {
        const bool isRegistered = isRegisteredThere(till.database(), filing, till.taxService());
        till->host().write(SettleFilingChange{{}, filing.key, isRegistered});
    }
    ASSERT_FALSE(till->tables().open().open(id));
    pay(till);
}

void DyingEvening::end() {
    // Even if its hour isn't over, the dead till comes back first, so that its guests are
    // accounted for before check() compares the sums.
    if (dead_) comeBack();
    Evening::end();
}

void DyingEvening::followLines() {
    if (dead_ && now() >= backAt_) comeBack();
    Evening::followLines();
    // After an hour nobody would cook it any more.
    for (const auto& till : business_.tills()) {
        const auto paper = paperAt_.find(till->number());
        // A till that is off keeps its entry, and prints once it is on again and the time has
        // come.
        if (paper == paperAt_.end() || now() < paper->second || !till->isOn()) continue;
        paperAt_.erase(paper);
        printAgain(*till);
    }
    if (!has(HouseRule::badLines)) return;
    for (const auto& till : business_.tills()) {
        till->line().breaks = 30;
        if (inHundred(10)) till->line().state = PlayedLine::State(upTo(2));
    }
}

// Guests are promised something off, or say who they are.
void DyingEvening::promise(PlayedTill& till) {
    const auto& orders = till->tables().open().state()->orders;
    if (orders.empty() || till->tables().open().open(orders.begin()->first)) return;
    const BasisPoints highest = highestDiscount(till->host());
    editOrder(till.order(), [&](SaleOrder& order) {
        if (inHundred(50)) order.customerId = anyOf(members_);
        // Whole percents only: where at most 1500 basis points are allowed, the draw goes up to
        // 15, and a 7 gives 700, which is 7%.
        order.discount = BasisPoints(100 * upTo(int(highest.value / 100)));
    });
    note(till, u"promises"_s, formatPercent(till.order()->discount));
    till->tables().open().leave();
}

void DyingEvening::runOutOfPaper(PlayedTill& till) {
    note(till, u"is out of paper"_s);
    till.setPaper(false);
    // If the till is out of paper already, the first time stays and new paper isn't put off.
    paperAt_.try_emplace(till.number(), now() + 20min);
}

void DyingEvening::die(PlayedTill& till) {
    if (dead_) return;
    // Nobody cooks an hour later what found no paper.
    printAgain(till);
    // What nobody has heard of its guests they tell themselves.
    const bool isSudden = inHundred(40);
    // After a sudden death the others may know fewer dishes, or another total, than parties_
    // holds. That is why payForTheDead() compares the two.
    if (!isSudden) business_.synchronise();
    parties_.clear();
    // Read from the dying till itself, after the last exchange and before it is switched off: this
    // is the truth by which the others are judged.
    for (const auto& [id, entry] : till->tables().open().state()->orders)
        parties_[id] = {dishesOf(entry->order.lines), priceOrder(entry->order, priceRules(till->host())).due};
    note(till, isSudden ? u"dies suddenly"_s : u"dies"_s);
    // The rules it priced by, and the day of its offers. Only a till that goes by the same can be
    // expected to ask for the same total.
    diedWith_ = known_[till.number()];
    diedWithOffersOn_ = offersOn_;
    deadId_ = till->host().answer(ThisTerminalQuery{})->deviceId;
    till.switchOff();
    dead_ = &till;
    backAt_ = now() + 1h;
    // Both sets speak of one dead till only, so each death starts them anew.
    taken_.clear();
    left_.clear();
}

// Without a line it can't know who has paid elsewhere, and asks.
void DyingEvening::workDeaf(PlayedTill& till) {
    // The line goes down before the till is switched on, else it could hear at once who has paid.
    till.line().state = PlayedLine::down;
    till.switchOn();
    signIn(till);
    OpenTables& open = till->tables().open();
    // A copy, as paying takes orders away while the loop runs.
    const auto orders = open.state()->orders;
    for (const auto& [id, entry] : orders) {
        ASSERT_FALSE(open.open(id));
        const bool isTaken = taken_.contains(id);
        const auto doubt = business_.finish(till->host().carryOut(DoubtPaidTwiceCommand()));
        // Only one side is demanded: where another till took the guests there must be a doubt. A
        // doubt about guests whom nobody took is allowed, since the till can't tell them apart.
        EXPECT_TRUE(doubt || !isTaken) << "they would pay twice";
        // Those who were taken over stay unpaid here, and comeBack() ends their order once the
        // line works.
        if (!isTaken && inHundred(50)) {
            sendToKitchen(till);
            pay(till);
        }
        open.leave();
    }
    note(till, u"is back without a line"_s);
}

void DyingEvening::endCopy(PlayedTill& till, const QString& tableId) {
    OpenTables& open = till->tables().open();
    const auto ended = open.endedElsewhere(tableId);
    ASSERT_TRUE(ended);
    EXPECT_FALSE(ended->haveLeft);
    // Where nobody has paid yet a manager has to know.
    if (!ended->isPaid()) till.signIn(sampleId(u"staff-manager"_s), u"2222"_s);
    ASSERT_FALSE(open.open(tableId));
    VoidTableLinesCommand all{.reason = u"Өөр касс дээр төлсөн"_s, .isServed = true};
    // A new quantity of zero for every line takes back the whole order. It counts as served, since
    // the guests did eat it elsewhere.
    for (const OrderLine& line : till.order()->lines)
        all.newQuantities[line.product.id] = {};
    business_.finish(till->host().carryOut(std::move(all)));
    open.free(tableId);
    // The manager may still be signed in; the evening goes on with a cashier.
    signIn(till);
}

// Where their first till works again before they have paid, they may as well pay there.
bool DyingEvening::payThereAfterAll(PlayedTill& till, const QString& tableId) {
    const auto dishes = dishesOf(till->tables().open().state()->orderOf(tableId)->order.lines);
    for (const auto& other : business_.tills()) {
        const TableOrderEntry* taken = other->till().tables().open().state()->orderOf(tableId);
        // Only an order that is the same dish by dish, down to what is unsent, will do. If the
        // other till has added something since, the guests pay there.
        if (other.get() == &till || !taken || dishesOf(taken->order.lines) != dishes) continue;
        if (!inHundred(50)) return false;
        EXPECT_FALSE(till->tables().open().open(tableId));
        note(till, u"is paid after all"_s);
        // expectPayable() demands that the till's doubt says exactly this, so it holds for this
        // one payment and no longer.
        isAskedTwice_ = true;
        pay(till);
        isAskedTwice_ = false;
        // The other till has to hear of the payment first: endCopy() insists that the order has
        // ended elsewhere.
        business_.synchronise();
        endCopy(*other, tableId);
        return true;
    }
    return false;
}

void DyingEvening::comeBack() {
    // From here on no till counts as dead, so what is called below can't treat this one as if it
    // were.
    PlayedTill& till = *std::exchange(dead_, nullptr);
    if (inHundred(30))
        workDeaf(till);
    else
        till.switchOn();
    signIn(till);
    // Now the till hears what the others did in its absence; what follows relies on it.
    tellRules();
    OpenTables& open = till->tables().open();
    // A copy, since endCopy() and payThereAfterAll() take orders away.
    const auto orders = open.state()->orders;
    for (const auto& [id, entry] : orders) {
        // An order that ended elsewhere must have been taken over by a till here, and one that
        // goes on must not be of guests who have paid. Guests who were taken over but haven't paid
        // yet are in taken_ and not in left_.
        const auto ended = open.endedElsewhere(id);
        // Who was left there without paying is this till's guest again.
        EXPECT_TRUE(ended ? taken_.contains(id) : !left_.contains(id))
            << "its guests would pay twice, or never: "
            << till->host().answer(TableNameQuery{{}, id}).value_or(id).toStdString();
        // Where they have paid, this copy only has to go. Where they haven't, they may still pay
        // here, and the copy goes only if they don't.
        if (ended && (ended->isPaid() || !payThereAfterAll(till, id))) endCopy(till, id);
    }
    note(till, u"is back"_s, u"%1 tables, %2 taken"_s.arg(orders.size()).arg(taken_.size()));
}

void DyingEvening::payForTheDead(PlayedTill& till) {
    // A copy, as takeOver() changes the state that the loop reads.
    const TablesState state = *till->tables().open().state();
    for (const auto& [id, known] : state.remoteOrders) {
        const auto party = parties_.find(id);
        // Only guests who sat at the dead till when it died, whom nobody has taken yet and for
        // whom this till has no order of its own. An order without lines has nothing to pay.
        const bool isOwed = dead_ && known.deviceId == deadId_ && state.orderElsewhere(id) &&
                            party != parties_.end() && !known.lines().empty() && !taken_.contains(id) &&
                            !state.orderOf(id);
        if (!isOwed) continue;
        const auto told = dishesOf(known.lines());
        const Dishes& had = party->second.had;
        // Guests whose dishes don't fit what this till was told are left for another one, or for
        // the dead till's return.
        if (told != had && !isPartOf(told, had)) continue;
        ASSERT_FALSE(till->tables().open().takeOver(id));
        taken_.insert(id);
        note(till, u"takes a dead till's guests"_s, orderLinesSummary(till.order()->lines));
        if (told == had) {
            // A promise that nobody has heard of they have to ask for again.
            const bool isRuledAsThere = known_[till.number()] == diedWith_ && offersOn_ == diedWithOffersOn_;
            // A discount that wasn't passed on, or another set of rules, makes the totals differ
            // for good reason, so the price is compared only where neither is the case.
            if (known.total == party->second.due && isRuledAsThere)
                EXPECT_EQ(priceOrder(*till.order(), priceRules(till->host())).due, known.total);
            if (inHundred(40)) order(till, dishes_);
            sendToKitchen(till);
            // Some stay seated without having paid. They are in taken_ but not in left_, which is
            // the case that comeBack() may settle at either till.
            if (!inHundred(70)) return;
        } else {
            // They say what they had besides; nobody cooks it once more.
            for (const auto& [product, dish] : had) {
                const auto same = told.find(product);
                // Had three and told two leaves one; a dish that nobody was told of counts in
                // full.
                const Thousandths more =
                    dish.count - (same == told.end() ? Thousandths() : same->second.count);
                if (more <= Thousandths()) continue;
                // Adding one makes sure that the line exists; then the quantity is set to all they
                // had, not to the difference.
                editOrder(till.order(), addProductsToOrder, till.product(product), 1);
                editOrder(till.order(), setOrderLineQuantity, product, dish.count);
            }
        }
        pay(till);
        left_.insert(id);
        return;
    }
}

void DyingEvening::seatOthers(PlayedTill& till) {
    if (!dead_ || left_.empty()) return;
    const QString id = *left_.begin();
    const TablesState& state = *till->tables().open().state();
    // Nothing to do if this till no longer sees the table as held elsewhere, or has an order there
    // itself.
    if (!state.isHeldElsewhere(id) || state.orderOf(id)) return;
    // Taken out, so that the same table isn't given to new guests twice.
    left_.erase(id);
    ASSERT_FALSE(till->tables().open().openAsSeen(id));
    order(till, dishes_);
    note(till, u"seats others at a dead till's table"_s);
}

void DyingEvening::expectPayable(PlayedTill& till) {
    const Host& host = till->host();
    if (till.order()->source.mode == SaleMode::table) {
        const auto doubt = business_.finish(till->host().carryOut(DoubtPaidTwiceCommand()));
        // A doubt may come up, but it must say that the others take the money exactly when
        // payThereAfterAll() has brought that about.
        if (doubt) EXPECT_EQ(doubt->isTold, isAskedTwice_) << doubt->message.toStdString();
    }
    EXPECT_EQ(saleBlockCheck(host), std::nullopt);
    const SaleTotals totals = priceOrder(*till.order(), priceRules(host));
    // Without taxed lines nothing has to be fit for the tax service, and the checks below don't
    // apply.
    if (!hasTaxedLines(totals)) return;
    std::vector<OrderLine> taxed;
    for (const SaleLineTotals& line : linesWithTaxCategories(totals))
        taxed.push_back(line.line);
    const auto refusal = business_.finish(fiscalPreflightCheck(host, true));
    EXPECT_FALSE(refusal) << refusal->toStdString();
    const auto unfit = fiscalLinesCheck(host, taxed);
    EXPECT_FALSE(unfit) << unfit->toStdString();
}

SaleOutcome DyingEvening::settle(PlayedTill& till, bool onCredit) {
    expectPayable(till);
    // Has to come before the payment, while the till still has the order; noteSale() needs the sum
    // afterwards.
    owed_ = owedFor(till, *till.order());
    return onCredit || !inHundred(30) ? Evening::settle(till, onCredit) : payByTwo(till);
}

// One has a card.
SaleOutcome DyingEvening::payByTwo(PlayedTill& till) {
    const SaleTotals totals = priceOrder(*till.order(), priceRules(till->host()));
    CompleteSaleCommand sale{{}, *till.order(), totals, {}};
    Tugriks left = totals.due;
    for (const PaymentMethod& method : *till->host().answer(PaymentMethodsQuery{})) {
        if (method.kind != PaymentKind::cash && method.kind != PaymentKind::card) continue;
        // The first way to pay takes a third and the next the rest: 10000 due become 3333 and
        // 6667. Any further one would get nothing and is left out, so a zero tender never arises.
        const Tugriks part = sale.payment.tenders.empty() ? Tugriks(left.value / 3) : left;
        left -= part;
        if (!part.isZero())
            sale.payment.tenders.push_back(
                {.methodId = method.id, .methodName = method.name, .kind = method.kind, .amount = part});
    }
    return business_.finish(till->host().carryOut(std::move(sale)));
}

// The tills round each line, and each thing that is taken off it.
void DyingEvening::noteSale(PlayedTill& till, const LocalReceipt& receipt) {
    Evening::noteSale(till, receipt);
    // The receipt is in whole tugriks and owed_ is not, so four lines allow a difference of 2 * 4
    // + 1 = 9.
    EXPECT_NEAR(double(receipt.totals.due.value), owed_, 2.0 * double(receipt.totals.lines.size()) + 1);
    for (const PaymentTender& tender : receipt.payments) {
        if (tender.kind == PaymentKind::cash) cash_[till.number()] += tender.amount;
        paid_[tender.methodId] += tender.amount.value;
    }
    for (const SaleLineTotals& priced : receipt.totals.lines)
        if (priced.line.serviceCharge.isZero())
            noteStock(receipt.storageId, priced.line.product.id, -priced.line.quantity);
    lent_ += receipt.credit;
    // Counted here by the till's rules and the credit; checkReceipts() counts the same from orders
    // in the book without a receipt.
    if (goesBy(till, HouseRule::noReceipts) || !receipt.credit.isZero()) ++unfiled_;
}

double DyingEvening::taxOnTop(PlayedTill& till, const QString& productId) {
    const Json& product = *business_.book().find(u"product"_s, productId);
    const auto rateOf = [&](const char* key) {
        // A product without this category, or a category without a rule, adds nothing. Rates of 10
        // and 2 give 0.1 + 0.02 together.
        for (const auto& [id, rule] : business_.book().rows(u"tax_rule"_s))
            if (rule["tax_category_id"] == product.value(key, Json()))
                return rule["rate_numerator"].get<double>() / 100;
        return 0.0;
    };
    return goesBy(till, HouseRule::taxesOnTop) ? rateOf("tax_category_id") + rateOf("city_tax_category_id")
                                               : 0;
}

double DyingEvening::owedFor(PlayedTill& till, const SaleOrder& order) {
    double net = 0, due = 0;
    // Kept in fractions up to the end. At a price of 10000, a quantity of 1500 thousandths costs
    // 15000; the dish of the day makes it 12000, coffee 10800, and a promise of 1000 basis points
    // 9720. With a tax of 10% on top 10692 are due.
    for (const OrderLine& line : order.lines) {
        const Json& product = *business_.book().find(u"product"_s, line.product.id);
        double price = product["price_amount"].get<double>() * double(line.quantity.value) / 1000;
        if (goesBy(till, HouseRule::dishesOfTheDay) && line.orderedOn.value_or(today()) == offersOn_)
            price *= 0.8;
        if (shop::textOf(product, "category_id") == sampleId(u"category-Кофе"_s)) price *= 0.9;
        price *= 1 - double(order.discount.value) / 10'000;
        net += price;
        due += price * (1 + taxOnTop(till, line.product.id));
    }
    const bool isCharged = goesBy(till, HouseRule::serviceCharge) && !order.serviceChargeWaived;
    if (!isCharged || order.source.mode != SaleMode::table) return due;
    const auto& policy = business_.book().rows(u"operational_policy"_s).begin()->second;
    // The tenth is taken from the sum before tax, and then taxed by the rate of its own product:
    // 9720 bring 972, or 1069.2 with 10% on top.
    return due + net / 10 * (1 + taxOnTop(till, policy["service_charge_product_id"].get<QString>()));
}

void DyingEvening::check() {
    Evening::check();
    for (const auto& till : business_.tills()) {
        DrawerModule& drawer = till->till().drawer();
        // Only cash counts here, with what noteRepaid() added; cards and credit never reach the
        // drawer.
        EXPECT_EQ(drawer.closeOf(drawer.closeForm()).expected(), openingCash + cash_[till->number()])
            << "cash in the drawer of till " << till->number();
    }
    checkReceipts();
    shelves_->check(business_.book());
}

// Each sale that was paid has one receipt, and there are no others.
void DyingEvening::checkReceipts() {
    std::map<QString, qint64> filed;
    for (const auto& till : business_.tills())
        for (const Json& receipt : till->taxService().receipts())
            if (!receipt.value("inactive", false))
                filed[receipt["id"].get<QString>()] = qint64(receipt["totalAmount"].get<double>());
    Tugriks lent;
    int unfiled = 0;
    for (const auto& [id, order] : business_.book().rows(u".order"_s)) {
        const QString receipt = shop::textOf(order, "receipt_id");
        lent += Tugriks(shop::integerOf(order, "charged"));
        unfiled += receipt.isEmpty();
        if (receipt.isEmpty()) continue;
        // A receipt that the tax service lacks reads as zero and fails here. As each is erased
        // once matched, a second order with the same receipt fails too, and what remains at the
        // end belongs to no sale.
        EXPECT_NEAR(double(filed[receipt]), double(order["total"].get<qint64>()),
                    double(order["lines"].size()) + 1);
        filed.erase(receipt);
    }
    EXPECT_EQ(lent, lent_);
    Amounts paid;
    for (const auto& [id, payment] : business_.book().rows(u".payment"_s))
        paid[shop::textOf(payment, "method_id")] += shop::integerOf(payment, "amount");
    EXPECT_EQ(paid, paid_) << "by the way in which they paid";
    EXPECT_EQ(unfiled, unfiled_);
    EXPECT_TRUE(filed.empty()) << filed.size() << " receipts without a sale";
}

}  // namespace zeq
