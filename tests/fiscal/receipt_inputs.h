/*
 * Builds sample data for receipt tests. Lines and tenders come from small helpers, and input joins
 * them with the taxes, a merchant and a network address into a sale that the builder accepts if
 * the tenders cover the lines; tests then spoil single fields.
 */
#pragma once

#include "app/core/literals.h"
#include "app/fiscal/receipt_builder.h"

namespace zeq {

// Rates are in basis points: 1000 is 10%, 200 is 2%. Lines refer to these entries by id.
inline const std::vector<TaxCategory> sampleTaxes{{u"vat"_s, u"VAT"_s, u"НӨАТ"_s, {}, BasisPoints(1000)},
                                                  {u"city"_s, u"CITY"_s, u"НХАТ"_s, {}, BasisPoints(200)},
                                                  {u"free"_s, u"VAT_FREE"_s, {}, {}, BasisPoints(0)}};

// Quantity is in thousandths, and amount is for the whole line, not for one piece. The name holds
// quotes and Cyrillic letters to exercise the JSON escaping.
inline FiledLine line(const QString& id, qint64 quantity, qint64 amount,
                      const QStringList& taxIds = {u"vat"_s}) {
    OrderLine line;
    line.product.id = id;
    line.product.name = u"Сүүтэй \"том\" кофе"_s;
    line.product.barcodes = {u"4860123456780"_s};
    line.product.taxCategoryIds = taxIds;
    line.quantity = Thousandths(quantity);
    return {line, Tugriks(amount)};
}

inline PaymentTender tender(PaymentKind kind, qint64 amount) {
    return {.methodId = u"m"_s, .methodName = u"Төлбөр"_s, .kind = kind, .amount = Tugriks(amount)};
}

inline ReceiptBuildInput input(std::vector<FiledLine> lines, std::vector<PaymentTender> tenders) {
    ReceiptBuildInput input;
    // Must run before lines is moved from below. A product without a code here would be refused.
    for (const FiledLine& filed : lines)
        input.codes.classification.insert(filed.line.product.id, u"6331000"_s);
    input.lines = std::move(lines);
    input.tenders = std::move(tenders);
    input.taxes = sampleTaxes;
    input.merchant = {u"37900846788"_s,
                      u"Дэлгүүр"_s,
                      u"001"_s,
                      u"2501"_s,
                      u"10009999"_s,
                      true,
                      MerchantLocation{u"47.918873"_s, u"106.917017"_s, 25}};
    input.network = {u"192.168.1.7"_s, u"AA:BB:CC:DD:EE:FF"_s};
    return input;
}

}  // namespace zeq
