#pragma once

#include <QString>
#include <QStringList>

#include "app/database/database.h"

namespace zeq {

/// The number after the highest of its kind: "RC-0010" after "RC-0009".
QString nextDocumentNumber(const QString& prefix, const QStringList& references);
/// The same after those that this registration has in a table.
QString nextDocumentNumber(Database& database, const QByteArray& table, const QString& prefix);
/// The same for records that can be deleted: no number comes twice.
QString countedDocumentNumber(Database& database, const QString& prefix);

/// "GR-20260501-1A2B3C": the day in UTC, as the server counts it, and the end of the id.
QString serverReference(const QString& prefix, Instant moment, const QString& id);

}  // namespace zeq
