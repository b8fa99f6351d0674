/*
 * Keeps drawer days and their cash moves as rows and reads them back, within the present
 * registration. A day is open while its closed_at is null. Its `close` text holds little more than
 * the beginning mark at first and the whole close later, so the same reader serves both.
 * readDrawerState joins the open day, its moves and what the last close left behind into the state
 * on which the module and the totals work.
 */
#include "app/drawer/drawer_store.h"

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/drawer.h"
#include "app/drawer/drawer_json.h"

namespace zeq {

namespace {

// A business date that can't be read becomes a null date; the day itself is still returned.
DrawerDay dayOf(const LocalDrawerDayRow& row) {
    return {.id = row.id,
            .businessDate = parseDay(row.businessDate).value_or(QDate()),
            .branchId = row.branchId,
            .openedBy = row.openedBy,
            .openedAt = row.openedAt,
            .openingCash = row.openingCash,
            .closedAt = row.closedAt};
}

std::optional<DrawerDayClose> closeOf(const LocalDrawerDayRow& row) {
    return row.close ? drawerCloseFromJson(dayOf(row), *row.close) : std::nullopt;
}

// Moves of the same moment stay in the order in which they were stored. The note has no column of
// its own: readMoveReason takes it out of the reason's text.
std::vector<DrawerCashMove> movesOf(Database& database, const QString& registration, const QString& dayId) {
    std::vector<DrawerCashMove> moves;
    for (const auto& row : database.all<LocalDrawerMoveRow>(
             "WHERE registration = ? AND day_id = ? ORDER BY at, rowid", registration, dayId)) {
        DrawerCashMove move{
            .id = row.id, .dayId = row.dayId, .by = row.movedBy, .at = row.at, .amount = row.amount};
        readMoveReason(move, row.reason);
        moves.push_back(std::move(move));
    }
    return moves;
}

// Leaves out who opened the day, the closing time and the close text.
LocalDrawerDayRow rowOf(Database& database, const DrawerDay& day) {
    return {.id = day.id,
            .registration = readRegistrationId(database),
            .branchId = day.branchId,
            .businessDate = dayText(day.businessDate),
            .openedAt = day.openedAt,
            .openingCash = day.openingCash};
}

}  // namespace

DrawerState readDrawerState(Database& database) {
    const QString registration = readRegistrationId(database);
    DrawerState state;
    // Should several days be open, the one opened last counts.
    const auto open = database.first<LocalDrawerDayRow>(
        "WHERE registration = ? AND closed_at IS NULL ORDER BY opened_at DESC LIMIT 1", registration);
    if (open) {
        state.openDay = dayOf(*open);
        state.moves = movesOf(database, registration, open->id);
        if (const auto begun = closeOf(*open)) state.mark = begun->mark;
    }
    // Taken by row order, not by closing time, so a clock that was set back doesn't bring up an
    // older day.
    const auto closed = database.first<LocalDrawerDayRow>(
        "WHERE registration = ? AND closed_at IS NOT NULL ORDER BY rowid DESC LIMIT 1", registration);
    // Time and id are set even if the close text can't be read. The totals can then still begin at
    // that time.
    if (closed) {
        state.lastClosedAt = closed->closedAt;
        state.lastClosedId = closed->id;
        if (const auto close = closeOf(*closed)) {
            // The loop below keeps the last cardUnsold move, with zero as its floor. Moves of -20
            // 000 from the opening and 35 000 from the close give 0, then 35 000. With only the
            // -20 000 it stays 0, so the next opening has nothing to take out.
            state.lastKept = close->keep;
            // What that day took out at its opening stands before it.
            for (const DrawerCashMove& move : close->moves)
                if (move.reason == DrawerMoveReason::cardUnsold)
                    state.lastCardUnsold = std::max(move.amount, Tugriks());
            // Goes before the mark that the open day stored; that one holds only where the last
            // close has none that can be read.
            if (close->mark) state.mark = close->mark;
        }
    }
    return state;
}

std::vector<DrawerDayClose> readClosedDays(Database& database, const DateRange& days) {
    std::vector<DrawerDayClose> closes;
    // Both the first and the last date of the range are included.
    for (const auto& row : database.all<LocalDrawerDayRow>(
             "WHERE registration = ? AND closed_at IS NOT NULL AND business_date BETWEEN ? AND ? ORDER BY "
             "closed_at DESC",
             readRegistrationId(database), dayText(days.start), dayText(days.end))) {
        if (auto close = closeOf(row)) closes.push_back(std::move(*close));
    }
    return closes;
}

std::optional<DrawerDayClose> readClosedDay(Database& database, const QString& id) {
    const auto row = database.first<LocalDrawerDayRow>(
        "WHERE id = ? AND registration = ? AND closed_at IS NOT NULL", id, readRegistrationId(database));
    return row ? closeOf(*row) : std::nullopt;
}

void storeOpenedDay(Database& database, const DrawerDay& day, const DrawerMark& mark) {
    LocalDrawerDayRow row = rowOf(database, day);
    row.openedBy = day.openedBy;
    // The mark is stored at once, so that a first day, with no close before it, keeps its
    // beginning however often the state is read.
    row.close = drawerCloseJson({.day = day, .mark = mark});
    database.transaction([&] {
        database.insert(row);
        // An empty day id marks moves noted between days, such as a card deposit. In the same
        // transaction as the insert, they can't end up with a day that wasn't stored.
        database.run("UPDATE local_drawer_moves SET day_id = ? WHERE day_id = '' AND registration = ?",
                     day.id, row.registration);
    });
}

void storeDrawerMove(Database& database, const DrawerCashMove& move) {
    database.insert(LocalDrawerMoveRow{.id = move.id,
                                       .registration = readRegistrationId(database),
                                       .dayId = move.dayId,
                                       .at = move.at,
                                       .amount = move.amount,
                                       .reason = moveReasonText(move),
                                       .movedBy = move.by});
}

void storeClosedDay(Database& database, const DrawerDayClose& close) {
    database.transaction([&] {
        // What was stored at the opening stays as it was stored.
        const auto opened = database.find<LocalDrawerDayRow>(close.day.id);
        // Starting from the stored row keeps its registration, opener and opening cash, whatever
        // the close says of them.
        LocalDrawerDayRow row = opened ? *opened : rowOf(database, close.day);
        row.closedAt = close.day.closedAt;
        // Replaces the text from the opening, mark included: from now on the mark is the one at
        // which the next day begins.
        row.close = drawerCloseJson(close);
        database.put(row);
        // Needs closedAt to be set, which closeOf does.
        enqueueOutboxOperation(
            database, {u"drawer.close"_s, *close.day.closedAt, drawerClosePayload(close), close.day.id, {}});
    });
}

}  // namespace zeq
