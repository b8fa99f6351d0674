/*
 * Times the page of stock levels in a large market: reading all levels, showing the page,
 * searching it and sorting it, and then reading one product's history. The steps build on each
 * other, as the search field and the table's head are looked up on the page that was opened
 * before.
 */
#include "app/inventory/inventory_module.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/tables/data_table_view.h"
#include "app/kit/tables/table_header.h"
#include "tests/bench/large_market.h"

namespace zeq::bench {
namespace {

/// What lies in the storages, as one list.
void run() {
    LargeMarket& market = largeMarket();
    const Host& host = market.till->host();
    StockLevelList levels;
    market.measure(u"all levels, read"_s, 16,
                   [&] { levels = waitFor(host.carryOut(ReadStockLevelsCommand{})); });
    report(u"  so many"_s, double(levels->size()), {});
    market.measure(u"the page, shown"_s, 33, [&] { market.openPage(u"stock.stockLevels"_s); });
    auto* search = market.find<KitTextField>(u"stock-search"_s);
    // In a QLineEdit, setText doesn't emit textEdited as typing does, so the signal is sent by
    // hand.
    const auto type = [&](const QString& text) {
        search->setText(text);
        emit search->textEdited(text);
    };
    for (const QString& text : {u"4"_s, u"49"_s, QString()})
        market.measure(u"searched by \"%1\""_s.arg(text), 33, [&] { type(text); });
    market.measure(u"put in the order of the figures"_s, 16, [&] {
        auto* head = market.find<TableHeader>({});
        head->pressPart(head->partWithKey(u"stock-head-quantity"_s));
    });
    // The market must have at least one stock level, as front() of an empty list is undefined. The
    // history covers the last thirty days of this one item in this one storage.
    const StockLevel& one = levels->front();
    report(u"the history of one product among all movements"_s, workOf([&] {
               (void)readOwnMovements(market.till->database(),
                                      {one.itemId, one.storageId, today().addDays(-30), today()});
           }),
           u"ms"_s, u"16"_s);
    market.openPage(u"sell"_s);
}

const Topic topic("stock", run);

}  // namespace
}  // namespace zeq::bench
