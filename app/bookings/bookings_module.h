#pragma once

#include "app/bookings/appointment_book.h"
#include "app/bookings/bookings.h"
#include "app/bookings/composer.h"

namespace zeq {

struct SetStaffBookableChange;

/// Appointments of the till's branch, who takes them and when, for screens and for other features.
class BookingsModule {
  public:
    BookingsModule(Database& database, const Host& host, ModuleApiClient api);

    TillModule module();

    AppointmentBook& book() { return book_; }
    /// Of this branch, inactive ones too, in the order of the columns.
    const Live<std::vector<BookingResource>>& resources() const { return resources_; }
    const Live<WeeklyHours>& hours() const { return hours_; }

    /// It outlives the lock: a booking half made on the phone stays.
    Observable<BookingPanel>& panel() { return panel_; }

    // For whoever may change places. The refusal's field is the control's key.
    std::optional<Refusal> saveResource(BookingResource resource);
    std::optional<Refusal> saveHours(const WeeklyHours& hours);

  private:
    std::optional<Refusal> setBookable(const SetStaffBookableChange& change);
    QString branchId() const;

    Database& database_;
    const Host& host_;
    ModuleApiClient api_;
    AppointmentBook book_;
    Live<std::vector<BookingResource>> resources_;
    Live<WeeklyHours> hours_;
    Observable<BookingPanel> panel_;
};

}  // namespace zeq
