/*
 * Sets up a till whose drawer day is opened with 50'000, for tests that work on its open tables. A
 * test pays the current order through the host, then synchronises and looks in the outbox for what
 * was recorded and how it was answered.
 */
#pragma once

#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/checkout/joined_till.h"

namespace zeq {

/// A waiter's evening at the café, with its server.
class WaitersTill : public JoinedTill {
  public:
    static QString table(int number) { return shop::sampleId(u"table-%1"_s.arg(number)); }

  protected:
    void SetUp() override {
        JoinedTill::SetUp();
        till->drawer().openDay(Tugriks(50'000));
    }
    OpenTables& tables() { return till->tables().open(); }
    QString current() { return tables().current().value() ? tables().current()->value().id : QString(); }

    /// The server has heard everything and the till its answers.
    void synchronise() {
        // Each round starts a push before it reads the pending count, so the wait does not rest on
        // a single attempt.
        until([&] {
            till->sync().push().start();
            return till->sync().summary()->pending == 0;
        });
    }
    void expectNoRefusals() {
        // Any state but accepted fails, also that of a record still waiting, so synchronise() has
        // to come first.
        for (const auto& row : till->database().all<OutboxRecordRow>()) {
            EXPECT_EQ(row.state, u"accepted")
                << row.operationType.toStdString() << ' ' << row.reasonCode.value_or(QString()).toStdString();
        }
    }
    int count(const QString& type) {
        return int(till->database()
                       .value<qint64>("SELECT COUNT(*) FROM outbox_records WHERE operation_type = ?", type)
                       .value_or(0));
    }
    SaleOutcome pay() {
        // An order must be current. The cash equals the sum due, so no change arises.
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        CheckoutPayment payment;
        payment.tenders = {tender(PaymentKind::cash, totals.due)};
        CompleteSaleCommand command{{}, *order(), totals, payment};
        return waitFor(till->host().carryOut(std::move(command)));
    }
};

}  // namespace zeq
