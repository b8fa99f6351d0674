#pragma once

#include <QString>

namespace zeq {

/// "1.5" for 150 with two decimals: no grouping, no zeros at the end.
QString decimalText(qint64 value, int decimals);

}  // namespace zeq
