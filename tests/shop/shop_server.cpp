/*
 * Plays the shop's server for tests, over HTTP and with the sample businesses as its data. Each
 * request goes through answer, which tries releases, map tiles and sign-in before the business
 * itself, where sync calls are handled here and the rest goes to answerEndpoint. With a data file,
 * listeners on the books collect changes and writeChanges appends them as one line per request,
 * which keepIn replays at the next start. Tests can steer the outcome of pushed operations through
 * judge and refuses.
 */
#include "tests/shop/shop_server.h"

#include "tests/shop/map_tiles.h"

#include <QUrl>
#include <QUrlQuery>

#include "app/sample/sample_business.h"
#include "tests/shop/endpoints.h"

namespace zeq::shop {

namespace {

// Takes a copy, so the operation being carried out keeps its values. Only keys directly in
// payload.body are blanked, and they stay present with an empty text.
Json withoutSecrets(Json operation) {
    Json& payload = operation["payload"];
    if (!payload.is_object() || !payload.contains("body") || !payload["body"].is_object()) return operation;
    for (const char* key : {"pin", "password", "new_password"})
        if (payload["body"].contains(key)) payload["body"][key] = "";
    return operation;
}

HttpReply refusal(const Refused& refused) {
    HttpReply reply = HttpReply::of(errorOf(refused), refused.status);
    if (refused.retryAfter)
        reply.headers.emplace_back("Retry-After", QByteArray::number(*refused.retryAfter));
    return reply;
}

}  // namespace

// The order matters: the businesses must exist before keepIn can replay records into them, and the
// listeners that keepIn sets must be there before fill, or the sample data would not reach the
// file.
ShopServer::ShopServer(const QString& dataFile)
    : access_(businesses_), http_([this](const HttpRequest& request) { return answer(request); }) {
    for (const SampleBusiness& sample : sampleBusinesses())
        businesses_[sample.id] =
            std::make_unique<Business>(Business{sample.id, sample.code, sample.name, {}});
    if (!dataFile.isEmpty()) keepIn(dataFile);
    // Accounts found after the replay mean the file already holds a filled server, so the sample
    // is not written over it.
    if (!access_.book().rows(u".account"_s).empty()) return;
    for (const SampleBusiness& sample : sampleBusinesses())
        fill(sample);
    writeChanges();
}

void ShopServer::fill(const SampleBusiness& sample) {
    Book& book = businesses_.at(sample.id)->book;
    sample.fill([&](const QString& kind, const QString& id, Json record) { book.put(kind, id, record); });
    // Accounts belong to Access and not to the business's book, so they are added apart from the
    // records. Staff with an empty e-mail get none.
    for (const SampleStaff& person : sample.staff())
        if (*person.email)
            access_.addAccount(sample.id, sampleId(QString::fromUtf8(person.id)),
                               QString::fromUtf8(person.email), samplePassword);
}

// Saves what a test changed directly in a book after the last request.
ShopServer::~ShopServer() {
    writeChanges();
}

Business& ShopServer::cafe() {
    return business(u"ZEQ-101"_s);
}

// The map is keyed by id, so a code has to be searched for. An unknown code throws.
Business& ShopServer::business(const QString& code) {
    for (const auto& [id, business] : businesses_)
        if (business->code == code) return *business;
    throw Failure(FailureKind::argument, u"find a business"_s, code);
}

/// One line for each request that changed something: a list of [business, kind, id, record]. A line that a
/// kill cut short is left out, and the whole request with it.
void ShopServer::keepIn(const QString& path) {
    file_.setFileName(path);
    if (!file_.open(QIODevice::ReadWrite))
        throw Failure(FailureKind::file, u"open the server's data"_s, file_.errorString());
    // An empty business id stands for the book of Access.
    auto bookOf = [this](const QString& id) -> Book& {
        return id.isEmpty() ? access_.book() : businesses_.at(id)->book;
    };
    // The end of the last complete line. If a file of 500 bytes has an unfinished line from byte
    // 460 on, this stays 460 and the file is cut there.
    qint64 whole = 0;
    while (!file_.atEnd()) {
        QByteArray line = file_.readLine();
        auto changes = parseJson(line);
        // A line without its newline is dropped even if it parses, since the next write would
        // otherwise continue on the same line.
        if (!changes || !line.endsWith('\n')) break;
        whole = file_.pos();
        for (const Json& change : *changes)
            bookOf(change.at(0).get<QString>())
                .restore(change.at(1).get<QString>(), change.at(2).get<QString>(), change.at(3));
    }
    file_.resize(whole);
    file_.seek(whole);
    auto note = [this](const QString& business) {
        return [this, business](const QString& kind, const QString& id, const Json& record) {
            changes_.push_back(Json::array({business, kind, id, record}));
        };
    };
    // Set only after the replay, so that nothing restored is noted as a new change. The id is
    // captured by value because the listener outlives this call.
    access_.book().setListener(note({}));
    for (const auto& [id, business] : businesses_)
        business->book.setListener(note(id));
}

// Puts all pending changes on one line, so a replay takes them together or not at all. Without a
// data file no listener is set here, and the list stays empty.
void ShopServer::writeChanges() {
    if (changes_.empty()) return;
    file_.write(jsonBytes(changes_) + '\n');
    file_.flush();
    changes_ = Json::array();
}

// The first handler that returns something wins, and answerBusiness takes what is left. A Refused
// keeps its own status and code, while other standard exceptions become a 500. Changes are written
// before the reply is returned, after a refusal too.
HttpReply ShopServer::answer(const HttpRequest& request) {
    HttpReply reply;
    try {
        if (auto release = releases_.answer(request))
            reply = *release;
        else if (auto tile = mapTile(request))
            reply = *tile;
        else if (auto json = access_.answer(request))
            reply = HttpReply::of(*json);
        else
            reply = answerBusiness(request);
    } catch (const Refused& refused) {
        reply = refusal(refused);
    } catch (const std::exception& error) {
        reply = refusal({500, u"internal"_s, QString::fromUtf8(error.what())});
    }
    writeChanges();
    return reply;
}

HttpReply ShopServer::answerBusiness(const HttpRequest& request) {
    Access::Caller caller = access_.callerOf(request);
    Ask ask{.business = *caller.business,
            .staff = caller.staff,
            .device = caller.device,
            .body = request.json(),
            .query = request.query,
            .ifMatch = request.header(u"if-match"_s)};
    // The endpoint sets ask.etag while it answers, so the header can only be added afterwards.
    HttpReply reply = HttpReply::of(answerCaller(request, ask));
    if (!ask.etag.isEmpty()) reply.headers.emplace_back("ETag", ask.etag.toLatin1());
    return reply;
}

// Sync calls need a device, not just a signed-in person. For other calls mid(3) drops "/v1", so
// "/v1/customers" reaches answerEndpoint as "/customers".
Json ShopServer::answerCaller(const HttpRequest& request, Ask& ask) {
    if (request.path.startsWith(u"/v1/sync/"_s) && ask.device.is_null())
        throw Refused{403, u"auth.device_required"_s};
    if (request.path == u"/v1/sync/pull"_s) return pull(request, ask);
    if (request.path == u"/v1/sync/push"_s) return push(ask);
    if (request.path == u"/v1/sync/resolve"_s) return resolve(ask);
    if (request.path == u"/v1/sync/read"_s) return readForStaff(ask);
    return answerEndpoint(request.method, request.path.mid(3), ask);
}

/// "0b8f-1-120": the business, the epoch and the place in its feed.
Json ShopServer::pull(const HttpRequest& request, Ask& ask) {
    // Noted for rightsOf, which searches these times as a sorted list. It comes before the cursor
    // check, so a refused pull counts as well.
    pulls_[ask.deviceId()].push_back(now());
    const Book& book = ask.business.book;
    QString business = ask.business.id.left(4);
    qint64 since = 0;
    // Without a cursor the feed starts from 0. A cursor of another business or a malformed one
    // gives 400, another epoch gives 409 to make the till start over, and a place beyond the end
    // of the book gives 400.
    if (auto cursor = request.query.find(u"since"_s); cursor != request.query.end()) {
        QStringList parts = cursor->second.split(u'-');
        bool number = false;
        since = parts.value(2).toLongLong(&number);
        if (parts.size() != 3 || parts[0] != business || !number)
            throw Refused{400, u"sync.invalid_cursor"_s};
        if (parts[1] != QString::number(book.epoch())) throw Refused{409, u"sync.full_resync_required"_s};
        if (since < 0 || since > book.last()) throw Refused{400, u"sync.invalid_cursor"_s};
    }
    auto limit = request.query.find(u"limit"_s);
    Book::Page page = book.changesSince(since, limit == request.query.end() ? 1000 : limit->second.toInt());
    return {{"changes", page.changes},
            {"next_cursor", u"%1-%2-%3"_s.arg(business).arg(book.epoch()).arg(page.next)},
            {"has_more", page.more},
            {"shop_name", ask.business.name}};
}

// A missing list or one of more than 500 is refused before anything is applied. After that each
// operation is judged by itself, so a rejected one does not stop those behind it, and results keep
// the order of the operations.
Json ShopServer::push(Ask& ask) {
    const Json operations = ask.body.value("operations", Json());
    if (!operations.is_array() || operations.size() > 500) throw Refused{400, u"sync.operations"_s};
    Json results = Json::array();
    for (const Json& operation : operations)
        results.push_back(pushOne(ask, operation));
    const QString time = isoText(now());
    ask.business.book.put(u".till"_s, ask.deviceId(),
                          {{"display_name", ask.device["display_name"]},
                           {"status", ask.device["state"]},
                           {"branch_id", ask.device["branch_id"]},
                           {"last_push_at", time},
                           {"drained_at", time},
                           {"last_seen_at", time}});
    return {{"results", results}};
}

Json ShopServer::pushOne(Ask& ask, const Json& operation) {
    QString id = textOf(operation, "operation_id");
    Book& book = ask.business.book;
    // A repeated operation is not carried out again. The stored result is copied, so it stays
    // "accepted" while each repeat is told "duplicate"; a rejected one gets the same rejection and
    // reject_id again.
    if (const Json* known = book.find(u".operation"_s, id)) {
        Json result = known->at("result");
        if (result["status"] == "accepted") result["status"] = "duplicate";
        return result;
    }
    Json result{{"operation_id", id}, {"status", "accepted"}};
    auto refuse = [&](const QString& status, const QString& code, const QString& message) {
        result.update({{"status", status}, {"reason_code", code}, {"reason_message", message}});
        if (status == u"rejected"_s) result["reject_id"] = newId();
    };
    // The refuses hook is asked first, so an operation it turns down does not use up a verdict.
    if (refuses && refuses(operation)) {
        refuse(u"rejected"_s, u"authz.permission_denied"_s, {});
    } else if (auto verdict = takeVerdict(textOf(operation, "operation_type"))) {
        refuse(verdict->status, verdict->reasonCode, u"Asked for by the test."_s);
    } else {
        // All changes of one operation stand or fall together: keep closes them, and both handlers
        // undo them before the rejection is noted.
        book.begin();
        try {
            result["response"] = carryOut(ask, operation);
            book.keep();
            ++applied_[id];
        } catch (const Refused& refused) {
            book.undo();
            refuse(u"rejected"_s, refused.code, refused.message);
        } catch (const std::exception& error) {
            book.undo();
            refuse(u"rejected"_s, u"sync.malformed_payload"_s, QString::fromUtf8(error.what()));
        }
    }
    // A deferred operation is not remembered, so the till can send it again and have it judged
    // afresh. The put comes after keep or undo, so undoing a failed operation cannot remove the
    // record of its rejection.
    if (result["status"] != "deferred")
        book.put(u".operation"_s, id, {{"operation", withoutSecrets(operation)}, {"result", result}});
    return result;
}

Json ShopServer::carryOut(Ask& ask, const Json& operation) {
    // A fresh Ask for each operation, so staff and body do not carry over from the one before. A
    // missing payload throws here, and pushOne turns that into a rejection. An unreadable time
    // counts as now.
    Ask one{.business = ask.business,
            .device = ask.device,
            .body = operation.at("payload"),
            .operationId = textOf(operation, "operation_id"),
            .occurredAt = parseIso(textOf(operation, "occurred_at")).value_or(now())};
    // Needs the device and occurredAt, so it comes after they are set.
    one.rightsOf = rightsOf(one);
    if (QString staff = one.text("staff_id"); !staff.isEmpty()) {
        const Json* known = ask.book().find(u"staff"_s, staff);
        if (!known) throw Refused{403, u"sync.actor_unknown"_s, staff};
        one.staff = *known;
    }
    return applyOperation(textOf(operation, "operation_type"), one);
}

/// What a till let somebody do was right by what it had heard, however long its line was gone: by its last
/// answer, or by the one before while that was on its way.
std::vector<Instant> ShopServer::rightsOf(const Ask& ask) const {
    if (knowsPresentRightsOnly) return {};
    // A payment that had begun is ended.
    std::vector<Instant> moments{ask.occurredAt - 15min, ask.occurredAt};
    const auto pulls = pulls_.find(ask.deviceId());
    if (pulls == pulls_.end()) return moments;
    // Tills tell whole seconds.
    const auto same = std::ranges::lower_bound(pulls->second, ask.occurredAt);
    const auto later = std::ranges::upper_bound(pulls->second, ask.occurredAt + 1s);
    // Keeps the range from starting before the first pull when fewer than two came earlier.
    const auto before = std::min<qsizetype>(2, same - pulls->second.begin());
    moments.insert(moments.end(), same - before, later);
    return moments;
}

// Returns stored results as they are, so an accepted operation reads "accepted" here and not
// "duplicate". Ids that are unknown or were only deferred are left out, which tells the till to
// send them again.
Json ShopServer::resolve(Ask& ask) const {
    Json results = Json::array();
    for (const Json& id : ask.body.value("operation_ids", Json::array()))
        if (const Json* known = ask.business.book.find(u".operation"_s, id.get<QString>()))
            results.push_back(known->at("result"));
    return {{"results", results}};
}

// Lets a device read as a staff member named in the body, who must exist and be active. The method
// is fixed to GET. The path goes on as given, without the "/v1" that answerCaller would drop, and
// if a query key repeats, its last value counts.
Json ShopServer::readForStaff(Ask& ask) {
    const Json* staff = ask.business.book.find(u"staff"_s, textOf(ask.body, "staff_id"));
    if (!staff) throw Refused{403, u"sync.actor_unknown"_s};
    if (textOf(*staff, "status") != u"active"_s) throw Refused{403, u"sync.actor_inactive"_s};
    QUrl url(textOf(ask.body, "path"));
    Ask read{.business = ask.business, .staff = *staff, .device = ask.device};
    for (const auto& [key, value] : QUrlQuery(url).queryItems(QUrl::FullyDecoded))
        read.query[key] = value;
    Json answer = answerEndpoint(u"GET"_s, url.path(QUrl::FullyDecoded), read);
    // answerBusiness looks at the outer ask, so the tag has to be handed over.
    ask.etag = read.etag;
    return answer;
}

// With status "deferred" and times 2, the next two operations of this type are deferred and the
// third is carried out. Verdicts for the same type are used up in the order they were added.
void ShopServer::judge(const QString& type, const QString& status, const QString& reasonCode, int times) {
    verdicts_.push_back({type, status, reasonCode, times});
}

std::optional<ShopServer::Verdict> ShopServer::takeVerdict(const QString& type) {
    auto verdict = std::find_if(verdicts_.begin(), verdicts_.end(),
                                [&](const Verdict& entry) { return entry.type == type; });
    if (verdict == verdicts_.end()) return {};
    // Copied first, because erase would leave the iterator invalid. A verdict with times 0 still
    // serves once, since the count is lowered before it is compared.
    Verdict taken = *verdict;
    if (--verdict->times <= 0) verdicts_.erase(verdict);
    return taken;
}

// Counts only operations that were carried out and kept, not rejections or duplicates. The counts
// are not in the data file, so a new server starts from 0.
int ShopServer::timesApplied(const QString& operationId) const {
    auto found = applied_.find(operationId);
    return found == applied_.end() ? 0 : found->second;
}

}  // namespace zeq::shop
