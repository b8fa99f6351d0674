#pragma once

#include <QRandomGenerator>

#include "app/members/members_module.h"
#include "app/sale/order_edits.h"
#include "tests/receipts/returning_till.h"

namespace zeq {

/// A till with a month behind it, and the server that heard of it: sales of several cashiers at all hours,
/// with returns, discounts, credit that is given and repaid, and corrected e-receipts. Always the same month.
class BusyMonth : public ReturningTill {
  protected:
    static inline const QDate firstDay{2026, 12, 1}, lastDay{2026, 12, 30};

    /// `from`: only what is left of the month then.
    void liveThrough(QDate from = firstDay, int salesADay = 4) {
        taxService.lotteries = 10'000;
        until([&] { return !till->host().answer(MembersQuery{})->empty(); });
        nameSuppliers();
        ManualClock clock(startOfDay(firstDay) + 8h);
        for (QDate day = from; day <= lastDay; day = day.addDays(1)) {
            clock.set(startOfDay(day) + 8h + std::chrono::minutes(chance(60)));
            signInAs(day.dayOfWeek() % 3 == 0 ? "staff-manager" : "staff-cashier",
                     day.dayOfWeek() % 3 == 0 ? u"2222"_s : u"4444"_s);
            till->drawer().openDay(Tugriks(50'000));
            std::vector<LocalReceipt> sales;
            for (int n = 0; n < salesADay; ++n) {
                clock.set(now() + std::chrono::minutes(10 + chance(120)));
                sales.push_back(sellSomething());
            }
            send(clock);
            signInAs("staff-manager", u"2222"_s);
            if (day.dayOfWeek() % 2 == 0) takeSomethingBack(sales);
            if (day.dayOfWeek() == 5) repayDebts();
            closeDay();
            send(clock);
        }
    }

    int chance(int below) { return int(random_.bounded(below)); }

  private:
    /// The sample's goods have none.
    void nameSuppliers() {
        shop::Book& book = server.cafe().book;
        for (const auto& [product, supplier] :
             {std::pair(u"Кола 0.5 л"_s, u"Говийн ундаа"_s), {u"Алим"_s, u"Тариалан трейд"_s}}) {
            const QString id = shop::sampleId(u"product-"_s + product);
            Json record = *book.find(u"product"_s, id);
            record["supplier_id"] = shop::sampleId(u"supplier-"_s + supplier);
            book.put(u"product"_s, id, record);
        }
        till->sync().pull().start();
        until([&] {
            const auto& products = *till->host().answer(CatalogProductsQuery{});
            return products.find(shop::sampleId(u"product-Алим"_s))->supplierId.has_value();
        });
    }

    void signInAs(const char* id, const QString& pin) {
        PinSignIn& signIn = till->access().pinSignIn();
        signIn.choosePinPerson(shop::sampleId(QString::fromLatin1(id)));
        signIn.setPinDigits(pin);
        run(signIn.submitPinSignIn());
    }

    LocalReceipt sellSomething() {
        static constexpr const char16_t* goods[] = {
            u"Латте", u"Сүүтэй цай", u"Капучино",      u"Кола 0.5 л",          u"Багет",
            u"Алим",  u"Цуйван",     u"Кофены ертөнц", u"Улаан дарс, хундага", u"Термос 500 мл"};
        for (int lines = 1 + chance(4); lines > 0; --lines) {
            const char16_t* name = goods[chance(std::size(goods))];
            add(name, QStringView(name) == u"Алим" ? 350 + chance(2000) : 1000 * (1 + chance(3)));
        }
        if (chance(3) == 0) editOrder(order(), [](SaleOrder& sale) { sale.discount = BasisPoints(1000); });
        const auto& members = *till->host().answer(MembersQuery{});
        const MemberProfile& member = members[size_t(chance(int(members.size())))];
        if (chance(2) == 0) editOrder(order(), setOrderMember, std::optional(member.id));
        const Tugriks due = price().due;
        CheckoutPayment payment;
        const bool onCredit = order()->customerId && member.loanEnabled && chance(3) == 0;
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
        if (const auto* refusal = std::get_if<SaleRefusal>(&outcome))
            ADD_FAILURE() << refusal->text.toStdString();
        return std::get<LocalReceipt>(outcome);
    }

    void takeSomethingBack(const std::vector<LocalReceipt>& sales) {
        for (const LocalReceipt& sale : sales) {
            if (!sale.credit.isZero() || sale.pointsRedeemed) continue;
            const Thousandths sold = sale.totals.lines.front().line.quantity;
            const Thousandths part =
                sold > Thousandths(1000) && sold.value % 1000 == 0 ? Thousandths(1000) : sold;
            EXPECT_EQ(refusalOf(request(sale, {{0, part}})), QString());
            return;
        }
    }

    void repayDebts() {
        for (const auto& [member, debt] : till->host().answer(MemberDebtsQuery{})) {
            EXPECT_FALSE(till->members().credit().repay(member, Tugriks(1 + debt.value / 2),
                                                        method(PaymentKind::cash)));
        }
    }

    void closeDay() {
        DayCloseForm& form = till->drawer().closeForm();
        form.reason = CashGapReason::miscount;
        EXPECT_FALSE(till->drawer().closeDay(till->drawer().closeOf(form)));
    }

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
