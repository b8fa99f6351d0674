#include "tests/shop/sold.h"

#include <algorithm>

#include "app/core/text.h"

namespace zeq::shop {

namespace {

Thousandths quantityIn(const Json& line) {
    return toThousandths(parseDecimalMillionths(textOf(line, "quantity")).value_or(Millionths()));
}

SoldLine lineOf(const Json& line) {
    SoldLine sold{.productId = textOf(line, "product_id"),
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
    std::ranges::stable_sort(records, {}, &Record::time);
}

qint64 rateOf(const Ask& ask, const QString& taxId) {
    for (const auto& [id, rule] : ask.book().rows(u"tax_rule"_s))
        if (textOf(rule, "tax_category_id") == taxId) return integerOf(rule, "rate_numerator");
    return 0;
}

}  // namespace

qint64 TakenBack::total() const {
    qint64 sum = 0;
    for (const SoldLine& line : lines)
        sum += line.paid;
    return sum;
}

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
                  .charge = integerOf(order, "charged")};
        for (const Json& line : order["lines"])
            sale.lines.push_back(lineOf(line));
        sales.push_back(std::move(sale));
    }
    sortByTime(sales);
    return sales;
}

std::vector<TakenBack> takenBackIn(const Ask& ask, const ReportWanted& wanted) {
    std::vector<TakenBack> returns;
    for (const auto& [id, order] : ask.book().rows(u".order"_s)) {
        if (!order.contains("returns") || textOf(order, "state") != u"completed"_s) continue;
        const Json& sale = *ask.book().find(u".order"_s, textOf(order, "returns"));
        Instant time = timeOf(order, "created_at");
        if (!wanted.has(time, textOf(sale, "branch_id"))) continue;
        TakenBack back{
            .time = time, .branchId = textOf(sale, "branch_id"), .staffId = textOf(order, "staff_id")};
        for (const Json& line : order["lines"]) {
            SoldLine sold = lineOf(sale["lines"][size_t(integerOf(line, "original_line_no", 1) - 1)]);
            Thousandths quantity = quantityIn(line);
            sold.paid = multiplyDivide(sold.paid, quantity.value, sold.quantity.value).value_or(0);
            sold.quantity = quantity;
            back.lines.push_back(sold);
        }
        returns.push_back(std::move(back));
    }
    sortByTime(returns);
    return returns;
}

ContainedTaxes taxesIn(const Ask& ask, const SoldLine& line) {
    const Json* product = ask.book().find(u"product"_s, line.productId);
    if (!product) return {};
    qint64 vat = rateOf(ask, textOf(*product, "tax_category_id"));
    qint64 city = rateOf(ask, textOf(*product, "city_tax_category_id"));
    auto part = [&](qint64 rate) {
        return multiplyDivide(line.paid * 100, rate, 100 + vat + city).value_or(0);
    };
    return {part(vat), part(city)};
}

}  // namespace zeq::shop
