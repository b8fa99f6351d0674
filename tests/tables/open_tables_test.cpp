/*
 * Plays evenings at a till whose register holds one order at a time while the tables keep theirs.
 * Opening a table puts the previous order away and brings the new one in; moving, merging, paying
 * and taking over build on that. The tests look at the local state first, then often synchronise
 * and expect that the server refused nothing. Reopening the till shows what was really stored.
 * Other tills are played by writing their rows into the database, and an empty answer from a call
 * on the tables means that it succeeded.
 */
#include "app/core/wrong_clock.h"
#include "app/database/database.h"
#include "app/fiscal/filing_checks.h"
#include "app/sync/refusals.h"
#include "app/tables/table_order_json.h"
#include "tests/tables/waiter.h"

namespace zeq {
namespace {

class OpenTablesTest : public WaitersTill {
  protected:
    /// The other till broke in the middle of the evening; its guests have had two teas.
    Product leaveToDeadTill(int number) {
        // Added just to get the product from the menu. The register is emptied again, so an order
        // that stood there before is lost.
        add(u"Сүүтэй цай", 1000);
        const Product tea = order()->lines[0].product;
        order().set({});
        MirrorTableStateRow dead;
        dead.id = u"state-%1"_s.arg(number);
        dead.tableId = table(number);
        dead.deviceId = u"other"_s;
        dead.openedAt = now() - 1h;
        till->database().put(dead);
        MirrorOpenTableOrderRow had;
        had.id = u"order-%1"_s.arg(number);
        had.tableId = table(number);
        had.deviceId = u"other"_s;
        had.lines = QString::fromUtf8(
            jsonBytes(tableOrderLinesJson({{.product = tea,
                                            .quantity = Thousandths(2000),
                                            .sentQuantity = Thousandths(2000),
                                            .sends = {{now() - 50min, Thousandths(2000), u"Бар"_s, {}}}}})));
        // Two teas, matching the quantity of 2000 in the lines above. Both were already sent to
        // the bar.
        had.totalAmount = 2 * tea.price.value;
        till->database().put(had);
        return tea;
    }
    QString toldOf(int number) {
        // A table without a takeover gives an empty text, the same as one whose takeover has been
        // undone.
        const Takeover* taken = tables().state()->takeoverOf(table(number));
        return taken ? taken->text(tables().state()->deviceId) : QString();
    }
};

TEST_F(OpenTablesTest, TwoTablesBackAndForthAndABill) {
    EXPECT_FALSE(tables().open(table(1), 3));
    EXPECT_EQ(tables().current()->value().name, u"1");
    add(u"Сүүтэй цай", 2000);
    // No guests are given here, so it is the tea ordered below that keeps table 2 in use later.
    EXPECT_FALSE(tables().open(table(2)));
    EXPECT_TRUE(order()->lines.empty());
    add(u"Сүүтэй цай", 1000);
    const SaleOrder second = *order();
    EXPECT_FALSE(tables().open(table(1)));
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_EQ(order()->lines[0].quantity, Thousandths(2000));
    EXPECT_TRUE(tables().state()->isInUse(table(2)));

    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(pay()));
    EXPECT_EQ(current(), QString());
    EXPECT_FALSE(tables().state()->isInUse(table(1)));
    EXPECT_TRUE(tables().state()->toClean.contains(table(1)));

    synchronise();
    expectNoRefusals();
    // The paid order must be gone from the server too, leaving table 2's alone.
    const auto& orders = server.cafe().book.rows(u"open_table_order"_s);
    ASSERT_EQ(orders.size(), 1u);
    EXPECT_EQ(orders.begin()->second["table_id"], table(2).toStdString());

