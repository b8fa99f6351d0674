/*
 * Follows dishes from the order to the kitchen's paper without a window: which station gets them,
 * what its ticket says, what the order and the server's queue record, and what becomes of a ticket
 * that fails. A test fills a KitchenTill, sends commands through its host, and reads jobs for the
 * pages that came out, log() for the messages to the staff and orderText() for the amounts ordered
 * and sent. Printers named in broken fail. Tickets still owed are kept in the database, which is
 * why a second KitchenDispatch over the same database behaves like the program after a restart.
 */
#include <gtest/gtest.h>

#include "app/core/barred.h"
#include "app/database/rows/dining_tables.h"
#include "tests/kitchen/kitchen_till.h"

using namespace zeq;

namespace {

// 04:00 UTC is twelve o'clock at UTC+8, the local time by which the days are counted below.
const Instant noon = *parseIso(u"2026-12-31T04:00:00Z"_s);

Product productIn(const QString& id, const QString& category) {
    return {.id = id, .categoryId = category};
}

}  // namespace

TEST(KitchenStations, AProductsOwnRouteWinsThenTheNearestCategory) {
    // A route names a category or a product, and then the station. The spaces around the first
    // station have to be trimmed, and a blank station counts as none.
    const std::vector<KitchenRoute> routes{
        {u"a"_s, {}, u" Гал тогоо "_s}, {u"d"_s, {}, u"  "_s}, {{}, u"beer"_s, u"Бар"_s}};
    // Category c reaches its route by way of b and a. The categories x and y are each other's
    // parent, so a search that climbs without an end would hang here.
    const std::vector<ProductCategory> categories{
        {.id = u"a"_s}, {.id = u"b"_s, .parentId = u"a"_s}, {.id = u"c"_s, .parentId = u"b"_s},
        {.id = u"d"_s}, {.id = u"x"_s, .parentId = u"y"_s}, {.id = u"y"_s, .parentId = u"x"_s},
    };
    const KitchenStations stations = kitchenStations(routes, categories);
    // Beer lies in category a, which has a route to "Гал тогоо", yet the product's own route wins.
    EXPECT_EQ(stations.of(productIn(u"beer"_s, u"a"_s)), u"Бар"_s);
    EXPECT_EQ(stations.of(productIn(u"soup"_s, u"c"_s)), u"Гал тогоо"_s);
    for (const auto& category : {u"d"_s, u"x"_s, u"unknown"_s})
        EXPECT_EQ(stations.of(productIn(u"other"_s, category)), QString()) << category.toStdString();
}

TEST(KitchenRoutes, SavingKeepsWhatStaysAndDropsTheRest) {
    KitchenTill till;
    // The route for food gets a new station, tea's is new, and r2 is in neither, so three rows are
    // touched: one altered, one added, one dropped.
    till.kitchen.saveRoutes({{u"food"_s, {}, u"Гал тогоо 2"_s}, {{}, u"tea"_s, u"Бар"_s}});
    EXPECT_EQ(till.database.find<MirrorKitchenRouteRow>(u"r1"_s)->version, 4);
    EXPECT_FALSE(till.database.find<MirrorKitchenRouteRow>(u"r2"_s));
    EXPECT_EQ(till.touched().count(u"kitchen_route"_s), 3);
    const Json body = till.queued().back();
    EXPECT_EQ(body["path"], "/kitchen/routes/branch");
    EXPECT_EQ(body["body"]["routes"][1],
              Json({{"category_id", nullptr}, {"product_id", "tea"}, {"station", "Бар"}}));
    // Saving the same routes again must not raise the version, as nothing in the row has changed.
    till.kitchen.saveRoutes(*till.kitchen.routes());
    EXPECT_EQ(till.database.find<MirrorKitchenRouteRow>(u"r1"_s)->version, 4);
    // Without a person the call throws before it has altered anything: the empty list would
    // otherwise have removed both routes.
    till.staffId.clear();
    EXPECT_THROW(till.kitchen.saveRoutes({}), PersonRequired);
    EXPECT_EQ(till.kitchen.routes()->size(), 2u);
}

