/*
 * Times the receipt list's queries against the large market: paging, searches that hit, and
 * searches that must go through everything and find nothing. A fresh sale is made first, so its
 * number and its goods are known to be there.
 */
#include "app/database/database.h"
#include "app/fiscal/fiscal_module.h"
#include "app/receipts/receipt_rows.h"
#include "tests/bench/large_market.h"

namespace zeq::bench {
namespace {

void measure(const QString& what, const ReceiptRowsQuery& query, int least) {
    size_t found = 0;
    const double work = workOf([&] { found = largeMarket().till->host().answer(query).size(); });
    report(what + u" (%1 rows)"_s.arg(found), work, u"ms"_s, u"a frame and a query"_s);
    // A quick answer means little if it is empty, so the count is checked against what must be
    // there. Where nothing should be found, the least is 0.
    if (int(found) < least) std::printf("  too few were found\n");
}

/// One sale among all that were kept.
void run() {
    LargeMarket& market = largeMarket();
    Database& database = market.till->database();
    const Product& rare = market.nextProduct();
    market.sell({rare});
    const auto newest = SaleHistory(database).page({.length = 200});
    measure(u"the first page of %1 sales"_s.arg(market.sales()), {}, 200);
    // The page begins behind the last row of the one before. The query just points to that row, so
    // `newest` has to live on until it is answered.
    measure(u"the next page"_s, {.behind = &newest.back()}, 200);
    measure(u"by its number"_s, {.search = newest.front().number}, 1);
    measure(u"by rare goods"_s, {.search = rare.name}, 1);
    measure(u"by the name of all goods"_s, {.search = u"бараа"_s}, 200);
    const auto receipt =
        database.value<QString>("SELECT ddtd FROM fiscal_filings WHERE ddtd IS NOT NULL ORDER BY rowid DESC");
    measure(u"by its e-receipt"_s, {.search = receipt.value_or(u"?"_s)}, 1);
    measure(u"by a sum that nobody paid"_s, {.due = std::pair(Tugriks(1), Tugriks(2))}, 0);
    measure(u"by what nobody bought"_s, {.search = u"гар тээрэм"_s}, 0);
    // Finding the sales with trouble is timed together with loading their page.
    const double trouble = workOf([&] {
        SalesWanted wanted{.length = 200};
        wanted.match = SaleMatch{.saleIds = market.till->host().answer(SalesWithTroubleQuery{})};
        SaleHistory(database).page(wanted);
    });
    report(u"e-receipts to look after"_s, trouble, u"ms"_s, u"a frame and a query"_s);
}

const Topic topic("receipts", run);

}  // namespace
}  // namespace zeq::bench
