#pragma once

#include "app/checkout/books_read.h"
#include "app/checkout/sale_return.h"
#include "app/core/date_range.h"
#include "app/database/database.h"

namespace zeq {

struct UnfinishedReturn {
    SaleReturnRecord record;
    ReturnPostingStage stage;
    bool operator==(const UnfinishedReturn&) const = default;
};

/// A part of the list of finished returns, newest first.
struct ReturnsWanted {
    int length = 200;
    /// The last one that was read, by its time and number; none: from the beginning.
    std::optional<std::pair<Instant, QString>> behind = {};
    std::optional<DateRange> days = {};
};

/// The returns of this business that the till has made, newest first. One that can't be read is reported and
/// left out.
class SaleReturns {
  public:
    explicit SaleReturns(Database& database) : database_(database) {}

    /// In place of the same return at an earlier stage.
    void save(const SaleReturnRecord& record, ReturnPostingStage stage);
    /// From the first moment up to, and without, the second.
    /// `part`: in small letters, of the return's number or of the name of a request that it made.
    std::vector<SaleReturnRecord> finished(Instant from, Instant to, const QString& part = {}) const;
    /// Those that began after this one, and of the earlier ones these.
    BooksRead<SaleReturnRecord> finishedBehind(const QString& returnId, const QStringList& earlier) const;
    std::vector<SaleReturnRecord> page(const ReturnsWanted& wanted) const;
    int finishedCount() const;
    /// The finished ones.
    std::vector<SaleReturnRecord> ofSale(const QString& saleId) const;
    std::vector<UnfinishedReturn> unfinished() const;
    /// Nothing of it has happened.
    void forget(const QString& id);
    /// The highest one and one more: a return that was given up leaves a gap, and no two have the same.
    QString nextNumber() const;

  private:
    Database& database_;
};

}  // namespace zeq
