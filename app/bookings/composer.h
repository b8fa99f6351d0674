#pragma once

#include <variant>

#include "app/bookings/booking_slots.h"
#include "app/members/member_lookup.h"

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
    /// None: nothing is paid ahead.
    std::optional<DepositMethod> depositMethod = DepositMethod::cash;
    /// As typed; none: a fifth of the price.
    std::optional<Tugriks> deposit;
    bool operator==(const AppointmentDraft&) const = default;
};
/// The same guest and services once more.
AppointmentDraft draftAgain(const Appointment& appointment);

/// The appointment whose visit shows.
struct VisitTarget {
    QString appointmentId;
    bool operator==(const VisitTarget&) const = default;
};

/// What the booking page shows; nothing of these: the calendar.
using BookingPanel = std::variant<std::monostate, AppointmentDraft, VisitTarget>;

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
    Tugriks price;
    Tugriks deposit;
    /// "Сараа · 1 ц сул цаг"
    QString timesNote;
    /// Why it can't be booked yet; empty: it can.
    QString missing;

    bool isFreeAt(Instant start) const;
    BookingRequest request(const AppointmentDraft& draft) const;
};

}  // namespace zeq
