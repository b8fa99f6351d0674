/*
 * Shows one reservation in a side overlay and carries out what is chosen there.
 * openReservationCard() has reservationCard() build the window, whose body and footer both come
 * from CardBody. The body keeps the reservation's id rather than the reservation: refresh() looks
 * it up again whenever the reservations or the open tables change, rewrites the texts and hands
 * the buttons new handlers. Actions end in finish(), which closes the card or shows the refusal,
 * except for editing, which leaves the card open.
 */
#include "app/tables/ui/reservation_card.h"

#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/tables/list_column.h"
#include "app/tables/floor_facts.h"
#include "app/tables/ui/reservation_editor.h"
#include "app/tables/ui/table_dialogs.h"

namespace zeq {

namespace {

// A table that isn't among the branch's own gives a dash, so the subtitle keeps its three parts.
QString subtitleOf(const TablesModule& tables, const Reservation& reservation) {
    const std::vector<DiningTable> own = tables.branchTables();
    const DiningTable* table = tableWithId(own, reservation.tableId);
    return withDots(
        {table ? table->name : u"—"_s, reservationWhenText(reservation), labelOf(reservation.status)});
}

/// Before that nobody takes who stands there for these guests.
constexpr auto earliestSeating = 12h;

/// The table is kept for them now: whoever comes are they.
bool isExpectedSoon(const Reservation& reservation) {
    // There is no upper limit: once the hold has begun this stays true, also long after startsAt.
    return now() >= reservation.startsAt - reservationHold;
}

/// The card's content. It follows the reservation wherever that is changed.
class CardBody : public InspectorBody {
  public:
    CardBody(TablesModule& tables, QString id, std::function<void()> done)
        : tables_(tables), id_(std::move(id)), done_(std::move(done)), refresh_(this, [this] { refresh(); }) {
        note_ = paragraph({}, {.size = 13, .colour = &SurfaceTheme::inkMuted});
        facts_ = new FactList(u"reservation"_s);
        edit_ = button(u"reservation-edit"_s, u"Захиалга засах"_s);
        noShow_ = button(u"reservation-no-show"_s, u"Ирээгүй"_s);
        cancel_ = button(u"reservation-cancel-booking"_s, u"Цуцлах"_s);
        const Reservation* reservation = book().find(id_);
        // Decided once, when the card opens, because the labels of other_ and of the footer's
        // button are fixed from here on. refresh() pairs its handlers with the same flag; if it
        // were worked out anew there, a button could do what the other one says. A missing or
        // ended reservation counts as seating first.
        seatsFirst_ = !reservation || !reservation->isBooked() || isExpectedSoon(*reservation);
        const auto [first, second] = seatsFirst_ ? std::pair(seatKey, openKey) : std::pair(openKey, seatKey);
        other_ = button(second.first, second.second);
        auto* actions = column();
        // Some of them say below why they can't be pressed yet.
        actions->gap(8).add(&row()->gap(8).add(edit_, 1, Qt::AlignTop).add(other_, 1, Qt::AlignTop));
        actions->add(&row()->gap(8).add(noShow_, 1, Qt::AlignTop).add(cancel_, 1, Qt::AlignTop));
        auto* group = new InspectorSection(u"Урьдчилсан захиалга"_s);
        group->add(note_).add(facts_).add(holder(actions));
        add(group);
        footer_ = new InspectorFooter({.cancelKey = u"reservation-close"_s,
                                       .saveLabel = first.second,
                                       .saveKey = first.first,
                                       .cancelLabel = u"Хаах"_s});
        footer_->whenCancelled([this] { done_(); });
        refresh_.watch(book().list());
        refresh_.watch(tables.open().tables());
        // Comes last, as it writes to the note, the facts, the buttons and the footer made above.
        refresh();
    }
    InspectorFooter* footer() const { return footer_; }

  private:
    ReservationBook& book() const { return tables_.reservations(); }
    using KeyAndLabel = std::pair<QString, QString>;
    inline static const KeyAndLabel seatKey{u"reservation-seat"_s, u"Суулгах"_s};
    inline static const KeyAndLabel openKey{u"reservation-open-table"_s, u"Ширээг нээх"_s};
    static KitButton* button(const QString& key, const QString& label) {
        auto* made = new KitButton(key, label, KitButtonTone::secondary);
        made->setSmallText(true);
        made->setCompact(true);
        return made;
    }

