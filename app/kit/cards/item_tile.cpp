/*
 * Draws a product's tile: a monogram where the height allows it, the name and the price, centred
 * together as one group. The name is fitted into the height that the other parts leave, and the
 * result is cached because the search wraps the text many times. paintItemTile needs only a
 * canvas, a box and plain data, so KitItemTile and grids that paint their own tiles can share it.
 */
#include "app/kit/cards/item_tile.h"

#include <QCache>

#include "app/core/literals.h"

namespace zeq {

namespace {

// In the units of the style's size. A style that starts at or below it isn't shrunk at all.
constexpr double smallest = 12;

struct FitKey {
    QString text;
    int size;
    double width, height, scale;
    bool operator==(const FitKey&) const = default;
};
size_t qHash(const FitKey& key, size_t seed) {
    return qHashMulti(seed, key.text, key.size, key.width, key.height, key.scale);
}

// Shrinks in steps of 0.5 until the text needs no more lines than `most`. If it is still too long
// at the smallest size, the last call holds it to `most` lines.
FittedText workOutFit(const QString& text, const TextStyle& style, QSizeF room, double textScale) {
    // Counted with the unshrunk style: room for 2.7 lines gives 2, and room for 0.6, or a negative
    // height, still gives 1.
    const int most = std::clamp(qFloor(room.height() / lineHeight(style, textScale)), 1, 2);
    const auto lines = [&](double scale, double width) {
        return wrappedText(text, style, width, 0, textScale * scale).size();
    };
    double size = style.size;
    while (size > smallest && lines(size / style.size, room.width()) > most)
        size = std::max(smallest, size - 0.5);
    const double scale = size / style.size;
    double width = room.width();
    if (most == 2 && lines(scale, width) == 2) {
        // The narrowest width that keeps two lines makes them equally long.
        double low = width / 2;
        // `width` keeps two lines throughout, so it is a valid answer whenever the loop ends. From
        // 120 the first try is 90: if that takes three lines `low` rises to 90, else `width` falls
        // to 90.
        while (width - low > 1) {
            const double middle = (width + low) / 2;
            (lines(scale, middle) > 2 ? low : width) = middle;
        }
    }
    return {wrappedText(text, style, width, most, textScale * scale), scale};
}

}  // namespace

// The cache owns the result. A later call may push the entry out and delete it, so use the
// reference at once or copy it.
const FittedText& fitText(const QString& text, const TextStyle& style, QSizeF room, double textScale) {
    static QCache<FitKey, FittedText> known(4000);
    const FitKey key{text, style.size, room.width(), room.height(), textScale};
    if (const FittedText* fitted = known.object(key)) return *fitted;
    auto* fitted = new FittedText(workOutFit(text, style, room, textScale));
    // Each entry costs 1 of the 4000, so the new one isn't refused and `fitted` is still alive for
    // the return.
    known.insert(key, fitted);
    return *fitted;
}

void paintFittedText(Canvas& canvas, QRectF box, const FittedText& text, const TextStyle& style) {
    const double scale = canvas.look.textScale * text.scale;
    const double line = lineHeight(style, scale);
    double top = box.center().y() - line * static_cast<double>(text.lines.size()) / 2;
    for (const QString& part : text.lines) {
        paintText(canvas.painter, {box.left(), top, box.width(), line}, part, style,
                  {.alignment = Qt::AlignHCenter | Qt::AlignTop}, scale);
        top += line;
    }
}

void paintItemTile(Canvas& canvas, QRectF box, const ItemTile& item) {
    const SurfaceTheme& theme = canvas.surface();
    const bool isLarge = box.height() >= 150;
    const double letter = isLarge ? 44 : box.height() >= 132 ? 38 : 0;
    const double letterGap = letter == 0 ? 0 : isLarge ? 12 : 8;
    const TextStyle name{isLarge ? 15 : 14, TextWeight::bold, theme.ink, 1.3, 0, true};
    const TextStyle price{isLarge ? 17 : 15, TextWeight::heavy, theme.ink, 1.3, 0, true};
    const double priceLine = canvas.height(price);
    const QRectF inside = box.adjusted(10, 6, -10, -6);
    // The name gets what is left. In a box 150 high, 138 are inside, and less 44, 12 and 4 that is
    // 78 minus the price's line.
    const double room = inside.height() - letter - letterGap - 4 - priceLine;
    const FittedText& fitted = fitText(item.name, name, {inside.width(), room}, canvas.look.textScale);
    const double names =
        lineHeight(name, canvas.look.textScale * fitted.scale) * static_cast<double>(fitted.lines.size());
    // Uses the height of the name after fitting, so a short or shrunk name leaves equal space
    // above and below the group.
    double top = inside.center().y() - (letter + letterGap + names + 4 + priceLine) / 2;
    if (letter > 0) {
        paintMonogram(canvas, {inside.center().x() - letter / 2, top, letter, letter}, item.name,
                      paletteColorFor(theme, item.colour));
        top += letter + letterGap;
    }
    paintFittedText(canvas, {inside.left(), top, inside.width(), names}, fitted, name);
    canvas.text({inside.left(), top + names + 4, inside.width(), priceLine}, item.price, price,
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
}

KitItemTile::KitItemTile(const QString& key, ItemTile item, QWidget* parent)
    : Control(key, parent), item_(std::move(item)) {
    setAccessibleName(item_.name);
    setAccessibleDescription(item_.price);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
}

// The wished size doesn't depend on the item, so a repaint is enough and no new layout is asked
// for.
void KitItemTile::setItem(ItemTile item) {
    item_ = std::move(item);
    setAccessibleName(item_.name);
    setAccessibleDescription(item_.price);
    update();
}

void KitItemTile::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    canvas.fill(box, radius(), mixed(theme.card, theme.accentWash, std::max(hover(), pressure())));
    paintItemTile(canvas, box, item_);
}

}  // namespace zeq
