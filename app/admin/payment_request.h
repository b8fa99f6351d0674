#pragma once

#include "app/admin/payment_method.h"
#include "app/core/clock.h"
#include "app/core/host.h"
#include "app/database/live.h"
#include "app/database/table_changes.h"

namespace zeq {

// QPay, StorePay and refunds by hand pass the till by: the money shows on the shop's own phone or terminal,
// and a person says whether it came or went. Until then its request waits, also through a restart.

enum class PaymentPurpose { sale, refund, repayment };
/// `returned`: it came, no sale needed it, and a person has sent it back.
enum class PaymentRequestState { waiting, confirmed, declined, returned };
template <>
std::span<const Name<PaymentPurpose>> namesOf<PaymentPurpose>();
template <>
std::span<const Name<PaymentRequestState>> namesOf<PaymentRequestState>();

struct PaymentRequest {
    /// "QPAY-12"; no two have the same.
    QString reference;
    QString methodId;
    QString methodName;
    Tugriks amount;
    PaymentPurpose purpose = PaymentPurpose::sale;
    PaymentRequestState state = PaymentRequestState::waiting;
    Instant startedAt;
    /// When somebody last looked, and how often.
    std::optional<Instant> checkedAt;
    int checks = 0;
    /// What it paid: a sale's number, a return's, a member's name. Empty: nothing yet.
    QString detail;
    bool operator==(const PaymentRequest&) const = default;
};

/// Asks for money.
struct TakePaymentChange : HostChange<PaymentRequest> {
    PaymentMethod method;
    Tugriks amount;
    PaymentPurpose purpose = PaymentPurpose::sale;
    /// What it pays, where that is known already.
    QString detail = {};
};
/// Money that a person has to give back.
struct RequestRefundChange : HostChange<PaymentRequest> {
    QString methodId;
    QString methodName;
    Tugriks amount;
    QString detail;
};
/// What a person saw. None: it hasn't come or gone yet. What is settled stays as it is.
struct CheckPaymentRequestChange : HostChange<PaymentRequest> {
    QString reference;
    std::optional<bool> done;
};
struct SetPaymentRequestsDetailChange : HostChange<> {
    QStringList references;
    QString detail;
};

/// Somebody has sent money back that came for an order without a sale.
struct NoteMoneySentBackChange : HostChange<PaymentRequest> {
    QString reference;
    /// False: it had never come, whatever was said then.
    bool hadCome = true;
};

/// So much of what has come for an order leaves it, by way to pay: with a dish to another table, or because
/// its sale doesn't need it. Gives the requests that say so: one of which only a part leaves becomes two.
struct PartMoneyByPhoneChange : HostChange<QStringList> {
    QStringList requests;
    std::map<QString, Tugriks> leaving;
};

/// What would pay the same and nobody has used: it was asked for this order and is still awaited, or it came
/// for an order that is gone.
struct UnusedPaymentQuery : HostQuery<std::optional<PaymentRequest>> {
    QString methodId;
    Tugriks amount;
    /// References of what was asked for this order.
    QStringList own = {};
};
struct PaymentRequestQuery : HostQuery<std::optional<PaymentRequest>> {
    QString reference;
};
/// Tells that a request began or was settled.
struct PaymentChangesQuery : HostQuery<const TableChanges&> {};
/// Those that nobody has settled, oldest first.
struct WaitingPaymentsQuery : HostQuery<const Live<std::vector<PaymentRequest>>&> {};

/// Money that was asked for by phone for orders that are gone, or were paid otherwise, oldest first: somebody
/// has to send back what has come, and to look whether the rest has.
struct MoneyWithoutSaleQuery : HostQuery<const Live<std::vector<PaymentRequest>>&> {};
/// What came for the sale that was kept last, and it didn't need: its buyer gets it back.
struct MoneyNotNeededQuery : HostQuery<std::vector<PaymentRequest>> {};

}  // namespace zeq
