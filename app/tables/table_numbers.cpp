/*
 * Keeps the numbers that tell other tills about tables, as order numbers with a letter of their
 * own. Opening, ending or cancelling one puts an operation in the outbox, all under the number's
 * id as their group. Reading starts from the mirror's rows and replays over them what the server
 * refused and what is still queued, so this till sees its own numbers at once. A number that was
 * refused because it was taken is told again under the next one, with the same id.
 */
#include "app/tables/table_numbers.h"

#include <algorithm>
#include <set>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/sync.h"

namespace zeq {

namespace {

const QString openType = u"order_number.open"_s, stateType = u"order_number.state"_s,
              cancelled = u"cancelled"_s, handed = u"handed"_s;
constexpr quint32 highestNumber = 9999;

/// What it refused is true here all the same.
void replay(std::vector<TableNumber>& numbers, const ReplayedOperation& operation, bool isRefused,
            const QString& deviceId) {
    // Read leniently: a missing field becomes an empty text, which matches no type of change
    // below.
    const Fields payload(operation.payload, {}, Fields::lenient);
    const auto text = [&](const char* key) { return payload.optionalText(key).value_or(QString()); };
    const auto known = std::ranges::find(numbers, text("id"), &TableNumber::id);
    if (operation.type == openType) {
        // Numbers with another letter aren't added, so their later state changes find no entry and
        // do nothing.
        if (text("prefix") != tableNumberLetter) return;
        if (known != numbers.end())
            known->isUntold = known->isUntold && isRefused;
        else
            numbers.push_back({.id = text("id"),
                               .summary = text("summary"),
                               .deviceId = deviceId,
                               .createdAt = operation.occurredAt,
                               .isAway = text("dine") == u"away",
                               .isUntold = isRefused});
    } else if (known != numbers.end() && text("state") == cancelled) {
        numbers.erase(known);
    } else if (known != numbers.end() && text("state") == handed) {
        known->handedAt = operation.occurredAt;
    }
}

void move(Database& database, const QString& id, const QString& state, Instant at) {
    // The id is the group too, by which repeatRefusedNumbers finds what followed an opening.
    enqueueOutboxOperation(database, {stateType, at, {{"id", id}, {"state", state}}, id});
}

}  // namespace

QString openTableNumber(Database& database, const QString& branchId, Instant at, const QString& summary,
                        bool isAway) {
    // The number is chosen here, without asking the server, and the id is valid at once. If
    // another till has taken the number meanwhile, the opening is refused and repeatRefusedNumbers
    // takes over.
    const QString id = newUuidV7();
    const QString day = dayText(businessDay(at));
    // Two tills hardly begin at the same number.
    auto number = qint64(qHash(id) % highestNumber) + 1;
    // Openings that are still queued aren't in the mirror yet. A missing number becomes 0, which
    // lies outside the range and blocks nothing.
    std::set<qint64> own;
    for (const auto& operation : operationsToReplay(database, {openType}))
        own.insert(Fields(operation.payload, {}, Fields::lenient).optionalInteger("number").value_or(0));
    const auto isTaken = [&] {
        return own.contains(number) ||
               database
                   .value<qint64>(
                       "SELECT 1 FROM mirror_order_numbers WHERE business_date = ? AND prefix = ? AND "
                       "number = ? LIMIT 1",
                       day, tableNumberLetter, number)
                   .has_value();
    };
    // Goes up by one and from 9999 back to 1. After 9999 steps it is where it began: if all are
    // taken, that number is told all the same, instead of looping for ever.
    for (quint32 tries = 0; tries < highestNumber && isTaken(); ++tries)
        number = number % highestNumber + 1;
    enqueueOutboxOperation(database, {openType, at,
                                      Json{{"id", id},
                                           {"branch_id", branchId},
                                           {"number", number},
                                           {"prefix", tableNumberLetter},
                                           {"business_date", day},
                                           {"dine", isAway ? "away" : "here"},
                                           {"summary", summary}},
                                      id});
    return id;
}

bool repeatRefusedNumbers(Database& database) {
    constexpr qint64 mostTries = 5;
    // Goes through the openings refused in the last 24 hours, in the order of the queue. Returns
    // whether something was queued.
    const auto refused = database.all<OutboxRecordRow>(
        "WHERE resolved_at >= ? AND operation_type = 'order_number.open' AND state = 'rejected' "
        "AND reason_code = 'order_numbers.taken' ORDER BY +seq",
        now() - 24h);
    bool isRepeated = false;
    for (auto record = refused.begin(); record != refused.end(); ++record) {
        Json payload = storedJson(record->payload);
        const Fields fields(payload, {}, Fields::lenient);
        if (!record->groupId || fields.optionalText("prefix") != tableNumberLetter) continue;
        const auto sameId = [&](const OutboxRecordRow& other) { return other.groupId == record->groupId; };
        // Just the latest refusal of an id counts. The earlier ones have been answered by a
        // repetition already.
        if (std::any_of(record + 1, refused.end(), sameId)) continue;
        // With the plus sign SQLite goes by the queue's order, of which this is the end.
        const auto since = database.all<OutboxRecordRow>("WHERE seq > ? AND +group_id = ? ORDER BY seq",
                                                         record->seq, *record->groupId);
        const bool isToldAgain = std::ranges::count(since, openType, &OutboxRecordRow::operationType) > 0;
        const bool isCancelled = !since.empty() && since.back().payload.contains(cancelled);
        // The refusals of an id in this list are its tries: after the fifth it isn't told again.
        // Without the check for a later opening, each call would queue one more while the last is
        // still under way.
        if (isToldAgain || isCancelled || std::ranges::count_if(refused, sameId) >= mostTries) continue;
        // Just the number changes, 42 to 43 or 9999 to 1. Id, summary and time stay, so whatever
        // refers to the id still holds.
        payload["number"] = fields.optionalInteger("number").value_or(0) % highestNumber + 1;
        enqueueOutboxOperation(database, {openType, record->occurredAt, payload, record->groupId});
        // What came of it was refused as well.
        if (!since.empty()) endTableNumber(database, *record->groupId, since.back().occurredAt);
        isRepeated = true;
    }
    return isRepeated;
}

// A number is ready before it is handed over.
void endTableNumber(Database& database, const QString& id, Instant at) {
    // The order matters: both go to the queue with the same time.
    move(database, id, u"ready"_s, at);
    move(database, id, handed, at);
}

void cancelTableNumber(Database& database, const QString& id, Instant at) {
    move(database, id, cancelled, at);
}

std::vector<TableNumber> readTableNumbers(Database& database, QDate since, const QString& deviceId) {
    std::vector<TableNumber> numbers;
    std::set<QString> over;
    for (const auto& row :
         database.all<MirrorOrderNumberRow>("WHERE business_date >= ? AND prefix = ? ORDER BY created_at",
                                            dayText(since), tableNumberLetter)) {
        // Cancelled rows are left out, but their ids are remembered: a refused opening of the same
        // id, replayed below, would bring them back.
        if (row.state == cancelled) {
            over.insert(row.id);
            continue;
        }
        numbers.push_back({.id = row.id,
                           .summary = row.summary,
                           .deviceId = row.deviceId.value_or(QString()),
                           .createdAt = row.createdAt,
                           .isAway = row.dine == u"away"});
        // Without a time of its own, a handed number gets the time it was created, so that it
        // doesn't pass for an open one.
        if (row.state == handed) numbers.back().handedAt = row.handedAt.value_or(row.createdAt);
    }
    const QStringList types{openType, stateType};
    // Refused ones come before queued ones, so that a repetition finds its first opening and
    // clears `isUntold`. What is replayed comes from this till's outbox, and gets its device id.
    for (const auto& operation : refusedOperations(database, types, startOfDay(since)))
        replay(numbers, operation, true, deviceId);
    for (const auto& operation : operationsToReplay(database, types))
        replay(numbers, operation, false, deviceId);
    // What was refused first, and told under another number.
    std::erase_if(numbers, [&](const TableNumber& number) { return over.contains(number.id); });
    return numbers;
}

}  // namespace zeq
