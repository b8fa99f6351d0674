/*
 * Decides which columns of a table are shown and how wide each is. layOut() compares the rows with
 * those measured last, so contentWidth() mostly looks at new ones. Of long lists a sample is
 * measured at once, while measureRest() goes through the texts in slices and calls grown_ if a
 * column turns out wider. The widths then go through fixed steps: the wishes are gathered, columns
 * that give way leave, the others are squeezed, and room left over is spread. Remembered widths
 * only grow until another list or scale clears them.
 */
#include "app/kit/tables/column_widths.h"

#include <numeric>

#include "app/core/literals.h"
#include "app/core/slices.h"

namespace zeq {

namespace {

constexpr double badgeSides = 18;
constexpr double dotWidth = 26;
constexpr double cellSides = 26;
/// Of the first column, where there is no room to spare; in units that grow with the texts if others can
/// give.
constexpr double longestName = 240;
/// What the first column may lose beyond that.
constexpr double lastLetters = 20;
/// Of longer lists an even choice is measured at once, and the largest and smallest of their numbers.
constexpr size_t mostMeasuredRows = 2'000;
/// Rows between two looks at the clock.
constexpr int rowsAtOnce = 64;

/// The rows that aren't at their place in the list before.
std::vector<const void*> newRows(const RowList& list, const RowList& before) {
    // Rows are compared place by place. A row added at the end is the only new one: a, b against
    // a, b, c gives c. One put in front shifts the rest: c, a, b gives all three.
    std::vector<const void*> rows;
    for (int place = 0; place < list.size(); ++place) {
        if (place >= before.size() || list[place] != before[place]) rows.push_back(list[place]);
    }
    return rows;
}

/// The widest texts by their estimate: only these are measured exactly.
class WidestTexts {
  public:
    void add(const TextCell& cell, const TextStyle& plain, const TextStyle& badge, double scale) {
        // A badge has its own sides and takes neither the indent nor the dot into account.
        const double extra = cell.badge ? badgeSides : cell.indent * indentWidth + (cell.dot ? dotWidth : 0);
        const TextStyle& style = cell.badge ? badge : plain;
        add(estimatedTextWidth(cell.text, style, scale) + extra, cell.text, cell.badge, extra);
    }

    double width(const TextStyle& plain, const TextStyle& badge, double scale) const {
        // Starts from the largest estimate that was passed over, so a text that was never measured
        // exactly still counts with its estimate.
        double width = left_;
        for (const Entry& entry : entries_) {
            const TextStyle& style = entry.badge ? badge : plain;
            width = std::max(width, textWidth(entry.text, style, scale) + entry.extra);
        }
        return width;
    }

  private:
    void add(double estimate, const QString& text, bool badge, double extra) {
        // With 16 entries kept, one that is no wider than the last only leaves its estimate
        // behind.
        if (entries_.size() == most && estimate <= entries_.back().estimate) {
            left_ = std::max(left_, estimate);
            return;
        }
        const auto isSame = [&](const Entry& entry) {
            return entry.estimate == estimate && entry.badge == badge && entry.text == text;
        };
        // The same text again would use up the places that other wide texts need.
        if (std::ranges::any_of(entries_, isSame)) return;
        // Put before the first smaller one, which keeps the entries sorted from wide to narrow; so
        // the last is the one to drop when there are 17.
        const auto place = std::ranges::find_if(
            entries_, [estimate](const Entry& entry) { return entry.estimate < estimate; });
        entries_.insert(place, {estimate, text, badge, extra});
        if (entries_.size() <= most) return;
        left_ = std::max(left_, entries_.back().estimate);
        entries_.pop_back();
    }

