#pragma once

#include "app/core/task.h"
#include "app/counts/ui/count_desk.h"

class QWidget;

namespace zeq {

/// Asks what becomes of goods that nobody counted. None: the count goes on.
Task<std::optional<StockCountMode>> askHowToFinish(const QWidget* from, const StockCount& count,
                                                   CountLines lines);

}  // namespace zeq
