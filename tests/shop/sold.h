#pragma once

#include "tests/shop/business.h"

namespace zeq::shop {

/// One line of a sale as the server's books have it, with what came back of it since.
struct SoldLine {
    /// In the sale.
    size_t place = 0;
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
    /// The service charge is the last of them.
    std::vector<SoldLine> lines;
    qint64 total = 0;
    /// On the member's credit.
    qint64 charge = 0;
    /// Paid when the visit was booked.
    qint64 deposit = 0;
};

/// Money that came or went.
struct MoneyMoved {
    QString methodId;
    /// Below 0: it went back.
    qint64 amount = 0;
};

struct TakenBack {
    /// Of the sale.
    QString orderId;
    Instant time;
    QString branchId;
    QString staffId;
    /// With what of the service charge went back.
    std::vector<SoldLine> lines;
    std::vector<MoneyMoved> refunds;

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
/// As the receipt of these lines declares them: each tax is summed up exactly and rounded once. What the
/// lines' own rounding misses goes to a line with the most taxes.
std::vector<ContainedTaxes> taxesIn(const Ask& ask, const std::vector<SoldLine>& lines);
/// Of a line that came back.
ContainedTaxes taxesIn(const Ask& ask, const SoldLine& line);

/// All of the period, whatever the server heard of it from.
std::vector<MoneyMoved> moneyMovedIn(const Ask& ask, const ReportWanted& wanted);

}  // namespace zeq::shop
