/*
 * Keeps the requests for money in one local table and decides which of them are still free for a
 * sale. A request starts with a number of its own, is checked until it is confirmed or declined,
 * and may then be named by a sale through its detail. Until then a parked order can hold it by
 * listing its reference in its snapshot. A request with an empty detail that no such order lists
 * is money without a sale, and the queries at the end rest on these two marks. Amounts can be
 * split between orders, which adds rows to the table.
 */
#include "app/receipts/payment_requests.h"

#include <algorithm>
#include <ranges>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"

namespace zeq {

namespace {

// A purpose or state that can't be read doesn't fail: it counts as a sale's request that is still
// waiting.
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

/// What was asked for by phone for the orders that stand in the till. Another till may have been paid for a
/// visit, or have called it off: what came for it here isn't needed.
constexpr auto askedForOrders =
    "(SELECT asked.value FROM local_parked_orders o, "
    "json_each(CASE WHEN json_valid(o.snapshot) THEN o.snapshot ELSE '{}' END, '$.requests') asked "
    "WHERE o.kind IN ('current', 'held', 'table', 'visit', 'settled') AND NOT EXISTS (SELECT 1 FROM "
    "mirror_appointments "
    "WHERE o.kind = 'visit' AND id = o.slot AND (order_id IS NOT NULL OR state IN ('cancelled', "
    "'no_show'))))";

}  // namespace

PaymentRequest PaymentRequests::start(const QString& code, PaymentRequest request) {
    // The number is read and used in one transaction, so that two requests can't get the same one.
    // With 41 as the highest number, a refund becomes "REFUND-42". The reference and the moment of
    // the request passed in are overwritten.
    return database_.transaction([&] {
        const qint64 number = nextNumber();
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

// Without `done` it only notes that somebody asked: the moment and the count change, the state
// doesn't. A request that is no longer waiting comes back as it is, so a late answer can't
// overturn an earlier one.
PaymentRequest PaymentRequests::check(const QString& reference, std::optional<bool> done) {
    return database_.transaction([&] {
        LocalPaymentRequestRow row = rowOf(reference);
        if (requestOf(row).state == PaymentRequestState::waiting) {
            if (done)
                row.state = wireText(*done ? PaymentRequestState::confirmed : PaymentRequestState::declined);
            row.checkedAt = now();
            ++row.checks;
            database_.put(row);
        }
        return requestOf(row);
    });
}

PaymentRequest PaymentRequests::noteSentBack(const NoteMoneySentBackChange& change) {
    return database_.transaction([&] {
        LocalPaymentRequestRow row = rowOf(change.reference);
        // The buyer may have come back meanwhile, and a sale have used it.
        if (requestOf(row).state == PaymentRequestState::confirmed && row.detail.isEmpty()) {
            // If the money hadn't come after all, there was nothing to return, and the
            // confirmation turns into declined.
            row.state =
                wireText(change.hadCome ? PaymentRequestState::returned : PaymentRequestState::declined);
            row.checkedAt = now();
            database_.put(row);
        }
        return requestOf(row);
    });
}

// Picks confirmed requests until each method's amount in `leaving` is covered, and returns their
// references. The last one needed is split if it is too large. With 5000 wanted and requests of
// 3000 and 4000, the 4000 is taken first and 1000 is missing; the 3000 keeps 2000, and a new
// request of 1000 is taken. It opens no transaction itself, so the caller's has to hold both
// halves of a split together.
QStringList PaymentRequests::part(const PartMoneyByPhoneChange& change) {
    QStringList parts;
    std::map<QString, Tugriks> left = change.leaving;
    // The sales name the first ones.
    for (const QString& reference : std::views::reverse(change.requests)) {
        LocalPaymentRequestRow row = rowOf(reference);
        // A method that isn't in the map gets an entry of 0 here, and its requests are skipped.
        Tugriks& leaving = left[row.methodId];
        if (leaving <= Tugriks() || requestOf(row).state != PaymentRequestState::confirmed) continue;
        if (row.amount <= leaving) {
            leaving -= row.amount;
            parts << reference;
            continue;
        }
        // The remainder is stored under the old reference before the same row is reused for the
        // part taken. That part inherits state, method and moments, but needs its own number and
        // reference and an empty detail. Setting `leaving` to 0 ends the search for this method.
        row.amount -= leaving;
        database_.put(row);
        row.amount = std::exchange(leaving, {});
        row.detail.clear();
        row.number = nextNumber();
        // Only the last piece is replaced, so a code may itself contain a hyphen: "A-B-17" becomes
        // "A-B-18".
        row.reference = reference.section(u'-', 0, -2) + u'-' + QString::number(row.number);
        database_.insert(row);
        parts << row.reference;
    }
    return parts;
}

qint64 PaymentRequests::nextNumber() const {
    // The highest number of the whole table counts, whichever registration it belongs to; an empty
    // table gives 1. Call it in the transaction that inserts the row.
    return database_.value<qint64>("SELECT MAX(number) FROM local_payment_requests").value_or(0) + 1;
}

LocalPaymentRequestRow PaymentRequests::rowOf(const QString& reference) const {
    auto row = database_.first<LocalPaymentRequestRow>("WHERE reference = ?", reference);
    if (!row) throw Failure(FailureKind::argument, u"check a payment"_s, u"no request "_s + reference);
    return *row;
}

// A detail that isn't empty takes the requests out of `withoutSale` and `unused`. A reference that
// isn't there changes nothing and doesn't throw.
void PaymentRequests::setDetail(const QStringList& references, const QString& detail) {
    database_.transaction([&] {
        for (const QString& reference : references)
            database_.run("UPDATE local_payment_requests SET detail = ? WHERE reference = ?", detail,
                          reference);
    });
}

void PaymentRequests::takeOverEarlier() {
    static const QString id = u"settled:"_s;
    const auto known = database_.find<LocalParkedOrderRow>(id);
    Json settled = known ? storedJson(known->snapshot) : Json{{"requests", Json::array()}};
    // "awaited" marks the work as done, so a second call ends here.
    if (settled.contains("awaited")) return;
    database_.transaction([&] {
        // Has to come before `withoutSale()` is read: what the stored orders receive is listed in
        // them and no longer counts as free.
        if (!known) giveToStoredOrders();
        for (const PaymentRequest& request : withoutSale()) {
            // Requests older than 24 hours are listed as settled, a kind that `askedForOrders`
            // includes, so they stop counting as money without a sale. If the settled row was
            // there already, confirmed ones are left out of it and stay open; only waiting ones
            // are added.
            const bool isKnown = known && request.state == PaymentRequestState::confirmed;
            if (!isKnown && request.startedAt < now() - 24h) settled["requests"].push_back(request.reference);
        }
        settled["awaited"] = true;
        database_.put(LocalParkedOrderRow{.id = id,
                                          .kind = u"settled"_s,
                                          .parkedAt = now(),
                                          .snapshot = jsonText(settled),
                                          .registration = readRegistrationId(database_)});
    });
}

void PaymentRequests::giveToStoredOrders() {
    // Only orders with an amount given and no list of requests yet. A snapshot that isn't valid
    // JSON yields NULL and is passed over.
    for (LocalParkedOrderRow& row : database_.all<LocalParkedOrderRow>(
             "WHERE registration = ? AND kind IN ('current', 'held', 'table', 'visit') AND "
             "CASE WHEN json_valid(snapshot) THEN json_type(snapshot, '$.given') = 'object' AND "
             "json_type(snapshot, '$.requests') IS NULL END",
             readRegistrationId(database_))) {
        Json order = storedJson(row.snapshot);
        QStringList requests;
        for (const auto& given : order["given"].items()) {
            if (!given.value().is_number_integer()) continue;
            const Tugriks amount(given.value().get<qint64>());
            // Read anew for each amount, because storing the order below removes from this list
            // what it has just received. For 5000 out of 3000, 5000 and 2000 the order becomes
            // 3000, 2000, 5000, and `part`, which starts at the end, takes the 5000 whole.
            std::vector<PaymentRequest> free = withoutSale();
            // Taken from the end: rather one of the very amount.
            std::ranges::stable_partition(
                free, [&](const PaymentRequest& request) { return request.amount != amount; });
            // `part` passes over other methods and whatever isn't confirmed, so `free` needn't be
            // filtered first.
            PartMoneyByPhoneChange change{.leaving = {{QString::fromStdString(given.key()), amount}}};
            for (const PaymentRequest& request : free)
                change.requests << request.reference;
            requests << part(change);
            order["requests"] = requests;
            row.snapshot = jsonText(order);
            database_.put(row);
        }
    }
}

std::optional<PaymentRequest> PaymentRequests::find(const QString& reference) const {
    const auto row = database_.first<LocalPaymentRequestRow>("WHERE reference = ?", reference);
    return row ? std::optional(requestOf(*row)) : std::nullopt;
}

std::vector<PaymentRequest> PaymentRequests::waiting() const {
    return requestsOf(database_.all<LocalPaymentRequestRow>(
        "WHERE state = 'waiting' AND registration = ? ORDER BY number", readRegistrationId(database_)));
}

// Both waiting and confirmed requests count, but only those for sales; refunds and repayments
// never appear here.
std::vector<PaymentRequest> PaymentRequests::withoutSale() const {
    return requestsOf(database_.all<LocalPaymentRequestRow>(
        QByteArray("WHERE state IN ('waiting', 'confirmed') AND detail = '' AND purpose = 'sale' "
                   "AND registration = ? AND reference NOT IN ") +
            askedForOrders + " ORDER BY number",
        readRegistrationId(database_)));
}

// Repayments are listed even with a detail, since theirs names no sale.
std::vector<PaymentRequest> PaymentRequests::unclaimed(Instant from, Instant to) const {
    return requestsOf(database_.all<LocalPaymentRequestRow>(
        "WHERE registration = ? AND started_at >= ? AND started_at < ? AND "
        "(purpose = 'repayment' OR detail = '') ORDER BY number DESC",
        readRegistrationId(database_), from, to));
}

// Looks for a request of the same method and amount that can be used instead of asking again. A
// waiting one counts only if it is among the order's own; a confirmed one only if no order, paid
// ones included, lists it. Other states match no branch and drop out. The state is sorted as text,
// so "waiting" comes before "confirmed", and the newest number first within each.
std::optional<PaymentRequest> PaymentRequests::unused(const UnusedPaymentQuery& wanted) const {
    // What has come for this order counts there already.
    const auto row = database_.first<LocalPaymentRequestRow>(
        QByteArray("WHERE registration = ?1 AND started_at >= ?2 AND method_id = ?3 AND purpose = 'sale' "
                   "AND detail = '' AND amount = ?4 AND CASE state "
                   "WHEN 'waiting' THEN reference IN (SELECT value FROM json_each(?5)) "
                   "WHEN 'confirmed' THEN reference NOT IN (SELECT asked.value FROM local_parked_orders o, "
                   "json_each(o.snapshot, '$.requests') asked WHERE o.kind = 'paid') AND reference NOT IN ") +
            askedForOrders + " END ORDER BY state DESC, number DESC",
        readRegistrationId(database_), now() - 24h, wanted.methodId, wanted.amount,
        jsonText(Json(wanted.own)));
    return row ? std::optional(requestOf(*row)) : std::nullopt;
}

}  // namespace zeq
