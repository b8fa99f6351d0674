/*
 * Plays a long random run of till work and compares the drawer's own day report with a count kept
 * beside it. The test draws a duty from the table and calls it; the duty acts on the till and
 * books the same money into cash_ and terminal_. While a day is open, check() then holds both
 * counters against what closeOf reports. A duty that moves money must therefore change the
 * counters by the same sum, and must read what an order holds before it replaces or drops that
 * order.
 */
#include <QRandomGenerator>

#include "app/checkout/returned_amount.h"
#include "app/receipts/returns.h"
#include "app/tables/tables_module.h"
#include "tests/bookings/salon_till.h"

namespace zeq {
namespace {

/// Days that open and close in the middle of everything, while the tax service refuses every other receipt.
/// What lies in the drawer, and what the card terminal took, is counted beside the till.
class ManyDays : public SalonTill {
  protected:
    // A duty with byNight may also run while no day is open; the loop passes over the others until
    // turnDay opens one.
    struct Duty {
        const char* name;
        void (ManyDays::*work)();
        bool byNight = false;
    };
    static const Duty duties[];

    // Gives 0 to end - 1. The end must be above zero, so callers that pick from a list return
    // early when it is empty.
    int below(int end) { return random_.bounded(end); }
    OpenTables& tables() { return till->tables().open(); }
    bool hasLines() { return !order()->lines.empty(); }
    bool isVisit() { return order()->source.mode == SaleMode::booking; }
    bool isAtCounter() { return !isVisit() && !*tables().current(); }
    // The amount is signed, negative when money leaves. A transfer changes neither counter,
    // because it lies neither in the drawer nor in the terminal.
    void move(PaymentKind kind, Tugriks amount) {
        if (kind == PaymentKind::cash) cash_ += amount;
        if (kind == PaymentKind::card) terminal_ += amount;
    }
    // Money already given is looked up by payment method, so the id is taken from an empty tender
    // of that kind.
    Tugriks given(PaymentKind kind, const SaleOrder& order) {
        return moneyGiven(order, tender(kind, {}).methodId);
    }
    void giveBack(const SaleOrder& order) {
        for (const PaymentKind kind : {PaymentKind::cash, PaymentKind::card})
            move(kind, -given(kind, order));
    }
    /// Of a price that fell while the order waited: the customer gets it when he pays or goes.
    Tugriks changeToCome() { return changeOf(till->host(), *order()); }

