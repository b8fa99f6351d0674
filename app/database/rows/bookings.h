/*
 * Plain records for taking appointments: resources and opening hours, appointments with their
 * services, and the branches they belong to. They hold data only and refer to each other by id, a
 * service row by appointmentId and an appointment by resourceId, and nothing here checks that the
 * other row exists. Each is an aggregate, so the order of its fields matters to code that
 * initialises by position. The defaulted comparison takes in every field: two rows that differ in
 * nothing but generation are unequal.
 */
#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// A person or room that takes appointments.
struct MirrorBookingResourceRow {
    QString id;
    QString branchId;
    QString kind;
    std::optional<QString> staffId;
    QString name;
    QString color;
    qint64 sort = 0;
    bool active = false;
    // A valid empty JSON list from the start; an empty string would not parse as JSON.
    QString serviceIds = QStringLiteral("[]");
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorBookingResourceRow&) const = default;
};

/// Opening hours of one weekday. No minutes: closed.
struct MirrorBranchHoursRow {
    QString id;
    QString branchId;
    qint64 weekday = 0;
    // Minute 0 is a value like 540; closed is the empty optional, so test for presence and not for
    // zero.
    std::optional<qint64> opensMinute;
    std::optional<qint64> closesMinute;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorBranchHoursRow&) const = default;
};

/// An appointment on a resource.
struct MirrorAppointmentRow {
    QString id;
    QString branchId;
    QString resourceId;
    std::optional<QString> customerId;
    QString customerName;
    QString customerPhone;
    Instant startsAt;
    Instant endsAt;
    QString state;
    QString note;
    qint64 depositAmount = 0;
    std::optional<QString> depositCurrency;
    std::optional<qint64> depositExponent;
    std::optional<QString> depositMethod;
    std::optional<QString> orderId;
    std::optional<QString> deviceId;
    std::optional<QString> staffId;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorAppointmentRow&) const = default;
};

/// A service booked in an appointment.
struct MirrorAppointmentServiceRow {
    QString id;
    QString appointmentId;
    QString branchId;
    std::optional<QString> productId;
    QString name;
    qint64 durationMinutes = 0;
    // Counted in units of 10^-exponent of the currency: 2500 with exponent 2 is 25.00, with
    // exponent 0 it is 2500.
    qint64 priceAmount = 0;
    QString priceCurrency;
    qint64 priceExponent = 0;
    qint64 sort = 0;
    qint64 generation = 0;
    bool operator==(const MirrorAppointmentServiceRow&) const = default;
};

/// What an appointment's guest gets and takes along, from the first change of what was booked until it is
/// paid.
struct LocalVisitRow {
    QString appointmentId;
    QString lines;
    bool operator==(const LocalVisitRow&) const = default;
};

/// A shop of the business.
struct MirrorBranchRow {
    QString id;
    std::optional<QString> code;
    QString name;
    QString timezone;
    std::optional<QString> addressLine1;
    std::optional<QString> addressLine2;
    std::optional<QString> district;
    std::optional<QString> city;
    std::optional<QString> countryCode;
    std::optional<QString> phone;
    QString salesChannels;
    bool active = false;
    std::optional<QString> fiscalMerchantTin;
    std::optional<QString> fiscalBranchNo;
    std::optional<QString> fiscalDistrictCode;
    // Kept as text, so the digits stay as written and no floating-point rounding creeps in. The
    // row's comparison is then one of text too: "47.90" and "47.9" are different.
    std::optional<QString> locationLatitude;
    std::optional<QString> locationLongitude;
    std::optional<qint64> locationAccuracyM;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorBranchRow&) const = default;
};

}  // namespace zeq
