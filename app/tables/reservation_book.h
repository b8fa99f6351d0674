#pragma once

#include "app/core/error.h"
#include "app/tables/open_tables.h"
#include "app/tables/reservation.h"

namespace zeq {

/// A reservation that the server didn't take, and that nobody has been told of.
struct RefusedReservation {
    QString operationId;
    /// "Болд · 99112233 · 05/01 18:30: Энэ ширээ тэр цагт аль хэдийн захиалагдсан"
    QString text;
    bool operator==(const RefusedReservation&) const = default;
};

/// The reservations of this till's tables, and the rules that they follow. Nothing has changed after a
/// refusal.
class ReservationBook {
  public:
    using Result = std::optional<Refusal>;

    ReservationBook(Database& database, const Host& host, OpenTables& tables);

    /// By their start.
    const Live<std::vector<Reservation>>& list() const { return list_; }
    /// Null: there is none.
    const Reservation* find(const QString& id) const;

    /// One without an id is new. The refusal's field: "table", "guest" or none.
    Result book(Reservation reservation);
    /// The same, and waits for the server's word: another till may have promised the table, too.
    Task<Result> bookForSure(Reservation reservation);
    /// Of those that were booked without a line.
    const Live<std::vector<RefusedReservation>>& refused() const { return refused_; }
    /// What somebody changed of a booking while another till seated its guests, or ended it while another
    /// did, needs nobody's decision.
    void forgetOvertaken();
    /// The guests are here: their table is the current one from now on.
    Result seat(const QString& id);
    /// `noShow` or `cancelled`.
    Result end(const QString& id, ReservationStatus status);

  private:
    Result refusalOf(const Reservation& reservation) const;
    Result queue(Reservation reservation, QString* operationId);
    std::vector<RefusedReservation> readRefused() const;
    Result notBooked(const QString& id) const;

    Database& database_;
    const Host& host_;
    OpenTables& tables_;
    Live<std::vector<Reservation>> list_;
    /// Whose verdict somebody waits for.
    Observable<QString> awaited_;
    Live<std::vector<RefusedReservation>> refused_;
    Watch awaitedWatch_;
};

/// What stands in the way when a table that somebody reserved can't be opened.
QString tableBusyText();

}  // namespace zeq
