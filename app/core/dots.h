#pragma once

#include <QStringList>

namespace zeq {

/// "Б. Болд · 3 мөр": the texts that aren't empty.
QString withDots(QStringList texts);

}  // namespace zeq
