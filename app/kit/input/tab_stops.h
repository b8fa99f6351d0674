#pragma once

#include <QWidget>

namespace zeq {

/// What the Tab key does in a place, as its `focusNextPrevChild`: it goes round inside, in the order in which
/// one reads. What was made later stands where it belongs.
bool tabInside(const QWidget& place, bool next);

/// The focus goes on by itself, because nothing more fits where it was. Whoever presses Tab or Enter there as
/// everywhere means the same, and isn't led past this place.
void leadOnTo(QWidget& next);

}  // namespace zeq
