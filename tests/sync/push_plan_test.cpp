/*
 * Fills an outbox with named operations and checks which of them PushPlan puts into one batch and
 * which must wait. A plan is built over the queue, what it chose gets a new state, and this
 * repeats until a plan chooses nothing. Since an accepted batch frees what waited for it, the
 * sequence of batches spells out the dependencies. To hold up part of the queue, tests set states
 * and reasons by SQL between two plans.
 */
#include "app/sync/push_plan.h"

#include <gtest/gtest.h>

#include "app/database/outbox.h"
#include "tests/sync/scripted_till.h"

namespace zeq {
namespace {

// The name exists only for the expected strings and isn't written to the outbox. An empty group
// means that the operation belongs to none.
struct Queued {
    const char* name;
    const char* type;
    QByteArray group;
    Json payload = Json::object();
};

Json create(const char* path, const char* id, const Json& more = Json::object()) {
    return {{"method", "POST"}, {"path", path}, {"body", feed::with({{"id", id}}, more)}};
}

Json call(const char* method, const char* path, const Json& body = Json::object()) {
    return {{"method", method}, {"path", path}, {"body", body}};
}

/// A queue of which the server takes each batch: "a b | c" are two.
struct Plan : testing::Test, ScriptedTill {
    QHash<qint64, QString> names;

