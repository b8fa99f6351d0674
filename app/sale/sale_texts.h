#pragma once

#include "app/admin/payment_method.h"
#include "app/sale/pricing.h"

namespace zeq {

/// "0.35 кг"
QString quantityWithUnit(Thousandths quantity, ItemUnit unit);
/// "3 мөр"
QString rowCountText(qint64 lines);
/// "1 500 ₮": one unit with its taxes, without any discount.
QString unitPriceText(const Product& product, const PriceRules& rules);
/// The same, or "19 900 ₮ / кг" for what is weighed.
QString priceLabel(const Product& product, const PriceRules& rules);
/// "4 бараа": pieces, and what is weighed as one each.
QString goodsCountText(const SaleTotals& totals);
/// "4 бараа · НӨАТ 1 200 ₮"
QString orderSummaryText(const SaleTotals& totals);
/// "Сүү, Талх +3"
QString contentsText(const std::vector<OrderLine>& lines);
/// "Карт 4 900 ₮": what was given for an order that wasn't sold; empty: nothing.
QString givenText(const SaleOrder& order, const std::vector<PaymentMethod>& methods);
/// "5 000 ₮ өртэй"
QString debtText(Tugriks debt);
/// "Дээд тал 10%"
QString mostPercentText(BasisPoints most);
/// Why the typed discount wasn't taken.
QString discountRefusal(bool isTooHigh, BasisPoints most);

}  // namespace zeq
