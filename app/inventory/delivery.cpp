/*
 * Holds the rules for a delivery's paper numbers and its date, and keeps a half-entered delivery
 * in the database. There is one row for the till's registration, a JSON document that
 * keepBegunDelivery overwrites and readBegunDelivery turns back into a delivery.
 */
#include "app/inventory/delivery.h"

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/stock.h"

namespace zeq {

// Counted over the joined text, separators included.
constexpr int longestPapers = 64;

bool Delivery::addPaper(const QString& number) {
    const QString paper = number.trimmed();
    // An empty number or one already listed counts as a success, because nothing needs room.
    if (paper.isEmpty() || papers.contains(paper)) return true;
    if ((papers + QStringList{paper}).join(u", "_s).size() > longestPapers) return false;
    papers << paper;
    return true;
}

bool Delivery::hasRoomForPaper() const {
    // Tries the shortest possible number. Two numbers of 30 characters join to 62; a separator and
    // one more character make 65, so there is no room.
    return (papers + QStringList{u"x"_s}).join(u", "_s).size() <= longestPapers;
}

// Carries the time passed since the business day began over to the chosen day, so deliveries
// entered one after another for the same past day keep their order.
Instant Delivery::receivedAt() const {
    const Instant moment = now();
    if (!day) return moment;
    return startOfDay(*day) + (moment - startOfDay(businessDay(moment)));
}

Delivery readBegunDelivery(Database& database) {
    const auto row = database.find<LocalDeliveryRow>(readRegistrationId(database));
    if (!row) return {};
    const Json document = parseJson(row->document.toUtf8()).value_or(Json::object());
    const Fields fields(document, {});
    Delivery delivery{.supplierId = fields.text("supplier_id"), .storageId = fields.text("storage_id")};
    // An empty or unreadable date leaves the day unset, which means today.
    if (const QDate day = QDate::fromString(fields.text("day"), Qt::ISODate); day.isValid())
        delivery.day = day;
    for (const Json& paper : document.at("papers"))
        delivery.papers << paper.get<QString>();
    for (const Fields& line : fields.objects("lines"))
        delivery.lines.push_back({{.id = line.text("product_id")}, line.text("quantity"), line.text("cost")});
    return delivery;
}

void keepBegunDelivery(Database& database, const Delivery& delivery) {
    const QString registration = readRegistrationId(database);
    // Removing the last line also forgets the supplier, storage, day and papers.
    if (delivery.lines.empty()) {
        database.remove<LocalDeliveryRow>(registration);
        return;
    }
    Json document{{"supplier_id", delivery.supplierId},
                  {"storage_id", delivery.storageId},
                  {"day", delivery.day ? delivery.day->toString(Qt::ISODate) : QString()},
                  {"papers", Json::array()},
                  {"lines", Json::array()}};
    for (const QString& paper : delivery.papers)
        document["papers"].push_back(paper);
    // Quantity and cost are stored as typed, so even a text that doesn't read yet comes back
    // unchanged.
    for (const EntryLine& line : delivery.lines)
        document["lines"].push_back(
            {{"product_id", line.product.id}, {"quantity", line.quantity}, {"cost", line.cost}});
    database.put(LocalDeliveryRow{registration, jsonText(document)});
}

}  // namespace zeq
