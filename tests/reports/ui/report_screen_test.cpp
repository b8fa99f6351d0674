/*
 * Tests the report screens in a window, from a single figure to whole evenings of use. Sales come
 * from the days that BusyMonth lives through or are written straight into the server's book, where
 * the till finds them only by asking. The server is then slowed down, made to refuse or stopped.
 * Two things are read from the screen: the net sales and the caption, which says whose figures
 * these are. Answers come in their own time, so the tests wait with until() for what should show.
 */
#include "app/reports/ui/report_screen.h"
#include "app/admin/branch.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/drawer/drawer.h"
#include "app/kit/marks/label.h"
#include "app/printing/hardware_module.h"
#include "app/reports/reports_module.h"
#include "tests/kit/shown_stage.h"
#include "tests/reports/busy_month.h"
#include "tests/support/pictures.h"

namespace zeq {
namespace {

class ReportScreens : public PagesOf<BusyMonth> {
  protected:
    // The id has to be that of a report definition, as the result of the search isn't checked.
    void open(const QString& report) {
        const auto& all = reportDefinitions();
        const auto found = std::ranges::find(all, report, &ReportDefinition::id);
        PagesOf::open(new ReportScreen(till->reports(), *found));
    }
    void picture(const QString& name) {
        keepPictures(u"report-"_s + name, window->stage, window->theme,
                     {{1366, 768}, {1024, 768}, {600, 960}});
    }

    /// At another till of the branch, an hour ago.
    void sellElsewhere(qint64 total, QString branch = {}) {
        // No branch means the till's own. One piece at the price of the total makes an order whose
        // line and total agree. Being an hour old, a sale made shortly after midnight would belong
        // to yesterday.
        if (branch.isEmpty()) branch = till->host().answer(CurrentBranchQuery{})->id;
        server.cafe().book.put(
            u".order"_s, newUuidV7(),
            {{"created_at", isoText(now() - 1h)},
             {"branch_id", branch},
             {"state", "completed"},
             {"total", total},
             {"lines", {{{"product_id", "p"}, {"quantity", "1"}, {"unit_price", shop::moneyJson(total)}}}}});
    }
    QString netSales() { return textOf(u"statement-net-income-value"_s); }
    // The period is set first, so that the screen opens with today and not with what was chosen
    // before.
    void openToday() {
        till->reports().period(u"finance"_s).set({.preset = ReportPeriod::today});
        open(u"finance"_s);
    }

