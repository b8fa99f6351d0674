/*
 * Plays a month on a sample till through the till's own modules, so that reports have a known past
 * to be checked against. liveThrough readies the shop on the server, then takes each day through
 * opening, selling, sending, the manager's evening work and closing, moving the clock by hand.
 * What the drawer went through is noted beside it in `days`. Choices come from one seeded
 * generator, so the order of draws is part of the data: one more call to chance changes what
 * follows it.
 */
#pragma once

#include <QRandomGenerator>

#include "app/drawer/drawer_module.h"
#include "app/inventory/inventory_module.h"
#include "app/inventory/stock.h"
#include "app/members/members_module.h"
#include "app/sale/order_edits.h"
#include "app/server/till_access.h"
#include "app/sync/sync.h"
#include "tests/receipts/returning_till.h"
#include "tests/reports/plain_books.h"

namespace zeq {

/// A till with a month behind it, and the server that heard of it: sales of several cashiers at all hours,
/// with returns, discounts, credit that is given and repaid, corrected e-receipts, deliveries and stock that
/// is corrected. Always the same month.
class BusyMonth : public ReturningTill {
  protected:
    static inline const QDate firstDay{2026, 12, 1}, lastDay{2026, 12, 30};
    /// As they were closed.
    std::vector<PlainDay> days;

