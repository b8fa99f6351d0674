#pragma once

#include "app/counts/stock_count_sheet.h"

namespace zeq {

/// A stock count on paper: before it, a list to write on that tells no stock figures; after it, its result.
struct CountSheet {
    enum class Kind { toCount, result };

    Kind kind = Kind::toCount;
    QString name;
    QString storage;
    Instant periodStart;
    /// Whether everything was counted; none: it isn't said.
    std::optional<bool> full;
    Instant printedAt;
    std::vector<StockCountLine> lines;
    std::vector<UnknownCountedCode> unknownCodes;
};

/// A PDF document of A4 pages.
QByteArray countSheetPdf(const CountSheet& sheet);

}  // namespace zeq
