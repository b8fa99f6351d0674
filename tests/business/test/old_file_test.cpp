/*
 * Ages the database file of a played till and starts the till on it again. One test drops columns,
 * sells without a line and expects the dropped values back after synchronising. The other empties
 * the notes on waiting writes and expects the changes of both tills to survive. Each switches the
 * till off before touching its file and on again afterwards.
 */
#include <gtest/gtest.h>

#include "app/catalog/catalog_module.h"
#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/mirrors.h"
#include "app/database/stored_row.h"
#include "app/drawer/drawer_module.h"
#include "app/sale/order_edits.h"
#include "app/sync/sync.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// As if the server had told them since this release only.
constexpr std::pair<const char*, const char*> newColumns[]{{"product", "duration_minutes"},
                                                           {"product", "excise_stamp_required"},
                                                           {"branch", "location_accuracy_m"},
                                                           {"dining_table", "shape"},
                                                           {"product_category", "description"}};

// Rows come in order of id and columns in the order of the list, so two results can be compared as
// a whole.
Json valuesOf(PlayedTill& till) {
    Json values;
    for (const auto& [kind, column] : newColumns) {
        const Table& table = mirrorTableFor(QString::fromUtf8(kind));
        Rows rows = till.database().query("SELECT id FROM " + table.name() + " ORDER BY id");
        while (rows.next())
            values.push_back((*storedRow(till.database(), table, rows.get<QString>(0)))[column]);
    }
    return values;
}

TEST(AFileOfTheLastRelease, SellsAtOnceAndThenLearnsWhatIsNew) {
    PlayedBusiness business(startOfDay(QDate(2026, 5, 1)) + 9h, 1, 7);
    PlayedTill& till = *business.tills()[0];
    till.signIn(sampleId(u"staff-manager"_s), u"2222"_s);
    till->drawer().openDay(Tugriks(50'000));
    const Json known = valuesOf(till);
    till.switchOff();
    {
        // The inner block ends this connection before the till opens the same file again.
        Database file(till.databaseFile());
        for (const auto& [kind, column] : newColumns)
            file.run("ALTER TABLE " + mirrorTableFor(QString::fromUtf8(kind)).name() + " DROP COLUMN " +
                     column);
    }

    // The line goes down before the till starts, so it can't fetch the missing values first and
    // has to sell with what the file holds.
    till.line().state = PlayedLine::down;
    till.switchOn();
    till.signIn(sampleId(u"staff-manager"_s), u"2222"_s);
    EXPECT_FALSE(editOrder(till.order(), addProductToOrder, till.product(sampleId(u"product-Латте"_s))));
    const SaleOutcome sale = till.sell();
    EXPECT_TRUE(std::holds_alternative<LocalReceipt>(sale)) << std::get<SaleRefusal>(sale).text.toStdString();
    // Shows that the values are really gone. Without this the comparison after synchronising would
    // prove nothing.
    EXPECT_NE(valuesOf(till), known);

    business.synchronise();
    EXPECT_EQ(valuesOf(till), known);
    EXPECT_EQ(business.book().rows(u".order"_s).size(), 1u);
}

/// Earlier releases didn't note what a waiting write changes.
TEST(AFileOfTheLastRelease, TakesNothingBackThatAColleagueChangedMeanwhile) {
    PlayedBusiness business(startOfDay(QDate(2026, 5, 1)) + 9h, 2, 7);
    PlayedTill &office = *business.tills()[0], &till = *business.tills()[1];
    const QString id = sampleId(u"product-Латте"_s);
    // Saves the whole product as this till knows it, including fields a colleague may have changed
    // elsewhere.
    const auto save = [&](PlayedTill& at, auto change) {
        Product product = at.product(id);
        change(product);
        at->catalog().products().save(product);
    };
    for (const auto& each : business.tills())
        each->signIn(sampleId(u"staff-owner"_s), u"1111"_s);
    business.synchronise();
    till.line().state = PlayedLine::down;
    save(till, [](Product& product) { product.name = u"Их латте"_s; });
    save(office, [](Product& product) { product.price = Tugriks(7777); });
    // The new price has to be at the server before the other till, which still knows the old one,
    // sends its new name.
    business.finish(office->host().carryOut(PushNowCommand()));
    till.switchOff();
    Database(till.databaseFile()).run("DELETE FROM queued_changes");
    till.line().state = PlayedLine::up;
    till.switchOn();
    // The second round lets the office hear what the till sent in the first.
    business.synchronise();
    business.synchronise();
    for (const auto& each : business.tills()) {
        EXPECT_EQ(each->product(id).name, u"Их латте"_s);
        EXPECT_EQ(each->product(id).price, Tugriks(7777));
    }
    EXPECT_EQ(till->sync().summary()->refused, 0);
}

}  // namespace
}  // namespace zeq