    /// `from`: only what is left of the month then.
    void liveThrough(QDate from = firstDay, int salesADay = 4) {
        taxService.lotteries = 10'000;
        until([&] { return !till->host().answer(MembersQuery{})->empty(); });
        arrangeShop();
        ManualClock clock(startOfDay(firstDay) + 8h);
        // The generator starts from its seed whatever `from` is, so a later start gives other
        // sales, not the tail of the full month. December 1 is a Tuesday: the manager opens on
        // Wednesdays and Saturdays, returns fall on Tuesdays, Thursdays and Saturdays, repayments
        // on Fridays and stock moves on Wednesdays.
        for (QDate day = from; day <= lastDay; day = day.addDays(1)) {
            clock.set(startOfDay(day) + 8h + std::chrono::minutes(chance(60)));
            signInAs(day.dayOfWeek() % 3 == 0 ? "staff-manager" : "staff-cashier",
                     day.dayOfWeek() % 3 == 0 ? u"2222"_s : u"4444"_s);
            till->drawer().openDay(Tugriks(50'000));
            days.push_back({.openedAt = now(), .opening = 50'000});
            std::vector<LocalReceipt> sales;
            for (int n = 0; n < salesADay; ++n) {
                // Sales lie 10 to 129 minutes apart. After opening at 8:59 at the latest, four end
                // by 17:35; with seven a day the last could fall past midnight.
                clock.set(now() + std::chrono::minutes(10 + chance(120)));
                sales.push_back(sellSomething());
            }
            send(clock);
            signInAs("staff-manager", u"2222"_s);
            if (day.dayOfWeek() % 2 == 0) takeSomethingBack(sales, clock);
            if (day.dayOfWeek() == 5) repayDebts();
            if (day.dayOfWeek() == 3) moveStock();
            closeDay();
            send(clock);
        }
    }

    void signInAs(const char* id, const QString& pin) {
        PinSignIn& signIn = till->access().pinSignIn();
        signIn.choosePinPerson(shop::sampleId(QString::fromLatin1(id)));
        signIn.setPinDigits(pin);
        run(signIn.submitPinSignIn());
    }

    // From 0 to below - 1, so chance(3) == 0 holds about one time in three. `below` must be
    // positive.
    int chance(int below) { return int(random_.bounded(below)); }

    const Product& product(const char16_t* name) {
        const auto& products = *till->host().answer(CatalogProductsQuery{});
        return *std::ranges::find(products, QString::fromUtf16(name), &Product::name);
    }

  private:
    /// The sample's goods have no suppliers, its tables no service charge, and everything has a tax category.
    void arrangeShop() {
        const auto change = [this](const QString& kind, const QString& id, const Json& more) {
            shop::Book& book = server.cafe().book;
            Json record = *book.find(kind, shop::sampleId(id));
            record.update(more);
            book.put(kind, shop::sampleId(id), record);
        };
        change(u"product"_s, u"product-Кола 0.5 л"_s,
               {{"supplier_id", shop::sampleId(u"supplier-Говийн ундаа"_s)}});
        change(u"product"_s, u"product-Алим"_s,
               {{"supplier_id", shop::sampleId(u"supplier-Тариалан трейд"_s)}});
        change(u"product"_s, u"product-Ил захидал"_s, {{"tax_category_id", nullptr}});
        change(u"operational_policy"_s, u"policy"_s,
               {{"service_charge_basis_points", 1000},
                {"service_charge_product_id", shop::sampleId(u"product-Кофе амтлах цаг"_s)}});
        // The changes were made in the server's book, so the till has to pull them. Waiting for a
        // supplier, the charge and the cleared tax to show keeps the first sale from being made
        // under the old rules.
        till->sync().pull().start();
        until([&] {
            return product(u"Алим").supplierId && priceRules(till->host()).serviceCharge &&
                   product(u"Ил захидал").taxCategoryIds.isEmpty();
        });
    }

    LocalReceipt sellSomething() {
        // Goods are drawn by position, so reordering or extending this list changes the month. The
        // names must be in the catalogue, as product() uses what it finds without a check.
        static constexpr const char16_t* goods[] = {
            u"Латте",        u"Сүүтэй цай", u"Капучино",      u"Кола 0.5 л",          u"Багет",
            u"Алим",         u"Цуйван",     u"Кофены ертөнц", u"Улаан дарс, хундага", u"Термос 500 мл",
            u"Өдрийн сонин", u"Ил захидал", u"Задгай сүү"};
        for (int lines = 1 + chance(4); lines > 0; --lines) {
            const char16_t* name = goods[chance(std::size(goods))];
            // Quantities are in thousandths: a weighed item gets 0.350 to 2.349, other goods 1, 2
            // or 3 pieces.
            const bool isWeighed = product(name).unit != ItemUnit::piece;
            add(name, isWeighed ? 350 + chance(2000) : 1000 * (1 + chance(3)));
        }
        const bool isDiscounted = chance(3) == 0, isAtTable = chance(4) == 0;
        editOrder(order(), [&](SaleOrder& sale) {
            if (isDiscounted) sale.discount = BasisPoints(1000);
            if (isAtTable) sale.source.mode = SaleMode::table;
        });
        const auto& members = *till->host().answer(MembersQuery{});
        const MemberProfile& member = members[size_t(chance(int(members.size())))];
        if (chance(2) == 0) editOrder(order(), setOrderMember, std::optional(member.id));
        const Tugriks due = price().due;
        CheckoutPayment payment;
        // The draw comes last and happens only for an order with a member who may borrow, so the
        // tests before it also decide how many numbers are used up.
        const bool onCredit = order()->customerId && member.loanEnabled && chance(3) == 0;
        // An empty answer means that the credit is allowed; otherwise the sale falls through to
        // the ordinary ways of paying.
        if (onCredit && !till->host().answer(CheckMemberCreditQuery{{}, member.id, due})) {
            payment.credit = due;
        } else if (chance(4) == 0) {
            payment.tenders = {arrived(PaymentKind::qpay, due)};
        } else if (chance(3) == 0 && due > Tugriks(1000)) {
            payment.tenders = {tender(PaymentKind::card, Tugriks(1000)),
                               tender(PaymentKind::cash, due - Tugriks(1000))};
        } else {
            payment.tenders = {tender(chance(2) ? PaymentKind::cash : PaymentKind::card, due)};
        }
        const auto outcome =
            waitFor(till->host().carryOut(CompleteSaleCommand{{}, *order(), price(), std::move(payment)}));
        // The refusal's text is reported first, because std::get throws when the outcome is a
        // refusal.
        if (const auto* refusal = std::get_if<SaleRefusal>(&outcome))
            ADD_FAILURE() << refusal->text.toStdString();
        return std::get<LocalReceipt>(outcome);
    }

    /// A part of the first sale that can be taken back, or all of it, in two steps.
    void takeSomethingBack(const std::vector<LocalReceipt>& sales, ManualClock& clock) {
        for (const LocalReceipt& sale : sales) {
            if (!sale.credit.isZero() || sale.pointsRedeemed) continue;
            // Of three pieces (3000) one goes back first and 2000 remain; a single piece or a
            // weight such as 1350 goes back whole.
            const Thousandths sold = sale.totals.lines.front().line.quantity;
            const Thousandths part =
                sold > Thousandths(1000) && sold.value % 1000 == 0 ? Thousandths(1000) : sold;
            // Keys are places in the receipt's lines. The service charge is taken to be the last
            // of them and goes back in the first step.
            std::map<int, Thousandths> taken{{0, part}};
            // The bank gives no account of a service charge.
            if (sale.totals.serviceChargeLine() && !isQrPayment(sale.payments.front().kind))
                taken[int(sale.totals.lines.size()) - 1] = Thousandths(1000);
            EXPECT_EQ(refusalOf(request(sale, taken)), QString());
            if (part == sold || chance(2)) return;
            clock.set(now() + 5min);
            EXPECT_EQ(refusalOf(request(sale, {{0, sold - part}})), QString());
            return;
        }
    }

    void repayDebts() {
        // Half the debt, rounded down, and one more: 5,001 of 10,001. A debt of 1 is paid off,
        // where plain halving would repay nothing.
        for (const auto& [member, debt] : till->host().answer(MemberDebtsQuery{})) {
            const PaymentKind kind = chance(2) ? PaymentKind::cash : PaymentKind::card;
            EXPECT_FALSE(till->members().credit().repay(member, Tugriks(1 + debt.value / 2), method(kind)));
        }
    }

    /// Goods come, go to another storage, break and are counted anew.
    void moveStock() {
        InventoryModule& stock = till->inventory();
        const QString cola = product(u"Кола 0.5 л").id, apples = product(u"Алим").id,
                      bread = product(u"Багет").id;
        const auto& storages = *till->host().answer(StoragesQuery{});
        const QString main = storages[0].id, bar = storages[1].id;
        // That is 24 colas, 4.35 of apples and 7 breads. One supplier brings them all, although
        // arrangeShop gave the apples another, so a delivery's supplier need not be the product's
        // own.
        const GoodsReceipt delivery{.storageId = main,
                                    .supplierId = shop::sampleId(u"supplier-Говийн ундаа"_s),
                                    .lines = {{cola, Thousandths(24'000), Tugriks(1500 + chance(99))},
                                              {apples, Thousandths(4'350), Tugriks(5000 + chance(999))},
                                              {bread, Thousandths(7'000), Tugriks(3000)}},
                                    .receivedAt = now()};
        const auto received = stock.receiveGoods(delivery);
        ASSERT_TRUE(std::holds_alternative<ReceivedGoods>(received));
        const TransferDraft transfer{
            .fromStorageId = main, .toStorageId = bar, .lines = {{cola, Thousandths(6'000), {}}}};
        EXPECT_EQ(stock.transfers().dispatch(transfer), std::nullopt);
        // The id is read from the head of the list, which relies on the transfer just dispatched
        // coming first.
        const QString sent = stock.transfers().page(nullptr, 1).front().id;
        EXPECT_EQ(stock.transfers().receive(sent, {{cola, Thousandths(6'000), {}}}, true), std::nullopt);
        stock.adjustStock(cola, main, Thousandths(-1000 * (1 + chance(3))), u"Гэмтсэн"_s);
        stock.addStockMovement(apples, main, Thousandths(chance(900) - 450), u"Тооллого"_s,
                               MovementSource::recount);
    }

    void closeDay() {
        till->drawer().moveCash(Tugriks(-5000), DrawerMoveReason::bank, {});
        till->drawer().moveCash(Tugriks(2000), DrawerMoveReason::change, {});
        DayCloseForm& form = till->drawer().closeForm();
        // The count is drawn without regard to what the drawer should hold, so a gap is to be
        // expected and the form carries a reason for it.
        form.counts = {{20'000, 2 + chance(3)}, {10, chance(9)}};
        form.reason = CashGapReason::miscount;
        const DrawerDayClose close = till->drawer().closeOf(form);
        EXPECT_FALSE(till->drawer().closeDay(close));
        // The entry liveThrough added at opening, so closing has to come before the next day is
        // pushed.
        PlainDay& day = days.back();
        day.closedAt = now();
        day.closedBy = till->host().answer(CurrentActorQuery{}).name;
        day.cashIn = 2000;
        day.cashOut = 5000;
        day.counted = close.counted().value;
    }

    // Starts a push on each round until nothing is pending. Advancing by 0ms leaves the time as it
    // is, so sending does not shift later records.
    void send(ManualClock& clock) {
        until([&] {
            till->sync().push().start();
            clock.advance(0ms);
            return till->sync().summary()->pending == 0;
        });
    }

    QRandomGenerator random_{20261201};
};

}  // namespace zeq
