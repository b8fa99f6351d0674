#pragma once

#include "tests/shop/business.h"

namespace zeq::shop {

/// One line of a sale as the server's books have it, with what came back of it since.
struct SoldLine {
    QString productId;
    Thousandths quantity;
    /// At the list price.
    qint64 gross = 0;
    qint64 discount = 0;
    QString discountReason;
    qint64 paid = 0;
};

struct Sold {
    QString orderId;
    Instant time;
    QString branchId;
    QString staffId;
    QString customerId;
    std::vector<SoldLine> lines;
    /// With the service charge.
    qint64 total = 0;
    qint64 charge = 0;
};

struct TakenBack {
    Instant time;
    QString branchId;
    QString staffId;
    std::vector<SoldLine> lines;

    qint64 total() const;
};

/// What a report was asked for.
struct ReportWanted {
    Instant from;
    Instant to;
    /// Empty: of all branches.
    QString branchId;

    explicit ReportWanted(const Ask& ask);
    bool has(Instant time, const QString& branch) const {
        return time >= from && time < to && (branchId.isEmpty() || branch == branchId);
    }
};

/// The completed sales, and the completed returns, oldest first.
std::vector<Sold> soldIn(const Ask& ask, const ReportWanted& wanted);
std::vector<TakenBack> takenBackIn(const Ask& ask, const ReportWanted& wanted);

/// In hundredths.
struct ContainedTaxes {
    qint64 vat = 0;
    qint64 cityTax = 0;
};
ContainedTaxes taxesIn(const Ask& ask, const SoldLine& line);

}  // namespace zeq::shop
