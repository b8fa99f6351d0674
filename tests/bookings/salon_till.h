/*
 * Gives booking tests a till with shorthand for a receptionist's work: building a request, sending
 * it through the appointment book, and reading back the appointments, the drawer and the sync
 * queue. The hours made by at() and the appointments read by list() and states() lie on the same
 * day, the one after today, so a test sees what it has booked. openDay() has to run before
 * expectedCash(), which reads the opened day without a check.
 */
#pragma once

#include "app/bookings/bookings_module.h"
#include "app/drawer/drawer_module.h"
#include "app/sync/sync.h"
#include "tests/checkout/joined_till.h"

namespace zeq {

/// A receptionist's day, with the business's server.
class SalonTill : public JoinedTill {
  protected:
    AppointmentBook& book() { return till->bookings().book(); }
    static QString resource(const QString& name) { return shop::sampleId(u"resource-"_s + name); }
    /// A day on which nothing stands yet.
    static QDate tomorrow() { return today().addDays(1); }
    static Instant at(int hour, int minute = 0) {
        return startOfDay(tomorrow()) + std::chrono::hours(hour) + std::chrono::minutes(minute);
    }

    const Product* product(const QString& name) {
        for (const Product& each : *till->host().answer(CatalogProductsQuery{})) {
            if (each.name == name) return &each;
        }
        // wish() reads the product's id through this pointer unchecked, so the catalog must hold
        // the name it asks for.
        return nullptr;
    }
    BookingRequest wish(const QString& name, Instant startsAt, qint64 deposit = 0,
                        DepositMethod method = DepositMethod::cash) {
        return {.resourceId = resource(u"workshop"_s),
                .customerName = name,
                .startsAt = startsAt,
                .services = {{product(u"Хурлын өрөө 1 цаг"_s)->id, 60}},
                .deposit = Tugriks(deposit),
                .depositMethod = method};
    }
    /// Empty: it is booked.
    QString refusal(BookingRequest request) {
        const auto result = waitFor(book().book(std::move(request)));
        return result ? result->text : QString();
    }
    std::vector<Appointment> list() { return book().between(tomorrow(), tomorrow()); }
    /// "Болд booked, Сараа done"
    QString states() {
        QStringList texts;
        for (const Appointment& each : list())
            texts << each.customerName + u' ' + wireText(each.state);
        return texts.join(u", "_s);
    }

    void openDay() { till->drawer().openDay(Tugriks(50'000)); }
    Tugriks expectedCash() {
        const auto& drawer = till->drawer();
        return expectedDrawerCash(drawer.state()->openDay->openingCash, *drawer.totals());
    }
    void synchronise() {
        // A push is started before each look at the count, so operations left over from one run
        // are taken up by the next.
        until([&] {
            till->sync().push().start();
            return till->sync().summary()->pending == 0;
        });
    }
};

}  // namespace zeq