    // An empty result means that it worked, and the card closes. A refusal is shown over the card,
    // which stays open for another try.
    void finish(const ReservationBook::Result& refusal) {
        if (refusal)
            showNotice(this, refusal->text, {.isError = true});
        else
            done_();
    }
    // The editor takes its reservation by value, so it doesn't matter to it when the list changes
    // while it is open. The card stays behind it and hears of the change through refresh_.
    Task<> edit() {
        const Reservation* reservation = book().find(id_);
        if (reservation) co_await openReservationEditor(this, tables_, *reservation);
    }
    /// Nobody can take it back.
    Task<> end(ReservationStatus status) {
        // The pointer is read only before the question is asked. After the wait the id is used,
        // since the list may have changed meanwhile.
        const Reservation* reservation = book().find(id_);
        if (!reservation) co_return;
        const bool isCancelled = status == ReservationStatus::cancelled;
        Question question{.title = isCancelled ? u"Захиалгыг цуцлах уу?"_s : u"Зочин ирээгүй юу?"_s,
                          .confirm = isCancelled ? u"Цуцлах"_s : u"Ирээгүй"_s,
                          .message = withDots({reservation->guestName, reservationWhenText(*reservation),
                                               guestsLabel(reservation->partySize)}),
                          .danger = true,
                          .key = u"reservation-end"_s};
        const bool isMeant = co_await ask(this, std::move(question));
        if (isMeant) finish(book().end(id_, status));
    }
    /// For whoever stands there: they are counted as at any other table.
    Task<> openTable() {
        const Reservation* reservation = book().find(id_);
        const DiningTable* found =
            reservation ? tableWithId(*tables_.open().tables(), reservation->tableId) : nullptr;
        if (!found) co_return;
        // A copy, because the list of tables may change while the guests are being counted.
        const DiningTable table = *found;
        GuestCount count;
        // Guests are counted only where the table can be expected to open. If it is in use or
        // opening is refused altogether, open() is called at once with the count left as it was
        // made, and its result decides. Leaving the count unanswered opens nothing.
        if (!tables_.open().state()->isInUse(table.id) && !tables_.open().refusal()) {
            const auto counted = co_await askGuestCount(this, table);
            if (!counted) co_return;
            count = *counted;
        }
        const TableResult error = tables_.open().open(table.id, count.guests);
        // Both errors get the same busy text here, the others their own label. Without an error
        // neither comparison holds, and finish() gets an empty result.
        const bool isTaken = error == TableError::tableTaken || error == TableError::registerBusy;
        finish(!error ? ReservationBook::Result() : Refusal{isTaken ? tableBusyText() : labelOf(*error), {}});
    }

