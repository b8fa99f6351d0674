/*
 * Keeps consignments as rows whose product lines are one JSON text. Each change reads the row with
 * find, alters that copy and writes it whole with put, so a refusal on the way leaves the stored
 * record as it was. The changes ask for the purchasing permission before they look at the data. A
 * consignment is started, takes figures while it is active, and can be settled before or after it
 * is closed.
 */
#include "app/inventory/consignments.h"

#include <algorithm>

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/preview.h"
#include "app/inventory/document_numbers.h"
#include "app/inventory/entry_lines.h"
#include "app/inventory/storage.h"
#include "app/inventory/supplier.h"
#include "app/server/staff_access.h"

namespace zeq {

using Status = ConsignmentStatus;

namespace {

// Also the answer when no consignment has the id, so a caller can't tell the two cases apart.
const Refusal notActive{u"Консигнаци хаагдсан байна."_s, {}};

// Quantities go in as whole thousandths, so 2.5 units are stored as 2500. consignmentFrom reads
// the same keys, and a key renamed here has to be renamed there too.
Json linesToJson(const std::vector<ConsignmentLine>& lines) {
    Json list = Json::array();
    for (const ConsignmentLine& line : lines)
        list.push_back({{"product_id", line.productId},
                        {"arrived", line.arrived.value},
                        {"sold", line.sold.value},
                        {"returned", line.returned.value},
                        {"settled", line.settled.value},
                        {"unit_cost", line.unitCost.value}});
    return {{"lines", std::move(list)}};
}

// A status text that isn't among the known names reads as active, so such a record still takes
// figures and can be closed.
Consignment consignmentFrom(const ConsignmentRow& row) {
    Consignment consignment{.id = row.id,
                            .reference = row.reference,
                            .supplierId = row.supplierId,
                            .storageId = row.storageId,
                            .note = row.note,
                            .status = fromWire<Status>(row.status).value_or(Status::active),
                            .startedAt = row.startedAt,
                            .closedAt = row.closedAt,
                            .settledAt = row.settledAt};
    const Json document = parseJson(row.lines.toUtf8()).value_or(Json());
    for (const Fields& line : Fields(document, {}).objects("lines"))
        consignment.lines.push_back({line.text("product_id"), Thousandths(line.integer("arrived")),
                                     Thousandths(line.integer("sold")), Thousandths(line.integer("returned")),
                                     Thousandths(line.integer("settled")),
                                     Tugriks(line.integer("unit_cost"))});
    return consignment;
}

std::vector<Consignment> readConsignments(Database& database) {
    std::vector<Consignment> consignments;
    // Without the preview tables the query would have nothing to read from, so the list is simply
    // empty.
    if (!hasPreviewTables(database)) return consignments;
    // The reference decides between consignments that started at the same instant, which keeps the
    // order stable.
    for (const auto& row : database.all<ConsignmentRow>("ORDER BY started_at DESC, reference DESC"))
        consignments.push_back(consignmentFrom(row));
    return consignments;
}

}  // namespace

Consignments::Consignments(Database& database, const Host& host)
    : database_(database), host_(host), all_(database, readConsignments) {}

std::optional<Consignment> Consignments::find(const QString& id) const {
    const auto row = database_.find<ConsignmentRow>(id);
    return row ? std::optional(consignmentFrom(*row)) : std::nullopt;
}

void Consignments::put(const Consignment& consignment) {
    database_.put(ConsignmentRow{consignment.id, consignment.reference, consignment.supplierId,
                                 consignment.storageId, consignment.note, wireText(consignment.status),
                                 jsonText(linesToJson(consignment.lines)), consignment.startedAt,
                                 consignment.closedAt, consignment.settledAt});
}

// supplyRefusal checks the permission, supplier, storage and lines, so nothing is counted or
// written for a draft that can't be saved. Sold, returned and settled begin at zero, and a line
// without a cost gets a cost of zero.
std::optional<Refusal> Consignments::start(const ConsignmentDraft& draft) {
    if (auto refusal = supplyRefusal(host_, u"consignment"_s, draft.supplierId, draft.storageId, draft.lines,
                                     u"Хүлээн авсан бараа нэмээгүй байна."_s))
        return refusal;
    Consignment consignment{.supplierId = draft.supplierId,
                            .storageId = draft.storageId,
                            .note = draft.note.trimmed(),
                            .startedAt = now()};
    for (const StockQuantityLine& line : draft.lines)
        consignment.lines.push_back({.productId = line.productId,
                                     .arrived = line.quantity,
                                     .unitCost = line.unitCost.value_or(Tugriks())});
    // The number and the record are written together, so a failed write doesn't use up a number.
    // The id is the reference in small letters, "cn-0001" for "CN-0001": it is unique only because
    // the counter gives no number twice.
    database_.transaction([&] {
        consignment.reference = countedDocumentNumber(database_, u"CN"_s);
        consignment.id = consignment.reference.toLower();
        put(consignment);
    });
    return {};
}

// The figures are added to what the lines already have; they don't replace it. Lines without
// figures stay as they are, and figures for a product that has no line here are passed over.
std::optional<Refusal> Consignments::addFigures(const QString& id,
                                                const std::vector<ConsignmentFigures>& added) {
    if (const auto refusal = permissionRefusal(host_, Permission::purchasingWrite))
        return Refusal{*refusal, {}};
    auto consignment = find(id);
    if (!consignment || !consignment->isActive()) return notActive;
    for (ConsignmentLine& line : consignment->lines) {
        const auto figures = std::ranges::find(added, line.productId, &ConsignmentFigures::productId);
        if (figures == added.end()) continue;
        // Looking at the smallest of the three is enough to find a negative one. Zero is allowed,
        // since often just one of the figures has changed.
        if (std::min({figures->arrived, figures->sold, figures->returned}) < Thousandths())
            return Refusal{wrongQuantityText(), {}};
        line.arrived = line.arrived + figures->arrived;
        line.sold = line.sold + figures->sold;
        line.returned = line.returned + figures->returned;
        // Checked after all three are added, so goods that arrive and are sold in the same call
        // fit: 5000 arrived and 5000 sold, plus 2000 and 1000, leaves 1000. Returning here drops
        // the lines already changed, as only the copy was touched.
        if (line.left() < Thousandths())
            return Refusal{u"Зарагдсан болон буцаасан нь ирсэн тооноос хэтэрч болохгүй."_s, {}};
    }
    put(*consignment);
    return {};
}

std::optional<Refusal> Consignments::close(const QString& id) {
    if (const auto refusal = permissionRefusal(host_, Permission::purchasingWrite))
        return Refusal{*refusal, {}};
    auto consignment = find(id);
    if (!consignment || !consignment->isActive()) return notActive;
    // The lines keep their sold and settled quantities, which is why settle still finds what is
    // owed after closing.
    consignment->status = Status::closed;
    consignment->closedAt = now();
    put(*consignment);
    return {};
}

// Asks only that the consignment exists, not that it is active, because a closed one may still be
// owed for.
std::variant<Tugriks, Refusal> Consignments::settle(const QString& id) {
    if (const auto refusal = permissionRefusal(host_, Permission::purchasingWrite))
        return Refusal{*refusal, {}};
    auto consignment = find(id);
    if (!consignment) return notActive;
    // Has to be read before the lines are marked: once settled equals sold, the amount owed is
    // zero.
    const Tugriks owed = consignment->owed();
    if (owed.isZero()) return Refusal{u"Төлөх зүйл алга."_s, {}};
    // Settles each line in full. With 4000 sold and 3000 settled, one unit was owed and settled
    // becomes 4000; units sold later are owed anew.
    for (ConsignmentLine& line : consignment->lines)
        line.settled = line.sold;
    consignment->settledAt = now();
    put(*consignment);
    return owed;
}

}  // namespace zeq
