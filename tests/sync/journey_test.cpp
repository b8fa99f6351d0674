/*
 * Lets a till and a shop server work together through lost connections, restarts and kills, and
 * compares both sides afterwards. The fixture keeps one folder and one server while the till over
 * them is replaced, so what survives is what the till wrote to its folder. Its tests join first;
 * then edits and sales go out through the outbox by push, and the feed brings the server's state
 * back by pull. The last test starts this same program as a second process to have a till it can
 * kill.
 */
#include <gtest/gtest.h>

#include "app/sync/refusals.h"

#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>

#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"
#include "tests/sync/joined_till.h"

namespace zeq {
namespace {

struct Journey : testing::Test {
    // The order matters: members are destroyed in reverse, so the till closes its database before
    // the server and the folder go.
    QTemporaryDir folder;
    ShopServer server;
    std::optional<JoinedTill> till;

    Journey() {
        server.start();
        startTill();
    }
    void startTill() {
        till.reset();
        till.emplace(folder.path(), server.url());
    }
    void join() {
        till->join(u"ZEQ-101"_s);
        // The tests read ids from the mirror tables right after joining, so the first pull has to
        // be through by then.
        ASSERT_TRUE(JoinedTill::until([&] { return till->sync.summary()->caughtUpAt.has_value(); }));
    }
    QString anyTag() { return till->database.all<MirrorTagRow>("ORDER BY id").at(0).id; }
    // Static, so that the killed till can use it without the fixture. The version is the one the
    // edit was made on, not the one it will lead to.
    static ServerWrite renameTag(const QString& id, const QString& name, qint64 version) {
        return {.method = u"PUT"_s,
                .path = u"/catalog/tags/"_s + id,
                .body = Json{{"name", name}},
                .ifMatch = ifMatchValue(version),
                .touched = {{u"tag"_s, id}}};
    }
    void waitUntilSent() {
        EXPECT_TRUE(JoinedTill::until([&] {
            // Started anew in each turn, since one push may leave operations for a later try, as
            // after a deferred answer.
            till->sync.push().start();
            return till->sync.summary()->pending == 0;
        }));
    }
};

TEST_F(Journey, AnEditMadeOffLineComesBackInTheFeed) {
    join();
    EXPECT_TRUE(JoinedTill::until([&] { return *till->settings.shopName() == server.cafe().name; }));
    PinSignIn& signIn = till->access.pinSignIn();
    signIn.choosePinPerson(sampleId(u"staff-manager"_s));
    signIn.setPinDigits(u"2222"_s);
    waitFor(JoinedTill::run(signIn.submitPinSignIn()));
    ASSERT_TRUE(*till->access.signedIn());

    server.stop();
    const QString tag = anyTag();
    const qint64 version = till->database.find<MirrorTagRow>(tag)->version;
    // The id that comes back is the operation's, by which the server later tells how often it
    // applied the write. The lambda changes the mirrored row without waiting for the server.
    const QString edit =
        till->access.clientOf(u"catalog"_s).write(renameTag(tag, u"Шинэ нэр"_s, version), [&] {
            till->database.run("UPDATE mirror_tags SET name = 'Шинэ нэр' WHERE id = ?", tag);
        });
    EXPECT_EQ(waitFor(till->sync.push().pushOnce()).outcome, SyncPushOutcome::offline);
    // Only the folder passes to the new till, so the edited name and the waiting write must both
    // come out of its database.
    startTill();
    EXPECT_EQ(till->database.find<MirrorTagRow>(tag)->name, u"Шинэ нэр"_s);
    EXPECT_EQ(till->sync.summary()->pending, 1);

    // The same port, because the till keeps the address it was given when it was made.
    server.start(server.http().port());
    waitUntilSent();
    EXPECT_EQ(server.timesApplied(edit), 1);
    // The till left the version as it was: the new one can only come from the feed.
    const auto fromFeed = [&] {
        till->sync.pull().start();
        return till->database.find<MirrorTagRow>(tag)->version > version;
    };
    EXPECT_TRUE(JoinedTill::until(fromFeed));
    EXPECT_EQ(till->database.find<MirrorTagRow>(tag)->name, u"Шинэ нэр"_s);
    // Once the feed has brought the edit, no pending mark of it may stay behind.
    EXPECT_EQ(till->count("pending_mirror_edits"), 0);
}

TEST_F(Journey, WhatWasSoldOfANewProductArrivesWithIt) {
    join();
    Database& database = till->database;
    const QString cashier = sampleId(u"staff-cashier"_s), manager = sampleId(u"staff-manager"_s);
    const QString branch = *database.value<QString>("SELECT id FROM mirror_branches");
    const QString tax = *database.value<QString>("SELECT id FROM mirror_tax_categories");
    // Queues the write directly in the name of the given person, without a sign-in, so that two
    // people can write in turn.
    const auto create = [&](const QString& staff, const QString& id) {
        const Json body{{"id", id},
                        {"kind", "good"},
                        {"name", u"Шинэ "_s + id},
                        {"unit", "pcs"},
                        {"tax_category_id", tax},
                        {"price", moneyJson(Tugriks(2500))},
                        {"track_stock", false},
                        {"active", true}};
        return queueServerWrite(database, till->access.queuedSecrets(), staff,
                                {.method = u"POST"_s,
                                 .path = u"/catalog/products"_s,
                                 .body = body,
                                 .touched = {{u"product"_s, id}}});
    };
    const auto sell = [&](const QString& product) {
        const Json line{{"product_id", product}, {"quantity", "1"}, {"unit_price", moneyJson(Tugriks(2500))}};
        return enqueueOutboxOperation(
            database, {u"order.create"_s, now(),
                       Json{{"branch_id", branch}, {"staff_id", cashier}, {"lines", Json::array({line})}}});
    };
    const auto stateOf = [&](const QString& id) {
        return *database.value<QString>("SELECT state FROM outbox_records WHERE operation_id = ?", id);
    };
    // Put off once: the sale waits for the next try.
    server.judge(u"api.call"_s, u"deferred"_s, u"later"_s);
    const QString tea = newUuidV7(), milk = newUuidV7();
    create(manager, tea);
    const QString teaSale = sell(tea);
    waitUntilSent();
    // The product was put off at the first try. The sale had to wait with it, since it names a
    // product the server didn't have yet.
    EXPECT_EQ(stateOf(teaSale), u"accepted"_s);

    // The cashier may not add goods: whoever may sends the product again, and the sale goes with it.
    const QString refused = create(cashier, milk), milkSale = sell(milk), other = sell(tea);
    waitFor(till->sync.push().pushOnce());
    // Compared as one text: the milk is refused, its sale waits for it, and the sale of the tea
    // isn't held up by either.
    EXPECT_EQ(stateOf(refused) + stateOf(milkSale) + stateOf(other), u"rejectedpendingaccepted"_s);
    EXPECT_EQ(readRefusals(till->database).at(0).waitingSales, 1);
    // The operation goes out again in the manager's name but keeps its id: the state read by that
    // id below turns to accepted.
    till->sync.sendAgain({refused}, manager);
    waitUntilSent();
    EXPECT_EQ(stateOf(refused) + stateOf(milkSale), u"acceptedaccepted"_s);
    EXPECT_EQ(till->sync.summary()->refused, 0);
}

/// The till of the next test, in a process of its own: it edits and sends without end.
TEST(KilledTill, DISABLED_WorksUntilItIsKilled) {
    // The DISABLED_ prefix keeps this out of a normal run; the next test asks for it by flag and
    // filter. The folder must belong to a till that has joined and pulled, since without tags the
    // remainder below would divide by zero.
    JoinedTill till(qEnvironmentVariable("ZEQ_TEST_FOLDER"), qEnvironmentVariable("ZEQ_TEST_SERVER"));
    const auto tags = till.database.all<MirrorTagRow>();
    const auto rename = [&](const QString& id, const QString& name) {
        // Read anew for each edit, since a pull in between may have raised it.
        const qint64 version = till.database.find<MirrorTagRow>(id)->version;
        queueServerWrite(till.database, till.access.queuedSecrets(), sampleId(u"staff-manager"_s),
                         Journey::renameTag(id, name, version), [&] {
                             till.database.run("UPDATE mirror_tags SET name = ? WHERE id = ?", name, id);
                         });
    };
    for (int edit = 0;; ++edit) {
        // While the line is dead the queue must not outgrow what the test waits for.
        if (till.sync.summary()->pending < 300)
            rename(tags.at(size_t(edit) % tags.size()).id, QString::number(edit));
        till.sync.push().start();
        till.sync.pull().start();
        for (int turn = 0; turn < 20; ++turn)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 2);
    }
}

TEST_F(Journey, NothingIsLostOrDoneTwiceWhateverIsKilledWhenever) {
    join();
    // Gives up the folder before a child process opens the same database.
    till.reset();
    QRandomGenerator random(20260501);
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"ZEQ_TEST_FOLDER"_s, folder.path());
    environment.insert(u"ZEQ_TEST_SERVER"_s, server.url());
    for (int round = 0; round < 12; ++round) {
        QProcess process;
        process.setProcessEnvironment(environment);
        process.start(QCoreApplication::applicationFilePath(),
                      {u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=KilledTill.*"_s});
        // Until then it holds copies of the server's sockets.
        ASSERT_TRUE(process.waitForStarted());
        // The kill comes after 1 to 11 more requests: with 40 so far and 5 drawn, once the 45th
        // has come.
        const int requests = int(server.http().requests().size()) + random.bounded(1, 12);
        const auto came = [this] { return int(server.http().requests().size()); };
        // Also ends if the child stops by itself, which the check after the loop reports with its
        // output. As known starts at -1, the first turn can already set a fault, before the child
        // has sent anything.
        for (int known = -1; process.state() != QProcess::NotRunning && came() < requests;) {
            QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
            // Something may happen to each request. By the time they would heap up while a slow till starts.
            if (known == came()) continue;
            known = came();
            // Fault, verdict and restart are drawn independently, so several of them may fall
            // together.
            if (random.bounded(3) == 0) {
                const Fault faults[]{Fault::dropped(), Fault::lostAnswer(),
                                     Fault::cutAfter(random.bounded(600))};
                server.http().fail(u"/v1/sync/"_s, faults[random.bounded(3)]);
            }
            if (random.bounded(4) == 0)
                server.judge(u"api.call"_s, random.bounded(2) ? u"rejected"_s : u"deferred"_s, u"test"_s);
            if (random.bounded(10) == 0) {
                server.stop();
                server.start(server.http().port());
            }
        }
        EXPECT_EQ(process.state(), QProcess::Running) << process.readAll().toStdString();
        // No destructor runs in the child, so whatever it hadn't stored yet is lost.
        process.kill();
        // The next round opens the same database, so this process has to be really gone first.
        process.waitForFinished();
    }
    server.http().clearFaults();
    startTill();
    waitUntilSent();
    const auto records = till->database.all<OutboxRecordRow>();
    // Shows that the killed tills got work done; without records the loop below would prove
    // nothing.
    EXPECT_GT(records.size(), 12u);
    for (const OutboxRecordRow& record : records) {
        // A write may have been carried out although its answer was lost. Sent again it can come
        // back as a duplicate, which still has to mean applied once.
        const bool wasTaken = record.state == u"accepted" || record.state == u"duplicate";
        EXPECT_EQ(server.timesApplied(record.operationId), wasTaken ? 1 : 0) << record.state.toStdString();
    }
    EXPECT_EQ(till->count("pending_mirror_edits"), 0);
    EXPECT_EQ(waitFor(till->sync.pull().pullOnce()).outcome, SyncPullOutcome::caughtUp);
    // The tills renamed their own rows before the server had agreed, so by now a refused name must
    // have given way to the server's.
    for (const MirrorTagRow& tag : till->database.all<MirrorTagRow>())
        EXPECT_EQ(tag.name, server.cafe().book.find(u"tag"_s, tag.id)->at("name").get<QString>());
}

}  // namespace
}  // namespace zeq
