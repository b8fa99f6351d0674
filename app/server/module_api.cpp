/*
 * Guards and carries the calls of one module to the server. Reads pass the route check first and
 * then go out with the device's, the owner's or nobody's authority; for the owner, a refused token
 * is renewed and the call repeated once. Writes pass the same check but go into the queue, along
 * with the body they replace where the stored rows can give it.
 */
#include "app/server/module_api.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

/// The read as the server carries it out for a member of staff, who has no token.
ApiRequest readForStaff(const ApiRequest& request, const QString& staffId) {
    // Cutting three characters keeps the slash: "/v1/items" becomes "/items".
    QString path = request.path.startsWith(u"/v1/") ? request.path.mid(3) : request.path;
    if (const QString query = queryText(request.query); !query.isEmpty()) path += u'?' + query;
    return {.method = "POST",
            .path = u"/v1/sync/read"_s,
            .body = Json{{"staff_id", staffId}, {"path", path}},
            .asDevice = true};
}

}  // namespace

QString ifMatchValue(qint64 version) {
    return u'"' + QString::number(version) + u'"';
}

void ModuleApiClient::check(const QString& path) const {
    access_->routes.ensureMayCall(module_, path);
    if (!access_->api.isConfigured()) throw ApiFailure(ApiFailureKind::notConfigured);
}

Task<ApiResponse> ModuleApiClient::request(ApiRequest request, ApiActor actor) const {
    check(request.path);
    if (actor == ApiActor::owner) co_return co_await requestAsOwner(std::move(request));
    request.asDevice = actor == ApiActor::device;
    co_return co_await access_->api.request(std::move(request));
}

Task<ApiResponse> ModuleApiClient::requestAsOwner(ApiRequest request) const {
    request.token = access_->serverToken();
    if (request.token.isEmpty()) {
        const QString staffId = access_->staffId();
        // Only a GET can be turned into such a read; anything else without a token ends in one of
        // the two failures below.
        if (request.method == "GET" && !staffId.isEmpty()) {
            co_return co_await access_->api.request(readForStaff(request, staffId));
        }
        if (access_->hasSessionEnded()) throw StaffSignInExpired();
        throw OwnerAuthorityRequired();
    }
    // C++ forbids co_await inside a catch block, so the refusal is kept and the renewal waits
    // until after it.
    std::optional<ApiFailure> refused;
    try {
        // Copied, not moved: the second try needs the request again.
        co_return co_await access_->api.request(request);
    } catch (const ApiFailure& failure) {
        if (failure.kind != ApiFailureKind::unauthorized) throw;
        refused = failure;
    }
    request.token = co_await access_->refreshToken();
    if (!request.token.isEmpty()) co_return co_await access_->api.request(std::move(request));
    // Without a line the session may still be good: then the refusal says more.
    if (access_->hasSessionEnded()) throw StaffSignInExpired();
    throw *refused;
}

Task<Json> ModuleApiClient::get(QString path, ApiActor actor, ApiQuery query) const {
    ApiRequest call{.path = std::move(path), .query = std::move(query)};
    co_return (co_await request(std::move(call), actor)).json;
}

Task<Json> ModuleApiClient::post(QString path, Json body, ApiActor actor) const {
    ApiRequest call{.method = "POST", .path = std::move(path), .body = std::move(body)};
    co_return (co_await request(std::move(call), actor)).json;
}

QString ModuleApiClient::write(const ServerWrite& write, const std::function<void()>& localChange) const {
    // Paths of writes lack the "/v1" that is put in front for the route check.
    check(u"/v1"_s + write.path);
    ServerWrite whole = write;
    // Read before the local change is handed on, while the rows still hold the old values.
    if (write.body && !write.replaces) {
        if (auto stored = bodies().fromRows(write.path)) whole.replaces = std::move(stored->body);
    }
    return queueServerWrite(access_->database, access_->secrets, access_->staffId(), whole, localChange);
}

}  // namespace zeq
