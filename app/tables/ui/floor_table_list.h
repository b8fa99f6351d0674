#pragma once

#include <QWidget>

#include "app/tables/dining_table.h"

namespace zeq {

class DataTableView;
class FilterSummary;
class KitSearchField;
class ListFilterState;

/// A table in the floor's list.
struct FloorTableRow {
    DiningTable table;
    QString status;
    QString waiter;
    std::optional<Instant> openedAt;
    std::optional<qint64> lines;
    std::optional<Tugriks> total;
};

/// All tables of the floor, to be searched.
class FloorTableList : public QWidget {
    Q_OBJECT
  public:
    explicit FloorTableList(std::function<void(const QString& tableId)> opened, QWidget* parent = nullptr);
    void setRows(std::vector<FloorTableRow> rows);

  private:
    void search();

    std::vector<FloorTableRow> all_;
    std::shared_ptr<ListFilterState> filters_;
    KitSearchField* search_;
    FilterSummary* summary_;
    DataTableView* table_;
};

}  // namespace zeq
