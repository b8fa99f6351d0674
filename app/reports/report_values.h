#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <numeric>
#include <optional>
#include <vector>

#include "app/kit/tables/list_column.h"

namespace zeq {

// What reports show, as plain values: whoever works them out needs no window.

/// A labelled amount of a chart: whole units of whatever the chart's format writes.
struct ChartValue {
    QString label;
    qint64 value = 0;
    bool operator==(const ChartValue&) const = default;
};
using ChartFormat = std::function<QString(qint64)>;

/// A day or an hour.
struct ColumnChartBar {
    QString label;
    /// Above the figures that show beside the column.
    QString title;
    /// Stacked; the first stands at the bottom.
    std::vector<qint64> values;

    qint64 total() const { return std::accumulate(values.begin(), values.end(), qint64(0)); }
    bool operator==(const ColumnChartBar&) const = default;
};

/// A headline figure of a report, its value already written.
struct ReportMetric {
    QString id;
    QString label;
    QString value;
    /// Shows while the pointer rests on it.
    QString explanation = {};
    QString detail = {};
    /// 0: a card of its own; more: a line on the card before it.
    int level = 0;
    bool highlighted = false;
};

/// A figure of a report: its text, and the number that totals are made of.
struct ReportCell {
    QString text;
    /// None for texts and for "—".
    std::optional<double> value = {};
    /// Given: the text stands on a ground of this tone.
    Tone tone = Tone::none;

    ReportCell(QString text = {}, std::optional<double> value = {}, Tone tone = Tone::none)
        : text(std::move(text)), value(value), tone(tone) {}
    bool operator==(const ReportCell&) const = default;
};

struct ReportTableRow {
    QString key;
    std::vector<ReportCell> cells;
};
/// Copies share them: a report of goods has tens of thousands.
class ReportRows {
  public:
    ReportRows() = default;
    /// `keys`: one for each row; none: a row's key is its place, whatever is filtered.
    ReportRows(std::vector<std::vector<ReportCell>> rows, const std::vector<QString>& keys = {});

    auto begin() const { return rows_->begin(); }
    auto end() const { return rows_->end(); }
    size_t size() const { return rows_->size(); }
    const std::shared_ptr<const std::vector<ReportTableRow>>& shared() const { return rows_; }

  private:
    std::shared_ptr<const std::vector<ReportTableRow>> rows_ =
        std::make_shared<const std::vector<ReportTableRow>>();
};

/// A table of a report, as `tableOf` makes it: its rows are of the type ReportTableRow.
struct ReportTable {
    /// The report's key and "-table".
    QString name;
    std::vector<ListColumn> columns = {};
    ReportRows rows = {};
    QString emptyText = {};
    bool hasFilters = false;
    /// The last row is a sum already: it counts in no other one, and stays last.
    bool endsWithSum = false;
    /// Of the rows that can be pressed; none: they can't.
    std::vector<QString> keys = {};
    /// The key of the marked row.
    QString chosen = {};
};

}  // namespace zeq
