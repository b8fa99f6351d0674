/*
 * Compares what the tills say members owe with a reckoning of its own. `work` draws a purchase, a
 * payment, a take-back or a write-off, and `owed_` follows where the till accepts it. The first
 * test compares the two at one till, second by second, while the bookings are being sent. The
 * second lets two tills work on failing lines and compares them hourly with the book of the
 * business instead.
 */
#include <gtest/gtest.h>

#include "app/members/members_module.h"
#include "app/sale/order_edits.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Two members buy on credit and pay, and the owner corrects what was booked, at two tills.
class DebtsBook : public testing::Test {
  protected:
    DebtsBook() {
        for (const QString& id : members_) {
            Json terms = *business_.book().find(balance_, id);
            // The limit of 0 must not stop anybody, as `buy` expects each sale to go through.
            terms.update({{"loan_enabled", true}, {"credit_limit_minor", 0}});
            business_.book().put(balance_, id, terms);
            owed_[id] = terms["balance_minor"];
        }
        for (const auto& till : business_.tills())
            till->signIn(sampleId(u"staff-owner"_s), u"1111"_s);
        business_.synchronise();
    }

    quint32 oneOf(size_t count) { return random_.bounded(quint32(count)); }
    static CreditLedger& credit(PlayedTill& till) { return till->members().credit(); }

    void buy(PlayedTill& till, const QString& id) {
        const Product product = till.product(sampleId(u"product-Круассан"_s));
        ASSERT_FALSE(editOrder(till.order(), addProductsToOrder, product, 1 + int(oneOf(3))));
        editOrder(till.order(), setOrderMember, std::optional(id));
        const SaleOutcome outcome = till.sell(true);
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(outcome));
        // Only the part of the receipt that was left on credit is owed.
        owed_[id] += std::get<LocalReceipt>(outcome).credit.value;
    }
    void repay(PlayedTill& till, const QString& id) {
        // One time in three the whole debt is paid, otherwise 1 more than half, rounded down: 501
        // of 1001. A payment that is refused leaves `owed_` alone.
        const Tugriks debt = credit(till).debtOf(id), amount = oneOf(3) ? Tugriks(1 + debt.value / 2) : debt;
        const PaymentMethod method = till->host().answer(PaymentMethodsQuery{})->front();
        if (!credit(till).repay(id, amount, method)) owed_[id] -= amount.value;
    }
    void writeOff(PlayedTill& till, const QString& id) {
        // Read beforehand, as the write-off changes it.
        const Tugriks debt = credit(till).debtOf(id);
        if (!credit(till).writeOff(id, u"Тэглэв"_s)) owed_[id] -= debt.value;
    }
    void takeBack(PlayedTill& till, const QString& id) {
        const auto entries = business_.finish(credit(till).statement(id));
        if (entries.empty()) return;
        const LoanEntry& entry = entries[oneOf(std::min<size_t>(entries.size(), 4))];
        // The amount carries its sign, so subtracting it undoes either kind of entry: taking back
        // a payment of -500 raises the debt by 500.
        if (!credit(till).reverse(entry, u"Андуурсан"_s)) owed_[id] -= entry.amount.value;
    }
    // Of ten draws 0 to 3 buy, 4 to 6 pay, 7 and 8 take back, and 9 writes off.
    void work(PlayedTill& till) {
        const QString& id = members_[oneOf(members_.size())];
        const quint32 what = oneOf(10);
        if (what < 4) return buy(till, id);
        if (what < 7) return repay(till, id);
        what < 9 ? takeBack(till, id) : writeOff(till, id);
    }
    // One step in twenty cuts the line or restores it, another one in twenty makes it break at
    // times or stops that. The rest leave it as it is.
    void changeLine(PlayedLine& line) {
        const quint32 what = oneOf(20);
        if (what == 0) line.state = line.state == PlayedLine::up ? PlayedLine::down : PlayedLine::up;
        if (what == 1) line.breaks = line.breaks ? 0 : 30;
    }

    PlayedBusiness business_{startOfDay(QDate(2026, 5, 1)) + 9h, 2, 7};
    QRandomGenerator random_{quint32(qEnvironmentVariableIntValue("ZEQ_EDITORS_SEED"))};
    // Never less than 2, also when the variable is unset.
    const int hours_ = std::max(2, qEnvironmentVariableIntValue("ZEQ_EDITORS_HOURS"));
    const QString balance_ = u"customer_loan_balance"_s;
    const std::vector<QString> members_{sampleId(u"member-2"_s), sampleId(u"member-3"_s)};
    std::map<QString, qint64> owed_;
};

TEST_F(DebtsBook, SaysWhatIsOwedWhileItIsSent) {
    PlayedTill& till = *business_.tills()[0];
    for (int step = 0; step < 60 * hours_ && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        work(till);
        // What was booked in one second is sent together, or comes between two sendings.
        for (quint32 seconds = oneOf(2) * oneOf(40), i = 0; i <= seconds && !HasFailure(); ++i) {
            // Compared before each second passes and once after the last, so a debt that is
            // dropped or counted twice while its booking is sent would show. At least half the
            // time `seconds` is 0, and the next booking falls into the same second.
            for (const QString& id : members_)
                EXPECT_EQ(credit(till).debtOf(id).value, owed_[id]) << i << " seconds later";
            if (i < seconds) business_.pass(1s);
        }
    }
    EXPECT_TRUE(readRefusals(till.database()).empty());
}

TEST_F(DebtsBook, SaysTheSameEverywhereInTheNight) {
    for (int hour = 1; hour <= hours_ && !HasFailure(); ++hour) {
        SCOPED_TRACE(hour);
        for (int step = 0; step < 60; ++step) {
            PlayedTill& till = *business_.tills()[oneOf(2)];
            work(till);
            changeLine(till.line());
            if (oneOf(2)) business_.pass(std::chrono::seconds(1 + oneOf(40)));
        }
        // Putting a refused booking aside changes what the till says and may have to be sent
        // itself, so this is done three times.
        for (int round = 0; round < 3; ++round) {
            business_.synchronise();
            // Both took money for the same debt: somebody gives it back.
            for (const auto& till : business_.tills()) {
                for (const RefusedOperation& refused : readRefusals(till->database()))
                    (*till)->sync().putAside(QStringList(refused.record.operationId) + refused.alike);
            }
        }
        for (const auto& till : business_.tills()) {
            for (const QString& id : members_) {
                const qint64 owed = (*business_.book().find(balance_, id))["balance_minor"];
                // A till shows no debt below 0: where the book has -300 because too much was paid,
                // 0 is expected.
                EXPECT_EQ(credit(*till).debtOf(id).value, std::max<qint64>(owed, 0));
            }
        }
    }
}

}  // namespace
}  // namespace zeq
