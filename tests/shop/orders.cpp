/*
 * Carries orders from creation through payment and completion to receipts, returns and refunds.
 * The total is worked out here from the lines, taxes and service charge, never taken from the
 * caller, and later steps compare money against it with a small allowance for rounding. Each step
 * works on a copy of the order and puts it back once its checks have passed, so a refusal leaves
 * the book as it was. Payments are rows of their own, which refunds refer to. A return is stored
 * as an order too, pointing to the one it takes goods from.
 */
#include "app/core/text.h"
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"

namespace zeq::shop {

namespace {

Thousandths quantityOf(const Json& line) {
    // Quantities come as decimal text: "1.5" becomes 1500 thousandths. Text that is no number,
    // zero and negative amounts are refused.
    auto quantity = parseDecimalMillionths(textOf(line, "quantity"));
    if (!quantity || quantity->value <= 0) throw Refused{400, u"orders.quantity"_s, textOf(line, "quantity")};
    return toThousandths(*quantity);
}

/// What comes on top of a price that doesn't hold its taxes.
qint64 taxesOnTop(Ask& ask, const Json& product, qint64 amount) {
    qint64 sum = 0;
    for (const auto& [id, rule] : ask.book().rows(u"tax_rule"_s)) {
        const QString tax = textOf(rule, "tax_category_id");
        const bool holds =
            tax == textOf(product, "tax_category_id") || tax == textOf(product, "city_tax_category_id");
        // A rule counts when it belongs to either of the product's two tax categories. Inclusive
        // ones, which a rule is unless it says otherwise, are already in the price and add
        // nothing.
        if (!holds || rule.value("inclusive", true)) continue;
        // At least 1, so that a rule without a denominator can't divide by zero.
        const qint64 parts = std::max<qint64>(integerOf(rule, "rate_denominator"), 1);
        // Adding half the denominator rounds to the nearest whole: 10/100 of 1005 is 100.5 and
        // gives (10050 + 50) / 100 = 101. Each rule is rounded for itself before the sum.
        sum += (amount * integerOf(rule, "rate_numerator") + parts / 2) / parts;
    }
    return sum;
}

qint64 totalOf(Ask& ask) {
    qint64 net = 0, taxes = 0;
    const Json lines = ask.body.value("lines", Json::array());
    if (lines.empty()) throw Refused{400, u"orders.no_lines"_s};
    for (const Json& line : lines) {
        const Json& product = needed(ask, "product", textOf(line, "product_id"));
        auto amount = priceOf(Tugriks(moneyOf(line, "unit_price")), quantityOf(line));
        qint64 discount = moneyOf(line, "discount_amount");
        // A discount may take a line down to zero but not below. A price that can't be worked out
        // is refused with the same code.
        if (!amount || amount->value < 0 || discount < 0 || discount > amount->value)
            throw Refused{400, u"orders.amount"_s};
        net += amount->value - discount;
        taxes += taxesOnTop(ask, product, amount->value - discount);
    }
    const BasisPoints rate(integerOf(ask.body, "service_charge_basis_points"));
    // The charge is a share of the net after discounts and before taxes: 1000 basis points of
    // 10000 are 1000.
    const qint64 service = shareOf(Tugriks(net), rate).value_or(Tugriks()).value;
    // The service charge is taxed like the product that a policy names for it. The first policy
    // whose product exists decides, and the break keeps the charge from being taxed twice. Without
    // such a product the charge is still added, but untaxed.
    for (const auto& [id, policy] : ask.book().rows(u"operational_policy"_s)) {
        const Json* charged = ask.book().find(u"product"_s, textOf(policy, "service_charge_product_id"));
        if (!charged || service == 0) continue;
        taxes += taxesOnTop(ask, *charged, service);
        break;
    }
    return net + taxes + service;
}

Json create(Ask& ask) {
    needed(ask, "branch", ask.text("branch_id"));
    if (QString member = ask.text("customer_id"); !member.isEmpty()) needed(ask, ".customer", member);
    qint64 total = totalOf(ask);
    QString id = newId();
    Json order = ask.body;
    // Laid over the caller's body, so a total, state or captured sum sent along has no effect.
    order.update(
        {{"total", total}, {"captured", 0}, {"state", "open"}, {"created_at", isoText(ask.occurredAt)}});
    ask.book().put(u".order"_s, id, order);
    // The visit learns its order here, which listVisits in members.cpp reports. An appointment
    // that isn't found is passed over without refusing the order.
    if (const Json* found = ask.book().find(u"appointment"_s, ask.text("appointment_id"))) {
        Json appointment = *found;
        appointment["order_id"] = id;
        ask.book().put(u"appointment"_s, textOf(appointment, "id"), appointment);
    }
    return {{"order_id", id}, {"total", moneyJson(total)}};
}

/// Rounding of the lines and of the service charge may differ by a tugrik each.
qint64 roundingOf(const Json& order) {
    // An order of 3 lines gets 4 tugriks. With a total of 10000, mostDue is 10004, and complete is
    // content with 9996.
    return qint64(order["lines"].size()) + 1;
}
qint64 mostDue(const Json& order) {
    return order["total"].get<qint64>() + roundingOf(order);
}

Json openOrder(Ask& ask) {
    // Returns a copy: whoever changes it must put it back.
    Json order = needed(ask, ".order", ask.text("order_id"));
    if (order["state"] != "open") throw Refused{409, u"orders.not_open"_s};
    return order;
}

Json capture(Ask& ask) {
    Json order = openOrder(ask);
    const Json& method = needed(ask, "payment_method", ask.text("method_id"));
    qint64 amount = moneyOf(ask.body, "amount");
    // An order may be paid in parts, so the limit applies to the sum of all captures and not to
    // this one alone.
    qint64 captured = order["captured"].get<qint64>() + amount;
    if (!method.value("enabled", false)) throw Refused{409, u"payments.method_disabled"_s};
    if (amount <= 0 || captured > mostDue(order)) throw Refused{409, u"payments.exceeds_due"_s};
    order["captured"] = captured;
    ask.book().put(u".order"_s, textOf(order, "id"), order);
    QString attempt = newId();
    // refund finds the payment by this id and counts up "refunded" from 0.
    ask.book().put(
        u".payment"_s, attempt,
        {{"order_id", order["id"]}, {"method_id", method["id"]}, {"amount", amount}, {"refunded", 0}});
    return {{"attempt_id", attempt}};
}

/// QPay and StorePay go past the till: no "payment.capture" tells of them.
bool takesMoneyPastTheTill(const Ask& ask) {
    return std::ranges::any_of(ask.book().rows(u"payment_method"_s), [](const auto& row) {
        const QString kind = textOf(row.second, "kind");
        return row.second.value("enabled", false) && (kind == u"qpay"_s || kind == u"storepay"_s);
    });
}

Json complete(Ask& ask) {
    Json order = openOrder(ask);
    // "charged" is what charge in members.cpp put on the member's credit.
    qint64 paid = integerOf(order, "captured") + integerOf(order, "charged");
    // What a guest paid with the booking.
    if (const Json* visit = ask.book().find(u"appointment"_s, textOf(order, "appointment_id")))
        paid += integerOf(*visit, "deposit_amount");
    // Where such a method is enabled, the sums known here may be too low for any order, so the
    // check is left out for all of them.
    if (!takesMoneyPastTheTill(ask) && paid < order["total"].get<qint64>() - roundingOf(order))
        throw Refused{409, u"orders.not_paid"_s, u"%1 of %2"_s.arg(paid).arg(order["total"].get<qint64>())};
    order["state"] = "completed";
    ask.book().put(u".order"_s, textOf(order, "id"), order);
    return {{"order_id", order["id"]}};
}

void needReceiptId(const QString& id) {
    static const QRegularExpression form(u"[0-9]{33}"_s);
    if (!matchesWhole(form, id)) throw Refused{400, u"fiscal.receipt_id"_s, id};
}

/// An order has one receipt in force: a second one means that the sale was filed twice.
Json recordFiling(Ask& ask) {
    Json order = needed(ask, ".order", ask.text("order_id"));
    QString outcome = ask.text("outcome");
    if (outcome == u"filed"_s) {
        needReceiptId(ask.text("ddtd"));
        if (!textOf(order, "receipt_id").isEmpty()) throw Refused{409, u"fiscal.already_filed"_s};
        qint64 total = moneyOf(ask.body, "total_amount");
        qint64 parts = 0;
        for (const Json& part : ask.body.value("sub_totals", Json::array()))
            parts += moneyOf(part, "total_amount");
        // The parts must add up to the total exactly, while the total itself may exceed the
        // order's by the rounding. A filing without parts sums to 0 and is refused.
        if (total <= 0 || total > mostDue(order) || parts != total) throw Refused{400, u"fiscal.amount"_s};
        order["receipt_id"] = ask.text("ddtd");
    } else if (outcome != u"not_filed"_s) {
        throw Refused{400, u"fiscal.outcome"_s, outcome};
    }
    // Kept for both outcomes. "not_filed" sets no receipt id, so the order can still be filed
    // later.
    order["filing"] = ask.body;
    ask.book().put(u".order"_s, textOf(order, "id"), order);
    return Json::object();
}

Json recordReversal(Ask& ask) {
    Json order = needed(ask, ".order", ask.text("order_id"));
    if (ask.text("target_ddtd") != textOf(order, "receipt_id")) throw Refused{409, u"fiscal.not_in_force"_s};
    bool amended = ask.text("method") == u"amended"_s;
    if (amended) needReceiptId(ask.text("replacement_ddtd"));
    // An amended receipt puts its replacement in force. Any other method clears the id, which is
    // what recordFiling looks at before it accepts a receipt.
    order["receipt_id"] = amended ? Json(ask.text("replacement_ddtd")) : Json();
    ask.book().put(u".order"_s, textOf(order, "id"), order);
    return Json::object();
}

/// The sold line that a return names, by its id or by its number with the product.
size_t soldLine(const Json& order, const Json& line) {
    qint64 number = integerOf(line, "original_line_no");
    const Json& lines = order["lines"];
    // Line numbers count from 1 and the result from 0: number 2 gives index 1. The product must
    // agree as well, so a wrong number isn't booked on another product's line.
    if (number < 1 || number > qint64(lines.size()) ||
        textOf(lines[number - 1], "product_id") != textOf(line, "product_id"))
        throw Refused{409, u"orders.return_line_not_on_order"_s};
    return size_t(number - 1);
}

Json takeBack(Ask& ask, const char* kind) {
    Json order = needed(ask, kind, ask.parts[0]);
    Json& lines = order["lines"];
    qint64 left = 0;
    for (const Json& line : lines)
        left += quantityOf(line).value - line.value("returned", qint64(0));
    if (!left) throw Refused{409, u"orders.already_fully_returned"_s};
    for (const Json& line : ask.body.value("lines", Json::array())) {
        Json& sold = lines[soldLine(order, line)];
        // Adds to earlier returns. Of 3 sold with 1 already back, 2 more fit, while 2.5 would make
        // 3500 of 3000 thousandths. A line named twice in one request adds up as well, since the
        // sum is written back at each step.
        qint64 returned = sold.value("returned", qint64(0)) + quantityOf(line).value;
        if (returned > quantityOf(sold).value) throw Refused{409, u"orders.return_exceeds_sold"_s};
        sold["returned"] = returned;
    }
    ask.book().put(u".order"_s, ask.parts[0], order);
    // The return gets the id that the caller chose and stays open until completeReturn, so that
    // refunds can be noted on it meanwhile.
    return keepRecord(ask, kind, ask.text("id"),
                      {{"state", "open"},
                       {"returns", ask.parts[0]},
                       {"staff_id", ask.actor()},
                       {"created_at", isoText(ask.occurredAt)},
                       {"reason", ask.text("reason")},
                       {"lines", ask.body["lines"]}});
}

Json completeReturn(Ask& ask, const char* kind) {
    Json order = seenRecord(ask, kind);
    // From here on refund no longer adds to this return, as it looks for open ones.
    order["state"] = "completed";
    return keepRecord(ask, kind, ask.parts[0], order);
}

Json refund(Ask& ask, const char* kind) {
    Json payment = needed(ask, kind, ask.text("payment_attempt_id"));
    // Earlier refunds count too: after 6000 of a payment of 10000, another 5000 makes 11000 and is
    // refused.
    qint64 refunded = payment["refunded"].get<qint64>() + moneyOf(ask.body, "amount");
    if (moneyOf(ask.body, "amount") <= 0 || refunded > payment["amount"].get<qint64>())
        throw Refused{409, u"payments.refund_exceeds_payment"_s};
    payment["refunded"] = refunded;
    // The goods were told of before, and the return ends behind its refunds.
    for (const auto& [id, order] : Book::Rows(ask.book().rows(u".order"_s))) {
        if (textOf(order, "returns") != textOf(payment, "order_id") || order["state"] != "open") continue;
        Json back = order;
        // The first refund finds null here, which push_back turns into an array.
        back["refunds"].push_back(
            {{"method_id", payment["method_id"]}, {"amount", moneyOf(ask.body, "amount")}});
        ask.book().amend(u".order"_s, id, back);
    }
    return keepRecord(ask, kind, textOf(payment, "id"), payment);
}

constexpr Endpoint endpoints[] = {
    {"POST", "/orders/*/returns", "returns.create", takeBack, ".order"},
    {"POST", "/orders/*/complete", "returns.create", completeReturn, ".order"},
    {"POST", "/payments/refunds", "payments.refund", refund, ".payment"},
};

constexpr Operation operations[] = {
    {"order.create", create, "orders.create"},
    {"payment.capture", capture},
    {"order.complete", complete},
    {"fiscal.record_filing", recordFiling},
    {"fiscal.record_reversal", recordReversal},
};

}  // namespace

std::span<const Endpoint> orderEndpoints() {
    return endpoints;
}
std::span<const Operation> orderOperations() {
    return operations;
}

}  // namespace zeq::shop
