#pragma once

#include "app/core/observable.h"
#include "app/kit/layout/surface.h"
#include "app/kit/tables/column_widths.h"
#include "app/kit/tables/table_model.h"

class QAbstractScrollArea;

namespace zeq {

class TableHeader;
class TableRows;
class TotalsRow;
class FilterRow;

/// The one table of the till: captions, filters, rows and totals over one list of columns. The first column
/// stays while the others scroll sideways; where it is narrow, each row is a small card. Its parts' keys
/// begin with the table's name.
class DataTableView : public Surface {
    Q_OBJECT
  public:
    DataTableView(const QString& name, std::vector<ListColumn> columns, RowFunction<QString> rowKey,
                  QWidget* parent = nullptr);

    /// The rows before the columns' filters, in their order until somebody wants another one. Of a list that
    /// isn't complete yet it tells neither totals nor counts.
    void setRows(RowList rows, bool isComplete = true);
    /// Those that show now.
    const RowList& shownRows() const { return model_->rows; }
    /// Nobody may put them into another order: their place tells something, as in a tree.
    void keepOrder() { model_->keepsOrder = true; }
    /// Its rows come in portions, by what its filters want.
    void beGrowing() { model_->grows = true; }
    /// Each column gets a filter.
    void setFilters(std::shared_ptr<ListFilterState> filters);
    /// Instead of an empty body.
    void setEmptyText(const QString& text);
    /// Called with the row that was pressed.
    void whenRowPressed(RowFunction<void> pressed);
    /// Called with the row to which keys have led; a held key asks for none on its way.
    void whenRowReached(RowFunction<void> reached);
    /// Which rows are marked, such as the one whose panel is open. Give it again after the answer changed.
    void markRows(RowFunction<bool> isMarked);
    /// Gives each row of a wide table a check box; none for a row: it keeps its number.
    void setTicks(RowFunction<std::optional<CellAction>> tick, RowFunction<void> ticked);
    /// None: narrow below 560.
    void setNarrow(std::optional<bool> isNarrow);
    /// Totals of its figures can be chosen below narrow rows, too.
    void offerTotals() { model_->offersTotals = true; }

    /// Brings the row into view with the focus on it; false: it doesn't show.
    bool focusRow(const QString& key);
    bool focusFirstRow();
    /// Brings it into view; the focus stays where it is.
    void revealRow(const QString& key);
    /// The key of the row that has the focus; empty: none.
    QString focusedRow() const;
    /// Totals or an order are wanted: they say nothing of a part of the rows.
    bool needsAll() const { return model_->hasTotalTexts() || model_->order; }
    /// Down to the last one in sight, with some in reserve; all where it needs all.
    int rowsNeeded() const;
    /// Shows at once what would show after this turn of the event loop.
    void refreshNow() { refresh_.runNow(); }

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    bool hasHeightForWidth() const override { return false; }

  signals:
    /// After a filter or new rows changed what shows.
    void shownRowsChanged();
    void scrolled();

  protected:
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void filterRows();
    void setOrder(std::optional<TableOrder> order);
    /// After the keyboard came to the filter of a column that is scrolled away.
    void revealColumn(int place);
    void computeTotals();
    void arrange();
    void followScrolling(bool isSideways, int down);
    void reveal(int row);
    double topHeight() const;
    double totalsHeight() const;
    int naturalHeight(int rows) const;

    std::shared_ptr<TableModel> model_;
    std::optional<bool> forcedNarrow_;
    ColumnWidths widths_;
    Refresh refresh_;
    TableHeader* header_;
    FilterRow* filterRow_ = nullptr;
    QWidget* strip_ = nullptr;
    TableRows* rows_;
    QAbstractScrollArea* scroll_;
    TotalsRow* totals_;
    Watch storeWatch_;
    const TableTotalsStore* store_ = nullptr;
};

}  // namespace zeq
