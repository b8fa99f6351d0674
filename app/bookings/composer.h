#pragma once

#include <variant>

#include "app/bookings/booking_slots.h"
#include "app/members/member_lookup.h"
#include "app/sale/pricing.h"

namespace zeq {

/// An appointment while it is being made, with everything that was chosen and typed.
struct AppointmentDraft {
    QString phone;
    QString name;
    /// Of those that were found by the phone number.
    std::optional<QString> customerId;
    /// None of those that were found.
    bool isNewCustomer = false;
    QStringList serviceIds;
    /// Empty: anybody.
    QString resourceId;
    /// None: today.
    QDate day;
    std::optional<Instant> start;
    /// None: nothing is paid ahead, until somebody chooses how.
    std::optional<DepositMethod> depositMethod;
    /// As typed; none: a fifth of the price.
    std::optional<Tugriks> deposit;
    /// `deposit` was paid earlier, with the appointment that gives way to this one.
    bool isPaidAhead = false;
    /// A refused booking that this one stands in for. Empty: none.
    QString replaces;
    /// The appointment whose hour is changed: it stands until this one does. Empty: none.
    QString moves;
    /// One that its guest missed, and whose deposit counts for this one. Empty: none.
    QString follows;
    /// The visit from which it was asked for, which shows again afterwards; empty: the calendar does.
    QString visitId;
    bool operator==(const AppointmentDraft&) const = default;
};
/// The same guest and services once more.
AppointmentDraft draftAgain(const Appointment& appointment);
/// Another hour for a guest who is still expected.
AppointmentDraft draftMoving(const Appointment& appointment);
/// A new hour for one who was given up, with the deposit that stayed.
AppointmentDraft draftFollowing(const Appointment& appointment);

/// Its day, which is never a past one.
QDate dayOf(const AppointmentDraft& draft, Instant now);

/// The appointment whose visit shows.
struct VisitTarget {
    QString appointmentId;
    bool operator==(const VisitTarget&) const = default;
};

/// What the booking page shows; nothing of these: the calendar.
using BookingPanel = std::variant<std::monostate, AppointmentDraft, VisitTarget>;

/// The draft that the page shows, for whoever changes a part of it.
class ShownDraft {
  public:
    explicit ShownDraft(Observable<BookingPanel>& panel) : panel_(panel) {}

    AppointmentDraft operator*() const;
    void change(const std::function<void(AppointmentDraft&)>& edit);
    template <class Value>
    void set(Value AppointmentDraft::*member, std::type_identity_t<Value> value) {
        change([&](AppointmentDraft& draft) { draft.*member = std::move(value); });
    }
    void close();

  private:
    Observable<BookingPanel>& panel_;
};

/// What a draft comes to just now.
struct DraftFacts {
    struct Inputs {
        const std::vector<BookingResource>& resources;
        const WeeklyHours& hours;
        const ProductList& products;
        /// Of the draft's day.
        const std::vector<Appointment>& appointments;
        const std::vector<FoundMember>& found;
        Instant now;
        PriceRules prices = {};
    };
    DraftFacts(const AppointmentDraft& draft, const Inputs& inputs);

    QDate day;
    SlotWish wish;
    std::vector<BookingSlot> times;
    /// The chosen start, while it is free.
    std::optional<BookingSlot> chosen;
    /// None: they are new, or nobody has said which of several they are.
    std::optional<FoundMember> customer;
    QString customerName;
    /// Who takes it; empty: it isn't clear yet.
    QString resourceId;
    QString resourceName;
    /// What the guest is told, and pays.
    Tugriks price;
    Tugriks deposit;
    /// "Сараа · 1 ц сул цаг"
    QString timesNote;
    /// Why the deposit can't be taken; empty: it can.
    QString depositProblem;
    /// Why it can't be booked yet; empty: it can.
    QString missing;

    bool isFreeAt(Instant start) const;
    /// Of a draft that lacks nothing.
    BookingRequest request(const AppointmentDraft& draft) const;
};

}  // namespace zeq