    // After a restart the other table is as it was left.
    openTill();
    EXPECT_FALSE(tables().open(table(2)));
    EXPECT_EQ(order()->lines, second.lines);
    EXPECT_EQ(order()->source, (OrderSource{SaleMode::table, table(2)}));
}

TEST_F(OpenTablesTest, ABurstOfChangesIsSentOnceAndWhatIsEmptyIsGivenFree) {
    EXPECT_FALSE(tables().open(table(1)));
    // add() sets the quantity of a dish and doesn't add to it, so this ends at three teas and not
    // six.
    for (int quantity : {1000, 2000, 3000})
        add(u"Сүүтэй цай", quantity);
    EXPECT_EQ(count(u"table.order_put"_s), 0);
    until([&] { return count(u"table.order_put"_s) > 0; });
    // The delayed write has already gone out. Parking with nothing new must not send it again.
    tables().park();
    EXPECT_EQ(count(u"table.order_put"_s), 1);
    editOrder(order(), setOrderLineNote, order()->lines[0].product.id, u"Хурдан"_s);
    // Here a change is pending, and parking sends it at once without waiting for the delay.
    tables().park();
    EXPECT_EQ(count(u"table.order_put"_s), 2);

    // With its last line gone and no guests counted the table is given free on leaving. Nobody ate
    // there, so it needs no cleaning either.
    editOrder(order(), removeProductFromOrder, QString(order()->lines[0].product.id));
    tables().leave();
    EXPECT_FALSE(tables().state()->isInUse(table(1)));
    EXPECT_FALSE(tables().state()->toClean.contains(table(1)));
    synchronise();
    expectNoRefusals();
}

TEST_F(OpenTablesTest, GuestsWhoWereCountedKeepTheirTable) {
    EXPECT_FALSE(tables().open(table(1), 4));
    EXPECT_FALSE(tables().open(table(2))) << "the host goes on to the next party";
    EXPECT_FALSE(tables().open(table(3)));
    EXPECT_TRUE(tables().state()->isHeldHere(table(1)));
    EXPECT_FALSE(tables().state()->isInUse(table(2))) << "nobody was counted there";
    tables().leave();
    synchronise();
    // The count of guests has to survive a restart even though they have ordered nothing.
    openTill();
    EXPECT_EQ(tables().state()->occupancyOf(table(1))->guests, 4);
    tables().free(table(1));
    EXPECT_FALSE(tables().state()->isInUse(table(1)));
    synchronise();
    expectNoRefusals();
}

TEST_F(OpenTablesTest, WhoMovesKeepsHisHourAndHisWaiter) {
    EXPECT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 1000);
    const auto since = tables().state()->openedAt(table(1));
    const QString waiter = shop::sampleId(u"staff-cashier"_s);
    tables().assignStaff(table(1), waiter);
    tables().setBillRequested(table(1), true);
    // Time must have passed, or an hour that was wrongly started afresh at the new table would
    // look the same.
    until([&] { return now() > *since; });
    EXPECT_FALSE(tables().moveTo(table(2)));
    EXPECT_EQ(tables().state()->openedAt(table(2)), since);
    EXPECT_EQ(tables().state()->staffIdOf(table(2)), waiter);
    EXPECT_TRUE(tables().state()->occupancyOf(table(2))->billRequestedAt);
    synchronise();
    expectNoRefusals();
}

TEST_F(OpenTablesTest, WhoMovesBeforeTheyOrderKeepTheirHour) {
    EXPECT_FALSE(tables().open(table(1), 2));
    // Cut to whole seconds, because that is how the time compares after it has been through the
    // server.
    const Instant since = std::chrono::floor<std::chrono::seconds>(*tables().state()->openedAt(table(1)));
    // A full second later a newly started hour would differ even after cutting.
    until([&] { return now() > since + 1s; });
    EXPECT_FALSE(tables().moveTo(table(2)));
    tables().leave();
    synchronise();
    EXPECT_EQ(tables().state()->openedAt(table(2)), since);
    EXPECT_FALSE(tables().open(table(2)));
    // The first order must not start the hour either; it belongs to the guests and not to their
    // order.
    add(u"Сүүтэй цай", 1000);
    tables().leave();
    EXPECT_EQ(tables().state()->openedAt(table(2)), since);
    EXPECT_FALSE(tables().open(table(2)));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(pay()));
    // Payment ends the stay, so the next guests at the same table get an hour of their own.
    EXPECT_FALSE(tables().open(table(2), 3)) << "others";
    EXPECT_GT(tables().state()->openedAt(table(2)), since);
}

