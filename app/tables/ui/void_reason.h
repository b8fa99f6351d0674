#pragma once

#include "app/core/task.h"

class QWidget;

namespace zeq {

class Host;

/// Why the kitchen should take back what is named. It may stay empty where the branch asks for no reason;
/// none: the kitchen goes on.
Task<std::optional<QString>> pickVoidReason(const QWidget* from, const Host& host, QString what);

}  // namespace zeq
