/*
 * Makes ApiFailure objects from error answers and from answers that lack what a caller needs.
 * apiErrorFromResponse reads the "error" object leniently, so a broken or foreign body still gives
 * a failure with its status. The requireJson functions are strict and throw through
 * malformedResponseError. Both ways look members up with memberOf, which doesn't fail on a wrong
 * type.
 */
#include "app/server/api_failure.h"

#include <array>

#include "app/core/literals.h"

namespace zeq {

namespace {

QString kindName(ApiFailureKind kind) {
    // Indexed by the enum's value, so the names must stand in the order of ApiFailureKind, and a
    // new kind needs its name at the same place.
    static const std::array names{u"notConfigured"_s, u"offline"_s,  u"validation"_s,
                                  u"unauthorized"_s,  u"revoked"_s,  u"forbidden"_s,
                                  u"notFound"_s,      u"conflict"_s, u"preconditionFailed"_s,
                                  u"rateLimited"_s,   u"server"_s};
    return names[size_t(kind)];
}

QString textOf(ApiFailureKind kind, const ApiFailureDetails& details) {
    // One call of arg() with all four texts: a "%1" inside the server's code isn't filled in
    // again.
    return u"ApiFailure(%1, status: %2, code: %3, request: %4)"_s.arg(
        kindName(kind), details.status ? QString::number(*details.status) : u"none"_s, details.code,
        details.requestId);
}

// The code matters for 401 only. A status without a case of its own, such as 422 or 503, counts as
// the server's failure.
ApiFailureKind kindOf(int status, const QString& code) {
    switch (status) {
        case 400:
            return ApiFailureKind::validation;
        case 401:
            return code == u"auth.credential_revoked" ? ApiFailureKind::revoked
                                                      : ApiFailureKind::unauthorized;
        case 403:
            return ApiFailureKind::forbidden;
        case 404:
            return ApiFailureKind::notFound;
        case 409:
            return ApiFailureKind::conflict;
        case 412:
            return ApiFailureKind::preconditionFailed;
        case 429:
            return ApiFailureKind::rateLimited;
        default:
            return ApiFailureKind::server;
    }
}

const Json& memberOf(const Json& object, const char* key) {
    // Static, so that the reference stays valid after the return. A found member is a reference
    // into `object` and lives no longer than that.
    static const Json none;
    if (!object.is_object()) return none;
    const auto member = object.find(key);
    return member == object.end() ? none : *member;
}

}  // namespace

// Bases are set up in the order in which the class lists them. Failure has to come before
// ApiFailureDetails, because textOf still reads the details that are moved afterwards.
ApiFailure::ApiFailure(ApiFailureKind kind, ApiFailureDetails details)
    : Failure(kind == ApiFailureKind::offline ? FailureKind::network : FailureKind::service, {},
              textOf(kind, details)),
      ApiFailureDetails(std::move(details)),
      kind(kind) {}

ApiFailure apiErrorFromResponse(const HttpAnswer& answer) {
    const Json body = parseJson(answer.body).value_or(Json());
    const Json& found = memberOf(body, "error");
    const Json empty = Json::object();
    const Fields error(found.is_object() ? found : empty, {}, Fields::lenient);

    ApiFailureDetails details;
    details.status = answer.status;
    // True for an HTML page, say from a proxy, and for any other text that isn't a JSON object; a
    // blank body isn't a page.
    details.isPage = !answer.body.trimmed().isEmpty() && !body.is_object();
    details.code = error.optionalText("code").value_or(QString());
    details.message = error.optionalText("message").value_or(QString());
    details.requestId = error.optionalText("request_id").value_or(QString());
    for (const Fields& field : error.optionalObjects("fields")) {
        details.fields.push_back({field.optionalText("field").value_or(QString()),
                                  field.optionalText("code").value_or(QString()),
                                  field.optionalText("message").value_or(QString())});
    }
    // A 503 may be retried whatever the body says; otherwise the server has to say so.
    details.retryable = answer.status == 503 || error.optionalFlag("retryable").value_or(false);
    bool isNumber = false;
    // Only the form in seconds is read: "120" gives two minutes, while a date leaves retryAfter
    // unset.
    const int seconds = answer.header("retry-after").trimmed().toInt(&isNumber);
    if (isNumber) details.retryAfter = std::chrono::seconds(seconds);
    // Worked out before the details are moved, as the order in which a call's arguments are
    // evaluated isn't fixed.
    const ApiFailureKind kind = kindOf(answer.status, details.code);
    return ApiFailure(kind, std::move(details));
}

ApiFailure malformedResponseError(const QString& key) {
    return ApiFailure(ApiFailureKind::server, {.code = u"unreadable_response"_s,
                                               .message = u"Missing or malformed \"%1\"."_s.arg(key)});
}

QString requireJsonString(const Json& object, const char* key) {
    const Json& value = memberOf(object, key);
    // An empty text is refused like a missing one.
    if (!value.is_string() || value.get_ref<const std::string&>().empty()) {
        throw malformedResponseError(QString::fromUtf8(key));
    }
    return value.get<QString>();
}

// The result points into `object`, which has to outlive it: don't pass a temporary and keep the
// reference.
const Json& requireJsonObject(const Json& object, const char* key) {
    const Json& value = memberOf(object, key);
    if (!value.is_object()) throw malformedResponseError(QString::fromUtf8(key));
    return value;
}

Instant requireJsonDateTime(const Json& object, const char* key) {
    const Json& value = memberOf(object, key);
    // A value that isn't text and a text that isn't a time end in the same failure as a missing
    // member.
    const auto time = value.is_string() ? parseIso(value.get<QString>()) : std::nullopt;
    if (!time) throw malformedResponseError(QString::fromUtf8(key));
    return *time;
}

}  // namespace zeq
