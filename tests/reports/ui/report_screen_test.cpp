#include "app/reports/ui/report_screen.h"
#include "app/core/text.h"
#include "app/drawer/drawer.h"
#include "app/kit/marks/label.h"
#include "app/printing/hardware_module.h"
#include "app/reports/reports_module.h"
#include "tests/kit/shown_stage.h"
#include "tests/reports/busy_month.h"
#include "tests/support/pictures.h"

namespace zeq {
namespace {

class ReportScreens : public BusyMonth {
  protected:
    void open(const QString& report) {
        const auto& all = reportDefinitions();
        const auto found = std::ranges::find(all, report, &ReportDefinition::id);
        window = std::make_unique<ShownStage>(new ReportScreen(till->reports(), *found), QSize(1366, 768));
        settle();
    }
    void TearDown() override { window.reset(); }
    void waitToSee(const QString& key) {
        until([&] { return bool(window->spot(key)); });
        settle();
    }
    QString textOf(const QString& key) {
        const Spot spot = window->spot(key);
        return spot ? static_cast<Label*>(spot.widget)->text() : QString();
    }
    void picture(const QString& name) {
        keepPictures(u"report-"_s + name, window->stage, window->theme,
                     {{1366, 768}, {1024, 768}, {600, 960}});
    }

    std::unique_ptr<ShownStage> window;
};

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
    for (const auto& [name, days, isServers] : cases) {
        if (name == u"refused") server.http().fail(u"/v1/sync/read"_s, Fault::answer({403, "{}"}), 1000);
        if (name == u"offline") server.stop();
        for (const ReportDefinition& report : reportDefinitions()) {
            till->reports().period(report.id).set({.preset = {}, .range = days});
            open(report.id);
            for (const ReportTabDefinition& tab : report.tabs) {
                if (!tab.pageId.isEmpty()) continue;
                SCOPED_TRACE((report.id + u' ' + tab.slug + u' ' + name).toStdString());
                if (report.tabs.size() > 1) window->press(u"report-tab-"_s + tab.slug);
                if (tab.requests) {
                    until([&] {
                        const QString source = textOf(u"report-source"_s);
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
    QDir(folder.path()).mkpath(u"printers/bills"_s);
    till->devices().hardware().putPrinter(
        {.id = u"bills"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"bills"_s}});
    liveThrough(lastDay.addDays(-13));
    const auto netSales = [this] { return textOf(u"statement-net-income-value"_s); };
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
    choose(lastDay.addDays(-13));
    choose(lastDay.addDays(-7));
    window->press(u"calendar-save"_s);
    until([&] { return netSales() != thisWeek; });

    // Who gave what away.
    till->reports().period(u"staff"_s).set({.preset = {}, .range = {firstDay, lastDay}});
    open(u"staff"_s);
    waitToSee(u"report-staff-cashiers-table-row-0"_s);
    window->press(u"report-search"_s);
    QKeyEvent name(QEvent::KeyPress, 0, {}, u"номин"_s);
    QCoreApplication::sendEvent(QApplication::focusWidget(), &name);
    until([&] { return !window->spot(u"report-staff-cashiers-table-row-1"_s); });

    // A day's paper again.
    till->reports().period(u"money"_s).set({.preset = {}, .range = {firstDay, lastDay}});
    open(u"money"_s);
    window->press(u"report-tab-closes"_s);
    waitToSee(u"day-close-card"_s);
    const auto days = till->host().answer(ClosedDaysQuery{{}, {firstDay, lastDay}});
    window->press(u"report-money-closes-table-row-"_s + days[2].id);
    until([&] {
        return textOf(u"day-close-net-value"_s) == formatMoney(days[2].totalSales - days[2].refunds);
    });
    window->press(u"day-close-print"_s);
    until([&] { return !QDir(folder.filePath(u"printers/bills"_s)).isEmpty(); });
}

}  // namespace
}  // namespace zeq
