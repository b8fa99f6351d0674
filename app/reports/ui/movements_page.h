#pragma once

#include "app/kit/tables/record_list_page.h"
#include "app/reports/movement_rows.h"
#include "app/reports/reports_module.h"

namespace zeq {

class DateRangeField;
class Label;

/// Lists what moved stock: what the server knows of all tills, and this till's own while it can't be asked.
class MovementsPage : public QWidget {
    Q_OBJECT
  public:
    /// Shows all that is known of one.
    using Opener = std::function<Task<>(const QWidget* from, StockMovement movement)>;

    MovementsPage(ReportsModule& reports, Opener open, QWidget* parent = nullptr);

  private:
    std::vector<ListColumn> columns() const;
    RecordList makeList();
    MovementsWanted wantedBy(const RowsWanted& rows) const;
    Task<std::vector<MovementRow>> rowsBehind(const MovementRow* last, MovementsWanted wanted);
    void showSource(const ReportRequest& request, const ReportReading& reading);
    Task<> open(const MovementRow* row);

    ReportsModule& reports_;
    const Opener open_;
    Observable<ReportPeriodChoice>& period_;
    DateRangeField* days_;
    Label* source_;
    RecordListPage* list_;
    /// Until a slow answer is told of.
    Alarm reading_;
    /// Of what shows: it is asked for again.
    Alarm again_;
    Refresh refresh_;
};

}  // namespace zeq
