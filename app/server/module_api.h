#pragma once

#include <functional>
#include <optional>

#include "app/core/module_routes.h"
#include "app/server/api_client.h"
#include "app/server/record_bodies.h"
#include "app/server/server_write.h"

namespace zeq {

/// Whose authority a read uses.
enum class ApiActor { device, owner, none };

/// The call needs the owner's authority, and nobody gave it.
class OwnerAuthorityRequired : public Failure {
  public:
    OwnerAuthorityRequired() : Failure(FailureKind::state, {}, QStringLiteral("no owner is signed in")) {}
};

/// Somebody had signed in at the server, and that has ended.
class StaffSignInExpired : public Failure {
  public:
    StaffSignInExpired() : Failure(FailureKind::state, {}, QStringLiteral("the sign-in has ended")) {}
};

/// What the calls of all modules stand on.
struct ModuleApiAccess {
    const ModuleRoutes& routes;
    ApiClient& api;
    Database& database;
    const QueuedSecrets& secrets;
    /// These two are empty when there is none.
    std::function<QString()> serverToken;
    std::function<QString()> staffId;
    std::function<bool()> hasSessionEnded;
    /// A new token, or an empty text.
    std::function<Task<QString>()> refreshToken;
    std::shared_ptr<RecordBodies> bodies = std::make_shared<RecordBodies>();
};

/// One module's way to the server, along its own paths only. Reads go there at once; writes are queued.
class ModuleApiClient {
  public:
    ModuleApiClient(const ModuleApiAccess& access, QString module)
        : access_(&access), module_(std::move(module)) {}

    Task<ApiResponse> request(ApiRequest request, ApiActor actor) const;
    /// The object of the answer.
    Task<Json> get(QString path, ApiActor actor = ApiActor::device, ApiQuery query = {}) const;
    Task<Json> post(QString path, Json body, ApiActor actor = ApiActor::device) const;

    /// Queues the write in the name of who is signed in, together with the change of local rows. Gives the
    /// operation's id.
    QString write(const ServerWrite& write, const std::function<void()>& localChange = {}) const;
    /// Where this module tells how its records become the bodies of their writes.
    RecordBodies& bodies() const { return *access_->bodies; }

  private:
    void check(const QString& path) const;
    Task<ApiResponse> requestAsOwner(ApiRequest request) const;

    const ModuleApiAccess* access_;
    QString module_;
};

/// How a write names the version that it changes: "7" in quotes.
QString ifMatchValue(qint64 version);

}  // namespace zeq
