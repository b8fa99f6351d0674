#pragma once

#include "app/core/task.h"

class QWidget;

namespace zeq {

/// Why the kitchen should take back what is named. It may stay empty; none: the kitchen goes on.
Task<std::optional<QString>> pickVoidReason(const QWidget* from, QString what);

}  // namespace zeq
