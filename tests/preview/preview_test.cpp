/*
 * Runs a whole preview till through the things a visitor may try: selling, returns, reports,
 * lookups, bookings and stock. The fixture has signed the owner in and opened the day before each
 * test, and a further open() replaces the till with a fresh one. Tests act through the host's
 * queries and commands or through the modules, wait for the answers that come later, and then
 * compare what different modules say of the same event. Many of them rest on the past and the
 * goods that the preview is filled with, so a change to that data can change what is expected
 * here.
 */
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog_module.h"
#include "app/core/device_settings.h"
#include "app/core/wrong_clock.h"
#include "app/database/database.h"
#include "app/fiscal/fiscal_module.h"
#include "app/inventory/inventory_module.h"
#include "app/members/member_lookup.h"
#include "app/reports/audit_log.h"
#include "app/reports/report_content.h"
#include "app/reports/reports_module.h"
#include "app/sample/reference_data.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/preview/preview_till.h"

namespace zeq {
namespace {

TEST_F(PreviewTill, SellsWithAReceiptAndReachesNothing) {
    const QDir here;
    // The working folder is listed before and after, hidden entries too, to show that the till
    // leaves no file there.
    const QStringList before = here.entryList(QDir::AllEntries | QDir::Hidden);
    add(u"Латте", 1000);
    add(u"Круассан", 2000);
    EXPECT_EQ(sell(inCash()), QString());
    const auto& filed = *till->host().answer(LastFiledSaleQuery{});
    ASSERT_TRUE(filed);
    EXPECT_FALSE(filed->lottery.isEmpty());

    // Both directions of the sync are run by hand, so the empty request lists below are seen after
    // a real attempt and not just too early.
    waitFor(till->sync().push().pushOnce());
    waitFor(till->sync().pull().pullOnce());
    till->settings().setIdleLockMinutes(7);
    EXPECT_GT(till->sync().summary()->pending, 0) << "what waits for a server waits";
    // Both servers are running and the till was given their addresses, so a request sent to either
    // would be listed.
    EXPECT_TRUE(server.http().requests().empty());
    EXPECT_TRUE(taxService.http().requests().empty());
    EXPECT_EQ(here.entryList(QDir::AllEntries | QDir::Hidden), before);
}

TEST_F(PreviewTill, BeginsAnew) {
    const int before = SaleHistory(till->database()).count();
    add(u"Латте", 1000);
    ASSERT_EQ(sell(inCash()), QString());
    till->settings().setIdleLockMinutes(7);
    open();
    // Time passes between the two openings and the filled-in past may gain a sale by then, hence
    // the leeway of one. The idle lock below has to have lost its 7.
    EXPECT_NEAR(SaleHistory(till->database()).count(), before, 1) << "the same past, up to now";
    EXPECT_NE(*till->settings().idleLockMinutes(), 7);
}

TEST_F(PreviewTill, ASalonBeginsWithItsCalendar) {
    // Without a named business the till starts in another mode, so the booking mode below comes
    // from the salon.
    EXPECT_NE(till->host().answer(ChosenSaleModeState{}).value(), SaleMode::booking);
    open(u"salon"_s);
    EXPECT_EQ(till->host().answer(ChosenSaleModeState{}).value(), SaleMode::booking);
}

TEST_F(PreviewTill, IsTriedAtAnyHour) {
    // Minutes after midnight: 00:01, 09:00 and 23:58, so both edges of the day are tried.
    for (const std::chrono::minutes time : {1min, 540min, 1438min}) {
        // Takes back the last round's offset before now() and today() are read again, or the
        // offsets would add up. At 14:00 the round for 540 minutes then gets 9 h - 14 h = -5 h.
        setClockWrong({});
        setClockWrong(startOfDay(today()) + time - now());
        open();
        EXPECT_TRUE(*till->host().answer(DayOpenQuery{}));
        add(u"Латте", 1000);
        EXPECT_EQ(sell(inCash()), QString()) << time.count();
        EXPECT_EQ(till->tables().reservations().list()->size(), 2u);
    }
}

TEST_F(PreviewTill, MissesNoServerInItsReportsAndItsLog) {
    const ReportRequest request{.path = u"sales"_s, .days = {today(), today()}};
    const ReportReading reading = waitFor(till->reports().answers().read(request));
    EXPECT_EQ(sourceOf(till->host(), request, reading), u"Энэ касс"_s);
    waitFor(till->audit().read());
    // The count is copied after a first read, since the list is read anew once the event is
    // published.
    const size_t before = till->audit().list()->entries.size();
    till->host().publish(AuditEvent{{}, u"branch.updated"_s, u"Төв"_s, {}});
    waitFor(till->audit().read());
    EXPECT_EQ(till->audit().list()->problem, AuditProblem::none);
    EXPECT_EQ(till->audit().list()->entries.size(), before + 1);
}

TEST_F(PreviewTill, HasTwoWeeksBehindItOnWhichAllPagesAgree) {
    Host& host = till->host();
    // Both ends count, so -14 to -1 makes fourteen days, and today is left out because it is still
    // open.
    const DateRange days{today().addDays(-14), today().addDays(-1)};
    const auto closed = host.answer(ClosedDaysQuery{{}, days});
    ASSERT_EQ(closed.size(), 14u);
    EXPECT_TRUE(*host.answer(DayOpenQuery{}));
    Tugriks inDrawer, inHistory;
    for (const ClosedDaySummary& day : closed)
        inDrawer += day.totalSales;
    // One page long enough to hold all sales of the two weeks; a shorter one would make the sums
    // differ.
    const SalesWanted all{.length = 10'000, .days = days};
    const std::vector<LocalReceipt> sales = SaleHistory(till->database()).page(all);
    for (const LocalReceipt& sale : sales) {
        inHistory += sale.totals.due;
        const auto filings = host.answer(FilingsOfSaleQuery{{}, sale.id});
        // Stops here when a sale has no filing, because back() needs at least one.
        ASSERT_FALSE(filings.empty());
        EXPECT_EQ(filings.back().state, FilingState::accepted);
    }
    EXPECT_GT(sales.size(), 100u);
    // The first of two comparisons: the closed days against the single receipts, then the receipts
    // against the hourly report.
    EXPECT_EQ(inDrawer, inHistory);
    Hundredths inReports;
    for (const TillSum& sum : waitFor(till->reports().sums().read(SumTopic::hours, days)))
        inReports += sum.amount;
    // Reports count in hundredths of a tugrik: 5 000 in the history has to be 500 000 there.
    EXPECT_EQ(inReports, Hundredths(inHistory.value * 100));
    EXPECT_FALSE(host.answer(ReturnsQuery{{}, {}}).empty());
    EXPECT_FALSE(till->bookings().book().between(today(), today().addDays(1)).empty());
    EXPECT_EQ(till->tables().reservations().list()->size(), 2u);
    EXPECT_FALSE(till->inventory().orders().all()->empty());
    EXPECT_GT(till->inventory().consignments().all()->at(0).owed(), Tugriks());
    EXPECT_GT(till->inventory().receipts().count(), 2);
    // An older sale can still be taken back, with its e-receipt.
    const auto sale = std::ranges::find_if(
        sales, [](const LocalReceipt& sale) { return sale.payments[0].kind == PaymentKind::cash; });
    // Takes back the full quantity of the first line of a sale that was paid in cash.
    EXPECT_EQ(refusalOf(request(*sale, {{0, sale->totals.lines[0].line.quantity}})), QString());
}

TEST_F(PreviewTill, SellsAndTakesBackAVisitorsOwnProduct) {
    // The new item needs a classification code, and a search supplies one, so none is fixed here.
    const auto codes =
        waitFor(till->host().answer(FiscalReferenceDataQuery{}).searchClassifications(u"цай"_s));
    ASSERT_FALSE(codes.empty());
    ItemDraft draft;
    draft.name = u"Миний цай"_s;
    draft.classificationCode = codes[0].code;
    draft.taxCategoryIds = {defaultTaxCategoryId(*till->catalog().states().taxCategories)};
    draft.typedPrice = u"4500"_s;
    draft.trackStock = true;
    // saveItem answers with one of several types; a Product means that the item was saved.
    ASSERT_TRUE(std::holds_alternative<Product>(till->catalog().saveItem(draft)));
    add(u"Миний цай", 2000);
    ASSERT_EQ(sell(inCash()), QString());
    const LocalReceipt sale = till->host().answer(SaleHistoryQuery{}).page({1}).at(0);
    // Quantities are in thousandths: two pieces were sold and one comes back.
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    // The return leaves one piece sold, and the product has to be named in today's report.
    const auto sums = waitFor(till->reports().sums().read(SumTopic::products, {today(), today()}));
    EXPECT_TRUE(std::ranges::any_of(sums, [](const TillSum& sum) { return sum.name == u"Миний цай"; }));
}

TEST_F(PreviewTill, LooksUpWhatAServerWould) {
    FiscalReferenceData& lists = till->host().answer(FiscalReferenceDataQuery{});
    EXPECT_EQ(waitFor(lists.lookupTaxpayer(QString::fromLatin1(sample::taxpayers()[1].code))).status,
              TaxpayerLookupStatus::found);
    EXPECT_FALSE(waitFor(lists.districts()).empty());
    waitFor(till->sync().pull().pullOnce());
    // The library may still be filling after the pull has ended, so the search is repeated until
    // it finds something.
    until([&] { return !till->catalog().library().search(u"кола"_s).empty(); });
    const auto sets = waitFor(till->catalog().starterSets().list());
    ASSERT_TRUE(sets && !sets->empty());
    // A reference to the catalog's state, read through anew at each use, so the second check sees
    // the categories that the starter set added.
    const auto& categories = till->catalog().states().categories;
    EXPECT_FALSE(missingCategories(sets->front(), *categories).empty());
    EXPECT_TRUE(till->catalog().addStarterSet(sets->front()));
    EXPECT_TRUE(missingCategories(sets->front(), *categories).empty());
    const auto drinks = std::ranges::find(*categories, u"Ус, ундаа"_s, &ProductCategory::name);
    EXPECT_TRUE(waitFor(till->catalog().suggestClassification({{}, drinks->id})).code);
}

TEST_F(PreviewTill, TakesTheCompanyAndTheGoodsThatAVisitorBringsAlong) {
    FiscalReferenceData& lists = till->host().answer(FiscalReferenceDataQuery{});
    EXPECT_EQ(waitFor(lists.lookupMerchant(u"61122338899"_s)).status, TaxpayerLookupStatus::found);
    // The visitor may type what he likes, so each of these has to bring at least one
    // classification.
    for (const QString& name : {u"миний цай"_s, u"эрэгтэй цамц"_s, u"хъкщ"_s})
        EXPECT_FALSE(waitFor(lists.searchClassifications(name)).empty()) << name.toStdString();
}

TEST_F(PreviewTill, KnowsItsGuestsAtTheFrontDesk) {
    const MemberProfile member = till->host().answer(MembersQuery{})->front();
    // The second search has just the last six digits: 99112233 would be sought as 112233.
    const FindMembersByPhoneCommand find{{}, member.phone}, findByEnd{{}, phoneDigits(member.phone).right(6)};
    const auto found = waitFor(till->host().carryOut(find));
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(waitFor(till->host().carryOut(findByEnd)), found);
    const MemberVisitsCommand ask{{}, member.id};
    // The visits listed one by one must be as many as the number shown with the member.
    EXPECT_EQ(qint64(waitFor(till->host().carryOut(ask)).size()), found[0].visits);
    const FindMembersByPhoneCommand stranger{{}, u"99000000"_s};
    EXPECT_TRUE(waitFor(till->host().carryOut(stranger)).empty());
}

TEST_F(PreviewTill, KnowsWhatTheShopSells) {
    EXPECT_GT(till->host().answer(CatalogProductsQuery{})->size(), 50u);
    // An exact count, unlike its neighbours: a member added to the preview's data has to be
    // counted here too.
    EXPECT_EQ(till->host().answer(MembersQuery{})->size(), 15u);
    EXPECT_GT(till->tables().branchTables().size(), 5u);
}

}  // namespace
}  // namespace zeq
