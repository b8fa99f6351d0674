#pragma once

#include <QHash>

#include "app/core/task.h"
#include "app/kit/tables/table_model.h"

namespace zeq {

/// Of one level, in rows that form a tree.
constexpr double indentWidth = 24;

/// How wide the columns of a table are: as wide as their widest content, found without laying out every text.
/// It measures all records of a list, also those that a filter hides, so that columns keep still while a
/// person types; they are measured again when the records or the texts' size change. Of long lists an even
/// choice is measured at once, and the rest while the window has nothing else to do.
class ColumnWidths {
  public:
    /// `grown`: the rest has brought wider texts. Lay the table out again.
    explicit ColumnWidths(std::function<void()> grown) : grown_(std::move(grown)) {}

    /// Chooses the columns that fit `room` units and their widths.
    void layOut(TableModel& model, double room);

  private:
    double contentWidth(const TableModel& model, const ListColumn& column);
    /// What its cells, its label and its total need.
    double textsWidth(const TableModel& model, int column);
    Task<> measureRest(const TableModel& model, RowList rows);

    struct Content {
        double width = 0;
        /// Of the list that it was measured in.
        int version = 0;
    };
    QHash<QString, Content> contents_;
    RowList measured_;
    /// Those that the list before didn't have.
    std::vector<const void*> fresh_;
    int version_ = 1;
    double scale_ = 0;
    std::function<void()> grown_;
    Flows rest_;
};

/// The room that a cell's check box or button takes.
double actionWidth(const DataTableStyle& style, const CellAction& action);

}  // namespace zeq
