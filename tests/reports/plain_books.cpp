/*
 * Reduces two sets of books, those of a till's own database and those of the shop's server, to the
 * same plain structs, so that one loop can go over either. On the server's side a completed order
 * is a sale, or a return if it has a "returns" key. Sales are converted as they come, while
 * returns are first put in order of time, because each is valued by what the earlier ones left of
 * the sale. Quantities are thousandths on both sides, so 1000 is one piece. Neither side fills
 * `days`, and only the server's fills `tills`.
 */
#include "tests/reports/plain_books.h"

#include <cmath>

#include "app/checkout/sale_history.h"
#include "app/checkout/sale_returns.h"
#include "app/core/text.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/stock.h"
#include "tests/shop/business.h"

namespace zeq {

namespace {

// Both sides give this name to what was taken off by hand, so that such discounts can be matched
// by name.
const QString byHand = u"Гараар өгсөн хөнгөлөлт"_s;

// "0.5" becomes 500. It rounds rather than cuts, since a decimal times 1000 can land a hair below
// the whole number. Text that is no number counts as 0.
qint64 thousandthsOf(const Json& object, const char* key) {
    return std::llround(shop::textOf(object, key).toDouble() * 1000);
}

/// The server's books, with the names that they go by.
struct Server {
    const shop::Book& book;

    // An id that the book doesn't hold gives an empty name.
    QString nameOf(const QString& kind, const QString& id, const char* key = "display_name") const {
        const Json* record = book.find(kind, id);
        return record ? shop::textOf(*record, key) : QString();
    }
    static Instant timeOf(const Json& record, const char* key) {
        return parseIso(shop::textOf(record, key)).value();
    }

    /// "Кофены цаг 10%, 5%": what a cashier gave by hand is the rate at the end.
    static QString discountName(const QString& reason) {
        // Only the last part is looked at. In the example "5%" reads as 5 and is replaced, while a
        // lone "Кофены цаг 10%" is no number without its sign either, reads as 0 and stays.
        QStringList parts = reason.split(u", "_s);
        if (QString(parts.last()).remove(u'%').toDouble() > 0) parts.last() = byHand;
        return parts.join(u", "_s);
    }

    // A price of 4500 for a quantity of 1500 is a gross of 4500 * 1500 / 1000 = 6750; a discount
    // of 750 leaves 6000 paid.
    PlainLine lineOf(const Json& sold) const {
        const double price = double(shop::moneyOf(sold, "unit_price"));
        PlainLine line{shop::textOf(sold, "product_id"), thousandthsOf(sold, "quantity")};
        line.gross = std::llround(price * double(line.quantity) / 1000);
        const qint64 discount = shop::moneyOf(sold, "discount_amount");
        line.paid = line.gross - discount;
        if (discount)
            line.discounts.emplace_back(discountName(shop::textOf(sold, "discount_reason")), discount);
        return line;
    }

    // One piece at the full amount, without a discount, so gross and paid are the same. The
    // product comes from the first policy row, so the book needs at least one.
    PlainLine serviceOf(qint64 amount) const {
        const auto& policy = book.rows(u"operational_policy"_s).begin()->second;
        return {shop::textOf(policy, "service_charge_product_id"), 1000, amount, amount};
    }

