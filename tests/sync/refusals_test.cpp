/*
 * Marks operations in the outbox as refused or failing and checks what the list of refusals makes
 * of them. readRefusals turns records into entries with a subject for people, folding alike ones
 * together, while countRefusals counts what stands behind the entries. From there an operation
 * goes one of two ways: sendAgain returns it to the queue with what hung on it, and putAside gives
 * it up. Mirror and local rows have to be stored before the list is read, since many subjects take
 * their names from them.
 */
#include "app/sync/refusals.h"

#include <gtest/gtest.h>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/dining_tables.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/members.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/stock.h"
#include "app/sync/mirror_apply.h"
#include "app/sync/operation_texts.h"
#include "app/sync/push_batch.h"
#include "app/sync/push_plan.h"
#include "tests/sync/scripted_till.h"

namespace zeq {
namespace {

struct Refusals : testing::Test, ScriptedTill {
    // Writes the verdict straight into the outbox, without a server. The reason is the same for
    // all, so alike operations can become one entry. Tests pass "blocked" for what fell with a
    // refused operation.
    void refuse(const QString& operationId, const QString& state = u"rejected"_s) {
        database.run("UPDATE outbox_records SET state = ?, reason_code = 'no' WHERE operation_id = ?", state,
                     operationId);
    }
    QString queueCall(const char* method, const QString& path, const Json& body,
                      std::optional<QString> group = {}) {
        return queue(u"api.call"_s,
                     {{"staff_id", "cashier"}, {"method", method}, {"path", path}, {"body", body}}, group);
    }
    // Counts what would go now and changes no state, so it can be asked between two steps.
    size_t next() {
        PushPlan plan(database, u"tenant"_s, 500);
        while (plan.placeSome()) {
        }
        return plan.chosen().size();
    }
};

TEST_F(Refusals, AreNamed) {
    const QString table = newUuidV7(), sale = newUuidV7();
    database.run(
        "INSERT INTO mirror_dining_tables (id, branch_id, name, zone, seats, position, active, "
        "version, server_updated_at, generation) VALUES (?, 'b', 'Цонх 1', '', 2, 1, 1, 1, 1, 1)",
        table);
    database.put(LocalSaleRow{.id = sale, .number = u"0012"_s, .dueAmount = Tugriks(45'000)});
    // No such product is in the mirror: the name comes from the body of the call.
    refuse(queueCall("POST", u"/catalog/products"_s, {{"id", newUuidV7()}, {"name", "Сүү"}}));
    refuse(queueCall("PUT", u"/tables/%1"_s.arg(table), {{"seats", 4}}));
    refuse(queue(u"reservation.book"_s, {{"table_id", table}}));
    // Another till was faster with a table: there is nothing to put right.
    refuse(queue(u"table.claim"_s, {{"table_id", table}}));
    refuse(queue(u"order.create"_s, {}, sale, sale));
    const QString member = newUuidV7();
    database.put(LocalMemberRow{.id = member, .record = u"{\"name\":\"Бат\"}"_s});
    refuse(queue(u"loan.charge"_s, {{"customer_id", member}, {"amount", moneyJson(Tugriks(9'000))}}, sale));
    database.put(LocalSaleReturnRow{.id = u"r"_s, .number = u"RT-0003"_s, .amount = Tugriks(5'000)});
    // No sale is stored for the order in the path; the group leads to the stored return "r".
    refuse(queueCall("POST", u"/orders/%1/returns"_s.arg(newUuidV7()), {}, u"return:r"_s));
    const QString transfer = newUuidV7(), supplier = newUuidV7();
    database.put(MirrorTransferRow{.id = transfer, .reference = u"TR-7"_s});
    refuse(queueCall("POST", u"/inventory/transfers/%1/receive"_s.arg(transfer), {{"complete", true}}));
    // This transfer isn't in the mirror, so its reference is taken from the body. The receipt
    // below has a reference too, but its supplier's name goes first.
    refuse(queueCall("POST", u"/inventory/transfers"_s, {{"id", newUuidV7()}, {"reference", "TR-8"}}));
    database.put(MirrorSupplierRow{.id = supplier, .name = u"Сүү ХХК"_s});
    refuse(queueCall("POST", u"/inventory/goods-receipts"_s,
                     {{"id", newUuidV7()}, {"reference", "GR-1"}, {"supplier_id", supplier}}));
    const QString delivery = newUuidV7();
    database.put(MirrorGoodsReceiptRow{.id = delivery, .reference = u"GR-2"_s});
    refuse(queueCall("POST", u"/inventory/goods-receipts/%1/post"_s.arg(delivery), Json::object()));
    // Corrections of stock are no sales, though both move goods.
    for (const char* delta : {"5", "-2"}) {
        // Four movements each, of which three are named and the fourth is only counted, as "бас
        // 1". Additions and removals stay two entries although type and reason are the same.
        Json movements = Json::array();
        for (int goods = 0; goods < 4; ++goods)
            movements.push_back({{"product_id", supplier}, {"delta", delta}});
        refuse(queue(u"stock.movement"_s, {{"movements", std::move(movements)}}));
    }
    QStringList subjects;
    for (const RefusedOperation& refusal : readRefusals(database))
        subjects << refusal.subject;
    // Twelve subjects for thirteen refusals, in the order of the queue; the claim of a table is
    // the one left out.
    EXPECT_EQ(subjects,
              (QStringList{u"Сүү"_s, u"Цонх 1"_s, u"Цонх 1"_s, u"№0012 · "_s + formatMoney(Tugriks(45'000)),
                           u"№0012 · Бат · "_s + formatMoney(Tugriks(9'000)),
                           u"RT-0003 · "_s + formatMoney(Tugriks(5'000)), u"TR-7"_s, u"TR-8"_s, u"Сүү ХХК"_s,
                           u"GR-2"_s, u"Сүү ХХК +5, Сүү ХХК +5, Сүү ХХК +5, бас 1"_s,
                           u"Сүү ХХК -2, Сүү ХХК -2, Сүү ХХК -2, бас 1"_s}));
}

/// The parts go and stay with their sale: sent without them, or without it, it would stay unpaid for ever.
TEST_F(Refusals, SalesThatWereRefusedForOneReasonAreOneEntry) {
    // One sale is four records in one group: the refused order and three parts blocked with it.
    const auto sell = [&] {
        const QString sale = newUuidV7();
        database.put(LocalSaleRow{.id = sale, .number = u"1"_s, .dueAmount = Tugriks(1'000)});
        refuse(queue(u"order.create"_s, {{"staff_id", "gone"}}, sale, sale));
        for (const char* part : {"payment.capture", "order.complete", "fiscal.record_filing"})
            refuse(queue(QString::fromUtf8(part), {{"order_id", "o"}}, sale), u"blocked"_s);
    };
    for (int i = 0; i < 30; ++i)
        sell();
    const auto refusals = readRefusals(database);
    ASSERT_EQ(refusals.size(), 1u);
    // The sum is thirty times 1'000. The list of alike ones holds the other 29, without the record
    // that stands for the entry, and the count is of sales, not of their 120 records.
    EXPECT_EQ(refusals[0].subject, u"30 баримт · "_s + formatMoney(Tugriks(30'000)));
    EXPECT_EQ(refusals[0].alike.size(), 29);
    EXPECT_EQ(countRefusals(database), 30);
    // Only this one sale goes, with its three parts; the alike ones have to be handled one by one.
    putAside(database, refusals[0].record.operationId);
    EXPECT_EQ(countRefusals(database), 29);
    for (const QString& sale : refusals[0].alike)
        sendAgain(database, sale, u"owner"_s);
    EXPECT_EQ(countRefusals(database), 0);
    // 29 sales of four records each are 116; the sale that was put aside adds none.
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM outbox_records WHERE state = 'pending'"), 29 * 4);
}

TEST_F(Refusals, PaymentsOfOneSaleAreOneReceipt) {
    const QString sale = newUuidV7();
    database.put(LocalSaleRow{.id = sale, .number = u"1"_s, .dueAmount = Tugriks(9'000)});
    // The order itself isn't refused, so the subject adds up the payments, 2'000 and 3'000, and
    // not the 9'000 that are due.
    queue(u"order.create"_s, {}, sale, sale);
    for (const int amount : {2'000, 3'000})
        refuse(queue(u"payment.capture"_s, {{"amount", moneyJson(Tugriks(amount))}}, sale));
    EXPECT_EQ(readRefusals(database).at(0).subject, u"1 баримт · "_s + formatMoney(Tugriks(5'000)));
}

TEST_F(Refusals, AProductIsSentAgainAndItsSalesFollow) {
    const QString product = newUuidV7(), group = u"product:"_s + product;
    const QString creation = queueCall("POST", u"/catalog/products"_s, {{"id", product}}, group);
    const QString price = queueCall("PUT", u"/catalog/products/"_s + product, {{"price", 1}}, group);
    queue(u"order.create"_s, {{"lines", {{{"product_id", product}}}}}, u"s"_s);
    refuse(creation);
    refuse(price, u"blocked"_s);
    // The sale wasn't refused. It is counted because a line names the product, and for the same
    // reason it can't go now.
    EXPECT_EQ(readRefusals(database).at(0).waitingSales, 1);
    EXPECT_EQ(next(), 0u);
    EXPECT_TRUE(canSendAgain(record(creation)));
    // A blocked operation can't be sent again alone. It returns to the queue with the one that
    // blocked it.
    EXPECT_FALSE(canSendAgain(record(price)));

    sendAgain(database, creation, u"owner"_s);
    EXPECT_EQ(stateOf(creation) + stateOf(price), u"pendingpending"_s);
    EXPECT_TRUE(record(creation).payload.contains(u"owner"_s));
    // The server has said its last word on the old id.
    server.answer([&](const HttpCall& call) {
        // The record is still found under its old id, but the request has to carry another. The
        // answer below repeats the id that came in the request.
        const Json id = parseJson(call.body)->at("operations")[0]["operation_id"];
        EXPECT_NE(id, creation.toStdString());
        return HttpAnswer{
            200, {}, jsonBytes({{"results", {{{"operation_id", id}, {"status", "accepted"}}}}})};
    });
    pushOnce();
    EXPECT_EQ(stateOf(creation), u"accepted"_s);
    EXPECT_TRUE(readRefusals(database).empty());
}

TEST_F(Refusals, WhoSendsSomethingAgainAnswersForIt) {
    const std::pair<const char16_t*, Json> done[] = {
        {u"stock.movement", {{"movements", {{{"product_id", "p"}, {"staff_id", "nomin"}}}}}},
        // Who closed the day may have left by the time that the line is back.
        {u"drawer.close", {{"staff_id", "nomin"}, {"expected", 5000}}},
    };
    // The staff member stands within a movement in the first payload and at the top in the second.
    // Both must end up with the owner alone.
    for (const auto& [type, payload] : done) {
        const QString operation = queue(QString::fromUtf16(type), payload);
        refuse(operation);
        ASSERT_TRUE(canSendAgain(record(operation))) << operation.toStdString();
        sendAgain(database, operation, u"owner"_s);
        EXPECT_TRUE(record(operation).payload.contains(u"owner"_s));
        EXPECT_FALSE(record(operation).payload.contains(u"nomin"_s));
    }
}

TEST_F(Refusals, AnOrderNumberIsNamedByWhatWasOrdered) {
    const QString number = queue(u"order_number.open"_s, {{"number", 6}, {"summary", "Капучино ×2"}});
    // An operation at which the server fails is listed as well, without having been refused.
    setServerFailsAt(database, record(number).seq, true);
    EXPECT_EQ(readRefusals(database).at(0).subject, u"Капучино ×2"_s);
}

TEST_F(Refusals, WhatTillsTellOfATableIsNamedByTheTable) {
    const QString table = newUuidV7();
    database.put(MirrorDiningTableRow{.id = table, .name = u"Цонх 1"_s});
    // The parts are joined by spaces, and the first is the table's id, from which the subject is
    // found. The last part has a space of its own, so five parts make six words.
    const QString summary = QStringList{table, newUuidV7(), newUuidV7(), u"9000"_s, u"Касс 2"_s}.join(u' ');
    const QString told =
        queue(u"order_number.open"_s, {{"number", 6}, {"prefix", tableNumberLetter}, {"summary", summary}});
    setServerFailsAt(database, record(told).seq, true);
    EXPECT_EQ(readRefusals(database).at(0).subject, u"Цонх 1"_s);
    EXPECT_EQ(operationLabel(record(told)), u"Ширээ"_s);
}

/// Guests paid here for what another till had served, and that one will ask them again.
TEST_F(Refusals, AnUntoldTakeoverIsSomebodysConcern) {
    // The two differ only in their prefix. With the table letter a refusal is listed; without it
    // nobody is told.
    const QString told = queue(u"order_number.open"_s, {{"number", 6}, {"prefix", tableNumberLetter}});
    const QString called = queue(u"order_number.open"_s, {{"number", 6}, {"prefix", ""}});
    refuse(called);
    refuse(told);
    ASSERT_EQ(readRefusals(database).size(), 1u);
    EXPECT_EQ(countRefusals(database), 1);
    EXPECT_TRUE(outboxReasonText(record(told)).contains(u"Өөр касс дээр төлсөн"_s));
    EXPECT_TRUE(canSendAgain(record(told)));
    // It goes by itself under the next number.
    database.run("UPDATE outbox_records SET reason_code = 'order_numbers.taken'");
    // The reason alone makes the difference: the state is still "rejected".
    EXPECT_TRUE(readRefusals(database).empty());
}

TEST_F(Refusals, WhatMakesTheServerFailCanBeGivenUpUntilItIsTaken) {
    applySyncPullPage(
        database, parseSyncPullPage(feed::page({feed::insert(u"product"_s, feed::sample(u"product"_s))})));
    // Read before the rename, to compare with once the edit is put aside.
    const QString name = productName();
    const QString edit = rename(u"p1"_s, u"Шинэ"_s), alone = queue(u"loan.repayment"_s),
                  taken = queue(u"loan.repayment"_s);
    for (const QString& id : {edit, alone, taken})
        setServerFailsAt(database, record(id).seq, true);
    ASSERT_EQ(readRefusals(database).size(), 3u);
    // While somebody is asked whether they mean it.
    database.run("UPDATE outbox_records SET state = 'accepted' WHERE operation_id = ?", taken);
    // The operation "taken" was listed as failing but is accepted by now, and giving it up has no
    // effect. For the edit, putAside also restores the mirror row and drops the pending edit.
    for (const QString& id : {edit, alone, taken})
        putAside(database, id);
    EXPECT_EQ(stateOf(edit) + stateOf(alone) + stateOf(taken), u"asideasideaccepted"_s);
    EXPECT_EQ(productName(), name);
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM pending_mirror_edits"), 0);
}

TEST_F(Refusals, ChangesAtWhichTheServerFailsAreOneEntry) {
    for (const char* name : {"Сүү", "Талх", "Кола", "Ус", "Цай"}) {
        const QString id = queueCall("PUT", u"/catalog/products/"_s + newUuidV7(), {{"name", name}});
        setServerFailsAt(database, record(id).seq, true);
    }
    const auto refusals = readRefusals(database);
    ASSERT_EQ(refusals.size(), 1u);
    // Three names, then the number of the rest: 5 - 3 = 2. In the count each change still stands
    // for itself.
    EXPECT_EQ(refusals[0].subject, u"Сүү, Талх, Кола, бас 2"_s);
    EXPECT_EQ(countRefusals(database), 5);
}

TEST_F(Refusals, WhatWasPutAsideIsNobodysConcernAnyMore) {
    const QString product = newUuidV7(), group = u"product:"_s + product;
    const QString creation = queueCall("POST", u"/catalog/products"_s, {{"id", product}}, group);
    const QString price = queueCall("PUT", u"/catalog/products/"_s + product, {{"price", 1}}, group);
    const QString other = queue(u"reservation.end"_s);
    queue(u"order.create"_s, {{"lines", {{{"product_id", product}}}}}, u"s"_s);
    refuse(creation);
    refuse(price, u"blocked"_s);
    refuse(other);
    putAside(database, creation);
    // The blocked price went with the creation, so only the reservation is left.
    const auto left = readRefusals(database);
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(left[0].record.operationId, other);
    // A refused product would hold the sale back; one that was put aside doesn't.
    EXPECT_EQ(next(), 1u) << "the server shall say what it thinks of the sale";
}

}  // namespace
}  // namespace zeq
