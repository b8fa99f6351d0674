#pragma once

#include <QString>

namespace zeq {

/// Without the blanks around it, in small letters: how codes and names are compared and searched.
QString normalizedText(const QString& text);

}  // namespace zeq
