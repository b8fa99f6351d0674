#pragma once

#include "app/admin/payment_method.h"
#include "app/checkout/checkout.h"

namespace zeq {

// What can speak against a sale before anybody pays. Each gives the sentence for the cashier, or none.

/// No branch yet, or one without a storage.
std::optional<QString> saleBlockCheck(const Host& host);

struct StockShortage {
    Product product;
    /// What is left of it.
    Thousandths quantity;
    bool operator==(const StockShortage&) const = default;
};
/// What the order wants more of than the storage has; nothing in a branch that may sell below zero. What
/// guests have been served is paid for, whatever the stock says.
std::vector<StockShortage> stockShortagesCheck(const Host& host, const SaleOrder& order);
/// "Кола 0.5 л: 1 ш үлдсэн", a line for each, and what can be done about such goods.
QString shortagesText(const Host& host, const std::vector<StockShortage>& shortages);

/// There must be an enabled way of paying that needs no provider.
std::optional<QString> paymentMethodsRefusal(const std::vector<PaymentMethod>& methods);

/// A line that needs more excise stamps than were scanned.
struct MissingStamps {
    OrderLine line;
    int needed;
    bool operator==(const MissingStamps&) const = default;
};
/// One stamp for each piece, one for anything that is weighed.
int stampsOf(const OrderLine& line);
/// `lines`: those whose product bears stamps.
std::vector<MissingStamps> linesMissingStamps(const std::vector<OrderLine>& lines, const StampCodes& stamps);
QString exciseStampMissingText(const std::vector<MissingStamps>& missing);

}  // namespace zeq
