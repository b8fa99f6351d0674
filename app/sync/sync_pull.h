#pragma once

#include <QSet>
#include <QString>
#include <optional>

#include "app/core/device_settings.h"
#include "app/core/host.h"
#include "app/core/shared_run.h"
#include "app/core/turns.h"
#include "app/database/database.h"
#include "app/server/api_client.h"
#include "app/sync/mirror_apply.h"
#include "app/sync/request_size.h"
#include "app/sync/sync_messages.h"

namespace zeq {

/// Brings the server's changes into the mirror tables: page by page from where the till stood, and from the
/// start when the server says so.
class SyncPull {
  public:
    /// `talks`: one page or one batch is on its way at a time. What the till just did would seem undone by a
    /// page from before it.
    SyncPull(Database& database, ApiClient& server, DeviceSettings& settings, Host& host, Turns& talks);

    /// One run goes at a time: who asks meanwhile gets its result. It never throws.
    Task<SyncPullResult> pullOnce();
    void start();
    /// Reads everything again, at most once in ten minutes.
    Task<> forceFullResync();

    const Observable<SyncPullStatus>& status() const { return status_; }
    /// When its last page was asked for. What it tells is from then, however long it was on its way.
    Instant askedAt() const { return askedAt_; }

  private:
    /// What a page in flight belongs to. When it has changed, the page is nobody's any more.
    struct Place;
    Place place() const;

    Task<SyncPullResult> runSyncPull();
    Task<SyncPullResult> pullUntilCaughtUp();
    Task<SyncPullOutcome> pullPages(SyncPullResult* result, int* pages);
    Task<SyncPullPage> fetchSyncPullPage(std::optional<QString> cursor);
    /// None: the till has joined another business meanwhile, or must start over. The page is not for it.
    Task<std::optional<PageApplyResult>> write(SyncPullPage page, Place asked);
    void keepShopName(const QString& name);
    void reportMalformed(const SyncPullResult& result);

    Database& database_;
    ApiClient& server_;
    DeviceSettings& settings_;
    Host& host_;
    Turns& talks_;
    Observable<SyncPullStatus> status_;
    RequestSize pageSize_;
    std::optional<Instant> lastForced_;
    Instant askedAt_;
    /// What stays wrong is reported once.
    QSet<QString> reported_;
    SharedRun<SyncPullResult> run_;
};

}  // namespace zeq
