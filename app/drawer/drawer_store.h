#pragma once

#include "app/core/date_range.h"
#include "app/database/database.h"
#include "app/drawer/drawer_day.h"

namespace zeq {

/// How the drawer stands.
struct DrawerState {
    std::optional<DrawerDay> openDay;
    /// Of the open day, in their order.
    std::vector<DrawerCashMove> moves;
    std::optional<Instant> lastClosedAt;
    /// Empty: no day was closed.
    QString lastClosedId;
    /// What the last close counted of money by card for orders that weren't sold.
    Tugriks lastCardUnsold;
    /// What the last close left in the drawer; none: no day was closed, or its figures can't be read.
    std::optional<Tugriks> lastKept;
    /// What the day begins behind: what the last close counted, or what stood there at the first opening.
    /// None: as above, or it was stored by an older till.
    std::optional<DrawerMark> mark;
    bool operator==(const DrawerState&) const = default;
};

// Days belong to the business for which the till worked when it opened them; another one's are never seen.

DrawerState readDrawerState(Database& database);
/// The latest first. A day whose figures can't be read is left out.
std::vector<DrawerDayClose> readClosedDays(Database& database, const DateRange& days);
/// None: it is open, can't be read, or never was.
std::optional<DrawerDayClose> readClosedDay(Database& database, const QString& id);

/// What was noted while no day was open is this one's.
void storeOpenedDay(Database& database, const DrawerDay& day, const DrawerMark& mark);
void storeDrawerMove(Database& database, const DrawerCashMove& move);
/// Closes the day and queues what the server learns of it, both or neither.
void storeClosedDay(Database& database, const DrawerDayClose& close);

}  // namespace zeq
