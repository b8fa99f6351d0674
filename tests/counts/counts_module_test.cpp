/*
 * Plays a stock count at one till, with the server's side played by the test. What is typed goes
 * to a file and, after a short quiet time, as a call into the outbox; the test then judges the
 * queued calls and scripts the answers about the count's status. Time moves only through wait(),
 * which also lets worker threads and the event loop come to rest. Restarting rebuilds the module
 * over the same database and folder.
 */
#include "app/counts/counts_module.h"
#include "app/core/workers.h"

#include <gmock/gmock.h>

#include <QFile>

#include "app/core/workers.h"
#include "app/server/staff_access.h"
#include "app/sync/settlement.h"
#include "app/sync/sync_messages.h"
#include "tests/support/office.h"
#include "tests/support/played_sync.h"

namespace zeq {
namespace {

// Milk is sent with its barcode as the code; rice below has none, so its sku is sent.
const StockCountLine milk{.productId = u"milk"_s, .name = u"Сүү"_s, .sku = u"S1"_s, .barcode = u"487"_s};
const StockCountLine rice{.productId = u"rice"_s, .name = u"Будаа"_s, .sku = u"S2"_s};

/// A till that counts, somebody who looks, and a server that the test plays.
struct CountingTill : Office {
    ManualClock clock{*parseIso(u"2026-05-01T02:00:00Z"_s)};
    // The module gets this very object through the query below, so setting it signs people in and
    // out under a running count.
    Observable<std::optional<StaffAccess>> staff{
        StaffAccess{.staffId = u"bold"_s, .displayName = u"Болд"_s, .roles = {u"owner"_s}}};
    std::optional<CountsModule> counts;
    // As long as this is held, somebody looks at the count; without it the module stops asking the
    // server.
    std::optional<Watch> looks;
    /// Of the sheet; empty: the server doesn't know the count.
    QString status = u"open"_s;
    int asked = 0;

    CountingTill() {
        host.start({{.id = u"auth"_s,
                     .handlers = {answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; })}},
                    PlayedSync::module()});
        http.setAnswer([this](const HttpCall&) {
            ++asked;
            // The error code in the body makes this the server's own word that it doesn't know the
            // count; a 404 without one is taken for no answer.
            if (status.isEmpty())
                return ScriptedHttp::json(404, R"({"error":{"code":"counts.unknown_count"}})");
            return ScriptedHttp::json(200, jsonBytes({{"count", {{"status", status}}}}).constData());
        });
        restart();
    }
    void restart() {
        // Let go first, since it watches the state of the module that emplace destroys.
        looks.reset();
        counts.emplace(database, host, client(), folder.path());
        looks = counts->state().watch([] {});
        counts->resume();
        wait(0ms);
    }
    void start() {
        counts->start(u"Тооллого"_s, QDate(2026, 5, 1), {.id = u"room"_s, .name = u"Агуулах"_s});
        wait(0ms);
    }
    void wait(milliseconds time) {
        // Work begun before the call must set its alarms before time moves on, and what those
        // alarms start must be over when wait() returns.
        rest();
        clock.advance(time);
        rest();
    }
    /// The file is written and the server's answer read on other threads.
    void rest() {
        // A finished worker may wake a coroutine that starts the next job, so one round isn't
        // enough. It ends when the file holds the count on show and no worker is busy.
        do {
            workers().waitForDone();
            settle();
        } while (!isKept() || workers().activeThreadCount() > 0);
    }
    bool isKept() const {
        // No file agrees with no count; otherwise the two must be equal in every field that
        // StockCount compares.
        const auto kept = HostedCountStore(folder.path()).load();
        const auto& count = counts->state()->count;
        return kept ? count && *kept == *count : !count;
    }
    const StockCount& count() const { return *counts->state()->count; }
    QString file() const { return folder.path() + u"/zeq_hosted_count.json"_s; }

    /// The server's word on the newest operation.
    void judge(const QString& state, const QString& reason = {}) {
        settle();
        // There must be at least one row. The one with the highest seq is judged, even if older
        // ones are still pending.
        auto row = *database.first<OutboxRecordRow>("ORDER BY seq DESC LIMIT 1");
        row.reasonMessage = reason;
        settle(database, std::move(row), state, reason);
    }
    void acceptAll() {
        for (auto& row : database.all<OutboxRecordRow>("WHERE state = 'pending'"))
            settle(database, std::move(row), u"accepted"_s);
    }
    /// "PUT /counts/c/till-lines": the queued calls, without the count's id.
    QStringList calls() {
        QStringList texts;
        // Taking the id out leaves its two slashes side by side, as in "/counts//till-lines".
        for (const Json& call : queued())
            texts << call["method"].get<QString>() + u' ' + call["path"].get<QString>().remove(count().id);
        return texts;
    }
    QString lastLines() { return jsonText(queued().back()["body"]["lines"]); }
};

