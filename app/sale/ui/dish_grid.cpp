/*
 * Paints dishes as tiles and reports which one was taken. It keeps only pointers to the products
 * and asks `describe_` for station, price and whether a dish is sold out each time it needs them,
 * so painting, the named parts and taps go by the same answer. Sold-out dishes stay in the grid,
 * faded and struck through, but can't be taken.
 */
#include "app/sale/ui/dish_grid.h"

#include "app/core/literals.h"
#include "app/sale/ui/item_tile.h"
#include "app/text/struck_text.h"

namespace zeq {

namespace {

const TextStyle stationStyle{12, TextWeight::bold, {}, 1.3, 0.6};
const TextStyle nameStyle{15, TextWeight::bold, {}, 1.25};
const TextStyle priceStyle{15, TextWeight::heavy, {}, 1.3, 0, true};

// Spaces around the name and its case don't count: " бар " is the bar, "Бар 2" isn't.
bool isBar(const QString& station) {
    return station.trimmed().compare(u"Бар"_s, Qt::CaseInsensitive) == 0;
}

}  // namespace

DishGrid::DishGrid(const QString& prefix, std::function<void(int)> take)
    : TileBoard(prefix + u"-dish-grid"_s), prefix_(prefix), take_(std::move(take)) {}

// List and description are replaced together, because an index is good only for the present list.
void DishGrid::setDishes(std::vector<const Product*> dishes, Describe describe) {
    dishes_ = std::move(dishes);
    describe_ = std::move(describe);
    renew(false);
}

QString DishGrid::keyOf(int index) const {
    return prefix_ + u"-dish-"_s + dishes_[size_t(index)]->id;
}

Part DishGrid::part(int index) const {
    const Dish dish = this->dish(index);
    return {.key = keyOf(index),
            .name = dish.product->name,
            .value = dish.isSoldOut ? u"Дууссан"_s : dish.price,
            .box = tileBox(index)};
}

void DishGrid::take(int index) {
    if (!dish(index).isSoldOut) take_(index);
}

void DishGrid::paintTile(Canvas& canvas, int index, QRectF box, double) const {
    const Dish dish = this->dish(index);
    const SurfaceTheme& theme = canvas.surface();
    QPainter& painter = canvas.painter;
    // Multiplied with the opacity already set, so that a fade around the grid still counts: 0.5
    // becomes 0.225 for a sold-out dish.
    painter.setOpacity(painter.opacity() * (dish.isSoldOut ? 0.45 : 1));
    const QRectF inside = box.adjusted(12, 10, -12, -10);
    const double line = canvas.height(stationStyle);
    const QColor stationInk = isBar(dish.station) ? theme.toneTeal.foreground : theme.accent;
    canvas.text({inside.left(), inside.top(), inside.width(), line},
                (dish.isSoldOut ? u"Дууссан"_s : dish.station).toUpper(),
                withColour(stationStyle, dish.isSoldOut ? theme.ink : stationInk));
    const double price = canvas.height(priceStyle);
    // The name gets what station and price leave, with 2 above and 2 below it. Of a height of 84,
    // with 16 for the station and 20 for the price, 44 remain.
    const QRectF name(inside.left(), inside.top() + line + 2, inside.width(),
                      inside.height() - line - price - 4);
    const FittedText& fitted = fitText(dish.product->name, nameStyle, name.size(), canvas.look.textScale);
    // Rows must shrink with the fitted letters, or the lines of a long name would run into the
    // price.
    const double scale = canvas.look.textScale * fitted.scale, nameLine = lineHeight(nameStyle, scale);
    QRectF row(name.topLeft(), QSizeF(name.width(), nameLine));
    for (const QString& part : fitted.lines) {
        paintStruckText(painter, row, part, withColour(nameStyle, theme.ink), dish.isSoldOut ? 1.5 : 0,
                        {.fit = TextFit::shrink}, scale);
        row.translate(0, nameLine);
    }
    canvas.text({inside.left(), inside.bottom() - price, inside.width(), price}, dish.price,
                withColour(priceStyle, theme.ink), {.fit = TextFit::shrink});
}

}  // namespace zeq
