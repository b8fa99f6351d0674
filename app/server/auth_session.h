#pragma once

#include <QString>
#include <QStringList>
#include <optional>

#include "app/core/json.h"

namespace zeq {

/// Somebody signed in at the server, with the tokens that it gave.
struct AuthSession {
    QString tenantId;
    /// None once the session has ended, like the two below.
    std::optional<QString> accessToken;
    std::optional<QString> staffId;
    QStringList roles;
    std::optional<QString> refreshToken;
    std::optional<Instant> expiresAt;
    bool ended = false;
    bool operator==(const AuthSession&) const = default;

    bool isOwner() const { return roles.contains(QStringLiteral("owner")); }
    AuthSession withTokens(const AuthSession& fresh) const;
    AuthSession asEnded() const;
};

/// The session in an answer to a sign-in or a refresh. Throws an ApiFailure that names the member that is
/// wrong; the session of another business is one.
AuthSession parseStaffSession(const Json& answer, const QString& tenantId);

}  // namespace zeq
