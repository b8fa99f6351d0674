#pragma once

#include <QString>
#include <QStringList>
#include <vector>

#include "app/core/values.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"

namespace zeq {

/// An operation that the server didn't take, as long as nobody has put it aside. What was held back behind it
/// goes and stays with it.
struct RefusedOperation {
    OutboxRecordRow record;
    /// Whom or what it names: "Сүү", "№ 0012 · 45 000₮", "300 баримт · 2 100 000₮".
    QString subject = {};
    /// Ids of the same part of further sales, refused for the same reason, or of further changes of the kind
    /// at which the server fails.
    QStringList alike = {};
    /// Sales of the record that it was to create. They can't go before it.
    qint64 waitingSales = 0;
    bool operator==(const RefusedOperation&) const = default;
};

/// In the order of queuing. What makes the server fail stands among them, though it is tried again.
std::vector<RefusedOperation> readRefusals(Database& database);
/// How many operations they are.
qint64 countRefusals(Database& database);
/// Refused bookings of guests who are still expected, and have to be told.
std::vector<OutboxRecordRow> readUntoldBookings(Database& database);
/// The latest hour that another desk gave the guest of a refused booking, while this till knew nothing of it;
/// empty: none.
QString readHourElsewhere(Database& database, const QString& refusedBooking);

/// Whether the write tells of what lies on the shelf or went over the counter, whatever the server says:
/// goods that came, or that a buyer brought back, and their money.
bool staysDone(const OutboxRecordRow& record);
/// Whether what the operation tells still holds on this till. Other changes were taken back with the refusal.
bool canSendAgain(const OutboxRecordRow& record);
/// Queues it at its old place once more, with what was blocked behind it, under another id: the server's word
/// on the first one is final. The person answers for it now.
void sendAgain(Database& database, const QString& operationId, const QString& staffId);
/// Nobody is told of it any more, nor of what was blocked behind it. Nothing waits for it, either.
void putAside(Database& database, const QString& operationId);
/// So much of what the sale was paid in this way went back past the server: of payments that it refused only
/// the rest can still be sent.
void lowerRefusedPayments(Database& database, const QString& saleId, const QString& methodId, Tugriks amount);
/// What was put aside, and matters after all, is refused as before, with what went with it.
void takeUpAgain(Database& database, const QString& operationId);

}  // namespace zeq
