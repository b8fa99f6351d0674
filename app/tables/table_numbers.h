#pragma once

#include <QDate>

#include "app/core/clock.h"
#include "app/database/database.h"

namespace zeq {

/// What a till tells the others of a table that isn't its own. The server takes a table's news from its
/// holder only, so these travel as order numbers of a letter of their own, which any till may open and all
/// tills hear of.
struct TableNumber {
    QString id;
    /// At most 200 characters, beginning with the table's id.
    QString summary;
    QString deviceId;
    Instant createdAt;
    /// As "авч явах" would be written.
    bool isAway = false;
    /// None: it isn't over yet.
    std::optional<Instant> handedAt;
    /// The server took no word of it: no other till knows.
    bool isUntold = false;
    bool operator==(const TableNumber&) const = default;
};

/// Its id.
QString openTableNumber(Database& database, const QString& branchId, Instant at, const QString& summary,
                        bool isAway);
void endTableNumber(Database& database, const QString& id, Instant at);
/// It counts no more.
void cancelTableNumber(Database& database, const QString& id, Instant at);
/// Where another till was faster with the number: nobody else would hear of it. True: something has to be
/// sent.
bool repeatRefusedNumbers(Database& database);

/// Of this day and later, oldest first, without those that count no more. What this till did lies over what
/// the server last told.
std::vector<TableNumber> readTableNumbers(Database& database, QDate since, const QString& deviceId);

}  // namespace zeq
