/*
 * Turns an appointment into the lines of a visit, keeps them as JSON in the appointment's
 * LocalVisitRow, and builds from them what the payment needs. The row's one text holds either an
 * array, the changed lines, or an object with a single note, so storing one displaces the other,
 * and a reader that meets the wrong shape gives nothing. For payment, visitItems joins the lines
 * with their products and visitOrderOf makes the order of those items. The deposit comes straight
 * from the appointment.
 */
#include "app/bookings/visit.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

namespace {

// Whatever is neither card nor cash counts as a transfer, also a method that is added later.
PaymentKind kindOf(DepositMethod method) {
    if (method == DepositMethod::card) return PaymentKind::card;
    return method == DepositMethod::cash ? PaymentKind::cash : PaymentKind::transfer;
}

/// After its product, so that it also stays when somebody changes what is booked.
void giveIds(VisitLines& lines) {
    // A line that has an id keeps it. For the others the number rises until no line of the visit,
    // earlier or later, has that id: beside "tea-1" a second line of "tea" becomes "tea-2". Once
    // "tea-1" is taken out, its id is free again for the next line of that product.
    for (VisitLine& line : lines) {
        for (int number = 1; line.id.isEmpty(); ++number) {
            const QString id = u"%1-%2"_s.arg(line.productId).arg(number);
            if (std::ranges::find(lines, id, &VisitLine::id) == lines.end()) line.id = id;
        }
    }
}

}  // namespace

// The same service booked twice gives two lines, with ids that end in -1 and -2. All get the
// appointment's one resource.
VisitLines visitLinesFromAppointment(const Appointment& appointment) {
    VisitLines lines;
    for (const AppointmentService& service : appointment.services)
        lines.push_back({service.productId, 1, appointment.resourceId});
    giveIds(lines);
    return lines;
}

void addToVisit(VisitLines& lines, const Product& product, const QString& resourceId,
                std::optional<Thousandths> weight) {
    const bool isService = product.kind == ItemKind::service;
    // Goods join the first line of their product. Weights add up while the quantity stays: 300 and
    // then 250 thousandths leave one line of 550 with quantity 1. A line without a weight counts
    // from zero.
    const auto same = std::ranges::find(lines, product.id, &VisitLine::productId);
    if (isService || same == lines.end())
        lines.push_back({product.id, 1, isService ? resourceId : QString(), weight});
    else if (weight)
        same->weight = same->weight.value_or(Thousandths()) + *weight;
    else
        ++same->quantity;
    giveIds(lines);
}

std::optional<VisitLines> readVisitLines(Database& database, const QString& appointmentId) {
    const auto row = database.find<LocalVisitRow>(appointmentId);
    const auto json = row ? parseJson(row->lines.toUtf8()) : std::nullopt;
    // None and an empty list differ: an empty array means that every line was taken out, while
    // none lets the caller fall back on what was booked.
    if (!json || !json->is_array()) return {};
    VisitLines lines;
    for (const Json& each : *json) {
        if (!each.is_object()) continue;
        const Fields fields(each, {}, Fields::lenient);
        VisitLine line{fields.optionalText("product_id").value_or(QString()),
                       int(fields.optionalInteger("quantity").value_or(1)),
                       fields.optionalText("resource_id").value_or(QString())};
        if (const auto weight = fields.optionalInteger("weight")) line.weight = Thousandths(*weight);
        line.id = fields.optionalText("id").value_or(QString());
        lines.push_back(std::move(line));
    }
    // Ids given here aren't stored by reading. They come out the same at the next reading as long
    // as the stored lines are unchanged.
    giveIds(lines);
    return lines;
}

void storeVisitLines(Database& database, const QString& appointmentId, const VisitLines& lines) {
    Json json = Json::array();
    for (const auto& [productId, quantity, resourceId, weight, id] : lines) {
        json.push_back(
            {{"product_id", productId}, {"quantity", quantity}, {"resource_id", resourceId}, {"id", id}});
        // Left out when there is none, so that reading can tell goods not yet weighed from a
        // weight of zero.
        if (weight) json.back()["weight"] = weight->value;
    }
    database.put(LocalVisitRow{appointmentId, jsonText(json)});
}

