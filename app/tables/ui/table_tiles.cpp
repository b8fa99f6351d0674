/*
 * Lays out restaurant tables as tiles of a TileBoard and paints each in the colours of its state.
 * setOffers stores the list that part, keyOf and paintTile then read by index, so an index means
 * something only until the next list. Whether the hall is named is worked out there once, and
 * detailsOf uses it both for the described value and for the painted line.
 */
#include "app/tables/ui/table_tiles.h"

#include <algorithm>

#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/tables/ui/floor_painting.h"

namespace zeq {

namespace {

constexpr double tileHeight = 84, gap = 8, leastWidth = 128, corner = 18;

const TextStyle nameStyle{22, TextWeight::heavy, {}, 1.2, 0, true};
const TextStyle detailStyle{13, TextWeight::strong, {}, 1.3, 0, true};

}  // namespace

TableTiles::TableTiles(const QString& name, std::function<void(const TableOffer&)> take)
    : TileBoard(name), name_(name), take_(std::move(take)) {
    whenReshaped(this, [this] {
        const Look& look = lookOf(this);
        // At text scale 1 a board 700 units wide gets int(700 / 128) = 5 columns; at 200 the
        // quotient is 1 and two are kept.
        const int columns = int(look.units(double(width())) / (leastWidth * look.textScale));
        setTiles(std::max(columns, 2), tileHeight * look.textScale, gap);
    });
}

void TableTiles::setOffers(std::vector<TableOffer> offers) {
    if (offers == offers_) return;
    // Compared before the move below replaces the old list.
    const bool isSame = offers.size() == offers_.size();
    offers_ = std::move(offers);
    // An empty list never calls the comparison, so offers_[0] is not touched then.
    showsHalls_ = std::ranges::any_of(
        offers_, [&](const TableOffer& offer) { return offer.table.zone != offers_[0].table.zone; });
    isSame ? update() : renew(false);
}

QString TableTiles::keyOf(int index) const {
    return name_ + u"-row-"_s + offers_[size_t(index)].table.id;
}

QString TableTiles::detailsOf(const TableOffer& offer) const {
    return withDots({u"%1 суудал"_s.arg(offer.table.seats), showsHalls_ ? offer.table.zone : QString()});
}

Part TableTiles::part(int index) const {
    const TableOffer& offer = offers_[size_t(index)];
    return {.key = keyOf(index),
            .name = offer.table.name,
            .value = withDots({offer.state, detailsOf(offer)}),
            .box = tileBox(index)};
}

void TableTiles::paintTile(Canvas& canvas, int index, QRectF box, double touched) const {
    const TableOffer& offer = offers_[size_t(index)];
    const DashedOutlineStyle style = floorStatusStyle(*canvas.look.theme, offer.status);
    // Multiplied, so that a fade already set on the painter stays in force.
    if (!offer.canTake) canvas.painter.setOpacity(canvas.painter.opacity() * 0.45);
    if (touched <= 0) canvas.fill(box, corner, style.fill);
    canvas.ring(box, corner, style.border, 1.5);
    const QColor ink = touched > 0 ? canvas.surface().ink : style.text;
    const QColor detail = touched > 0 ? canvas.surface().inkMuted : style.detail;
    // At text scale 1, 84 less 16 leaves 68 units for one line of 22 × 1.2 and two of 13 × 1.3,
    // 60.2 together; the name hangs from the top, the other two stand on the bottom.
    const QRectF inside = box.adjusted(12, 8, -12, -8);
    const double name = canvas.height(nameStyle), line = canvas.height(detailStyle);
    canvas.text({inside.left(), inside.top(), inside.width(), name}, offer.table.name,
                withColour(nameStyle, ink), {.fit = TextFit::shrink});
    canvas.text({inside.left(), inside.bottom() - 2 * line, inside.width(), line}, offer.state,
                withColour(detailStyle, ink), {.fit = TextFit::shrink});
    canvas.text({inside.left(), inside.bottom() - line, inside.width(), line}, detailsOf(offer),
                withColour(detailStyle, detail), {.fit = TextFit::shrink});
}

}  // namespace zeq
