#pragma once

#include <QString>

namespace zeq {

/// The code of an excise stamp, which stands beside the barcode on a bottle: 32 hexadecimal digits.
bool isExciseStamp(const QString& text);

}  // namespace zeq
