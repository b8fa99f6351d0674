#include "app/sync/sync.h"

#include "app/core/literals.h"
#include "app/database/unread_lists.h"
#include "app/sync/overtaken.h"
#include "app/sync/refusals.h"
#include "app/sync/settlement.h"
#include "app/sync/spent_bodies.h"
#include "app/sync/swept_changes.h"

namespace zeq {

namespace {

constexpr auto pullInterval = 120s, pushInterval = 20s;

// Without its credential the till can't talk to the server; joined again, it begins at once.
QString businessOf(const AuthState& state) {
    const bool canTalk = state.registration.reason != DeviceAccessErrorReason::credentialUnreadable;
    return state.isRegistered() && canTalk ? state.registration.tenantId.value_or(u"?"_s) : QString();
}

bool isOffline(const SyncPush& push) {
    const auto& last = push.status()->last;
    return last && last->outcome == SyncPushOutcome::offline;
}

}  // namespace

Sync::Sync(Database& database, TillAccess& access, DeviceSettings& settings, Host& host)
    : database_(database),
      bodies_(*access.moduleApi().bodies),
      pull_(database, access.api(), settings, host, talks_),
      push_(database, access.api(), access.queuedSecrets(), bodies_, talks_),
      summary_(database, readSyncStatus),
      business_([&access] { return businessOf(*access.signIn().state()); }, access.signIn().state()),
      businessWatch_(business_.watch([this] { followRegistration(); })),
      // The server doesn't know who acts at this till: its list of staff must be out of date.
      actorWatch_(access.api().unknownActors().watch([this] { flows_.start(pull_.forceFullResync()); })),
      // The office may have given the till to a branch that it has never heard of.
      deviceWatch_(access.terminal().watch([this] {
          if (!business_->isEmpty()) pull_.start();
      })),
      // The server may have what was damaged here.
      unreadWatch_(unreadLists().watch([this] {
          if (!unreadLists().isEmpty() && !business_->isEmpty()) flows_.start(pull_.forceFullResync());
      })),
      pullWatch_(pull_.status().watch([this, &access] { pushAfterPull(access); })),
      pushWatch_(push_.status().watch([this] { pullAfterPush(); })) {
    followRegistration();
}

void Sync::pushAfterPull(TillAccess& access) {
    const SyncPullStatus& status = *pull_.status();
    if (status.isRunning || !status.last) return;
    // Everyone who is still employed is here now: who isn't here must not go on working.
    if (status.last->resynced) access.staff().refreshActiveRecord(true);
    if (writesAwaitPull(database_, true)) push_.start();
    // By now what waits may have stopped trying for minutes.
    const auto before = std::exchange(pulled_, status.last->outcome);
    const bool isWell = pulled_ == SyncPullOutcome::caughtUp;
    if (isWell && sendSweptChangesAgain(database_, bodies_, pull_.askedAt())) push_.start();
    if (isWell) checkSweptInTime(pull_.askedAt());
    if (isWell && (before != pulled_ || isOffline(push_))) push_.startAfterFailures();
}

/// With a refused change comes back what later ones had changed, too.
void Sync::pullAfterPush() {
    const SyncPushStatus& status = *push_.status();
    if (status.isRunning || !status.last) return;
    if (status.last->accepted > 0) checkSweptInTime();
    const bool isThrough = status.last->outcome == SyncPushOutcome::drained;
    const bool wasInVain = pulled_ == SyncPullOutcome::offline || pulled_ == SyncPullOutcome::failed;
    const bool isWellAgain = status.last->accepted > 0 && wasInVain;
    if (status.last->rejected > 0 || isWellAgain || (isThrough && writesAwaitPull(database_, false)))
        pull_.start();
}

void Sync::followRegistration() {
    nextPull_.cancel();
    nextPush_.cancel();
    if (business_->isEmpty()) return;
    noteEarlierChanges(database_, bodies_);
    pullFromTimeToTime();
    pushFromTimeToTime();
}

void Sync::checkSweptInTime(Instant pulledAt) {
    if (const auto left = timeToSweepCheck(database_, pulledAt))
        sweepCheck_.set(*left, [this] { pull_.start(); });
}

void Sync::pullFromTimeToTime() {
    pull_.start();
    nextPull_.set(pullInterval, [this] { pullFromTimeToTime(); });
}

void Sync::pushFromTimeToTime() {
    push_.startUnlessBackingOff();
    // Nobody has to wait two minutes to see that the server is there again.
    if (pulled_ == SyncPullOutcome::offline) pull_.start();
    nextPush_.set(pushInterval, [this] { pushFromTimeToTime(); });
}

void Sync::sendAgain(const QStringList& operationIds, const QString& staffId) {
    database_.transaction([&] {
        for (const QString& id : operationIds)
            zeq::sendAgain(database_, id, staffId);
    });
    push_.start();
}

void Sync::putAside(const QStringList& operationIds) {
    database_.transaction([&] {
        for (const QString& id : operationIds)
            zeq::putAside(database_, id);
    });
}

void Sync::discardStrandedOperations() {
    if (deleteStrandedOutboxRecords(database_) > 0 && !business_->isEmpty()) pull_.start();
}

Task<OperationVerdict> Sync::hearVerdict(HearVerdictCommand command) {
    const auto isPending = [id = command.operationId](Database& database) {
        return readVerdict(database, id).kind == OperationVerdict::pending;
    };
    // Behind a long queue it may be known many batches before the run is over.
    const Live<bool> waits(database_, isPending);
    const Pending<Done> over;
    const Watch verdict = waits.watch([&] {
        if (!*waits) over.give({});
    });
    Alarm limit;
    limit.set(command.limit, [over] { over.give({}); });
    Flows flows;
    flows.start(pushFor(command.operationId, over));
    co_await over;
    co_return readVerdict(database_, command.operationId);
}

Task<> Sync::pushFor(QString operationId, Pending<Done> over) {
    // A run that is under way may have read the queue before the operation stood there.
    const bool isJoined = push_.status()->isRunning;
    co_await push_.pushOnce();
    if (isJoined && readVerdict(database_, operationId).kind == OperationVerdict::pending)
        co_await push_.pushOnce();
    if (writesAwaitPull(database_, false)) {
        co_await pull_.pullOnce();
        co_await push_.pushOnce();
    }
    over.give({});
}

Task<SyncPullResult> Sync::hearNews() {
    const bool isJoined = pull_.status()->isRunning;
    SyncPullResult news = co_await pull_.pullOnce();
    if (isJoined && news.outcome == SyncPullOutcome::caughtUp) news = co_await pull_.pullOnce();
    co_return news;
}

static Task<> tidyUp(Database& database) {
    emptySpentBodies(database);
    co_return;
}

TillModule Sync::module() {
    return {.id = u"sync"_s,
            .handlers = {carriesOut<PushNowCommand>([this](PushNowCommand) { return push_.pushOnce(); }),
                         carriesOut<HearVerdictCommand>(
                             [this](auto command) { return hearVerdict(std::move(command)); }),
                         carriesOut<SyncPullCommand>([this](SyncPullCommand) { return pull_.pullOnce(); }),
                         carriesOut<HearNewsCommand>([this](HearNewsCommand) { return hearNews(); }),
                         hears<PullEnded>([this](auto) { return tidyUp(database_); }),
                         answers<SyncSummaryQuery>([this](const auto&) -> auto& { return summary_; })}};
}

}  // namespace zeq
