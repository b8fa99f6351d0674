#pragma once

#include <QString>
#include <chrono>
#include <optional>
#include <vector>

#include "app/core/error.h"
#include "app/core/json.h"
#include "app/server/http.h"

namespace zeq {

enum class ApiFailureKind {
    /// No usable address of the server is set.
    notConfigured,
    /// No answer; the code says why: "timeout", "socket", "tls" or "client".
    offline,
    validation,
    unauthorized,
    /// The device's credential has been withdrawn.
    revoked,
    forbidden,
    notFound,
    conflict,
    preconditionFailed,
    rateLimited,
    /// Any other refusal, and an answer that can't be read ("unreadable_response").
    server,
};

struct FieldError {
    QString field;
    QString code;
    QString message;
    bool operator==(const FieldError&) const = default;
};

struct ApiFailureDetails {
    std::optional<int> status;
    /// The server's own ("auth.credential_revoked") or the client's; empty: none.
    QString code;
    /// It isn't the server's word: something that stands before it answered with a page of its own.
    bool isPage = false;
    QString message;
    QString requestId;
    std::vector<FieldError> fields;
    bool retryable = false;
    std::optional<std::chrono::seconds> retryAfter;
};

/// A call of the server that failed, whatever the cause.
class ApiFailure : public Failure, public ApiFailureDetails {
  public:
    explicit ApiFailure(ApiFailureKind kind, ApiFailureDetails details = {});

    ApiFailureKind kind;
};

ApiFailure apiErrorFromResponse(const HttpAnswer& answer);

/// `key` is the path of the member that is missing or wrong: "staff.tenant_id".
ApiFailure malformedResponseError(const QString& key);
/// These throw it. A text must not be empty.
QString requireJsonString(const Json& object, const char* key);
const Json& requireJsonObject(const Json& object, const char* key);
Instant requireJsonDateTime(const Json& object, const char* key);

}  // namespace zeq
