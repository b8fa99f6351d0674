#pragma once

#include <optional>
#include <vector>

#include "app/core/host.h"
#include "app/core/values.h"
#include "app/database/database.h"

namespace zeq {

/// What a product brought in a period.
struct SoldProduct {
    QString productId;
    /// As it was called last.
    QString name;
    std::optional<QString> categoryId;
    qint64 saleCount = 0;
    Thousandths quantity;
    /// At the full price.
    Tugriks amount;
    /// By hand.
    Tugriks discount;
    Tugriks ruleDiscount;
    Tugriks payable;
    bool operator==(const SoldProduct&) const = default;
};

/// Answers what goes through many kept sales of this business, from their lines: no sale is read whole.
class SoldLines {
  public:
    explicit SoldLines(Database& database) : database_(database) {}

    std::optional<Instant> lastSold(const QString& productId) const;
    /// The ids of sales with the product, newest first.
    std::vector<QString> salesWith(const QString& productId, int first, int length) const;
    /// By product, from the first moment up to, and without, the second.
    std::vector<SoldProduct> between(Instant from, Instant to) const;

  private:
    Database& database_;
};
struct SoldLinesQuery : HostQuery<const SoldLines&> {};

}  // namespace zeq
