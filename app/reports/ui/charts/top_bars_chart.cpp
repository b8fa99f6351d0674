/*
 * Ranks values and draws each as a row with its label, its figure and a bar. setItems keeps only
 * the ranked list, so parts, tips and painting see the smaller items just as one last bar. The
 * bars are measured against one common value, the largest bar or the given whole, whichever is
 * greater. Rows have one fixed height and are counted down from the top of the chart's place.
 */
#include "app/reports/ui/charts/top_bars_chart.h"

#include <QPainterPath>

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr size_t mostBars = 5;
constexpr double barHeight = 14;

QPainterPath pill(QRectF box) {
    // Half the shorter side, so that a bar narrower than it is high is round too.
    const double round = std::min(box.width(), box.height()) / 2;
    QPainterPath path;
    path.addRoundedRect(box, round, round);
    return path;
}

}  // namespace

std::vector<ChartValue> rankedBars(std::vector<ChartValue> items) {
    std::erase_if(items, [](const ChartValue& item) { return item.value <= 0; });
    // Stable, so that equal values keep the order they came in.
    std::ranges::stable_sort(items, std::ranges::greater{}, &ChartValue::value);
    if (items.size() <= mostBars) return items;
    ChartValue others{u"Бусад"_s, 0};
    // Values of 9, 7, 5, 4, 3 and 2 become 9, 7, 5, 4 and a last bar of 5. This must run before
    // the resize, which drops the items added up here.
    for (size_t i = mostBars - 1; i < items.size(); ++i)
        others.value += items[i].value;
    items.resize(mostBars - 1);
    items.push_back(others);
    return items;
}

TopBarsChart::TopBarsChart(const QString& key, ChartFormat format) : Chart(key, std::move(format), 420) {}

void TopBarsChart::setItems(std::vector<ChartValue> items, std::optional<qint64> whole) {
    bars_ = rankedBars(std::move(items));
    whole_ = whole;
    dataChanged();
}

double TopBarsChart::rowHeight() const {
    // The 4s are the space above, between and below; paintChart takes off the outer two.
    return 4 + lineHeight(look().type().body, look().textScale) + 4 + barHeight + 4;
}

Part TopBarsChart::part(int index) const {
    const ChartValue& bar = bars_[static_cast<size_t>(index)];
    const QRectF all = place();
    return figurePart(index, bar.label, written(bar.value),
                      {all.left(), all.top() + index * rowHeight(), all.width(), rowHeight()});
}

// Needs at least one bar, as the maximum of an empty range is undefined; Chart::paint calls it
// only when there are parts. Bars of 50 and 30 fill 25% and 15% of their tracks against a whole of
// 200. Against a whole of 40, the 50 fills its track.
void TopBarsChart::paintChart(Canvas& canvas) {
    const TextStyle style = canvas.type().body;
    const TextStyle figures = withTabularFigures(style);
    const QColor colour = chartPaletteOf(canvas.look).of(0);
    // "Бусад" may be larger than the first, and what was given back makes the whole less than its parts.
    const qint64 most = std::max(std::ranges::max(bars_, {}, &ChartValue::value).value, whole_.value_or(0));
    for (int i = 0; i < partCount(); ++i) {
        const ChartValue& bar = bars_[static_cast<size_t>(i)];
        const QRectF row = part(i).box.adjusted(0, 4, 0, -4);
        const QString value = written(bar.value);
        const double valueWidth = canvas.width(value, figures) + 1;
        const QRectF line(row.left(), row.top(), row.width(), canvas.height(style));
        canvas.text(line.adjusted(0, 0, -valueWidth - 8, 0), bar.label, style);
        canvas.text(line.adjusted(line.width() - valueWidth, 0, 0, 0), value, figures,
                    {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::overflow});

        // Each row sets out a little later than the one above it.
        const double late = 0.1 * i;
        // The fifth row waits until 0.4 and has the remaining 0.6 for its whole way, so all rows
        // arrive together at 1. The limit of five bars keeps the divisor at 0.6 or more.
        const double way = curves::leave.at((grown() - late) / (1 - late));
        // A value far below the largest still shows as 1% of the track.
        const double share = std::max(0.01, static_cast<double>(bar.value) / static_cast<double>(most) * way);
        const QRectF track(row.left(), row.bottom() - barHeight, row.width(), barHeight);
        canvas.fill(track, barHeight, canvas.surface().well);
        QRectF filled = track;
        filled.setWidth(track.width() * share);
        // A sliver must not stick out of the track's round end.
        const bool isSliver = filled.width() < barHeight;
        canvas.painter.fillPath(isSliver ? pill(filled).intersected(pill(track)) : pill(filled), colour);
    }
}

}  // namespace zeq
