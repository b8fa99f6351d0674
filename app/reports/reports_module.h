#pragma once

#include "app/database/preview_tables.h"
#include "app/reports/movement_rows.h"
#include "app/reports/report_answers.h"
#include "app/reports/report_period.h"
#include "app/reports/till_sums.h"

namespace zeq {

/// What all reports of the till share: the server's answers, this till's own sums, the branch that somebody
/// reads of, and the period that each report was left with.
class ReportsModule {
  public:
    ReportsModule(Database& database, Host& host, ModuleApiClient api)
        : database_(database), host_(host), answers_(database, host, std::move(api)), sums_(database) {}

    TillModule module() {
        return {.id = QStringLiteral("reports"),
                .handlers = {carriesOut<ReportedMovementsCommand>([this](auto command) {
                    return readReportedMovements(answers_, host_, std::move(command));
                })}};
    }

    /// No server has the figures of other branches.
    bool isPreview() const { return hasPreviewTables(database_); }
    const Host& host() const { return host_; }
    ReportAnswers& answers() { return answers_; }
    TillSums& sums() { return sums_; }
    Observable<ReportPeriodChoice>& period(const QString& report) { return periods_[report]; }
    /// Of which branch this person reads; empty: they haven't chosen.
    Observable<QString>& branch(const QString& staffId) { return branches_[staffId]; }

  private:
    Database& database_;
    const Host& host_;
    ReportAnswers answers_;
    TillSums sums_;
    std::map<QString, Observable<ReportPeriodChoice>> periods_;
    std::map<QString, Observable<QString>> branches_;
};

}  // namespace zeq
