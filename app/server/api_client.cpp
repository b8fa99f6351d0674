/*
 * Turns an ApiRequest into an HTTP call and its outcome into JSON or an ApiFailure. The short
 * forms post, get and getAsDevice go through request(), which reads what requestUnread() brings;
 * that one prepares the call, writes the body, sends and sorts out error statuses. On the way it
 * updates the clock skew, the distrust flag and the count of unknown actors, which others can
 * observe.
 */
#include "app/server/api_client.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/server/api_address.h"

namespace zeq {

QString queryText(const ApiQuery& query) {
    QStringList parts;
    for (const auto& [key, value] : query) {
        // QUrlQuery would leave a "+" as it is, which servers read as a blank.
        if (value)
            parts +=
                QString::fromLatin1(QUrl::toPercentEncoding(key) + '=' + QUrl::toPercentEncoding(*value));
    }
    return parts.join(u'&');
}

namespace {

/// Counts `left` down by the texts and numbers in it; false: it has more.
bool hasAtMost(int& left, const Json& value) {
    if (!value.is_structured()) return --left >= 0;
    // Stops at the first member that goes over the limit, so a huge body costs no more counting
    // than one just above it.
    return std::ranges::all_of(value, [&](const Json& member) { return hasAtMost(left, member); });
}

/// The window must not stand still while a large body is written, nor while it is freed.
Task<QByteArray> writeBody(Json body) {
    // With up to 1000 texts and numbers the body is written at once; one more sends it to a
    // worker.
    int most = 1000;
    if (hasAtMost(most, body)) co_return jsonBytes(body);
    auto work = [body = std::move(body)] { return jsonBytes(body); };
    co_return co_await onWorker(std::move(work));
}

/// Nor while a large answer is read.
Task<std::optional<Json>> parseBody(QByteArray body) {
    // 65535 bytes are still read at once, 65536 on a worker.
    constexpr qsizetype large = 64 * 1024;
    if (body.size() < large) co_return parseJson(body);
    auto work = [body] { return parseJson(body); };
    co_return co_await onWorker(std::move(work));
}

// Gets successful answers only, as requestUnread() throws for the others. An empty body is fine
// and leaves the empty object; one that isn't a JSON object is the server's failure in spite of
// the good status.
Task<ApiResponse> read(HttpAnswer answer) {
    ApiResponse response;
    const QByteArray etag = answer.header("etag");
    if (!etag.isNull()) response.etag = QString::fromUtf8(etag);
    if (answer.body.isEmpty()) co_return response;
    auto body = co_await parseBody(answer.body);
    if (!body || !body->is_object()) {
        throw ApiFailure(ApiFailureKind::server, {.status = answer.status, .code = u"unreadable_response"_s});
    }
    response.json = std::move(*body);
    co_return response;
}

}  // namespace

// Keeps a reference to `http`, which has to outlive the client.
ApiClient::ApiClient(const QString& baseAddress, CredentialReader readDeviceCredential, HttpClient& http)
    : base_(normalizeApiBaseUrl(baseAddress)),
      readDeviceCredential_(std::move(readDeviceCredential)),
      http_(http) {}

QUrl ApiClient::address(const ApiRequest& request) const {
    // There must be an address: requestUnread() makes sure of that before it calls prepare().
    QUrl url = *base_;
    url.setPath(url.path(QUrl::FullyEncoded) + request.path, QUrl::TolerantMode);
    const QString query = queryText(request.query);
    if (!query.isEmpty()) url.setQuery(query, QUrl::StrictMode);
    // Split after decoding, so that "%2E%2E" counts as ".." too. Such a segment would lead to
    // another path than the request names.
    const QStringList segments = url.path(QUrl::FullyDecoded).split(u'/');
    if (!url.isValid() || segments.contains(u"."_s) || segments.contains(u".."_s)) {
        throw Failure(FailureKind::argument, u"call the server"_s, u"not a path: "_s + request.path);
    }
    return url;
}

HttpCall ApiClient::prepare(const ApiRequest& request) const {
    HttpCall prepared{request.method, address(request), request.headers, {}};
    prepared.headers.emplace_back("X-ZEQ-App-Version", ZEQ_VERSION);
    prepared.headers.emplace_back("Accept", "application/json");
    QString token = request.token;
    if (request.asDevice) {
        // Read anew for each request, so a changed credential counts from the next call on.
        // Without one the request fails here, before anything is sent.
        token = readDeviceCredential_();
        if (token.isEmpty()) {
            throw ApiFailure(ApiFailureKind::unauthorized, {.code = u"auth.missing_credential"_s});
        }
    }
    if (!token.isEmpty()) prepared.headers.emplace_back("Authorization", "Bearer " + token.toUtf8());
    if (request.body) prepared.headers.emplace_back("Content-Type", "application/json; charset=utf-8");
    return prepared;
}

Task<ApiResponse> ApiClient::request(ApiRequest request) {
    co_return co_await read(co_await requestUnread(std::move(request)));
}

Task<HttpAnswer> ApiClient::requestUnread(ApiRequest request) {
    if (!base_) throw ApiFailure(ApiFailureKind::notConfigured);
    // Before the body is moved out below, since prepare() looks at whether there is one to set the
    // content type.
    HttpCall call = prepare(request);
    if (request.body) call.body = co_await writeBody(std::move(*request.body));
    HttpAnswer answer = co_await send(std::move(call));
    // Done before the status is judged, so error answers set the clock as well. Positive means
    // ahead: 12:05 here and 12:00 there give five minutes.
    if (const auto date = parseHttpDate(answer.header("date"))) clockSkew_.set(now() - *date);
    if (answer.status < 200 || answer.status > 299) {
        const ApiFailure failure = apiErrorFromResponse(answer);
        if (failure.code == u"sync.actor_unknown") unknownActors_.set(*unknownActors_ + 1);
        throw failure;
    }
    co_return answer;
}

Task<HttpAnswer> ApiClient::send(HttpCall request) {
    try {
        HttpAnswer answer = co_await http_.send(std::move(request));
        // An answer of any status shows that the connection was accepted.
        isDistrusted_.set(false);
        co_return answer;
    } catch (const HttpFailure& failure) {
        // Other failures leave the flag alone, as they tell nothing about the certificate.
        if (failure.code() == u"tls") isDistrusted_.set(true);
        // An oversized answer did arrive, so it counts as the server's failure and not as being
        // offline.
        const bool cameTooMuch = failure.code() == u"oversized";
        throw ApiFailure(cameTooMuch ? ApiFailureKind::server : ApiFailureKind::offline,
                         {.code = cameTooMuch ? u"unreadable_response"_s : failure.code()});
    }
}

Task<Json> ApiClient::post(QString path, Json body, QString token) {
    // With an empty token the call goes out without an Authorization header.
    ApiRequest call{
        .method = "POST", .path = std::move(path), .body = std::move(body), .token = std::move(token)};
    co_return (co_await request(std::move(call))).json;
}

Task<Json> ApiClient::get(QString path, QString token, ApiQuery query) {
    ApiRequest call{.path = std::move(path), .query = std::move(query), .token = std::move(token)};
    co_return (co_await request(std::move(call))).json;
}

Task<Json> ApiClient::getAsDevice(QString path, ApiQuery query, HttpHeaders headers) {
    ApiRequest call{
        .path = std::move(path), .query = std::move(query), .headers = std::move(headers), .asDevice = true};
    co_return (co_await request(std::move(call))).json;
}

}  // namespace zeq