TEST(KitchenSend, EachStationGetsOneTicketOfWhatIsNew) {
    const ManualClock clock(noon);
    KitchenTill till;
    EXPECT_FALSE(till.host.answer(UnsentKitchenLinesQuery{}));
    // The loaf has no station, so there is still nothing to send with it alone.
    till.add(u"loaf"_s);
    EXPECT_FALSE(till.host.answer(UnsentKitchenLinesQuery{}));
    till.add(u"buuz"_s, 8000, u"Халуун"_s);
    till.add(u"tea"_s, 2000);
    till.add(u"soup"_s);
    EXPECT_TRUE(till.host.answer(UnsentKitchenLinesQuery{}));

    EXPECT_TRUE(till.send());
    // Three dishes for two stations make two jobs. Both are number 1 because each station counts
    // for itself, and the station "Бар" finds the printer "бар" whatever the case of its letters.
    EXPECT_EQ(till.jobs, (QStringList{u"Гал тогоо: ZEQ kitchen 1"_s, u"бар: ZEQ kitchen 1"_s}));
    EXPECT_EQ(till.log(), QStringList{u"Илгээлээ: Гал тогоо, Бар"_s});
    // Reads as ordered/sent in thousandths. The loaf counts as sent, too, with an empty station,
    // so that it doesn't turn up as unsent again.
    EXPECT_EQ(till.orderText(), u"loaf 1000/1000, buuz 8000/8000, tea 2000/2000, soup 1000/1000"_s);
    EXPECT_EQ(till.order()->lines[0].sends[0].station, QString());
    EXPECT_FALSE(till.host.answer(UnsentKitchenLinesQuery{}));

    const Json ticket = till.queued()[0];
    EXPECT_EQ(ticket["table_name"], "Ширээ 5");
    EXPECT_EQ(ticket["printed"], true);
    // On a ticket for the server "buuz" is no UUID, so product_id becomes null; the name still
    // says what was ordered.
    EXPECT_EQ(ticket["lines"][0],
              Json({{"product_id", nullptr}, {"name", "Бууз"}, {"quantity", "8"}, {"note", "Халуун"}}));

    // add takes the line's whole amount. Tea rises from 2,000 to 3,000, and the ticket asks for
    // the missing 1 alone.
    till.add(u"tea"_s, 3000);
    EXPECT_TRUE(till.send());
    EXPECT_EQ(till.queued().back()["lines"][0]["quantity"], "1");
    // With nothing new to send the call succeeds, prints nothing and leaves the log empty.
    EXPECT_TRUE(till.send());
    EXPECT_EQ(till.log(), QStringList());
}

TEST(KitchenSend, WhatAStationCouldNotPrintStaysUnsent) {
    KitchenTill till;
    till.add(u"buuz"_s);
    till.add(u"tea"_s);
    till.broken = {u"бар"_s};
    // One failing station makes the whole call return false, although the other has its ticket and
    // its dish is marked as sent.
    EXPECT_FALSE(till.send());
    EXPECT_EQ(till.log(), (QStringList{u"Илгээлээ: Гал тогоо"_s, u"Бар: хэвлэж чадсангүй"_s}));
    EXPECT_EQ(till.queued().back()["printed"], false);
    // Without any printer the message changes, and it names the bar alone: the buuz were sent in
    // the first round and aren't tried again.
    till.printers.set({});
    EXPECT_FALSE(till.send());
    EXPECT_EQ(till.log(), QStringList{u"Бар: принтер алга"_s});
    EXPECT_EQ(till.orderText(), u"buuz 1000/1000, tea 1000/0"_s);
    EXPECT_FALSE(till.dispatch().busy);
    // The entry offers no retry. The tea is still unsent in the order, so the next sending takes
    // it along.
    EXPECT_FALSE(till.dispatch().entries[0].canRetry());

    // Messages about unsent dishes belong to the table at hand and go when another one is opened.
    // Without a table there is nothing to send from, so send() fails.
    till.table.set(CurrentTable{u"t6"_s});
    EXPECT_EQ(till.log(), QStringList());
    till.table.set({});
    EXPECT_FALSE(*till.host.answer(KitchenSendingQuery{}));
    EXPECT_FALSE(till.send());
}

