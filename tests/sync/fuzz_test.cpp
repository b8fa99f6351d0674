/*
 * Feeds spoiled answers to a till's pull and push and checks that its database stays whole. A
 * right answer is built first; badAnswer then throws, or gives a random status with a body in
 * which spoiled may have changed a value, a byte or the length. The draws come from the fixture's
 * one generator, so a draw added anywhere shifts the cases that follow it.
 */
#include <gtest/gtest.h>
#include <sqlite3.h>

#include <QRandomGenerator>

#include "app/sync/mirror_apply.h"
#include "tests/sync/scripted_till.h"

namespace zeq {
namespace {

/// Answers as a bad line, a broken server or a bad person would send them. The seed is fixed: each run is the
/// same.
struct Fuzz : testing::Test, ScriptedTill {
    QRandomGenerator random{4711};

    Fuzz() {
        // Refused records are told of; here that is the point.
        setFailureReporter([](std::exception_ptr, const QString&) {});
    }
    // The reporter is set outside the fixture and would otherwise stay silenced after the test.
    ~Fuzz() override { setFailureReporter(nullptr); }

    /// Any value of the answer, however deep.
    Json& somewhereIn(Json& value) {
        // Stops at a plain value, at an empty container, which has no child to draw, or by chance
        // one time in six, so that whole branches get replaced too. The reference leads into the
        // caller's JSON.
        if (!value.is_structured() || value.empty() || random.bounded(6) == 0) return value;
        const int at = random.bounded(int(value.size()));
        // std::next goes step by step, because iterators over a JSON object don't allow an offset.
        return somewhereIn(std::next(value.begin(), at).value());
    }

    QByteArray spoiled(Json answer) {
        static const std::vector<Json> others{nullptr,
                                              true,
                                              -1,
                                              1.5,
                                              1e300,
                                              UINT64_MAX,
                                              "",
                                              "x",
                                              "9e9",
                                              {{}},
                                              {1},
                                              Json::object(),
                                              std::string(70'000, 'x')};
        // Half of the answers get one wrong value, and the switch below damages the text of half
        // of them, so about a quarter leave here as they came.
        if (random.bounded(2)) somewhereIn(answer) = others[size_t(random.bounded(int(others.size())))];
        QByteArray text = jsonBytes(answer);
        switch (random.bounded(4)) {
            case 0:
                // The length drawn is below the full size, so at least one byte is missing.
                return text.left(random.bounded(int(text.size())));
            case 1:
                text[random.bounded(int(text.size()))] = char(random.bounded(256));
        }
        return text;
    }

    /// Or no answer at all.
    HttpAnswer badAnswer(const Json& right) {
        const char* failures[]{"timeout", "oversized", "socket", "tls"};
        // One in twenty throws, and of the rest four in ten carry 200. With a quarter unspoiled,
        // about 95 in a thousand answers are right in both status and body.
        if (random.bounded(20) == 0) throw HttpFailure(QString::fromUtf8(failures[random.bounded(4)]), {});
        const int statuses[]{200, 200, 200, 200, 204, 302, 400, 401, 409, 500};
        return {statuses[random.bounded(10)], {}, spoiled(right)};
    }

    /// Everything that a pull may change.
    QByteArrayList contents() {
        QByteArrayList values;
        for (const Table* table : allTables()) {
            if (!table->name().startsWith("mirror_") && table->name() != "sync_pull_states") continue;
            Rows rows = database.query(table->selectStatement());
            while (rows.next()) {
                // The text is copied into the list, since SQLite's pointer doesn't outlast the
                // next step. A NULL becomes an empty entry, so the positions stay aligned.
                for (int at = 0; at < int(table->columns().size()); ++at)
                    values << reinterpret_cast<const char*>(sqlite3_column_text(rows.handle(), at));
            }
        }
        return values;
    }
};

TEST_F(Fuzz, ABadPageEndsInAFailureAndChangesNothing) {
    std::vector<Json> changes;
    for (const EntityFormat& format : entityFormats())
        changes.push_back(
            feed::insert(QString::fromUtf8(format.kind), feed::sample(QString::fromUtf8(format.kind))));
    int failures = 0;
    for (int round = 0; round < 1'000; ++round) {
        std::shuffle(changes.begin(), changes.end(), random);
        const QByteArrayList before = contents();
        // One page a run: whoever asks for more finds the line dead.
        server.answer(
            [&](const HttpCall&) { return badAnswer(feed::page(changes, QString::number(round))); });
        const SyncPullResult result = pullOnce();
        // Some spoiled pages may still be stored: one whose has_more became true is applied before
        // the request for the next page fails. Such rounds are rightly allowed to change the
        // tables and aren't compared.
        if (result.outcome == SyncPullOutcome::caughtUp || !result.changedKinds.empty()) continue;
        ++failures;
        ASSERT_EQ(contents(), before) << round;
    }
    // Guards against a loop that skips its own check. About 620 in a thousand answers throw or
    // carry a status other than 200, so the bound leaves ample room.
    EXPECT_GT(failures, 250);
    // After all the bad pages the same till must still take a whole one.
    server.answer(feed::page(changes));
    EXPECT_EQ(pullOnce().outcome, SyncPullOutcome::caughtUp);
}

TEST_F(Fuzz, ABadWordOnOperationsLosesNone) {
    for (int round = 0; round < 600; ++round) {
        // Three rounds share a group: 0, 1 and 2 queue an order, a stock movement and a loan
        // charge under "0".
        const QString group = QString::number(round / 3);
        const QString type = round % 3 == 0   ? u"order.create"_s
                             : round % 3 == 1 ? u"stock.movement"_s
                                              : u"loan.charge"_s;
        queue(type, {{"customer_id", "c1"}}, group, round % 3 == 0 ? std::optional(group) : std::nullopt);
        // A request carries either whole operations or bare ids, and both get a random verdict for
        // each entry before the answer is spoiled.
        server.otherwise = [&](const HttpCall& call) {
            const Json body = *parseJson(call.body);
            Json results = Json::array();
            const char* statuses[]{"accepted", "duplicate", "rejected", "deferred"};
            for (const Json& operation :
                 body.contains("operations") ? body["operations"] : body["operation_ids"]) {
                results.push_back(
                    {{"operation_id", operation.is_object() ? operation["operation_id"] : operation},
                     {"status", statuses[random.bounded(4)]},
                     {"response", {{"order_id", "o1"}, {"levels", {{{"product_id", "p"}}}}}}});
            }
            return badAnswer({{"results", results}});
        };
        pushOnce();
        // Even an answer that can't be used has to end the run.
        EXPECT_FALSE(push.status()->isRunning);
    }
    EXPECT_EQ(database.all<OutboxRecordRow>().size(), 600u);
    // The server's word deferred is no state in the outbox: such an operation must be stored as
    // one of these five.
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM outbox_records WHERE state NOT IN "
                                     "('pending', 'accepted', 'duplicate', 'rejected', 'blocked')"),
              0);
}

}  // namespace
}  // namespace zeq
