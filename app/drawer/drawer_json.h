#pragma once

#include "app/core/json.h"
#include "app/drawer/drawer_day.h"

namespace zeq {

/// A move's reason and note as one stored text: "bank:Хаан".
QString moveReasonText(const DrawerCashMove& move);
/// Puts such a text into the move. What isn't a known reason reads as another one.
void readMoveReason(DrawerCashMove& move, const QString& text);

/// What a closed day's row keeps besides its own columns.
QString drawerCloseJson(const DrawerDayClose& close);
/// None: the text can't be read.
std::optional<DrawerDayClose> drawerCloseFromJson(const DrawerDay& day, const QString& text);

/// What the server learns of a day.
Json drawerClosePayload(const DrawerDayClose& close);

}  // namespace zeq
