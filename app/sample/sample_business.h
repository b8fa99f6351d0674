#pragma once

#include <QString>
#include <functional>
#include <vector>

#include "app/core/json.h"

namespace zeq::sample {

struct SampleStaff;

/// Takes a record as the server's feed has it, without version and date. Kinds that begin with "." aren't in
/// the feed: the server keeps them to itself.
using RecordSink = std::function<void(const QString& kind, const QString& id, Json record)>;

struct SampleBusiness {
    /// "cafe" or "salon".
    QString key;
    QString id;
    /// What a till types to join: "ABC-123".
    QString code;
    QString name;
    const std::vector<SampleStaff>& (*staff)();
    void (*fill)(const RecordSink& put);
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

/// What the till tells the tax service of itself, from the branch's record.
Json fiscalIdentity(const Json& branch);

/// "865…" with its check digit.
QString sampleBarcode(int category, int product);

}  // namespace zeq::sample

namespace zeq {
using sample::sampleId;
using sample::samplePassword;
}  // namespace zeq
