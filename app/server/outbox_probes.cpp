/*
 * Answers two questions from the pending rows of the outbox, each limited to the current
 * registration, so that rows of another one don't count.
 */
#include "app/server/outbox_probes.h"

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

qint64 countPendingOperations(Database& database) {
    // COUNT gives a row even for an empty table, so there is a value to dereference.
    return *database.value<qint64>(
        "SELECT COUNT(*) FROM outbox_records WHERE registration = ? AND state = 'pending'",
        readRegistrationId(database));
}

bool hasPendingPinChange(Database& database, const QString& deviceId) {
    const QString path = u"/device-access/devices/"_s + deviceId + u"/pin"_s;
    // The path sits inside the JSON payload, so SQL narrows by type and the loop compares the
    // paths.
    const QByteArray select =
        "SELECT payload FROM outbox_records WHERE state = 'pending' AND registration = ? "
        "AND operation_type = 'api.call'";
    for (Rows rows = database.query(select, readRegistrationId(database)); rows.next();) {
        const Json payload = storedJson(rows.get<QString>(0));
        if (Fields(payload, {}, Fields::lenient).optionalText("path") == path) return true;
    }
    return false;
}

}  // namespace zeq
