#pragma once

#include <QDate>
#include <QStringList>

#include "app/database/database.h"
#include "app/inventory/entry_lines.h"

namespace zeq {

/// A delivery while it is being entered.
struct Delivery {
    /// Empty: none.
    QString supplierId;
    /// Empty: the first storage.
    QString storageId;
    /// None: today, also when midnight has passed meanwhile.
    std::optional<QDate> day;
    /// Of the supplier's delivery notes.
    QStringList papers;
    std::vector<EntryLine> lines;
    /// The order that it answers; empty: none.
    QString orderId;

    /// False: the papers' numbers have no room for it.
    bool addPaper(const QString& number);
    bool hasRoomForPaper() const;
    QString paperText() const { return papers.join(QStringLiteral(", ")); }
    /// On an earlier day at the present time of day.
    Instant receivedAt() const;
};

/// The delivery that somebody has begun to enter at this till: it waits through a lock and a power cut until
/// it is booked or given up. Its products have their ids alone.
Delivery readBegunDelivery(Database& database);
/// Without lines: nothing is kept.
void keepBegunDelivery(Database& database, const Delivery& delivery);

}  // namespace zeq
