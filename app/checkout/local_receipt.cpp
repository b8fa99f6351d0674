/*
 * Turns a receipt into JSON and back, so that a stored sale can be read again in full. The writing
 * and reading helpers come in pairs and must agree on keys and units, or sales already stored stop
 * being readable. Order lines and their computed amounts are written as two parallel lists,
 * "lines" and "totals.lines", which totalsFromJson joins again by position. Money is written as
 * whole tugriks, except for taxes, which are kept in hundredths.
 */
#include "app/checkout/local_receipt.h"

#include "app/core/literals.h"
#include "app/sale/order_json.h"

namespace zeq {

namespace {

template <class T, class Write>
Json listOf(const std::vector<T>& entries, Write write) {
    // Starting from an array makes an empty list come out as [] and not as null.
    Json::array_t list;
    list.reserve(entries.size());
    for (const T& entry : entries)
        list.push_back(write(entry));
    return list;
}

// A missing text becomes null, so its key is still written.
Json optionalText(const std::optional<QString>& text) {
    return text ? Json(*text) : Json();
}

Json discountToJson(const AppliedDiscount& discount) {
    return Json{{"rule_id", discount.ruleId}, {"name", discount.name}, {"amount", discount.amount.value}};
}

AppliedDiscount discountFromJson(const Fields& fields) {
    return {fields.text("rule_id"), fields.text("name"), Tugriks(fields.integer("amount"))};
}

// Holds only the amounts. The line itself is written by receiptToJson under "lines", at the same
// position.
Json lineTotalsToJson(const SaleLineTotals& line) {
    return Json{{"amount", line.amount.value},
                {"discount", line.discount.value},
                {"payable", line.payable.value},
                {"rule_discount", line.ruleDiscount.value},
                {"rules", listOf(line.rules, discountToJson)}};
}

// The amount is in hundredths, as the exponent of 2 says: 250.50 is written as 25050. The rate is
// in basis points, so 10% is 1000. The exponent isn't read back by taxFromJson, which takes two
// decimals for granted.
Json taxToJson(const SaleTaxTotal& total) {
    return Json{{"id", total.tax.id},
                {"code", total.tax.code},
                {"name", total.tax.name},
                {"rate_bp", total.tax.rate.value},
                {"amount_minor", total.amount.value},
                {"exponent", 2},
                {"included", total.included}};
}

// Old sales keep whole tugriks under "amount".
SaleTaxTotal taxFromJson(const Fields& fields) {
    // A second, lenient reader over the same JSON asks for "amount_minor", which old sales don't
    // have. When it is there, "amount" isn't read at all; otherwise an old 250 becomes 25000
    // hundredths.
    const Fields lenient(fields.json(), fields.path(), Fields::lenient);
    const auto hundredths = lenient.optionalInteger("amount_minor");
    return {{.id = fields.text("id"),
             .code = fields.text("code"),
             .name = fields.text("name"),
             .rate = BasisPoints(fields.integer("rate_bp"))},
            Hundredths(hundredths ? *hundredths : fields.integer("amount") * 100),
            fields.flag("included")};
}

Json totalsToJson(const SaleTotals& totals) {
    return Json{{"items_total", totals.itemsTotal.value},
                {"discount_total", totals.discountTotal.value},
                {"rule_discount_total", totals.ruleDiscountTotal.value},
                {"due", totals.due.value},
                {"lines", listOf(totals.lines, lineTotalsToJson)},
                {"taxes", listOf(totals.taxes, taxToJson)},
                {"rules", listOf(totals.rules, discountToJson)}};
}

Json tenderToJson(const PaymentTender& tender) {
    // "received" and "attempt_id" are written as null when they are missing, while "deposit"
    // appears only when it is true.
    Json json{{"method_id", tender.methodId},
              {"method_name", tender.methodName},
              {"kind", wireText(tender.kind)},
              {"amount", tender.amount.value},
              {"received", tender.received ? Json(tender.received->value) : Json()},
              {"attempt_id", optionalText(tender.attemptId)}};
    if (tender.deposit) json["deposit"] = true;
    return json;
}

PaymentTender tenderFromJson(const Fields& fields) {
    const auto kind = fromWire<PaymentKind>(fields.text("kind"));
    // The kind is dereferenced below, so this relies on refuse not returning. An unknown kind
    // fails the whole receipt instead of passing for another kind.
    if (!kind) fields.refuse("kind");
    const auto received = fields.optionalInteger("received");
    return {.methodId = fields.text("method_id"),
            .methodName = fields.text("method_name"),
            .deposit = fields.member("deposit") == true,
            .kind = *kind,
            .amount = Tugriks(fields.integer("amount")),
            .received = received ? std::optional(Tugriks(*received)) : std::nullopt,
            .attemptId = fields.optionalText("attempt_id")};
}

// The element type follows from what the reader returns, so one helper serves taxes, discounts and
// tenders.
template <class Read>
auto entriesOf(const Fields& fields, const char* key, Read read) {
    std::vector<std::invoke_result_t<Read, const Fields&>> entries;
    for (const Fields& entry : fields.objects(key))
        entries.push_back(read(entry));
    return entries;
}

// Needs the receipt's order lines besides the totals, because the totals hold amounts without
// products.
SaleTotals totalsFromJson(const Fields& fields, const std::vector<Fields>& orderLines) {
    SaleTotals totals{.itemsTotal = Tugriks(fields.integer("items_total")),
                      .discountTotal = Tugriks(fields.integer("discount_total")),
                      .ruleDiscountTotal = Tugriks(fields.integer("rule_discount_total")),
                      .due = Tugriks(fields.integer("due")),
                      .taxes = entriesOf(fields, "taxes", taxFromJson),
                      .rules = entriesOf(fields, "rules", discountFromJson)};
    const auto lines = fields.objects("lines");
    // Each entry needs an order line at its index, so more entries than order lines are refused.
    // Fewer are accepted: with three order lines and two entries, the result has two lines.
    if (lines.size() > orderLines.size()) fields.refuse("lines");
    for (size_t i = 0; i < lines.size(); ++i) {
        totals.lines.push_back(
            {.line = lineFromJson(orderLines[i], productFromJson(orderLines[i].object("item"))),
             .amount = Tugriks(lines[i].integer("amount")),
             .discount = Tugriks(lines[i].integer("discount")),
             .payable = Tugriks(lines[i].integer("payable")),
             .ruleDiscount = Tugriks(lines[i].integer("rule_discount")),
             .rules = entriesOf(lines[i], "rules", discountFromJson)});
    }
    return totals;
}

}  // namespace

// Absent values are written in different ways. The staff member, the appointment and the call
// number are left out, as is "take_away" when false, but "customer_id" is written as null. Credit
// goes under the "loan_" keys, which receiptFromJson reads back into the credit fields. In keeping
// a sale, the number and the earned points have to be final before this runs.
Json receiptToJson(const LocalReceipt& receipt) {
    Json json;
    json["id"] = receipt.id;
    json["number"] = receipt.number;
    json["completed_at"] = isoText(receipt.completedAt);
    json["branch_id"] = receipt.branchId;
    json["storage_id"] = receipt.storageId;
    json["actor"] = receipt.actor;
    if (receipt.staffId) json["staff_id"] = *receipt.staffId;
    if (receipt.appointmentId) json["appointment_id"] = *receipt.appointmentId;
    json["customer_id"] = optionalText(receipt.customerId);
    json["discount_bp"] = receipt.discount.value;
    // Only the order lines go here; what each one costs is in the totals, in the same order.
    // Sorting or filtering one list alone would give lines the amounts of others.
    json["lines"] = listOf(receipt.totals.lines, [](const auto& priced) { return lineToJson(priced.line); });
    json["totals"] = totalsToJson(receipt.totals);
    json["payments"] = listOf(receipt.payments, tenderToJson);
    json["points_redeemed"] = receipt.pointsRedeemed;
    json["points_value"] = receipt.pointsValue.value;
    json["points_earned"] = receipt.pointsEarned;
    json["loan_amount"] = receipt.credit.value;
    json["loan_reason"] = receipt.creditReason;
    json["loan_balance_after"] = receipt.creditBalanceAfter.value;
    json["table_name"] = receipt.tableName;
    if (!receipt.callNumber.isEmpty()) json["call_number"] = receipt.callNumber;
    if (receipt.takeAway) json["take_away"] = true;
    return json;
}

// Reads the payments alone, for callers that don't need the rest of the receipt; receiptFromJson
// uses it too, so both read tenders by the same rules.
std::vector<PaymentTender> receiptPaymentsFromJson(const Fields& fields) {
    return entriesOf(fields, "payments", tenderFromJson);
}

// The order lines are handed to totalsFromJson and live on only inside the totals. Keys that the
// writer may leave out are read so that absence has a meaning: no call number gives an empty text,
// and take-away holds only when the key is exactly true.
LocalReceipt receiptFromJson(const Fields& fields) {
    return {.id = fields.text("id"),
            .number = fields.text("number"),
            .completedAt = fields.time("completed_at"),
            .branchId = fields.text("branch_id"),
            .storageId = fields.text("storage_id"),
            .actor = fields.text("actor"),
            .staffId = fields.optionalText("staff_id"),
            .appointmentId = fields.optionalText("appointment_id"),
            .customerId = fields.optionalText("customer_id"),
            .discount = BasisPoints(fields.integer("discount_bp")),
            .totals = totalsFromJson(fields.object("totals"), fields.objects("lines")),
            .payments = receiptPaymentsFromJson(fields),
            .pointsRedeemed = fields.integer("points_redeemed"),
            .pointsValue = Tugriks(fields.integer("points_value")),
            .pointsEarned = fields.integer("points_earned"),
            .credit = Tugriks(fields.integer("loan_amount")),
            .creditReason = fields.text("loan_reason"),
            .creditBalanceAfter = Tugriks(fields.integer("loan_balance_after")),
            .tableName = fields.text("table_name"),
            .callNumber = fields.optionalText("call_number").value_or(QString()),
            .takeAway = fields.member("take_away") == true};
}

}  // namespace zeq
