#include "app/database/database.h"
#include "app/fiscal/fiscal_module.h"
#include "app/receipts/receipt_rows.h"
#include "tests/bench/bench.h"
#include "tests/bench/past.h"
#include "tests/checkout/joined_till.h"

namespace zeq::bench {
namespace {

constexpr int kept = 200'000;

/// A till with a past, and one sale of today that somebody looks for.
class OldTill : public JoinedTill {
  public:
    OldTill() {
        SetUp();
        sell(u"Кола 0.5 л");
        fillPast(till->database(), kept);
        till->database().run(
            "INSERT INTO fiscal_filings (sale_id, day, bill_id_suffix, state, receipt_type, ddtd, "
            "total_amount, "
            "total_vat, total_city_tax, created_at, updated_at, registration, kind) "
            "SELECT s.id, '2026-01-01', '000001', 'accepted', 'B2C_RECEIPT', printf('%033d', s.rowid), 1, 0, "
            "0, "
            "f.created_at, f.created_at, f.registration, 'sale' FROM local_sales s CROSS JOIN "
            "(SELECT * FROM fiscal_filings LIMIT 1) f WHERE s.id NOT IN (SELECT sale_id FROM "
            "fiscal_filings)");
        // Every second sale was of cola.
        till->database().run(
            "UPDATE local_stock_movements SET item_id = (SELECT item_id FROM local_stock_movements ORDER BY "
            "rowid LIMIT 1) "
            "WHERE rowid % 2 = 0");
        sell(u"Багет");
    }
    void TestBody() override {}

    void measure(const QString& what, const ReceiptRowsQuery& query, int least) {
        size_t found = 0;
        const double seconds = secondsOf([&] { found = till->host().answer(query).size(); });
        report(what + u" (%1 rows)"_s.arg(found), 1000 * seconds, u"ms"_s, u"a frame and a query"_s);
        if (int(found) < least) std::printf("  too few were found\n");
    }
    std::vector<LocalReceipt> newest() { return SaleHistory(till->database()).page({.length = 200}); }

    QString receiptId() {
        return till->database()
            .value<QString>("SELECT ddtd FROM fiscal_filings WHERE ddtd IS NOT NULL ORDER BY rowid DESC")
            .value();
    }
    void measureEReceipts() {
        const double seconds = secondsOf([&] {
            SalesWanted wanted{.length = 200};
            wanted.match = SaleMatch{.saleIds = till->host().answer(SalesWithTroubleQuery{})};
            SaleHistory(till->database()).page(wanted);
        });
        report(u"e-receipts to look after"_s, 1000 * seconds, u"ms"_s, u"a frame and a query"_s);
    }

  private:
    void sell(const char16_t* name) {
        add(name, 1000);
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        waitFor(till->host().carryOut(
            CompleteSaleCommand{{}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}}));
    }
};

void run() {
    OldTill till;
    till.measure(u"the first page of %1 sales"_s.arg(kept), {}, 200);
    const auto first = till.newest();
    till.measure(u"the next page"_s, {.behind = &first.back()}, 200);
    till.measure(u"by its number"_s, {.search = first.front().number}, 1);
    till.measure(u"by rare goods"_s, {.search = u"багет"_s}, 1);
    till.measure(u"by goods of every second sale"_s, {.search = u"кола 0.5"_s}, 200);
    till.measure(u"by its e-receipt"_s, {.search = till.receiptId()}, 1);
    till.measure(u"by a sum that nobody paid"_s, {.due = std::pair(Tugriks(1), Tugriks(2))}, 0);
    till.measureEReceipts();
    till.measure(u"by what nobody bought"_s, {.search = u"гар тээрэм"_s}, 0);
}

const Topic topic("receipts", run);

}  // namespace
}  // namespace zeq::bench
