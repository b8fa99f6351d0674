/*
 * Turns sale figures into the short Mongolian texts that screens show. Numbers come in as
 * fixed-point values, and formatting is left to shared helpers such as formatMoney and
 * formatPercent. The functions keep no state; a few build on each other, as the price label does
 * on the unit price and the order summary on the goods count.
 */
#include "app/sale/sale_texts.h"

#include "app/core/text.h"

namespace zeq {

namespace {

// Quantities are counted in thousandths, so this is one whole piece.
constexpr qint64 one = 1000;

}  // namespace

QString quantityWithUnit(Thousandths quantity, ItemUnit unit) {
    return formatThousandths(quantity) + u' ' + labelOf(unit);
}

QString rowCountText(qint64 lines) {
    return QString::number(lines) + u" мөр"_s;
}

QString unitPriceText(const Product& product, const PriceRules& rules) {
    return formatMoney(tillPriceOf({product}, rules));
}

QString priceLabel(const Product& product, const PriceRules& rules) {
    const QString price = unitPriceText(product, rules);
    return product.unit == ItemUnit::piece ? price : price + u" / "_s + labelOf(product.unit);
}

QString goodsCountText(const SaleTotals& totals) {
    qint64 items = 0;
    for (const SaleLineTotals& line : totals.lines) {
        // A line that carries a service charge rate isn't goods and isn't counted.
        if (line.line.serviceCharge > BasisPoints()) continue;
        const bool isCounted = line.line.product.unit == ItemUnit::piece;
        // A part of a piece counts as a whole one: 1500 gives (1500 + 999) / 1000 = 2. A weighed
        // line is one item, whatever its weight.
        items += isCounted ? (line.line.quantity.value + one - 1) / one : 1;
    }
    return QString::number(items) + u" бараа"_s;
}

QString orderSummaryText(const SaleTotals& totals) {
    QStringList parts{goodsCountText(totals)};
    for (const SaleTaxTotal& tax : totals.taxes) {
        if (tax.tax.rate < BasisPoints(1)) continue;
        // Tax totals are in hundredths of a tugrik: 120000 becomes 1200.
        const qint64 whole = multiplyDivide(tax.amount.value, 1, 100).value_or(0);
        parts += tax.tax.name + u' ' + formatMoney(Tugriks(whole));
    }
    return parts.join(u" · "_s);
}

QString contentsText(const std::vector<OrderLine>& lines) {
    QStringList names;
    for (const OrderLine& line : lines) {
        if (names.size() < 2) names += line.product.name;
    }
    const QString text = names.join(u", "_s);
    // Five lines give the first two names and "+3"; two or fewer get no suffix.
    return lines.size() > 2 ? text + u" +"_s + QString::number(lines.size() - 2) : text;
}

QString givenText(const SaleOrder& order, const std::vector<PaymentMethod>& methods) {
    QStringList texts;
    for (const PaymentMethod& method : methods) {
        // Texts follow the order of the methods list. Money given under an id that the list lacks
        // doesn't appear.
        const auto given = order.given.find(method.id);
        if (given != order.given.end()) texts << method.name + u' ' + formatMoney(given->second);
    }
    return texts.join(u", "_s);
}

QString debtText(Tugriks debt) {
    return formatMoney(debt) + u" өртэй"_s;
}

QString mostPercentText(BasisPoints most) {
    return u"Дээд тал "_s + formatPercent(most) + u'%';
}

QString discountRefusal(bool isTooHigh, BasisPoints most) {
    if (!isTooHigh) return u"0-ээс их хувь оруулна уу."_s;
    return u"Энэ салбарт дээд тал нь "_s + formatPercent(most) + u"% хөнгөлөлт өгнө."_s;
}

}  // namespace zeq
