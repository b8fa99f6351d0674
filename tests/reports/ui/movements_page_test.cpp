/*
 * Tests the page of stock movements and the history of one product, with a till that is joined to
 * a server run by the test. Movements reach the server in two ways: the till makes them and pushes
 * them, or the test writes them into the server's book, as if another till had. The tests then
 * stop the server, lose its answer or narrow a role, and check which rows are shown and whom the
 * caption names as their source. The page is opened anew after such a change.
 */
#include "app/reports/ui/movements_page.h"

#include "app/admin/branch.h"
#include "app/core/text.h"
#include "app/database/database.h"
#include "app/inventory/inventory_module.h"
#include "app/kit/marks/label.h"
#include "app/reports/report_definition.h"
#include "app/reports/reports_module.h"
#include "app/sync/sync.h"
#include "tests/checkout/joined_till.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"

namespace zeq {
namespace {

// `page` is the one opened last, and the helpers read from it. `seen` keeps the id of the last
// movement that was opened from a row.
class Movements : public PagesOf<JoinedTill> {
  protected:
    void open() {
        // Stands in for whatever would show the movement: it only notes the id and is done.
        const auto opened = [this](const QWidget*, StockMovement movement) -> Task<> {
            seen = movement.id;
            co_return;
        };
        page = new MovementsPage(till->reports(), opened);
        PagesOf::open(page);
    }
    // Counts what the table shows so far. The number grows while portions come in, so tests wait
    // for it with until().
    int rows() { return page->findChild<DataTableView*>()->shownRows().size(); }
    QString source() { return page->findChild<Label*>(u"report-source"_s)->text(); }
    void choose(const QString& column, const QString& value) {
        window->press(u"movements-filter-"_s + column);
        window->press(u"movements-filter-%1-%2"_s.arg(column, value));
    }

