/*
 * Builds the list of payments, newest first, from payments of sales, refunds of returns and
 * requests that stand outside of both. Portions are counted in sales: the moments of the sales on
 * a page then bound which returns and requests are read with them. PortionReader turns the records
 * into rows and looks up the request behind a payment to learn its standing. The rows carry the
 * end of their portion, from which the next one starts. The list of open payments goes another
 * way: it comes whole, without portions or search.
 */
#include "app/receipts/payment_list.h"

#include <algorithm>
#include <ranges>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/receipts/payment_requests.h"

namespace zeq {

template <>
std::span<const Name<PaymentStanding>> namesOf<PaymentStanding>() {
    static constexpr Name<PaymentStanding> names[] = {
        {PaymentStanding::inHand, u"inHand", u"Гарт авсан"},
        {PaymentStanding::confirmed, u"confirmed", u"Баталгаажсан"},
        {PaymentStanding::waiting, u"waiting", u"Хүлээгдэж буй"},
        {PaymentStanding::toReturn, u"toReturn", u"Буцаах ёстой"},
        {PaymentStanding::declined, u"declined", u"Татгалзсан"},
        {PaymentStanding::returned, u"returned", u"Буцаасан"}};
    return names;
}

namespace {

// A refund's request reads the other way round. While it waits, the money is still to be returned;
// once confirmed, it has been returned. Declined and returned mean the same for every purpose.
PaymentStanding standingOf(const PaymentRequest& request) {
    switch (request.state) {
        case PaymentRequestState::waiting:
            return request.purpose == PaymentPurpose::refund ? PaymentStanding::toReturn
                                                             : PaymentStanding::waiting;
        case PaymentRequestState::declined:
            return PaymentStanding::declined;
        case PaymentRequestState::returned:
            return PaymentStanding::returned;
        case PaymentRequestState::confirmed:
            break;
    }
    return request.purpose == PaymentPurpose::refund ? PaymentStanding::returned : PaymentStanding::confirmed;
}

class PortionReader {
  public:
    // What no sale needs is read once, through `requests_`, which therefore has to be declared
    // before `withoutSale_`.
    explicit PortionReader(Database& database) : requests_(database), withoutSale_(requests_.withoutSale()) {}

    void add(const LocalReceipt& sale) {
        int place = 0;
        for (const PaymentTender& payment : sale.payments) {
            // A payment has no id of its own here, so its place in the sale makes one: the second
            // payment of sale "a1" becomes "a1-1". Without an attempt the row keeps the standing
            // inHand.
            rows.push_back({.id = rowId(sale.id, place++),
                            .reference = u'№' + sale.number,
                            .method = payment.methodName,
                            .time = sale.completedAt,
                            .amount = payment.amount});
            if (payment.attemptId) follow(*payment.attemptId);
        }
    }
    void add(const SaleReturnRecord& record) {
        int place = 0;
        for (const RefundPayment& refund : record.refunds) {
            rows.push_back({.id = rowId(record.id, place++),
                            .reference = record.number,
                            .method = refund.methodName,
                            .time = record.completedAt,
                            .amount = -refund.amount,
                            .standing = PaymentStanding::returned});
            // Refunds of what the server has captured are on their way; the others are sent by hand.
            if (refund.status == RefundPaymentStatus::waiting && refund.attemptId) follow(*refund.attemptId);
        }
    }
    // The amount of a refund turns negative, as in the rows of returns. Only refunds and
    // repayments show their detail as the reference; other requests get the dash.
    void add(const PaymentRequest& request) {
        const bool isRefund = request.purpose == PaymentPurpose::refund;
        QString reference = isRefund ? request.detail : QString();
        if (request.purpose == PaymentPurpose::repayment && !request.detail.isEmpty())
            reference = u"Кредит төлөлт · "_s + request.detail;
        rows.push_back({.id = u"attempt-"_s + request.reference,
                        .reference = reference.isEmpty() ? u"—"_s : reference,
                        .method = request.methodName,
                        .time = request.startedAt,
                        .amount = isRefund ? -request.amount : request.amount,
                        .standing = standingOf(request),
                        .request = request});
        PaymentListRow& row = rows.back();
        // Found by comparing the whole request, not only its reference. A confirmed one that no
        // sale needs has to go back, while a waiting one stays waiting and is only marked.
        row.isWithoutSale = std::ranges::find(withoutSale_, request) != withoutSale_.end();
        if (row.isWithoutSale && request.state == PaymentRequestState::confirmed)
            row.standing = PaymentStanding::toReturn;
    }
    void addOpen() {
        // `waiting()` already holds the waiting ones that no sale needs, so only the confirmed are
        // added from the second list; otherwise a request would appear twice.
        std::vector<PaymentRequest> open = requests_.waiting();
        std::ranges::copy_if(withoutSale_, std::back_inserter(open), [](const PaymentRequest& request) {
            return request.state == PaymentRequestState::confirmed;
        });
        for (const PaymentRequest& request : open)
            add(request);
    }

