#include "app/receipts/payment_requests.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"
#include "app/sale/parked_orders.h"

namespace zeq {

template <>
std::span<const Name<PaymentPurpose>> namesOf<PaymentPurpose>() {
    static constexpr Name<PaymentPurpose> names[] = {{PaymentPurpose::sale, u"sale"},
                                                     {PaymentPurpose::refund, u"refund"},
                                                     {PaymentPurpose::repayment, u"repayment"}};
    return names;
}

template <>
std::span<const Name<PaymentRequestState>> namesOf<PaymentRequestState>() {
    static constexpr Name<PaymentRequestState> names[] = {{PaymentRequestState::waiting, u"waiting"},
                                                          {PaymentRequestState::confirmed, u"confirmed"},
                                                          {PaymentRequestState::declined, u"declined"}};
    return names;
}

namespace {

PaymentRequest requestOf(const LocalPaymentRequestRow& row) {
    return {row.reference,
            row.methodId,
            row.methodName,
            row.amount,
            fromWire<PaymentPurpose>(row.purpose).value_or(PaymentPurpose::sale),
            fromWire<PaymentRequestState>(row.state).value_or(PaymentRequestState::waiting),
            row.startedAt,
            row.checkedAt,
            int(row.checks),
            row.detail};
}

std::vector<PaymentRequest> requestsOf(const std::vector<LocalPaymentRequestRow>& rows) {
    std::vector<PaymentRequest> requests;
    std::ranges::transform(rows, std::back_inserter(requests), requestOf);
    return requests;
}

/// An order that was put aside knows of this money: it is that customer's.
bool isKeptForAnother(Database& database, const PaymentRequest& request) {
    for (const ParkedKind kind : {ParkedKind::held, ParkedKind::table, ParkedKind::visit}) {
        for (const ParkedOrder& parked : loadParkedOrders(database, kind, {})) {
            const auto given = parked.order.given.find(request.methodId);
            if (given != parked.order.given.end() && given->second >= request.amount) return true;
        }
    }
    return false;
}

}  // namespace

PaymentRequest PaymentRequests::start(const QString& code, PaymentRequest request) {
    return database_.transaction([&] {
        const qint64 number =
            database_.value<qint64>("SELECT MAX(number) FROM local_payment_requests").value_or(0) + 1;
        request.reference = code + u'-' + QString::number(number);
        request.startedAt = now();
        database_.insert(LocalPaymentRequestRow{.number = number,
                                                .reference = request.reference,
                                                .methodId = request.methodId,
                                                .methodName = request.methodName,
                                                .amount = request.amount,
                                                .purpose = wireText(request.purpose),
                                                .state = wireText(request.state),
                                                .startedAt = request.startedAt,
                                                .detail = request.detail,
                                                .registration = readRegistrationId(database_)});
        return request;
    });
}

PaymentRequest PaymentRequests::take(const TakePaymentChange& payment) {
    const PaymentMethod& method = payment.method;
    return start(method.code, {.methodId = method.id,
                               .methodName = method.name,
                               .amount = payment.amount,
                               .purpose = payment.purpose,
                               .detail = payment.detail});
}

PaymentRequest PaymentRequests::refund(const RequestRefundChange& refund) {
    return start(u"REFUND"_s, {.methodId = refund.methodId,
                               .methodName = refund.methodName,
                               .amount = refund.amount,
                               .purpose = PaymentPurpose::refund,
                               .detail = refund.detail});
}

PaymentRequest PaymentRequests::check(const QString& reference, std::optional<bool> done) {
    return database_.transaction([&] {
        auto row = database_.first<LocalPaymentRequestRow>("WHERE reference = ?", reference);
        if (!row) throw Failure(FailureKind::argument, u"check a payment"_s, u"no request "_s + reference);
        if (requestOf(*row).state == PaymentRequestState::waiting) {
            if (done)
                row->state = wireText(*done ? PaymentRequestState::confirmed : PaymentRequestState::declined);
            row->checkedAt = now();
            ++row->checks;
            database_.put(*row);
        }
        return requestOf(*row);
    });
}

void PaymentRequests::setDetail(const QStringList& references, const QString& detail) {
    database_.transaction([&] {
        for (const QString& reference : references)
            database_.run("UPDATE local_payment_requests SET detail = ? WHERE reference = ?", detail,
                          reference);
    });
}

std::optional<PaymentRequest> PaymentRequests::find(const QString& reference) const {
    const auto row = database_.first<LocalPaymentRequestRow>("WHERE reference = ?", reference);
    return row ? std::optional(requestOf(*row)) : std::nullopt;
}

std::vector<PaymentRequest> PaymentRequests::waiting() const {
    return requestsOf(database_.all<LocalPaymentRequestRow>(
        "WHERE state = 'waiting' AND registration = ? ORDER BY number", readRegistrationId(database_)));
}

std::vector<PaymentRequest> PaymentRequests::unclaimed(Instant from, Instant to) const {
    return requestsOf(database_.all<LocalPaymentRequestRow>(
        "WHERE registration = ? AND started_at >= ? AND started_at < ? AND "
        "(purpose = 'repayment' OR detail = '') ORDER BY number DESC",
        readRegistrationId(database_), from, to));
}

std::optional<PaymentRequest> PaymentRequests::unused(const UnusedPaymentQuery& wanted) const {
    const Tugriks part = std::min(wanted.part, wanted.amount);
    const auto found = requestsOf(database_.all<LocalPaymentRequestRow>(
        "WHERE registration = ? AND started_at >= ? AND method_id = ? AND purpose = 'sale' AND detail = '' "
        "AND ((amount = ? AND state <> 'declined') OR (amount <= ? AND state = 'confirmed')) AND reference "
        "NOT IN (SELECT value FROM json_each(?)) ORDER BY amount DESC, number DESC",
        readRegistrationId(database_), now() - 24h, wanted.methodId, wanted.amount, part,
        jsonText(Json(wanted.taken))));
    for (const PaymentRequest& request : found) {
        const bool isAwaited = request.state == PaymentRequestState::waiting;
        if (isAwaited || request.amount <= part || !isKeptForAnother(database_, request)) return request;
    }
    return {};
}

}  // namespace zeq
