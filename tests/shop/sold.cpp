/*
 * Works out from the book what was sold, what came back, which taxes that holds and how money
 * moved. Orders are rows of one kind: those that name a sale under "returns" are returns, the
 * others are sales, and both count only when completed. Each of their lines becomes a SoldLine, on
 * which the taxes are then worked out. Amounts that no row states, such as a service charge or
 * what the bank moved, are found as the difference between the sums that are there. The money
 * moved builds on both the sales and the returns. Nothing here changes the book.
 */
#include "tests/shop/sold.h"

#include <algorithm>

#include "app/core/fraction_sum.h"
#include "app/core/text.h"

namespace zeq::shop {

namespace {

// A quantity that can't be read counts as 0, so that a report goes on instead of being refused.
Thousandths quantityIn(const Json& line) {
    return toThousandths(parseDecimalMillionths(textOf(line, "quantity")).value_or(Millionths()));
}

// `place` counts from 0 and must lie within the order's lines. What was paid isn't read but worked
// out: 2 pieces at 5000 with 1000 off give 10000 gross and 9000 paid. A price that can't be
// computed gives 0 gross.
SoldLine lineOf(const Json& order, size_t place) {
    const Json& line = order["lines"][place];
    SoldLine sold{.place = place,
                  .productId = textOf(line, "product_id"),
                  .quantity = quantityIn(line),
                  .discount = moneyOf(line, "discount_amount"),
                  .discountReason = textOf(line, "discount_reason")};
    sold.gross = priceOf(Tugriks(moneyOf(line, "unit_price")), sold.quantity).value_or(Tugriks()).value;
    sold.paid = sold.gross - sold.discount;
    return sold;
}

Instant timeOf(const Json& record, const char* key) {
    return parseIso(textOf(record, key)).value_or(Instant());
}

template <class Record>
void sortByTime(std::vector<Record>& records) {
    // Stable, so that records of the same time keep the order in which they were collected.
    std::ranges::stable_sort(records, {}, &Record::time);
}

/// In percent.
struct TaxRates {
    qint64 vat = 0, city = 0;
    /// A price holds the tax of this rate, in hundredths.
    qint64 whole() const { return 100 + vat + city; }
};

TaxRates ratesOf(const Ask& ask, const SoldLine& line) {
    // A product that the book doesn't have leaves both rates at 0, and so does a category without
    // a rule.
    const Json* product = ask.book().find(u"product"_s, line.productId);
    const auto rateOf = [&](const char* key) -> qint64 {
        for (const auto& [id, rule] : ask.book().rows(u"tax_rule"_s))
            if (product && textOf(rule, "tax_category_id") == textOf(*product, key))
                return integerOf(rule, "rate_numerator");
        return 0;
    };
    return {rateOf("tax_category_id"), rateOf("city_tax_category_id")};
}

ContainedTaxes taxesOf(const SoldLine& line, const TaxRates& rates) {
    // The price contains its taxes, so each is a share of the whole and not of the net price. With
    // rates of 10 and 2 the whole is 112, and 11200 paid hold 1120000 * 10 / 112 = 100000
    // hundredths of VAT and 20000 of city tax.
    const auto part = [&](qint64 rate) {
        return multiplyDivide(line.paid * 100, rate, rates.whole()).value_or(0);
    };
    return {part(rates.vat), part(rates.city)};
}

/// The charge that the branch's rules put on what was eaten at a table.
SoldLine serviceChargeOf(const Ask& ask, const Json& order, qint64 amount) {
    // Its place is one past the order's own lines, so that it can't be taken for one of them.
    SoldLine line{
        .place = order["lines"].size(), .quantity = Thousandths(1000), .gross = amount, .paid = amount};
    // The branch's own rules go before those of the whole business.
    for (const auto& [id, policy] : ask.book().rows(u"operational_policy"_s)) {
        const QString branch = textOf(policy, "branch_id"),
                      service = textOf(policy, "service_charge_product_id");
        // Where both name a product, the rows may come in either order: the branch's own rule
        // overwrites a general one, and a general one fills in only while nothing is set.
        const bool isOwn = branch == textOf(order, "branch_id");
        if (isOwn || (branch.isEmpty() && line.productId.isEmpty())) line.productId = service;
    }
    return line;
}

/// What a booking brought before the visit: the visit's sale has it once more.
qint64 depositOf(const Ask& ask, const Json& order) {
    const Json* appointment = ask.book().find(u"appointment"_s, textOf(order, "appointment_id"));
    return appointment ? integerOf(*appointment, "deposit_amount") : 0;
}

/// Whose money the bank brings past the till.
QString bankMethod(const Ask& ask) {
    for (const auto& [id, method] : ask.book().rows(u"payment_method"_s))
        if (textOf(method, "kind") == u"qpay"_s) return id;
    return {};
}

}  // namespace

qint64 TakenBack::total() const {
    qint64 sum = 0;
    for (const SoldLine& line : lines)
        sum += line.paid;
    return sum;
}

// Both ends of the period must be readable and the start must come before the end, else the
// request is refused with 400. Without a branch the report is of all of them.
ReportWanted::ReportWanted(const Ask& ask) {
    auto given = [&ask](const QString& key) {
        auto found = ask.query.find(key);
        return found == ask.query.end() ? QString() : found->second;
    };
    auto start = parseIso(given(u"from"_s)), end = parseIso(given(u"to"_s));
    if (!start || !end || *start >= *end) throw Refused{400, u"reports.period"_s};
    from = *start;
    to = *end;
    branchId = given(u"branch_id"_s);
}

std::vector<Sold> soldIn(const Ask& ask, const ReportWanted& wanted) {
    std::vector<Sold> sales;
    for (const auto& [id, order] : ask.book().rows(u".order"_s)) {
        Instant time = timeOf(order, "created_at");
        QString branch = textOf(order, "branch_id");
        if (order.contains("returns") || textOf(order, "state") != u"completed"_s ||
            !wanted.has(time, branch))
            continue;
        Sold sale{.orderId = id,
                  .time = time,
                  .branchId = branch,
                  .staffId = textOf(order, "staff_id"),
                  .customerId = textOf(order, "customer_id"),
                  .total = integerOf(order, "total"),
                  .charge = integerOf(order, "charged"),
                  .deposit = depositOf(ask, order)};
        // Starts as the order's total and loses what each line paid. What remains is the service
        // charge: a total of 11000 over lines of 10000 leaves 1000, which gets a line of its own.
        qint64 service = sale.total;
        for (size_t place = 0; place < order["lines"].size(); ++place) {
            sale.lines.push_back(lineOf(order, place));
            service -= sale.lines.back().paid;
        }
        if (service > 0) sale.lines.push_back(serviceChargeOf(ask, order, service));
        sales.push_back(std::move(sale));
    }
    sortByTime(sales);
    return sales;
}

std::vector<TakenBack> takenBackIn(const Ask& ask, const ReportWanted& wanted) {
    std::vector<std::pair<Instant, const Json*>> orders;
    // Returns of every time and branch are gathered, not just the wanted ones: what an earlier
    // return took decides what a later one is worth. For the same reason they are gone through
    // oldest first.
    for (const auto& [id, order] : ask.book().rows(u".order"_s))
        if (order.contains("returns") && textOf(order, "state") == u"completed"_s)
            orders.emplace_back(timeOf(order, "created_at"), &order);
    std::ranges::stable_sort(orders, {}, &std::pair<Instant, const Json*>::first);

    std::vector<TakenBack> returns;
    // What earlier returns have left of a sale's line: the next one shares it out.
    std::map<std::pair<QString, size_t>, SoldLine> left;
    for (const auto& [time, order] : orders) {
        const QString saleId = textOf(*order, "returns");
        // A return must name a sale that is in the book, as this isn't checked here.
        const Json& sale = *ask.book().find(u".order"_s, saleId);
        TakenBack back{.orderId = saleId,
                       .time = time,
                       .branchId = textOf(sale, "branch_id"),
                       .staffId = textOf(*order, "staff_id")};
        for (const Json& line : (*order)["lines"]) {
            // Returns count the sale's lines from 1, SoldLine::place from 0. Without a number the
            // first line is meant.
            const auto place = size_t(integerOf(line, "original_line_no", 1) - 1);
            // Only the first return of a line puts it in whole; later ones find what that one
            // left.
            SoldLine& rest = left.try_emplace({saleId, place}, lineOf(sale, place)).first->second;
            SoldLine taken = rest;
            taken.quantity = quantityIn(line);
            // A share of what is left, not of the original, so that rounding never loses money. Of
            // 3 pieces for 1000, one takes 333, and the other two together then take the remaining
            // 667. The gross and the discount stay those of the whole line.
            taken.paid = multiplyDivide(rest.paid, taken.quantity.value, rest.quantity.value).value_or(0);
            rest.quantity -= taken.quantity;
            rest.paid -= taken.paid;
            back.lines.push_back(taken);
        }
        // What the lines are worth less what the till gave back. Refunds are kept below 0, hence
        // the addition. It has to be summed up before a service charge joins the lines.
        qint64 rest = back.total();
        for (const Json& refund : order->value("refunds", Json::array())) {
            back.refunds.push_back({textOf(refund, "method_id"), -integerOf(refund, "amount")});
            rest += back.refunds.back().amount;
        }
        // Lines of 5000 with refunds of 3000 leave 2000, which the bank gave back. With refunds of
        // 5500 it is -500: more went back than the lines are worth, so 500 was service charge.
        if (rest > 0) back.refunds.push_back({bankMethod(ask), -rest});
        if (rest < 0) back.lines.push_back(serviceChargeOf(ask, sale, -rest));
        // Filtered only here, after `left` has been brought up to date. The time is that of the
        // return, the branch that of the sale.
        if (wanted.has(time, back.branchId)) returns.push_back(std::move(back));
    }
    return returns;
}

std::vector<ContainedTaxes> taxesIn(const Ask& ask, const std::vector<SoldLine>& lines) {
    std::vector<ContainedTaxes> taxes;
    FractionSum vat, city;
    ContainedTaxes sum;
    std::pair<qint64, size_t> most;
    for (const SoldLine& line : lines) {
        const TaxRates rates = ratesOf(ask, line);
        vat.add(line.paid, rates.vat * 100, rates.whole());
        city.add(line.paid, rates.city * 100, rates.whole());
        // Pairs compare by rate first and then by index, so among lines with equal rates the last
        // one is chosen.
        most = std::max(most, {rates.whole(), taxes.size()});
        taxes.push_back(taxesOf(line, rates));
        sum = {sum.vat + taxes.back().vat, sum.cityTax + taxes.back().cityTax};
    }
    if (taxes.empty()) return taxes;
    // Three lines of 4, 4 and 3 at 10 percent VAT round to 36, 36 and 27, together 99, but 11 hold
    // exactly 100. The last line gets the missing 1 and declares 28.
    taxes[most.second].vat += vat.rounded() - sum.vat;
    taxes[most.second].cityTax += city.rounded() - sum.cityTax;
    return taxes;
}

ContainedTaxes taxesIn(const Ask& ask, const SoldLine& line) {
    return taxesOf(line, ratesOf(ask, line));
}

std::vector<MoneyMoved> moneyMovedIn(const Ask& ask, const ReportWanted& wanted) {
    std::vector<MoneyMoved> moved;
    // By sale, what the till took or gave back itself; the bank moved the rest.
    std::map<QString, qint64> rest;
    // Neither credit nor a deposit is money that came with the sale. Of a total of 10000 with 2000
    // on credit, 8000 remain; a payment of 5000 at the till then leaves 3000 for the bank.
    for (const Sold& sale : soldIn(ask, wanted))
        rest[sale.orderId] = sale.total - sale.charge - sale.deposit;
    for (const auto& [id, payment] : ask.book().rows(u".payment"_s)) {
        const auto sale = rest.find(textOf(payment, "order_id"));
        // Payments count by their sale: one whose sale lies outside the period or branch is left
        // out, whenever it was made.
        if (sale == rest.end()) continue;
        moved.push_back({textOf(payment, "method_id"), integerOf(payment, "amount")});
        sale->second -= moved.back().amount;
    }
    for (const auto& [sale, amount] : rest)
        if (amount > 0) moved.push_back({bankMethod(ask), amount});
    for (const TakenBack& back : takenBackIn(ask, wanted))
        moved.insert(moved.end(), back.refunds.begin(), back.refunds.end());
    // Repayments are held to the period only: the wanted branch is passed as their own, so they
    // appear in every branch's report. The sign is turned, so an entry of -5000 counts as 5000
    // that came in.
    for (const auto& [id, entry] : ask.book().rows(u".loan_entry"_s))
        if (textOf(entry, "entry_type") == u"repayment"_s && !entry.value("reversed", false) &&
            wanted.has(timeOf(entry, "occurred_at"), wanted.branchId))
            moved.push_back({textOf(entry, "payment_method_id"), -moneyOf(entry, "amount")});
    return moved;
}

}  // namespace zeq::shop
