#pragma once

#include "app/core/host.h"
#include "app/sale/order.h"

namespace zeq {

// What can speak against filing a sale's receipt, asked before anybody pays. A till that doesn't file passes
// them all. Each gives the sentence for the cashier, or none.

/// Whether this till files the receipts of its sales.
bool tillFilesReceipts(const Host& host);

/// Whether the shop pays VAT, as the tax service has it; none: it doesn't say.
std::optional<bool> paysVat(const Host& host);

/// Where this PC stands. Its receipts count for the branch, so a cashier confirms once that it stands there.
struct PlaceToConfirm {
    QString branchId;
    QString branchName;
    QString pcAddress;
    /// Of the network; empty: it has none, or none that can be found.
    QString gateway;
    bool operator==(const PlaceToConfirm&) const = default;
};
/// None: nobody needs to be asked.
Task<std::optional<PlaceToConfirm>> placeToConfirm(const Host& host);
void rememberConfirmedPlace(const Host& host, const PlaceToConfirm& place);
/// Whether this PC can stand in no other branch than its own, or somebody has said that it doesn't.
Task<bool> standsInItsBranch(const Host& host);
/// What whoever says no is told.
QString wrongBranchText();

/// The branch's settings, the receipts that never got an answer, and the service itself.
Task<std::optional<QString>> fiscalPreflightCheck(const Host& host, bool hasReceiptPrinter);
/// Whether each of these products can stand on a receipt.
std::optional<QString> fiscalLinesCheck(const Host& host, const std::vector<OrderLine>& lines);
int unansweredFilingsCount(const Host& host);
/// Those whose goods bear an excise stamp.
std::vector<OrderLine> linesWithStamps(const Host& host, const std::vector<OrderLine>& lines);

}  // namespace zeq
