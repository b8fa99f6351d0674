/*
 * Builds the till's sign-in and its way to the server, and answers the queries about both. The
 * state of signIn_ drives isRegistered_ and terminal_, while staff_ says who is working.
 * moduleApi_ carries functions instead of values, so that token and person are looked up at the
 * moment of a call.
 */
#include "app/server/till_access.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

std::vector<MirrorStaffRow> offeredHere(Database& database) {
    return staffOfferedForSignIn(database, readTillBranch(database).id);
}

/// A till that can't read it works as without a line.
QString credentialToCallWith(const DeviceCredentials& credentials) {
    // Having no credential is no failure and gives an empty text. Only a failed read becomes
    // `offline`, so callers handle it like any other lost connection.
    try {
        return credentials.readDeviceCredential().value_or(QString());
    } catch (const Failure&) {
        throw ApiFailure(ApiFailureKind::offline, {.code = u"credential"_s});
    }
}

}  // namespace

// Members are made in the order of their declaration in the class, not of this list. Each is
// handed earlier ones, such as service_ with api_ and credentials_, so moving a declaration can
// pass on something not yet made. The functions hold `this`: the object has to stay where it was
// made.
TillAccess::TillAccess(Database& database, const SecretStore& secrets, DeviceSettings& settings,
                       const ModuleRoutes& routes, const QString& apiAddress, HttpClient& http)
    : queuedSecrets_(secrets),
      credentials_(secrets),
      api_(
          apiAddress, [this] { return credentialToCallWith(credentials_); }, http),
      service_(database, api_, credentials_),
      signIn_(service_, api_),
      staff_(database, signIn_.state()),
      pinSignIn_(database, staff_, settings),
      isRegistered_([this] { return signIn_.state()->isRegistered(); }, signIn_.state()),
      terminal_([this] { return terminalDeviceOf(signIn_.state()->registration); }, signIn_.state()),
      staffOffered_(database, offeredHere),
      moduleApi_{.routes = routes,
                 .api = api_,
                 .database = database,
                 .secrets = queuedSecrets_,
                 .serverToken =
                     [this] {
                         const auto& session = signIn_.state()->session;
                         return session ? session->accessToken.value_or(QString()) : QString();
                     },
                 .staffId = [this] { return *signedIn() ? signedIn().value()->staffId : QString(); },
                 .hasSessionEnded =
                     [this] {
                         // Having no session isn't the same as one that has ended; only the latter
                         // gives true.
                         const auto& session = signIn_.state()->session;
                         return session && session->ended;
                     },
                 .refreshToken = [this] { return signIn_.session().refreshStaffSessionOnce(); }} {}

void TillAccess::lock() {
    pinSignIn_.reset();
    staff_.signOut();
    signIn_.resetSignInFlow();
}

CurrentActor TillAccess::currentActor() const {
    const AuthState& auth = *signIn_.state();
    // Asked first, so an owner who signed in at the server is recorded under the fixed word for
    // owner, even when staff_ holds a name too.
    if (auth.phase == AuthPhase::done && auth.ownerSignedIn()) return {ActorKind::owner, u"Эзэмшигч"_s};
    const auto& access = *signedIn();
    return access ? CurrentActor{ActorKind::device, access->displayName}
                  : CurrentActor{ActorKind::system, u"Систем"_s};
}

TillModule TillAccess::module() {
    using Staff = const Observable<std::optional<StaffAccess>>&;
    // The written return types keep the answers references. Without them the lambdas would return
    // by value, and whoever watches needs the till's own observable. The handlers hold `this`, so
    // the module mustn't be used after this object is gone.
    return {.id = u"auth"_s,
            .handlers = {
                answers<SignedInStaffQuery>([this](const auto&) -> Staff { return signedIn(); }),
                answers<CurrentActorQuery>([this](const auto&) { return currentActor(); }),
                answers<ThisTerminalQuery>(
                    [this](const auto&) -> const Observable<TerminalDevice>& { return terminal_; }),
            }};
}

}  // namespace zeq
