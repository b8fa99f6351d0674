#pragma once

#include "app/checkout/books_read.h"
#include "app/checkout/local_receipt.h"
#include "app/core/date_range.h"
#include "app/database/database.h"

namespace zeq {

/// Where a sale stands among the others.
struct SaleInList {
    Instant time;
    QString number;
};

/// Sales with this in their number, with one of these goods, of one of these members, or these themselves.
struct SaleMatch {
    QString number;
    QStringList productIds = {};
    QStringList memberIds = {};
    QStringList saleIds = {};
};

/// A part of the list of sales, newest first.
struct SalesWanted {
    int length;
    /// The last one that was read; none: from the beginning.
    std::optional<SaleInList> behind = {};
    std::optional<DateRange> days = {};
    /// None: all of them.
    std::optional<SaleMatch> match = {};
    /// What the customer had to pay, without a match: from the first sum to the second.
    std::optional<std::pair<Tugriks, Tugriks>> due = {};
};

/// Reads kept sales of this business, newest first, as far as a list shows them. A sale that can't be read is
/// reported and left out.
class SaleHistory {
  public:
    explicit SaleHistory(Database& database) : database_(database) {}

    int count() const;
    /// Of the sale that is kept next.
    QString nextNumber() const;
    std::vector<LocalReceipt> page(const SalesWanted& wanted) const;
    /// How each sale was paid that was kept after this one; empty: each of all.
    BooksRead<std::vector<PaymentTender>> paymentsBehind(const QString& saleId) const;
    std::optional<LocalReceipt> find(const QString& saleId) const;

  private:
    Database& database_;
};

}  // namespace zeq