    MovementsPage* page = nullptr;
    QString seen;
};

TEST_F(Movements, ComeFromTheServerInPortionsAndElseFromThisTill) {
    const QString product = till->host().answer(CatalogProductsQuery{})->begin()->id;
    const QString storage = till->host().answer(StoragesQuery{})->front().id;
    // Far more than the first portion that is waited for below. Every seventh adds 5 pieces and
    // the others take 1: 100 * 5 - 600 = -100 in all.
    constexpr int count = 700;
    till->database().transaction([&] {
        for (int i = 0; i < count; ++i)
            till->inventory().addStockMovement(product, storage, Thousandths(i % 7 ? -1000 : 5000),
                                               u"Тоолсон"_s, MovementSource::recount);
    });
    // The page reads from the server first, so everything has to be there before it opens. A push
    // is started on each round until nothing is pending.
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    open();
    // All are read as soon as an order is wanted.
    until([&] { return rows() >= 100; });
    EXPECT_EQ(source(), u"Бүх салбар"_s);
    window->press(u"movements-head-delta"_s);
    until([&] { return rows() == count; });
    keepPictures(u"movements"_s, window->stage, window->theme);

    // The same movements are in the till's own database, so the page still fills; only the caption
    // tells the difference.
    server.stop();
    open();
    until([&] { return rows() >= 100; });
    EXPECT_TRUE(source().startsWith(u"Энэ касс"_s));
    // A row opens by keyboard, too, and hands over its movement.
    page->findChild<DataTableView*>()->focusFirstRow();
    window->key(Qt::Key_Return);
    EXPECT_FALSE(seen.isEmpty());
}

/// What leaves another shop's storage tells what it takes.
TEST_F(Movements, OfOtherShopsAreForThoseWhoSeeTheirSales) {
    shop::Book& book = server.cafe().book;
    const QString own = till->host().answer(CurrentBranchQuery{})->id;
    // One movement for each storage, so the number of rows tells how many storages may be seen.
    for (const auto& [id, storage] : shop::Book::Rows(book.rows(u"storage"_s)))
        book.put(u".movement"_s, newUuidV7(),
                 {{"product_id", till->host().answer(CatalogProductsQuery{})->begin()->id},
                  {"storage_id", id},
                  {"delta", "-4"},
                  {"source_type", "order"},
                  {"reason", "Борлуулалт"},
                  {"staff_id", ""},
                  {"occurred_at", isoText(now())}});
    const auto& storages = *till->host().answer(StoragesQuery{});
    const int ofThisShop = int(std::ranges::count(storages, own, &Storage::branchId));
    // If every storage were this shop's, the narrowed role would change nothing and the test would
    // prove nothing.
    ASSERT_LT(ofThisShop, int(storages.size()));
    open();
    until([&] { return rows() == int(storages.size()); });

    const QString id = shop::sampleId(u"role-manager"_s);
    Json role = *book.find(u"roles"_s, id);
    // The right to read reports is all that is left. It takes effect here once the till has pulled
    // the role.
    role["permissions"] = {"reports.read"};
    role["is_system"] = false;
    book.amend(u"roles"_s, id, role);
    waitFor(till->sync().pull().pullOnce());
    open();
    until([&] { return rows() == ofThisShop; });
    EXPECT_EQ(source(), till->host().answer(CurrentBranchQuery{})->record->name);
    EXPECT_EQ(int(reportedStorages(till->host()).size()), ofThisShop);
}

/// Another till sells what this one has corrected: the history has to lead to the right person.
TEST_F(Movements, AProductsHistoryExplainsItsLevelBesideASecondTill) {
    // The first stock level stands for the product and storage to follow. Its number isn't known
    // beforehand, so everything below is measured from `before`.
    const StockLevel known = waitFor(till->host().carryOut(ReadStockLevelsCommand{}))->front();
    const StockHistoryWanted wanted{known.itemId, known.storageId, today(), today()};
    InventoryModule& inventory = till->inventory();
    const auto level = [&] {
        return till->host()
            .answer(StockOfItemsQuery{{}, wanted.storageId, {wanted.itemId}})
            .value(wanted.itemId);
    };
    const Thousandths before = level();
    inventory.addStockMovement(wanted.itemId, wanted.storageId, Thousandths(10'000), u"Тоолсон"_s,
                               MovementSource::adjustment);
    waitFor(till->host().carryOut(PushNowCommand()));
    shop::Book& book = server.cafe().book;
    // Loops over rows of its own, since put() writes to the same kind of rows meanwhile.
    for (auto& [id, stock] : shop::Book::Rows(book.rows(u"stock"_s))) {
        if (stock["product_id"].get<QString>() != wanted.itemId ||
            stock["storage_id"].get<QString>() != wanted.storageId)
            continue;
        Json sold = stock;
        // This till added 10 and the other one sold 4, so the server's level is 6 above the start.
        sold["quantity"] = formatThousandths(before + Thousandths(6000));
        book.put(u"stock"_s, id, sold);
        book.put(u".movement"_s, newUuidV7(),
                 {{"product_id", wanted.itemId},
                  {"storage_id", wanted.storageId},
                  {"delta", "-4"},
                  {"source_type", "order"},
                  {"reason", "Борлуулалт"},
                  {"staff_id", ""},
                  {"occurred_at", isoText(now())}});
    }
    const auto history = [&] { return waitFor(inventory.history(wanted)); };
    // The newest comes first. The front's level is therefore the present one, and the oldest
    // entry's level less its own delta is where the day began.
    const auto entries = history().entries;
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries.front().after, before + Thousandths(6000));
    EXPECT_EQ(entries.back().after - entries.back().movement.delta, before);
    EXPECT_EQ(level(), before + Thousandths(6000));

    // The server has booked it, and nobody here has heard.
    inventory.addStockMovement(wanted.itemId, wanted.storageId, Thousandths(-3000), u"Тоолсон"_s,
                               MovementSource::adjustment);
    // The movement of -3 is now in the server's history and still unsent here. It has to count
    // once: 6 - 3 = 3 above the start. Counted twice, it would lead back to the start and add a
    // fourth entry.
    server.http().fail(u"/v1/sync/push"_s, shop::Fault::lostAnswer());
    waitFor(till->host().carryOut(PushNowCommand()));
    const auto told = history().entries;
    ASSERT_EQ(told.size(), 3u);
    EXPECT_EQ(told.front().after, before + Thousandths(3000));
    EXPECT_EQ(told.back().after - told.back().movement.delta, before);

    server.stop();
    const StockHistory own = history();
    // The +10 and the -3 were made here; the other till's -4 is known to the server alone, so the
    // history can't call itself whole.
    EXPECT_EQ(own.entries.size(), 2u) << "this till's own";
    EXPECT_FALSE(own.isWhole);
    const QString other = waitFor(till->host().carryOut(ReadStockLevelsCommand{}))->back().itemId;
    EXPECT_FALSE(waitFor(inventory.history({other, wanted.storageId, today(), today()})).isWhole)
        << "that this till moved nothing doesn't say that nothing moved";
}

}  // namespace
}  // namespace zeq