    static constexpr size_t most = 16;
    struct Entry {
        double estimate;
        QString text;
        bool badge;
        double extra;
    };
    std::vector<Entry> entries_;
    double left_ = 0;
};

size_t stepThrough(size_t rows) {
    // Up to 3,999 rows the step is 1 and all are measured; 10,000 rows give a step of 5 and 2,000
    // rows to measure.
    return std::max<size_t>(1, rows / mostMeasuredRows);
}

/// Those whose cells may be the widest.
std::vector<const void*> rowsToMeasure(std::span<const void* const> rows, const ListColumn& column) {
    const size_t step = stepThrough(rows.size());
    std::vector<const void*> chosen;
    for (size_t row = 0; row < rows.size(); row += step)
        chosen.push_back(rows[row]);
    if (step == 1 || !column.number) return chosen;
    // A step above 1 means that there are thousands of rows, so the first one exists.
    std::pair least{column.number(rows[0]), rows[0]}, most = least;
    for (const void* row : rows) {
        const std::pair here{column.number(row), row};
        if (here.first < least.first) least = here;
        if (here.first > most.first) most = here;
    }
    chosen.insert(chosen.end(), {least.second, most.second});
    return chosen;
}

/// Times and figures are of much the same length everywhere.
int firstText(const TableModel& model) {
    for (int place = 0; place < model.shownCount(); ++place) {
        const ListColumn& column = model.shownColumn(place);
        if (!column.time && !column.isNumeric()) return place;
    }
    // Where all columns are times or figures, the first one serves.
    return 0;
}

/// Gives the columns the room that is left over.
void spread(TableModel& model, double spare) {
    // Shares by growth: 90 to spare between columns of growth 1 and 2 gives them 30 and 60. If
    // none grows, the first column of texts takes it all. At least one column must be shown.
    int growth = 0;
    for (int place = 0; place < model.shownCount(); ++place)
        growth += model.shownColumn(place).growth;
    if (growth == 0) model.widths[size_t(firstText(model))] += spare;
    for (int place = 0; place < model.shownCount() && growth > 0; ++place)
        model.widths[size_t(place)] += spare * model.shownColumn(place).growth / growth;
}

double needed(const std::vector<double>& widths) {
    return std::accumulate(widths.begin(), widths.end(), TableModel::numberWidth);
}

/// Of a column's filter; `tight`: where the columns have to make do with less.
double filterWidth(const TableModel& model, const ListColumn& column, bool tight) {
    if (!model.filters || column.filterKind() == FilterKind::none) return 0;
    const DataTableStyle& style = *model.style;
    const bool isNumber = column.filterKind() == FilterKind::number;
    double width = tight ? (isNumber ? 86 : 80) * style.scale : 150;
    // A date column needs room for a full range. Only in the tight measure, and with no date
    // chosen, does it do with less.
    if (column.filterKind() == FilterKind::date && !(tight && !model.filters->columnHasFilter(column.key)))
        width = std::max(width, 50 + textWidth(u"2026/09/30 – 2026/09/30"_s, style.filterInput, style.scale));
    // Two values need room to be read.
    if (isNumber && model.filters->columnFilter(column.key).comparison == NumberOperator::between)
        width = std::max(width, 190 * style.scale + cellSides);
    return std::ceil(width);
}

/// Takes what is missing from the columns that are wider than they must be, from each its share.
void squeeze(std::vector<double>& widths, const std::vector<double>& least, double missing) {
    double spare = 0;
    for (size_t i = 0; i < widths.size(); ++i)
        spare += std::max(0.0, widths[i] - least[i]);
    // With widths 200 and 130, least 140 and 100, and 30 missing, the spare is 90 and the share a
    // third: they become 180 and 120. The clamp stops at the least widths when more is missing,
    // and a negative amount changes nothing.
    const double share = spare > 0 ? std::clamp(missing / spare, 0.0, 1.0) : 0;
    for (size_t i = 0; i < widths.size(); ++i)
        widths[i] -= share * std::max(0.0, widths[i] - least[i]);
}

}  // namespace

double actionWidth(const DataTableStyle& style, const CellAction& action) {
    return action.checked ? 40 : textWidth(action.label, style.badge, style.scale) + 28;
}

// Relies on layOut() having set version_, fresh_ and measured_ before. A column measured one
// version ago only needs the new rows; one that missed a version, as can happen while the table is
// narrow, is measured from the whole list.
double ColumnWidths::contentWidth(const TableModel& model, const ListColumn& column) {
    Content& content = contents_[column.key];
    if (content.version == version_) return content.width;
    const bool isNext = content.version == version_ - 1;
    const std::span rows = isNext ? std::span<const void* const>(fresh_)
                                  : std::span(measured_.begin(), size_t(measured_.size()));
    const DataTableStyle& style = *model.style;
    const TextStyle plain = style.cell(column, {}, true);
    double actions = 0;
    WidestTexts widest;
    for (const void* row : rowsToMeasure(rows, column)) {
        if (column.action) {
            if (const auto action = column.action(row))
                actions = std::max(actions, actionWidth(style, *action));
            continue;
        }
        widest.add(column.cell(row), plain, style.badge, style.scale);
    }
    content.version = version_;
    // The earlier width takes part, so a column doesn't become narrower when its widest row
    // leaves.
    content.width = std::max({content.width, actions, widest.width(plain, style.badge, style.scale)});
    return content.width;
}

// Figures and times are all of much the same length.
Task<> ColumnWidths::measureRest(const TableModel& model, RowList rows) {
    // The table is being laid out.
    co_await pause(0ms);
    Slices slices;
    bool hasGrown = false;
    for (const ListColumn& column : model.columns) {
        if (!column.cell || column.action || column.isNumeric() || column.time) continue;
        // Copied, because the measuring goes on across pauses in which the model's style may
        // change.
        const DataTableStyle style = *model.style;
        const TextStyle plain = style.cell(column, {}, true);
        WidestTexts widest;
        for (int row = 0; row < rows.size(); ++row) {
            widest.add(column.cell(rows[row]), plain, style.badge, style.scale);
            // The clock is asked at every 64th row only, and the pause is taken just when the
            // slice is used up.
            if (row % rowsAtOnce == 0 && slices.isOver()) co_await slices.next();
        }
        // Looked up after this column's last pause, so no reference into contents_ is held while
        // other code runs.
        double& width = contents_[column.key].width;
        const double most = widest.width(plain, style.badge, style.scale);
        hasGrown |= most > width;
        width = std::max(width, most);
    }
    // Called once at the end and only if a column became wider, so the table isn't laid out again
    // for nothing.
    if (hasGrown) grown_();
}

double ColumnWidths::textsWidth(const TableModel& model, int place) {
    const DataTableStyle& style = *model.style;
    // The place counts among all columns of the model, not among the shown ones.
    const ListColumn& column = model.columns[static_cast<size_t>(place)];
    const auto measure = [&style](const QString& text, const TextStyle& as) {
        return textWidth(text, as, style.scale);
    };
    double width = std::max(measure(column.label, style.header), contentWidth(model, column));
    const ColumnTotal& total = model.totals[static_cast<size_t>(place)];
    if (total.text) {
        width = std::max(width, 24 + std::max(measure(labelOf(total.aggregate), style.totalCaption),
                                              measure(*total.text, style.totalValue)));
    }
    return std::ceil(width) + cellSides;
}

void ColumnWidths::layOut(TableModel& model, double room) {
    const RowList all = model.source.unfiltered();
    // Must come before measured_ is replaced, as it compares with the rows of the last time.
    fresh_ = newRows(all, measured_);
    // Rows may also have been taken off the end; then none is new, but the count differs.
    if (!fresh_.empty() || all.size() != measured_.size()) ++version_;
    // In another list the columns may be narrower.
    const bool isOther = (size_t(all.size()) - fresh_.size()) * 2 < size_t(measured_.size());
    const bool isAnew = isOther || scale_ != model.style->scale;
    if (isAnew) contents_.clear();
    measured_ = all;
    scale_ = model.style->scale;
    if (isAnew || !fresh_.empty()) {
        // Ending a run that is still going would lose the rows it hadn't reached, so then all rows
        // are measured again. That is why anyRunning() is asked before endAll().
        const RowList rows = isAnew || rest_.anyRunning() ? all : all.replaced(fresh_);
        rest_.endAll();
        // With a step of 1 contentWidth() measures every row itself and nothing is left to do.
        if (stepThrough(size_t(rows.size())) > 1) rest_.start(measureRest(model, rows), model.name);
    }

    model.shown.resize(model.columns.size());
    std::iota(model.shown.begin(), model.shown.end(), 0);
    model.widths.clear();
    model.width = room;
    // A narrow table has no column widths; it keeps the full room and an empty list.
    if (model.isNarrow || model.columns.empty()) return;
    std::vector<double> least;
    for (const int column : model.shown) {
        const double texts = textsWidth(model, column);
        const ListColumn& shown = model.columns[static_cast<size_t>(column)];
        // Two measures for each column: the least it can do with, its filter being tight, and the
        // width it would like.
        least.push_back(std::max(texts, filterWidth(model, shown, true)));
        model.widths.push_back(std::max(texts, filterWidth(model, shown, false)));
    }
    const double name = std::min(model.widths.front(), longestName * scale_);
    // While it is decided which columns leave, the first counts with at most 240. At a scale of
    // 1.5 a name of 400 is wanted at 360 but counts as 240, so larger texts alone don't push other
    // columns out.
    model.widths.front() = std::min(name, longestName);
    least.front() = std::min(least.front(), longestName);
    while (needed(model.widths) + TableModel::cellSpace > room) {
        // A filter that works must be seen.
        int leaving = 0;
        // Starts at 1, so the first column stays. The highest giveWay leaves first and, among
        // equals, the leftmost; 0 in leaving means that none may go.
        for (int place = 1; place < model.shownCount(); ++place) {
            const ListColumn& column = model.shownColumn(place);
            if (!column.giveWay || (model.filters && model.filters->columnHasFilter(column.key))) continue;
            if (leaving == 0 || column.giveWay > model.shownColumn(leaving).giveWay) leaving = place;
        }
        if (leaving == 0) break;
        // The three lists share their positions, so each must lose the same entry.
        model.shown.erase(model.shown.begin() + leaving);
        model.widths.erase(model.widths.begin() + leaving);
        least.erase(least.begin() + leaving);
    }
    model.widths.front() = name;
    // The first column has its wish back and may now be squeezed like the others. If everything
    // fits, the missing amount is negative and nothing changes.
    squeeze(model.widths, least, needed(model.widths) + TableModel::cellSpace - room);
    model.widths.back() += TableModel::cellSpace;
    model.width = needed(model.widths);
    // Neither is a pixel a reason to scroll, nor the last letter of the longest names.
    const double missing = model.width - room;
    // With a room of 800 and a width of 812, the first column gives up 12 and the table fits
    // without scrolling.
    if (missing >= 1 && missing <= lastLetters * scale_) {
        model.widths.front() -= missing;
        model.width = room;
    }
    if (model.width >= room + 1) return;
    // An excess of less than 1 also gets here as a negative spare, which takes it back from the
    // columns.
    spread(model, room - model.width);
    model.width = room;
}

}  // namespace zeq
