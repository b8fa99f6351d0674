/*
 * Turns plain values into row tiles for the catalogue: a picked item's card, and a tile for one
 * figure.
 */
#include "app/catalog/ui/item_cards.h"

#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

RowContent pickedItemContent(const PickedItem& item) {
    // The status wording is taken from activeCell, so that it agrees with the cell of that name;
    // the tone is decided here.
    return {.title = item.name,
            .subtitle = withDots({item.code, item.category}),
            .mark = {.name = item.name, .colourKey = item.colourKey.isEmpty() ? item.name : item.colourKey},
            .value = activeCell(item.active).text,
            .tone = item.active ? Tone::good : Tone::plain};
}

RowTile* pickedItemCard(const PickedItem& item) {
    return new RowTile(u"items-picked"_s, rowStyles::list, pickedItemContent(item));
}

RowTile* statTile(KitIconName icon, const QString& label, const QString& value, const QString& subtitle) {
    // A copy of the shared style, so the larger title stays with this tile.
    RowStyle style = rowStyles::side;
    style.titleSize = 14;
    style.titleWeight = TextWeight::bold;
    style.titleLines = 2;
    // The label doubles as the colour key, so a changed value leaves the mark's key alone.
    return new RowTile({}, style,
                       {.title = label,
                        .subtitle = subtitle,
                        .mark = {.icon = icon, .colourKey = label, .size = 40},
                        .value = value});
}

}  // namespace zeq
