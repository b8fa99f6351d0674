#pragma once

#include "app/sample/sample_business.h"
#include "app/sync/sync.h"
#include "tests/shop/shop_server.h"
#include "tests/support/till.h"

namespace zeq {

/// A till with all that matters to the server. Destroyed in the middle of its work it is a till that was
/// killed there.
struct JoinedTill : TillParts {
    Sync sync;

    JoinedTill(const QString& folder, const QString& serverUrl)
        : TillParts(folder, serverUrl), sync(database, access, settings, host) {
        host.start({access.module(), sync.module(), {.id = u"catalog"_s}});
        access.start();
    }

    /// Lets the till work until the condition holds; false: it didn't in time.
    template <class Condition>
    static bool until(Condition condition, milliseconds limit = 2min) {
        const Instant end = now() + limit;
        while (!condition()) {
            if (now() > end) return false;
            QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
        }
        return true;
    }

    void join(const QString& code) {
        until([&] { return !access.signIn().state()->isBusy(); });
        waitFor(run(access.signIn().sendJoinRequest(code)));
        waitFor(run(access.signIn().checkJoinStatus()));
    }
    static Task<Done> run(Task<> task) {
        co_await std::move(task);
        co_return Done{};
    }

    qint64 count(const QByteArray& table, const QByteArray& condition = "1") {
        return *database.value<qint64>("SELECT COUNT(*) FROM " + table + " WHERE " + condition);
    }
};

}  // namespace zeq