    /// Time that goes by while nobody waits for the server: a question that was on its way would have taken
    /// all of it.
    void pass(ManualClock& clock, milliseconds time) {
        until([&] { return !till->reports().answers().isAsking(); });
        settle();
        clock.advance(time);
    }
};

TEST_F(ReportScreens, StayOpenAndStayTrue) {
    // Ten minutes before midnight, so that the steps below cross it: twice 33 s and 10 min lead to
    // 00:01:06. Each 33 s are enough for the open screen to ask again.
    ManualClock clock(startOfDay(today()) + 23h + 50min);
    sellElsewhere(1000);
    openToday();
    until([&] { return netSales() == u"1 000 ₮"_s; });
    sellElsewhere(500);
    pass(clock, 33s);
    until([&] { return netSales() == u"1 500 ₮"_s; });
    // One lost question changes nothing but the caption.
    server.http().fail(u"/v1/sync/read"_s, Fault::answer({500, "{}"}), 1000);
    pass(clock, 33s);
    until([&] { return textOf(u"report-source"_s).contains(u"сервер уншигдсангүй"_s); });
    EXPECT_EQ(netSales(), u"1 500 ₮"_s);
    // The server still fails and a new day has begun, so the old figures would be yesterday's. The
    // screen falls back on this till, which has sold nothing itself.
    pass(clock, 10min);
    until([&] { return textOf(u"report-source"_s).startsWith(u"Энэ касс"_s); });
    EXPECT_EQ(netSales(), u"0 ₮"_s) << "midnight is over";
    server.http().clearFaults();
    pass(clock, 33s);
    until([&] { return !textOf(u"report-source"_s).startsWith(u"Энэ касс"_s); });
    // Whoever comes back after hours finds today.
    window->stage.findChild<ReportScreen*>()->hide();
    pass(clock, 3h);
    // It is past three by now, so a sale of an hour ago is on the new day. Only these 300 may
    // show, and not 1 800 with the evening's sales.
    sellElsewhere(300);
    window->stage.findChild<ReportScreen*>()->show();
    until([&] { return netSales() == u"300 ₮"_s; });
}

TEST_F(ReportScreens, OtherBranchesAreForWhoeverMaySeeThem) {
    const auto& branches = *till->host().answer(BranchListQuery{});
    sellElsewhere(1000);
    // branches[0] is the till's own, so this sale is another's and mustn't be in the 1 000 below.
    sellElsewhere(500, branches[1].id);
    openToday();
    until([&] { return netSales() == u"1 000 ₮"_s; });
    EXPECT_TRUE(window->spot(u"report-filter-branch-field"_s));
    // The ready-made cashier signs in while the page stands open.
    signInAs("staff-cashier", u"4444"_s);
    // Whatever is stored as the cashier's choice mustn't widen what the cashier may see.
    till->reports().branch(shop::sampleId(u"staff-cashier"_s)).set(everyBranch);
    openToday();
    settle();
    // An empty screen would pass the checks below as well, so the caption has to be there first.
    until([&] { return !textOf(u"report-source"_s).isEmpty(); });
    EXPECT_FALSE(window->spot(u"report-filter-branch-field"_s));
    EXPECT_FALSE(textOf(u"report-source"_s).startsWith(u"Бүх салбар"_s));
    EXPECT_NE(netSales(), u"1 500 ₮"_s);
}

TEST_F(ReportScreens, ShowOneBranchOrTheWholeBusiness) {
    const auto& branches = *till->host().answer(BranchListQuery{});
    sellElsewhere(1000);
    sellElsewhere(500, branches[1].id);
    openToday();
    until([&] { return netSales() == u"1 000 ₮"_s; });
    // Goes through the picker as a user would: Return opens it, the typed name narrows it down,
    // and Return takes what is left. It waits for the picker to close, so that the next choice
    // opens a new one.
    const auto choose = [&](const QString& branch) {
        window->spot(u"report-filter-branch-field"_s).focus();
        window->key(Qt::Key_Return);
        waitToSee(u"picker-rows"_s);
        typeInto(static_cast<KitTextField*>(window->spot(u"picker-search"_s).widget), branch);
        window->key(Qt::Key_Return);
        until([&] { return !window->spot(u"picker-rows"_s); });
    };
    choose(branches[1].name);
    until([&] { return netSales() == u"500 ₮"_s; });
    EXPECT_TRUE(textOf(u"report-source"_s).startsWith(branches[1].name));
    choose(u"Бүх салбар"_s);
    until([&] { return netSales() == u"1 500 ₮"_s; });
    picture(u"all-branches"_s);
    // Without the server nobody knows of the other one.
    server.http().fail(u"/v1/sync/read"_s, Fault::answer({500, "{}"}), 1000);
    // Another period makes the screen ask, as it wouldn't repeat a question answered shortly
    // before.
    till->reports().period(u"finance"_s).set({.preset = ReportPeriod::yesterday});
    choose(branches[1].name);
    until([&] {
        const QString source = textOf(u"report-source"_s);
        return source.startsWith(branches[1].name) && source.contains(u"сервер уншигдсангүй"_s);
    });
    // No figure at all rather than 0 ₮, since this till can't tell what the other branch has sold.
    EXPECT_FALSE(window->spot(u"statement-net-income-value"_s));
}

// The 500 of another branch show without any choice, so the owner began with all of them. A choice
// is stored for each person: the owner's holds for the next report as well, and the manager, who
// has made none, gets the till's branch.
TEST_F(ReportScreens, OpenWithTheWholeBusinessForItsOwnerAndKeepTheirBranch) {
    const auto& branches = *till->host().answer(BranchListQuery{});
    sellElsewhere(500, branches[1].id);
    signInAs("staff-owner", u"1111"_s);
    openToday();
    until([&] { return netSales() == u"500 ₮"_s; });
    till->reports().branch(shop::sampleId(u"staff-owner"_s)).set(branches[1].id);
    open(u"money"_s);
    until([&] { return textOf(u"report-source"_s) == branches[1].name; });
    signInAs("staff-manager", u"2222"_s);
    open(u"money"_s);
    until([&] { return textOf(u"report-source"_s) == branches[0].name; });
}

TEST_F(ReportScreens, SayWhoseFiguresShowWhileASlowServerIsAsked) {
    sellElsewhere(1000);
    openToday();
    until([&] { return netSales() == u"1 000 ₮"_s; });
    // Each answer takes 1.2 s, long enough to look at the screen while it waits.
    server.http().fail(u"/v1/sync/read"_s, Fault::late(1200ms), 1000);
    window->press(u"report-period-yesterday"_s);
    // Gathers each caption that shows on the way. Nothing was sold yesterday, so 0 ₮ tells that
    // the answer is there.
    QSet<QString> sources;
    until([&] {
        sources.insert(textOf(u"report-source"_s));
        return netSales() == u"0 ₮"_s;
    });
    // Until then today's figures stand, so the caption has to keep today's date although yesterday
    // is already chosen.
    const QString before = u"Энх тайваны салбар · %1 · Уншиж байна…"_s.arg(formatSlashDate(today()));
    EXPECT_TRUE(sources.contains(before));
    for (const QString& source : sources)
        EXPECT_FALSE(source.startsWith(u"Энэ касс"_s)) << source.toStdString();
    picture(u"after-waiting"_s);
}

TEST_F(ReportScreens, ShowTheServersFiguresAndThisTillsWithoutIt) {
    liveThrough(lastDay.addDays(-6));
    // Other days each time: what was asked shortly before isn't asked again.
    const struct {
        QString name;
        DateRange days;
        bool isServers;
    } cases[] = {{u"online"_s, {firstDay, lastDay}, true},
                 {u"empty"_s, {firstDay.addDays(-30), firstDay.addDays(-1)}, true},
                 {u"refused"_s, {firstDay, lastDay.addDays(-1)}, false},
                 {u"offline"_s, {firstDay, lastDay.addDays(-2)}, false}};
    // The order matters: neither the refusal nor the stop is undone, so the cases that need the
    // server come first.
    for (const auto& [name, days, isServers] : cases) {
        if (name == u"refused") server.http().fail(u"/v1/sync/read"_s, Fault::answer({403, "{}"}), 1000);
        if (name == u"offline") server.stop();
        for (const ReportDefinition& report : reportDefinitions()) {
            till->reports().period(report.id).set({.preset = {}, .range = days});
            open(report.id);
            for (const ReportTabDefinition& tab : report.tabs) {
                // Such a tab leads to a page of its own, which isn't a report's to show.
                if (!tab.pageId.isEmpty()) continue;
                SCOPED_TRACE((report.id + u' ' + tab.slug + u' ' + name).toStdString());
                // With a single tab there is nothing to press.
                if (report.tabs.size() > 1) window->press(u"report-tab-"_s + tab.slug);
                // A tab without requests asks the server nothing, so there is no caption to wait
                // for.
                if (tab.requests) {
                    until([&] {
                        const QString source = textOf(u"report-source"_s);
                        // An empty caption means that nothing has come yet. After that it has to
                        // name this till in just those cases where the server gave no figures.
                        return !source.isEmpty() && source.startsWith(u"Энэ касс"_s) != isServers;
                    });
                }
                settle();
                picture(u"%1-%2-%3"_s.arg(report.id, tab.slug, name));
            }
        }
    }
}

TEST_F(ReportScreens, AnOwnersEveningByFinger) {
    // The printer's papers land in this folder. It is empty to begin with, so any file in it at
    // the end is the printed day.
    QDir(folder.path()).mkpath(u"printers/bills"_s);
    till->devices().hardware().putPrinter(
        {.id = u"bills"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"bills"_s}});
    liveThrough(lastDay.addDays(-13));
    // Turns back through the calendar until the day is there. It never turns forward, so a day
    // later than what the calendar shows would keep it looking for ever.
    const auto choose = [this](QDate day) {
        const QString key = u"calendar-day-"_s + day.toString(Qt::ISODate);
        while (!window->spot(key))
            window->press(u"calendar-previous"_s);
        window->press(key);
    };