    std::vector<PaymentListRow> rows;

  private:
    static QString rowId(const QString& record, int place) { return record + u'-' + QString::number(place); }
    // Changes the last row, so it has to be called right after that row is pushed. A reference
    // that isn't in the table counts as confirmed.
    void follow(const QString& reference) {
        rows.back().request = requests_.find(reference);
        rows.back().standing =
            rows.back().request ? standingOf(*rows.back().request) : PaymentStanding::confirmed;
    }

    PaymentRequests requests_;
    std::vector<PaymentRequest> withoutSale_;
};

/// The sales that a number means, or the name of a request. None: it may be a way to pay, which most of them
/// have.
std::optional<SaleMatch> matchOf(Database& database, const QString& search) {
    const auto isDigit = [](QChar sign) { return sign.isDigit(); };
    if (std::ranges::none_of(search, isDigit)) return {};
    // A search such as "pos 2" may be part of a method's name. Then no match is given, and the
    // sales aren't narrowed by the search.
    Rows methods = database.query("SELECT display_name FROM mirror_payment_methods");
    while (methods.next()) {
        if (methods.get<QString>(0).contains(search, Qt::CaseInsensitive)) return {};
    }
    SaleMatch match;
    // "№0012" and "0012" both search for the number 0012; "x-17" isn't a number and can only match
    // a request below.
    const QString number = search.startsWith(u'№') ? search.mid(1) : search;
    if (std::ranges::all_of(number, isDigit)) match.number = number;
    // The detail of a sale's request holds the number of the sale, which leads from a reference to
    // its sale. Only the reference is lowered here, so the search has to come in small letters.
    Rows sales = database.query(
        "SELECT id FROM local_sales WHERE registration = ?1 AND number IN (SELECT detail FROM "
        "local_payment_requests WHERE registration = ?1 AND purpose = 'sale' AND instr(lower(reference), "
        "?2))",
        readRegistrationId(database), search);
    while (sales.next())
        match.saleIds += sales.get<QString>(0);
    return match;
}

}  // namespace

std::vector<PaymentListRow> readPaymentList(Database& database, const PaymentsWanted& wanted) {
    PortionReader reader(database);
    if (wanted.onlyOpen) {
        // The first answer already held all the open ones, so nothing follows it.
        if (wanted.behind) return {};
        reader.addOpen();
        std::ranges::stable_sort(reader.rows, std::greater(), &PaymentListRow::time);
        return std::move(reader.rows);
    }
    SalesWanted some{.length = wanted.length, .behind = wanted.behind, .days = wanted.days};
    if (!wanted.search.isEmpty()) some.match = matchOf(database, wanted.search);
    const std::vector<LocalReceipt> sales = SaleHistory(database).page(some);
    for (const LocalReceipt& sale : sales)
        reader.add(sale);

    // What happened since the last sale of this portion, and not since the portion before.
    const bool isLast = int(sales.size()) < wanted.length;
    // The span starts as the wanted days. A full page lifts its beginning to the oldest sale read,
    // and `behind` lowers its end. With the portion before ending at 12:00 and this page's last
    // sale at 10:00, requests from 10:00 up to, but without, 12:00 are added. A full page needs a
    // length above 0, since its last sale is read.
    auto [from, until] = momentsOf(wanted.days);
    if (!isLast) from = sales.back().completedAt;
    if (wanted.behind) until = std::min(until, wanted.behind->time);
    if (from < until) {
        // When the search didn't narrow the sales, it doesn't narrow the returns either. Unclaimed
        // requests are added whatever is searched.
        const QString part = some.match ? wanted.search : QString();
        for (const SaleReturnRecord& record : SaleReturns(database).finished(from, until, part))
            reader.add(record);
        for (const PaymentRequest& request : PaymentRequests(database).unclaimed(from, until))
            reader.add(request);
    }
    std::ranges::stable_sort(reader.rows, std::greater(), &PaymentListRow::time);
    // After the last page the end is the beginning of the span. A further call behind it, for the
    // same days, gets an `until` equal to `from` and adds nothing between the sales.
    const SaleInList end =
        isLast ? SaleInList{from, {}} : SaleInList{sales.back().completedAt, sales.back().number};
    for (PaymentListRow& row : reader.rows)
        row.portionEnd = end;
    return std::move(reader.rows);
}

}  // namespace zeq