    void addGoods() {
        const char16_t* goods[] = {u"Багет", u"Круассан", u"Сүүтэй цай"};
        // Goods are added to neither a visit nor an order that still owes change.
        if (isVisit() || !changeToCome().isZero()) return;
        editOrder(order(), addProductToOrder, *product(QString::fromUtf16(goods[below(3)])));
    }
    /// Gives the change, if any, with the answer.
    bool pay(bool isTaken, Tugriks change) {
        // Priced at this moment, so a price changed since the last try is already in the amount
        // due.
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        const auto visit = isVisit() ? book().find(order()->source.reference) : std::nullopt;
        // The deposit covers at most what is due: with 5000 paid ahead on a bill of 3000, 3000 is
        // used and nothing is left to pay.
        const Tugriks ahead = visit ? std::min(visit->deposit, totals.due) : Tugriks();
        const Tugriks hadCard = given(PaymentKind::card, *order());
        const Tugriks hadCash = given(PaymentKind::cash, *order());
        const Tugriks rest = totals.due - ahead;
        // More is on the card than is now owed. Nothing has been sent or counted yet, so the
        // caller can simply go on.
        if (hadCard > rest) return false;
        // Card money from an earlier try is never lowered, and cash given before stays cash. With
        // 10 000 to pay, 4000 already on the card and a draw of 2000, the card stays at 4000 and
        // cash makes up 6000. If cash given before exceeds the rest, the inner minimum turns
        // negative and the card keeps what it had.
        const Tugriks card = std::max(hadCard, std::min(Tugriks(2000 * below(3)), rest - hadCash));
        CompleteSaleCommand sale{{}, *order(), totals, {}};
        for (const auto& [kind, amount] :
             {std::pair(PaymentKind::card, card), {PaymentKind::cash, rest - card}})
            if (!amount.isZero()) sale.payment.tenders.push_back(tender(kind, amount));
        // Cash was pushed last, so back() is the cash tender here. The deposit has to be added
        // after this, or it would receive the sum instead.
        if (rest > card) sale.payment.tenders.back().received = rest - card + change;
        if (!ahead.isZero()) {
            sale.payment.tenders.push_back(tender(kindOf(*visit), ahead));
            sale.payment.tenders.back().deposit = true;
        }
        if (!isTaken)
            taxService.http().fail(u"/rest/receipt"_s,
                                   shop::Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
        const SaleOutcome outcome = waitFor(till->host().carryOut(std::move(sale)));
        const auto* receipt = std::get_if<LocalReceipt>(&outcome);
        EXPECT_EQ(receipt != nullptr, isTaken);
        if (receipt) sold_.push_back(*receipt);
        // Counted for a refused receipt too, since the money was handed over either way. What an
        // earlier try brought in is taken off: cash of 6000 with 3000 given before adds 3000. The
        // result is negative when the price fell below what was given, and that is the change paid
        // out.
        cash_ += rest - card - hadCash;
        terminal_ += card - hadCard;
        return true;
    }
    void sell() {
        if (hasLines()) pay(true, {});
    }
    void payInVain() {
        if (!hasLines()) return;
        // Only a customer at the counter who has given nothing yet may walk off, and then on the
        // toss of a coin. He hands over 7000 too much and has his change at once.
        const bool goes = order()->given.empty() && isAtCounter() && below(2);
        if (!pay(false, Tugriks(goes ? 7000 : 0)) || !goes) return;
        // The change has gone with them.
        cash_ += changeToCome();
        // Takes the same change off cash_ again, so the two steps cancel out and money that pay()
        // never counted is not subtracted.
        putAside();
    }
    void putAside() {
        // Must come first: changeToCome() reads the current order, which each of the ways below
        // may replace.
        cash_ -= changeToCome();
        // The money of a visit is not given back here; serveVisit() asks for it again when the
        // visit is taken up.
        if (isVisit()) return order().set({});
        if (*tables().current()) return tables().leave();
        if (hasLines()) waitFor(till->host().carryOut(HoldOrderCommand{}));
    }
    // Throws away the order at the counter and returns its cash and card money. Visits and tables
    // are left alone.
    void clear() {
        if (!isAtCounter()) return;
        giveBack(*order());
        order().set({});
    }
    void takeUp() {
        const auto& held = *till->host().answer(HeldOrdersQuery{});
        // Resuming needs an empty counter, otherwise the order lying there would be in the way.
        if (!hasLines() && isAtCounter() && !held.empty())
            waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, QString(held[0].slot)}));
    }
    void drop() {
        const auto& held = *till->host().answer(HeldOrdersQuery{});
        if (held.empty()) return;
        // Read before the drop, while the held order is still there to tell what was given.
        giveBack(held[0].order);
        run(till->host().carryOut(DropHeldOrderCommand{{}, QString(held[0].slot)}));
    }
    void openTable() {
        if (!hasLines() && isAtCounter()) tables().open(shop::sampleId(u"table-%1"_s.arg(1 + below(4))), 2);
    }

