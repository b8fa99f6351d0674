#include "app/tables/takeovers.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"
#include "app/database/rows/kitchen.h"

namespace zeq {

namespace {

const QString openType = u"order_number.open"_s, stateType = u"order_number.state"_s;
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
                    .at = at,
                    .total = Tugriks(words[3].toLongLong()),
                    .haveLeft = haveLeft};
}

/// Lays what this till did over what the server last told. What it refused is true here all the same.
void replay(std::vector<Takeover>& takeovers, const ReplayedOperation& operation) {
    const Fields payload(operation.payload, {}, Fields::lenient);
    const auto text = [&](const char* key) { return payload.optionalText(key).value_or(QString()); };
    const auto known = std::ranges::find(takeovers, text("id"), &Takeover::id);
    if (operation.type == openType) {
        if (known != takeovers.end() || text("prefix") != tableNumberLetter) return;
        if (auto begun =
                takeoverFrom(text("id"), text("summary"), text("dine") == u"away", operation.occurredAt))
            takeovers.push_back(std::move(*begun));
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

void beginTakeover(Database& database, const QString& branchId, const Takeover& takeover) {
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
}

// A number is ready before it is handed over.
void endTakeover(Database& database, const QString& id, Instant at) {
    move(database, id, u"ready"_s, at);
    move(database, id, u"handed"_s, at);
}

std::vector<Takeover> readTakeovers(Database& database, QDate since) {
    std::vector<Takeover> takeovers;
    for (const auto& row :
         database.all<MirrorOrderNumberRow>("WHERE business_date >= ? AND prefix = ? ORDER BY created_at",
                                            dayText(since), tableNumberLetter)) {
        auto takeover = takeoverFrom(row.id, row.summary, row.dine == u"away", row.createdAt);
        if (!takeover) continue;
        takeover->isOver = row.state == u"handed";
        if (takeover->isOver && !takeover->haveLeft) takeover->at = row.handedAt.value_or(row.createdAt);
        takeovers.push_back(std::move(*takeover));
    }
    const QStringList types{openType, stateType};
    for (const auto& operation : refusedOperations(database, types, startOfDay(since)))
        replay(takeovers, operation);
    for (const auto& operation : operationsToReplay(database, types))
        replay(takeovers, operation);
    return takeovers;
}

}  // namespace zeq
