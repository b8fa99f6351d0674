/*
 * Asks the host who may change the catalogue, and synchronizes with the server in the background.
 */
#include "app/catalog/ui/catalog_desk.h"

#include "app/core/text.h"
#include "app/server/staff_access.h"
#include "app/sync/sync_messages.h"

namespace zeq {

QString CatalogDesk::refusal() const {
    return permissionRefusal(host, Permission::catalogWrite).value_or(QString());
}

const Watchable& CatalogDesk::whoIsSignedIn() const {
    return host.answer(SignedInStaffQuery{});
}

// Pushes before it pulls, so that what is fetched can already include the change. `host` is only
// referred to and must outlive both steps.
static Task<> sendAndPull(const Host& host) {
    co_await host.carryOut(PushNowCommand());
    co_await host.carryOut(SyncPullCommand());
}

void syncBeside(const Host& host, const QString& attempt) {
    background(attempt, sendAndPull(host));
}

}  // namespace zeq
