#pragma once

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

struct CountSheetLine {
    QString name;
    QString sku;
    QString barcode;
    /// Its code or its word: "pcs", "кг".
    QString unit;
    Thousandths opening, in, out, closing;
    std::optional<Thousandths> counted, difference;
    std::optional<Tugriks> cost;
};

/// A stock count on paper: before it, a list to write on that tells no stock figures; after it, its result.
struct CountSheet {
    enum class Kind { toCount, result };
    /// A counted code that belongs to no product.
    struct UnknownCode {
        QString code;
        Thousandths quantity;
    };

    Kind kind = Kind::toCount;
    QString name;
    QString storage;
    Instant periodStart;
    /// Whether everything was counted; none: it isn't said.
    std::optional<bool> full;
    Instant printedAt;
    std::vector<CountSheetLine> lines;
    std::vector<UnknownCode> unknownCodes;
};

/// A PDF document of A4 pages.
QByteArray countSheetPdf(const CountSheet& sheet);

}  // namespace zeq
