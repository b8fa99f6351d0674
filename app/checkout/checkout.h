#pragma once

#include <variant>

#include "app/checkout/e_receipt.h"
#include "app/checkout/local_receipt.h"

namespace zeq {

enum class SaleFailureKind { fiscal, loan, noStorage, points };

/// Why a settled sale wasn't kept. Nothing of it stands anywhere.
struct SaleRefusal {
    SaleFailureKind kind;
    QString text;
    bool operator==(const SaleRefusal&) const = default;
};

using SaleOutcome = std::variant<LocalReceipt, SaleRefusal>;

/// Keeps a sale whose payment is settled, with its e-receipt where one is due, and starts a new order. It
/// goes on when the screen that asked for it has gone.
struct CompleteSaleCommand : HostCommand<SaleOutcome> {
    /// As it was priced: what was put into the order since isn't sold.
    SaleOrder order;
    SaleTotals totals;
    CheckoutPayment payment;
};

/// A sale stands in the database.
struct SaleKeptEvent : HostEvent {
    LocalReceipt receipt;
    std::optional<SaleFiling> filing;
};

/// The branch and the storage that sales of this till belong to; none while either is missing.
struct SalePlace {
    QString branchId;
    QString storageId;
    bool operator==(const SalePlace&) const = default;
};
std::optional<SalePlace> saleStorageOfDevice(const Host& host);

}  // namespace zeq