// In a full house a hundred other orders stand open.
TEST_F(OpenTablesTest, ADishReadsNoOtherTablesOrder) {
    EXPECT_FALSE(tables().open(table(1)));
    add(u"Сүүтэй цай", 1000);
    EXPECT_FALSE(tables().open(table(2)));
    add(u"Сүүтэй цай", 1000);
    // Kept from before the change. If a dish at table 2 caused the orders to be read again, table
    // 1 would have a new entry afterwards.
    const auto other = tables().state()->orders.at(table(1));
    add(u"Сүүтэй цай", 2000);
    EXPECT_EQ(tables().state()->orderOf(table(2))->order.lines[0].quantity, Thousandths(2000));
    EXPECT_EQ(tables().state()->orders.at(table(1)), other) << "it is the same, not an equal one";
}

TEST_F(OpenTablesTest, RefusalsChangeNothing) {
    add(u"Сүүтэй цай", 1000);
    // Lines alone would be put aside for the table. The 500 already given is what makes the
    // register busy.
    editOrder(order(), setMoneyGiven, std::map<QString, Tugriks>{{u"cash"_s, Tugriks(500)}});
    EXPECT_EQ(tables().open(table(1)), TableError::registerBusy) << "somebody has paid for it";
    EXPECT_EQ(tables().open(u"gone"_s), TableError::unknownTable);
    EXPECT_EQ(tables().moveTo(table(1)), TableError::noOpenTable);
    order().set({});
    MirrorTableStateRow row;
    row.id = u"s"_s;
    row.tableId = table(5);
    row.deviceId = u"other"_s;
    row.deviceName = u"Касс 2"_s;
    row.openedAt = now();
    // From here on table 5 belongs to another till.
    till->database().put(row);
    EXPECT_EQ(tables().open(table(5)), TableError::tableTaken);
    EXPECT_FALSE(tables().open(table(1)));
    add(u"Сүүтэй цай", 1000);
    const QString line = order()->lines[0].product.id;
    // A table held by another till is refused in two ways: as taken when guests want to sit there,
    // as held elsewhere when orders are to be joined or split.
    EXPECT_EQ(tables().moveTo(table(5)), TableError::tableTaken);
    EXPECT_EQ(tables().merge(table(5)), TableError::heldElsewhere);
    EXPECT_EQ(tables().merge(table(2)), TableError::tableFree);
    EXPECT_EQ(tables().moveLine(line, Thousandths(1000), table(5)), TableError::heldElsewhere);
    EXPECT_EQ(tables().moveLine(u"none"_s, Thousandths(1000), table(2)), TableError::noLine);
    // No refused call may have let go of the table on the way, and table 1 must still be the
    // current one.
    EXPECT_EQ(count(u"table.release"_s), 0);
    EXPECT_EQ(current(), table(1));
}

TEST_F(OpenTablesTest, WhoStillChoosesAtTheCounterWaitsAmongTheHeld) {
    auto& mode = till->host().answer(ChosenSaleModeState{});
    // The mode is shared state of the till, and setting it is how staff switch between counter and
    // floor.
    mode.set(SaleMode::counter);
    add(u"Сүүтэй цай", 3000);
    const std::vector<OrderLine> customers = order()->lines;
    mode.set(SaleMode::table);
    EXPECT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 1000);
    tables().leave();
    EXPECT_TRUE(order()->lines.empty()) << "the floor shows no order";
    mode.set(SaleMode::counter);
    EXPECT_TRUE(order()->lines.empty()) << "whoever is served next would pay for it";
    // The counter order was neither lost nor mixed into the table's; it waits with its three teas
    // unchanged.
    ASSERT_EQ(till->host().answer(HeldOrdersQuery{})->size(), 1u);
    EXPECT_EQ(till->host().answer(HeldOrdersQuery{})->front().order.lines, customers);
}

TEST_F(OpenTablesTest, GuestsWhoOrderOnceMoreDontWantToPayYet) {
    EXPECT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 1000);
    tables().setBillRequested(table(1), true);
    const QString tea = order()->lines[0].product.id;
    // Sending a dish to the kitchen is what withdraws the request for the bill.
    till->host().write(
        MarkKitchenSentChange{{}, table(1), {{tea, {now(), Thousandths(1000), u"Бар"_s, {}}}}});
    EXPECT_FALSE(tables().state()->occupancyOf(table(1))->billRequestedAt);
}

