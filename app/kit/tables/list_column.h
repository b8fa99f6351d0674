#pragma once

#include <QColor>
#include <QStringList>
#include <optional>

#include "app/core/clock.h"
#include "app/core/day_text.h"
#include "app/core/values.h"
#include "app/kit/look/tone.h"
#include "app/kit/pickers/option_tree.h"
#include "app/kit/tables/row_list.h"

namespace zeq {

/// What a column shows for a row.
struct TextCell {
    QString text;
    Tone tone = Tone::none;
    /// On a toned ground with round ends.
    bool badge = false;
    bool strong = false;
    /// Levels, for rows that form a tree.
    int indent = 0;
    /// A disc before the text, for records that have a colour.
    std::optional<QColor> dot = {};
    bool operator==(const TextCell&) const = default;
};

/// "—" when there is no text but blanks.
TextCell toneTextCell(const std::optional<QString>& text, Tone tone = Tone::none);
/// A state, in the tone of the badge that its own window shows.
TextCell badgeCell(const QString& text, Tone tone);
/// Whether a record is in use: "Идэвхтэй" or "Идэвхгүй".
TextCell activeCell(bool active);
bool isDashCell(const TextCell& cell);
/// What stands for the cell in searches, counts and filters; empty: nothing.
QString cellPlainText(const TextCell& cell);

/// A check box or button that stands in a cell.
struct CellAction {
    QString key;
    /// A button's text; a check box shows none, but screen readers say it.
    QString label;
    /// Given: a check box.
    std::optional<bool> checked = {};
    bool enabled = true;
};

/// What the total below a column shows. Stored by its name.
enum class ColumnAggregate { empty, sum, average, min, max, count, distinct };

enum class FilterKind { none, text, number, list, date };

/// One column of a list. The one description drives cells, widths, totals, filters and narrow rows.
struct ListColumn {
    QString key;
    QString label;
    RowFunction<TextCell> cell = {};
    /// Given: the column is numeric. Its figures stand at the right, in digits of one width.
    RowFunction<std::optional<double>> number = {};
    /// How totals are written; grouped whole numbers otherwise.
    std::function<QString(double)> totalText = {};
    ColumnAggregate aggregate = ColumnAggregate::empty;
    /// None: `number` for numeric columns, else `text`.
    std::optional<FilterKind> filter = {};
    /// What a text filter searches instead of the cell's text.
    RowFunction<std::optional<QString>> searchText = {};
    /// Of a `list` filter; without any they are collected from the rows.
    std::vector<PickerOption> options = {};
    /// Gives them each time instead, where they change.
    std::function<std::vector<PickerOption>()> currentOptions = {};
    /// The values of a `list` filter that the row belongs to, such as its category and those above; else the
    /// cell's text.
    RowFunction<QStringList> values = {};
    RowFunction<std::optional<Instant>> time = {};
    /// Columns with a rank are hidden where the table is too wide, the highest first.
    std::optional<int> giveWay = {};
    /// Its part of the room that no column needs. Where none has any, the first with texts takes it all.
    int growth = 0;
    /// It stands at the end of narrow rows, in place of the last column.
    bool endsNarrowRows = false;
    /// In narrow rows its texts need its label, as figures do: "Оноо Тийм".
    bool isNamed = false;
    /// Given: the cells are check boxes or buttons.
    RowFunction<std::optional<CellAction>> action = {};
    RowFunction<void> onAction = {};

    bool isNumeric() const { return static_cast<bool>(number); }
    FilterKind filterKind() const;
    std::vector<PickerOption> offeredOptions() const { return currentOptions ? currentOptions() : options; }
    /// Of the cell; nothing for a check box or button.
    QString plainText(const void* row) const;
    /// "2026/12/31 09:05", with a filter by days.
    static ListColumn date(RowFunction<std::optional<Instant>> time,
                           const QString& label = QStringLiteral("Огноо"),
                           const QString& key = QStringLiteral("date"));
    /// Whether the row's record is in use, with a filter by both states.
    static ListColumn active(const RowFunction<bool>& isActive, std::optional<int> giveWay = {});
    /// `column` with a text of the row; "—" where it is empty.
    template <class Row>
    static ListColumn text(ListColumn column, QString Row::*text) {
        column.cell = [text](const Row& row) { return toneTextCell(row.*text); };
        return column;
    }
    /// `column` with its cells, figures and total in ₮; "—" where there is none.
    static ListColumn money(ListColumn column, const RowFunction<std::optional<Tugriks>>& amount);
};

}  // namespace zeq
