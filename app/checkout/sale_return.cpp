/*
 * Writes a return as JSON and reads it back; this is the snapshot that SaleReturns keeps. Writing
 * and reading go through pairs of helpers for lines and refunds, which must agree on keys and
 * units. Ids, numbers, sums and enum values have to be there when it is read, while a missing
 * optional text becomes empty. A value that isn't known is refused, so no half-read return comes
 * out.
 */
#include "app/checkout/sale_return.h"

#include "app/core/literals.h"

namespace zeq {

template <>
std::span<const Name<ReturnFilingState>> namesOf<ReturnFilingState>() {
    // These texts stand in kept snapshots. Changing one would make memberOf refuse the returns
    // that were written with the old one.
    static constexpr Name<ReturnFilingState> names[] = {
        {ReturnFilingState::pending, u"pending"},
        {ReturnFilingState::originalNotAccepted, u"originalNotAccepted"},
        {ReturnFilingState::notFiled, u"notFiled"},
        {ReturnFilingState::deleted, u"deleted"},
        {ReturnFilingState::amended, u"amended"},
    };
    return names;
}

template <>
std::span<const Name<RefundPaymentStatus>> namesOf<RefundPaymentStatus>() {
    // Kept in the snapshot under "state", though the field is called status.
    static constexpr Name<RefundPaymentStatus> names[] = {
        {RefundPaymentStatus::planned, u"planned"},     {RefundPaymentStatus::handed, u"handed"},
        {RefundPaymentStatus::confirmed, u"confirmed"}, {RefundPaymentStatus::waiting, u"waiting"},
        {RefundPaymentStatus::declined, u"declined"},
    };
    return names;
}

namespace {

/// Returns write a unit's name, not its code.
constexpr std::pair<ItemUnit, const char16_t*> unitNames[] = {
    {ItemUnit::piece, u"piece"}, {ItemUnit::kilogram, u"kilogram"}, {ItemUnit::litre, u"litre"}};

QString unitName(ItemUnit unit) {
    // The enum's value is the index, so unitNames must list the units in the order of ItemUnit and
    // leave none out. A unit added only to the enum would read past the end of the table.
    return QString::fromUtf16(unitNames[int(unit)].second);
}

ItemUnit unitOf(const Fields& line) {
    const QString text = line.text("unit");
    // Reading goes by the name and not by the place in the table.
    for (const auto& [unit, name] : unitNames) {
        if (text == QStringView(name)) return unit;
    }
    // This throws and doesn't return, so an unknown unit never turns into a piece by default.
    line.refuse("unit");
}

template <class Enum>
Enum memberOf(const Fields& fields, const char* key) {
    const auto value = fromWire<Enum>(fields.text(key));
    // Refusing by key lets the failure tell which field held the unknown text.
    if (!value) fields.refuse(key);
    return *value;
}

Json lineToJson(const ReturnedLine& line) {
    // Quantity and amount are written as the bare integers they hold, not as formatted text: 1.5
    // kilograms stand as 1500 thousandths. lineFromJson takes them back without any conversion, so
    // no rounding comes in.
    return {{"line_index", line.lineIndex},
            {"item_id", line.itemId},
            {"name", line.name},
            {"sku", line.sku},
            {"unit", unitName(line.unit)},
            {"quantity", line.quantity.value},
            {"amount", line.amount.value},
            {"restocked", line.restocked},
            {"server_line_id", line.serverLineId}};
}

ReturnedLine lineFromJson(const Fields& fields) {
    // Comparing with true makes a null count as not restocked instead of failing. The texts that
    // may be missing become empty, which for the server's line id means that the line is known by
    // its place.
    return {.lineIndex = int(fields.integer("line_index")),
            .itemId = fields.text("item_id"),
            .name = fields.text("name"),
            .sku = fields.optionalText("sku").value_or(QString()),
            .unit = unitOf(fields),
            .quantity = Thousandths(fields.integer("quantity")),
            .amount = Tugriks(fields.integer("amount")),
            .restocked = fields.member("restocked") == true,
            .serverLineId = fields.optionalText("server_line_id").value_or(QString())};
}

Json refundToJson(const RefundPayment& refund) {
    // A refund without an attempt writes null and reads back as none. The operation id has no such
    // state: empty text stands for a missing one.
    return {{"method_id", refund.methodId},
            {"method_name", refund.methodName},
            {"kind", wireText(refund.kind)},
            {"amount", refund.amount.value},
            {"state", wireText(refund.status)},
            {"attempt_id", refund.attemptId ? Json(*refund.attemptId) : Json()},
            {"operation_id", refund.operationId}};
}

RefundPayment refundFromJson(const Fields& fields) {
    return {.methodId = fields.text("method_id"),
            .methodName = fields.text("method_name"),
            .kind = memberOf<PaymentKind>(fields, "kind"),
            .amount = Tugriks(fields.integer("amount")),
            .status = memberOf<RefundPaymentStatus>(fields, "state"),
            .attemptId = fields.optionalText("attempt_id"),
            .operationId = fields.optionalText("operation_id").value_or(QString())};
}

}  // namespace

Tugriks SaleReturnRecord::amount() const {
    // Added up from the lines and not from the refunds, so it doesn't depend on how the money goes
    // back. It isn't part of the JSON; a return without lines gives zero.
    Tugriks sum;
    for (const ReturnedLine& line : lines)
        sum += line.amount;
    return sum;
}

Json saleReturnToJson(const SaleReturnRecord& record) {
    // Both lists are there from the start, so a return without refunds still writes an empty list
    // and not a missing key.
    Json json{{"id", record.id},
              {"number", record.number},
              {"sale_id", record.saleId},
              {"sale_number", record.saleNumber},
              {"completed_at", isoText(record.completedAt)},
              {"reason", record.reason},
              {"actor", record.actor},
              {"reversal", wireText(record.reversal)},
              {"points_reversed", record.pointsReversed},
              {"credit_order_id", record.creditOrderId},
              {"lines", Json::array()},
              {"refunds", Json::array()}};
    for (const ReturnedLine& line : record.lines)
        json["lines"].push_back(lineToJson(line));
    for (const RefundPayment& refund : record.refunds)
        json["refunds"].push_back(refundToJson(refund));
    return json;
}

SaleReturnRecord saleReturnFromJson(const Fields& fields) {
    // Missing points count as zero, and a missing reason, actor or credit order as empty. The
    // filing state has no such default: without a known one the return is refused.
    SaleReturnRecord record{.id = fields.text("id"),
                            .number = fields.text("number"),
                            .saleId = fields.text("sale_id"),
                            .saleNumber = fields.text("sale_number"),
                            .completedAt = fields.time("completed_at"),
                            .reason = fields.optionalText("reason").value_or(QString()),
                            .actor = fields.optionalText("actor").value_or(QString()),
                            .reversal = memberOf<ReturnFilingState>(fields, "reversal"),
                            .pointsReversed = fields.optionalInteger("points_reversed").value_or(0),
                            .creditOrderId = fields.optionalText("credit_order_id").value_or(QString())};
    // The lists keep their order. One faulty line or refund throws and gives up the whole return,
    // since without it the amount would be wrong.
    for (const Fields& line : fields.objects("lines"))
        record.lines.push_back(lineFromJson(line));
    for (const Fields& refund : fields.objects("refunds"))
        record.refunds.push_back(refundFromJson(refund));
    return record;
}

}  // namespace zeq