TEST(KitchenSend, TicketNumbersBeginAgainEachDay) {
    ManualClock clock(noon);
    KitchenTill till;
    EXPECT_EQ(nextKitchenTicketNumber(till.database, u"Бар"_s, now()), 1);
    EXPECT_EQ(nextKitchenTicketNumber(till.database, u"Бар"_s, now()), 2);
    // Midnight is at 16:00 UTC.
    EXPECT_EQ(nextKitchenTicketNumber(till.database, u"Бар"_s, noon + 12h), 1);
}

TEST(KitchenSend, ATicketIsSentAsTheServerTakesIt) {
    KitchenTill till;
    // Label, lines and names are longer than what may be sent: 120 characters are cut to 100, 250
    // lines to 200 and a name of 250 characters to 200.
    KitchenTicket ticket{.station = u" Бар "_s, .tableLabel = u"т"_s.repeated(120), .sentAt = noon};
    // A ticket without lines puts nothing in the queue, which is why one entry is expected after
    // two calls.
    recordKitchenTicket(till.database, {ticket, true});
    // The id is a UUID here and is kept. The blank name becomes a dash, and 1,500 thousandths are
    // written as "1.5".
    ticket.lines.assign(250, {u"01890a5d-ac96-774b-bcce-b302099a8057"_s, u"  "_s, {}, Thousandths(1500)});
    ticket.lines[1].name = u"н"_s.repeated(250);
    recordKitchenTicket(till.database, {ticket, true, {}, u"counter"_s});
    ASSERT_EQ(till.queued().size(), 1u);
    const Json sent = till.queued()[0];
    EXPECT_EQ(sent["station"], "Бар");
    EXPECT_FALSE(sent.contains("table_id"));
    EXPECT_EQ(sent["table_name"].get<QString>().size(), 100);
    EXPECT_EQ(sent["lines"].size(), 200u);
    EXPECT_EQ(sent["lines"][0], Json({{"product_id", "01890a5d-ac96-774b-bcce-b302099a8057"},
                                      {"name", "—"},
                                      {"quantity", "1.5"},
                                      {"note", nullptr}}));
    EXPECT_EQ(sent["lines"][1]["name"].get<QString>().size(), 200);
}