    // A method other than card or transfer counts as cash.
    static PaymentKind kindOf(const Appointment& visit) {
        return visit.depositMethod == DepositMethod::card       ? PaymentKind::card
               : visit.depositMethod == DepositMethod::transfer ? PaymentKind::transfer
                                                                : PaymentKind::cash;
    }
    std::optional<Appointment> anyVisit() {
        std::vector<Appointment> visits = list();
        // Leaves the visits that can still be cancelled, which are also the ones that can still be
        // served.
        std::erase_if(visits, [](const Appointment& visit) {
            return !canMoveBookingTo(visit.state, AppointmentState::cancelled);
        });
        return visits.empty() ? std::nullopt : std::optional(visits[size_t(below(int(visits.size())))]);
    }
    void bookVisit() {
        const DepositMethod method = DepositMethod(below(3));
        const BookingRequest request = wish(u"Болд"_s, at(9 + below(12)), 5000 * below(2), method);
        // The deposit, 0 or 5000, counts only if the booking met no refusal.
        if (refusal(request).isEmpty()) move(kindOf({.depositMethod = method}), request.deposit);
    }
    void cancelVisit() {
        const auto visit = anyVisit();
        // The visit whose order is on the till now stays, as its money is still in use there.
        if (!visit || order()->source.reference == visit->id) return;
        const bool isCash = visit->depositMethod == DepositMethod::cash;
        const DepositEnd end = visit->deposit.isZero() ? DepositEnd::kept
                               : isCash                ? DepositEnd::givenBack
                                                       : DepositEnd::sentBack;
        // Asked for before the visit is cancelled and its money forgotten, because giveBack()
        // needs the sums afterwards.
        const SaleOrder money = till->host().answer(VisitMoneyQuery{{}, visit->id});
        // A result that tests true means the move was refused, and then no money has changed
        // hands.
        if (book().move(visit->id, AppointmentState::cancelled, end)) return;
        move(kindOf(*visit), -visit->deposit);
        giveBack(money);
        // Without this the till would go on holding money for the visit that giveBack() has just
        // returned.
        till->host().write(ForgetVisitMoneyChange{{}, visit->id});
    }
    void serveVisit() {
        const auto visit = anyVisit();
        if (!visit || hasLines() || !isAtCounter()) return;
        if (visit->state == AppointmentState::booked) book().move(visit->id, AppointmentState::arrived);
        SaleOrder order{.source = {SaleMode::booking, visit->id}};
        order.lines.push_back({.product = *product(u"Хурлын өрөө 1 цаг"_s)});
        // Brings along what was given in earlier tries, so that pay() asks only for the
        // difference.
        order.given = till->host().answer(VisitMoneyQuery{{}, visit->id}).given;
        this->order().set(order);
    }

    void takeGoodsBack() {
        if (sold_.empty()) return;
        const LocalReceipt sale = sold_[size_t(below(int(sold_.size())))];
        const auto earlier = till->host().answer(ReturnsOfSaleQuery{{}, sale.id});
        const SaleLineTotals& line = sale.totals.lines[0];
        const ReturnedPart before = alreadyReturnedForLine(earlier, 0);
        // A return takes one whole unit, so a line of 3 can be drawn three times before it is used
        // up.
        if (before.quantity == line.line.quantity) return;
        ReturnRequest request{.sale = sale, .reason = u"Гэмтэлтэй"_s, .earlier = int(earlier.size())};
        request.quantities[0] = Thousandths(1000);
        // Refunds are spread over what earlier returns left of the payments, and the line amount
        // takes into account what came back before.
        request.refunds = allocateRefunds(refundablePayments(sale, earlier),
                                          returnLineAmount(line, before, request.quantities[0]));
        const auto outcome = waitFor(till->host().carryOut(SaveReturnCommand{{}, std::move(request)}));
        // The counters follow the refunds in the saved record, and stay as they are if nothing was
        // saved.
        if (const auto* record = std::get_if<SaleReturnRecord>(&outcome))
            for (const RefundPayment& refund : record->refunds)
                move(refund.kind, -refund.amount);
    }
    void changePrices() {
        // Shifts prices by -300 to +300 in steps of 100. A price of 1000 can fall to 700, but is
        // then below the range and is not touched again, so none reaches zero. Orders that wait
        // meanwhile may come to owe change.
        till->database().run(
            "UPDATE mirror_products SET price_amount = price_amount + ? "
            "WHERE price_amount BETWEEN 1000 AND 30000",
            qint64(100 * (below(7) - 3)));
    }
    // The counters belong to the fixture and outlast the till, so the new one has to reach the
    // same sums from what was stored.
    void restart() {
        openTill();
        signIn();
    }
    // Opens a closed day with the cash that was counted here, or closes an open one. cash_ runs on
    // from day to day, while terminal_ starts at zero because the card totals belong to one day.
    void turnDay() {
        DrawerModule& drawer = till->drawer();
        if (!drawer.state()->openDay) return drawer.openDay(cash_);
        // Change still owed is paid out before the closing sums are taken.
        putAside();
        EXPECT_FALSE(drawer.closeDay(drawer.closeOf({.reason = CashGapReason::miscount})));
        terminal_ = {};
    }
    void check() {
        const DrawerDayClose close = till->drawer().closeOf({});
        const DrawerDayTotals& totals = close.totals;
        // The drawer reckons change that is still to come as gone already. With 60 000 in cash_
        // and 300 owed it must expect 59 700.
        ASSERT_EQ(close.expected().value, (cash_ - changeToCome()).value);
        ASSERT_EQ((totals.cardSales + totals.cardDeposits + totals.cardUnsold - totals.cardRefunds).value,
                  terminal_.value);
    }

