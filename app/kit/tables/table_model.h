#pragma once

#include "app/kit/look/canvas.h"
#include "app/kit/tables/column_totals.h"
#include "app/kit/tables/list_filter.h"

namespace zeq {

/// Colours and texts of a table, from the look of its window. Heights are units and grow with the texts.
struct DataTableStyle {
    explicit DataTableStyle(const Look& look);

    /// A cell's own text; the first column and strong cells stand out.
    TextStyle cell(const ListColumn& column, const TextCell& cell, bool isFirst,
                   bool isSelected = false) const;
    TonePair badgeTone(Tone tone) const;

    double scale;
    QColor evenRow, oddRow, hoveredRow, totalsGround, line, accentText;
    TextStyle body, header, rowNumber, subtitle, badge, totalCaption, totalValue, filterInput;
    /// By `Tone`; the first is invalid: the body's own colour stays.
    std::array<QColor, 6> tones;
    std::array<QColor, 6> badgeGrounds;
    QColor white;

    double headerHeight() const { return 36 * scale; }
    double filterHeight() const { return 44 * scale; }
    /// Its chips grow with the texts, its button doesn't need to.
    double stripHeight() const { return std::max(48.0, 36 * scale + 8); }
    double totalsHeight() const { return 56 * scale; }
};

struct ColumnTotal {
    ColumnAggregate aggregate = ColumnAggregate::empty;
    std::optional<QString> text = {};
};

/// By which column a person has put the rows in order.
struct TableOrder {
    QString column;
    bool isDescending = false;
    bool operator==(const TableOrder&) const = default;
};

/// What the parts of one table share: its content, and how it is laid out for the width that it has.
struct TableModel {
    static constexpr double numberWidth = 44;
    static constexpr double cellSpace = 12;

    QString name;
    std::vector<ListColumn> columns;
    RowFunction<QString> rowKey;
    RowFunction<bool> isMarked;
    RowFunction<void> pressed;
    RowFunction<void> reached;
    /// Given: each row of a wide table has a check box in place of its number.
    RowFunction<std::optional<CellAction>> tick;
    RowFunction<void> ticked;
    RowList source;
    RowList rows;
    /// None: the rows stand as they came.
    std::optional<TableOrder> order;
    /// Their place tells something, as in a tree.
    bool keepsOrder = false;
    /// False: more rows are still to come.
    bool isComplete = true;
    /// The rows are those that were asked for, filters included: how many others there are, nobody has
    /// counted.
    bool grows = false;
    QString emptyText;
    /// Null: the table has no filters.
    std::shared_ptr<ListFilterState> filters;
    /// One for each column.
    std::vector<ColumnTotal> totals;
    /// Narrow rows show the totals that were chosen; here one can be chosen, too.
    bool offersTotals = false;

    std::optional<DataTableStyle> style;
    bool isNarrow = false;
    /// Places in `columns`, and a width for each.
    std::vector<int> shown;
    std::vector<double> widths;
    double width = 0;
    double rowHeight = 48;
    /// How far the body is scrolled, in units.
    QPointF offset;

    int shownCount() const { return static_cast<int>(shown.size()); }
    const ListColumn& shownColumn(int place) const {
        return columns[static_cast<size_t>(shown[static_cast<size_t>(place)])];
    }
    bool hasTotalTexts() const {
        return std::ranges::any_of(totals, [](const ColumnTotal& total) { return total.text.has_value(); });
    }
    bool canOrderBy(const ListColumn& column) const {
        return !keepsOrder && column.cell && !column.label.isEmpty();
    }
    /// The column at the end of narrow rows.
    int trailingColumn() const;
    /// Of a column, or the row's own check box when that is -1.
    std::optional<CellAction> action(int column, const void* row) const;
    /// The right edge of the row numbers and the first column, which stay while the others scroll.
    double frozenEdge() const { return numberWidth + (widths.empty() ? 0 : widths[0]); }
    /// Where a shown column's cell stands now, with the space at its sides.
    QRectF cell(int place, double top, double height) const;
    /// The same without that space.
    QRectF cellContent(int place, double top, double height) const;
    /// Paints the columns that scroll with their cut at the frozen edge, then the first one.
    void paintCells(Canvas& canvas, const std::function<void(int place)>& paint) const;
};

Qt::Alignment sideOf(const ListColumn& column);

}  // namespace zeq