TEST(KitchenVoid, TakesBackWhatTheStationHas) {
    KitchenTill till;
    till.add(u"tea"_s, 2000);
    till.send();
    till.add(u"tea"_s, 3000);
    // Three are ordered and two of them sent. Taking back one lowers both amounts, to 2,000/1,000,
    // so the one that was never sent stays in the order.
    const VoidSentLineCommand one{{}, u"tea"_s, Thousandths(1000), {}, {}, u" Буцаасан "_s};
    waitFor(till.host.carryOut(one));
    EXPECT_EQ(till.orderText(), u"tea 2000/1000"_s);
    EXPECT_EQ(till.parked, 1);
    // The cancel ticket has to be stored as owed by the time the order is parked. Otherwise the
    // line could be gone for good with no ticket left to print.
    EXPECT_EQ(till.owedWhenParked, 1u) << "the kitchen would go on cooking after a power cut";
    // Cancel tickets take their numbers from the same count as the station's orders, so this one
    // is 2.
    EXPECT_EQ(till.jobs.back(), u"бар: ZEQ cancel 2"_s);
    EXPECT_EQ(till.queued().back()["kind"], "void");
    EXPECT_EQ(till.log().back(), u"Бар: ЦУЦЛАВ хэвлэлээ"_s);

    till.broken = {u"бар"_s};
    // An amount of zero stands for the whole line. Two are left in it but one was sent, so the
    // note below speaks of 1 piece, and the missing reason is written as a dash.
    const VoidTableLinesCommand rest{{}, {{u"tea"_s, Thousandths()}}, {}};
    waitFor(till.host.carryOut(rest));
    EXPECT_EQ(till.orderText(), QString());
    EXPECT_EQ(till.log().back(), u"Бар: ЦУЦЛАВ хэвлэгдсэнгүй"_s);
    EXPECT_EQ(till.noted, (QStringList{u"Ширээ 5: Сүүтэй цай 1 ш, Шалтгаан Буцаасан"_s,
                                       u"Ширээ 5: Сүүтэй цай 1 ш, Шалтгаан —"_s}));

    // The kitchen may still be cooking it: this line outlives the table, and can be printed again.
    till.table.set({});
    ASSERT_EQ(till.log().size(), 1);
    // And the program: after a power cut somebody is told again.
    KitchenDispatch later(till.database, till.host);
    // resume reads the owed tickets from the database, so the second dispatch knows of the failure
    // without having seen it.
    later.resume();
    settle();
    ASSERT_EQ(later.state()->entries.size(), 1u);
    EXPECT_EQ(later.state()->entries[0].sentence(), u"Бар: ЦУЦЛАВ хэвлэгдсэнгүй"_s);
    till.broken.clear();
    waitFor(till.host.carryOut(RetryKitchenDispatchCommand{{}, {till.dispatch().entries[0].number}}));
    EXPECT_EQ(till.log(), QStringList{u"Бар: ЦУЦЛАВ хэвлэлээ"_s});
    // The cancel ticket keeps the number 3 it was given when it first failed.
    EXPECT_EQ(till.jobs.back(), u"бар: ZEQ cancel 3"_s);
    // Once printed, the ticket must no longer be owed, or the next start would bring it up again.
    EXPECT_TRUE(readOwedTickets(till.database).empty());
}

/// The cook's page still has the table at which they sat then.
TEST(KitchenVoid, NamesTheTableWhereItWasOrdered) {
    KitchenTill till;
    till.table.set(CurrentTable{u"t5"_s, u"1"_s});
    till.add(u"soup"_s, 2000);
    till.send();
    // The table has the same id but another name now. The cancel page has to give the name under
    // which the soup was ordered, or the cook wouldn't find the page it belongs to.
    till.table.set(CurrentTable{u"t5"_s, u"Терасс 5"_s});
    waitFor(till.host.carryOut(VoidSentLineCommand{{}, u"soup"_s, Thousandths(1000)}));
    EXPECT_EQ(till.orderedAt, u"Ширээ 1 дээр захиалсан"_s);
    // With the name as it was then, the page needs no extra line.
    till.table.set(CurrentTable{u"t5"_s, u"1"_s});
    waitFor(till.host.carryOut(VoidTableLinesCommand{{}, {{u"soup"_s, Thousandths()}}, {}}));
    EXPECT_EQ(till.orderedAt, QString());
}

TEST(KitchenVoid, WhatWasPaidElsewhereEndsWithoutAWordToTheCook) {
    KitchenTill till;
    till.add(u"tea"_s, 2000);
    till.send();
    // Its page may have come out: nobody has to throw it away.
    till.broken = {u"бар"_s};
    till.add(u"tea"_s, 3000);
    // This ticket for the third tea fails, so two are known to be sent and one may lie on paper.
    till.send();
    const auto jobs = till.jobs.size();
    // The flag at the end says that the guests have paid at another till. The lines go without a
    // cancel ticket, and the note counts the 2 pieces known to be sent.
    const VoidTableLinesCommand all{{}, {{u"tea"_s, Thousandths()}}, u"Өөр касс дээр төлсөн"_s, true};
    waitFor(till.host.carryOut(all));
    settle();
    EXPECT_EQ(till.orderText(), QString());
    EXPECT_EQ(till.jobs.size(), jobs);
    // The failed ticket has to be forgotten as well, or it would be printed at the next start for
    // guests who have left.
    EXPECT_TRUE(readOwedTickets(till.database).empty());
    EXPECT_EQ(till.noted, QStringList{u"Ширээ 5: Сүүтэй цай 2 ш, Шалтгаан Өөр касс дээр төлсөн"_s});
}

