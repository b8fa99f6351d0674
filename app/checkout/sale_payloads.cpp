/*
 * Builds the JSON bodies that tell the server of a sale, from the receipt, its tenders and its
 * filing; it neither sends nor stores anything. The body that creates the order stands by itself,
 * while those for payments, completion and filing start with an empty order id. Callers ask
 * needsCapture before they build a capture, since paymentCaptureBody doesn't check the tender.
 */
#include "app/checkout/sale_payloads.h"

#include "app/core/text.h"

namespace zeq {

template <>
std::span<const Name<FilingSkipReason>> namesOf<FilingSkipReason>() {
    // Static, because the span that is returned only points to the names.
    static constexpr Name<FilingSkipReason> names[] = {{FilingSkipReason::creditSale, u"credit_sale"},
                                                       {FilingSkipReason::untaxed, u"untaxed"}};
    return names;
}

namespace {

QString channelOf(const LocalReceipt& receipt) {
    // The call number goes first: a sale that has a table too still counts as one from the
    // counter.
    if (!receipt.callNumber.isEmpty()) return u"counter"_s;
    return receipt.tableName.isEmpty() ? u"register"_s : u"table"_s;
}

Json orderLineBody(const LocalReceipt& receipt, const SaleLineTotals& priced) {
    Json json{{"product_id", priced.line.product.id},
              {"quantity", formatThousandths(priced.line.quantity)},
              {"unit_price", moneyJson(priced.line.product.price)}};
    // The unit price is sent without any discount, so both kinds go into one sum: 500 by rules and
    // 300 by the receipt's discount make 800.
    const Tugriks discount = priced.ruleDiscount + priced.discount;
    if (discount > Tugriks()) {
        json["discount_amount"] = moneyJson(discount);
        json["discount_reason"] = discountReasonOf(receipt, priced);
    }
    if (!priced.line.note.isEmpty()) json["note"] = priced.line.note;
    return json;
}

/// The order's id is the server's: it fills it in.
Json forTheOrder() {
    Json json;
    // An explicit null keeps the key in the body, as the place to be filled in.
    json["order_id"] = nullptr;
    return json;
}

}  // namespace

Json orderCreateBody(const LocalReceipt& receipt, bool customerKnown) {
    Json json;
    json["channel"] = channelOf(receipt);
    json["branch_id"] = receipt.branchId;
    if (customerKnown && receipt.customerId) json["customer_id"] = *receipt.customerId;
    if (receipt.staffId) json["staff_id"] = *receipt.staffId;
    json["currency"] = "MNT";
    // A sale with call number 17 is referred to as "№ 17", any other by its receipt number.
    json["reference"] = receipt.callNumber.isEmpty() ? receipt.number : u"№ "_s + receipt.callNumber;
    // The service charge is sent as a rate in basis points, 1000 for 10%. Its line is left out of
    // the lines below, or it would be sent a second time as goods.
    if (const auto* charge = receipt.totals.serviceChargeLine()) {
        json["service_charge_basis_points"] = charge->line.serviceCharge.value;
    }
    if (receipt.appointmentId) json["appointment_id"] = *receipt.appointmentId;
    json["lines"] = Json::array();
    for (const SaleLineTotals& priced : receipt.totals.lines) {
        if (priced.line.serviceCharge <= BasisPoints())
            json["lines"].push_back(orderLineBody(receipt, priced));
    }
    return json;
}

bool needsCapture(const PaymentTender& tender) {
    return !isQrPayment(tender.kind) && !tender.deposit && tender.amount > Tugriks();
}

Json paymentCaptureBody(const PaymentTender& tender) {
    Json json = forTheOrder();
    json["method_id"] = tender.methodId;
    json["amount"] = moneyJson(tender.amount);
    return json;
}

Json orderCompleteBody() {
    return forTheOrder();
}

Json filedReceiptRecord(const SaleFiling& filing) {
    Json json = forTheOrder();
    json["outcome"] = "filed";
    json["receipt_type"] = filing.receiptType;
    json["ddtd"] = filing.receiptId;
    json["date"] = isoText(filing.date);
    json["total_amount"] = moneyJson(filing.total);
    json["total_vat"] = moneyJson(filing.vat);
    json["total_city_tax"] = moneyJson(filing.cityTax);
    json["sub_totals"] = Json::array();
    for (const FiledTaxType& type : filing.taxTypes) {
        json["sub_totals"].push_back({{"tax_type", type.taxType},
                                      {"total_amount", moneyJson(type.total)},
                                      {"total_vat", moneyJson(type.vat)},
                                      {"total_city_tax", moneyJson(type.cityTax)}});
    }
    // The key is missing, not null, when the buyer gave no taxpayer number.
    if (filing.buyerTaxpayerNumber) json["customer_tin"] = *filing.buyerTaxpayerNumber;
    return json;
}

Json unfiledReceiptRecord(Instant completedAt, FilingSkipReason reason) {
    Json json = forTheOrder();
    json["outcome"] = "not_filed";
    json["not_filed_reason"] = wireText(reason);
    // There is no filing to take a date from, so the sale's own time stands here.
    json["date"] = isoText(completedAt);
    return json;
}

QString discountReasonOf(const LocalReceipt& receipt, const SaleLineTotals& line) {
    QStringList reasons;
    for (const AppliedDiscount& rule : line.rules)
        reasons.push_back(rule.name);
    // The percentage is the receipt's, but it is named only on a line that got a part of that
    // discount. It comes after the rules, so it is the first to go when the text is cut to 300
    // characters.
    if (line.discount > Tugriks()) reasons.push_back(formatPercent(receipt.discount) + u'%');
    return firstCharacters(reasons.join(u", "_s), 300);
}

}  // namespace zeq
