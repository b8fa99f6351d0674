#pragma once

#include "app/bookings/appointment.h"
#include "app/bookings/booking_resource.h"
#include "app/checkout/payment.h"
#include "app/sale/order.h"

namespace zeq {

/// What a guest gets or takes along.
struct VisitLine {
    QString productId;
    int quantity = 1;
    /// Who does it; empty for goods.
    QString resourceId;
    /// Of goods that are weighed, all together.
    std::optional<Thousandths> weight = {};
    /// Among the visit's lines: it stays while others come and go. Empty: it is given one with the next
    /// change.
    QString id = {};
    bool operator==(const VisitLine&) const = default;
};
using VisitLines = std::vector<VisitLine>;

/// As it was booked.
VisitLines visitLinesFromAppointment(const Appointment& appointment);
/// One more of the goods, or a line of its own; each service is a line of its own. `weight`: of weighed
/// goods.
void addToVisit(VisitLines& lines, const Product& product, const QString& resourceId,
                std::optional<Thousandths> weight = {});

/// What was changed of a visit; none: nothing, or it can't be read.
std::optional<VisitLines> readVisitLines(Database& database, const QString& appointmentId);
void storeVisitLines(Database& database, const QString& appointmentId, const VisitLines& lines);
/// The sale by which this till's guest paid; none: they haven't. It takes the place of what was changed, and
/// stays when no server knows of the appointment.
std::optional<QString> readPayingSale(Database& database, const QString& appointmentId);
void storePayingSale(Database& database, const QString& appointmentId, const QString& saleId);

/// The latest hour from another desk of which this till knew when it gave the guest this one. Whatever comes
/// behind that was given without its knowledge. Empty: none.
void storeFormerHour(Database& database, const QString& appointmentId, const QString& formerId);
QString readFormerHour(Database& database, const QString& appointmentId);

/// A line with its product.
struct VisitItem {
    VisitLine line;
    Product product;
    /// Of the line among all of the visit.
    size_t place = 0;
};
/// Without what the catalogue no longer has. A service that was booked costs what its guest was told.
std::vector<VisitItem> visitItems(const Appointment& appointment, const VisitLines& lines,
                                  const ProductList& products);
/// The order that the visit is paid as, with one line for each item.
SaleOrder visitOrderOf(const QString& appointmentId, const std::vector<VisitItem>& items,
                       const std::vector<BookingResource>& resources);

/// What was paid ahead as a part of the payment; none: nothing was.
std::optional<PaymentTender> depositTenderOf(const Appointment& appointment);

}  // namespace zeq
