/*
 * Checks the way of figures from the server's answers and the till's own rows to the texts of the
 * reports and the audit log. The first tests need no till: they parse answers, count days and
 * taxes and build report content from given sums. Those on ReportServer run a joined till against
 * a played server, where reports are read in portions, kept for a while and asked for again. They
 * lose, delay or overtake requests on purpose and compare what is shown with what was sold.
 */
#include "app/admin/branch_office.h"
#include "app/database/outbox.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/sync.h"
#include "app/reports/audit_log.h"
#include "app/reports/report_answers.h"
#include "app/reports/report_board.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"
#include "app/reports/report_period.h"
#include "app/reports/reports_module.h"
#include "app/reports/tax_summary.h"
#include "app/server/till_access.h"
#include "app/sync/sync.h"
#include "tests/reports/busy_month.h"

namespace zeq {
namespace {

// The text has to be valid JSON, because the result of parsing is used unchecked. A valid text of
// the wrong shape, such as an empty array, goes on to parseReportAnswer() and makes it throw.
ReportAnswer answerOf(const char* report) {
    return parseReportAnswer(Json{{"report", *parseJson(report)}});
}

TEST(ReportAnswer, ReadsMeasuresAsTheyAreMeant) {
    // A value is there for counts and for whole tugriks, hundredths only for money. 1500 with
    // exponent 0 is 150000 hundredths; with exponent 2 it is 1500 of them and no whole value; with
    // exponent 3 it is neither. A partial amount without an exponent counts as whole tugriks, so
    // 12 gives 1200.
    const struct {
        const char* measure;
        std::optional<qint64> value;
        std::optional<qint64> hundredths;
    } cases[] = {
        {R"("amount":{"amount":1500,"exponent":0})", 1500, 150000},
        {R"("amount":{"amount":1500,"exponent":2})", {}, 1500},
        {R"("amount":{"amount":1500,"exponent":3})", {}, {}},
        {R"("count":7)", 7, {}},
        {R"("partial":{"observed_amount":{"amount":12}})", 12, 1200},
        {R"("partial":{"observed_count":3})", 3, {}},
    };
    for (const auto& each : cases) {
        // The row is copied out of the answer, which is gone at the end of this statement together
        // with the text it was read from.
        const ReportRow row =
            answerOf(
                (R"({"rows":[{"measures":[{"key":"a",)" + QByteArray(each.measure) + "}]}]}").constData())
                .rows[0];
        EXPECT_EQ(row.value(u"a"_s), each.value) << each.measure;
        const auto hundredths = row.hundredths(u"a"_s);
        EXPECT_EQ(hundredths ? std::optional(hundredths->value) : std::nullopt, each.hundredths)
            << each.measure;
    }
    // A count in quotes is refused as a whole answer rather than read as 7 or left out.
    EXPECT_THROW(answerOf(R"({"rows":[{"tallies":[{"key":"a","count":"7"}]}]})"), Failure);
    EXPECT_THROW(answerOf("[]"), Failure);
    // A till without a name is told of by the general word, so the notice still names two.
    const ReportAnswer empty = answerOf(R"({"coverage":{"missing":[{"display_name":"Касс 2"},{}]}})");
    EXPECT_TRUE(empty.rows.empty());
    EXPECT_EQ(missingTillsNotice(empty.coverage), u"Касс 2, Касс ороогүй"_s);
    // A measure that is missing means nothing was sold and reads as zero. One that is there
    // without an amount, as in the next check, is unknown and gets a dash.
    EXPECT_EQ(moneyText(moneyOrZero(answerOf(R"({"rows":[{}]})").rows[0], u"a"_s)), u"0 ₮"_s);
    EXPECT_EQ(moneyText(moneyOrZero(answerOf(R"({"rows":[{"measures":[{"key":"a"}]}]})").rows[0], u"a"_s)),
              u"—"_s);
}

TEST(ReportPeriod, CountsDaysOfUlaanbaatar) {
    const QDate day(2025, 3, 1);
    const DateRange yesterday = ReportPeriodChoice{.preset = ReportPeriod::yesterday}.days(day);
    // Ulaanbaatar is 8 hours ahead of UTC, so 28 February begins there at 16:00 UTC on the 27th.
    // The last day of a range belongs to it, which is why its end is the start of the day after.
    EXPECT_EQ(isoText(startOfDay(yesterday.start)), u"2025-02-27T16:00:00.000Z"_s);
    EXPECT_EQ(isoText(startOfDay(yesterday.end.addDays(1))), u"2025-02-28T16:00:00.000Z"_s);
    // The seven days include the day itself: six from 23 to 28 February and 1 March.
    EXPECT_EQ(ReportPeriodChoice{.preset = ReportPeriod::last7Days}.days(day).start, QDate(2025, 2, 23));
}

TEST(TaxSummary, CountsGoodsWithTwoTaxesOnce) {
    LocalReceipt sale;
    // 1120 is 1000 for the goods, 100 for 10% VAT and 20 for 2% city tax. Both taxes lie on the
    // same 1000, so the taxed base is 100000 hundredths and not twice that.
    SaleLineTotals line{.payable = Tugriks(1120)};
    line.line.product.taxCategoryIds = {u"vat"_s, u"city"_s};
    sale.totals.lines = {line};
    sale.totals.taxes = {{{.id = u"vat"_s, .code = u"VAT"_s, .rate = BasisPoints(1000)}, Hundredths(10000)},
                         {{.id = u"city"_s, .code = u"CITY"_s, .rate = BasisPoints(200)}, Hundredths(2000)}};
    TaxSummary taxes = taxesOfSale(sale);
    EXPECT_EQ(taxes.vat.owed() + taxes.cityTax.owed(), Hundredths(12000));
    EXPECT_EQ(taxes.taxedBase, Hundredths(100000));
    EXPECT_EQ(taxes.vat.base, Hundredths(100000));
    taxes += taxesOfReturn({.lines = {{.lineIndex = 0, .amount = Tugriks(1120)}, {.lineIndex = 7}}}, sale);
    EXPECT_EQ(taxes.taxedBase, Hundredths());
    EXPECT_EQ(taxes.vat.owed(), Hundredths());
}

TEST(ReportTexts, AreThoseOfPeople) {
    EXPECT_EQ(roundedShareText(2, 3), u"67%"_s);
    // Without a whole there is no share: a dash stands in place of a division by zero.
    EXPECT_EQ(roundedShareText(5, 0), u"—"_s);
    EXPECT_EQ(basisPointsText(5), u"0.05%"_s);
    EXPECT_EQ(averageOf(Tugriks(10), 3), Tugriks(3));
    EXPECT_EQ(taxText(Hundredths(1250)), u"12.50 ₮"_s);
    EXPECT_EQ(taxText(Hundredths(1200)), u"12 ₮"_s);
    // -1.2345 lies halfway between -1.234 and -1.235, and a half is rounded away from zero. A
    // comma, as in the next check, is not taken for a decimal point.
    EXPECT_EQ(parseDecimalToThousandths(u"-1.2345"_s), Thousandths(-1235));
    EXPECT_EQ(parseDecimalToThousandths(u"1,5"_s), std::nullopt);
}

// By card more went back than came.
TEST(MoneyReport, SharesOutWhatCameIn) {
    const Host host;
    // Only 750 and 250 came in, so the whole is 1000 and the shares are 75% and 25%. Measured
    // against what is left after the refund, 100, cash alone would be 750%.
    const std::vector<TillSum> payments{
        {.key = u"Бэлэн"_s, .amount = Hundredths(750'00)},
        {.key = u"QPay"_s, .amount = Hundredths(250'00)},
        {.key = u"Карт"_s, .part = u"refund"_s, .amount = Hundredths(900'00)},
    };
    const ReportInputs inputs{.host = host, .sums = {{SumTopic::payments, payments}}};
    const ReportContent content = moneyReport().tabs.front().content(inputs);
    const auto& shares = std::get<ReportChart>(content.side.at(1).section);
    QStringList texts;
    for (const ChartValue& value : shares.values)
        texts << shares.format(value.value);
    EXPECT_EQ(texts, (QStringList{u"75%"_s, u"25%"_s}));
    EXPECT_EQ(shares.whole, 1000);
}

/// What was typed wrongly and taken back never came in; money by phone has a request and an entry.
TEST(TillSums, ARepaymentCountsOnceUnlessItWasTakenBack) {
    Database database(u":memory:"_s);
    // A reversal carries the id of the entry that it takes back in the method's id and has no
    // method name. Repayments are entered with a minus, since they lower the loan.
    const auto enter = [&](const QString& id, const char16_t* type, qint64 amount,
                           const QString& reversed = {}) {
        database.insert(LocalLoanEntryRow{.id = id,
                                          .customerId = u"bat"_s,
                                          .amount = Tugriks(amount),
                                          .type = QString::fromUtf16(type),
                                          .methodName = reversed.isEmpty() ? u"QPay"_s : QString(),
                                          .methodId = reversed,
                                          .occurredAt = now(),
                                          .recordedAt = now(),
                                          .registration = readRegistrationId(database)});
    };
    enter(u"stays"_s, u"repayment", -100);
    // The same 100 as the entry above, seen from the side of the phone payment. Counting both
    // would give 200.
    database.insert(LocalPaymentRequestRow{.reference = u"r"_s,
                                           .methodName = u"QPay"_s,
                                           .amount = Tugriks(100),
                                           .purpose = u"repayment"_s,
                                           .state = u"confirmed"_s,
                                           .startedAt = now(),
                                           .registration = readRegistrationId(database)});
    enter(u"wrong"_s, u"repayment", -20);
    enter(u"back"_s, u"reversal", 20, u"wrong"_s);
    enter(u"kept"_s, u"repayment", -3);
    enter(u"refused"_s, u"reversal", 3, u"kept"_s);
    // The outbox record shares its id with the reversal and says that the server refused it. The
    // repayment of 3 therefore still counts: 100 + 3, while the 20 were really taken back.
    database.insert(OutboxRecordRow{.operationId = u"refused"_s, .state = u"rejected"_s});
    TillSums sums(database);
    Hundredths paid;
    for (const TillSum& sum : waitFor(sums.read(SumTopic::payments, {today(), today()})))
        paid += sum.amount;
    EXPECT_EQ(paid, Hundredths(103'00));
}

/// A till whose owner asks for the log and for reports.
class ReportServer : public JoinedTill {
  protected:
    /// How often tills have read this path.
    qint64 timesRead(const QByteArray& path) {
        // The path is looked for in the body and not in the address, as the reads go through one
        // common address and name what they want inside.
        return std::ranges::count_if(server.http().requests(),
                                     [&path](const auto& request) { return request.body.contains(path); });
    }
    void send() {
        // A push is started in every turn, because a single one can fail or leave records behind.
        until([&] {
            till->sync().push().start();
            return till->sync().summary()->pending == 0;
        });
    }
};

TEST_F(ReportServer, TellsALongLogInFivePages) {
    // The newest of these is an hour old, so whatever the test does itself stands above them. 600
    // are more than the log takes in: it stops at 500, five portions of a hundred.
    for (int n = 0; n < 600; ++n) {
        server.cafe().book.put(u".audit"_s, QString::number(n),
                               {{"occurred_at", isoText(now() - std::chrono::minutes(n + 60))},
                                {"action", "device.updated"},
                                {"actor_type", "staff"}});
    }
    AuditLog& log = till->audit();
    PinSignIn& signIn = till->access().pinSignIn();
    signIn.choosePinPerson(shop::sampleId(u"staff-owner"_s));
    signIn.setPinDigits(u"1111"_s);
    run(signIn.submitPinSignIn());
    waitFor(log.read());
    EXPECT_EQ(log.list()->entries.size(), 500u);
    EXPECT_EQ(timesRead("/audit/entries"), 5);
    EXPECT_EQ(log.list()->since, log.list()->entries.back().time) << "there are more";

    // What was refused here the server never hears; what it was sent it tells itself.
    till->host().publish(AuditEvent{{}, u"settings.denied"_s, u"Салбар"_s, {}, AuditOutcome::denied});
    EXPECT_FALSE(till->branches().save(till->host().answer(BranchListQuery{})->back()));
    // The 500 read before and the two from this till, with the newest first: the saved branch
    // stands above the denied settings.
    until([&] { return log.list()->entries.size() == 502; });
    EXPECT_EQ(auditActionText(log.list()->entries[0]), u"Салбар өөрчилсөн: Зайсангийн салбар"_s);
    EXPECT_EQ(auditActionText(log.list()->entries[1]), u"Зөвшөөрөлгүй тохиргоо нээхийг оролдсон: Салбар"_s);
    send();
    waitFor(log.read());
    const auto& entries = log.list()->entries;
    // After the push the server tells of the change to the branch as well. The till's own entry
    // has to make way for it, or the same change would be listed twice.
    EXPECT_EQ(std::ranges::count(entries, u"branch.updated"_s, &AuditEntry::action), 1);
    EXPECT_EQ(std::ranges::count(entries, u"settings.denied"_s, &AuditEntry::action), 1);

    openTill();
    // Reached through the till again: the log and the entries above belong to the one before the
    // start.
    waitFor(till->audit().read());
    const auto& kept = till->audit().list()->entries;
    EXPECT_EQ(std::ranges::count(kept, u"settings.denied"_s, &AuditEntry::action), 1)
        << "it outlives a night";
}

TEST_F(ReportServer, KeepsWhomAChangeWasAbout) {
    PinSignIn& signIn = till->access().pinSignIn();
    signIn.choosePinPerson(shop::sampleId(u"staff-owner"_s));
    signIn.setPinDigits(u"1111"_s);
    run(signIn.submitPinSignIn());
    const auto told = [&] {
        QStringList texts;
        for (const AuditEntry& entry : till->audit().list()->entries)
            if (entry.action == u"branch.updated") texts << auditActionText(entry);
        return texts;
    };
    // Two in a row: each keeps its own name.
    const std::vector<Branch> branches = *till->host().answer(BranchListQuery{});
    ASSERT_GE(branches.size(), 2u);
    for (const Branch& branch : {branches.front(), branches.back()})
        EXPECT_FALSE(till->branches().save(branch));
    until([&] { return told().size() == 2; });
    // Kept from before the push, when the entries were still the till's own and knew the names of
    // the branches. The texts must be the same once the server's entries have taken their place.
    const QStringList before = told();
    // Somebody does the same at another till.
    server.cafe().book.put(u".audit"_s, u"other"_s,
                           {{"occurred_at", isoText(till->audit().list()->entries[0].time + 1s)},
                            {"action", "branch.updated"},
                            {"actor_type", "staff"}});
    send();
    waitFor(till->audit().read());
    // The change from the other till is a second newer and comes first. Nothing here knows which
    // branch it was about, so it stays without a name and must not borrow one from its neighbours.
    EXPECT_EQ(told(), QStringList(u"Салбар өөрчилсөн"_s) + before);
    EXPECT_TRUE(std::ranges::none_of(till->audit().list()->entries, [](const AuditEntry& entry) {
        return entry.id.startsWith(u"audit-local") && entry.action == u"branch.updated";
    })) << "the server has told of them";
}

TEST_F(ReportServer, TellsAllThatASupermarketSells) {
    constexpr int kinds = 5000, inOrder = 500;
    qint64 total = 0;
    const auto sell = [&](int first, int end, qint64 price) {
        Json lines = Json::array();
        qint64 sum = 0;
        // Each kind has a price of its own, so the order by sales is definite: two pieces of kind
        // 0 bring 2, two of the last kind bring 10000.
        for (int kind = first; kind < end; ++kind) {
            lines.push_back({{"product_id", u"goods-"_s + QString::number(kind)},
                             {"quantity", "2"},
                             {"unit_price", shop::moneyJson(price + kind)}});
            sum += 2 * (price + kind);
        }
        server.cafe().book.put(u".order"_s, newUuidV7(),
                               {{"created_at", isoText(now())},
                                {"branch_id", till->host().answer(CurrentBranchQuery{})->id},
                                {"state", "completed"},
                                {"total", sum},
                                {"lines", lines}});
        total += sum;
    };
    // Ten orders with 500 lines each, so every kind is sold once and makes one row.
    for (int first = 0; first < kinds; first += inOrder)
        sell(first, first + inOrder, 1);
    ReportBoard board(till->reports(), nullptr);
    const ReportDefinition report = goodsReport();
    board.show(report.tabs.front(), {.days = {today(), today()}});
    // The least sold one becomes the most sold while the list comes, and a portion is lost.
    until([&] { return timesRead("/reports/items") == 3; });
    // Two more pieces of kind 0 bring 2000000 and lift it from the end of the list to its top.
    // Portions read before and after this no longer fit together: one kind could come twice and
    // another not at all.
    sell(0, 1, 1'000'000);
    server.http().fail(u"/v1/sync/read"_s, Fault::dropped());
    // A server that takes more than a minute for them isn't waited for, and its answer counts all the same.
    const auto rowsNow = [&] {
        return std::get<ReportTable>(board.content().value()->sections.front()).rows;
    };
    until([&] {
        const auto& shown = *board.content();
        return shown && !shown->isWaiting && rowsNow().size() == size_t(kinds);
    });
    const ReportResult& content = **board.content();
    const auto rows = rowsNow();
    double sum = 0;
    for (const auto& row : rows)
        sum += row.cells.back().value.value_or(0);
    // With 5000 rows a kind that is missing and one that is doubled would cancel out in the
    // number; the sum shows it.
    EXPECT_EQ(qint64(sum), total);
    EXPECT_EQ(std::get<ReportHeadline>(content.side.front().section).value, u"5000 төрөл"_s);
}

TEST_F(ReportServer, IsMissedByTheComparisonForTheReasonThatHolds) {
    using enum ReportReading::State;
    const auto told = [this](ReportReading::State state) {
        // A reading with a state and no answer is all that the page gets, so the note can depend
        // only on why the answer is missing.
        const ReportInputs inputs{.host = till->host(), .readings = {{state, {}}}};
        const ReportContent content = branchesReport().tabs.front().content(inputs);
        return std::get<ReportNote>(content.sections.front()).text;
    };
    EXPECT_TRUE(told(signInNeeded).contains(u"эзэмшигч нэвтэрсэн"_s));
    EXPECT_TRUE(told(failed).contains(u"сервертэй холбогдсон"_s));
}

TEST_F(ReportServer, NeverShowsLessThanTheTillHasSoldWhileThatIsBeingSent) {
    const auto sell = [this] {
        add(u"Кола 0.5 л", 1000);
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        waitFor(till->host().carryOut(
            CompleteSaleCommand{{}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}}));
    };
    sell();
    send();
    // Kept so that the server comes back at the same port, where the till goes on looking for it.
    const quint16 port = server.http().port();
    server.stop();
    // One sale is with the server and three are only at the till. At 2500 each they make 10 000,
    // which is the one sum that may ever be shown.
    for (int n = 0; n < 3; ++n)
        sell();
    ReportBoard board(till->reports(), nullptr);
    const ReportDefinition report = financeReport();
    std::set<QString> shown;
    // The watch is set before the board shows anything and collects every headline, so a wrong sum
    // that stands there for a moment isn't missed. The set has to end with a single value.
    const Watch watch = board.content().watch([&] {
        for (const ReportSection& section : board.content().value()->sections)
            if (const auto* sum = std::get_if<ReportHeadline>(&section)) shown.insert(sum->value);
    });
    // The variable hides the function of the same name even in its own initialiser, which is why
    // the namespace is written out.
    const ReportTab today{.days = {zeq::today(), zeq::today()}};
    board.show(report.tabs.front(), today);
    until([&] { return !shown.empty(); });

    server.start(port);
    // Slow pushes stretch the time in which some sales are counted by the server and some only by
    // the till.
    server.http().fail(u"/v1/sync/push"_s, Fault::late(500ms), 10);
    // Lets the faults below be set once, at the first turn with no uncounted sales. Set again in
    // each turn they would keep every answer from coming.
    bool areCounted = false;
    until([&] {
        // The first questions about all of them are lost.
        if (till->host().answer(SyncSummaryQuery{})->uncountedSales == 0 && !std::exchange(areCounted, true))
            server.http().fail(u"/v1/sync/read"_s, Fault::dropped(), 6);
        till->sync().push().start();
        board.show(report.tabs.front(), today);
        // The name of the branch as the source means that the figures now come from the server and
        // no longer from the till itself.
        return board.content().value()->source == till->host().answer(CurrentBranchQuery{})->record->name;
    });
    EXPECT_EQ(shown, std::set{u"10 000 ₮"_s});
}

TEST_F(ReportServer, IsAskedAgainAfterHalfAMinuteAndAfterEachPush) {
    ReportAnswers& answers = till->reports().answers();
    const ReportRequest request{.path = u"sales"_s, .days = {today(), today()}};
    // Counts what has reached the server, not the calls of answer(), which may be met from an
    // answer that is kept.
    const auto countAsked = [&] { return timesRead("/reports/sales"); };
    const auto answered = [&] {
        until([&] { return answers.answer(request).answer != nullptr; });
        // Gives a needless second request the time to reach the server before the requests are
        // counted.
        settle();
        return countAsked();
    };
    EXPECT_EQ(answered(), 1);
    EXPECT_EQ(answered(), 1);
    // However soon one push follows another.
    ManualClock clock(now());
    // The number is both the round and the sales that the server must have counted by then. The
    // old answer may still be given for a while, so its figure is waited for and not checked at
    // once.
    for (const qint64 receipts : {1, 2}) {
        add(u"Кола 0.5 л", 1000);
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        waitFor(till->host().carryOut(
            CompleteSaleCommand{{}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}}));
        send();
        until([&] {
            const ReportReading reading = answers.answer(request);
            return reading.answer && !reading.answer->rows.empty() &&
                   reading.answer->rows[0].value(u"orders.completed_count"_s) == receipts;
        });
    }
    // The count is taken before the question, and only a request beyond it ends the wait. An
    // answer from what is kept would let the wait run out.
    const auto isAskedAgain = [&] {
        const auto asked = countAsked();
        answers.answer(request);
        until([&] { return countAsked() > asked; });
    };
    // Just over the half minute for which an answer is kept.
    clock.advance(31s);
    isAskedAgain();

    // The server tells each person what they may know.
    till->access().lock();
    PinSignIn& signIn = till->access().pinSignIn();
    signIn.choosePinPerson(shop::sampleId(u"staff-owner"_s));
    signIn.setPinDigits(u"1111"_s);
    run(signIn.submitPinSignIn());
    // The kept answer was given to whoever was signed in before. It must be gone at once, even
    // though it isn't old yet.
    EXPECT_FALSE(answers.answer(request).answer);
    isAskedAgain();
}

}  // namespace
}  // namespace zeq
