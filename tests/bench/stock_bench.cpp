#include "app/inventory/ui/stock_page.h"
#include "app/inventory/ui/storages_page.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/motion/motion.h"
#include "app/kit/stage.h"
#include "app/kit/tables/data_table_view.h"
#include "app/kit/tables/table_header.h"
#include "tests/bench/bench.h"
#include "tests/inventory/stock_office.h"

namespace zeq::bench {
namespace {

/// 50,000 products in three storages, and a million movements of this till.
void fill(Database& database) {
    const QByteArray numbers =
        "WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < %1) ";
    const auto upTo = [&](qint64 last) {
        return QByteArray(numbers).replace("%1", QByteArray::number(last));
    };
    MirrorProductRow product = productRow(u"p0"_s);
    product.trackStock = true;
    for (const char* storage : {"a", "b", "c"})
        database.put(MirrorStorageRow{QString::fromUtf8(storage),
                                      u"east"_s,
                                      {},
                                      u"Агуулах "_s + QString::fromUtf8(storage),
                                      true,
                                      true});
    database.transaction([&] {
        for (int i = 0; i < 50'000; ++i) {
            product.id = u"p%1"_s.arg(i);
            product.name = u"Бараа %1"_s.arg(i);
            database.put(product);
        }
        database.run(
            upTo(149'999) +
            "INSERT INTO mirror_stock_levels (id, product_id, storage_id, quantity_micro, version, "
            "server_updated_at, generation) SELECT 'l' || i, 'p' || (i / 3), substr('abc', i % 3 + 1, "
            "1), (i % 90) * 1000000, 1, 1777000000, 0 FROM n");
        database.run(upTo(999'999) +
                     "INSERT INTO local_stock_movements (id, item_id, storage_id, delta, reason, source, "
                     "source_ref, occurred_at, recorded_at, actor_label, operation_id, registration) SELECT "
                     "'m' || i, 'p' || (i % 5000), 'a', -1000, 'Борлуулалт', 'order', '', 1777000000 + i, "
                     "1777000000 + i, 'Болд', 'o' || i, '' FROM n");
        database.run(
            upTo(999'999) +
            "INSERT INTO outbox_records (operation_id, operation_type, occurred_at, payload, state, "
            "registration, attempts, resolved_at) SELECT 'o' || i, 'stock.movement', 1777000000, '{}', "
            "'accepted', '', 1, 1777000000 FROM n");
        database.run(
            "INSERT INTO sync_pull_states (id, generation, resyncing, caught_up_at) VALUES (1, 0, 0, "
            "1777000001)");
    });
}

void run() {
    StockOffice office;
    fill(office.database);
    const StockDesk desk{office.inventory, office.host};
    const auto inMilliseconds = [](const std::function<void()>& work) { return 1000 * secondsOf(work); };
    report(u"the catalogue, before"_s, inMilliseconds([&] { (void)desk.products()->size(); }), u"ms"_s);
    // A till that wrote a million movements has gone through them long ago.
    report(u"the journal, before"_s, inMilliseconds([&] {
               (void)office.host.answer(StockOfItemQuery{{}, u"p0"_s}).size();
           }),
           u"ms"_s);
    report(u"all levels of 50 000 products in 3 storages"_s,
           inMilliseconds([&] { (void)waitFor(office.host.carryOut(ReadStockLevelsCommand{}))->size(); }), u"ms"_s);
    setMotionPreferences({.animationsDisabled = true});
    Theme theme;
    Stage stage(theme);
    stage.resize(1366, 768);
    stage.show();
    // The first time, all letters are new to the program.
    for (const QString& time : {u"the page, shown"_s, u"the page, shown again"_s}) {
        stage.setContent(new StoragesPage(desk));
        settle();
        report(time, inMilliseconds([&] {
                   stage.setContent(new StockPage(desk));
                   settle();
               }),
               u"ms"_s, u"50"_s);
    }
    auto* search = stage.findChild<KitTextField*>(u"stock-search"_s);
    for (const QString& text : {u"4"_s, u"49"_s}) {
        report(u"filtered by "_s + text, inMilliseconds([&] {
                   search->setText(text);
                   emit search->textEdited(text);
                   settle();
               }),
               u"ms"_s, u"50"_s);
    }
    search->setText({});
    emit search->textEdited({});
    settle();
    HoldMeter meter;
    auto* table = stage.findChild<DataTableView*>();
    const double sorted = secondsOf([&] {
        auto* head = stage.findChild<TableHeader*>();
        head->pressPart(head->partWithKey(u"stock-head-quantity"_s));
        until([&] {
            office.clock.advance(1ms);
            return table->shownRows().size() == 150'000;
        });
    });
    report(u"in the order of their figures"_s, sorted, u"s"_s);
    report(u"held meanwhile, at most"_s, meter.longest(), u"ms"_s, u"16"_s);
    const QDate day = businessDay(Instant(1'777'500'000s));
    report(u"the history of one product among a million movements"_s, inMilliseconds([&] {
               (void)readOwnMovements(office.database, {u"p7"_s, u"a"_s, day.addDays(-30), day.addDays(30)})
                   .size();
           }),
           u"ms"_s, u"16"_s);
}

const Topic topic("stock", run);

}  // namespace
}  // namespace zeq::bench
