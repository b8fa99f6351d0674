/*
 * Paints a card of key figures, each with a toned icon, a label and a value. From 640 units on
 * they share one line in equal columns; below that each gets a row. New figures replace the old
 * ones as a whole and lead to a new measurement, a new spoken name and a repaint. Measuring and
 * painting work out the layout independently, so their limits and distances must agree.
 */
#include "app/kit/cards/figure_strip.h"

#include "app/core/literals.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

namespace {

constexpr double rowGap = 12;

struct StripStyle {
    TextStyle label, value;
    double icon;
};
StripStyle stripStyle(bool isWide) {
    if (isWide) return {{15, TextWeight::bold, {}, 1.3}, {28, TextWeight::heavy, {}, 1.2, -0.8}, 52};
    return {{14, TextWeight::bold, {}, 1.3}, {19, TextWeight::heavy, {}, 1.3, 0, true}, 36};
}

}  // namespace

FigureStrip::FigureStrip(const QString& key, QWidget* parent) : Control(key, parent) {
    sizeChanged();
}

void FigureStrip::setFigures(std::vector<FactRow> figures) {
    figures_ = std::move(figures);
    // Reads the member, since the parameter has been moved from.
    setAccessibleName(spokenFacts(figures_));
    updateGeometry();
    update();
}

double FigureStrip::heightOf(double width) const {
    const bool isWide = width >= 640;
    const StripStyle style = stripStyle(isWide);
    const double scale = look().textScale;
    if (isWide)
        return 36 + std::max(style.icon, lineHeight(style.label, scale) + 2 + lineHeight(style.value, scale));
    // The taller of icon and value sets the row, the same rule as rowHeight in paint(). Two rows
    // of 36 come to 28 + 72 + 12 = 112.
    const double row = std::max(style.icon, lineHeight(style.value, scale));
    const auto rows = static_cast<double>(figures_.size());
    return 28 + rows * row + (rows - 1) * rowGap;
}

void FigureStrip::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    canvas.fill(box, radius(), theme.card);
    const bool isWide = box.width() >= 640;
    const StripStyle style = stripStyle(isWide);
    const TextStyle label = withColour(style.label, theme.inkMuted);
    const TextStyle value = withColour(style.value, theme.ink);
    const double labelLine = canvas.height(label);
    const double valueLine = canvas.height(value);
    // These insets are part of the sums in heightOf(): 18 twice is its 36, 14 twice its 28.
    const QRectF inside = isWide ? box.adjusted(24, 18, -24, -18) : box.adjusted(20, 14, -20, -14);
    const double rowHeight = std::max(style.icon, valueLine);
    for (int i = 0; i < static_cast<int>(figures_.size()); ++i) {
        const FactRow& figure = figures_[static_cast<size_t>(i)];
        const TonePair tone = paletteColorFor(theme, ColourKey(i));
        if (!isWide) {
            const QRectF line(inside.left(), inside.top() + i * (rowHeight + rowGap), inside.width(),
                              rowHeight);
            paintIconTile(canvas, {line.left(), line.center().y() - 18, 36, 36}, *figure.icon, tone);
            const double width = std::min(canvas.width(figure.value, value) + 1, line.width() / 2);
            // 48 is the tile of 36 and a gap of 12; another 12 separate the label from the value.
            canvas.text(line.adjusted(48, 0, -width - 12, 0), figure.label, label);
            canvas.text(line.adjusted(line.width() - width, 0, 0, 0), figure.value, value,
                        {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
            continue;
        }
        const double share = inside.width() / static_cast<double>(figures_.size());
        // Bounds the text so that the group stays inside its column: with a share of 200 at most
        // 200 - 52 - 16 - 12 = 120 remain. The wider of label and value decides, as both start at
        // the same left edge.
        const double text =
            std::min(share - style.icon - 16 - 12,
                     std::max(canvas.width(figure.label, label), canvas.width(figure.value, value)) + 1);
        const double left = inside.left() + i * share + (share - style.icon - 16 - text) / 2;
        paintIconTile(canvas, {left, inside.center().y() - style.icon / 2, style.icon, style.icon},
                      *figure.icon, tone);
        // Label and value are centred as a pair on the tile's middle, with the gap of 2 that
        // heightOf() counts too.
        const double top = inside.center().y() - (labelLine + 2 + valueLine) / 2;
        canvas.text({left + style.icon + 16, top, text, labelLine}, figure.label, label);
        canvas.text({left + style.icon + 16, top + labelLine + 2, text, valueLine}, figure.value, value,
                    {.fit = TextFit::shrink});
    }
}

}  // namespace zeq
