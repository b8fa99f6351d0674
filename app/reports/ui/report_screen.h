#pragma once

#include "app/reports/report_board.h"
#include "app/reports/ui/report_view.h"

namespace zeq {

class DateRangeField;
class KitMessageBanner;
class KitSearchField;
class KitSegmentedChoice;
class OptionField;
class Wrap;

/// One report: its tabs, the days that it tells of, what narrows the tab down, and the figures.
class ReportScreen : public QWidget {
  public:
    ReportScreen(ReportsModule& reports, const ReportDefinition& report, QWidget* parent = nullptr);

  private:
    /// What somebody left a tab with.
    struct Tab {
        const ReportTabDefinition* definition;
        QMap<QString, QString> choices = {};
        QWidget* body = nullptr;
        /// Null: the body is another feature's page.
        ReportView* view = nullptr;
        /// Null: there is none.
        KitSearchField* search = nullptr;
        std::vector<OptionField*> filters = {};
    };

    QWidget* makeTools();
    void openTab(int place);
    void makeBody(Tab& tab);
    void makeFilters(Tab& tab);
    void showTools(Tab& tab, bool shown);
    /// Their options may have changed.
    void refreshFilters(Tab& tab);
    void choose(const ReportFilter& filter, const QString& value);
    /// After a change of days, filters or search.
    void ask();
    void showContent();
    Task<> printDay(QString dayId);
    Tab& tab() { return tabs_[size_t(open_)]; }

    ReportsModule& reports_;
    const ReportDefinition& report_;
    std::vector<Tab> tabs_;
    int open_ = -1;
    Observable<ReportPeriodChoice>& period_;
    Observable<QString>& branch_;
    KitSegmentedChoice* tabBar_;
    KitSegmentedChoice* periods_;
    DateRangeField* range_;
    KitMessageBanner* notice_;
    Wrap* tools_;
    Box* bodies_;
    /// Of the typing: the server is asked when it ends.
    Alarm typing_;
    /// Of what shows: it is asked for again.
    Alarm again_;
    ReportBoard board_;
    /// The days move on at midnight, and whoever comes back wants today's.
    Refresh refresh_;
};

}  // namespace zeq
