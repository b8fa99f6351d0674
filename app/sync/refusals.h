#pragma once

#include <QString>
#include <vector>

#include "app/database/database.h"
#include "app/database/rows/sync.h"

namespace zeq {

/// An operation that the server didn't take, as long as nobody has put it aside.
struct RefusedOperation {
    OutboxRecordRow record;
    /// Whom or what it names: "Сүү", "№ 0012 · 45 000₮".
    QString subject = {};
    /// Sales of the record that it was to create. They can't go before it.
    qint64 waitingSales = 0;
    bool operator==(const RefusedOperation&) const = default;
};

/// In the order of queuing. What makes the server fail stands among them, though it is tried again.
std::vector<RefusedOperation> readRefusals(Database& database);

/// Whether what the operation tells still holds on this till. Other changes were taken back with the refusal.
bool canSendAgain(const OutboxRecordRow& record);
/// Queues it at its old place once more, with what was blocked behind it. The person answers for it now.
void sendAgain(Database& database, const QString& operationId, const QString& staffId);
/// Nobody is told of it any more, nor of what was blocked behind it. Nothing waits for it, either.
void putAside(Database& database, const QString& operationId);

}  // namespace zeq
