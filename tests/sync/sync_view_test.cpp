/*
 * Checks how the facts about syncing become the Mongolian texts that the user reads. Each test
 * fills in a SyncFacts value by hand, passes it to describeSync and compares parts of the returned
 * SyncView, so no database, server or clock takes part. The tests go from the short status with
 * its care note, through the skew text and the detail lines, to the refused operations and the
 * list each of them lands in.
 */
#include "app/sync/sync_view.h"

#include <gtest/gtest.h>

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/sync/operation_texts.h"

namespace zeq {
namespace {

// 01:05 in UTC is expected as 09:05 in the texts, so they are written for a zone eight hours
// ahead.
const Instant nineOFive = *parseIso(u"2026-05-01T01:05:00Z"_s);

// A pull that has ended: the leading false means that none is running now.
SyncPullStatus pulled(SyncPullOutcome outcome, const QStringList& malformed = {}) {
    return {false, SyncPullResult{.outcome = outcome, .malformed = malformed}};
}

TEST(SyncView, TheWorstIsToldFirst) {
    const SyncStatusSummary waiting{.pending = 3, .pendingOrders = 2};
    struct Case {
        SyncFacts facts;
        const char* text;
        Tone tone;
        // A row that leaves this out demands that there is no care note.
        const char* care = "";
    };
    // Waiting sales are counted before waiting operations: 3 pending with 2 orders reads as 2, and
    // without orders as 3. A refused pull outranks what waits, and so do refusals, where 1 refused
    // and 1 unfinished return add up to 2. Being offline leaves the status good and shows only as
    // care, and there a wrong clock goes before the missing connection.
    const Case cases[]{
        {{}, "Хадгалагдсан", Tone::good},
        {{.summary = {.lastSuccessAt = nineOFive}}, "Хадгалагдсан · 09:05", Tone::good},
        {{.summary = waiting}, "Илгээгээгүй 2 баримт", Tone::plain},
        {{.summary = {.pending = 3}}, "Илгээгээгүй 3", Tone::plain},
        {{.summary = waiting, .pull = pulled(SyncPullOutcome::refused)}, "Татаж чадсангүй", Tone::problem},
        {{.pull = pulled(SyncPullOutcome::offline)}, "Хадгалагдсан", Tone::good, "Холболт алга"},
        {{.summary = {.pending = 3, .refused = 1}, .unfinishedReturns = 1}, "Буцаагдсан 2", Tone::problem},
        {{.push = {false, SyncPushRunResult{SyncPushOutcome::offline}}, .clockSkew = 301s},
         "Хадгалагдсан",
         Tone::good,
         "Цаг зөрүүтэй"},
    };
    for (const Case& c : cases) {
        const SyncView view = describeSync(c.facts);
        EXPECT_EQ(view.status.text, QString::fromUtf8(c.text));
        EXPECT_EQ(view.status.tone, c.tone) << c.text;
        EXPECT_EQ(view.care, QString::fromUtf8(c.care)) << c.text;
    }
}

// A positive skew means that the clock is ahead, a negative one that it is behind. Seconds are
// dropped, so 5 min 59 s reads as 5 minutes; 61 minutes split into 1 hour 1 minute, and 120 give 2
// hours with no minutes named.
TEST(SyncView, AWrongClockIsToldInHoursAndMinutes) {
    struct Case {
        milliseconds skew;
        const char* text;
    };
    for (const Case& c :
         {Case{5min + 59s, "цагаас 5 мин түрүүлсэн байна"}, Case{-61min, "цагаас 1 цаг 1 мин хоцорсон"},
          Case{-120min, "цагаас 2 цаг хоцорсон"}})
        EXPECT_TRUE(describeSync({.clockSkew = c.skew}).clockSkew.contains(QString::fromUtf8(c.text)))
            << c.text;
    // Exactly five minutes is still tolerated, while the 301 s in the table above are told.
    EXPECT_EQ(describeSync({.clockSkew = 5min}).clockSkew, QString());
}

TEST(SyncView, TheLinesOfTheDetails) {
    // The 7 stranded rows get a line of their own and are not added to the 4 that wait to be sent.
    SyncFacts facts{
        .summary = {.pending = 4, .stranded = 7, .lastSuccessAt = nineOFive, .caughtUpAt = nineOFive},
        .push = {false, SyncPushRunResult{SyncPushOutcome::offline}}};
    SyncView view = describeSync(facts);
    EXPECT_EQ(view.pushLine, u"Холболт алга · Илгээгээгүй: 4 · Сүүлд илгээсэн 09:05"_s);
    EXPECT_EQ(view.pullLine, u"Сүүлд татсан 09:05"_s);
    EXPECT_EQ(view.stranded, u"Кассыг дахин бүртгэхээс өмнөх 7 бичлэг серверт бүртгэгдээгүй"_s);

    // A first pull that is still running has no result yet, which must not read as a failure.
    view = describeSync({.pull = {true, {}}});
    EXPECT_EQ(view.pushLine, u"Бүгд илгээгдсэн"_s);
    EXPECT_EQ(view.pullLine, u"Татаж байна…"_s);
    EXPECT_EQ(view.pullFailure, QString());
    EXPECT_TRUE(
        describeSync({.pull = pulled(SyncPullOutcome::failed)}).pullFailure.startsWith(u"Серверээс татаж"_s));
    const SyncPushStatus failing{false, SyncPushRunResult{SyncPushOutcome::failed}};
    EXPECT_TRUE(describeSync({.summary = {.pending = 1}, .push = failing})
                    .pushFailure.startsWith(u"Сервер рүү илгээж чадсангүй"_s));
    // A failed push is told only while something waits. With nothing pending the user has nothing
    // to worry about, so the text stays empty.
    EXPECT_EQ(describeSync({.push = failing}).pushFailure, QString());
    // A deferred push has its own wording, since the server put the rows off and the sending did
    // not fail.
    const SyncPushStatus putOff{false, SyncPushRunResult{SyncPushOutcome::deferred}};
    EXPECT_TRUE(describeSync({.summary = {.pending = 1}, .push = putOff})
                    .pushFailure.startsWith(u"Сервер эдгээрийг түр хойшлуулсан"_s));
    // Even a pull that caught up reports the records it could not read, and names them.
    const SyncPullStatus malformed = pulled(SyncPullOutcome::caughtUp, {u"product.name p1"_s});
    EXPECT_TRUE(describeSync({.pull = malformed}).pullFailure.contains(u"product.name p1"_s));
}

// A line joins the operation, its subject and the reason with dots. A path with no known name is
// shown as it is. A known reason code has its own text, which wins over the server's message, as
// with sync.actor_unknown; otherwise the message is shown, or else the bare code. A reject id
// comes last, and a blocked record is listed like a rejected one.
TEST(SyncView, ARefusedOperationIsNamedWithItsReason) {
    struct Case {
        OutboxRecordRow record;
        const char* text;
        QString subject = {};
    };
    const QString product = uR"({"path":"/catalog/products/p1"})"_s;
    const Case cases[]{
        {{.operationType = u"api.call"_s,
          .payload = product,
          .state = u"rejected"_s,
          .reasonMessage = u"Үгүй."_s},
         "Өөрчлөлт · Бараа · Сүү · Үгүй.",
         u"Сүү"_s},
        {{.operationType = u"api.call"_s,
          .payload = uR"({"path":"/new"})"_s,
          .state = u"rejected"_s,
          .reasonCode = u"a.b"_s},
         "Өөрчлөлт · /new · a.b"},
        {{.operationType = u"other"_s,
          .state = u"blocked"_s,
          .reasonCode = u"terminal.earlier_record_rejected"_s},
         "other · Энэ борлуулалтын өмнөх бичлэг буцаагдсан тул илгээгээгүй."},
        {{.operationType = u"loan.charge"_s, .state = u"rejected"_s, .reasonCode = u"a.b"_s},
         "Кредитээр борлуулсан · a.b · ZEQ-ийн тусламжид хандана уу"},
        {{.operationType = u"loan.charge"_s,
          .state = u"rejected"_s,
          .reasonCode = u"customers.loan_over_limit"_s},
         "Кредитээр борлуулсан · Гишүүний кредитийн хязгаар хэтэрсэн. Эзэмшигч дахин илгээвэл бүртгэгдэнэ."},
        {{.operationType = u"order.create"_s,
          .state = u"rejected"_s,
          .reasonCode = u"sync.actor_unknown"_s,
          .reasonMessage = u"unknown"_s,
          .rejectId = u"77"_s},
         "Борлуулалт · Энэ ажилтан идэвхгүй эсвэл бүртгэлгүй. Өөр нэрээр нэвтэрч дахин хийнэ үү. · 77"},
    };
    for (const Case& c : cases) {
        const SyncView view = describeSync({.refusals = {{c.record, c.subject}}});
        // A refusal must land in exactly one of the two lists. Which one is left to the next test,
        // so the text is read from whichever is filled.
        EXPECT_EQ(view.refused.size() + view.undone.size(), 1u);
        EXPECT_EQ((view.undone.empty() ? view.refused : view.undone)[0].line.text, QString::fromUtf8(c.text));
    }
}

// A refused change lands in undone, while a refused record of something that has already happened,
// such as goods received or money paid back, stays in refused.
TEST(SyncView, OnlyChangesAreSaidToBeTakenBack) {
    const auto isTakenBack = [](const QString& type, const QString& path, const char* source = "") {
        // The payload carries both a path and one movement whatever the type is. An api.call is
        // told apart by its path, a stock.movement by the source type of its movement.
        const Json payload{{"path", path}, {"movements", {{{"source_type", source}}}}};
        const OutboxRecordRow record{
            .operationType = type, .payload = jsonText(payload), .state = u"rejected"_s};
        return !describeSync({.refusals = {{record}}}).undone.empty();
    };
    EXPECT_TRUE(isTakenBack(u"api.call"_s, u"/catalog/products/p1"_s));
    // Shares the /inventory/ prefix with the goods receipt below but ends up in the other list, so
    // the prefix alone must not decide.
    EXPECT_TRUE(isTakenBack(u"api.call"_s, u"/inventory/transfers/t1/receive"_s));
    EXPECT_FALSE(isTakenBack(u"api.call"_s, u"/inventory/goods-receipts"_s)) << "the goods are there";
    EXPECT_FALSE(isTakenBack(u"api.call"_s, u"/orders/o1/returns"_s)) << "the buyer has the money";
    EXPECT_FALSE(isTakenBack(u"loan.repayment"_s, {}));
    EXPECT_TRUE(isTakenBack(u"stock.movement"_s, {}, "adjustment"));
    EXPECT_FALSE(isTakenBack(u"stock.movement"_s, {}, "receipt"));
}

}  // namespace
}  // namespace zeq
