/*
 * Fetches the feed page by page and writes it to the mirror, with one shared run for all who ask.
 * A run goes from runSyncPull through pullUntilCaughtUp, which handles failures and full resyncs,
 * to pullPages, which asks for a page, has it parsed on a worker and writes it in slices. The
 * stored cursor says where to go on, so a run that breaks off is continued by the next one.
 * Watchers learn of the end through the status first, then through PullEnded.
 */
#include "app/sync/sync_pull.h"

#include "app/core/elapsed.h"
#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/database/in_slices.h"
#include "app/database/outbox.h"
#include "app/server/outbox_probes.h"
#include "app/sync/failure_outcome.h"

namespace zeq {

namespace {

constexpr int largestPage = 1000;
/// A feed that is longer has no end.
constexpr int pageLimit = 1000;
constexpr auto forcedResyncInterval = 10min;

bool asksForFullResync(const ApiFailure& failure) {
    return (failure.kind == ApiFailureKind::conflict && failure.code == u"sync.full_resync_required") ||
           (failure.kind == ApiFailureKind::validation && failure.code == u"sync.invalid_cursor");
}

// An answer that isn't JSON counts as a failure of the server; JSON of the wrong shape throws
// FeedFormatException instead, which ends the run with a malformed entry.
SyncPullPage readPage(const QByteArray& body) {
    const auto answer = parseJson(body);
    if (!answer) throw ApiFailure(ApiFailureKind::server, {.code = u"unreadable_response"_s});
    return parseSyncPullPage(*answer);
}

}  // namespace

// Compares the registration and the whole stored state, so a resync begun meanwhile shows as well
// as a change of business.
struct SyncPull::Place {
    QString registration;
    SyncPullStateRow state;
    bool operator==(const Place&) const = default;
};

SyncPull::SyncPull(Database& database, ApiClient& server, DeviceSettings& settings, Host& host, Turns& talks)
    : database_(database),
      server_(server),
      settings_(settings),
      host_(host),
      talks_(talks),
      pageSize_(largestPage),
      run_([this] { return runSyncPull(); }) {}

SyncPull::Place SyncPull::place() const {
    return {readRegistrationId(database_), readSyncPullState(database_)};
}

Task<SyncPullResult> SyncPull::runSyncPull() {
    // The last result stays visible during the run, since those who watch judge by it.
    status_.set({true, status_->last});
    SyncPullResult result;
    try {
        // If this throws, the result keeps its default, which is failed.
        result = co_await pullUntilCaughtUp();
    } catch (...) {
        reportFailure(std::current_exception(), u"pull the server's changes"_s);
    }
    reportMalformed(result);
    status_.set({false, result});
    host_.publish(PullEnded{{}, result});
    co_return result;
}

Task<SyncPullResult> SyncPull::pullUntilCaughtUp() {
    SyncPullResult result;
    bool resyncBegun = false;
    // The count of pages lives outside the tries, so a smaller page size or a resync doesn't start
    // the limit anew.
    for (int pages = 0;;) {
        try {
            result.outcome = co_await pullPages(&result, &pages);
            co_return result;
        } catch (const FeedFormatException& error) {
            // The outcome is still failed here, because pullPages threw before it could be
            // assigned.
            result.malformed << error.path();
            co_return result;
        } catch (const ApiFailure& failure) {
            // Who has just joined doesn't wait for the next time.
            if (pageSize_.isWorthATry(failure)) continue;
            if (!asksForFullResync(failure)) {
                // Without a feed for this till it is barred as well.
                const bool isUnknown = failure.kind == ApiFailureKind::notFound && !failure.isPage;
                result.outcome = isUnknown ? SyncPullOutcome::refused : outcomeOf<SyncPullOutcome>(failure);
                co_return result;
            }
        }
        // One resync per run. Without a cursor the till already reads from the start, and
        // beginning again would only bring the same answer.
        if (resyncBegun || !readSyncPullState(database_).cursor) {
            result.outcome = SyncPullOutcome::resyncBlocked;
            co_return result;
        }
        beginFullResync(database_);
        resyncBegun = true;
    }
}

Task<SyncPullOutcome> SyncPull::pullPages(SyncPullResult* result, int* pages) {
    for (; *pages < pageLimit; ++*pages) {
        // Held for one page, from the request until it is written, and given back at the end of
        // each round. A push batch can go in between.
        Turn turn(talks_);
        co_await turn.came;
        // Taken before the request, as write compares it with how things stand when the page has
        // come.
        const Place asked = place();
        askedAt_ = now();
        SyncPullPage page = co_await fetchSyncPullPage(asked.state.cursor);
        // More is promised but the cursor stands still: the same page would come for ever. The run
        // ends as failed.
        if (page.hasMore && page.nextCursor == asked.state.cursor) break;
        const bool isLast = !page.hasMore;
        const QString shopName = page.shopName;
        const auto applied = co_await write(std::move(page), asked);
        // The page was dropped. The next round asks from the new place, and the round still counts
        // towards the limit.
        if (!applied) continue;
        result->changedKinds.insert(applied->kinds.begin(), applied->kinds.end());
        result->resynced |= applied->swept;
        result->malformed << applied->malformed;
        keepShopName(shopName);
        if (isLast) co_return SyncPullOutcome::caughtUp;
    }
    co_return SyncPullOutcome::failed;
}

Task<SyncPullPage> SyncPull::fetchSyncPullPage(std::optional<QString> cursor) {
    ApiRequest request{.path = u"/v1/sync/pull"_s, .asDevice = true};
    request.query = {{u"since"_s, cursor}, {u"limit"_s, QString::number(*pageSize_)}};
    request.headers = {{"X-ZEQ-Outbox-Pending", QByteArray::number(countPendingOperations(database_))}};
    pageSize_.begin();
    HttpAnswer answer;
    try {
        answer = co_await server_.requestUnread(std::move(request));
    } catch (const ApiFailure& failure) {
        pageSize_.failed(failure, *pageSize_);
        throw;
    }
    pageSize_.went();
    // What has piled up may take minutes, in which "no connection" isn't true any more.
    if (status_->last && status_->last->outcome == SyncPullOutcome::offline) status_.set({true, {}});
    // Parsing a large page would hold up this thread, so a worker does it on its own copy of the
    // body.
    auto work = [body = answer.body] { return readPage(body); };
    co_return co_await onWorker(std::move(work));
}

Task<std::optional<PageApplyResult>> SyncPull::write(SyncPullPage page, Place asked) {
    PageApply apply(database_, std::move(page));
    bool isWanted = true;
    const auto writeSome = [&] {
        // Checked again before each slice, because other work can run between two of them and
        // change the registration or the cursor.
        isWanted = place() == asked;
        return isWanted && apply.writeSome();
    };
    co_await inSlices(database_, writeSome);
    co_return isWanted ? std::optional(apply.result()) : std::nullopt;
}

void SyncPull::keepShopName(const QString& name) {
    if (name.isEmpty() || name == *settings_.shopName()) return;
    // A name that can't be stored is reported but doesn't end the pull, whose records are already
    // written.
    try {
        settings_.setShopName(name);
    } catch (...) {
        reportFailure(std::current_exception(), u"keep the shop's name"_s);
    }
}

void SyncPull::reportMalformed(const SyncPullResult& result) {
    for (const QString& malformed : result.malformed) {
        if (reported_.contains(malformed)) continue;
        reported_.insert(malformed);
        reportFailure(std::make_exception_ptr(FeedFormatException(malformed)), u"read the feed"_s);
    }
}

Task<> SyncPull::forceFullResync() {
    if (lastForced_ && !hasPassed(forcedResyncInterval, *lastForced_)) co_return;
    // Set before the wait below, so that a second call during it returns at once.
    lastForced_ = now();
    // A run under way ends first. Otherwise the start below would merely meet that run instead of
    // beginning a new one from the reset state.
    if (run_.isRunning()) co_await run_.run();
    beginFullResync(database_);
    run_.start();
}

Task<SyncPullResult> SyncPull::pullOnce() {
    return run_.run();
}

void SyncPull::start() {
    run_.start();
}

}  // namespace zeq
