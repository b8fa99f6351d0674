/*
 * Draws a column for each bar, axis labels below where there is room, and the highest total above
 * its column. setColumns finds that total and its place; the heights are shares of it, and when no
 * total is above 0 the chart has no parts. The plot is the area between the two rows of text, cut
 * into equal slots, and painting, hit testing and tips all start from it. Growth shortens the
 * height handed to columnSegments, for the tip as well as for the painting.
 */
#include "app/reports/ui/charts/column_chart.h"

#include "app/core/literals.h"

namespace zeq {

ColumnChart::ColumnChart(const QString& key, ChartFormat format) : Chart(key, std::move(format), 420) {}

void ColumnChart::setColumns(std::vector<ColumnChartBar> columns) {
    columns_ = std::move(columns);
    most_ = 0;
    peak_ = 0;
    for (size_t i = 0; i < columns_.size(); ++i) {
        // Of equal totals the first stays the peak: 5, 9 and 9 give column 1.
        if (columns_[i].total() <= most_) continue;
        most_ = columns_[i].total();
        peak_ = static_cast<int>(i);
    }
    // Must come last, since partCount reads most_.
    dataChanged();
}

double ColumnChart::textRow() const {
    return 18 * look().textScale;
}

QRectF ColumnChart::plot() const {
    // Takes off exactly heightAround, so a chart drawn in its own height keeps 180 for the
    // columns.
    return place().adjusted(0, textRow(), 0, -textRow() - 4);
}

QRectF ColumnChart::column(int index, QRectF plot) const {
    // A slot of 100 gives the full 48, one of 10 gives 8, and one of 1 gives 0.7, where slot - 2
    // would be negative.
    const double slot = plot.width() / static_cast<double>(columns_.size());
    // A year of days leaves no room for gaps.
    const double width = std::min(48.0, std::max(slot - 2, slot * 0.7));
    return {plot.left() + (index + 0.5) * slot - width / 2, plot.top(), width, plot.height()};
}

Part ColumnChart::part(int index) const {
    const ColumnChartBar& bar = columns_[static_cast<size_t>(index)];
    QStringList values;
    for (const qint64 value : bar.values)
        values << written(value);
    return figurePart(index, bar.title, values.join(u'\n'), column(index, plot()));
}

int ColumnChart::partAt(QPointF place) const {
    const QRectF plot = this->plot();
    if (!partCount() || !plot.contains(place)) return -1;
    const double slot = plot.width() / static_cast<double>(columns_.size());
    // The whole slot counts, gaps included. The plot's right edge is still inside it and would
    // give one column too many without the clamp.
    return std::clamp(static_cast<int>((place.x() - plot.left()) / slot), 0, partCount() - 1);
}

QRectF ColumnChart::tipBox(int index) const {
    QRectF box = column(index, plot());
    const auto segments =
        columnSegments(columns_[static_cast<size_t>(index)].values, most_, box.height() * grown());
    // With no segment drawn, the tip still gets a strip 1 high at the foot.
    box.setTop(box.bottom() - (segments.empty() ? 1 : segments.back().to));
    // The highest value stands above its column.
    if (index == peak_) box.setTop(box.top() - textRow());
    return box;
}

void ColumnChart::paintChart(Canvas& canvas) {
    const QRectF plot = this->plot();
    for (int i = 0; i < partCount(); ++i)
        paintColumn(canvas, i, plot);
    paintTexts(canvas, plot);
}

void ColumnChart::paintColumn(Canvas& canvas, int index, QRectF plot) const {
    const SurfaceTheme& theme = canvas.surface();
    const QRectF column = this->column(index, plot);
    const bool isPeak = index == peak_;
    for (const ColumnSegment& segment :
         columnSegments(columns_[static_cast<size_t>(index)].values, most_, plot.height() * grown())) {
        const QRectF box(column.left(), plot.bottom() - segment.to, column.width(),
                         segment.to - segment.from);
        QLinearGradient ground(box.topLeft(), box.bottomLeft());
        ground.setColorAt(0, isPeak ? theme.accentBright : theme.accentLine);
        ground.setColorAt(1, isPeak ? theme.accentDeep : theme.accentLineSoft);
        // The shadow has to come before the fill, which would otherwise lie under it.
        if (isPeak) canvas.shadow(box, radius(), theme.shadowAccent);
        canvas.fill(box, radius(), ground);
    }
}

void ColumnChart::paintTexts(Canvas& canvas, QRectF plot) const {
    const TextStyle plain = chartNoteStyle(canvas.look);
    // The deep accent can't be read on a dark card.
    const TextStyle strong = withHeavyWeight(withColour(plain, canvas.colours().accentText));
    ColumnAxis axis{partCount(), peak_, plot.width(), 0};
    std::vector<double> widths;
    for (int i = 0; i < axis.columns; ++i) {
        // The peak's label is drawn heavy, so the widths are measured heavy; the plain labels are
        // centred in that width.
        widths.push_back(canvas.width(columns_[static_cast<size_t>(i)].label, strong));
        axis.widest = std::max(axis.widest, widths.back());
    }
    const TextPlace centre{.alignment = Qt::AlignCenter, .fit = TextFit::overflow};
    for (const int i : axis.labelled(widths)) {
        const double width = widths[static_cast<size_t>(i)];
        canvas.text({axis.textLeft(i, width), plot.bottom() + 4, width, textRow()},
                    columns_[static_cast<size_t>(i)].label, i == peak_ ? strong : plain, centre);
    }
    const QString value = written(most_);
    const double width = canvas.width(value, strong);
    // Stands above the plot from the start and doesn't rise with the growing column.
    canvas.text({axis.textLeft(peak_, width), plot.top() - textRow(), width, textRow()}, value, strong,
                centre);
}

}  // namespace zeq