TEST_F(OpenTablesTest, GuestsPayForADishThatTheOfficeHasDeleted) {
    EXPECT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 1000);
    EXPECT_FALSE(fiscalLinesCheck(till->host(), order()->lines));
    // The line carries its own copy of the product, so the check and the sale must both do without
    // the menu's row.
    till->database().run("DELETE FROM mirror_products WHERE id = ?", order()->lines[0].product.id);
    EXPECT_FALSE(fiscalLinesCheck(till->host(), order()->lines));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(pay()));
    synchronise();
    expectNoRefusals();
}

TEST_F(OpenTablesTest, ADeadTillsGuestsPayHereOnce) {
    const Product tea = leaveToDeadTill(5);
    EXPECT_FALSE(tables().takeOver(table(5)));
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_EQ(order()->lines[0].product, tea);
    EXPECT_EQ(order()->lines[0].sentQuantity, Thousandths(2000)) << "nobody cooks it again";
    tables().leave();
    // The takeover has to be stored, since paying may well happen after a restart.
    openTill();
    EXPECT_FALSE(tables().open(table(5)));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(pay()));
    ASSERT_TRUE(tables().state()->takeoverOf(table(5)));
    EXPECT_EQ(tables().state()->takeoverOf(table(5))->text(tables().state()->deviceId), u"Энд төлсөн"_s);
    // The takeover outlives the payment. Without it the dead till's order would look open and
    // could be charged a second time.
    EXPECT_EQ(tables().takeOver(table(5)), TableError::tableTaken) << "nobody asks them for it again";
    EXPECT_FALSE(tables().state()->orderOf(table(5)));
    synchronise();
    expectNoRefusals();
}

/// They change their table once or twice before they pay, or pay at their own till after all.
TEST_F(OpenTablesTest, WhatBecameOfADeadTillsGuestsIsToldWhereverTheySit) {
    // Each case starts with a fresh takeover and ends with what is told at the table where the
    // guests sat first, not where they paid.
    struct {
        const char* text;
        std::function<void()> go;
        const char16_t* told;
    } const cases[] = {
        {"moved", [&] { EXPECT_FALSE(tables().moveTo(table(9))); }, u"Энд төлсөн"},
        {"dish by dish",
         [&] {
             // Moving the whole quantity takes the table along and leaves the register empty, so
             // table 9 must be opened before paying.
             EXPECT_FALSE(tables().moveLine(order()->lines[0].product.id, Thousandths(2000), table(9)));
             EXPECT_FALSE(tables().open(table(9)));
         },
         u"Энд төлсөн"},
        {"joined with others",
         [&] {
             EXPECT_FALSE(tables().moveTo(table(9)));
             EXPECT_FALSE(tables().open(table(10)));
             add(u"Сүүтэй цай", 1000);
             // The guests now pay within the order of table 10, two tables away from where they
             // began.
             EXPECT_FALSE(tables().merge(table(9)));
         },
         u"Энд төлсөн"},
        {"paid there", [&] { order().set({.source = order()->source}); }, u""},
    };
    int number = 4;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.text);
        // Counts up first, so the four cases use tables 5 to 8 and keep clear of 9 and 10, where
        // guests move to.
        leaveToDeadTill(++number);
        ASSERT_FALSE(tables().takeOver(table(number)));
        EXPECT_EQ(toldOf(number), u"Энд төлүүлж байна"_s);
        one.go();
        // The last case empties the order but keeps its source, as when the guests paid at their
        // own till. Leaving then undoes the takeover and nothing is told.
        if (order()->lines.empty())
            tables().leave();
        else
            ASSERT_TRUE(std::holds_alternative<LocalReceipt>(pay()));
        EXPECT_EQ(toldOf(number), QString::fromUtf16(one.told));
    }
    synchronise();
    expectNoRefusals();
}

TEST_F(OpenTablesTest, ADeadTillsGuestsJoinATableThatTheOfficeHasDeleted) {
    leaveToDeadTill(5);
    ASSERT_FALSE(tables().takeOver(table(5)));
    EXPECT_FALSE(tables().moveTo(table(9)));
    EXPECT_FALSE(tables().open(table(10)));
    add(u"Сүүтэй цай", 1000);
    // The table goes while its order is open here. Joining and paying must depend on the order and
    // not on the table's row.
    till->database().run("DELETE FROM mirror_dining_tables WHERE id = ?", table(10));
    EXPECT_FALSE(tables().merge(table(9)));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(pay()));
    EXPECT_EQ(toldOf(5), u"Энд төлсөн"_s);
}

