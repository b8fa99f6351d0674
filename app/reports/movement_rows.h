#pragma once

#include "app/core/host.h"
#include "app/core/item_unit.h"
#include "app/inventory/stock.h"
#include "app/reports/report_answers.h"

namespace zeq {

/// What somebody looks for among the movements of stock. Empty: whatever it is.
struct MovementsWanted {
    DateRange days;
    QString storageId;
    std::optional<MovementSource> source;
    /// In small letters.
    QString search;
    int length = 500;
    /// Off: what the other shops sold is left out.
    bool ofEveryBranch = true;
};

/// A movement of stock as the report lists it, whoever told of it.
struct MovementRow {
    QString id;
    QString time;
    std::optional<Instant> at;
    QString item;
    QString itemId;
    QString storage;
    QString reason;
    QString actor;
    std::optional<Thousandths> change;
    ItemUnit unit = ItemUnit::piece;
    QString storageId;
    std::optional<MovementSource> source;
    /// What a search finds it by, besides what shows.
    QStringList found;
    /// Of this till's own: all that is known.
    std::optional<StockMovement> own = {};
    /// Where the server's list goes on behind this row; empty: nowhere.
    QString cursor = {};
};

/// `cursor`: empty: from the beginning.
ReportRequest movementsRequest(const MovementsWanted& wanted, const QString& cursor);
/// What the server has chosen, it has chosen by what was wanted.
std::vector<MovementRow> movementRowsOf(const Host& host, const ReportAnswer& answer,
                                        const MovementsWanted& wanted);
Task<std::optional<std::vector<StockMovement>>> readReportedMovements(ReportAnswers& answers,
                                                                      const Host& host,
                                                                      ReportedMovementsCommand wanted);
/// This till's own, behind a row of them; null: from the beginning.
std::vector<MovementRow> ownMovementRows(const Host& host, const MovementsWanted& wanted,
                                         const MovementRow* last);

}  // namespace zeq