static std::optional<QString> readNote(Database& database, const QString& appointmentId, const char* key) {
    const auto row = database.find<LocalVisitRow>(appointmentId);
    const auto json = row ? parseJson(row->lines.toUtf8()) : std::nullopt;
    if (!json || !json->is_object()) return {};
    return Fields(*json, {}, Fields::lenient).optionalText(key);
}

static void storeNote(Database& database, const QString& appointmentId, const char* key,
                      const QString& text) {
    // The note starts from an empty object, so "paid_by" and "after" can't stand side by side:
    // storing one drops the other.
    Json note = Json::object();
    note[key] = text;
    database.put(LocalVisitRow{appointmentId, jsonText(note)});
}

std::optional<QString> readPayingSale(Database& database, const QString& appointmentId) {
    return readNote(database, appointmentId, "paid_by");
}

void storePayingSale(Database& database, const QString& appointmentId, const QString& saleId) {
    storeNote(database, appointmentId, "paid_by", saleId);
}

void storeFormerHour(Database& database, const QString& appointmentId, const QString& formerId) {
    storeNote(database, appointmentId, "after", formerId);
}

QString readFormerHour(Database& database, const QString& appointmentId) {
    return readNote(database, appointmentId, "after").value_or(QString());
}

std::vector<VisitItem> visitItems(const Appointment& appointment, const VisitLines& lines,
                                  const ProductList& products) {
    std::vector<VisitItem> items;
    for (size_t place = 0; place < lines.size(); ++place) {
        const Product* product = products.find(lines[place].productId);
        if (!product) continue;
        // The place counts the skipped lines too, so it stays an index into `lines`: if the second
        // of three products is gone, the items have places 0 and 2.
        items.push_back({lines[place], *product, place});
        const auto booked =
            std::ranges::find(appointment.services, product->id, &AppointmentService::productId);
        // Where it had no price yet nobody was told one.
        if (booked != appointment.services.end() && booked->price > Tugriks())
            items.back().product.price = booked->price;
    }
    return items;
}

SaleOrder visitOrderOf(const QString& appointmentId, const std::vector<VisitItem>& items,
                       const std::vector<BookingResource>& resources) {
    SaleOrder order{.source = {SaleMode::booking, appointmentId}};
    for (const auto& [line, product, place] : items) {
        // Whoever takes no appointments any more isn't shown beside the service either.
        const auto taker = std::ranges::find_if(resources, [&id = line.resourceId](const auto& resource) {
            return resource.active && resource.id == id;
        });
        // Whoever pays weighs what wasn't weighed.
        const bool isWeighed = product.unit != ItemUnit::kilogram || line.weight;
        // Quantities are in thousandths: 2 pieces become 2000, a weight of 350 stays 350. Goods by
        // the kilogram without a weight go in as 1000 for a quantity of 1, marked Weighing::first.
        order.lines.push_back({.product = product,
                               .quantity = line.weight.value_or(Thousandths(line.quantity * 1000)),
                               .staffId = taker == resources.end() ? std::nullopt : taker->staffId,
                               .weighing = isWeighed ? Weighing::done : Weighing::first});
    }
    return order;
}

std::optional<PaymentTender> depositTenderOf(const Appointment& appointment) {
    // Both are needed: an amount without its method gives no tender, since the name and the kind
    // below are made from the method.
    if (appointment.deposit <= Tugriks() || !appointment.depositMethod) return {};
    return PaymentTender{
        .methodName = u"Урьдчилгаа (%1)"_s.arg(labelOf(*appointment.depositMethod).toLower()),
        .deposit = true,
        .kind = kindOf(*appointment.depositMethod),
        .amount = appointment.deposit};
}

}  // namespace zeq
