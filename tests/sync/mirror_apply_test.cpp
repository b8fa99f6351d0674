/*
 * Applies hand-made pages of server changes to an in-memory mirror and checks which rows are left.
 * Pages go through parseSyncPullPage and applySyncPullPage, while a waiting edit is laid down
 * directly, as a pending row plus a change of the mirror. A test then settles or reverts the edit
 * by its operation id, or starts a full resync, and looks again. The order matters: an edit has to
 * be recorded before the page that it must withstand.
 */
#include "app/sync/mirror_apply.h"

#include <gtest/gtest.h>

#include "app/database/rows/catalog.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/staff.h"
#include "tests/sync/feed.h"

namespace zeq {
namespace {

struct MirrorApply : testing::Test {
    Database database{u":memory:"_s};

    // A page without hasMore is the last one, which is what lets a running full resync sweep.
    PageApplyResult apply(const std::vector<Json>& changes, bool hasMore = false) {
        return applySyncPullPage(database, parseSyncPullPage(feed::page(changes, u"c1"_s, hasMore)));
    }
    PageApplyResult applySample(const QString& kind, const Json& members = Json::object()) {
        return apply({feed::insert(kind, feed::with(feed::sample(kind), members))});
    }
    qint64 count(const QByteArray& table, const QByteArray& condition = "1") {
        return *database.value<qint64>("SELECT COUNT(*) FROM " + table + " WHERE " + condition);
    }
    /// What a write that waits for the server leaves behind.
    void edit(const QString& operationId, const MirrorEntityKey& key, const QByteArray& change) {
        // The row is read before the change runs, since it is what a refusal may have to bring
        // back. If there is none, beforeRow stays unset. The change may touch other rows than that
        // of the key.
        PendingMirrorEditRow row{0, operationId, key.entityType, key.entityId};
        if (const auto before = readMirrorRow(database, key)) row.beforeRow = jsonText(*before);
        database.insert(row);
        database.run(change);
    }
    QString productName() { return database.find<MirrorProductRow>(u"p1"_s)->name; }
};

TEST_F(MirrorApply, EveryKindIsWrittenAndReadBack) {
    std::vector<Json> changes;
    for (const EntityFormat& format : entityFormats())
        changes.push_back(
            feed::insert(QString::fromUtf8(format.kind), feed::sample(QString::fromUtf8(format.kind))));
    EXPECT_EQ(apply(changes).kinds.size(), entityFormats().size());
    for (const EntityFormat& format : entityFormats())
        EXPECT_EQ(count(format.table->name()), 1) << format.kind;
    EXPECT_EQ(database.all<MirrorProductRow>().at(0).name, u"Латте"_s);
}

TEST_F(MirrorApply, UnknownKindsAndMissingRecordsAreSkipped) {
    applySample(u"customer_loan_balance"_s);
    // A change without a record. For the product it does nothing; for the loan balance the same
    // shape takes the row away, so that kind alone is reported.
    const Json empty{{"seq", 1}, {"entity_type", "product"}, {"entity_id", "p1"}, {"op", "update"}};
    const auto result =
        apply({feed::insert(u"coupon"_s, {{"id", "x"}}), empty,
               feed::with(empty, {{"entity_type", "customer_loan_balance"}, {"entity_id", "c1"}})});
    EXPECT_EQ(result.kinds, EntityKinds{u"customer_loan_balance"_s});
    EXPECT_EQ(count("mirror_loan_balances"), 0);
}

TEST_F(MirrorApply, ARecordTakesItsOwnRowsAlong) {
    for (const char* kind : {"product", "barcode", "dining_table", "dining_table_state", "table_reservation",
                             "open_table_order", "appointment", "appointment_service"})
        applySample(QString::fromUtf8(kind));
    apply({feed::remove(u"product"_s, u"p1"_s), feed::remove(u"dining_table"_s, u"t1"_s),
           feed::remove(u"appointment"_s, u"a1"_s)});
    for (const char* table :
         {"mirror_products", "mirror_barcodes", "mirror_table_states", "mirror_table_reservations",
          "mirror_open_table_orders", "mirror_appointment_services"})
        EXPECT_EQ(count(table), 0) << table;
}

TEST_F(MirrorApply, OneRowStandsForEachNaturalKey) {
    applySample(u"barcode"_s, {{"id", "other"}});
    applySample(u"barcode"_s);
    EXPECT_EQ(count("mirror_barcodes", "id = 'bc1'"), 1);
    EXPECT_EQ(count("mirror_barcodes"), 1);

    // The route kr1 comes last, with the category of the first route and the product of the
    // second. It replaces the first and leaves the second, whose category is null, so two of three
    // remain.
    applySample(u"kitchen_route"_s, {{"id", "same category"}});
    applySample(u"kitchen_route"_s, {{"id", "same product"}, {"category_id", nullptr}, {"product_id", "p1"}});
    applySample(u"kitchen_route"_s, {{"product_id", "p1"}});
    EXPECT_EQ(count("mirror_kitchen_routes", "id IN ('kr1', 'same product')"), 2);
    EXPECT_EQ(count("mirror_kitchen_routes"), 2);

    for (const char* kind : {"branch_hours", "item_pause"}) {
        applySample(QString::fromUtf8(kind), {{"id", "the till's own"}});
        applySample(QString::fromUtf8(kind));
        EXPECT_EQ(count(findEntityFormat(QString::fromUtf8(kind))->table->name()), 1) << kind;
    }
}

TEST_F(MirrorApply, TheServersPolicyEndsTheTillsOwnUnlessAnEditWaits) {
    const MirrorEntityKey own{u"operational_policy"_s, tillPolicyId(u"b1"_s)};
    const auto policies = [&] { return count("mirror_operational_policies"); };
    applySample(u"operational_policy"_s, {{"id", own.entityId}});
    // No tag exists, so this statement changes nothing: what counts is that an edit waits for the
    // till's own policy. That keeps it beside the server's, hence 2, until the edit is reverted
    // and the server's policy comes again.
    edit(u"o1"_s, own, "DELETE FROM mirror_tags");
    applySample(u"operational_policy"_s, {{"branch_id", "b1"}});
    EXPECT_EQ(policies(), 2);
    revertRefusedEdits(database, u"o1"_s);
    applySample(u"operational_policy"_s, {{"branch_id", "b1"}});
    EXPECT_EQ(policies(), 1);
}

TEST_F(MirrorApply, AWaitingEditHidesServerChangesUntilItIsSettled) {
    applySample(u"product"_s);
    const MirrorEntityKey key{u"product"_s, u"p1"_s};
    edit(u"o1"_s, key, "UPDATE mirror_products SET name = 'Манай', version = version + 1");
    applySample(u"product"_s, {{"name", "Серверийн"}, {"version", 5}});
    EXPECT_EQ(productName(), u"Манай"_s);

    // The row saved before this edit already bears the first edit's name. When o1 is refused the
    // server's name shows at once, although o2 still waits, and reverting o2 mustn't bring the
    // first edit's name back.
    edit(u"o2"_s, key, "UPDATE mirror_products SET name = 'Дараагийн', version = version + 1");
    EXPECT_EQ(revertRefusedEdits(database, u"o1"_s), EntityKinds{u"product"_s});
    EXPECT_EQ(productName(), u"Серверийн"_s) << "nothing is sold at a price that was refused";
    revertRefusedEdits(database, u"o2"_s);
    EXPECT_EQ(productName(), u"Серверийн"_s);

    edit(u"o3"_s, key, "UPDATE mirror_products SET name = 'Манай'");
    apply({feed::remove(u"product"_s, u"p1"_s)});
    EXPECT_EQ(productName(), u"Манай"_s);
    settleAcceptedEdits(database, u"o3"_s);
    EXPECT_EQ(count("mirror_products"), 0);
}

TEST_F(MirrorApply, AnAcceptedEditStaysUnlessTheServerHadANewerRow) {
    struct Case {
        int serverVersion;
        const char* name;
    };
    // The edit sets version 2. A row of version 1 that came meanwhile is dropped when the edit is
    // settled; one of version 2 wins, though the edit has the same number.
    for (const Case& c : {Case{1, "Манай"}, Case{2, "Серверийн"}}) {
        applySample(u"product"_s);
        edit(u"o1"_s, {u"product"_s, u"p1"_s}, "UPDATE mirror_products SET name = 'Манай', version = 2");
        applySample(u"product"_s, {{"name", "Серверийн"}, {"version", c.serverVersion}});
        settleAcceptedEdits(database, u"o1"_s);
        EXPECT_EQ(productName(), QString::fromUtf8(c.name));
    }
}

TEST_F(MirrorApply, WhatTheTillDeletedStaysDeletedWhenAnOldRowComesOnceMore) {
    applySample(u"tag"_s);
    applySample(u"product"_s, {{"tag_ids", {"tg1"}}});
    const QString tag = *database.value<QString>("SELECT id FROM mirror_tags");
    // One operation may hold edits of several kinds, which are settled together. Neither statement
    // raises a version, and still the old rows that come back mustn't pass for newer ones.
    edit(u"o1"_s, {u"tag"_s, tag}, "DELETE FROM mirror_tags");
    edit(u"o1"_s, {u"product"_s, u"p1"_s}, "UPDATE mirror_products SET tag_ids = '[]'");
    applySample(u"tag"_s);
    applySample(u"product"_s, {{"tag_ids", {"tg1"}}});
    settleAcceptedEdits(database, u"o1"_s);
    EXPECT_EQ(count("mirror_tags"), 0);
    EXPECT_EQ(count("mirror_products", "tag_ids = '[]'"), 1);
}

TEST_F(MirrorApply, ADamagedPlaceInTheFeedBeginsAnew) {
    applySample(u"product"_s);
    database.run("UPDATE sync_pull_states SET caught_up_at = 99999999999999, generation = 4");
    beginFullResync(database);
    // Members not named here have their defaults, so this also checks that the planted
    // caught_up_at is gone. The generation goes on from 4 to 5 instead of starting over.
    EXPECT_EQ(readSyncPullState(database), (SyncPullStateRow{.generation = 5, .resyncing = true}));
}

TEST_F(MirrorApply, AFullResyncRemovesWhatTheServerNoLongerSends) {
    for (const char* id : {"gone", "edited", "p1"})
        applySample(u"product"_s, {{"id", id}});
    // This tag shares its id with the edited product, which shows that an edit protects a row by
    // kind and id, not by id alone.
    applySample(u"tag"_s, {{"id", "edited"}});
    edit(u"o1"_s, {u"product"_s, u"edited"_s},
         "UPDATE mirror_products SET name = 'Манай' WHERE id = 'edited'");
    edit(u"o2"_s, {u"product"_s, u"p1"_s}, "UPDATE mirror_products SET name = 'Манай' WHERE id = 'p1'");

    beginFullResync(database);
    EXPECT_FALSE(apply({feed::insert(u"product"_s, feed::sample(u"product"_s))}, true).swept);
    EXPECT_EQ(count("mirror_products"), 3);
    EXPECT_TRUE(readSyncPullState(database).resyncing);
    // Its write is over before the sweep: the row must not pass for one that the server left out.
    settleAcceptedEdits(database, u"o2"_s);
    // The last page may be empty. The product "gone" is swept, p1 stays because the resync brought
    // it, and "edited" stays because its edit waits.
    EXPECT_TRUE(apply({}).swept);
    EXPECT_EQ(count("mirror_products", "id IN ('edited', 'p1')"), 2);
    EXPECT_EQ(count("mirror_products"), 2);
    EXPECT_EQ(count("mirror_tags"), 0);
    EXPECT_FALSE(readSyncPullState(database).resyncing);

    // The resync didn't bring "edited", so the refusal removes it instead of restoring the row
    // from before the edit.
    revertRefusedEdits(database, u"o1"_s);
    EXPECT_EQ(count("mirror_products"), 1);
}

}  // namespace
}  // namespace zeq