    void queueAll(const std::vector<Queued>& operations) {
        for (const Queued& entry : operations) {
            std::optional<QString> group;
            if (!entry.group.isEmpty()) group = QString::fromUtf8(entry.group);
            const QString id = queue(QString::fromUtf8(entry.type), entry.payload, group);
            names.insert(record(id).seq, QString::fromUtf8(entry.name));
        }
    }
    /// The names of what goes next. Afterwards it is in `state`.
    QString next(const QString& state = u"accepted"_s) {
        QStringList batch;
        PushPlan plan(database, u"tenant"_s, 500);
        while (plan.placeSome()) {
        }
        for (const qint64 seq : plan.chosen()) {
            batch << names[seq];
            // Without a new state the next plan would choose the same operations again. A test
            // passes "pending" to look at a batch while its fate is still open.
            database.run("UPDATE outbox_records SET state = ? WHERE seq = ?", state, seq);
        }
        return batch.join(u' ');
    }
    QString batches() {
        QStringList all;
        // The last batch is empty and is cut off. Operations that are held back are thus missing
        // from the text and don't keep the loop going.
        while (all.isEmpty() || !all.last().isEmpty())
            all << next();
        return all.mid(0, all.size() - 1).join(u" | "_s);
    }
};

TEST_F(Plan, NothingOvertakesWhatItDependsOn) {
    struct Case {
        const char* what;
        std::vector<Queued> queue;
        const char* batches;
    };
    const Json sold{{"lines", {{{"product_id", "milk"}}}}};
    // Two operations share a batch when their order within it is enough: save2 and delete go
    // together because the deletion only has to come after. In the first case create1 waits for
    // the milk, and pay1 follows it in the same group, which makes three batches. The price change
    // in the last case names no tag, so it waits for both deletions.
    const Case cases[]{
        {"a sale waits for the product that it sells, other sales don't",
         {{"milk", "api.call", "product:milk", create("/catalog/products", "milk")},
          {"create1", "order.create", "1", sold},
          {"pay1", "payment.capture", "1"},
          {"create2", "order.create", "2"},
          {"number", "order_number.open", "n"}},
         "milk create2 number | create1 | pay1"},
        {"a tag is deleted after the last save of a product that bears it",
         {{"save1", "api.call", "product:p", call("PUT", "/catalog/products/p")},
          {"save2", "api.call", "product:p", call("PUT", "/catalog/products/p")},
          {"delete", "api.call", "tag:t", call("DELETE", "/catalog/tags/t")}},
         "save1 | save2 delete"},
        {"new guests sit down after the old ones have left",
         {{"claim 2", "table.claim", "move"},
          {"release 1", "table.release", "move"},
          {"claim 1", "table.claim", ""}},
         "claim 2 | release 1 claim 1"},
        {"a count replaces the stock that a sale left",
         {{"create", "order.create", "1"}, {"goods", "stock.movement", "1"}, {"count", "stock.count", ""}},
         "create | goods count"},
        {"new products go together, each code after its product",
         {{"milk", "api.call", "product:milk", create("/catalog/products", "milk")},
          {"code1", "api.call", "barcode:1", call("POST", "/catalog/products/milk/barcodes")},
          {"tea", "api.call", "product:tea", create("/catalog/products", "tea")},
          {"code2", "api.call", "barcode:2", call("POST", "/catalog/products/tea/barcodes")}},
         "milk tea | code1 code2"},
        {"a product waits for its category, and the category's name for the product",
         {{"drinks", "api.call", "product_category:drinks", create("/catalog/categories", "drinks")},
          {"milk", "api.call", "product:milk",
           create("/catalog/products", "milk", {{"category_id", "drinks"}})},
          {"tag", "api.call", "tag:t", call("DELETE", "/catalog/tags/t")}},
         "drinks | milk tag"},
        {"a product that may have borne a tag is changed after the tag's deletion",
         {{"tag", "api.call", "tag:t", call("DELETE", "/catalog/tags/t")},
          {"other tag", "api.call", "tag:o", call("DELETE", "/catalog/tags/o")},
          {"create", "order.create", "1"},
          {"price", "api.call", "product:milk", call("PUT", "/catalog/products/milk")}},
         "tag other tag create | price"},
    };
    for (const Case& c : cases) {
        // The cases share one outbox. That works because each expected text names the whole queue,
        // so nothing is left pending for the next case.
        queueAll(c.queue);
        EXPECT_EQ(batches(), QString::fromUtf8(c.batches)) << c.what;
    }
}

TEST_F(Plan, WhatTheServerPutOffHoldsUpOnlyWhatNamesIt) {
    const Json sold{{"lines", {{{"product_id", "milk"}}}}};
    queueAll({{"milk", "api.call", "product:milk", create("/catalog/products", "milk")},
              {"price", "api.call", "product:milk", call("PUT", "/catalog/products/milk")},
              {"create1", "order.create", "1", sold},
              {"create2", "order.create", "2"},
              {"tag", "api.call", "tag:t", call("DELETE", "/catalog/tags/t")}});
    // Seq 1 is the milk, the first record of a new database. Though put off, it is itself chosen
    // again, but the price in its group and the sale that names it stay behind. The tag goes,
    // although a deletion otherwise waits for earlier changes of products.
    database.run("UPDATE outbox_records SET reason_code = 'later' WHERE seq = 1");
    EXPECT_EQ(next(u"pending"_s), u"milk create2 tag"_s);
    database.run("UPDATE outbox_records SET state = 'accepted' WHERE seq <> 2 AND seq <> 3");
    EXPECT_EQ(batches(), u"price create1"_s);
}

/// Each change of a product waits until this till has read the newest one.
TEST_F(Plan, NothingIsDeletedBeforeWhatNamesItHasArrived) {
    // The cancellation shares no group with the booking and is tied to it by the id 11:30 in its
    // payload. Likewise the deletion of the tag "new" is tied to the price by tag_ids.
    queueAll(
        {{"price", "api.call", "product:milk", call("PUT", "/catalog/products/milk", {{"tag_ids", {"new"}}})},
         {"delete", "api.call", "tag:new", call("DELETE", "/catalog/tags/new")},
         {"delete other", "api.call", "tag:old", call("DELETE", "/catalog/tags/old")},
         {"book", "appointment.book", "11:30", {{"id", "11:30"}}},
         {"cancel", "appointment.state", "12:00", {{"id", "11:30"}, {"state", "cancelled"}}},
         {"come", "appointment.state", "10:00", {{"id", "10:00"}, {"state", "arrived"}}}});
    // Records 1 and 4 are the price and the booking. They aren't chosen now and hold back 2 and 5,
    // which name the same tag and visit; 3 and 6 are free.
    database.run("UPDATE outbox_records SET reason_code = ?, last_attempt_at = ? WHERE seq IN (1, 4)",
                 awaitsPull, now());
    EXPECT_EQ(batches(), u"delete other come"_s);
    database.run("UPDATE outbox_records SET reason_code = NULL, last_attempt_at = NULL");
    EXPECT_EQ(batches(), u"price delete book cancel"_s);
}

/// The other desks have to see that the guest has come, or that the hour is free.
TEST_F(Plan, AVisitGoesOnWhileTheServerFailsAtWhatWasPaidAhead) {
    // The deposit is older and names the same visit, and still "come" goes ahead. The deposit
    // itself is missing from the result.
    queueAll({{"deposit", "order.create", "1", {{"appointment_id", "11:30"}}},
              {"come", "appointment.state", "11:30", {{"id", "11:30"}, {"state", "arrived"}}}});
    database.run("UPDATE outbox_records SET reason_code = ?, last_attempt_at = ? WHERE seq = 1",
                 serverFailsAt, now());
    EXPECT_EQ(batches(), u"come"_s);
}

TEST_F(Plan, ADeletionAtWhichTheServerFailsHoldsUpNoPrice) {
    // A price change otherwise waits for an earlier deletion of a tag, as the last case of
    // NothingOvertakesWhatItDependsOn shows; a failing deletion loses that hold.
    queueAll({{"tag", "api.call", "tag:t", call("DELETE", "/catalog/tags/t")},
              {"price", "api.call", "product:milk", call("PUT", "/catalog/products/milk")}});
    database.run("UPDATE outbox_records SET reason_code = ?, last_attempt_at = ? WHERE seq = 1",
                 serverFailsAt, now());
    EXPECT_EQ(batches(), u"price"_s);
}

TEST_F(Plan, WhatBuildsOnASaleThatWasPutOffWaitsForIt) {
    // Each waits for a different reason: goods and charge through their group, repay and write off
    // through the customer of the waiting charge, and the end of the count through the goods that
    // haven't moved. Only the repayment of another customer is free.
    queueAll({{"create", "order.create", "1"},
              {"goods", "stock.movement", "1"},
              {"charge", "loan.charge", "1", {{"customer_id", "bat"}}},
              {"repay", "loan.repayment", "", {{"customer_id", "bat"}}},
              {"write off", "api.call", "customer:bat", call("POST", "/customers/bat/loan/write-off")},
              {"end of count", "api.call", "count:c", call("POST", "/counts/c/finish")},
              {"other", "loan.repayment", "", {{"customer_id", "dorj"}}}});
    database.run("UPDATE outbox_records SET reason_code = 'later' WHERE seq = 1");
    EXPECT_EQ(next(u"pending"_s), u"create other"_s);
    database.run(
        "UPDATE outbox_records SET state = 'accepted' WHERE seq = (SELECT MAX(seq) FROM outbox_records)");
    EXPECT_EQ(batches(), u"create | goods | charge repay write off end of count"_s);
}

/// A repayment was taken back, and the member pays that once more.
TEST_F(Plan, ARepaymentWaitsForTheReversalThatItPays) {
    // The customer of the reversal stands in its group and not in its path, while the repayment
    // names him only in its payload. The plan has to match the two.
    queueAll({{"reverse", "api.call", "customer:bat", call("POST", "/customers/loan/entries/7/reverse")},
              {"repay", "loan.repayment", "", {{"customer_id", "bat"}}},
              {"other", "loan.repayment", "", {{"customer_id", "dorj"}}}});
    database.run("UPDATE outbox_records SET reason_code = 'later' WHERE seq = 1");
    EXPECT_EQ(next(u"pending"_s), u"reverse other"_s);
}

TEST_F(Plan, ASaleWaitsWhileItsProductStandsRefused) {
    queueAll({{"milk", "api.call", "product:milk", create("/catalog/products", "milk")}});
    EXPECT_EQ(next(u"rejected"_s), u"milk"_s);
    queueAll({{"create1", "order.create", "1", {{"lines", {{{"product_id", "milk"}}}}}},
              {"create2", "order.create", "2"},
              {"tag", "api.call", "tag:t", call("DELETE", "/catalog/tags/t")}});
    // The sale create1 is still pending here and merely left out. Once the milk counts as accepted
    // it goes with no other change.
    EXPECT_EQ(batches(), u"create2 tag"_s);
    database.run("UPDATE outbox_records SET state = 'accepted' WHERE seq = 1");
    EXPECT_EQ(batches(), u"create1"_s);
}

TEST_F(Plan, ARefusedTagKeepsNobodyFromChangingThePrice) {
    queueAll({{"new tag", "api.call", "tag:new", create("/catalog/tags", "new")}});
    EXPECT_EQ(next(u"rejected"_s), u"new tag"_s);
    Json tagged = call("PUT", "/catalog/products/milk");
    tagged["body"] = {{"tag_ids", {"new"}}};
    queueAll({{"tagged", "api.call", "product:milk", tagged},
              {"price", "api.call", "product:milk", call("PUT", "/catalog/products/milk")}});
    // Both changes are in one group, where the later one would normally wait. The tagged one names
    // the refused tag and stays, and the price passes it.
    EXPECT_EQ(batches(), u"price"_s);
}

/// Operations by the hundred: what a day off line leaves behind mustn't need a request for each.
TEST_F(Plan, AHundredSalesTakeAFewRequests) {
    const std::vector<Queued> shop{{"", "order.create", "sale"},
                                   {"", "stock.movement", "sale"},
                                   {"", "payment.capture", "sale"},
                                   {"", "order.complete", "sale"},
                                   {"", "fiscal.record_filing", "sale"}};
    std::vector<Queued> counter = shop, table = shop;
    counter.insert(counter.end(), {{"", "order_number.open", "number"}, {"", "kitchen.ticket", "ticket"}});
    table.insert(table.begin(), {{"", "table.claim", ""}, {"", "table.order_put", ""}});
    table.push_back({"", "table.release", ""});
    struct Case {
        std::vector<Queued> sale;
        int requests;
    };
    // A sale's five steps follow one another in its group, so they need five requests, but a
    // hundred sales can take each step together. The number and the ticket have groups of their
    // own and add none; claiming, ordering at and releasing the table may add two.
    for (const Case& c : {Case{shop, 5}, Case{counter, 5}, Case{table, 7}}) {
        for (int sale = 0; sale < 100; ++sale) {
            // A copy, so that the suffix is added to the bare word each time: sale0, sale1, up to
            // sale99. Operations without a group stay without one.
            std::vector<Queued> operations = c.sale;
            for (Queued& entry : operations)
                if (!entry.group.isEmpty()) entry.group += QByteArray::number(sale);
            queueAll(operations);
        }
        int requests = 0;
        // All names are empty here, so a batch of 100 reads as 99 spaces, which still differs from
        // the empty text at the end.
        while (!next().isEmpty())
            ++requests;
        EXPECT_LE(requests, c.requests);
    }
}

}  // namespace
}  // namespace zeq
