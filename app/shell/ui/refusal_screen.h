#pragma once

#include <QWidget>

namespace zeq {

/// Stands in place of the till when it can't start, and says what to change.
QWidget* refusalScreen(const QString& message);

}  // namespace zeq