TEST(KitchenVoid, NeedsTheRight) {
    KitchenTill till;
    till.add(u"tea"_s);
    till.send();
    // The answer is held by reference and follows the person who is signed in, so the same
    // variable is read again after each change.
    const auto& refusal = till.host.answer(KitchenVoidRefusalQuery{});
    EXPECT_EQ(*refusal, std::nullopt);
    till.staff.set(StaffAccess{.staffId = u"bat"_s});
    EXPECT_EQ(*refusal, missingRightText(Permission::kitchenVoid));
    EXPECT_THROW(waitFor(till.host.carryOut(VoidSentLineCommand{{}, u"tea"_s, Thousandths(1000)})), Barred);
    EXPECT_EQ(till.orderText(), u"tea 1000/1000"_s);
    // The command's own flag isn't enough to get round the right: the till itself has to know that
    // the guests are elsewhere.
    const VoidTableLinesCommand all{{}, {{u"tea"_s, Thousandths()}}, u"Өөр касс дээр төлсөн"_s, true};
    EXPECT_THROW(waitFor(till.host.carryOut(all)), Barred);
    till.elsewhere = GuestsElsewhere{u"Касс 2 дээр төлсөн"_s, true, true};
    // Even then a single line stays barred. What the other till's word opens is the removal of the
    // whole table's lines.
    EXPECT_THROW(waitFor(till.host.carryOut(VoidSentLineCommand{{}, u"tea"_s, Thousandths(1000)})), Barred);
    waitFor(till.host.carryOut(all));
    EXPECT_EQ(till.orderText(), QString()) << "the other till's word is enough";
    till.staff.set({});
    EXPECT_EQ(*refusal, u"Нэрээрээ нэвтэрнэ үү"_s);
}

TEST(KitchenCounter, FailedTicketsCanBePrintedAgain) {
    KitchenTill till;
    till.add(u"buuz"_s);
    till.add(u"tea"_s);
    till.broken = {u"бар"_s};
    // A counter ticket bears the order's own number, A47 on both stations' pages, and not one from
    // the station's count.
    const SendCounterOrderToKitchenCommand order{{}, u"№ А47"_s, u"Авч явах"_s, till.order()->lines};
    EXPECT_FALSE(waitFor(till.host.carryOut(order)));
    EXPECT_EQ(till.log(), (QStringList{u"Илгээлээ: Гал тогоо"_s, u"Бар: хэвлэж чадсангүй"_s}));
    const int number = till.dispatch().entries[1].number;
    till.broken.clear();
    // The retry names the bar's entry alone, so the other station's page isn't printed twice. The
    // entry changes in place and keeps its position in the log.
    waitFor(till.host.carryOut(RetryKitchenDispatchCommand{{}, {number}}));
    EXPECT_EQ(till.jobs.back(), u"бар: ZEQ kitchen А47"_s);
    EXPECT_EQ(till.log(), (QStringList{u"Илгээлээ: Гал тогоо"_s, u"Илгээлээ: Бар"_s}));
    till.host.write(DismissKitchenDispatchCommand{{}, {till.dispatch().entries[0].number}});
    EXPECT_EQ(till.log(), QStringList{u"Илгээлээ: Бар"_s});
}

