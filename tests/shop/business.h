#pragma once

#include <QStringList>
#include <functional>

#include "app/core/text.h"
#include "tests/shop/book.h"

namespace zeq {

struct Business {
    QString id;
    /// What a till types to join: "ABC-123".
    QString code;
    QString name;
    Book book;
};

/// The server's "no", with the status and the code that the till gets.
struct Refused {
    int status;
    QString code;
    QString message = {};
    std::optional<int> retryAfter = {};
};

/// One request to a business, whoever sent it and on whatever way it came.
struct Ask {
    Business& business;
    /// Null without one.
    Json staff;
    Json device;
    Json body = Json::object();
    std::map<QString, QString> query;
    /// What stands in place of the "*" of the path.
    QStringList parts;

    QString staffId() const;
    QString deviceId() const;
    QString branchId() const;
};

/// A path under /v1. Tills reach it directly, by /v1/sync/read and by a queued "api.call".
struct Endpoint {
    const char* method;
    /// "*" stands for one part: "/catalog/products/*".
    const char* path;
    Json (*answer)(Ask& ask);
};

/// What a queued operation does; its answer is the result's "response".
struct Operation {
    const char* type;
    Json (*apply)(Ask& ask);
};

QString newId();
/// The member as a text; empty when it is absent or something else.
QString textOf(const Json& object, const char* key);
qint64 integerOf(const Json& object, const char* key, qint64 otherwise = 0);

}  // namespace zeq
