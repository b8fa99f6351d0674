/*
 * Hands a count's changes to the API client as writes of one group, and reads that group's outbox
 * records to learn what became of them. Starting, reporting entries, finishing and cancelling
 * share one way of writing, while the sheet is fetched directly and read on a worker. The queries
 * rely on the paths and body members that the writes use, so both sides must change together.
 */
#include "app/counts/stock_count_service.h"

#include "app/core/text.h"
#include "app/core/workers.h"
#include "app/database/outbox.h"
#include "app/database/rows/sync.h"
#include "app/sync/operation_texts.h"

namespace zeq {

namespace {

// Builds the path of a report and also recognizes it among the queued writes.
const QString tillLines = u"/till-lines"_s;

// The same text must be used for writing and for each query; records under another group wouldn't
// be found.
QString countOperationGroup(const StockCount& count) {
    return u"count:"_s + count.id;
}

// A quantity of 0 without the zero flag is an entry that was taken back; with it, somebody found
// nothing. An entry without a product goes out with a null id and is known by its code.
Json lineJson(const StockCountEntry& entry) {
    Json line{{"product_id", entry.productId.isEmpty() ? Json() : Json(entry.productId)},
              {"code", entry.code},
              {"quantity", formatThousandths(entry.quantity)},
              {"seq", entry.seq}};
    if (entry.zero) line["zero"] = true;
    return line;
}

/// The entries of a queued write, by key.
QHash<QString, qint64> entriesOf(const Fields& call) {
    QHash<QString, qint64> entries;
    if (!call.optionalText("path").value_or(QString()).endsWith(tillLines)) return entries;
    const auto body = call.optionalObject("body");
    for (const Fields& line : body ? body->optionalObjects("lines") : std::vector<Fields>())
        entries.insert(line.optionalText("product_id").value_or(QString()),
                       line.optionalInteger("seq").value_or(0));
    return entries;
}

}  // namespace

// What follows /counts brings its own slash. For the start it is empty, and the refusal check
// compares with exactly that path.
void StockCountService::write(const StockCount& count, const QString& method, const QString& what, Json body,
                              std::optional<Instant> occurredAt) const {
    api_.write({.method = method,
                .path = u"/counts"_s + what,
                .body = std::move(body),
                .group = countOperationGroup(count),
                .occurredAt = occurredAt});
}

void StockCountService::start(const StockCount& count) const {
    write(count, u"POST"_s, {},
          {{"id", count.id},
           {"storage_id", count.storageId},
           {"name", count.name},
           {"period_from", isoText(count.periodFrom)},
           {"join_key", count.joinKey}});
}

void StockCountService::sendTillLines(const StockCount& count, const QString& counterName,
                                      const std::vector<StockCountEntry>& lines) const {
    Json list = Json::array();
    // They may wait for the next person, or for the next start: what was sold since isn't in them.
    std::optional<Instant> countedAt;
    for (const StockCountEntry& entry : lines) {
        list.push_back(lineJson(entry));
        // The latest time wins, and an absent one ranks below any other: 10:00, none and 10:05
        // give 10:05. If no entry has a time, none is passed on.
        countedAt = std::max(countedAt, entry.countedAt);
    }
    write(count, u"PUT"_s, u'/' + count.id + tillLines,
          {{"counter_id", count.counterId}, {"counter_name", counterName}, {"lines", std::move(list)}},
          countedAt);
}

void StockCountService::finish(const StockCount& count, StockCountMode mode) const {
    write(count, u"POST"_s, u'/' + count.id + u"/finish"_s, {{"mode", wireText(mode)}});
}

void StockCountService::cancel(const StockCount& count) const {
    write(count, u"POST"_s, u'/' + count.id + u"/cancel"_s, Json::object());
}

// Null means that the server itself doesn't know the count; any other failure is thrown on to the
// caller. The count is taken by value, so it outlives the wait for the answer.
Task<std::shared_ptr<const StockCountSheet>> StockCountService::fetchSheet(
    std::shared_ptr<const StockCount> count) const {
    const QString path = u"/v1/counts/terminal/"_s + pathSegment(count->id) + u"/sheet"_s;
    const auto answer = std::make_shared<Json>();
    try {
        *answer = co_await api_.get(path, ApiActor::device, {{u"counter_id"_s, count->counterId}});
    } catch (const ApiFailure& failure) {
        // A router's page isn't the server's word: whoever counts needs a sheet of their own then.
        if (failure.kind != ApiFailureKind::notFound || failure.isPage) throw;
        co_return nullptr;
    }
    // A large shop has ten thousand lines.
    const auto read = [answer] {
        // The worker gets a shared pointer, so handing over the task doesn't copy the document,
        // and the exchange moves it out for reading.
        return std::make_shared<const StockCountSheet>(readCountSheetJson(std::exchange(*answer, {})));
    };
    co_return co_await onWorker(read);
}

bool StockCountService::isWaiting(const StockCount& count) const {
    return database_
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE registration = ? AND state = 'pending' AND "
            "group_id = ? LIMIT 1",
            readRegistrationId(database_), countOperationGroup(count))
        .has_value();
}

