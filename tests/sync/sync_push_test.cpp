/*
 * Runs the push side of the sync against a scripted server and checks how each queued operation
 * ends: accepted, duplicate, rejected, blocked, put aside or still pending. A test queues
 * operations, scripts single answers or a standing rule in `otherwise`, pushes, and reads the
 * outbox and the calls the server got. The steps of a sale go one request after another, because a
 * later one may need the order id that an earlier one brought back. Tests about waiting hold the
 * time in a ManualClock and move it themselves.
 */
#include "app/sync/sync_push.h"

#include <gtest/gtest.h>

#include "app/core/wrong_clock.h"
#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/stock.h"
#include "app/server/outbox_probes.h"
#include "app/sync/mirror_apply.h"
#include "app/sync/push_plan.h"
#include "app/sync/refusals.h"
#include "app/sync/settlement.h"
#include "tests/sync/scripted_till.h"

namespace zeq {
namespace {

using Outcome = SyncPushOutcome;

struct Push : testing::Test, ScriptedTill {
    Push() {
        // Laid into the mirror directly and not pulled, so the calls of the server are counted
        // from the first push.
        applySyncPullPage(
            database,
            parseSyncPullPage(feed::page({feed::insert(u"product"_s, feed::sample(u"product"_s))})));
    }

    static Json result(const QString& id, const char* status, const Json& more = Json::object()) {
        return feed::with({{"operation_id", id}, {"status", status}}, more);
    }
    /// The same answer for every operation of the next call.
    void answerAll(const char* status, const Json& more = Json::object()) {
        server.answer([status, more](const HttpCall& call) {
            const Json body = *parseJson(call.body);
            Json results = Json::array();
            for (const Json& operation :
                 body.contains("operations") ? body["operations"] : body["operation_ids"]) {
                // A push lists whole operations, while the question about earlier ones lists bare
                // ids; both are answered alike.
                const Json id = operation.is_object() ? operation["operation_id"] : operation;
                results.push_back(result(id.get<QString>(), status, more));
            }
            return HttpAnswer{200, {}, jsonBytes({{"results", results}})};
        });
    }
    /// The types of the operations that a call carried.
    QStringList typesIn(size_t call) {
        QStringList types;
        const Json body = bodyOf(call);
        for (const Json& operation : body.at("operations"))
            types << operation["operation_type"].get<QString>();
        return types;
    }
    Json bodyOf(size_t call) { return server.bodyOf(call); }
    // There may be no row yet, and the defaults then stand for it.
    SyncPushStateRow pushState() { return database.find<SyncPushStateRow>(1).value_or(SyncPushStateRow()); }
    qint64 waitingEdits() { return *database.value<qint64>("SELECT COUNT(*) FROM pending_mirror_edits"); }
};

TEST_F(Push, ASaleGoesInOrderAndGetsTheServersId) {
    const QString sale = newUuidV7();
    // Three cases of the order's id: a null is filled in with o9, a movement without the field
    // stays without it, and an id that is already there is kept.
    const Json movements{{{"product_id", "p1"}, {"source_type", "order"}, {"source_id", nullptr}},
                         {{"product_id", "p1"}, {"source_type", "count"}},
                         {{"product_id", "p1"}, {"source_type", "order"}, {"source_id", "known"}}};
    // The first step of a sale has the id of its group as its own id; the later steps carry it as
    // their group alone.
    queue(u"order.create"_s, {{"total", 8900}}, sale, sale);
    queue(u"stock.movement"_s, {{"movements", movements}}, sale);
    const QString payment = queue(u"payment.capture"_s, {{"order_id", nullptr}}, sale);
    // Without a group it has nothing to wait for and shares the first request with order.create.
    queue(u"app_error"_s);
    answerAll("accepted", {{"response", {{"order_id", "o9"}}}});
    answerAll("accepted");
    answerAll("duplicate");
    const auto run = pushOnce();
    // The duplicate counts among the accepted: order.create, app_error, stock.movement and
    // payment.capture make 4.
    EXPECT_EQ(run, (SyncPushRunResult{Outcome::drained, 4, 0}));
    EXPECT_EQ(typesIn(0), (QStringList{u"order.create"_s, u"app_error"_s}));
    EXPECT_EQ(typesIn(1), QStringList{u"stock.movement"_s});
    const Json sent = bodyOf(1)["operations"][0]["payload"]["movements"];
    EXPECT_EQ(sent[0]["source_id"], "o9");
    EXPECT_FALSE(sent[1].contains("source_id"));
    EXPECT_EQ(sent[2]["source_id"], "known");
    // The id that was filled in is also written to the outbox, not just into the request.
    EXPECT_EQ(record(payment).payload, uR"({"order_id":"o9"})"_s);
    EXPECT_EQ(stateOf(payment), u"duplicate"_s);
}

TEST_F(Push, ARefusalBlocksWhatWaitsBehindItInItsGroup) {
    const QString sale = newUuidV7();
    queue(u"order.create"_s, {}, sale, sale);
    const QString payment = queue(u"payment.capture"_s, {}, sale), other = queue(u"app_error"_s);
    // Both are answered in one call, so the refusal of the sale must leave the other operation
    // alone.
    server.answer(
        {{"results",
          {result(sale, "rejected",
                  {{"reason_code", "orders.bad"}, {"next_action", "Дуудна уу."}, {"reject_id", "r1"}}),
           result(other, "accepted")}}});
    // The payment that was blocked is counted neither as accepted nor as rejected.
    EXPECT_EQ(pushOnce(), (SyncPushRunResult{Outcome::drained, 1, 1}));
    EXPECT_EQ(record(sale).reasonMessage, u"Дуудна уу."_s);
    EXPECT_EQ(record(sale).rejectId, u"r1"_s);
    EXPECT_EQ(stateOf(payment), u"blocked"_s);

    const QString late = queue(u"order.complete"_s, {}, sale);
    // No answer is scripted here, so a request would have made the run offline. The late step is
    // blocked on the till itself.
    EXPECT_EQ(pushOnce(), SyncPushRunResult{Outcome::drained});
    EXPECT_EQ(record(late).reasonCode, u"terminal.earlier_record_rejected"_s);
}

TEST_F(Push, ARefusedDebtCostsTheSaleNothingElse) {
    const QString sale = newUuidV7();
    queue(u"order.create"_s, {}, sale, sale);
    const QString debt = queue(u"loan.charge"_s, {}, sale), payment = queue(u"payment.capture"_s, {}, sale),
                  receipt = queue(u"fiscal.record_filing"_s, {}, sale);
    // One answer for each step in turn: the sale, the debt, the payment, the receipt. Were the
    // refused debt to block the group, the last two answers would stay unused.
    answerAll("accepted", {{"response", {{"order_id", "o9"}}}});
    answerAll("rejected");
    answerAll("accepted");
    answerAll("accepted");
    pushOnce();
    // The states are joined into one string, so a single comparison covers all three and their
    // order.
    EXPECT_EQ(stateOf(debt) + stateOf(payment) + stateOf(receipt), u"rejectedacceptedaccepted"_s);
}

// Once the sale has ended the server takes none any more.
TEST_F(Push, ASaleEndsBehindTheDecisionsOnItsPayments) {
    bool takesPayments = false, hasEnded = false;
    server.otherwise = [&](const HttpCall& call) {
        // The parts of the sale come one to a request, so the first operation is the whole of it.
        const Json operation = parseJson(call.body)->at("operations")[0];
        const Json type = operation["operation_type"];
        const bool isPayment = type == "payment.capture";
        hasEnded |= type == "order.complete";
        // A payment is refused until takesPayments is set, and again once order.complete has been
        // seen. A sale that ended too early would therefore show as a payment that can't be
        // accepted any more.
        const char* status = isPayment && (!takesPayments || hasEnded) ? "rejected" : "accepted";
        const Json order{{"response", {{"order_id", "o9"}}}};
        return HttpAnswer{
            200,
            {},
            jsonBytes({{"results", {result(operation["operation_id"].get<QString>(), status, order)}}})};
    };
    // Four rounds: the payments are decided on in their order or from the last, and are sent again
    // or put aside.
    for (const bool isLastFirst : {false, true}) {
        for (const bool isPutAside : {false, true}) {
            // Both have to be reset, or the end of the sale in one round would refuse the payments
            // of the next.
            takesPayments = hasEnded = false;
            const QString sale = newUuidV7();
            queue(u"order.create"_s, {}, sale, sale);
            QStringList payments;
            for (int part = 0; part < 3; ++part)
                payments << queue(u"payment.capture"_s, {}, sale);
            const QString end = queue(u"order.complete"_s, {}, sale),
                          receipt = queue(u"fiscal.record_filing"_s, {}, sale);
            pushOnce();
            // The refused payments hold back the end of the sale but not its receipt.
            EXPECT_EQ(stateOf(end) + stateOf(receipt), u"blockedaccepted"_s);
            EXPECT_EQ(countRefusals(database), 3);
            takesPayments = true;
            if (isLastFirst) std::ranges::reverse(payments);
            for (const QString& part : payments) {
                // The first one may have taken the others with it.
                if (stateOf(part) != u"rejected") continue;
                // This part is still undecided, so the end has to wait whatever was decided on the
                // others.
                EXPECT_EQ(stateOf(end), u"blocked"_s);
                isPutAside ? putAside(database, part) : sendAgain(database, part, u"owner"_s);
                pushOnce();
                EXPECT_EQ(stateOf(part), isPutAside ? u"aside"_s : u"accepted"_s);
            }
            EXPECT_EQ(stateOf(end), u"accepted"_s);
            EXPECT_TRUE(readRefusals(database).empty());
        }
    }
}

// A cell of the file may be damaged, or of another release.
TEST_F(Push, WhatTheTillCantReadHoldsNoSaleBack) {
    // The body of such a write is worked out during the push, and here that throws. The record is
    // marked as one the server fails at, and the sale behind it goes on.
    bodies.tell(u"/catalog/products/*"_s,
                RecordBodies::FromRows(
                    [](const QString& id) -> std::optional<RecordBody> { throw FeedFormatException(id); }));
    const QString unreadable = rename(u"p1"_s, u"Сүү"_s);
    const QString sale = newUuidV7();
    queue(u"order.create"_s, {}, sale, sale);
    answerAll("accepted");
    pushOnce();
    EXPECT_EQ(stateOf(sale), u"accepted"_s);
    EXPECT_EQ(record(unreadable).reasonCode, serverFailsAt);
}

TEST_F(Push, AChangeThatCantBeLaidOverTheNewestRecordHoldsNoSaleBack) {
    struct Server {
        static Task<std::optional<RecordBody>> newest() {
            // The newest record is at version 3 while the write was made against version 1, so the
            // till has to lay its change over what it gets here.
            co_return RecordBody{Json{{"name", "Болд"}}, u"\"3\""_s};
        }
    };
    bodies.tell(u"/customers/*"_s, RecordBodies::FromServer([](QString) { return Server::newest(); }));
    const QString write = queueServerWrite(database, secrets, u"st1"_s,
                                           {.method = u"PUT"_s,
                                            .path = u"/customers/c1"_s,
                                            .body = Json{{"name", "Бат"}},
                                            .ifMatch = u"\"1\""_s,
                                            .replaces = Json{{"name", "Дорж"}}});
    server.answer(
        {{"results", {result(write, "rejected", {{"reason_code", "customers.version_conflict"}})}}});
    pushOnce();
    // A version conflict doesn't end the write: it waits for the newest record, to be sent again
    // over it.
    ASSERT_EQ(record(write).reasonCode, awaitsRecord);
    // With a number for the name the saved change can't be laid over that record. The failure must
    // stay with this write and not stop the run that carries the sale.
    database.run("UPDATE queued_changes SET body = '{\"name\":7}'");
    const QString sale = newUuidV7();
    queue(u"order.create"_s, {}, sale, sale);
    answerAll("accepted");
    pushOnce();
    EXPECT_EQ(stateOf(sale), u"accepted"_s);
}

TEST_F(Push, AnAnswerThatCantBeWrittenDownHoldsNoSaleBack) {
    const QString write = rename(u"p1"_s, u"Сүү"_s);
    // Settling an accepted write deletes its waiting edit. The trigger aborts that delete, so the
    // answer arrives but can't be saved.
    database.run(
        "CREATE TRIGGER damaged BEFORE DELETE ON pending_mirror_edits BEGIN SELECT RAISE(ABORT, 'x'); END");
    answerAll("accepted");
    answerAll("accepted");
    pushOnce();
    const QString sale = newUuidV7();
    queue(u"order.create"_s, {}, sale, sale);
    server.otherwise = [](const HttpCall& call) {
        Json results = Json::array();
        const Json body = *parseJson(call.body);
        // A request that only asks about earlier operations has no such list and gets empty
        // results.
        for (const Json& operation : body.value("operations", Json::array()))
            results.push_back({{"operation_id", operation["operation_id"]}, {"status", "accepted"}});
        return HttpAnswer{200, {}, jsonBytes({{"results", results}})};
    };
    pushOnce();
    EXPECT_EQ(stateOf(sale), u"accepted"_s);
    // The write stays pending because its answer could not be saved, and the sale has gone through
    // in spite of it.
    EXPECT_EQ(stateOf(write), u"pending"_s);
}

TEST_F(Push, AGuestCancelsThoughAChangeOfTheReservationWasRefused) {
    const QString id = newUuidV7();
    queue(u"reservation.book"_s, {}, id, id);
    const QString change = queue(u"reservation.book"_s, {}, id), end = queue(u"reservation.end"_s, {}, id);
    // One answer for each request: the booking, its change, the end. The refused change stands
    // between the two and must not block the end.
    for (const char* status : {"accepted", "rejected", "accepted"})
        answerAll(status);
    pushOnce();
    EXPECT_EQ(stateOf(change) + stateOf(end), u"rejectedaccepted"_s);
}

// Booked at another till: this one never queued the first step.
TEST_F(Push, ARefusedStepTakesTheNextOneNotWithItWhoeverMadeTheFirst) {
    const QString reservation = newUuidV7();
    // In both rows the group is the id of no operation in the outbox, unlike a sale, where the
    // first step carries it.
    for (const auto& [refused, next, group] :
         {std::tuple{u"reservation.book"_s, u"reservation.end"_s, reservation},
          std::tuple{u"item.resume"_s, u"item.pause"_s, u"item_pause:p1"_s}}) {
        const QString change = queue(refused, {}, group), end = queue(next, {}, group);
        // The refused step and the next one go in two requests, so the second can only be accepted
        // if the refusal didn't block it.
        answerAll("rejected");
        answerAll("accepted");
        pushOnce();
        EXPECT_EQ(stateOf(change) + stateOf(end), u"rejectedaccepted"_s) << refused.toStdString();
    }
}

TEST_F(Push, AnOldRefusalDoesntBarNewPausesOfAnItem) {
    const QString group = u"item_pause:p1"_s;
    const QString refused = queue(u"item.pause"_s, {}, group);
    answerAll("rejected");
    pushOnce();
    // Queued after the refusal and in the same group. A later step of a refused sale would be
    // blocked at this point; a pause of an item goes out.
    const QString next = queue(u"item.pause"_s, {}, group);
    answerAll("accepted");
    pushOnce();
    EXPECT_EQ(stateOf(refused) + stateOf(next), u"rejectedaccepted"_s);
}

TEST_F(Push, WhatCanNeverBeSentIsBlocked) {
    const QString broken = queue(u"app_error"_s);
    // A lone bracket is no JSON, so the record is blocked on the till and never gets into a
    // request.
    database.run("UPDATE outbox_records SET payload = '[' WHERE operation_id = ?", broken);
    const QString sale = newUuidV7();
    queue(u"order.create"_s, {}, sale, sale);
    const QString filing = queue(u"fiscal.record_filing"_s, {}, sale);
    // Accepted without an order_id in the response. The filing needs that id and has no way to get
    // it any more, so it is blocked as well.
    answerAll("accepted");
    EXPECT_EQ(pushOnce().outcome, Outcome::drained);
    EXPECT_EQ(record(broken).reasonCode, u"terminal.unreadable_payload"_s);
    EXPECT_EQ(record(filing).reasonCode, u"terminal.no_order_id"_s);
    // The one call carried the sale; the other two were settled without the server.
    EXPECT_EQ(server.calls().size(), 1u);
}

TEST_F(Push, AsksAboutWhatWasSentWithoutAnAnswer) {
    const QString lost = queue(u"app_error"_s);
    server.breakLine();
    EXPECT_EQ(pushOnce().outcome, Outcome::offline);
    // The attempt that was counted tells the next run that this operation may have reached the
    // server, so it asks about it before sending it again.
    EXPECT_EQ(record(lost).attempts, 1);
    answerAll("accepted");
    EXPECT_EQ(pushOnce(), (SyncPushRunResult{Outcome::drained, 1}));
    // Call 0 is the lost push. Call 1 belongs to the first run too and found no answer left, or it
    // would have used up the one scripted for call 2.
    ASSERT_EQ(server.calls().size(), 3u) << "once whether there is anybody";
    EXPECT_EQ(server.calls()[2].url.path(), u"/v1/sync/resolve"_s);
    EXPECT_EQ(bodyOf(2), (Json{{"operation_ids", Json::array({lost})}}));
}

/// Answers like a server that ends with an error as soon as one of these is among the operations.
TEST_F(Push, ARecordThatMakesTheServerFailHoldsUpNothing) {
    const QString sale = newUuidV7();
    QStringList others;
    for (int i = 0; i < 20; ++i)
        others << queue(u"table.update"_s);
    queue(u"order.create"_s, {}, sale, sale);
    const QString payment = queue(u"payment.capture"_s, {}, sale);
    for (int i = 0; i < 20; ++i)
        others << queue(u"table.update"_s);
    bool fails = true;
    server.otherwise = [&](const HttpCall& call) {
        const Json body = *parseJson(call.body);
        Json results = Json::array();
        for (const Json& operation : body.value("operations", Json::array())) {
            // A single bad operation fails the whole request, so the push has to find out which of
            // the 42 it is by sending fewer together.
            if (fails && operation["operation_id"] == sale.toStdString()) return HttpAnswer{500, {}, {}};
            results.push_back(result(operation["operation_id"].get<QString>(), "accepted",
                                     {{"response", {{"order_id", "o1"}}}}));
        }
        return HttpAnswer{200, {}, jsonBytes({{"results", results}})};
    };
    ManualClock clock(Instant(24h * 20000));
    const auto push = [&] {
        this->push.start();
        while (this->push.status()->isRunning)
            clock.advance(0ms);
        return this->push.status()->last->outcome;
    };
    EXPECT_EQ(push(), Outcome::failed) << "it may be the server, which starts anew";
    // After one failed run nothing is held against the sale yet.
    EXPECT_EQ(record(sale).reasonCode, std::nullopt);
    clock.advance(31s);
    // Half a minute later the failure is pinned on the sale: all that isn't in its group has gone
    // through, and the run counts as drained.
    EXPECT_EQ(push(), Outcome::drained);
    for (const QString& other : others)
        EXPECT_EQ(stateOf(other), u"accepted"_s);
    EXPECT_EQ(record(sale).reasonCode, serverFailsAt);
    // Its first step hasn't got through, so the payment waits. It isn't blocked, as it would be
    // after a refusal.
    EXPECT_EQ(stateOf(payment), u"pending"_s);

    const size_t calls = server.calls().size();
    fails = false;
    push();
    // The server is well again, but the sale isn't due and there is nothing else to send, so no
    // request goes out.
    EXPECT_EQ(server.calls().size(), calls);
    clock.advance(11min);
    EXPECT_EQ(push(), Outcome::drained);
    // Eleven minutes later the sale is tried again by itself, and the payment follows in the same
    // run.
    EXPECT_EQ(stateOf(sale) + stateOf(payment), u"acceptedaccepted"_s);
}

TEST_F(Push, WhatTheServerFailedAtGoesAtOnceWhenAPersonWantsIt) {
    const QString table = queue(u"table.update"_s);
    server.otherwise = [&](const HttpCall&) {
        return HttpAnswer{200, {}, jsonBytes({{"results", Json::array({result(table, "accepted")})}})};
    };
    // Marks the record as one the server failed at, without playing through the failures that lead
    // there.
    setServerFailsAt(database, record(table).seq, true);
    // With an attempt made just now the record isn't due, which is what keeps the first push from
    // sending it.
    database.run("UPDATE outbox_records SET last_attempt_at = ?", now());
    pushOnce();
    EXPECT_EQ(stateOf(table), u"pending"_s) << "by itself it waits for its time";
    // Lifts the wait, though no time has been given to it.
    push.startWithFailed();
    pushOnce();
    EXPECT_EQ(stateOf(table), u"accepted"_s);
}

TEST_F(Push, OneThatGoesThroughTakesItsKindAlong) {
    ManualClock clock(Instant(24h * 20000));
    QStringList tables;
    for (int i = 0; i < 3; ++i)
        tables << queue(u"table.update"_s);
    server.otherwise = [](const HttpCall& call) {
        // Answers the first operation alone; one sent along with it would get no result.
        const Json id = parseJson(call.body)->at("operations")[0]["operation_id"];
        return HttpAnswer{
            200, {}, jsonBytes({{"results", {{{"operation_id", id}, {"status", "accepted"}}}}})};
    };
    const auto push = [&] {
        this->push.start();
        while (this->push.status()->isRunning)
            clock.advance(0ms);
    };
    for (const QString& table : tables) {
        setServerFailsAt(database, record(table).seq, true);
        database.run("UPDATE outbox_records SET last_attempt_at = ? WHERE operation_id = ?", now(), table);
        // The three attempts fall at 0, 20 and 40 seconds, and the loop ends at 60.
        clock.advance(20s);
    }
    // At 90 seconds the first attempt is 90 seconds old but the last just 50, and none of the
    // three may go: the youngest attempt counts for the whole kind.
    clock.advance(30s);
    push();
    EXPECT_TRUE(server.calls().empty()) << "the last was tried a moment ago";
    // Now 61 seconds have passed since the last attempt, and one run takes all three.
    clock.advance(11s);
    push();
    for (const QString& table : tables)
        EXPECT_EQ(stateOf(table), u"accepted"_s);
}

/// The server puts one off until somebody in the office has done something.
TEST_F(Push, WhatIsPutOffKeepsNoOtherWaiting) {
    QSet<QString> later;
    // Enough to fill a whole request, so the two queued next stand behind a full load of
    // operations that stay pending.
    for (int i = 0; i < 500; ++i)
        later << queue(u"table.update"_s);
    const QString failed = queue(u"drawer.close"_s), sale = queue(u"order.create"_s);
    setServerFailsAt(database, record(failed).seq, true);
    server.otherwise = [&](const HttpCall& call) {
        Json results = Json::array();
        const Json body = *parseJson(call.body);
        for (const Json& operation : body.value("operations", Json::array())) {
            const QString id = operation["operation_id"].get<QString>();
            results.push_back(later.contains(id) ? result(id, "deferred", {{"reason_code", "later"}})
                                                 : result(id, "accepted"));
        }
        return HttpAnswer{200, {}, jsonBytes({{"results", results}})};
    };
    // Two runs: what was put off in the first must not fill the second as well.
    pushOnce();
    pushOnce();
    EXPECT_EQ(stateOf(sale) + stateOf(failed), u"acceptedaccepted"_s);
    // Exactly those that were put off are left.
    EXPECT_EQ(countPendingOperations(database), 500);
}

/// The other tills would give the hour away.
TEST_F(Push, ABookingDoesntWaitForAMemberAtWhomTheServerFails) {
    const QString member = newUuidV7(), booking = newUuidV7();
    const QString created =
        queue(u"api.call"_s,
              {{"method", "POST"}, {"path", "/customers"}, {"body", {{"id", member.toStdString()}}}});
    // Names a customer whom the server doesn't have yet, since the operation that creates them is
    // the one it fails at.
    queue(u"appointment.book"_s, {{"customer_id", member}, {"customer_name", "Болд"}}, booking, booking);
    const QString sale = queue(u"order.create"_s, {{"customer_id", member}});
    setServerFailsAt(database, record(created).seq, true);
    database.run("UPDATE outbox_records SET last_attempt_at = ? WHERE operation_id = ?", now(), created);
    answerAll("accepted");
    pushOnce();
    // The sale waits for the member to be created; the booking goes without that.
    EXPECT_EQ(stateOf(booking) + stateOf(sale), u"acceptedpending"_s);
    // The booking is sent without the customer's id and keeps the name, so it doesn't refer to a
    // record the server can't find.
    EXPECT_EQ(bodyOf(0)["operations"][0]["payload"], (Json{{"customer_name", "Болд"}}));
}

/// A server that fails now and then may hit the same operation again, half a minute later.
TEST_F(Push, BadLuckTwiceHoldsNothingBack) {
    const QString unlucky = queue(u"drawer.close"_s), next = queue(u"app_error"_s);
    // Counts each request that carries the unlucky one, and those without it not at all.
    int failures = 0;
    server.otherwise = [&](const HttpCall& call) {
        const Json body = *parseJson(call.body);
        Json results = Json::array();
        for (const Json& operation : body.value("operations", Json::array())) {
            // Together, by itself, and by itself again.
            if (operation["operation_id"] == unlucky.toStdString() && ++failures <= 4)
                return HttpAnswer{500, {}, {}};
            results.push_back(result(operation["operation_id"].get<QString>(), "accepted"));
        }
        return HttpAnswer{200, {}, jsonBytes({{"results", results}})};
    };
    ManualClock clock(Instant(24h * 20000));
    // Two runs, 31 seconds apart, have to be enough for both operations.
    for (int run = 0; run < 2; ++run) {
        push.start();
        while (push.status()->isRunning)
            clock.advance(0ms);
        clock.advance(31s);
    }
    EXPECT_EQ(stateOf(next), u"accepted"_s);
    EXPECT_EQ(stateOf(unlucky), u"accepted"_s) << "after " << failures << " requests with it";
    // Four requests with it failed and the fifth went through. A higher number would mean it was
    // sent again after that.
    EXPECT_EQ(failures, 5);
}

TEST_F(Push, AClockThatIsSetWhileTheServerFailsHoldsNothingBack) {
    ManualClock clock(Instant(24h * 20000));
    const QString table = queue(u"table.update"_s);
    setServerFailsAt(database, record(table).seq, true);
    bool fails = true;
    server.otherwise = [&](const HttpCall& call) {
        // The question about earlier operations is answered, but with nothing known, so the record
        // has to be sent again.
        if (call.url.path() != u"/v1/sync/push"_s)
            return HttpAnswer{200, {}, jsonBytes({{"results", Json::array()}})};
        // Just the first push fails, and the clock jumps by 400 days while it is under way. The
        // time of that attempt and the time after it don't fit together, and the wait must not be
        // reckoned from the jump.
        if (std::exchange(fails, false)) {
            turnClock(24h * 400);
            return HttpAnswer{500, {}, {}};
        }
        return HttpAnswer{200, {}, jsonBytes({{"results", Json::array({result(table, "accepted")})}})};
    };
    for (int run = 0; run < 2; ++run) {
        push.start();
        while (push.status()->isRunning)
            clock.advance(0ms);
        clock.advance(11min);
    }
    EXPECT_EQ(stateOf(table), u"accepted"_s);
}

/// One after the other they go, as the parts of a sale do, and 3 of 100 requests fail.
TEST_F(Push, AServerThatFailsNowAndThenHoldsNothingBack) {
    ManualClock clock(Instant(24h * 20000));
    const QString sale = newUuidV7();
    // The order's id is given already, so the payments wait for each other and not for the start
    // of a sale.
    for (int i = 0; i < 150; ++i)
        queue(u"payment.capture"_s, {{"order_id", "o1"}}, sale);
    int requests = 0;
    server.otherwise = [&](const HttpCall& call) {
        static constexpr int statuses[]{500, 502, 503, 504};
        // Requests 7, 40, 73 and 106 fail, one in 33. Divided by 33 they give 0, 1, 2 and 3, so
        // each of the four statuses has its turn.
        if (++requests % 33 == 7) return HttpAnswer{statuses[requests / 33 % 4], {}, {}};
        const Json body = *parseJson(call.body);
        Json results = Json::array();
        for (const Json& operation : body.value("operations", Json::array()))
            results.push_back(result(operation["operation_id"].get<QString>(), "accepted"));
        return HttpAnswer{200, {}, jsonBytes({{"results", results}})};
    };
    for (int run = 0; run < 12; ++run) {
        push.start();
        while (push.status()->isRunning)
            clock.advance(0ms);
        // Checked after each run, because a reason set by mistake could be gone again by the end.
        EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM outbox_records WHERE reason_code IS NOT NULL"),
                  0);
        clock.advance(20s);
    }
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM outbox_records WHERE state = 'pending'"), 0);
    // Each payment needs a request of its own, and those that failed come on top.
    EXPECT_GT(requests, 150);
}

TEST_F(Push, AServerThatFailsAtEverythingSaysNothingAboutARecord) {
    queue(u"table.update"_s);
    queue(u"table.update"_s);
    server.otherwise = [](const HttpCall& call) {
        // Pushes fail one and all while other requests are answered. So the server is there, and
        // yet no single record can be told apart as the cause.
        const bool isPush = call.url.path() == u"/v1/sync/push"_s;
        return HttpAnswer{isPush ? 500 : 200, {}, jsonBytes({{"results", Json::array()}})};
    };
    EXPECT_EQ(pushOnce().outcome, Outcome::failed);
    // COUNT of a column leaves out the nulls, so 0 means that no record was given a reason.
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(reason_code) FROM outbox_records"), 0);
}

TEST_F(Push, SendsFiveHundredAtATime) {
    for (int i = 0; i < 501; ++i)
        queue(u"app_error"_s);
    answerAll("accepted");
    answerAll("accepted");
    // One run empties the outbox in two requests, of 500 and of 1.
    EXPECT_EQ(pushOnce().accepted, 501);
    EXPECT_EQ(typesIn(0).size(), 500);
    EXPECT_EQ(typesIn(1).size(), 1);
}

TEST_F(Push, EachFailureHasItsOutcomeAndWidensTheWait) {
    ManualClock clock(Instant(24h * 20000));
    const auto push = [&] {
        this->push.start();
        while (this->push.status()->isRunning)
            clock.advance(0ms);
        return this->push.status()->last->outcome;
    };
    const QString id = queue(u"app_error"_s);
    struct Case {
        std::function<void()> happen;
        Outcome outcome;
    };
    // An answer of 200 without results counts as a failure.
    const Case cases[]{
        {[&] { server.breakLine(); }, Outcome::offline},
        {[&] { server.refuse(401, {}); }, Outcome::refused},
        {[&] { server.refuse(500, {}); }, Outcome::failed},
        {[&] { server.answer(Json::object()); }, Outcome::failed},
        {[&] {
             answerAll("deferred", {{"reason_code", "later"}});
         },
         Outcome::deferred},
        {[&] {
             // An id that is a number belongs to no operation here. The operation is left without
             // a result and stays pending, as if it had been put off.
             server.answer({{"results", {{{"operation_id", 5}, {"status", "accepted"}}}}});
         },
         Outcome::deferred},
    };
    int failures = 0;
    for (const Case& c : cases) {
        // From the second case on, a request goes out before the one that the case is about, and
        // this broken line is for it.
        if (failures > 0) server.breakLine();
        c.happen();
        EXPECT_EQ(push(), c.outcome) << failures;
        // Each of the cases raises the count, those that were put off included.
        EXPECT_EQ(pushState().consecutiveFailures, ++failures);
        EXPECT_EQ(stateOf(id), u"pending"_s);
    }
    // Left from the fifth case; the sixth had no result for this operation and didn't clear it.
    EXPECT_EQ(record(id).reasonCode, u"later"_s);
    const size_t calls = server.calls().size();
    // Six failures make a wait of 160 seconds: 5 doubled five times. After 159 nothing may start,
    // a second later it may.
    clock.advance(159s);
    this->push.startUnlessBackingOff();
    EXPECT_EQ(server.calls().size(), calls);
    clock.advance(1s);
    answerAll("accepted");
    this->push.startUnlessBackingOff();
    while (this->push.status()->isRunning)
        clock.advance(0ms);
    EXPECT_EQ(server.calls().size(), calls + 1);
    EXPECT_EQ(pushState().consecutiveFailures, 6);
}

// With a clock that is years ahead no certificate holds: somebody sets it right.
TEST_F(Push, AClockThatIsSetBackLeavesNoSaleWaiting) {
    ManualClock clock(Instant(24h * 20000));
    const auto startedNow = [&] {
        // A start that is still held back makes no request, so the number of calls tells whether
        // one was made.
        const size_t calls = server.calls().size();
        push.startUnlessBackingOff();
        while (push.status()->isRunning)
            clock.advance(0ms);
        return server.calls().size() > calls;
    };
    const QString id = queue(u"app_error"_s);
    server.breakLine();
    ASSERT_TRUE(startedNow());
    // The time hasn't moved since the failure, so the wait of the first failure still holds.
    ASSERT_FALSE(startedNow());
    // The failure now lies a day in the future. A wait reckoned from it would keep the sale for a
    // day and more, so such a time must not hold the push back.
    clock.set(now() - 24h);
    answerAll("accepted");
    EXPECT_TRUE(startedNow());
    EXPECT_EQ(stateOf(id), u"accepted"_s);
}

/// Each part of a sale goes by itself.
TEST_F(Push, AnAnswerThatComesTooLateKeepsTheNextPartWaitingForNothing) {
    const QString sale = newUuidV7();
    for (int i = 0; i < 5; ++i)
        queue(u"payment.capture"_s, {{"order_id", "o1"}}, sale);
    // What the server has taken in, kept over all requests so that it can be told when asked.
    Json taken = Json::array();
    server.otherwise = [&](const HttpCall& call) {
        const Json body = *parseJson(call.body);
        for (const Json& operation : body.value("operations", Json::array()))
            taken.push_back(result(operation["operation_id"].get<QString>(), "accepted"));
        // The operations were taken before the timeout, so the till can learn of it just by
        // asking.
        if (body.contains("operations")) throw HttpFailure(u"timeout"_s, {});
        return HttpAnswer{200, {}, jsonBytes({{"results", taken}})};
    };
    // A single run has to settle all five parts, which means asking after each lost answer at once
    // and going on with the next part.
    pushOnce();
    EXPECT_EQ(countPendingOperations(database), 0);
}

/// As pages do that stand before a server while it is mended.
TEST_F(Push, ADayThatAPageAsksForIsntWaited) {
    ManualClock clock(Instant(24h * 20000));
    const QString id = queue(u"app_error"_s);
    // The header asks for 86400 seconds, which is 24 hours.
    for (int request = 0; request < 2; ++request)
        server.answer([](const HttpCall&) { return HttpAnswer{503, {{"Retry-After", "86400"}}, {}}; });
    answerAll("accepted");
    // The waits add up to starts at 0, 1 and 11 minutes. The operation is still pending after the
    // first two and has to be through after the third.
    for (const milliseconds wait : {0min, 1min, 10min}) {
        clock.advance(wait);
        push.startUnlessBackingOff();
        while (push.status()->isRunning)
            clock.advance(0ms);
        EXPECT_EQ(stateOf(id), wait == 10min ? u"accepted"_s : u"pending"_s);
    }
}

TEST_F(Push, ASlowLineCarriesLessAtATime) {
    for (int i = 0; i < 300; ++i)
        queue(u"app_error"_s);
    server.otherwise = [](const HttpCall& call) {
        const Json body = *parseJson(call.body);
        // Tells nothing about what was sent before, so a request that timed out has to be sent
        // again, with fewer operations.
        if (!body.contains("operations")) return HttpAnswer{200, {}, R"({"results":[]})"};
        // At most 50 get through together, so the 300 need six requests or more, besides those
        // that time out on the way down.
        if (body["operations"].size() > 50) throw HttpFailure(u"timeout"_s, {});
        Json results = Json::array();
        for (const Json& operation : body["operations"])
            results.push_back({{"operation_id", operation["operation_id"]}, {"status", "accepted"}});
        return HttpAnswer{200, {}, jsonBytes({{"results", results}})};
    };
    // The push has to keep the smaller size from one run to the next, or each would begin with
    // requests that are too large.
    for (int run = 0; run < 12; ++run)
        pushOnce();
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM outbox_records WHERE state = 'pending'"), 0);
}

/// A count of ten thousand products, and an upload that takes longer than a request may.
TEST_F(Push, WhatIsTooLargeForTheLineHoldsNoSaleBack) {
    ManualClock clock(Instant(24h * 20000));
    // Queued before the sale and without a group, so both would go in the same request at first.
    const QString large = queue(u"stock.count"_s);
    const QString sale = newUuidV7();
    queue(u"order.create"_s, {}, sale, sale);
    server.otherwise = [&](const HttpCall& call) {
        // Each request with the count in it times out, even when it goes alone. The question about
        // it carries its id and not its type, so that is answered.
        if (call.body.contains("stock.count")) throw HttpFailure(u"timeout"_s, {});
        Json results = Json::array();
        const Json body = *parseJson(call.body);
        for (const Json& operation : body.value("operations", Json::array()))
            results.push_back(result(operation["operation_id"].get<QString>(), "accepted"));
        return HttpAnswer{200, {}, jsonBytes({{"results", results}})};
    };
    for (int run = 0; run < 4; ++run) {
        push.start();
        while (push.status()->isRunning)
            clock.advance(0ms);
        clock.advance(20s);
    }
    EXPECT_EQ(stateOf(sale), u"accepted"_s);
    // It gets the same mark as a record at which the server answers with an error.
    EXPECT_EQ(record(large).reasonCode, serverFailsAt) << "and a person hears of it";
}

/// As it does when all tills come back to it at once.
TEST(RequestSize, AServerThatThinksForLongIsAskedLessOften) {
    ManualClock clock(Instant(24h * 20000));
    RequestSize size(500);
    // Brings the size from 500 down to its least by one timeout after another.
    while (*size > 1)
        size.failed(ApiFailure(ApiFailureKind::offline, {.code = u"timeout"_s}), *size);
    for (int request = 0; request < 40; ++request) {
        size.begin();
        // Each request takes six seconds between begin and went, however little it asks for. The
        // size must still grow from 1 to over 100 within 40 requests, as the time isn't spent on
        // the amount.
        clock.advance(6s);
        size.went();
    }
    EXPECT_GT(*size, 100);
}

TEST(PushBackoff, DoublesUpToFiveMinutes) {
    // The index is the number of failures: 5 seconds doubled each time, where the seventh would
    // give 320 and is held at 300.
    const int seconds[]{0, 5, 10, 20, 40, 80, 160, 300, 300};
    for (int failures = 0; failures < 9; ++failures)
        EXPECT_EQ(pushBackoffDelay(failures).count(), seconds[failures]);
    // Doubled 999 times, the figure would fit no integer type, so the limit has to hold before
    // that.
    EXPECT_EQ(pushBackoffDelay(1000).count(), 300);
}

TEST_F(Push, KeepsTheFiguresThatTheServerWorkedOut) {
    const auto level = [](const char* quantity, int version) {
        return Json{{"product_id", "p1"}, {"storage_id", "s1"}, {"quantity", quantity}, {"version", version}};
    };
    queue(u"stock.movement"_s);
    // Three levels in one answer: a bare number and a quantity that isn't one are passed over, and
    // 4.5 is kept. The broken ones must not cost the good one.
    answerAll("accepted", {{"response", {{"levels", {5, level("many", 9), level("4.5", 3)}}}}});
    pushOnce();
    queue(u"stock.count"_s);
    // Version 2 is older than the 3 that is kept, so this 7 must not replace the 4.5.
    answerAll("accepted", {{"response", {{"level", level("7", 2)}}}});
    pushOnce();
    const auto stock = database.all<StockLevelAnswerRow>();
    ASSERT_EQ(stock.size(), 1u);
    // Quantities are held in millionths, so 4.5 becomes 4,500,000.
    EXPECT_EQ(stock[0].quantityMicro, Millionths(4'500'000));

    queue(u"loan.charge"_s, {{"customer_id", "c1"}});
    answerAll("accepted", {{"response", {{"balance", {{"amount", 5000}}}}}});
    pushOnce();
    // Kept under the business and the customer; the customer comes from the payload of the
    // operation, as the answer holds just the amount.
    const auto balance = database.find<LoanBalanceAnswerRow>(u"tenant"_s, u"c1"_s);
    ASSERT_TRUE(balance);
    EXPECT_EQ(balance->balance, Tugriks(5000));
    EXPECT_EQ(balance->feedEntryCount, -1);
}

TEST_F(Push, NoEditHangsWhicheverWayItsOperationEnds) {
    struct Case {
        const char* status;
        const char* shown;
    };
    for (const Case& c : {Case{"accepted", "Манай"}, Case{"duplicate", "Манай"}, Case{"rejected", "Латте"}}) {
        // Each round starts from the same row, whatever the one before left in it.
        database.run("UPDATE mirror_products SET name = 'Латте', version = 1");
        // Two renames of the same product, so a refusal has to undo both to get back to the first
        // name.
        rename(u"p1"_s, u"Манай"_s);
        const QString second = rename(u"p1"_s, u"Манай"_s);
        answerAll(c.status);
        answerAll(c.status);
        const auto run = pushOnce();
        EXPECT_EQ(productName(), QString::fromUtf8(c.shown));
        EXPECT_EQ(waitingEdits(), 0) << c.status;
        // An accepted name is on the till already and changes nothing there. Taking it back after
        // a refusal does, and that is reported as one kind.
        EXPECT_EQ(run.changedKinds.size(), run.rejected > 0 ? 1u : 0u);
    }
}

TEST_F(Push, ANewBarcodeOutlivesAFeedThatIsAMomentBehind) {
    const MirrorBarcodeRow code{newUuidV7(), u"p1"_s, u"48700"_s, {}, true, now()};
    queueServerWrite(database, secrets, u"owner"_s,
                     {.method = u"POST"_s,
                      .path = u"/catalog/products/p1/barcodes"_s,
                      .body = Json{{"code", "48700"}},
                      .touched = {{u"barcode"_s, code.id}}},
                     [&] { database.put(code); });
    answerAll("accepted");
    pushOnce();
    // Neither page holds the barcode. The first may have been made before the server took it in,
    // so the row stays; when the second lacks it too, the row goes.
    for (const bool isKnown : {true, false}) {
        applySyncPullPage(database, parseSyncPullPage(feed::page({})));
        EXPECT_EQ(database.find<MirrorBarcodeRow>(code.id).has_value(), isKnown);
    }
}

TEST_F(Push, SecretsAreOpenOnlyOnTheirWay) {
    const ServerWrite write{
        .method = u"PUT"_s, .path = u"/staff/st1/pin"_s, .body = Json{{"pin", "4821"}, {"a", 1}}};
    const QString taken = queueServerWrite(database, secrets, u"st1"_s, write);
    // The PIN is kept out of the outbox from the start and put back into the request on its way,
    // as the body of call 0 shows.
    EXPECT_FALSE(record(taken).payload.contains(u"4821"_s));
    answerAll("accepted");
    pushOnce();
    EXPECT_EQ(bodyOf(0)["operations"][0]["payload"]["body"]["pin"], "4821");
    EXPECT_TRUE(record(taken).payload.endsWith(uR"("body":{"pin":"","a":1}})"_s));

    queueServerWrite(database, secrets, u"st1"_s,
                     {.method = u"POST"_s,
                      .path = u"/staff/employees"_s,
                      .body = Json{{"id", newUuidV7()}},
                      .group = u"g"_s});
    // The same write, now behind another in group g. When that one is refused this is blocked and
    // never sent, and its PIN has to go all the same.
    ServerWrite behind = write;
    behind.group = u"g"_s;
    const QString blocked = queueServerWrite(database, secrets, u"st1"_s, behind);
    answerAll("rejected");
    pushOnce();
    EXPECT_EQ(stateOf(blocked), u"blocked"_s);
    EXPECT_TRUE(record(blocked).payload.contains(uR"("pin":"")"_s));
}

TEST_F(Push, APinThatAnotherChangeOutranIsSentAgainOverIt) {
    const Json person = feed::with(feed::sample(u"staff"_s), {{"version", 4}});
    const QString id = QString::fromStdString(person["id"].get<std::string>());
    // Brings the person in at the given version, as a change made elsewhere would.
    const auto pull = [&](int version) {
        server.answer(feed::page({feed::insert(u"staff"_s, feed::with(person, {{"version", version}}))}));
        pullOnce();
    };
    pull(4);
    const QString pin = queueServerWrite(database, secrets, u"st1"_s,
                                         {.method = u"PUT"_s,
                                          .path = u"/staff/employees/%1/pin"_s.arg(id),
                                          .body = Json{{"pin", "4821"}},
                                          .ifMatch = u"\"4\""_s,
                                          .touched = {{u"staff"_s, id}}});
    // The write was made against version 4. The conflict leaves it pending until a newer record
    // has come.
    answerAll("rejected", {{"reason_code", "staff.version_conflict"}});
    pushOnce();
    EXPECT_EQ(stateOf(pin), u"pending"_s);
    // Counted before the pull, which makes the next call; so the push that follows is calls + 1.
    const size_t calls = server.calls().size();
    pull(5);
    // Times are kept in whole seconds.
    database.run("UPDATE outbox_records SET last_attempt_at = last_attempt_at - 10");
    answerAll("accepted");
    pushOnce();
    EXPECT_EQ(stateOf(pin), u"accepted"_s);
    const Json sent = bodyOf(calls + 1)["operations"][0];
    EXPECT_EQ(sent["payload"]["if_match"], "\"5\"");
    // The PIN must outlast the conflict, because the write is sent a second time.
    EXPECT_EQ(sent["payload"]["body"]["pin"], "4821");
    // It goes out under a new id, as the server has already refused the first. The till still
    // finds the record by its old id.
    EXPECT_NE(sent["operation_id"], pin.toStdString());
}

TEST_F(Push, StrandedOperationsGoWithTheirEdits) {
    const QString stranded = rename(u"p1"_s, u"Манай"_s), sent = queue(u"app_error"_s);
    // Settled by hand, so of the two records of the former business just the rename is still
    // pending.
    database.run("UPDATE outbox_records SET state = 'accepted' WHERE operation_id = ?", sent);
    join(u"other"_s);
    const QString own = queue(u"app_error"_s);
    // The rename alone: a settled record isn't stranded, nor is one queued for the present
    // business.
    EXPECT_EQ(countStrandedOperations(database), 1);
    server.breakLine();
    pushOnce();
    // The stranded rename must not go to a business it wasn't made for.
    EXPECT_EQ(bodyOf(0)["operations"].size(), 1u);
    EXPECT_EQ(bodyOf(0)["operations"][0]["operation_id"], own.toStdString());

    EXPECT_EQ(deleteStrandedOutboxRecords(database), 1);
    EXPECT_EQ(countStrandedOperations(database), 0);
    // The settled record and the one queued after the change of business remain.
    EXPECT_EQ(database.all<OutboxRecordRow>().size(), 2u);
    // The waiting edit goes with its operation, as no answer would ever come to clear it.
    EXPECT_EQ(waitingEdits(), 0);
    EXPECT_TRUE(readSyncPullState(database).resyncing);
}

}  // namespace
}  // namespace zeq
