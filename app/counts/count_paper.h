#pragma once

#include "app/core/task.h"
#include "app/counts/count_sheet.h"

namespace zeq {

/// The count on paper, printed now.
CountSheet countPaper(CountSheet::Kind kind, const StockCount& count, std::vector<StockCountLine> lines,
                      std::vector<UnknownCountedCode> unknown);

/// Keeps the paper as a file in the system's temporary folder and opens it in the PC's viewer, which prints
/// it. False: that failed.
Task<bool> openCountPaper(CountSheet paper);

}  // namespace zeq