// The paper ends, or the power fails, behind the last dish.
TEST(KitchenSend, ATicketThatMayHaveComeOutSaysSoAndKeepsItsNumber) {
    KitchenTill till;
    till.add(u"buuz"_s);
    till.broken = {u"Гал тогоо"_s};
    // The number is given at the first try and kept through all three. The last failure is "away"
    // again, so the doubt left by the empty paper tray in the middle has to outlast it.
    for (const auto problem : {PrintProblem::away, PrintProblem::noPaper, PrintProblem::away}) {
        till.problem = problem;
        EXPECT_FALSE(till.send());
    }
    till.add(u"soup"_s);
    till.broken.clear();
    EXPECT_TRUE(till.send());
    till.add(u"buuz"_s, 2000);
    EXPECT_TRUE(till.send());
    // The page that came out at last is number 1 with both dishes, and the next one is 2. Just the
    // first is marked as a repeat.
    EXPECT_EQ(till.jobs, (QStringList{u"Гал тогоо: ZEQ kitchen 1"_s, u"Гал тогоо: ZEQ kitchen 2"_s}))
        << "a cook would miss a number";
    EXPECT_EQ(till.repeated, QStringList{u"ZEQ kitchen 1"_s});

    // Another table came to this one, with a page of its own that may lie there.
    till.database.put(LocalTriedTicketRow{u"t5"_s, u"Гал тогоо"_s, 7, u"[]"_s, u"№5"_s});
    till.add(u"buuz"_s, 3000);
    EXPECT_TRUE(till.send());
    EXPECT_TRUE(till.repeatedText.contains(u"болон №5 гарсан"_s)) << till.repeatedText.toStdString();

    // Another till gives the same numbers: the letter tells them apart.
    till.database.put(LocalCounterNumberingRow{.prefix = u"Б"_s});
    // The letter is put into each number of the list, so "№5, №6" is printed as "№Б5, №Б6".
    till.database.put(LocalTriedTicketRow{u"t5"_s, u"Гал тогоо"_s, 8, u"[]"_s, u"№5, №6"_s});
    till.add(u"buuz"_s, 4000);
    EXPECT_TRUE(till.send());
    EXPECT_TRUE(till.repeatedText.contains(u"болон №Б5, №Б6 гарсан"_s)) << till.repeatedText.toStdString();
}

TEST(KitchenSend, WhatIsRemovedBehindATicketThatMayHaveComeOutIsCancelled) {
    KitchenTill till;
    editOrder(till.order(), [](SaleOrder& order) { order.source = {SaleMode::table, u"t5"_s}; });
    till.broken = {u"Гал тогоо"_s};
    till.problem = PrintProblem::noPaper;
    till.add(u"buuz"_s);
    till.add(u"soup"_s);
    EXPECT_FALSE(till.send());
    // The buuz are still to be sent, so another ticket will follow and can correct the first page.
    // No cancel ticket is printed for the soup yet.
    editOrder(till.order(), removeProductFromOrder, u"soup"_s);
    EXPECT_FALSE(till.send());
    till.broken.clear();
    EXPECT_TRUE(till.jobs.isEmpty()) << "the next ticket says it";
    // With the last dish gone no further ticket would follow, so removing it has to print a cancel
    // ticket without anybody asking for one.
    editOrder(till.order(), removeProductFromOrder, u"buuz"_s);
    until([&] { return !till.jobs.isEmpty() && !till.dispatch().busy; });
    EXPECT_EQ(till.jobs, QStringList{u"Гал тогоо: ZEQ cancel 2"_s});
    EXPECT_EQ(till.log(), QStringList{u"Гал тогоо: ЦУЦЛАВ хэвлэлээ"_s}) << "nothing is to be sent again";
    EXPECT_EQ(till.queued().back()["lines"].size(), 2u) << "the soup is on the first page";
    EXPECT_EQ(till.noted, QStringList{u"Ширээ 5: Бууз 1 ш, Гурилтай шөл 1 ш, Шалтгаан №1 хуудас гарсан бол "
                                      u"хүчингүй"_s});
    // The doubt ended with the cancel ticket: the same dish ordered now is a plain new ticket and
    // no repeat.
    till.add(u"buuz"_s);
    EXPECT_TRUE(till.send());
    EXPECT_TRUE(till.repeated.isEmpty());
}

