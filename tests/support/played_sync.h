#pragma once

#include "app/core/host.h"
#include "app/core/literals.h"
#include "app/sync/sync_messages.h"

namespace zeq {

/// The way to the server, played: whatever is sent arrives, and nothing new comes.
struct PlayedSync {
    static Task<SyncPushRunResult> push(PushNowCommand) { co_return SyncPushRunResult(); }
    static Task<SyncPullResult> pull(SyncPullCommand) { co_return SyncPullResult(); }
    static TillModule module() {
        return {.id = u"sync"_s,
                .handlers = {carriesOut<PushNowCommand>(push), carriesOut<SyncPullCommand>(pull)}};
    }
};

}  // namespace zeq
