#include "app/tables/takeovers.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/sync.h"

namespace zeq {

namespace {

const QString openType = u"order_number.open"_s, stateType = u"order_number.state"_s,
              cancelled = u"cancelled"_s;
constexpr quint32 highestNumber = 9999;
/// The ids and the sum hold no blank; the till's name may.
constexpr int namePlace = 4;

std::optional<Takeover> takeoverFrom(const QString& id, const QString& summary, bool haveLeft, Instant at) {
    const QStringList words = summary.split(u' ');
    if (words.size() <= namePlace) return {};
    return Takeover{.id = id,
                    .tableId = words[0],
                    .stateId = words[1],
                    .deviceId = words[2],
                    .deviceName = words.mid(namePlace).join(u' '),
                    .begunAt = at,
                    .at = at,
                    .total = Tugriks(words[3].toLongLong()),
                    .haveLeft = haveLeft};
}

/// Lays what this till did over what the server last told. What it refused is true here all the same.
void replay(std::vector<Takeover>& takeovers, const ReplayedOperation& operation, bool isRefused) {
    const Fields payload(operation.payload, {}, Fields::lenient);
    const auto text = [&](const char* key) { return payload.optionalText(key).value_or(QString()); };
    const auto known = std::ranges::find(takeovers, text("id"), &Takeover::id);
    if (operation.type == openType) {
        if (text("prefix") != tableNumberLetter) return;
        if (known != takeovers.end()) {
            known->isUntold = known->isUntold && isRefused;
        } else if (auto begun = takeoverFrom(text("id"), text("summary"), text("dine") == u"away",
                                             operation.occurredAt)) {
            begun->isUntold = isRefused;
            takeovers.push_back(std::move(*begun));
        }
    } else if (known != takeovers.end() && text("state") == cancelled) {
        takeovers.erase(known);
    } else if (known != takeovers.end() && text("state") == u"handed") {
        known->isOver = true;
        if (!known->haveLeft) known->at = operation.occurredAt;
    }
}

void move(Database& database, const QString& id, const QString& state, Instant at) {
    enqueueOutboxOperation(database, {stateType, at, {{"id", id}, {"state", state}}, id});
}

}  // namespace

QString Takeover::text(const QString& thisDeviceId) const {
    const QString till = deviceName.isEmpty() ? u"Өөр касс"_s : deviceName;
    const QString place = deviceId == thisDeviceId ? u"Энд"_s : till + u" дээр"_s;
    if (haveLeft) return place + (isOver ? u" зочид явсан гэсэн"_s : u" шинэ зочин суулгасан"_s);
    return place + (isOver ? u" төлсөн"_s : u" төлүүлж байна"_s);
}

QString beginTakeover(Database& database, const QString& branchId, const Takeover& takeover) {
    const QString id = newUuidV7();
    const QStringList words{takeover.tableId, takeover.stateId, takeover.deviceId,
                            QString::number(takeover.total.value), firstCharacters(takeover.deviceName, 60)};
    // A day has few of them: two tills hardly begin at the same number.
    const auto number = qint64(qHash(id) % highestNumber) + 1;
    enqueueOutboxOperation(database, {openType, takeover.at,
                                      Json{{"id", id},
                                           {"branch_id", branchId},
                                           {"number", number},
                                           {"prefix", tableNumberLetter},
                                           {"business_date", dayText(businessDay(takeover.at))},
                                           {"dine", takeover.haveLeft ? "away" : "here"},
                                           {"summary", words.join(u' ')}},
                                      id});
    return id;
}

bool repeatRefusedTakeovers(Database& database) {
    constexpr qint64 mostTries = 5;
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
        if (std::any_of(record + 1, refused.end(), sameId)) continue;
        // With the plus sign SQLite goes by the queue's order, of which this is the end.
        const auto since = database.all<OutboxRecordRow>("WHERE seq > ? AND +group_id = ? ORDER BY seq",
                                                         record->seq, *record->groupId);
        const bool isToldAgain = std::ranges::count(since, openType, &OutboxRecordRow::operationType) > 0;
        const bool isCancelled = !since.empty() && since.back().payload.contains(cancelled);
        if (isToldAgain || isCancelled || std::ranges::count_if(refused, sameId) >= mostTries) continue;
        payload["number"] = fields.optionalInteger("number").value_or(0) % highestNumber + 1;
        enqueueOutboxOperation(database, {openType, record->occurredAt, payload, record->groupId});
        // What came of it was refused as well.
        if (!since.empty()) endTakeover(database, *record->groupId, since.back().occurredAt);
        isRepeated = true;
    }
    return isRepeated;
}

// A number is ready before it is handed over.
void endTakeover(Database& database, const QString& id, Instant at) {
    move(database, id, u"ready"_s, at);
    move(database, id, u"handed"_s, at);
}

void cancelTakeover(Database& database, const QString& id, Instant at) {
    move(database, id, cancelled, at);
}

std::vector<Takeover> readTakeovers(Database& database, QDate since) {
    std::vector<Takeover> takeovers;
    for (const auto& row :
         database.all<MirrorOrderNumberRow>("WHERE business_date >= ? AND prefix = ? AND state <> ? "
                                            "ORDER BY created_at",
                                            dayText(since), tableNumberLetter, cancelled)) {
        auto takeover = takeoverFrom(row.id, row.summary, row.dine == u"away", row.createdAt);
        if (!takeover) continue;
        takeover->isOver = row.state == u"handed";
        if (takeover->isOver && !takeover->haveLeft) takeover->at = row.handedAt.value_or(row.createdAt);
        takeovers.push_back(std::move(*takeover));
    }
    const QStringList types{openType, stateType};
    for (const auto& operation : refusedOperations(database, types, startOfDay(since)))
        replay(takeovers, operation, true);
    for (const auto& operation : operationsToReplay(database, types))
        replay(takeovers, operation, false);
    return takeovers;
}

}  // namespace zeq