// Asked at the start of a till that may have sold for years.
qint64 StockCountService::lastSeq(const StockCount& count) const {
    // Looks through the lines of the count's stored reports for the highest number, so that
    // numbering can go on above what was already sent. Writes without lines add nothing, and 0
    // means that no report was found. The time is bound as ?1 because the condition in the middle
    // refers to it.
    return database_
        .value<qint64>(
            "SELECT MAX(line.value ->> '$.seq') FROM outbox_records o, "
            "json_each(o.payload, '$.body.lines') line WHERE " +
                replayed("= 'api.call'", "resolved_at >= ?1") +
                " AND +o.registration = ?2 AND o.group_id = ?3 AND json_valid(o.payload)",
            count.startedAt, readRegistrationId(database_), countOperationGroup(count))
        .value_or(0);
}

// Reads back the mode that finish put into the body. Once that record is no longer pending, there
// is none.
std::optional<StockCountMode> StockCountService::queuedFinish(const StockCount& count) const {
    const auto mode = database_.value<QString>(
        "SELECT payload ->> '$.body.mode' FROM outbox_records WHERE registration = ? AND state = 'pending' "
        "AND "
        "group_id = ? AND payload ->> '$.path' LIKE '%/finish'",
        readRegistrationId(database_), countOperationGroup(count));
    return mode ? fromWire<StockCountMode>(*mode) : std::nullopt;
}

// Replays the group's records in order, beginning with the first refused one, so that later
// records can outweigh earlier ones. Without a refused record the result stays empty.
StockCountRefusal StockCountService::refusalOf(const StockCount& count) const {
    StockCountRefusal refusal;
    const QString registration = readRegistrationId(database_), group = countOperationGroup(count);
    const auto first = database_.value<qint64>(
        "SELECT MIN(seq) FROM outbox_records WHERE registration = ? "
        "AND state IN ('rejected', 'blocked', 'aside') AND group_id = ?",
        registration, group);
    if (!first) return refusal;
    for (const auto& row :
         database_.all<OutboxRecordRow>("WHERE seq >= ? AND +registration = ? AND group_id = ? ORDER BY seq",
                                        *first, registration, group)) {
        const Json payload = parseJson(row.payload.toUtf8()).value_or(Json::object());
        const Fields call(payload, {}, Fields::lenient);
        const bool isAside = row.state == u"aside";
        const bool isRefused = isAside || row.state == u"rejected" || row.state == u"blocked";
        if (row.state == u"rejected") refusal.reason = outboxReasonText(row);
        // A record set aside, or one that is neither refused nor pending, ends the earlier reason.
        // A pending one leaves it standing, because its outcome is still open.
        if (isAside || (!isRefused && row.state != u"pending")) refusal.reason.clear();
        refusal.ofStart |= isRefused && call.optionalText("path") == u"/counts"_s;
        // The last record that names an entry decides: if a report with number 2 was rejected and
        // number 3 for the same product is pending, the product is no longer listed as refused.
        for (const auto& [key, seq] : entriesOf(call).asKeyValueRange()) {
            if (isRefused)
                refusal.entries.insert(key, seq);
            else
                refusal.entries.remove(key);
        }
    }
    return refusal;
}

}  // namespace zeq
