#pragma once

#include "app/admin/payment_request.h"
#include "app/checkout/sale_history.h"
#include "app/receipts/returns.h"

namespace zeq {

/// `toReturn`: it came, and no sale needs it.
enum class PaymentStanding { inHand, confirmed, waiting, toReturn, declined, returned };
template <>
std::span<const Name<PaymentStanding>> namesOf<PaymentStanding>();

/// Money that came or went: a payment of a sale, a refund of a return, or a request that neither has used.
struct PaymentListRow {
    QString id;
    /// "№0012", "RT-0003"; "—": it belongs to no sale and no return.
    QString reference;
    QString method;
    Instant time;
    /// Below 0: given back.
    Tugriks amount;
    PaymentStanding standing = PaymentStanding::inHand;
    std::optional<PaymentRequest> request = {};
    /// Whether nobody's order waits for what was asked for.
    bool isWithoutSale = false;
    /// The last sale of the portion that the row came with: the next portion begins behind it.
    SaleInList portionEnd = {};
};

struct PaymentsWanted {
    int length = 200;
    std::optional<SaleInList> behind = {};
    std::optional<DateRange> days = {};
    /// In small letters; empty: nothing is searched. What can't be meant by it may be left out.
    QString search = {};
    /// What a person has to look at: few, wherever they stand among the others.
    bool onlyOpen = false;
};
/// A portion of the payments, newest first: those of so many sales, and what happened between them.
struct PaymentListQuery : HostQuery<std::vector<PaymentListRow>> {
    PaymentsWanted wanted;
};

std::vector<PaymentListRow> readPaymentList(Database& database, const PaymentsWanted& wanted);

}  // namespace zeq
