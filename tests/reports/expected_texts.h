/*
 * Writes amounts the way reports do and adds up small parts of the plain books, for the methods
 * that work out the expected figures. Quantities come in thousandths, money in tugriks, and only
 * `tax` takes hundredths.
 */
#pragma once

#include <cmath>

#include "app/catalog/product.h"
#include "app/core/day_text.h"
#include "app/core/text.h"
#include "app/fiscal/pos_api_values.h"
#include "tests/reports/plain_books.h"

namespace zeq {

// The texts of reports, and small sums of the plain books.

inline const QString dash = u"—"_s;

inline QString money(qint64 tugriks) {
    return formatMoney(Tugriks(tugriks));
}
inline QString count(qint64 number) {
    return groupedDigits(number);
}
/// "1 234.50 ₮", and "1 234 ₮" without any.
inline QString tax(qint64 hundredths) {
    return hundredths % 100 ? formatMoney(Hundredths(hundredths)) : money(hundredths / 100);
}
inline qint64 halfUp(qint64 sum, qint64 number) {
    // Half of `number` goes in before the division cuts the fraction: 249 by 100 gives 299 / 100 =
    // 2, 250 gives 3. `number` must not be 0.
    return (sum + number / 2) / number;
}
inline QString average(qint64 sum, qint64 number) {
    return number ? money(halfUp(sum, number)) : dash;
}
inline QString share(qint64 part, qint64 whole) {
    // Each share is rounded alone, so three equal parts show 33% each and not 100% together.
    return whole > 0 ? QString::number(std::llround(double(part) * 100 / double(whole))) + u'%' : dash;
}
inline QString sold(const Product& product, qint64 thousandths) {
    return thousandths ? quantityText(Thousandths(thousandths), product.unit) : dash;
}
inline qint64 costOf(const Product& product, qint64 thousandths) {
    // Cuts the fraction: 1500 at a cost of 333 gives 499. Goods without a cost count as 0.
    return thousandths * product.cost.value_or(Tugriks()).value / 1000;
}
inline qint64 dueOf(const std::vector<PlainSale>& sales) {
    qint64 sum = 0;
    for (const PlainSale& sale : sales)
        sum += sale.due;
    return sum;
}
inline qint64 paidFor(const PlainReturn& back) {
    qint64 sum = 0;
    for (const auto& [place, line] : back.lines)
        sum += line.paid;
    return sum;
}
inline qint64 discountOf(const PlainSale& sale) {
    qint64 sum = 0;
    for (const PlainLine& line : sale.lines) {
        for (const auto& [name, amount] : line.discounts)
            sum += amount;
    }
    return sum;
}

}  // namespace zeq
