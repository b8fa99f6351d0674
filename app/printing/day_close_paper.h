#pragma once

#include "app/core/clock.h"
#include "app/core/values.h"
#include "app/printing/paper.h"

namespace zeq {

/// A closed business day as its paper tells it.
struct DayClosePrint {
    struct Move {
        Instant at;
        /// Below 0: taken out.
        Tugriks amount;
        /// "Банк"
        QString reason;
        QString note;
        QString by;
    };
    struct Notes {
        qint64 value = 0;
        qint64 count = 0;
    };

    QString shopName;
    QString branchName;
    QString tillName;
    std::optional<Instant> openedAt;
    QString openedBy;
    Instant closedAt;
    QString closedBy;

    Tugriks cashSales, cardSales, transferSales, qpaySales, storepaySales, creditSales;
    Tugriks refunds;
    qint64 refundCount = 0;
    Tugriks openingCash, cashRefunds, cashRepaid, cashIn, cashOut;
    std::vector<Move> moves;
    std::vector<Notes> notes;
    /// Why the counted cash isn't the expected.
    QString reason;
    /// Stays in the drawer.
    Tugriks keep;

    Tugriks expectedCash() const {
        return openingCash + cashSales + cashRepaid + cashIn - cashRefunds - cashOut;
    }
    Tugriks countedCash() const;
};

Paper dayClosePaper(const DayClosePrint& day, const PaperRoll& roll);

}  // namespace zeq
