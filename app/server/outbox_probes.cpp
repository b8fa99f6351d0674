#include "app/server/outbox_probes.h"

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

int countPendingOperations(Database& database, const QStringList& types) {
    const QByteArray select =
        "SELECT operation_type, COUNT(*) FROM outbox_records WHERE state = 'pending' AND registration = ? "
        "GROUP BY operation_type";
    int count = 0;
    for (Rows rows = database.query(select, readRegistrationId(database)); rows.next();) {
        if (types.isEmpty() || types.contains(rows.get<QString>(0))) count += int(rows.get<qint64>(1));
    }
    return count;
}

bool hasPendingPinChange(Database& database, const QString& deviceId) {
    const QString path = u"/device-access/devices/"_s + deviceId + u"/pin"_s;
    const QByteArray select =
        "SELECT payload FROM outbox_records WHERE state = 'pending' AND registration = ? "
        "AND operation_type = 'api.call'";
    for (Rows rows = database.query(select, readRegistrationId(database)); rows.next();) {
        const auto payload = parseJson(rows.get<QString>(0).toUtf8());
        if (!payload || !payload->is_object()) continue;
        if (Fields(*payload, {}, Fields::lenient).optionalText("path") == path) return true;
    }
    return false;
}

}  // namespace zeq
