#pragma once

#include "tests/reports/busy_month.h"

namespace zeq {

// What was sold and taken back, as plain as can be: reports are held against loops over these.

struct PlainLine {
    QString product;
    qint64 quantity = 0, gross = 0, paid = 0;
    /// What was taken off, by its name.
    std::vector<std::pair<QString, qint64>> discounts;
    /// In hundredths.
    qint64 vat = 0, cityTax = 0;
};

struct PlainSale {
    Instant time;
    QString cashier, member;
    qint64 due = 0, credit = 0;
    std::map<QString, qint64> payments;
    std::vector<PlainLine> lines;
    bool isFiled = false;
};

struct PlainReturn {
    Instant time;
    QString cashier;
    std::map<QString, qint64> refunds;
    std::vector<PlainLine> lines;
};

struct PlainBooks {
    std::vector<PlainSale> sales;
    std::vector<PlainReturn> returns;
};

/// Adds the taxes that the price holds: 10 % VAT, and 2 % on what is drunk in the evening.
inline void addTaxes(PlainLine& line, bool hasCityTax) {
    const double base = double(line.paid) * 100 / (hasCityTax ? 1.12 : 1.1);
    line.vat = std::llround(base / 10);
    line.cityTax = hasCityTax ? std::llround(base / 50) : 0;
}

inline PlainBooks booksOf(Database& database, Instant from, Instant to) {
    PlainBooks books;
    const auto hasCityTax = [](const Product& product) { return product.taxCategoryIds.size() > 1; };
    for (const LocalReceipt& sale : SaleHistory(database).between(from, to)) {
        PlainSale plain{sale.completedAt,
                        sale.actor,
                        sale.customerId.value_or(QString()),
                        sale.totals.due.value,
                        sale.credit.value,
                        {},
                        {},
                        sale.credit.isZero()};
        for (const PaymentTender& payment : sale.payments)
            plain.payments[payment.methodName] += payment.amount.value;
        for (const SaleLineTotals& sold : sale.totals.lines) {
            PlainLine line{sold.line.product.id, sold.line.quantity.value, sold.amount.value,
                           sold.payable.value};
            for (const AppliedDiscount& rule : sold.rules)
                line.discounts.emplace_back(rule.name, rule.amount.value);
            if (!sold.discount.isZero())
                line.discounts.emplace_back(u"Гараар өгсөн хөнгөлөлт"_s, sold.discount.value);
            addTaxes(line, hasCityTax(sold.line.product));
            plain.lines.push_back(line);
        }
        books.sales.push_back(plain);
    }
    for (const SaleReturnRecord& record : SaleReturns(database).finished(from, to)) {
        PlainReturn plain{record.completedAt, record.actor, {}, {}};
        const LocalReceipt sale = SaleHistory(database).find(record.saleId).value();
        for (const RefundPayment& refund : record.refunds)
            plain.refunds[refund.methodName] += refund.amount.value;
        for (const ReturnedLine& back : record.lines) {
            PlainLine line{back.itemId, back.quantity.value, 0, back.amount.value};
            addTaxes(line, hasCityTax(sale.totals.lines[size_t(back.lineIndex)].line.product));
            plain.lines.push_back(line);
        }
        books.returns.push_back(plain);
    }
    return books;
}

inline PlainBooks booksOf(const shop::Book& book, Instant from, Instant to) {
    const auto nameOf = [&book](const QString& kind, const QString& id, const char* key = "display_name") {
        const Json* record = book.find(kind, id);
        return record ? shop::textOf(*record, key) : QString();
    };
    const auto thousandths = [](const Json& line) {
        return std::llround(shop::textOf(line, "quantity").toDouble() * 1000);
    };
    const auto lineOf = [&](const Json& sold) {
        const double gross = double(shop::moneyOf(sold, "unit_price")) * double(thousandths(sold)) / 1000;
        PlainLine line{shop::textOf(sold, "product_id"), thousandths(sold), std::llround(gross)};
        const qint64 discount = shop::moneyOf(sold, "discount_amount");
        line.paid = line.gross - discount;
        if (discount) line.discounts.emplace_back(shop::textOf(sold, "discount_reason"), discount);
        addTaxes(line, !nameOf(u"product"_s, line.product, "city_tax_category_id").isEmpty());
        return line;
    };
    PlainBooks books;
    for (const auto& [id, order] : book.rows(u".order"_s)) {
        const Instant time = parseIso(shop::textOf(order, "created_at")).value();
        if (time < from || time >= to || shop::textOf(order, "state") != u"completed") continue;
        const QString cashier = nameOf(u"staff"_s, shop::textOf(order, "staff_id"));
        if (order.contains("returns")) {
            PlainReturn plain{time, cashier, {}, {}};
            const Json& sale = *book.find(u".order"_s, shop::textOf(order, "returns"));
            for (const Json& back : order["lines"]) {
                PlainLine line = lineOf(sale["lines"][size_t(back["original_line_no"]) - 1]);
                const qint64 quantity = thousandths(back);
                line.paid = std::llround(double(line.paid) * double(quantity) / double(line.quantity));
                line.quantity = quantity;
                addTaxes(line, line.cityTax);
                plain.lines.push_back(line);
            }
            books.returns.push_back(plain);
            continue;
        }
        PlainSale plain{time,
                        cashier,
                        shop::textOf(order, "customer_id"),
                        order["total"],
                        shop::integerOf(order, "charged"),
                        {},
                        {},
                        !shop::textOf(order, "receipt_id").isEmpty()};
        for (const Json& sold : order["lines"])
            plain.lines.push_back(lineOf(sold));
        for (const auto& [key, payment] : book.rows(u".payment"_s)) {
            if (shop::textOf(payment, "order_id") == id)
                plain.payments[nameOf(u"payment_method"_s, shop::textOf(payment, "method_id"))] +=
                    shop::integerOf(payment, "amount");
        }
        books.sales.push_back(plain);
    }
    return books;
}

}  // namespace zeq
