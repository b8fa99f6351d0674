#pragma once

#include <QSet>
#include <QString>
#include <optional>

#include "app/database/database.h"

namespace zeq {

/// The products that a branch doesn't sell just now (a dish that has run out), as this till knows it.
QSet<QString> itemPausesForBranch(Database& database, const QString& branchId);

/// Each queues an operation; the set shows it at once.
void pauseItem(Database& database, const QString& branchId, const QString& productId, Instant occurredAt,
               const std::optional<QString>& staffId);
void resumeItem(Database& database, const QString& branchId, const QString& productId, Instant occurredAt);

}  // namespace zeq