TEST(KitchenSend, WhatIsOrderedAgainBehindItsCancelTicketIsSentAgain) {
    KitchenTill till;
    editOrder(till.order(), [](SaleOrder& order) { order.source = {SaleMode::table, u"t5"_s}; });
    till.add(u"tea"_s);
    // Runs while the ticket is being printed. The tea is removed and ordered again before the
    // first sending has ended, so the new line looks just like the one on paper.
    till.meanwhile = [&] {
        editOrder(till.order(), removeProductFromOrder, u"tea"_s);
        till.add(u"tea"_s);
    };
    till.send();
    until([&] { return !till.dispatch().busy; });
    EXPECT_EQ(till.jobs, (QStringList{u"бар: ZEQ kitchen 1"_s, u"бар: ZEQ cancel 2"_s}));
    // The sending that was under way must not mark the new tea as sent, since its page has just
    // been cancelled.
    EXPECT_EQ(till.orderText(), u"tea 1000/0"_s);
}

// The power failed behind the first station, and the next release opened the till.
TEST(KitchenCounter, WhatAnEarlierReleaseHasPrintedIsntPrintedAgain) {
    KitchenTill till;
    till.add(u"buuz"_s);
    SendCounterOrderToKitchenCommand order{{}, u"№ 12"_s, u"Энд идэх"_s, till.order()->lines};
    // Marks the order as one paid earlier, for which the tickets already printed under its label
    // are looked up first.
    order.paidEarlier = now();
    EXPECT_TRUE(waitFor(till.host.carryOut(order)));
    till.add(u"tea"_s);
    // The same number without the space has to be recognised as the same order. The buuz then
    // aren't printed again, and the tea goes to the bar as its first page.
    order.label = u"№12"_s;
    order.lines = till.order()->lines;
    EXPECT_TRUE(waitFor(till.host.carryOut(order)));
    EXPECT_EQ(till.jobs, (QStringList{u"Гал тогоо: ZEQ kitchen 12"_s, u"бар: ZEQ kitchen 12"_s}));
}

TEST(KitchenCounter, TicketsStayWhereTheirPrinterFailsAgain) {
    KitchenTill till;
    till.add(u"tea"_s);
    till.broken = {u"бар"_s};
    std::vector<int> numbers;
    for (const QString& label : {u"№1"_s, u"№2"_s, u"№3"_s}) {
        const SendCounterOrderToKitchenCommand order{{}, label, u"Энд идэх"_s, till.order()->lines};
        EXPECT_FALSE(waitFor(till.host.carryOut(order)));
        numbers.push_back(till.dispatch().entries.back().number);
    }
    till.broken.clear();
    // The printer takes one more page and then runs out of paper, so the retry of three tickets
    // succeeds for the first and fails for the other two.
    till.endsAfter = 1;
    till.problem = PrintProblem::noPaper;
    waitFor(till.host.carryOut(RetryKitchenDispatchCommand{{}, numbers}));
    // The two that failed stay in front in their old order, and the printed one moves behind them.
    EXPECT_EQ(till.log(), (QStringList{u"Бар: цаас дууссан"_s, u"Бар: цаас дууссан"_s, u"Илгээлээ: Бар"_s}));
    EXPECT_EQ(till.dispatch().entries[0].ticket, u"№2"_s);
}