    // When the reservation is no longer in the list, the card keeps the content and the handlers
    // of the last refresh.
    void refresh() {
        const Reservation* found = book().find(id_);
        if (!found) return;
        const Reservation& reservation = *found;
        const std::vector<DiningTable> own = tables_.branchTables();
        const DiningTable* table = tableWithId(own, reservation.tableId);
        const QString status = labelOf(reservation.status);
        retitleWindowOf(this, reservation.guestName);
        resubtitleWindowOf(this, subtitleOf(tables_, reservation));
        note_->setText(!reservation.isBooked() ? u"Энэ захиалга %1. Өөрчлөхгүй."_s.arg(status)
                       : seatsFirst_
                           ? u"Зочин ирвэл Суулгах: ширээ Касс дээр нээгдэнэ."_s
                           : u"Захиалсан зочин ирвэл Суулгах. Одоо ирсэн өөр зочинд Ширээг нээх."_s);
        std::vector<FactRow> facts{{u"Ширээ"_s, table ? table->name : u"—"_s},
                                   {u"Огноо, цаг"_s, reservationWhenText(reservation)},
                                   {u"Хүний тоо"_s, QString::number(reservation.partySize)},
                                   {u"Утас"_s, reservation.phone.isEmpty() ? u"—"_s : reservation.phone}};
        if (!reservation.note.isEmpty()) facts.push_back({u"Тэмдэглэл"_s, reservation.note});
        facts.push_back({u"Төлөв"_s, status});
        facts_->setFacts(facts);
        const bool booked = reservation.isBooked();
        // What isn't allowed gets an empty Work in place of its handler, so a reservation that was
        // ended elsewhere doesn't keep the handlers of an earlier refresh.
        const auto when = [](bool may, Work work) { return may ? work : Work(); };
        edit_->whenPressed(when(booked, [this] { return edit(); }));
        // Guests booked for 19:30 can't be marked as missing at 19:29; from 19:30 on they can.
        const bool isAwaited = booked && now() < reservation.startsAt;
        noShow_->setBlocked(isAwaited ? u"Цаг нь болоогүй"_s : QString());
        noShow_->whenPressed(when(booked && !isAwaited, [this] { return end(ReservationStatus::noShow); }));
        cancel_->whenPressed(when(booked, [this] { return end(ReservationStatus::cancelled); }));
        // Time passing changes nothing that is watched, so the card has to wake itself. Each
        // refresh sets the alarm again until startsAt has passed. That covers isEarly too, which
        // can only be true while the guests are awaited.
        if (isAwaited) minute_.set(30s, [this] { refresh_.ask(); });
        // For 19:30 seating is possible from 07:30 of that day.
        const bool isEarly = booked && now() < reservation.startsAt - earliestSeating;
        // Opening depends on the table alone: it must be in this branch and active, whatever the
        // reservation's status.
        const Work open = when(table && table->active, [this] { return openTable(); });
        const Work seat = when(booked && !isEarly, [this] { finish(book().seat(id_)); });
        // The reason belongs to seating, so it stands on other_ only when that is the seating
        // button. If the footer seats and the booking is moved to a later day meanwhile, the
        // footer gets an empty handler instead.
        other_->setBlocked(isEarly && !seatsFirst_ ? u"Өдөр нь болоогүй"_s : QString());
        other_->whenPressed(seatsFirst_ ? open : seat);
        footer_->whenSaved(seatsFirst_ ? seat : open);
    }

    TablesModule& tables_;
    QString id_;
    std::function<void()> done_;
    Label* note_;
    FactList* facts_;
    KitButton* edit_;
    KitButton* noShow_;
    KitButton* cancel_;
    /// Of "Суулгах" and "Ширээг нээх" the one that isn't the large button.
    KitButton* other_;
    bool seatsFirst_;
    InspectorFooter* footer_;
    Alarm minute_;
    Refresh refresh_;
};

// The title and subtitle are filled in here as well, because the body's first refresh runs before
// its window exists. The window and the body get the same done, so closing either way ends the
// same.
QWidget* reservationCard(TablesModule& tables, const QString& id, std::function<void()> done) {
    const Reservation* reservation = tables.reservations().find(id);
    const PanelWindow window{.key = u"reservation-card"_s,
                             .head = {.title = reservation ? reservation->guestName : QString(),
                                      .icon = KitIconName::booking,
                                      .subtitle = reservation ? subtitleOf(tables, *reservation) : QString(),
                                      .closeKey = u"inspector-close"_s}};
    auto* body = new CardBody(tables, id, done);
    return new KitPanelWindow(window, {.body = body, .footer = body->footer()}, done);
}

}  // namespace

QString reservationWhenText(const Reservation& reservation) {
    return formatSlashDateTime(reservation.startsAt);
}

Task<> openReservationCard(const QWidget* from, TablesModule& tables, QString id) {
    // Capturing by reference works because this coroutine keeps tables and id until the overlay is
    // answered. The answer itself is copied into the callback, which is called long after build
    // has returned.
    const std::function<QWidget*(const Answer<Done>&)> build = [&](const Answer<Done>& answer) {
        return reservationCard(tables, id, [answer] { answer({}); });
    };
    OverlayOptions options{
        .shape = OverlayShape::side, .key = u"reservation-card-overlay"_s, .name = u"Самбар хаах"_s};
    co_await showAppDialog<Done>(from, build, std::move(options));
}

}  // namespace zeq
