/*
 * Draws a ring beside a legend with a row for each slice, whatever its sign. setSlices adds up the
 * net total, which decides whether there are parts at all and is what the shares are counted
 * against. The widest legend text sets the ring's size, and the ring's right edge and centre then
 * place the rows. Painting takes its rows from part, so the texts and boxes are the ones the tips
 * use.
 */
#include "app/reports/ui/charts/donut_chart.h"

#include "app/core/literals.h"
#include "app/reports/ui/charts/donut_ring.h"

namespace zeq {

namespace {

constexpr double ringSize = 160;
constexpr double smallestRing = 112;
constexpr double ringGap = 24;
constexpr double swatch = 12;
constexpr double swatchGap = 8;

}  // namespace

DonutChart::DonutChart(const QString& key, ChartFormat format) : Chart(key, std::move(format), 600) {}

void DonutChart::setSlices(std::vector<ChartValue> slices) {
    slices_ = std::move(slices);
    total_ = 0;
    for (const ChartValue& slice : slices_)
        total_ += slice.value;
    dataChanged();
}

double DonutChart::rowHeight() const {
    const Look& look = this->look();
    // The 10 is 5 above and 5 below the two lines, which paintChart takes off again.
    return 10 + lineHeight(look.type().body, look.textScale) +
           lineHeight(chartNoteStyle(look), look.textScale);
}

double DonutChart::ownHeight() const {
    return std::max(usualHeight, partCount() * rowHeight());
}

QString DonutChart::figures(const ChartValue& slice) const {
    // Slices of 120 and -20 have a total of 100 and show 120% and -20%. Each share is rounded by
    // itself, so three equal slices show 33% each.
    const double share = static_cast<double>(slice.value) / static_cast<double>(total_) * 100;
    return u"%1 · %2%"_s.arg(written(slice.value)).arg(qRound64(share));
}

/// In a narrow card the ring gives way to the legend.
QRectF DonutChart::ring() const {
    const Look& look = this->look();
    double legend = 0;
    for (const ChartValue& slice : slices_) {
        legend =
            std::max({legend, textWidth(slice.label, look.type().body, look.textScale),
                      textWidth(figures(slice), withTabularFigures(chartNoteStyle(look)), look.textScale)});
    }
    QRectF all = place();
    // A filled chart may get more height; ring and legend still stand in the chart's own height at
    // the top.
    all.setHeight(ownHeight());
    const double room = all.width() - ringGap - swatch - swatchGap - legend - 1;
    // In a width of 320, a legend of 150 leaves 125 for the ring. One of 200 leaves 75, and the
    // ring stops at 112.
    const double size = std::clamp(room, smallestRing, ringSize);
    return {all.left(), all.center().y() - size / 2, size, size};
}

Part DonutChart::part(int index) const {
    const ChartValue& slice = slices_[static_cast<size_t>(index)];
    const QRectF ring = this->ring();
    // The rows are centred on the ring: three of them begin one and a half rows above its middle.
    const double top = ring.center().y() - partCount() * rowHeight() / 2;
    const double left = ring.right() + ringGap;
    return figurePart(index, slice.label, figures(slice),
                      {left, top + index * rowHeight(), place().right() - left, rowHeight()});
}

void DonutChart::paintChart(Canvas& canvas) {
    const ChartPalette palette = chartPaletteOf(canvas.look);
    const QRectF ring = this->ring();
    std::vector<double> values;
    // Negative values go in too, so that a slice keeps its place in the list and its arc has the
    // colour of its legend swatch.
    for (const ChartValue& slice : slices_)
        values.push_back(static_cast<double>(slice.value));
    DonutRingPainter{values,
                     {palette.series.begin(), palette.series.end()},
                     palette.line,
                     22 * ring.width() / ringSize,
                     grown()}
        .paint(canvas.painter, ring);
    // Four fifths of the hole.
    const double inset = (22 + 0.1 * (ringSize - 44)) * ring.width() / ringSize;
    // A ring of 160 has a hole of 116 and an inset of 33.6, which leaves 92.8 for the total.
    canvas.text(ring.adjusted(inset, inset, -inset, -inset), written(total_),
                withTabularFigures(canvas.type().title),
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});

    const TextStyle label = canvas.type().body;
    const TextStyle value = withTabularFigures(chartNoteStyle(canvas.look));
    for (int i = 0; i < partCount(); ++i) {
        // Each call measures the whole legend again, through ring.
        const Part slice = part(i);
        const QRectF row = slice.box.adjusted(0, 5, 0, -5);
        const double line = canvas.height(label);
        canvas.fill({row.left(), row.top() + (line - swatch) / 2, swatch, swatch}, 4, palette.of(i));
        const QRectF texts = row.adjusted(swatch + swatchGap, 0, 0, 0);
        canvas.text({texts.topLeft(), QSizeF(texts.width(), line)}, slice.name, label);
        canvas.text(texts.adjusted(0, line, 0, 0), slice.value, value, {.fit = TextFit::shrink});
    }
}

}  // namespace zeq
