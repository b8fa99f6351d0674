/*
 * Shows what a guest came for before, or a short note if there is nothing to show.
 * setAppointment() starts a load that finds the member, asks for the visits, filters them and
 * passes them to show(). A failed load is repeated later through an alarm. Loads and alarm belong
 * to one appointment, so a new one ends both first.
 */
#include "app/bookings/ui/visit_history.h"

#include <QDebug>

#include "app/bookings/booking_texts.h"
#include "app/core/redaction.h"
#include "app/core/text.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/marks/label.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

namespace {

constexpr size_t mostVisits = 6;
constexpr int fewestDigits = 6;
constexpr auto patience = 20s;

/// Whoever changed the hour was never there at the old one.
bool wasHere(const MemberVisit& visit) {
    const auto state = fromWire<AppointmentState>(visit.state);
    // A state this program doesn't know counts as a visit, so it isn't hidden.
    return !state || (*state != AppointmentState::booked && !isGivenUp(*state));
}

}  // namespace

VisitHistory::VisitHistory(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      note_(noteText({}, u"visit-history-none"_s)),
      rows_(column()),
      visits_(rows_) {
    column(this)->gap(6).add(note_).add(rows_);
}

void VisitHistory::setAppointment(const Appointment& appointment) {
    show(u"Хайж байна…"_s, {});
    // An answer still under way for the guest before would otherwise appear under the new one.
    flows_.endAll();
    later_.cancel();
    flows_.start(load(appointment), u"visit history"_s);
}

// The appointment is taken by value, because the coroutine goes on after its caller has returned.
Task<> VisitHistory::load(Appointment appointment) {
    const bool isNamed = appointment.customerId || !appointment.customerPhone.isEmpty();
    std::vector<MemberVisit> visits;
    QString note = u"Өмнө ирээгүй"_s;
    try {
        QString memberId = appointment.customerId.value_or(QString());
        static const QRegularExpression others(u"\\D"_s);
        // The phone is compared by its digits alone: "99-11 22" becomes "991122", and its six
        // digits are just enough to ask with.
        const QString phone = QString(appointment.customerPhone).remove(others);
        if (memberId.isEmpty() && phone.size() >= fewestDigits) {
            const FindMembersByPhoneCommand find{{}, phone};
            const auto found = co_await host_.carryOut(find);
            // If several members share the phone, the first one found is taken.
            if (!found.empty()) memberId = found.front().id;
        }
        if (!memberId.isEmpty()) {
            const MemberVisitsCommand ask{{}, memberId};
            visits = co_await host_.carryOut(ask);
        }
    } catch (const Failure&) {
        // Nobody has to know it to serve the guest.
        qInfo().noquote() << redacted(u"visit history: "_s + describe(std::current_exception()));
        // Without a customer and a phone there is nothing to ask for, so trying again would be
        // useless.
        if (isNamed) {
            note = u"Сүлжээгүй"_s;
            tryAgainLater(appointment);
        }
    }
    // Filtered before the cut, so that appointments nobody came to don't use up the six places.
    std::erase_if(visits, [](const MemberVisit& visit) { return !wasHere(visit); });
    if (visits.size() > mostVisits) visits.resize(mostVisits);
    std::erase_if(visits, [&](const MemberVisit& visit) { return visit.appointmentId == appointment.id; });
    show(note, visits);
}

// The line may come back while the guest is served.
void VisitHistory::tryAgainLater(const Appointment& appointment) {
    later_.set(patience, [this, appointment] {
        // While hidden it only sets the alarm again and spares the server the question.
        if (!isVisible()) return tryAgainLater(appointment);
        flows_.start(load(appointment), u"visit history"_s);
    });
}

void VisitHistory::show(const QString& note, const std::vector<MemberVisit>& visits) {
    note_->setText(note);
    setShown(note_, visits.empty());
    QStringList ids;
    for (const MemberVisit& visit : visits)
        ids << visit.appointmentId;
    // The rows have to match the ids before at() looks them up below.
    visits_.set(ids,
                [](const QString& id) { return new RowTile(u"visit-history-"_s + id, rowStyles::side, {}); });
    for (const MemberVisit& visit : visits)
        visits_.at(visit.appointmentId)
            ->setContent({.title = visitHistoryLine(visit), .value = formatMoney(visit.amount)});
}

}  // namespace zeq