/// For another reason than that the number is taken: no other till will ever hear of it.
TEST_F(OpenTablesTest, ATakeoverThatTheServerRefusedIsSomebodysConcern) {
    leaveToDeadTill(5);
    ASSERT_FALSE(tables().takeOver(table(5)));
    EXPECT_FALSE(tables().state()->takeoverOf(table(5))->isUntold);
    synchronise();
    // Synchronising has already settled the operation, so the refusal is written into the outbox
    // by hand.
    till->database().run(
        "UPDATE outbox_records SET state = 'rejected', reason_code = 'authz.permission_denied' "
        "WHERE operation_type = 'order_number.open'");
    // Without this the mirrored number would still speak for the takeover. Now the refused record
    // is all that is left, and the takeover must still be known.
    till->database().run("DELETE FROM mirror_order_numbers");
    ASSERT_TRUE(tables().state()->takeoverOf(table(5)));
    EXPECT_TRUE(tables().state()->takeoverOf(table(5))->isUntold);
    EXPECT_EQ(countRefusals(till->database()), 1);
}

TEST_F(OpenTablesTest, LinesAndTablesComeTogether) {
    EXPECT_FALSE(tables().open(table(1), 60));
    add(u"Сүүтэй цай", 2000);
    const QString line = order()->lines[0].product.id;
    // One of two portions moves, which makes an order at table 2 although nobody had opened it.
    EXPECT_FALSE(tables().moveLine(line, Thousandths(1000), table(2)));
    EXPECT_EQ(order()->lines[0].quantity, Thousandths(1000));
    EXPECT_EQ(tables().state()->orderOf(table(2))->order.lines[0].quantity, Thousandths(1000));
    tables().setGuests(table(2), 50);
    Database& database = till->database();
    const QString buuz =
        u"{\"product_id\":\"b\",\"name\":\"Бууз\",\"note\":\"\",\"quantity\":1000,\"unit\":\"pcs\"}"_s;
    // Gives table 1 ticket 6 and table 2 ticket 7, both for the bar, so that the merge has two
    // tickets for one station to reconcile.
    for (const int number : {1, 2})
        database.put(LocalTriedTicketRow{table(number), u"Бар"_s, 5 + number, u"[%1]"_s.arg(buuz)});
    EXPECT_FALSE(tables().merge(table(2)));
    // The row of table 1 keeps its number 6, takes in the dishes of both pages and notes 7 as the
    // other number. The row can't simply be replaced, or one page would be forgotten.
    EXPECT_EQ(database.find<LocalTriedTicketRow>(table(1), u"Бар"_s),
              (LocalTriedTicketRow{table(1), u"Бар"_s, 6, u"[%1,%1]"_s.arg(buuz), u"№7"_s}))
        << "the cook may have both pages";
    EXPECT_EQ(order()->lines[0].quantity, Thousandths(2000));
    // 60 and 50 would be 110, but the count stops at 99.
    EXPECT_EQ(tables().state()->occupancyOf(table(1))->guests, 99);
    EXPECT_FALSE(tables().state()->isInUse(table(2)));
    // The last line takes the table with it.
    EXPECT_FALSE(tables().moveLine(line, Thousandths(2000), table(3)));
    EXPECT_EQ(current(), QString());
    EXPECT_FALSE(tables().state()->isInUse(table(1)));
    synchronise();
    expectNoRefusals();
}

