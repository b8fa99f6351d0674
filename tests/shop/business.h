#pragma once

#include <QStringList>

#include "app/core/literals.h"
#include "app/sample/lookups.h"
#include "app/sample/members_of.h"
#include "app/sample/sample_business.h"
#include "tests/shop/book.h"

namespace zeq::shop {

using namespace sample;

struct HashCost {
    int kibibytes;
    int passes;
    int lanes;
};

struct Business {
    QString id;
    /// What a till types to join: "ABC-123".
    QString code;
    QString name;
    Book book;
    /// What tills ask of a PIN's hash.
    HashCost pinCost{65536, 3, 4};
};

/// One request to a business, whoever sent it and on whatever way it came.
struct Ask {
    Business& business;
    /// Null without one.
    Json staff = nullptr;
    Json device = nullptr;
    Json body = Json::object();
    std::map<QString, QString> query = {};
    /// What stands in place of the "*" of the path.
    QStringList parts = {};
    /// The version that the sender saw, as it came: "\"7\"".
    QString ifMatch = {};
    QString operationId = {};
    Instant occurredAt = now();
    /// What the person might do at any of these moments counts as well as what they may now.
    std::vector<Instant> rightsOf = {};
    /// Set by the answer: its entity tag.
    QString etag = {};

    Book& book() const { return business.book; }
    QString text(const char* key) const;
    QString staffId() const;
    QString deviceId() const;
    /// The device's own branch.
    QString branchId() const;
    /// The body's "staff_id", or who acts. Null: nobody.
    Json actor() const;
};

/// A path under /v1. Tills reach it directly, by /v1/sync/read and by a queued "api.call".
struct Endpoint {
    const char* method;
    /// "*" stands for one part: "/catalog/products/*".
    const char* path;
    /// What a person needs for it; empty: nothing.
    const char* permission;
    Json (*answer)(Ask& ask, const char* kind);
    /// The kind of record that a general answer works on.
    const char* kind = "";
};

/// What a queued operation does; its answer is the result's "response".
struct Operation {
    const char* type;
    Json (*apply)(Ask& ask);
    /// What the person needs for it; empty: nothing.
    const char* permission = "";
};

QString newId();
/// The same id for the same text in every run.
QString derivedId(const QString& text);
Json moneyJson(qint64 tugriks);
/// The "amount" of a money object; 0 when it is none.
qint64 moneyOf(const Json& object, const char* key);
Json orNull(const QString& text);

/// The record, or the refusal "<area>.<kind>_not_found".
const Json& needed(Ask& ask, const char* kind, const QString& id);

}  // namespace zeq::shop