TEST(Counting, SendsWhatWasTypedTogetherAndOnce) {
    CountingTill till;
    till.start();
    // The first of May begins in Ulaanbaatar at 16:00 UTC on the day before.
    EXPECT_EQ(till.count().periodFrom, *parseIso(u"2026-04-30T16:00:00Z"_s));
    // Taking back what was never entered makes no line.
    till.counts->recordEntry(rice, std::nullopt);
    EXPECT_TRUE(till.count().lines.empty());
    till.counts->recordEntry(milk, Thousandths(1500));
    till.wait(700ms);
    // Typing begins the quiet time anew: 700ms later nothing has gone, though milk was first typed
    // 1400ms ago. The same figure typed again keeps its number, so milk goes with seq 1 and rice
    // with 2.
    till.counts->recordEntry(rice, Thousandths(0));
    till.counts->recordEntry(milk, Thousandths(1500));
    till.wait(700ms);
    EXPECT_EQ(till.calls(), QStringList(u"POST /counts"_s));
    till.wait(100ms);
    EXPECT_EQ(till.calls(), (QStringList{u"POST /counts"_s, u"PUT /counts//till-lines"_s}));
    EXPECT_EQ(till.lastLines(),
              u"[{\"product_id\":\"milk\",\"code\":\"487\",\"quantity\":\"1.5\",\"seq\":1},"
              "{\"product_id\":\"rice\",\"code\":\"S2\",\"quantity\":\"0\",\"seq\":2,\"zero\":"
              "true}]"_s);
    // A figure taken back goes as quantity 0 under a new number, without the "zero" mark that the
    // counted nothing above carries.
    till.counts->recordEntry(rice, std::nullopt);
    till.wait(800ms);
    EXPECT_EQ(till.lastLines(),
              u"[{\"product_id\":\"rice\",\"code\":\"S2\",\"quantity\":\"0\",\"seq\":3}]"_s);
    till.wait(10s);
    // The opening and two calls with lines; ten quiet seconds add no repeat.
    EXPECT_EQ(till.queued().size(), 3u);
}

TEST(Counting, GoesOnAfterARestartAndWithTheNextPerson) {
    CountingTill till;
    till.start();
    till.counts->recordEntry(milk, Thousandths(2000));
    // The entry is sent eight seconds after this, and has to carry this moment and not that of the
    // sending.
    const Instant counted = now();
    till.staff.set({});
    till.wait(5s);
    // Only the opening is queued: with nobody signed in, the entry is kept but waits.
    EXPECT_EQ(till.queued().size(), 1u);
    EXPECT_EQ(QFile::permissions(till.file()) & (QFile::ReadGroup | QFile::ReadOther), 0);
    const StockCount before = till.count();
    till.restart();
    EXPECT_EQ(till.count(), before);
    till.staff.set(StaffAccess{.staffId = u"bat"_s, .displayName = u"Бат"_s, .roles = {u"owner"_s}});
    till.wait(3s);
    // The name is that of the person signed in when the lines go, not of the one who typed them.
    EXPECT_EQ(till.queued().back()["body"]["counter_name"], "Бат");
    EXPECT_TRUE(till.count().lines[0].sent);
    EXPECT_EQ(till.database.first<OutboxRecordRow>("ORDER BY seq DESC LIMIT 1")->occurredAt, counted)
        << "what was sold since isn't in the figure";
}

// The disk was full when the last entry was kept: its number went to the server, and not into the file.
TEST(Counting, AnOldFileRepeatsNoNumber) {
    CountingTill till;
    till.start();
    till.counts->recordEntry(milk, Thousandths(1000));
    till.wait(800ms);
    const QString older = till.file() + u".older"_s;
    ASSERT_TRUE(QFile::copy(till.file(), older));
    till.counts->recordEntry(rice, Thousandths(2000));
    till.wait(800ms);
    till.acceptAll();
    // The file now knows number 1 only, while the server has accepted 2. The next entry must get
    // 3, so the file alone can't decide the number.
    ASSERT_TRUE(QFile::remove(till.file()) && QFile::rename(older, till.file()));
    till.restart();
    till.counts->recordEntry(rice, Thousandths(3000));
    till.wait(800ms);
    EXPECT_TRUE(till.lastLines().contains(u"\"seq\":3"_s));
}

TEST(Counting, NeedsAPersonWithTheRight) {
    CountingTill till;
    till.staff.set({});
    EXPECT_ANY_THROW(till.start());
    // Signed in, but without a role that allows counting.
    till.staff.set(StaffAccess{.staffId = u"saraa"_s});
    EXPECT_ANY_THROW(till.start());
    EXPECT_FALSE(till.counts->state()->count);
    EXPECT_TRUE(till.queued().empty());
}

TEST(Counting, ARefusedEntryIsToldAndGoesAgain) {
    CountingTill till;
    till.start();
    till.acceptAll();
    till.counts->recordEntry(milk, Thousandths(2000));
    till.wait(1s);
    till.judge(u"rejected"_s, u"Үгүй"_s);
    till.wait(3s);
    EXPECT_EQ(till.counts->state()->refusal, u"Үгүй"_s);
    EXPECT_FALSE(till.count().lines[0].sent);
    till.wait(60s);
    // Judged calls are included here: the opening and the refused lines.
    EXPECT_EQ(till.queued().size(), 2u) << "not by itself: it would be refused again";
    till.counts->recordEntry(rice, Thousandths(1000));
    till.wait(1s);
    // The refused milk goes along with the rice, since its line was marked as not sent.
    EXPECT_EQ(till.queued().back()["body"]["lines"].size(), 2u);
    till.judge(u"accepted"_s);
    till.wait(3s);
    EXPECT_EQ(till.counts->state()->refusal, QString());
    EXPECT_TRUE(till.count().lines[0].sent);
}

