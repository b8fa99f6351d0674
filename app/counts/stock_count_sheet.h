#pragma once

#include "app/counts/stock_count.h"

namespace zeq {

/// One product of a count: what should be there, and what everybody counted.
struct StockCountLine {
    QString productId;
    QString name;
    QString sku;
    QString barcode;
    /// "pcs", "kg" or "l".
    QString unit;
    std::optional<Tugriks> costAmount;
    Thousandths opening, inQuantity, outQuantity;
    /// As the books have it now.
    Thousandths closing;
    /// By all, and by this till alone.
    std::optional<Thousandths> counted, mine;
    /// When it was counted: what was sold since doesn't matter.
    Thousandths expected;
    std::optional<Thousandths> difference;
    /// Stock moved while it was counted.
    bool moved = false;
    /// The finished count changed the stock.
    bool hasMovement = false;
    bool operator==(const StockCountLine&) const = default;

    const QString& code() const { return barcode.isEmpty() ? sku : barcode; }
};

/// A counted code that belongs to no product.
struct UnknownCountedCode {
    QString code;
    Thousandths quantity;
    bool operator==(const UnknownCountedCode&) const = default;
};

struct CountingDevice {
    QString id;
    QString name;
    bool isPhone = false;
    /// So many products.
    qint64 lines = 0;
    bool operator==(const CountingDevice&) const = default;
};

/// A count as the server knows it, with what all devices have sent.
struct StockCountSheet {
    StockCountStatus status = StockCountStatus::open;
    std::optional<StockCountMode> mode = {};
    std::vector<StockCountLine> lines = {};
    std::vector<UnknownCountedCode> unknown = {};
    std::vector<CountingDevice> counters = {};
    bool operator==(const StockCountSheet&) const = default;
};

/// What can't be read as a decimal is 0. Rounds toward minus infinity.
Thousandths decimalToThousandths(const Json& value);

/// Missing members take their defaults. Throws when a cost or a number of lines is no number.
StockCountSheet readCountSheetJson(const Json& response);

struct StockCountSummary {
    int total = 0;
    int counted = 0;
    int withDifference = 0;
    int uncounted = 0;
    int moved = 0;
    int uncountedWithStock = 0;
    /// Their difference went into the books since they were counted.
    int corrected = 0;
    /// Both at least 0.
    Tugriks shortageValue, surplusValue;
    bool operator==(const StockCountSummary&) const = default;
};
StockCountSummary summarizeCountLines(const std::vector<StockCountLine>& lines);
/// Somebody else has counted the same storage, or corrected it by hand: with the end of this count each
/// difference would be taken off twice. Empty: nothing speaks for it.
QString countedTwiceText(const StockCountSummary& summary);

/// The sheet's lines with this till's newest entries in place of those that the server had from it.
std::vector<StockCountLine> stockCountDisplayLines(const StockCount& count, const StockCountSheet& sheet);

/// What is left of what was counted, once what was sold since is taken off; none: nobody has counted it.
std::optional<Thousandths> countedLeft(const StockCountLine& line);

/// What the difference costs; none: it isn't known.
std::optional<Tugriks> differenceValue(const StockCountLine& line);

/// "12 / 40 тоолсон".
QString countedOfTotalText(int counted, int total);
/// Empty: this till hasn't counted it.
QString mineQuantityText(const StockCountLine& line);

}  // namespace zeq
