#pragma once

#include "app/checkout/local_receipt.h"
#include "app/database/database.h"

namespace zeq {

/// Reads kept sales of this business, newest first, as far as a list shows them. A sale that can't be read is
/// reported and left out.
class SaleHistory {
  public:
    explicit SaleHistory(Database& database) : database_(database) {}

    int count() const;
    std::vector<LocalReceipt> page(int first, int length) const;
    /// From the first moment up to, and without, the second.
    std::vector<LocalReceipt> between(Instant from, Instant to) const;
    /// How each of these was paid. A day has too many sales to read them whole.
    std::vector<std::vector<PaymentTender>> paymentsBetween(Instant from, Instant to) const;
    std::optional<LocalReceipt> find(const QString& saleId) const;

  private:
    Database& database_;
};

}  // namespace zeq
