/*
 * Paints a tile as a centred column of letter, name and price. paintItemTile() divides the height
 * and gets the name's line breaks and scale from fitText(), which caches them because measuring
 * and wrapping would otherwise be repeated at each repaint.
 */
#include "app/sale/ui/item_tile.h"

#include <QCache>

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double smallest = 12;
constexpr TextPlace middle{.alignment = Qt::AlignCenter, .fit = TextFit::shrink};

// Of the style just the size counts, so styles of equal size must also agree in weight and line
// height.
struct FitKey {
    QString text;
    int size;
    double width, height, scale;
    bool operator==(const FitKey&) const = default;
};
size_t qHash(const FitKey& key, size_t seed) {
    return qHashMulti(seed, key.text, key.size, key.width, key.height, key.scale);
}

// Shrinks the text in steps of 0.5 until its longest word fits the width and its lines fit the
// height. From size 14 that is at most 4 steps down to 12, where it stops even if the text is
// still too long; the last wrapping then limits the lines. Room for 2.7 lines counts as 2, and
// room for 0.8 as 1.
FittedText workOutFit(const QString& text, const TextStyle& style, QSizeF room, double textScale) {
    const int most = std::clamp(qFloor(room.height() / lineHeight(style, textScale)), 1, 2);
    const auto lines = [&](double scale, double width) {
        return wrappedText(text, style, width, 0, textScale * scale).size();
    };
    double longest = 0;
    for (const QString& word : text.split(u' '))
        longest = std::max(longest, textWidth(word, style, textScale));
    double size = style.size;
    const auto fits = [&](double scale) {
        return longest * scale <= room.width() && lines(scale, room.width()) <= most;
    };
    while (size > smallest && !fits(size / style.size))
        size = std::max(smallest, size - 0.5);
    const double scale = size / style.size;
    double width = room.width();
    if (most == 2 && lines(scale, width) == 2) {
        // The narrowest width that keeps two lines makes them equally long.
        double low = std::min(width, std::max(width / 2, longest * scale));
        // Halves the range while width keeps at most two lines and low stays at or above the
        // longest word. From 120 with a low of 60 it tries 90: two lines make that the new width,
        // three the new low.
        while (width - low > 1) {
            const double middle = (width + low) / 2;
            (lines(scale, middle) > 2 ? low : width) = middle;
        }
    }
    return {wrappedText(text, style, width, most, textScale * scale), scale};
}

}  // namespace

// The cache owns the entries and may delete old ones at the next insertion, so use the result
// before calling this again.
const FittedText& fitText(const QString& text, const TextStyle& style, QSizeF room, double textScale) {
    static QCache<FitKey, FittedText> known(4000);
    const FitKey key{text, style.size, room.width(), room.height(), textScale};
    if (const FittedText* fitted = known.object(key)) return *fitted;
    auto* fitted = new FittedText(workOutFit(text, style, room, textScale));
    known.insert(key, fitted);
    return *fitted;
}

void paintItemTile(Canvas& canvas, QRectF box, const ItemTile& item) {
    const SurfaceTheme& theme = canvas.surface();
    const bool isLarge = box.height() >= 150;
    const TextStyle name{isLarge ? 15 : 14, TextWeight::bold, theme.ink, 1.3, 0, true};
    const TextStyle price{isLarge ? 17 : 15, TextWeight::heavy, theme.ink, 1.3, 0, true};
    const QRectF inside = box.adjusted(10, 6, -10, -6);
    // A low tile holds a line of each at least, whatever the texts' size is.
    const double scale =
        std::min(canvas.look.textScale, (inside.height() - 4) / (lineHeight(name) + lineHeight(price)));
    const double priceLine = lineHeight(price, scale);
    // What is left for letter and name, after the price and the gap of 4 above it.
    const double texts = inside.height() - 4 - priceLine;
    // The letter goes before names of two lines have to shrink.
    double letter = isLarge ? 44 : 38;
    double letterGap = isLarge ? 12 : 8;
    // With 100 left on a large tile, 100 - 44 - 12 = 44 remains for the name. The letter stays if
    // two lines need no more than that.
    if (texts - letter - letterGap < 2 * lineHeight(name, scale)) letter = letterGap = 0;
    const FittedText& fitted = fitText(item.name, name, {inside.width(), texts - letter - letterGap}, scale);
    const double names = lineHeight(name, scale * fitted.scale) * static_cast<double>(fitted.lines.size());
    // Half the height of the whole column above the middle, counting the lines the name really
    // has.
    double top = inside.center().y() - (letter + letterGap + names + 4 + priceLine) / 2;
    if (letter > 0) {
        paintMonogram(canvas, {inside.center().x() - letter / 2, top, letter, letter}, item.name,
                      paletteColorFor(theme, item.colour));
        top += letter + letterGap;
    }
    for (const QString& line : fitted.lines) {
        const double height = lineHeight(name, scale * fitted.scale);
        paintText(canvas.painter, {inside.left(), top, inside.width(), height}, line, name, middle,
                  scale * fitted.scale);
        top += height;
    }
    paintText(canvas.painter, {inside.left(), top + 4, inside.width(), priceLine}, item.price, price, middle,
              scale);
}

}  // namespace zeq
