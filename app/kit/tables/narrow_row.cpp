/*
 * Turns one record into measured pieces that a narrow table can draw. The end cell is measured
 * first, because its width decides what is left for the texts; the title is the first other column
 * with something to say, and the remaining columns become details. Details stay whole: they are
 * packed into lines, and some are dropped until the lines are few enough.
 */
#include "app/kit/tables/narrow_row.h"

#include "app/core/literals.h"
#include "app/kit/tables/column_widths.h"

namespace zeq {

namespace {

constexpr qsizetype mostLines = 2;
/// Between the texts and the cell at the end.
constexpr double space = 12;

struct Detail {
    QString text;
    /// The highest leaves first where there is too little room.
    int leaves;
};

/// Whole details in as few lines as hold them.
QStringList linesOf(const std::vector<Detail>& details, const DataTableStyle& style, double width) {
    QStringList lines;
    for (const Detail& detail : details) {
        // Keeps the order of the columns. A detail that starts a line goes in even when it is
        // wider than `width`, so nothing is lost here.
        const QString longer = lines.isEmpty() ? detail.text : lines.back() + u" · "_s + detail.text;
        if (!lines.isEmpty() && textWidth(longer, style.subtitle, style.scale) <= width) {
            lines.back() = longer;
        } else {
            lines << detail.text;
        }
    }
    return lines;
}

/// The first one that says something.
int titleColumn(const TableModel& model, const void* record, int end) {
    for (int i = 0; i < int(model.columns.size()); ++i) {
        const ListColumn& column = model.columns[size_t(i)];
        if (i != end && (column.action || !column.plainText(record).isEmpty())) return i;
    }
    return 0;
}

/// Amounts and quantities carry their unit; a bare number, or one of several, needs a name.
bool needsLabel(const TableModel& model, const ListColumn& column, const TextCell& cell) {
    if (column.isNamed) return true;
    if (!column.isNumeric() || cell.badge) return false;
    // A lone "12 кг" explains itself. "12" ends in a digit and gets the label, as does a figure
    // where two columns are numeric.
    const auto figures = std::ranges::count_if(model.columns, &ListColumn::isNumeric);
    return figures > 1 || (!cell.text.isEmpty() && cell.text.back().isDigit());
}

void measureEnd(NarrowRow& row, const TableModel& model, const void* record) {
    const DataTableStyle& style = *model.style;
    const ListColumn& column = model.columns[size_t(row.end)];
    if (column.action) {
        const auto action = column.action(record);
        row.endWidth = action ? actionWidth(style, *action) : 0;
        return;
    }
    const TextCell cell = column.cell(record);
    if (needsLabel(model, column, cell)) row.endLabel = column.label;
    const double text = cell.badge ? textWidth(cell.text, style.badge, style.scale) + 18
                                   : textWidth(cell.text, style.cell(column, cell, true), style.scale);
    row.endWidth = std::ceil(std::max(text, textWidth(row.endLabel, style.subtitle, style.scale))) + 1;
}

}  // namespace

NarrowRow narrowRow(const TableModel& model, const void* record, double width) {
    NarrowRow row{.end = model.trailingColumn(), .textWidth = width};
    row.title = titleColumn(model, record, row.end);
    if (row.end > 0) {
        measureEnd(row, model, record);
        // At a width of 300 an end cell of 200 is cut to 165, and the texts get 300 - 165 - 12 =
        // 123.
        row.endWidth = std::min(row.endWidth, width * 0.55);
        row.textWidth = width - row.endWidth - space;
    }
    const ListColumn& title = model.columns[size_t(row.title)];
    if (title.cell && !title.action) row.indent = title.cell(record).indent * indentWidth;
    std::vector<Detail> details;
    for (int i = 0; i < int(model.columns.size()); ++i) {
        const ListColumn& column = model.columns[size_t(i)];
        const QString text = column.plainText(record);
        if (text.isEmpty() || i == row.title || i == row.end) continue;
        const bool isNamed = column.isNamed || column.isNumeric();
        // Figures stay longest, with 0; `giveWay` comes before that test, so a numeric column that
        // has it leaves early too.
        const int leaves = column.giveWay ? 2000 + *column.giveWay : column.isNumeric() ? 0 : 1000;
        details.push_back({isNamed ? column.label + u' ' + text : text, leaves});
    }
    // Two details can't make three lines, so this ends before `details` is empty. Among equals
    // `>=` picks the last one.
    while ((row.details = linesOf(details, *model.style, row.textWidth - row.indent)).size() > mostLines) {
        auto leaving = details.begin();
        for (auto detail = details.begin(); detail != details.end(); ++detail) {
            if (detail->leaves >= leaving->leaves) leaving = detail;
        }
        details.erase(leaving);
    }
    return row;
}

}  // namespace zeq