TEST_F(OpenTablesTest, AnOrderStaysWhereTheGuestsSitWhateverTheServerSays) {
    EXPECT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 1000);
    tables().park();
    synchronise();
    // From here on the server turns down claims as held by another till.
    server.judge(u"table.claim"_s, u"rejected"_s, u"tables.held_elsewhere"_s);
    EXPECT_FALSE(tables().moveTo(table(2)));
    EXPECT_EQ(tables().state()->occupancyOf(table(2))->guests, 2);
    // The refusal arrives after the move has been made here. It must not undo it, or the order
    // would be left without a table.
    synchronise();
    settle();
    EXPECT_EQ(current(), table(2));
    EXPECT_EQ(order()->lines.size(), 1u);
    EXPECT_FALSE(tables().state()->isInUse(table(1))) << "free for the next guests";

    // Another till holds the table, and it is archived: the order can be paid here all the same.
    tables().leave();
    MirrorTableStateRow row;
    row.id = u"s"_s;
    row.tableId = table(2);
    row.deviceId = u"other"_s;
    row.openedAt = now();
    till->database().put(row);
    till->database().run("UPDATE mirror_dining_tables SET active = 0 WHERE id = ?", table(2));
    const qint64 claims = count(u"table.claim"_s);
    EXPECT_FALSE(tables().open(table(2)));
    EXPECT_EQ(order()->lines.size(), 1u);
    // The order is already here, so opening makes no new claim, which the other till's hold would
    // just get refused.
    EXPECT_EQ(count(u"table.claim"_s), claims);
}

TEST_F(OpenTablesTest, GuestsWhoseTableWasRefusedKeepItAlsoAfterTheClockWasSetBack) {
    // The first pull runs with the clock a day ahead. Once it is right again, later moments lie
    // before the time of that pull, and a comparison of the two could mislead.
    setClockWrong(24h);
    waitFor(till->sync().pull().pullOnce());
    setClockWrong(0h);
    server.judge(u"table.claim"_s, u"rejected"_s, u"tables.held_elsewhere"_s);
    EXPECT_FALSE(tables().open(table(1), 2));
    tables().leave();
    synchronise();
    waitFor(till->sync().pull().pullOnce());
    // The refused claim is followed by one more, so the guests who were counted keep the table.
    EXPECT_EQ(count(u"table.claim"_s), 2) << "somebody had touched the wrong table";
}

// Whoever took the money was dismissed while the tax service took its time.
TEST_F(OpenTablesTest, ATableThatIsOpenedWhileAnotherOnesSaleIsKeptStaysOneOrder) {
    tables().open(table(1), 2);
    add(u"Сүүтэй цай", 1000);
    const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
    // The sale copies the order and its totals, so opening another table can't change what is
    // being paid.
    CompleteSaleCommand sale{{}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}};
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(300ms));
    Started paying(till->host().carryOut(std::move(sale)));
    // Waits until the tax service has the request. Opening table 2 earlier would not fall into the
    // middle of the sale.
    until([&] { return !taxService.http().requestsTo(u"/rest/receipt"_s).empty(); });
    ASSERT_EQ(tables().open(table(2), 2), std::nullopt);
    add(u"Багет", 1000);
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(waitFor(paying.answer())));
    // The late receipt belongs to table 1 and must not clear the register, where the order of
    // table 2 now stands.
    EXPECT_EQ(order()->lines.size(), 1u);

    openTill();
    EXPECT_TRUE(order()->lines.empty());
    EXPECT_EQ(tables().open(table(3), 2), std::nullopt);
    // After the restart the order of table 2 is the one left; the paid order must not return, nor
    // a second copy of the other.
    EXPECT_EQ(tables().state()->orders.size(), 1u);
}

TEST_F(OpenTablesTest, GuestsPayWhatStoodOnTheMenuWhenTheyOrdered) {
    EXPECT_FALSE(tables().open(table(1)));
    add(u"Сүүтэй цай", 1000);
    editOrder(order(), [](SaleOrder& order) { order.serviceChargeWaived = true; });
    tables().leave();
    // Changes the menu while the order is put away, and the restart after it rules out that the
    // old price merely stayed in memory.
    till->database().run("UPDATE mirror_products SET price_amount = 9000 WHERE name = 'Сүүтэй цай'");
    openTill();
    EXPECT_FALSE(tables().open(table(1)));
    EXPECT_EQ(order()->lines[0].product.price, Tugriks(3500));
    EXPECT_TRUE(order()->serviceChargeWaived);
    EXPECT_FALSE(tables().open(table(2)));
    add(u"Сүүтэй цай", 1000);
    // A new order takes the price of 9000, which shows that the change had reached the menu and
    // that table 1 kept its 3500 from the order.
    EXPECT_EQ(order()->lines[0].product.price, Tugriks(9000));
}

}  // namespace
}  // namespace zeq