TEST(KitchenCounter, WhatTheEndOfTheProgramCutShortIsPrintedAfterIt) {
    KitchenTill till;
    till.add(u"buuz"_s);
    till.add(u"tea"_s);
    till.broken = {u"Гал тогоо"_s, u"бар"_s};
    till.problem = PrintProblem::noPaper;
    const SendCounterOrderToKitchenCommand order{{}, u"№7"_s, u"Энд идэх"_s, till.order()->lines};
    EXPECT_FALSE(waitFor(till.host.carryOut(order)));
    // The cashier has told the cook.
    till.host.write(DismissKitchenDispatchCommand{{}, {till.dispatch().entries[0].number}});
    till.broken.clear();
    KitchenDispatch later(till.database, till.host);
    later.resume();
    until([&] { return !later.state()->busy; });
    EXPECT_EQ(till.jobs, QStringList{u"бар: ZEQ kitchen 7"_s});
    EXPECT_EQ(till.repeated, QStringList{u"ZEQ kitchen 7"_s}) << "it may lie there already";
    EXPECT_TRUE(readOwedTickets(till.database).empty());
}

/// Or the clock was wrong, and Windows has set it: only a person knows.
TEST(KitchenCounter, WhatLaySomeHoursIsPrintedWhenSomebodySaysSo) {
    ManualClock clock(*parseIso(u"2026-12-31T04:00:00Z"_s));
    KitchenTill till;
    till.add(u"tea"_s);
    till.broken = {u"бар"_s};
    const SendCounterOrderToKitchenCommand order{{}, u"№7"_s, u"Энд идэх"_s, till.order()->lines};
    EXPECT_FALSE(waitFor(till.host.carryOut(order)));
    till.broken.clear();
    // In the test above resume printed a fresh ticket by itself. After 61 minutes it merely lists
    // the ticket and leaves the decision to a person.
    clock.advance(61min);
    KitchenDispatch later(till.database, till.host);
    later.resume();
    settle();
    EXPECT_EQ(till.jobs, QStringList());
    ASSERT_EQ(later.state()->entries.size(), 1u);
    EXPECT_EQ(later.state()->entries[0].ticket, u"№7"_s);
    // The retry goes to the second dispatch, whose entries have numbers of their own.
    waitFor(later.retry({later.state()->entries[0].number}));
    EXPECT_EQ(till.jobs, QStringList{u"бар: ZEQ kitchen 7"_s});
    EXPECT_TRUE(readOwedTickets(till.database).empty());
}

/// The register sends nothing to any kitchen.
TEST(KitchenStations, ADishAtTheRegisterSaysThatNobodyHearsOfIt) {
    KitchenTill till;
    // The hint needs a dish with a station and a sale mode besides the register from which dishes
    // are cooked. The loaf fails the first condition, the branch with the register alone the
    // second.
    struct {
        const char* channels;
        const char16_t* product;
        bool says;
    } const cases[] = {{R"(["register","table"])", u"tea", true},
                       {R"(["register","counter"])", u"tea", true},
                       {R"(["register","table"])", u"loaf", false},
                       {R"(["register"])", u"tea", false}};
    for (const auto& one : cases) {
        till.database.run("UPDATE mirror_branches SET sales_channels = ?", QString::fromUtf8(one.channels));
        const Product& product = *till.catalog.products->find(QString::fromUtf16(one.product));
        const SaleOrder order{.lines = {{.product = product}}};
        // An empty text means that there is nothing to say, hence the negation.
        EXPECT_EQ(uncookedText(till.host, order).isEmpty(), !one.says) << one.channels;
    }
}

TEST(KitchenSoldOut, ADishIsMarkedAndSoldAgain) {
    KitchenTill till;
    const auto& soldOut = till.host.answer(SoldOutItemsQuery{});
    // Asked once and held by reference: both changes below have to show in this same answer.
    till.host.write(SetItemSoldOutChange{{}, u"soup"_s});
    EXPECT_TRUE(soldOut->contains(u"soup"_s));
    EXPECT_EQ(till.queued().back()["staff_id"], "saraa");
    // The last value takes the mark away again; left out, as in the first change, it sets it.
    till.host.write(SetItemSoldOutChange{{}, u"soup"_s, false});
    EXPECT_TRUE(soldOut->isEmpty());
}
