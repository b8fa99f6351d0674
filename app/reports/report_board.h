#pragma once

#include "app/reports/report_definition.h"
#include "app/reports/reports_module.h"

namespace zeq {

/// What a tab shows.
struct ReportResult : ReportContent {
    const ReportTabDefinition* tab = nullptr;
    /// What it tells of.
    ReportTab choice = {};
    /// Something else was asked for, which isn't there yet.
    bool isWaiting = false;
};

/// The tables of years are made beside the window. Takes this till's sums with it.
Task<ReportContent> contentOf(const ReportTabDefinition& tab, ReportInputs& inputs);

/// Works out what a tab shows, and again whenever something that it shows has changed. Until the server has
/// answered the last content stays, marked as what it is; this till's own figures come when no answer can be
/// expected.
class ReportBoard {
  public:
    /// Sleeps while the screen is hidden.
    ReportBoard(ReportsModule& reports, QObject* screen);

    void show(const ReportTabDefinition& tab, ReportTab choice);
    /// Null until there is something to show.
    const Observable<std::shared_ptr<const ReportResult>>& content() const { return content_; }

  private:
    void refresh();
    void showWaiting();
    bool isShown() const;
    Task<> workOut(const ReportTabDefinition& tab, ReportInputs inputs);

    ReportsModule& reports_;
    const ReportTabDefinition* tab_ = nullptr;
    ReportTab choice_;
    /// The server has had its time.
    bool isLate_ = false;
    Alarm patience_;
    Observable<std::shared_ptr<const ReportResult>> content_;
    /// What each tab was left with.
    std::map<const ReportTabDefinition*, std::shared_ptr<const ReportResult>> last_;
    Refresh refresh_;
    Flows flows_;
};

}  // namespace zeq
