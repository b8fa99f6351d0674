#include "app/database/outbox.h"

#include <QRandomGenerator>

#include "app/core/text.h"
#include "app/database/rows/sync.h"

namespace zeq {

QString readRegistrationId(Database& database) {
    return database.value<QString>("SELECT COALESCE(tenant_id, '') FROM device_registrations WHERE id = 1")
        .value_or(QString());
}

// NOT IN would make a table of its list for each row.
static const QByteArray besideSales =
    "(operation_type <> 'order.create' AND operation_type <> 'stock.movement' "
    "AND operation_type <> 'payment.capture' AND operation_type <> 'order.complete' "
    "AND operation_type <> 'fiscal.record_filing' OR instr(payload, '\"appointment_id\"') > 0)";

QByteArray ReplayedIndex::waiting() {
    return "(resolved_at IS NULL AND " + besideSales + ")";
}

QByteArray ReplayedIndex::answered() {
    return "resolved_at IS NOT NULL AND " + besideSales;
}

QByteArray replayed(const QByteArray& types, const QByteArray& answeredSince) {
    // SQLite takes an index only for the very words that it was made with. The plus sign keeps it from going
    // by the type alone.
    return "(" + ReplayedIndex::waiting() + " OR " + besideSales + " AND operation_type " + types + " AND " +
           answeredSince + ") AND +operation_type " + types;
}

QString newUuidV7(Instant time) {
    quint32 random[4];
    QRandomGenerator::system()->fillRange(random);
    QByteArray bytes(reinterpret_cast<const char*>(random), 16);
    const qint64 moment = time.time_since_epoch().count();
    // Lists are sorted by it: those of one millisecond stand in their order, too.
    thread_local qint64 lastMoment = 0;
    thread_local quint32 place = 0;
    place = std::exchange(lastMoment, moment) == moment ? place + 1 : random[1] % 1024;
    for (int i = 0; i < 6; ++i)
        bytes[i] = char(moment >> (8 * (5 - i)));
    bytes[6] = char(((place >> 8) & 0x0F) | 0x70);
    bytes[7] = char(place);
    bytes[8] = char((bytes[8] & 0x3F) | 0x80);
    QString text = QString::fromLatin1(bytes.toHex());
    for (int at : {20, 16, 12, 8})
        text.insert(at, u'-');
    return text;
}

bool isUuid(const QString& text) {
    static const QRegularExpression form(u"[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}"_s);
    return matchesWhole(form, text);
}

QString enqueueOutboxOperation(Database& database, const OutboxOperation& operation) {
    OutboxRecordRow row;
    row.operationId = operation.operationId ? *operation.operationId : newUuidV7(operation.occurredAt);
    row.operationType = operation.type;
    row.occurredAt = operation.occurredAt;
    row.payload = jsonText(operation.payload);
    row.groupId = operation.groupId;
    row.state = u"pending"_s;
    row.registration = readRegistrationId(database);
    database.insert(row);
    return row.operationId;
}

}  // namespace zeq
