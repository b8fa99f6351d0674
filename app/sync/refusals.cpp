#include "app/sync/refusals.h"

#include <QStringList>
#include <ranges>

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/sales.h"
#include "app/server/staff_records.h"
#include "app/sync/push_plan.h"
#include "app/sync/settlement.h"

namespace zeq {

namespace {

// Another till was faster with a table or a number: the floor and the board tell of it, the order stays here,
// and there is nothing that anybody could put right. But who paid here for what another till had served would
// be asked there again. What was held back behind a refusal is part of it.
const QByteArray refused =
    "registration = ?1 AND state IN ('rejected', 'blocked') AND operation_type NOT LIKE 'table.%' "
    "AND (operation_type NOT LIKE 'order_number.%' OR (operation_type = 'order_number.open' AND "
    "reason_code IS NOT 'order_numbers.taken' AND CASE WHEN json_valid(payload) THEN payload ->> '$.prefix' "
    "END = '" +
    tableNumberLetter.toUtf8() +
    "')) AND (state = 'rejected' OR group_id IS NULL OR group_id NOT IN (SELECT group_id FROM outbox_records "
    "WHERE registration = ?1 AND state IN ('rejected', 'blocked') AND state = 'rejected' AND group_id IS NOT "
    "NULL))";
/// Only at these `isOpen` has to look.
const QByteArray isOfGuest = "operation_type IN ('appointment.book', 'appointment.state')";
constexpr const char* failsNow = "WHERE registration = ? AND state = 'pending' AND reason_code = ?";

/// Where the name of a record stands by its id.
constexpr const char* namesById[]{
    "SELECT name FROM mirror_products WHERE id = ?",
    "SELECT name FROM mirror_product_categories WHERE id = ?",
    "SELECT name FROM mirror_tags WHERE id = ?",
    "SELECT name FROM mirror_discount_rules WHERE id = ?",
    "SELECT name FROM mirror_member_tiers WHERE id = ?",
    "SELECT name FROM mirror_dining_tables WHERE id = ?",
    "SELECT guest_name FROM mirror_table_reservations WHERE id = ?",
    "SELECT customer_name FROM mirror_appointments WHERE id = ?",
    "SELECT payload ->> '$.customer_name' FROM outbox_records WHERE operation_id = ?",
    "SELECT display_name FROM mirror_staff WHERE id = ?",
    "SELECT display_name FROM mirror_roles WHERE id = ?",
    "SELECT name FROM mirror_suppliers WHERE id = ?",
    "SELECT name FROM mirror_storages WHERE id = ?",
    "SELECT name FROM mirror_branches WHERE id = ?",
    "SELECT reference FROM mirror_transfers WHERE id = ?",
    "SELECT reference FROM mirror_goods_receipts WHERE id = ?",
    "SELECT record ->> '$.name' FROM local_members WHERE id = ? AND json_valid(record)",
    // A reservation that the server never took.
    "SELECT payload ->> '$.guest_name' FROM outbox_records WHERE operation_id = ? AND json_valid(payload)",
};

QString nameOf(Database& database, const QString& id) {
    for (const char* query : namesById) {
        if (const auto name = database.value<QString>(query, id)) return *name;
    }
    return {};
}

/// The first of these members that is a text.
QString textIn(const Json& object, std::initializer_list<const char*> keys) {
    const Fields fields(object, {}, Fields::lenient);
    for (const char* key : keys) {
        const QString text = fields.optionalText(key).value_or(QString());
        if (!text.isEmpty()) return text;
    }
    return {};
}

/// Otherwise there is nobody whom to tell that their booking was refused: they have come, or were given up,
/// here or at another desk.
bool isGuestExpected(Database& database, const QString& bookingId) {
    const auto elsewhere = database.find<MirrorAppointmentRow>(readHourElsewhere(database, bookingId));
    if (elsewhere && elsewhere->state != u"booked") return false;
    const auto steps = database.all<OutboxRecordRow>(
        "WHERE operation_type = 'appointment.state' AND CASE WHEN json_valid(payload) THEN payload ->> "
        "'$.id' END = ?",
        bookingId);
    return std::ranges::all_of(steps, [&](const OutboxRecordRow& step) {
        const bool isHeldBack = step.state == u"blocked" || step.state == u"aside";
        // This hour was given up for the next one, which was refused, too.
        return isHeldBack && step.groupId != bookingId &&
               isGuestExpected(database, step.groupId.value_or(QString()));
    });
}

/// Whether a refusal still matters to anybody.
bool isOpen(Database& database, const OutboxRecordRow& record) {
    if (record.operationType == u"appointment.book") return isGuestExpected(database, record.operationId);
    if (record.operationType != u"appointment.state") return true;
    // Whoever has come has come, whatever another till noted; who was given up here, and came or was given up
    // elsewhere, or never had the hour, needs nobody. Where a deposit went twice, the calendar asks.
    const Json step = storedJson(record.payload);
    const QString state = textIn(step, {"state"});
    if (state == u"arrived" || state == u"in_service" || state == u"done") return false;
    return !database.value<qint64>(
        "SELECT 1 FROM mirror_appointments WHERE id = ?1 AND state <> 'booked' UNION ALL SELECT 1 FROM "
        "outbox_records WHERE operation_id = ?1 AND state IN ('rejected', 'blocked', 'aside')",
        textIn(step, {"id"}));
}

QString nameIn(Database& database, const Json& payload) {
    const Json& body = payload.contains("body") ? payload["body"] : payload;
    const QString name = textIn(body, {"name", "display_name", "guest_name", "customer_name"});
    if (!name.isEmpty()) return name;
    QStringList ids = textIn(payload, {"path"}).split(u'/', Qt::SkipEmptyParts);
    ids << textIn(body, {"table_id", "product_id", "reservation_id", "customer_id", "supplier_id", "id"});
    const bool isTold = textIn(body, {"prefix"}) == tableNumberLetter;
    // What tills tell each other of a table begins with the table's id.
    if (isTold) ids << textIn(body, {"summary"}).section(u' ', 0, 0);
    for (const QString& id : ids) {
        if (!isUuid(id)) continue;
        if (const QString known = nameOf(database, id); !known.isEmpty()) return known;
    }
    // An order number has no name but what was ordered.
    return isTold ? QString() : textIn(body, {"reference", "summary"});
}

/// "Кола 0.5 л +10, Сүү -2, Талх +1, бас 4": what somebody has to look for on the shelf.
QString goodsIn(Database& database, const Json& payload) {
    const bool areMoved = payload.contains("movements");
    const Json holder = areMoved ? payload : payload.value("body", Json::object());
    const auto lines = Fields(holder, {}, Fields::lenient).optionalObjects(areMoved ? "movements" : "lines");
    constexpr size_t named = 3;
    QStringList goods;
    for (const Fields& line : lines | std::views::take(named)) {
        const QString name = nameOf(database, line.optionalText("product_id").value_or(QString()));
        QString quantity = line.optionalText(areMoved ? "delta" : "quantity").value_or(QString());
        if (areMoved && !quantity.startsWith(u'-')) quantity.prepend(u'+');
        goods << (name.isEmpty() ? u"—"_s : name) + u' ' + quantity;
    }
    if (lines.size() > named) goods << u"бас %1"_s.arg(lines.size() - named);
    return goods.join(u", ");
}

std::optional<LocalSaleReturnRow> returnOf(Database& database, const OutboxRecordRow& record) {
    const QString group = record.groupId.value_or(QString()), kind = u"return:"_s;
    return group.startsWith(kind) ? database.find<LocalSaleReturnRow>(group.mid(kind.size())) : std::nullopt;
}

QString subjectOf(Database& database, const OutboxRecordRow& record) {
    const Json payload = storedJson(record.payload);
    if (!payload.is_object()) return {};
    if (const auto taken = returnOf(database, record))
        return taken->number + u" · "_s + formatMoney(taken->amount);
    QStringList parts;
    const auto sale = record.groupId && isPartOfSale(record.operationType)
                          ? database.find<LocalSaleRow>(*record.groupId)
                          : std::nullopt;
    if (sale) parts << u"№"_s + sale->number;
    if (!sale || record.operationType == u"loan.charge") parts << nameIn(database, payload);
    if (!sale) parts << goodsIn(database, payload);
    const Json amount = payload.value("amount", Json());
    if (amount.is_object()) {
        parts << formatMoney(Tugriks(amount.value("amount", qint64(0))));
    } else if (sale && record.operationType == u"order.create") {
        parts << formatMoney(sale->dueAmount);
    }
    return withDots(parts);
}

qint64 salesWaitingFor(Database& database, const OutboxRecordRow& record) {
    const auto id =
        record.operationType == u"api.call" ? createdRecord(storedJson(record.payload)) : std::nullopt;
    if (!id) return 0;
    return *database.value<qint64>(
        "SELECT COUNT(*) FROM outbox_records WHERE registration = ? AND state = 'pending' "
        "AND operation_type = 'order.create' AND instr(payload, ?) > 0",
        record.registration, *id);
}

/// A server that fails at prices fails at sixty of them.
bool failAlike(const OutboxRecordRow& one, const OutboxRecordRow& other) {
    if (one.state != u"pending" || other.state != u"pending") return false;
    const Json payload = storedJson(one.payload);
    return isChangeByItself(one.operationType, payload) &&
           kindOfOperation(one.operationType, payload) ==
               kindOfOperation(other.operationType, storedJson(other.payload));
}

/// A day under a name that the server doesn't know is one matter, not three hundred.
bool areAlike(const OutboxRecordRow& one, const OutboxRecordRow& other) {
    if (failAlike(one, other)) return true;
    return one.groupId && other.groupId && isPartOfSale(one.operationType) &&
           one.operationType == other.operationType && one.state == other.state &&
           one.reasonCode == other.reasonCode;
}

/// "Латте, Кола, Сүү, бас 57".
QString namesOfAll(Database& database, const RefusedOperation& refusal) {
    constexpr qsizetype named = 3;
    QStringList names{subjectOf(database, refusal.record)};
    for (const QString& id : refusal.alike.first(std::min(named - 1, refusal.alike.size())))
        names << subjectOf(database, *database.first<OutboxRecordRow>("WHERE operation_id = ?", id));
    names.removeAll(QString());
    if (refusal.alike.size() >= named) names << u"бас %1"_s.arg(refusal.alike.size() + 1 - named);
    return names.join(u", ");
}

QString subjectOfAll(Database& database, const RefusedOperation& refusal) {
    if (refusal.record.operationType == u"api.call") return namesOfAll(database, refusal);
    // One sale may have been paid in several ways.
    Rows sales = database.query(
        "SELECT COUNT(DISTINCT group_id), SUM(COALESCE(payload ->> '$.amount.amount', (SELECT due_amount "
        "FROM local_sales WHERE id = group_id))) FROM outbox_records WHERE operation_id IN (SELECT value "
        "FROM json_each(?)) AND json_valid(payload)",
        jsonText(Json(QStringList(refusal.alike) << refusal.record.operationId)));
    sales.next();
    return u"%1 баримт · %2"_s.arg(sales.get<qint64>(0))
        .arg(formatMoney(sales.get<std::optional<Tugriks>>(1).value_or(Tugriks())));
}

/// With the operation, what was refused or blocked behind it in its group. Nothing once it was taken, or is
/// on its way again.
std::vector<OutboxRecordRow> withFollowers(Database& database, const QString& operationId) {
    auto record = database.first<OutboxRecordRow>("WHERE operation_id = ?", operationId);
    if (!record || (record->state != u"rejected" && record->state != u"blocked")) return {};
    // A guest's steps hold up nothing: what is blocked behind one waits for their hour.
    if (!record->groupId || record->operationType == u"appointment.state") return {*record};
    return database.all<OutboxRecordRow>(
        // With the plus sign SQLite goes by the group, not through all refusals.
        "WHERE registration = ? AND state IN ('rejected', 'blocked') AND +seq >= ? AND group_id = ? "
        "ORDER BY seq",
        record->registration, record->seq, *record->groupId);
}

/// Money that was refused because the server didn't know of this debt: other tills would ask for it again.
void addRepayments(Database& database, const OutboxRecordRow& charge, std::vector<OutboxRecordRow>& records) {
    for (auto& repayment : database.all<OutboxRecordRow>(
             "WHERE registration = ? AND state = 'rejected' AND seq > ? AND operation_type = "
             "'loan.repayment' "
             "AND payload ->> '$.customer_id' = ? ORDER BY seq",
             charge.registration, charge.seq,
             Fields(storedJson(charge.payload), {}, Fields::lenient).optionalText("customer_id")))
        records.push_back(std::move(repayment));
}

/// Without another id the server's word on it stays.
void makePending(OutboxRecordRow& record) {
    record.state = u"pending"_s;
    record.attempts = 0;
    record.resolvedAt.reset();
    record.reasonCode.reset();
    record.reasonMessage.reset();
    record.rejectId.reset();
}

/// An owner answers also for a debt that went over the limit while no till knew of the other's sale.
void answerFor(Database& database, OutboxRecordRow& record, const QString& staffId) {
    auto payload = parseJson(record.payload.toUtf8());
    if (staffId.isEmpty() || !payload || !payload->is_object()) return;
    const auto person = staffRowById(database, staffId);
    if (payload->contains("staff_id")) (*payload)["staff_id"] = staffId;
    // Corrections of stock name their person one by one.
    if (payload->contains("movements")) {
        for (Json& movement : (*payload)["movements"])
            if (movement.contains("staff_id")) movement["staff_id"] = staffId;
    }
    if (record.operationType == u"loan.charge" && person && isOwnerRow(*person, rolesById(database)))
        (*payload)["approval"] = {{"reason", u"Хязгаар хэтэрсэн кредитийг зөвшөөрсөн"_s},
                                  {"actor_label", person->displayName}};
    record.payload = jsonText(*payload);
}

}  // namespace

std::vector<RefusedOperation> readRefusals(Database& database) {
    const QString registration = readRegistrationId(database);
    auto records = database.all<OutboxRecordRow>("WHERE " + refused, registration);
    std::erase_if(records, [&](const OutboxRecordRow& record) { return !isOpen(database, record); });
    for (auto& failing : database.all<OutboxRecordRow>(failsNow, registration, serverFailsAt))
        records.push_back(std::move(failing));
    std::ranges::sort(records, {}, &OutboxRecordRow::seq);
    std::vector<RefusedOperation> refusals;
    for (OutboxRecordRow& record : records) {
        const auto known = std::ranges::find_if(
            refusals, [&](const RefusedOperation& refusal) { return areAlike(refusal.record, record); });
        if (known != refusals.end())
            known->alike << record.operationId;
        else
            refusals.push_back({std::move(record)});
    }
    for (RefusedOperation& refusal : refusals) {
        refusal.subject =
            refusal.alike.isEmpty() ? subjectOf(database, refusal.record) : subjectOfAll(database, refusal);
        if (refusal.record.state == u"rejected")
            refusal.waitingSales = salesWaitingFor(database, refusal.record);
    }
    return refusals;
}

qint64 countRefusals(Database& database) {
    const QString registration = readRegistrationId(database);
    const QByteArray count = "SELECT COUNT(*) FROM outbox_records ";
    const auto ofGuests =
        database.all<OutboxRecordRow>("WHERE " + isOfGuest + " AND " + refused, registration);
    return std::ranges::count_if(ofGuests, [&](const auto& record) { return isOpen(database, record); }) +
           *database.value<qint64>(count + "WHERE NOT " + isOfGuest + " AND " + refused, registration) +
           *database.value<qint64>(count + failsNow, registration, serverFailsAt);
}

std::vector<OutboxRecordRow> readUntoldBookings(Database& database) {
    auto bookings = database.all<OutboxRecordRow>(
        "WHERE registration = ? AND state = 'rejected' AND operation_type = 'appointment.book' ORDER BY seq",
        readRegistrationId(database));
    std::erase_if(bookings, [&](const auto& each) { return !isGuestExpected(database, each.operationId); });
    return bookings;
}

QString readHourElsewhere(Database& database, const QString& refusedBooking) {
    // The ids of one guest's hours end alike, and sort in the order in which they were given.
    return database
        .value<QString>(
            "SELECT hour.id FROM mirror_appointments AS hour JOIN local_visits AS visit ON "
            "visit.appointment_id = ?1 WHERE substr(hour.id, 25) = substr(?1, 25) AND hour.id > CASE WHEN "
            "json_valid(visit.lines) THEN visit.lines ->> '$.after' END AND NOT EXISTS (SELECT 1 FROM "
            "outbox_records WHERE operation_id = hour.id) ORDER BY hour.id DESC LIMIT 1",
            refusedBooking)
        .value_or(QString());
}

bool staysDone(const OutboxRecordRow& record) {
    constexpr const char16_t* facts[]{u"/inventory/goods-receipts", u"/orders/", u"/payments/refunds"};
    if (record.operationType != u"api.call") return false;
    const QString path = textIn(storedJson(record.payload), {"path"});
    return std::ranges::any_of(facts,
                               [&](const char16_t* fact) { return path.startsWith(QStringView(fact)); });
}

bool canSendAgain(const OutboxRecordRow& record) {
    if (record.state != u"rejected") return false;
    if (isPartOfSale(record.operationType) || record.operationType == u"loan.repayment" ||
        record.operationType == u"drawer.close" || record.operationType == u"order_number.open")
        return true;
    if (record.operationType != u"api.call") return false;
    return staysDone(record) || createdRecord(storedJson(record.payload));
}

void sendAgain(Database& database, const QString& operationId, const QString& staffId) {
    database.transaction([&] {
        auto records = withFollowers(database, operationId);
        for (const OutboxRecordRow& charge : std::vector(records)) {
            if (charge.operationType == u"loan.charge") addRepayments(database, charge, records);
        }
        for (OutboxRecordRow& record : records) {
            answerFor(database, record, staffId);
            makePending(record);
            database.put(record);
            database.put(RefusalDecisionRow{.operationId = record.operationId, .sentAs = newUuidV7()});
        }
    });
}

void putAside(Database& database, const QString& operationId) {
    database.transaction([&] {
        const auto failing = database.first<OutboxRecordRow>(
            "WHERE operation_id = ? AND state = 'pending' AND reason_code = ?", operationId, serverFailsAt);
        if (failing) settle(database, *failing, u"rejected"_s, serverFailsAt);
        for (OutboxRecordRow& record : withFollowers(database, operationId)) {
            // Another refusal is another matter.
            if (record.operationId != operationId && record.state != u"blocked") continue;
            // Without this payment the sale ends all the same, as far as the server lets it.
            if (record.operationType == u"order.complete" && record.groupId != operationId &&
                record.operationId != operationId) {
                makePending(record);
                database.put(record);
                continue;
            }
            auto decision = database.find<RefusalDecisionRow>(record.operationId)
                                .value_or(RefusalDecisionRow{.operationId = record.operationId});
            decision.putAsideAt = now();
            database.put(decision);
            record.state = u"aside"_s;
            database.put(record);
        }
    });
}

void lowerRefusedPayments(Database& database, const QString& saleId, const QString& methodId,
                          Tugriks amount) {
    for (OutboxRecordRow& record : database.all<OutboxRecordRow>(
             "WHERE registration = ? AND state = 'rejected' AND group_id = ? AND operation_type = "
             "'payment.capture' ORDER BY seq",
             readRegistrationId(database), saleId)) {
        Json payment = storedJson(record.payload);
        const Fields fields(payment, {}, Fields::lenient);
        const auto money = fields.optionalObject("amount");
        if (!money || fields.optionalText("method_id") != methodId) continue;
        const Tugriks taken(money->optionalInteger("amount").value_or(0)), back = std::min(taken, amount);
        amount -= back;
        if (back == taken) {
            putAside(database, record.operationId);
        } else {
            payment["amount"]["amount"] = (taken - back).value;
            record.payload = jsonText(payment);
            database.put(record);
        }
    }
}

void takeUpAgain(Database& database, const QString& operationId) {
    database.transaction([&] {
        auto record = database.first<OutboxRecordRow>("WHERE operation_id = ?", operationId);
        if (!record || record->state != u"aside") return;
        record->state = u"rejected"_s;
        database.put(*record);
        // What went with it.
        database.run(
            "UPDATE outbox_records SET state = 'blocked' WHERE registration = ? AND state = 'aside' AND seq "
            "> ? AND group_id = ?",
            record->registration, record->seq, operationId);
        if (auto decision = database.find<RefusalDecisionRow>(operationId)) {
            decision->putAsideAt.reset();
            database.put(*decision);
        }
    });
}

}  // namespace zeq
