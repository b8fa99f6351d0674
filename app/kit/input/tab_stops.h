#pragma once

#include <QWidget>

namespace zeq {

/// What the Tab key does in a place, as its `focusNextPrevChild`: it goes round inside, in the order in which
/// one reads. What was made later stands where it belongs.
bool tabInside(const QWidget& place, bool next);

}  // namespace zeq
