/*
 * Lists the branch's reservations as a table that can be searched and filtered, and opens the card
 * of the one that is pressed. refresh() builds all rows anew whenever the reservations or the
 * tables change, joining each reservation with the name of its table. Apart from that,
 * tellRefusedReservations() keeps notices on a screen for the reservations that were refused.
 */
#include "app/tables/ui/reservations_list.h"

#include "app/core/literals.h"
#include "app/kit/overlays/standing_notices.h"
#include "app/tables/ui/reservation_card.h"

namespace zeq {

namespace {

// The table's name is stored beside the reservation, so that cells, filter and search needn't look
// it up.
struct Row {
    Reservation reservation;
    QString table;
};

std::vector<ListColumn> columns() {
    std::vector<PickerOption> states;
    // The filter offers every status by name, also those that no row has at the moment.
    for (const auto& name : namesOf<ReservationStatus>())
        states.push_back({.value = labelOf(name.value), .label = labelOf(name.value)});
    return {
        {.key = u"when"_s,
         .label = u"Огноо, цаг"_s,
         .cell = [](const Row& row) { return toneTextCell(reservationWhenText(row.reservation)); }},
        {.key = u"table"_s,
         .label = u"Ширээ"_s,
         .cell = [](const Row& row) { return toneTextCell(row.table); },
         .filter = FilterKind::list},
        {.key = u"guest"_s,
         .label = u"Зочны нэр"_s,
         .cell = [](const Row& row) { return toneTextCell(row.reservation.guestName); }},
        {.key = u"phone"_s,
         .label = u"Утас"_s,
         .cell = [](const Row& row) { return toneTextCell(row.reservation.phone); },
         .giveWay = 1},
        {.key = u"state"_s,
         .label = u"Төлөв"_s,
         .cell = [](const Row& row) { return toneTextCell(labelOf(row.reservation.status), Tone::news); },
         .filter = FilterKind::list,
         .options = states},
        {.key = u"party"_s,
         .label = u"Хүний тоо"_s,
         .cell = [](const Row& row) { return toneTextCell(QString::number(row.reservation.partySize)); },
         .number = [](const Row& row) { return std::optional(double(row.reservation.partySize)); }},
    };
}

}  // namespace

ReservationsList::ReservationsList(TablesModule& tables, QWidget* parent)
    : QWidget(parent), tables_(tables), refresh_(this, [this] { refresh(); }) {
    const auto texts = [](const Row& row) {
        const Reservation& wish = row.reservation;
        return QStringList{wish.guestName, wish.phone, wish.note, row.table};
    };
    const auto open = [this](const Row* row) {
        // Only the id is handed on; the card looks the reservation up for itself, so the row may
        // be replaced while the card is open.
        return openReservationCard(this, tables_, row->reservation.id);
    };
    page_ = new RecordListPage({.name = u"reservations"_s,
                                .columns = columns(),
                                .rowKey = [](const Row& row) { return row.reservation.id; },
                                .searchTexts = texts,
                                .open = open,
                                .emptyText = u"Урьдчилсан захиалга алга. Ширээ захиалахаар нэмнэ."_s});
    column(this)->add(page_, 1);
    refresh_.watch(tables.reservations().list());
    refresh_.watch(tables.open().tables());
    refresh();
}

void ReservationsList::refresh() {
    const Instant midnight = startOfDay(today());
    const std::vector<DiningTable> own = tables_.branchTables();
    std::vector<Row> rows;
    for (const Reservation& reservation : *tables_.reservations().list()) {
        // The list begins at midnight, but a booking from before it stays as long as it is still
        // kept. Guests booked for 23:30 so don't vanish at 00:00 while their table is held.
        if (reservation.startsAt < midnight && !reservation.isStillKept(now())) continue;
        const DiningTable* table = tableWithId(own, reservation.tableId);
        // A table unknown to this branch isn't enough to drop the row: it is dropped only if the
        // table belongs to another branch. Otherwise it is listed with an empty table name.
        if (tables_.isOfAnotherBranch(reservation.tableId)) continue;
        rows.push_back({reservation, table ? table->name : QString()});
    }
    // The list's error goes along with the rows, so the page can tell a failed load from an empty
    // list.
    page_->setRows(std::move(rows), tables_.reservations().list().error());
}

void tellRefusedReservations(TablesModule& tables, QWidget* screen) {
    // The callback refers to the module's own list and reads it anew at each call, so the module
    // has to outlive the notices.
    const auto& refused = tables.reservations().refused();
    new StandingNotices(screen, u"reservation-refused-"_s, refused, [&refused] {
        std::vector<StandingNotices::Matter> open;
        for (const RefusedReservation& reservation : *refused)
            open.push_back({reservation.operationId, reservation.text});
        return open;
    });
}

}  // namespace zeq