    // Two remainders are worked out on the way. What is due beyond the lines is the service
    // charge: 11000 due with lines of 10000 leaves 1000. What is due beyond credit and recorded
    // payments went past the till: 11000 less 3000 of credit and 5000 paid leaves 3000.
    PlainSale saleOf(const QString& id, const Json& order) const {
        PlainSale sale{id,
                       shop::textOf(order, "branch_id"),
                       nameOf(u"staff"_s, shop::textOf(order, "staff_id")),
                       shop::textOf(order, "customer_id"),
                       timeOf(order, "created_at"),
                       order["total"],
                       shop::integerOf(order, "charged")};
        sale.isFiled = order.contains("receipt_id");
        qint64 service = sale.due, pastTheTill = sale.due - sale.credit;
        for (const Json& sold : order["lines"]) {
            sale.lines.push_back(lineOf(sold));
            service -= sale.lines.back().paid;
        }
        if (service) sale.lines.push_back(serviceOf(service));
        for (const auto& [key, payment] : book.rows(u".payment"_s)) {
            if (shop::textOf(payment, "order_id") != id) continue;
            const QString method = nameOf(u"payment_method"_s, shop::textOf(payment, "method_id"));
            sale.payments.emplace_back(method, shop::integerOf(payment, "amount"));
            pastTheTill -= sale.payments.back().second;
        }
        // No payment row covers this part, so it is entered under a method of its own, and
        // payments and credit add up to what was due.
        if (pastTheTill) sale.payments.emplace_back(u"QPay"_s, pastTheTill);
        return sale;
    }

