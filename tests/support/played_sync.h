#pragma once

#include "app/core/host.h"
#include "app/core/literals.h"
#include "app/sync/sync_messages.h"

namespace zeq {

/// The way to the server, played: whatever is sent arrives, and nothing new comes.
struct PlayedSync {
    static Task<SyncPushRunResult> push(PushNowCommand) { co_return SyncPushRunResult(); }
    static Task<SyncPullResult> pull(SyncPullCommand) {
        if (const auto held = std::exchange(held_, {})) co_await *held;
        co_return SyncPullResult();
    }
    /// The next pull ends when the test gives it.
    static Pending<Done> holdPull() { return held_.emplace(); }
    static TillModule module() {
        return {.id = u"sync"_s,
                .handlers = {carriesOut<PushNowCommand>(push), carriesOut<SyncPullCommand>(pull)}};
    }

  private:
    inline static std::optional<Pending<Done>> held_;
};

}  // namespace zeq
