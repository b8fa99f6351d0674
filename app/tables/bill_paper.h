#pragma once

#include "app/core/values.h"
#include "app/printing/paper.h"

namespace zeq {

/// What a guest gets to see before paying.
struct BillPaperData {
    struct Amount {
        QString label;
        Tugriks amount;
        bool operator==(const Amount&) const = default;
    };

    QString branchName;
    QString branchAddress;
    QString tableName;
    /// "HH:MM"
    QString printTime;
    std::optional<qint64> guests;
    std::optional<QString> waiter;
    std::vector<Amount> lines;
    Tugriks itemsTotal;
    std::optional<Amount> discount;
    std::optional<Amount> serviceCharge;
    /// On top of the prices.
    Tugriks tax;
    Tugriks due;
    bool operator==(const BillPaperData&) const = default;
};

/// For a printer.
Paper billPaper(const BillPaperData& data, const PaperRoll& roll);
/// For a screen: 380 wide with letters of 13.
Paper billPreview(const BillPaperData& data);

}  // namespace zeq
