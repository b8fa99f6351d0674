#include "app/sync/sync.h"

#include "app/core/literals.h"
#include "app/sync/settlement.h"

namespace zeq {

namespace {

constexpr auto pullInterval = 120s, pushInterval = 20s;

QString businessOf(const AuthState& state) {
    return state.isRegistered() ? state.registration.tenantId.value_or(u"?"_s) : QString();
}

}  // namespace

Sync::Sync(Database& database, TillAccess& access, DeviceSettings& settings, Host& host)
    : database_(database),
      pull_(database, access.api(), settings, host),
      push_(database, access.api(), access.queuedSecrets()),
      summary_(database, readSyncStatus),
      business_([&access] { return businessOf(*access.signIn().state()); }, access.signIn().state()),
      businessWatch_(business_.watch([this] { followRegistration(); })),
      // The server doesn't know who acts at this till: its list of staff must be out of date.
      actorWatch_(access.api().unknownActors().watch([this] { flows_.start(pull_.forceFullResync()); })),
      pullWatch_(pull_.status().watch([this, &access] {
          // Everyone who is still employed is here now: who isn't here must not go on working.
          const SyncPullStatus& status = *pull_.status();
          if (!status.isRunning && status.last && status.last->resynced)
              access.staff().refreshActiveRecord(true);
      })) {
    followRegistration();
}

void Sync::followRegistration() {
    nextPull_.cancel();
    nextPush_.cancel();
    if (business_->isEmpty()) return;
    pullFromTimeToTime();
    pushFromTimeToTime();
}

void Sync::pullFromTimeToTime() {
    pull_.start();
    nextPull_.set(pullInterval, [this] { pullFromTimeToTime(); });
}

void Sync::pushFromTimeToTime() {
    push_.startUnlessBackingOff();
    nextPush_.set(pushInterval, [this] { pushFromTimeToTime(); });
}

void Sync::discardStrandedOperations() {
    if (deleteStrandedOutboxRecords(database_) > 0 && !business_->isEmpty()) pull_.start();
}

TillModule Sync::module() {
    return {.id = u"sync"_s,
            .handlers = {carriesOut<PushNowCommand>([this](PushNowCommand) { return push_.pushOnce(); }),
                         carriesOut<SyncPullCommand>([this](SyncPullCommand) { return pull_.pullOnce(); }),
                         answers<SyncSummaryQuery>([this](const auto&) -> auto& { return summary_; }),
                         answers<SyncPushQuery>([this](const auto&) -> auto& { return push_.status(); }),
                         answers<SyncPullQuery>([this](const auto&) -> auto& { return pull_.status(); })}};
}

}  // namespace zeq
