#pragma once

#include "app/core/error.h"
#include "app/tables/open_tables.h"
#include "app/tables/reservation.h"

namespace zeq {

/// The reservations of this till's tables, and the rules that they follow. Nothing has changed after a
/// refusal.
class ReservationBook {
  public:
    using Result = std::optional<Refusal>;

    ReservationBook(Database& database, OpenTables& tables);

    /// By their start.
    const Live<std::vector<Reservation>>& list() const { return list_; }
    /// Null: there is none.
    const Reservation* find(const QString& id) const;

    /// One without an id is new. The refusal's field: "table", "guest" or none.
    Result book(Reservation reservation);
    /// The guests are here: their table is the current one from now on.
    Result seat(const QString& id);
    /// `noShow` or `cancelled`.
    Result end(const QString& id, ReservationStatus status);

  private:
    Result refusalOf(const Reservation& reservation) const;
    Result notBooked(const QString& id) const;

    Database& database_;
    OpenTables& tables_;
    Live<std::vector<Reservation>> list_;
};

/// What stands in the way when a table that somebody reserved can't be opened.
QString tableBusyText();

}  // namespace zeq
