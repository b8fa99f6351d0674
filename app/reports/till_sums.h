#pragma once

#include <vector>

#include "app/core/date_range.h"
#include "app/core/names.h"
#include "app/core/shared_run.h"
#include "app/database/rows/reports.h"
#include "app/database/table_changes.h"

namespace zeq {

/// What the till's own records are summed up by.
enum class SumTopic {
    /// Day by day, also what each cashier took back.
    cashiers,
    hours,
    products,
    /// Parts: all goods, "taxed" and "untaxed" ones.
    discounts,
    members,
    /// First and last visits of members, whatever the days.
    visits,
    /// By the payment method's name; parts: "", "return".
    payments,
    /// See `taxSummaryOf`.
    taxes,
    /// Taxes of sales without an accepted e-receipt.
    unfiled,
    /// By sale, what its corrected e-receipt declares more than the sale had taxes; less is below 0.
    corrected,
    /// See `StockFlow`.
    stock,
    /// By member; parts: the kinds of entries, "sale" and "repayment" among them.
    credit,
    /// Goods that came in, by product.
    deliveries,
};
template <>
std::span<const Name<SumTopic>> namesOf<SumTopic>();

/// Sums of one key and part.
struct TillSum {
    QString key;
    QString part = {};
    QString name = {};
    QString code = {};
    QString groupId = {};
    qint64 receipts = 0;
    qint64 lines = 0;
    Thousandths quantity = {};
    /// Before discounts; of taxes, what is taxed.
    Hundredths gross = {};
    Hundredths discount = {};
    Hundredths amount = {};
    Instant firstAt = {};
    Instant lastAt = {};
    /// Of topics that are told day by day.
    QDate day = {};

    TillSum& operator+=(const TillSum& later);
    bool operator==(const TillSum&) const = default;
};

/// What the till's own records come to, for reports. The sums stand beside the records, by day and by month:
/// each sale, return and stock movement is read once, soon after it was kept, and a report reads no record at
/// all. Nothing here holds the window up, however old the till is.
class TillSums {
  public:
    explicit TillSums(Database& database);

    /// With everything that has been kept until now.
    Task<std::vector<TillSum>> read(SumTopic topic, DateRange days);
    /// Tells that a record came which the sums haven't got yet.
    const TableChanges& changes() const { return changes_; }
    /// Sums up what was kept since; it happens by itself, too, some seconds after a sale.
    Task<Done> addUp();

  private:
    /// Empties sums that another release has made in its own way.
    Task<> checkForm();
    Task<Done> addAll();
    /// False: nothing is left.
    bool addSome();

    Database& database_;
    TableChanges changes_;
    /// Returns end in another order than they begin: which are new is asked only after one has changed.
    bool mayHaveReturns_ = true;
    SharedRun<Done> adding_;
    Alarm soon_;
    Watch commits_;
};

}  // namespace zeq
