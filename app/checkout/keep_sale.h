#pragma once

#include "app/checkout/e_receipt.h"
#include "app/checkout/local_receipt.h"
#include "app/database/database.h"

namespace zeq {

/// The points that a sale spends can't be had.
class PointsRefused : public Failure {
  public:
    PointsRefused()
        : Failure(FailureKind::state, QStringLiteral("keep a sale"), QStringLiteral("no points")) {}
};

/// What is known of the sale's e-receipt; neither: this till doesn't file.
struct SaleFilingState {
    std::optional<SaleFiling> filing;
    /// Of "fiscal.record_filing".
    std::optional<Json> record;
};

/// Writes the sale, what it moves and owes, and the operations that tell the server, in the caller's
/// transaction. Gives the sale with its number and the points that it earned.
LocalReceipt keepSale(Database& database, const Host& host, LocalReceipt receipt,
                      const SaleFilingState& filing);

}  // namespace zeq
