/*
 * Checks that selling and closing a day stay cheap in SQLite once the database holds a long past.
 * A hook set on each new connection reports every finished statement, and the one with the most
 * steps is kept in a shared record. The record is cleared after a first day on the filled
 * database, so that only one day with the server and one without it are measured.
 */
#include <sqlite3.h>

#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/inventory/stock.h"
#include "tests/bench/past.h"
#include "tests/checkout/joined_till.h"

namespace zeq {
namespace {

/// The statement that took the most steps of SQLite's machine.
struct {
    int steps = 0;
    QString sql;
} longest;

int note(unsigned, void*, void* statement, void*) {
    auto* handle = static_cast<sqlite3_stmt*>(statement);
    // The 1 sets the counter back to zero, so a prepared statement that runs again is measured by
    // run, not by sum.
    const int steps = sqlite3_stmt_status(handle, SQLITE_STMTSTATUS_VM_STEP, 1);
    if (steps > longest.steps) longest = {steps, QString::fromUtf8(sqlite3_sql(handle))};
    return 0;
}

int watch(sqlite3* connection, char**, const void*) {
    return sqlite3_trace_v2(connection, SQLITE_TRACE_PROFILE, note, nullptr);
}

class YearsBehind : public JoinedTill {
  protected:
    void SetUp() override {
        // Must come before the till opens its database: SQLite calls it only for connections
        // opened later.
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(watch));
        JoinedTill::SetUp();
    }
    void TearDown() override { sqlite3_reset_auto_extension(); }

    void sell() {
        add(u"Кола 0.5 л", 2000);
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        const CompleteSaleCommand sale{
            {}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}};
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(waitFor(till->host().carryOut(sale))));
        const QString item = totals.lines.front().line.product.id;
        EXPECT_FALSE(till->host().answer(StockOfItemQuery{{}, item}).empty());
    }
    void liveADay() {
        till->drawer().openDay(Tugriks(50'000));
        sell();
        sell();
        EXPECT_EQ(till->drawer().closeDay(till->drawer().closeOf({})), std::nullopt);
    }
};

TEST_F(YearsBehind, AreNotGoneThroughForASaleOrADay) {
    liveADay();
    bench::fillPast(till->database(), 10'000);
    openTill();
    signIn();
    // What came from elsewhere is gone through once.
    liveADay();
    longest = {};
    liveADay();
    server.stop();
    liveADay();
    EXPECT_LT(longest.steps, 25'000) << qUtf8Printable(longest.sql);
}

}  // namespace
}  // namespace zeq