    /// `earlier`: what else came back of the sale.
    PlainReturn returnOf(const Json& order, const std::vector<PlainReturn>& earlier) const {
        const QString saleId = shop::textOf(order, "returns");
        // The sale has to be in the book, as it is used without a check. It gives the branch,
        // while the cashier and the time are those of the return.
        const Json& sale = *book.find(u".order"_s, saleId);
        PlainReturn back{saleId, shop::textOf(sale, "branch_id"),
                         nameOf(u"staff"_s, shop::textOf(order, "staff_id")), timeOf(order, "created_at")};
        qint64 pastTheTill = 0;
        for (const Json& taken : order["lines"]) {
            // The server counts lines from 1, the vector from 0.
            const size_t place = size_t(taken["original_line_no"]) - 1;
            // Starts from the whole line as sold and takes off what earlier returns had of it, in
            // pieces and in money.
            PlainLine line = lineOf(sale["lines"][place]);
            for (const PlainReturn& other : earlier) {
                const auto same = other.lines.find(place);
                if (other.sale != saleId || same == other.lines.end()) continue;
                line.quantity -= same->second.quantity;
                line.paid -= same->second.paid;
            }
            const qint64 quantity = thousandthsOf(taken, "quantity");
            // The share is taken of what is left, so that the roundings add up. Three pieces paid
            // with 1000 come back as 333, then 667 / 2 = 334, then the last 333. Something of the
            // line must be left, since the rest is the divisor. Gross and discounts stay those of
            // the whole sold line.
            line.paid = std::llround(double(line.paid) * double(quantity) / double(line.quantity));
            line.quantity = quantity;
            pastTheTill += line.paid;
            back.lines[place] = line;
        }
        for (const Json& refund : order.value("refunds", Json::array())) {
            const QString method = nameOf(u"payment_method"_s, shop::textOf(refund, "method_id"));
            back.refunds.emplace_back(method, shop::integerOf(refund, "amount"));
            pastTheTill -= back.refunds.back().second;
        }
        // Goods worth 10000 with refunds of 7000 leave 3000 that went back past the till. With
        // refunds of 11000 the sum is -1000, and a service line of 1000 takes the place just after
        // the sale's last line, where it can't meet a real one.
        if (pastTheTill > 0) back.refunds.emplace_back(u"QPay"_s, pastTheTill);
        // More than the goods cost: the service charge went back, too.
        if (pastTheTill < 0) back.lines[sale["lines"].size()] = serviceOf(-pastTheTill);
        return back;
    }
};

PlainSale saleOf(const LocalReceipt& kept) {
    PlainSale sale{
        kept.id,          kept.branchId,         kept.actor,       kept.customerId.value_or(QString()),
        kept.completedAt, kept.totals.due.value, kept.credit.value};
    // A till's sale counts as filed if nothing of it was left on credit; the server's is judged by
    // its receipt_id instead.
    sale.isFiled = kept.credit.isZero();
    for (const PaymentTender& payment : kept.payments)
        sale.payments.emplace_back(payment.methodName, payment.amount.value);
    // Discounts by rule keep the rule's name, and the one given by hand comes after them, as in
    // discountName().
    for (const SaleLineTotals& sold : kept.totals.lines) {
        PlainLine line{sold.line.product.id, sold.line.quantity.value, sold.amount.value, sold.payable.value};
        for (const AppliedDiscount& rule : sold.rules)
            line.discounts.emplace_back(rule.name, rule.amount.value);
        if (!sold.discount.isZero()) line.discounts.emplace_back(byHand, sold.discount.value);
        sale.lines.push_back(line);
    }
    return sale;
}

}  // namespace

PlainBooks booksOf(Database& till) {
    PlainBooks books;
    // An end in 2100 and a page of a million stand for everything there is.
    const Instant ever = startOfDay(QDate(2100, 1, 1));
    for (const LocalReceipt& sale : SaleHistory(till).page({.length = 1'000'000}))
        books.sales.push_back(saleOf(sale));
    for (const SaleReturnRecord& record : SaleReturns(till).finished({}, ever)) {
        // The branch stays empty here, unlike in the server's returns.
        PlainReturn back{record.saleId, {}, record.actor, record.completedAt};
        for (const RefundPayment& refund : record.refunds) {
            // A refund drops out only if its payment request was declined. One without a request
            // counts, as does one whose request is in another state.
            const auto request = till.first<LocalPaymentRequestRow>("WHERE reference = ?",
                                                                    refund.attemptId.value_or(QString()));
            if (!request || request->state != u"declined")
                back.refunds.emplace_back(refund.methodName, refund.amount.value);
        }
        for (const ReturnedLine& line : record.lines)
            back.lines[size_t(line.lineIndex)] = {line.itemId, line.quantity.value, 0, line.amount.value};
        books.returns.push_back(back);
    }
    for (const auto& row : till.all<LocalLoanEntryRow>())
        books.debts.push_back({row.customerId, row.type, row.occurredAt, row.amount.value, row.methodName});
    for (const auto& row : till.all<LocalStockMovementRow>())
        books.moves.push_back({row.itemId, row.storageId, row.source, row.occurredAt, row.delta.value});
    return books;
}

PlainBooks booksOf(const shop::Book& book) {
    const Server server{book};
    PlainBooks books;
    // Sorted by time, as returnOf() has to find the earlier returns, and no later ones, in
    // books.returns.
    std::map<Instant, const Json*> returns;
    for (const auto& [id, order] : book.rows(u".order"_s)) {
        if (shop::textOf(order, "state") != u"completed") continue;
        if (order.contains("returns"))
            returns[Server::timeOf(order, "created_at")] = &order;
        else
            books.sales.push_back(server.saleOf(id, order));
    }
    for (const auto& [time, order] : returns)
        books.returns.push_back(server.returnOf(*order, books.returns));
    for (const auto& [id, entry] : book.rows(u".loan_entry"_s)) {
        books.debts.push_back({shop::textOf(entry, "customer_id"), shop::textOf(entry, "entry_type"),
                               Server::timeOf(entry, "occurred_at"), shop::moneyOf(entry, "amount"),
                               server.nameOf(u"payment_method"_s, shop::textOf(entry, "payment_method_id"))});
    }
    for (const auto& [id, move] : book.rows(u".movement"_s)) {
        books.moves.push_back({shop::textOf(move, "product_id"), shop::textOf(move, "storage_id"),
                               shop::textOf(move, "source_type"), Server::timeOf(move, "occurred_at"),
                               thousandthsOf(move, "delta")});
    }
    for (const auto& [id, till] : book.rows(u".till"_s))
        books.tills.push_back({shop::textOf(till, "display_name"), shop::textOf(till, "branch_id"),
                               Server::timeOf(till, "last_push_at")});
    return books;
}

}  // namespace zeq
