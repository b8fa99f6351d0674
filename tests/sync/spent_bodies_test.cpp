/*
 * Fills an outbox with one record for each case and checks which of them emptySpentBodies strips.
 * The records differ in state, type, age and registration. Nothing is emptied before the pull
 * state holds a time of catching up; after that two old, settled records lose their payload, and
 * one of these its response too.
 */
#include "app/sync/spent_bodies.h"

#include <gmock/gmock.h>

#include "app/core/literals.h"
#include "app/database/rows/sync.h"

namespace zeq {
namespace {

TEST(SpentBodies, AreEmptiedWhenNobodyReadsThemAnyMore) {
    Database database(u":memory:"_s);
    const auto daysAgo = [](int days) { return now() - std::chrono::days(days); };
    const auto put = [&](const QString& name, const QString& type, const QString& state, int days) {
        database.insert(
            OutboxRecordRow{.seq = database.value<qint64>("SELECT COUNT(*) + 1 FROM outbox_records").value(),
                            .operationId = name,
                            .operationType = type,
                            .occurredAt = daysAgo(days),
                            .payload = uR"({"amount":1})"_s,
                            .state = state,
                            .resolvedAt = state == u"pending" ? std::nullopt : std::optional(daysAgo(days)),
                            .response = u"{\"order_id\":1}"_s});
    };
    put(u"left in another business"_s, u"order.create"_s, u"pending"_s, 40);
    // Run while the first record is the only one, so the later ones keep the registration they
    // were inserted with.
    database.run("UPDATE outbox_records SET registration = 'another'");
    put(u"old sale"_s, u"order.create"_s, u"accepted"_s, 30);
    put(u"read by its return"_s, u"payment.capture"_s, u"accepted"_s, 30);
    put(u"refused"_s, u"order.create"_s, u"rejected"_s, 30);
    put(u"old stock"_s, u"stock.movement"_s, u"duplicate"_s, 30);
    put(u"yesterday's"_s, u"order.create"_s, u"accepted"_s, 1);
    put(u"waiting"_s, u"order.create"_s, u"pending"_s, 0);
    const auto emptied = [&] {
        QStringList names;
        for (const auto& row : database.all<OutboxRecordRow>("WHERE payload = '{}' ORDER BY seq"))
            names << row.operationId;
        return names;
    };
    emptySpentBodies(database);
    EXPECT_EQ(emptied(), QStringList()) << "what the till has taken in since may not hold it yet";

    // Catching up now comes after each of the settled records was resolved, the youngest a day
    // ago.
    database.put(SyncPullStateRow{.caughtUpAt = now()});
    const auto before = database.first<OutboxRecordRow>("WHERE operation_id = 'old sale'");
    emptySpentBodies(database);
    // A second run over records that are already empty must change nothing more.
    emptySpentBodies(database);
    EXPECT_EQ(emptied(), (QStringList{u"old sale"_s, u"old stock"_s}));
    EXPECT_EQ(database.value<QString>("SELECT operation_id FROM outbox_records WHERE response IS NULL"),
              u"old stock"_s)
        << "its levels stand in a table of their own";
    auto after = database.first<OutboxRecordRow>("WHERE operation_id = 'old sale'");
    // The payload is the one field that may differ, so it is put back before the whole rows are
    // compared.
    after->payload = before->payload;
    EXPECT_EQ(after, before) << "all else stays";
}

}  // namespace
}  // namespace zeq
