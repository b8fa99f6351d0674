#pragma once

#include "app/kit/rows/row_tile.h"

namespace zeq {

struct PickedItem {
    QString name;
    /// Code and category; those that are empty are left out.
    QString code = {};
    QString category = {};
    /// Picks the letter's colour; empty: the name does.
    QString colourKey = {};
    bool active = true;
};
/// The one product that a list has picked.
RowTile* pickedItemCard(const PickedItem& item);
RowContent pickedItemContent(const PickedItem& item);

/// One figure of an item: "Кассын үнэ", "Үлдэгдэл", "Ашиг".
RowTile* statTile(KitIconName icon, const QString& label, const QString& value, const QString& subtitle = {});

}  // namespace zeq