    // One week, and the one before.
    till->reports().period(u"finance"_s).set({.preset = {}, .range = {lastDay.addDays(-6), lastDay}});
    open(u"finance"_s);
    until([&] { return !netSales().isEmpty(); });
    const QString thisWeek = netSales();
    window->press(u"report-range"_s);
    waitToSee(u"calendar-window"_s);
    // First and last day: 13 to 7 days before the end are the seven days right before the week
    // above.
    choose(lastDay.addDays(-13));
    choose(lastDay.addDays(-7));
    window->press(u"calendar-save"_s);
    until([&] { return netSales() != thisWeek; });

    // Who gave what away.
    till->reports().period(u"staff"_s).set({.preset = {}, .range = {firstDay, lastDay}});
    open(u"staff"_s);
    waitToSee(u"report-staff-cashiers-table-row-0"_s);
    window->press(u"report-search"_s);
    // The press on the search has put the focus there, so the whole name goes to the focused
    // widget as the text of one key.
    QKeyEvent name(QEvent::KeyPress, 0, {}, u"номин"_s);
    QCoreApplication::sendEvent(QApplication::focusWidget(), &name);
    // The second row is gone once the filter has taken hold, as only one cashier matches.
    until([&] { return !window->spot(u"report-staff-cashiers-table-row-1"_s); });

    // A day's paper again.
    till->reports().period(u"money"_s).set({.preset = {}, .range = {firstDay, lastDay}});
    open(u"money"_s);
    window->press(u"report-tab-closes"_s);
    waitToSee(u"day-close-card"_s);
    const auto days = till->host().answer(ClosedDaysQuery{{}, {firstDay, lastDay}});
    // Rows go by the id of the closed day. The card is then known by its net value, sales less
    // refunds.
    window->press(u"report-money-closes-table-row-"_s + days[2].id);
    until([&] {
        return textOf(u"day-close-net-value"_s) == formatMoney(days[2].totalSales - days[2].refunds);
    });
    window->press(u"day-close-print"_s);
    until([&] { return !QDir(folder.filePath(u"printers/bills"_s)).isEmpty(); });
}

}  // namespace
}  // namespace zeq
