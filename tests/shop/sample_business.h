#pragma once

#include "tests/shop/access.h"

namespace zeq::shop {

struct SampleBusiness {
    QString id;
    QString code;
    QString name;
    void (*fill)(Business& business, Access& access);
};

/// A café in Ulaanbaatar that also sells goods and takes bookings, and a salon.
const std::vector<SampleBusiness>& sampleBusinesses();

/// The id behind a readable name, the same in every run: "branch-peace", "staff-cashier", "product-Латте",
/// "table-1", "storage-peace", "payment-cash", "tax-vat".
QString sampleId(const QString& name);

struct SampleRole {
    const char* code;
    const char* name;
    std::vector<const char*> permissions;
};
const std::vector<SampleRole>& sampleRoles();

struct SampleStaff {
    /// For sampleId.
    const char* id;
    const char* name;
    const char* role;
    const char* job;
    const char* phone;
    /// Empty: signs in by PIN only.
    const char* email;
    const char* pin;
    /// Made with the program "argon2", so that tills prove themselves against a foreign hash.
    const char* pinHash;
};
const std::vector<SampleStaff>& sampleStaff();
const std::vector<SampleStaff>& salonStaff();
extern const QString samplePassword;

/// "865…" with its check digit.
QString sampleBarcode(int category, int product);

}  // namespace zeq::shop

namespace zeq {
using shop::sampleId;
using shop::samplePassword;
}  // namespace zeq