TEST(Counting, IsCancelledForEverybodyAlsoWhenAnEntryWasRefused) {
    CountingTill till;
    till.start();
    till.acceptAll();
    till.counts->recordEntry(milk, Thousandths(2000));
    till.wait(1s);
    till.judge(u"rejected"_s, u"Үгүй"_s);
    till.wait(3s);
    till.counts->cancel();
    // "/counts/<id>/cancel" begins with a slash, so part 0 is empty and part 3 is the last word.
    EXPECT_EQ(till.queued().back()["path"].get<QString>().section(u'/', 3), u"cancel"_s);
}

TEST(Counting, IsOpenAgainOnlyWhenTheServerHasRefusedToFinish) {
    CountingTill till;
    till.start();
    till.acceptAll();
    till.counts->recordEntry(milk, Thousandths(2000));
    // Finishing doesn't wait for the quiet time, and the typed lines must go ahead of it: the
    // server can't take them afterwards.
    till.counts->finish(StockCountMode::partial);
    till.wait(30s);
    EXPECT_EQ(till.calls().mid(1), (QStringList{u"PUT /counts//till-lines"_s, u"POST /counts//finish"_s}));
    EXPECT_EQ(till.count().status, StockCountStatus::finishing);
    till.restart();
    EXPECT_EQ(till.count().mode, StockCountMode::partial);

    // This refuses the finish, the newest call; the lines before it are still pending, and only
    // their verdict opens the count again.
    till.judge(u"rejected"_s, u"Үгүй"_s);
    till.wait(3s);
    EXPECT_EQ(till.count().status, StockCountStatus::finishing) << "its entries are still on their way";
    till.acceptAll();
    till.wait(3s);
    EXPECT_EQ(till.count().status, StockCountStatus::open);
    EXPECT_EQ(till.counts->state()->refusal, u"Үгүй"_s);

    till.counts->finish(StockCountMode::full);
    till.acceptAll();
    till.status = u"finished"_s;
    till.wait(3s);
    EXPECT_EQ(till.count().status, StockCountStatus::finished);
    const int asked = till.asked;
    // A finished count can't change any more, so a whole minute brings no question.
    till.wait(60s);
    EXPECT_EQ(till.asked, asked);
    till.counts->clear();
    till.wait(0ms);
    EXPECT_FALSE(QFile::exists(till.file()));
}

TEST(Counting, AnAnswerForAnEarlierCountSaysNothing) {
    CountingTill till;
    till.start();
    // The question about the first count stays unanswered until give(), when that count is
    // cancelled and another is open. Its answer must touch neither the status nor the sheet of the
    // new one.
    const auto answer = till.http.holdNext();
    till.wait(3s);
    till.counts->cancel();
    EXPECT_EQ(till.queued().back()["path"].get<QString>().section(u'/', 3), u"cancel"_s);
    till.status = u"cancelled"_s;
    till.counts->start(u"Шинэ"_s, QDate(2026, 5, 1), {.id = u"room"_s});
    till.status = {};
    answer.give({});
    till.wait(0ms);
    EXPECT_EQ(till.count().status, StockCountStatus::open);
    EXPECT_EQ(till.counts->state()->sheet, nullptr);
}

TEST(Counting, AsksMoreRarelyWhereThereIsNoAnswer) {
    CountingTill till;
    till.start();
    const auto asksIn = [&](milliseconds time) {
        const int before = till.asked;
        // Second by second, so that an answer is read and the next question set before more time
        // passes.
        for (milliseconds passed = 0ms; passed < time; passed += 1s)
            till.wait(1s);
        return till.asked - before;
    };
    // One question every three seconds.
    EXPECT_EQ(asksIn(30s), 10);
    till.status = {};
    asksIn(5min);
    // That the count is unknown is still an answer, so the server was reached.
    EXPECT_FALSE(till.counts->state()->serverUnreachable);
    // After five minutes without the count the pace is down to one question a minute.
    EXPECT_EQ(asksIn(10min), 10);
    till.status = u"open"_s;
    // Long enough for one slow question to meet a good answer, which brings back the three
    // seconds.
    asksIn(1min);
    EXPECT_EQ(asksIn(30s), 10);
    till.looks.reset();
    EXPECT_EQ(asksIn(30s), 0) << "nobody looks";
}

// Else whoever begins to count behind it would get no sheet at all.
TEST(Counting, ARoutersPageIsNotTheServersWord) {
    CountingTill till;
    till.start();
    till.http.setAnswer([](const HttpCall&) { return ScriptedHttp::json(404, "<html>Not Found</html>"); });
    till.wait(5s);
    EXPECT_TRUE(till.counts->state()->serverUnreachable);
}

}  // namespace
}  // namespace zeq
