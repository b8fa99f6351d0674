#pragma once

#include <QString>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "app/core/json.h"
#include "app/core/observable.h"
#include "app/server/api_failure.h"
#include "app/server/http.h"

namespace zeq {

/// Entries without a value are left out.
using ApiQuery = std::vector<std::pair<QString, std::optional<QString>>>;
/// As it stands in an address, without the "?".
QString queryText(const ApiQuery& query);

struct ApiRequest {
    QByteArray method = "GET";
    /// "/v1/sync/pull"; ids in it go through `pathSegment`.
    QString path;
    std::optional<Json> body;
    ApiQuery query;
    HttpHeaders headers;
    /// With the device's credential, which takes the place of any token.
    bool asDevice = false;
    QString token;
};

struct ApiResponse {
    /// Always an object; empty when the answer had no body.
    Json json = Json::object();
    std::optional<QString> etag;
};

/// Every call of the business's server goes through here: address, headers, credential, limits, and failures
/// as `ApiFailure`. It repeats nothing; callers decide.
class ApiClient {
  public:
    /// Empty: the device has none. It throws when the credential can't be read.
    using CredentialReader = std::function<QString()>;

    /// An address that `checkApiBaseUrl` refuses makes a client that answers `notConfigured`.
    ApiClient(const QString& baseAddress, CredentialReader readDeviceCredential, HttpClient& http);

    Task<ApiResponse> request(ApiRequest request);
    /// The same with the answer as it came, for who reads large ones on a worker.
    Task<HttpAnswer> requestUnread(ApiRequest request);
    /// The object of the answer to a POST.
    Task<Json> post(QString path, Json body, QString token = {});
    Task<Json> get(QString path, QString token, ApiQuery query = {});
    Task<Json> getAsDevice(QString path, ApiQuery query = {}, HttpHeaders headers = {});

    bool isConfigured() const { return base_.has_value(); }
    /// How far this computer's clock is ahead of the server's, by the last answer that told its date.
    const Observable<std::optional<milliseconds>>& clockSkew() const { return clockSkew_; }
    /// The last try ended at the server's certificate, which is good: as a rule this computer's clock is
    /// years off.
    const Observable<bool>& isDistrusted() const { return isDistrusted_; }
    /// How often the server didn't know the person who acts: the till's staff are out of date.
    const Observable<int>& unknownActors() const { return unknownActors_; }

  private:
    /// All but the body.
    HttpCall prepare(const ApiRequest& request) const;
    QUrl address(const ApiRequest& request) const;
    Task<HttpAnswer> send(HttpCall request);

    std::optional<QUrl> base_;
    CredentialReader readDeviceCredential_;
    HttpClient& http_;
    Observable<std::optional<milliseconds>> clockSkew_;
    Observable<bool> isDistrusted_;
    Observable<int> unknownActors_;
};

}  // namespace zeq
