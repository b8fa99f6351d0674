/*
 * Turns orders and their lines into JSON and back. Writing leaves out many members that are at
 * their default, and reading puts the default back for a missing one, so both directions have to
 * change together. orderFromJson chooses each line's product between the catalogue and the stored
 * text before lineFromJson reads the rest. Two readers are at work: the caller's fields for what
 * must be right, and a lenient one for what may be dropped. An order is given out only after
 * canBePriced has accepted its lines.
 */
#include "app/sale/order_json.h"

#include "app/core/text.h"
#include "app/sale/order_edits.h"

namespace zeq {

template <>
std::span<const Name<Weighing>> namesOf<Weighing>() {
    // These texts stand in stored lines. One that isn't among them is read back as done, so after
    // a renaming a stored line would no longer wait for its weight.
    static constexpr Name<Weighing> names[] = {
        {Weighing::done, u"done"}, {Weighing::first, u"first"}, {Weighing::another, u"another"}};
    return names;
}

namespace {

Json sendsToJson(const std::vector<KitchenSend>& sends) {
    Json list = Json::array();
    for (const KitchenSend& send : sends) {
        list.push_back({{"at", isoText(send.at)},
                        {"quantity", send.quantity.value},
                        {"station", send.station},
                        {"note", send.note}});
    }
    return list;
}

Json optionsToJson(const std::vector<LineOption>& options) {
    Json list = Json::array();
    for (const LineOption& option : options) {
        list.push_back(
            {{"group", option.group}, {"name", option.name}, {"price_delta", option.priceDelta.value}});
    }
    return list;
}

std::vector<LineOption> optionsFromJson(const Fields& line) {
    std::vector<LineOption> options;
    for (const Fields& lenient : line.optionalObjects("options")) {
        // Read anew from the same JSON without the line's lenient mode: an option that is wrong
        // has to stop the reading, while a missing member becomes an empty text or 0.
        const Fields option(lenient.json(), lenient.path());
        options.push_back({option.optionalText("group").value_or(QString()),
                           option.optionalText("name").value_or(QString()),
                           Tugriks(option.optionalInteger("price_delta").value_or(0))});
    }
    return options;
}

std::vector<KitchenSend> sendsFromJson(const Fields& line) {
    std::vector<KitchenSend> sends;
    for (const Fields& send : line.optionalObjects("sends")) {
        const auto at = send.optionalTime("at");
        // Batches are told apart by their time when something is taken off them, so one without a
        // time is left out.
        if (!at) continue;
        sends.push_back({*at, Thousandths(send.optionalInteger("quantity").value_or(0)),
                         send.optionalText("station").value_or(QString()),
                         // Earlier releases kept one note for the whole line.
                         send.optionalText("note").value_or(line.optionalText("note").value_or(QString()))});
    }
    return sends;
}

// No stamps, or a member that isn't an object, gives an empty result, and a product whose codes
// aren't a list is passed over. A code that isn't a text refuses the whole order instead of
// getting lost.
StampCodes stampsFromJson(const Fields& order) {
    StampCodes stamps;
    const Json& members = order.member("stamps");
    if (!members.is_object()) return stamps;
    for (const auto& [productId, codes] : members.items()) {
        if (!codes.is_array()) continue;
        QStringList& texts = stamps[QString::fromStdString(productId)];
        for (const Json& code : codes) {
            if (!code.is_string()) order.refuse("stamps");
            texts.push_back(code.get<QString>());
        }
    }
    return stamps;
}

std::map<QString, Tugriks> moneyFromJson(const Fields& order) {
    std::map<QString, Tugriks> given;
    const Json& members = order.member("given");
    if (!members.is_object()) return given;
    for (const auto& [methodId, amount] : members.items()) {
        // Only whole numbers pass: 5000 is taken, 5000.5 refuses the order.
        if (!amount.is_number_integer()) order.refuse("given");
        given[QString::fromStdString(methodId)] = Tugriks(amount.get<qint64>());
    }
    return given;
}

// orderToJson writes no key for an empty list of these, so a missing key gives an empty list. An
// entry that isn't a text refuses the order under the key it was read from.
QStringList textsFromJson(const Fields& order, const char* key) {
    QStringList texts;
    const Json& members = order.member(key);
    if (!members.is_array()) return texts;
    for (const Json& text : members) {
        if (!text.is_string()) order.refuse(key);
        texts.push_back(text.get<QString>());
    }
    return texts;
}

OrderSource sourceFromJson(const Fields& order) {
    const Fields lenient(order.json(), order.path(), Fields::lenient);
    const auto source = lenient.optionalObject("source");
    if (!source) return {};
    const auto mode = fromWire<SaleMode>(source->optionalText("type").value_or(QString()));
    // The reference counts only together with a known type; otherwise both are dropped and the
    // default source stands.
    return mode ? OrderSource{*mode, source->optionalText("reference").value_or(QString())} : OrderSource();
}

}  // namespace

Json lineToJson(const OrderLine& line) {
    Json json{{"item", productToJson(line.product)}, {"quantity", line.quantity.value}};
    if (!line.note.isEmpty()) json["note"] = line.note;
    if (line.staffId) json["staff_id"] = *line.staffId;
    if (!line.sentQuantity.isZero()) json["sent_quantity"] = line.sentQuantity.value;
    if (!line.options.empty()) json["options"] = optionsToJson(line.options);
    if (line.startedAt) json["started_at"] = isoText(*line.startedAt);
    if (line.endedAt) json["ended_at"] = isoText(*line.endedAt);
    if (!line.sends.empty()) json["sends"] = sendsToJson(line.sends);
    if (line.weighing != Weighing::done) json["weighing"] = wireText(line.weighing);
    if (line.serviceCharge > BasisPoints()) json["service_charge_bp"] = line.serviceCharge.value;
    return json;
}

OrderLine lineFromJson(const Fields& fields, Product product) {
    const Fields lenient(fields.json(), fields.path(), Fields::lenient);
    // Read through the caller's fields: a line can't do without its quantity, while a bad note or
    // time below only goes missing.
    OrderLine line{.product = std::move(product), .quantity = Thousandths(fields.integer("quantity"))};
    line.note = limitTo500Chars(lenient.optionalText("note").value_or(QString()));
    line.staffId = lenient.optionalText("staff_id");
    if (line.staffId == u""_s) line.staffId.reset();
    line.sentQuantity = Thousandths(lenient.optionalInteger("sent_quantity").value_or(0));
    line.options = optionsFromJson(lenient);
    line.startedAt = lenient.optionalTime("started_at");
    line.endedAt = lenient.optionalTime("ended_at");
    line.sends = sendsFromJson(lenient);
    line.serviceCharge = BasisPoints(lenient.optionalInteger("service_charge_bp").value_or(0));
    line.weighing =
        fromWire<Weighing>(lenient.optionalText("weighing").value_or(QString())).value_or(Weighing::done);
    return line;
}

Json orderToJson(const SaleOrder& order) {
    Json json;
    json["lines"] = Json::array();
    for (const OrderLine& line : order.lines) {
        Json& stored = json["lines"].emplace_back(lineToJson(line));
        // The day is added here and not in lineToJson, so a line written by that alone doesn't
        // carry it. The reference from emplace_back is good until the next line is added.
        if (line.orderedOn) stored["ordered_on"] = dayText(*line.orderedOn);
    }
    json["discount_bp"] = order.discount.value;
    json["customer_id"] = order.customerId ? Json(*order.customerId) : Json();
    if (!order.heldBy.isEmpty()) json["held_by"] = order.heldBy;
    if (order.serviceChargeWaived) json["service_charge_waived"] = true;
    json["stamps"] = Json::object();
    for (const auto& [productId, codes] : order.stamps) {
        Json& list = json["stamps"][productId.toStdString()] = Json::array();
        for (const QString& code : codes)
            list.push_back(code);
    }
    for (const auto& [methodId, amount] : order.given)
        json["given"][methodId.toStdString()] = amount.value;
    // push_back makes an array of a member that isn't there yet, so an order without requests gets
    // no key.
    for (const QString& reference : order.requests)
        json["requests"].push_back(reference);
    for (const QString& code : order.unsold)
        json["unsold"].push_back(code);
    for (const QString& code : order.unsoldNext)
        json["unsold_next"].push_back(code);
    json["source"] = {{"type", wireText(order.source.mode)}, {"reference", order.source.reference}};
    if (order.takeAway) json["take_away"] = true;
    return json;
}

SaleOrder orderFromJson(const Fields& fields, const ProductList& products) {
    SaleOrder order;
    order.heldBy = fields.optionalText("held_by").value_or(QString());
    // The source comes before the lines because the price of each line depends on whether the
    // order stands at a table.
    order.source = sourceFromJson(fields);
    for (const Fields& line : fields.objects("lines")) {
        const Fields item = line.object("item");
        // A product stored at 5000 that now costs 5500 comes back at 5500, or at 5000 for a table;
        // everything else about it is the catalogue's in both cases. Without a catalogue entry the
        // stored product is used as it is.
        const Product* known = products.find(item.optionalText("id").value_or(QString()));
        Product product = known ? *known : productFromJson(item);
        // Guests pay what stood on the menu when they ordered.
        if (known && order.source.mode == SaleMode::table) product.price = productFromJson(item).price;
        order.lines.push_back(lineFromJson(line, std::move(product)));
        order.lines.back().orderedOn =
            Fields(line.json(), line.path(), Fields::lenient).optionalDay("ordered_on");
    }
    order.discount = BasisPoints(fields.optionalInteger("discount_bp").value_or(0));
    order.customerId = fields.optionalText("customer_id");
    order.stamps = stampsFromJson(fields);
    order.given = moneyFromJson(fields);
    const Fields lenient(fields.json(), fields.path(), Fields::lenient);
    order.serviceChargeWaived = lenient.optionalFlag("service_charge_waived").value_or(false);
    order.requests = textsFromJson(fields, "requests");
    order.unsold = textsFromJson(fields, "unsold");
    order.unsoldNext = textsFromJson(fields, "unsold_next");
    order.takeAway = lenient.optionalFlag("take_away").value_or(false);
    // priceOrder throws for lines that canBePriced turns down, so such an order is refused here
    // already. The check needs the lines with the prices chosen above.
    if (!canBePriced(order.lines)) fields.refuse("lines");
    return order;
}

}  // namespace zeq
