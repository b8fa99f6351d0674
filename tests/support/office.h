#pragma once

#include <QTemporaryDir>

#include "app/core/host.h"
#include "app/core/literals.h"
#include "app/database/rows/sync.h"
#include "app/server/module_api.h"
#include "tests/support/flow.h"
#include "tests/support/scripted_http.h"

namespace zeq {

/// What a feature's store stands on: a database in memory, somebody signed in, and a server that the test
/// plays.
struct Office {
    QTemporaryDir folder;
    SecretStore store{folder.path(), {}};
    QueuedSecrets secrets{store};
    ScriptedHttp http;
    ApiClient api{QStringLiteral("https://api.example.mn"), [] { return QStringLiteral("device"); }, http};
    Database database{QStringLiteral(":memory:")};
    QString staffId = QStringLiteral("bold");
    Host host;
    /// A store is tried without its module, which would tell its paths: here all are its own.
    ModuleRoutes routes;
    ModuleApiAccess access{routes,
                           api,
                           database,
                           secrets,
                           [] { return QString(); },
                           [this] { return staffId; },
                           [] { return false; },
                           {}};

    Office() { routes.claim(QStringLiteral("office"), {QStringLiteral("/v1/")}); }
    ModuleApiClient client() const { return {access, QStringLiteral("office")}; }

    /// The payloads of the queued operations, in their order.
    std::vector<Json> queued() {
        std::vector<Json> payloads;
        for (const auto& row : database.all<OutboxRecordRow>("ORDER BY seq"))
            payloads.push_back(*parseJson(row.payload.toUtf8()));
        return payloads;
    }
    /// "product p, barcode b": what the last operation touches, in its order.
    QString touched() {
        QStringList texts;
        for (const auto& row :
             database.all<PendingMirrorEditRow>("WHERE operation_id = (SELECT operation_id FROM "
                                                "outbox_records ORDER BY seq DESC LIMIT 1) ORDER BY id"))
            texts.push_back(row.entityType + u' ' + row.entityId);
        return texts.join(QStringLiteral(", "));
    }
};

}  // namespace zeq
