#include "app/reports/ui/report_screen.h"
#include "app/kit/label.h"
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
    for (const bool isOnline : {true, false}) {
        // What was asked shortly before isn't asked again.
        const DateRange days{firstDay, isOnline ? lastDay : lastDay.addDays(-1)};
        if (!isOnline) server.stop();
        for (const ReportDefinition& report : reportDefinitions()) {
            till->reports().period(report.id).set({.preset = {}, .range = days});
            open(report.id);
            for (const ReportTabDefinition& tab : report.tabs) {
                if (!tab.pageId.isEmpty()) continue;
                SCOPED_TRACE((report.id + u' ' + tab.slug).toStdString() +
                             (isOnline ? " on line" : " off line"));
                if (report.tabs.size() > 1) window->press(u"report-tab-"_s + tab.slug);
                if (tab.requests) {
                    until([&] {
                        const QString source = textOf(u"report-source"_s);
                        return !source.isEmpty() && source.startsWith(u"Энэ касс"_s) != isOnline;
                    });
                }
                settle();
                picture(u"%1-%2-%3"_s.arg(report.id, tab.slug, isOnline ? u"online"_s : u"offline"_s));
            }
        }
    }
}

}  // namespace
}  // namespace zeq
