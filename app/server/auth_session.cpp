/*
 * Turns the server's answer to a sign-in or a refresh into an AuthSession, and derives later
 * states of a session as copies. withTokens takes only the tokens and their expiry from the fresh
 * session, so the tenant, staff id and roles stay those of the session it is called on.
 */
#include "app/server/auth_session.h"

#include "app/core/literals.h"
#include "app/server/api_failure.h"

namespace zeq {

namespace {

std::optional<QString> textIn(const Fields& fields, const char* key) {
    const auto text = fields.optionalText(key);
    return text && !text->isEmpty() ? text : std::nullopt;
}

}  // namespace

AuthSession AuthSession::withTokens(const AuthSession& fresh) const {
    AuthSession session = *this;
    session.accessToken = fresh.accessToken;
    session.expiresAt = fresh.expiresAt;
    // A refresh that brings no new refresh token must not lose the one already held.
    if (fresh.refreshToken) session.refreshToken = fresh.refreshToken;
    session.ended = false;
    return session;
}

AuthSession AuthSession::asEnded() const {
    // The tokens and their expiry are left out and so become empty.
    return {.tenantId = tenantId, .staffId = staffId, .roles = roles, .ended = true};
}

AuthSession parseStaffSession(const Json& answer, const QString& tenantId) {
    const Fields fields(answer, {}, Fields::lenient);
    // A missing token type is refused too, as an empty optional is unequal to any text.
    if (fields.optionalText("token_type") != u"Bearer"_s) throw malformedResponseError(u"token_type"_s);
    const Json& staffObject = requireJsonObject(answer, "staff");
    if (requireJsonString(staffObject, "tenant_id") != tenantId) {
        throw malformedResponseError(u"staff.tenant_id"_s);
    }
    const Fields staff(staffObject, u"staff"_s, Fields::lenient);
    const auto roles = staff.texts("roles");
    AuthSession session;
    session.tenantId = tenantId;
    session.roles = QStringList(roles.begin(), roles.end());
    session.accessToken = requireJsonString(answer, "access_token");
    session.expiresAt = requireJsonDateTime(answer, "expires_at");
    session.staffId = textIn(staff, "id");
    session.refreshToken = textIn(fields, "refresh_token");
    return session;
}

}  // namespace zeq