    // Without ZEQ_SEED the seed is 0, so a plain run repeats the same draws.
    QRandomGenerator random_{quint32(qEnvironmentVariableIntValue("ZEQ_SEED"))};
    Tugriks cash_{50'000}, terminal_;
    // Kept over closed days and restarts, so goods can come back on a later day than they were
    // sold.
    std::vector<LocalReceipt> sold_;
};

// Each entry is equally likely, so repeating a duty makes it more frequent: adding goods has 3 of
// the 19 places.
const ManyDays::Duty ManyDays::duties[] = {
    {"orders", &ManyDays::addGoods},
    {"orders", &ManyDays::addGoods},
    {"orders", &ManyDays::addGoods},
    {"sells", &ManyDays::sell},
    {"sells", &ManyDays::sell},
    {"gets no receipt", &ManyDays::payInVain},
    {"gets no receipt", &ManyDays::payInVain},
    {"puts aside", &ManyDays::putAside},
    {"clears", &ManyDays::clear},
    {"takes up", &ManyDays::takeUp},
    {"drops", &ManyDays::drop},
    {"opens a table", &ManyDays::openTable},
    {"serves a visit", &ManyDays::serveVisit},
    {"books", &ManyDays::bookVisit, true},
    {"cancels", &ManyDays::cancelVisit, true},
    {"takes goods back", &ManyDays::takeGoodsBack, true},
    {"changes prices", &ManyDays::changePrices, true},
    {"starts anew", &ManyDays::restart, true},
    {"turns the day", &ManyDays::turnDay, true},
};

TEST_F(ManyDays, AgreeWithTheDrawerAndTheCardTerminal) {
    QStringList done;
    turnDay();
    // Runs at least 120 steps; ZEQ_STEPS can only lengthen that. A step skipped at night counts as
    // well.
    for (int step = std::max(120, qEnvironmentVariableIntValue("ZEQ_STEPS")); step > 0; --step) {
        const Duty& duty = duties[below(int(std::size(duties)))];
        const bool isOpen = *till->host().answer(DayOpenQuery{});
        if (!isOpen && !duty.byNight) continue;
        done << QString::fromUtf8(duty.name);
        // A failure prints the last 30 duties, which shows what led up to it.
        SCOPED_TRACE(done.last(std::min<qsizetype>(done.size(), 30)).join(u", "_s).toStdString());
        (this->*duty.work)();
        if (*till->host().answer(DayOpenQuery{})) check();
        // An ASSERT inside check() leaves only check(), so the loop has to stop by itself at the
        // first disagreement.
        if (HasFailure()) return;
    }
}

}  // namespace
}  // namespace zeq
