#pragma once

#include "app/tables/dining_table.h"
#include "app/tables/reservation.h"
#include "app/tables/tables_state.h"

namespace zeq {

enum class TableStatus { free, seated, waiting, bill, reserved, cleaning };
template <>
std::span<const Name<TableStatus>> namesOf<TableStatus>();

/// A kitchen that has part of a table's order.
struct KitchenWait {
    qint64 lines = 0;
    int minutes = 0;
    QString station;
    QString tableId;
    bool operator==(const KitchenWait&) const = default;

    bool isLong() const { return minutes > 20; }
};

/// A short text on a table's corner.
struct TableFlag {
    bool isAlert = false;
    QString text;
    bool operator==(const TableFlag&) const = default;
};

/// What the floor says of its tables at one moment.
class FloorFacts {
  public:
    FloorFacts(const TablesState& state, const std::vector<Reservation>& reservations, Instant now);

    const TablesState& state() const { return state_; }
    TableStatus statusOf(const DiningTable& table) const;
    /// "Идэвхгүй" for an archived table.
    QString statusLabel(const DiningTable& table) const;
    /// From top to bottom.
    QStringList linesOf(const DiningTable& table) const;
    /// `forgotten`: how many dishes of the table a kitchen should have and hasn't.
    std::optional<TableFlag> flagOf(const DiningTable& table, int forgotten = 0) const;

    /// The longest first; after an hour nobody counts them any more.
    const std::vector<KitchenWait>& waits() const { return waits_; }
    /// Guests who come within two hours or are late, to any branch.
    std::vector<Reservation> arrivals() const;
    /// The table's next reservation today, or within two hours. Null: none.
    const Reservation* upcoming(const QString& tableId) const;

  private:
    const Reservation* reservedSoon(const QString& tableId) const;
    const KitchenWait* waitOf(const QString& tableId) const;
    QString seatedLine(const DiningTable& table) const;

    const TablesState& state_;
    const std::vector<Reservation>& reservations_;
    Instant now_;
    std::vector<KitchenWait> waits_;
};

int minutesBetween(Instant from, Instant to);
/// "2:05", or "3 хоног"
QString openDurationText(Instant openedAt, Instant now);
/// "3 зочин"
QString guestsLabel(int guests);

}  // namespace zeq
