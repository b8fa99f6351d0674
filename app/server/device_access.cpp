/*
 * Takes the till in and out of a business: it asks with a code or is paired by the owner, gets a
 * credential, and then fetches the policy that says what it may do. The membership lives in two
 * places, the enrollment row in the database and the secrets in the credential store, and no
 * transaction spans both. The order of the writes therefore matters to restoreRegistration, which
 * has to make sense of a till that stopped between them. Both ways of joining end in
 * finishRegistration. A refused joining call leaves as a DeviceAccessError, while a refused policy
 * fetch still yields a registration.
 */
#include "app/server/device_access.h"

#include <QSysInfo>

#include "app/core/text.h"
#include "app/server/outbox_probes.h"

namespace zeq {

using Status = DeviceRegistrationStatus;
using Reason = DeviceAccessErrorReason;

namespace {

// The server takes codes and ids under different names: "ABC-123" goes out as business_code, a
// text that isn't shaped like a code as tenant_id.
Json requestBody(const QString& tenant) {
    return {{isJoinCodeFormat(tenant) ? "business_code" : "tenant_id", tenant}};
}

Json handleBody(const QString& handle) {
    return {{"enrollment_handle", handle}};
}
Json ownerLoginBody(const QString& email, const QString& password) {
    return {{"email", email}, {"password", password}};
}
Json staffLoginBody(const QString& tenantId, const QString& email, const QString& password) {
    return {{"tenant_id", tenantId}, {"identifier", email}, {"password", password}};
}
/// A till that joins again keeps the name that it was given.
Json pairBody(const std::optional<DeviceAccessPolicy>& known, const std::optional<QString>& branchId) {
    const bool isNamed = known && !known->displayName.isEmpty();
    Json body{{"display_name", isNamed ? known->displayName : defaultDeviceName()}};
    // Left out rather than sent empty: pairDevice may first try without a branch and learn from
    // the refusal that one is needed.
    if (branchId) body["branch_id"] = *branchId;
    return body;
}
ApiQuery branchQuery() {
    return {{u"limit"_s, u"200"_s}};
}

/// A new PIN of the device that the server hasn't got yet goes on counting here.
void keepPendingPin(Database& database, DeviceAccessPolicy& policy) {
    // Has to run before the fetched policy is stored, because the PIN hash to keep is read from
    // the stored policy. A stored policy with an empty hash changes nothing.
    if (!hasPendingPinChange(database, policy.deviceId)) return;
    const auto stored = readDeviceAccessPolicy(database);
    if (stored && !stored->pinHash.isEmpty()) policy.pinHash = stored->pinHash;
}

std::vector<BranchChoice> branchesIn(const Json& answer) {
    const Fields fields(answer, {}, Fields::lenient);
    // An answer without the list is malformed, while an empty list is valid and yields no
    // branches.
    if (!fields.member("branches").is_array()) throw malformedResponseError(u"branches"_s);
    std::vector<BranchChoice> branches;
    for (const Fields& branch : fields.objects("branches")) {
        const auto id = branch.optionalText("id"), name = branch.optionalText("name");
        // None is joined that has closed.
        const bool isClosed = branch.member("active") == Json(false);
        // A branch without an id or a name is passed over and the rest are still offered. Only a
        // plain false in "active" closes a branch.
        if (id && name && !isClosed) branches.push_back({*id, *name});
    }
    return branches;
}

// Stricter than branchesIn: one tenant without an id, or with an empty one, fails the whole
// answer.
std::vector<QString> tenantsIn(const Json& answer) {
    const Fields fields(answer, {}, Fields::lenient);
    if (!fields.member("tenants").is_array()) throw malformedResponseError(u"tenants"_s);
    std::vector<QString> tenants;
    for (const Fields& tenant : fields.objects("tenants"))
        tenants.push_back(requireJsonString(tenant.json(), "tenant_id"));
    return tenants;
}

}  // namespace

DeviceAccessError::DeviceAccessError(DeviceAccessErrorReason reason,
                                     std::optional<DeviceRegistration> registration,
                                     std::vector<BranchChoice> branches)
    : Failure(FailureKind::service, u"device access"_s, wireText(reason)),
      reason(reason),
      registration(std::move(registration)),
      branches(std::move(branches)) {}

// The parameters are taken by value so that the coroutine's frame keeps them while the call is
// under way. Only an ApiFailure is translated here; other failures pass through as they are.
Task<Json> DeviceAccessService::post(QString path, Json body, Caller caller, QString token) {
    try {
        co_return co_await api_.post(std::move(path), std::move(body), std::move(token));
    } catch (const ApiFailure& failure) {
        throw DeviceAccessError(signInProblemOf(failure, caller == Caller::owner));
    }
}

// A missing credential counts as readable, since the read then gives nothing and doesn't throw. A
// caller that needs one has to test for that as well, as refreshRegistration does.
bool DeviceAccessService::canReadCredential() const {
    try {
        credentials_.readDeviceCredential();
        return true;
    } catch (const Failure&) {
        return false;
    }
}

// Settles the kept phase against the secrets at hand, without asking the server. A rejected
// request is reported again, a pending one is completed, resumed or cleared, and a till that had
// joined keeps its phase as long as its credential is there.
DeviceRegistration DeviceAccessService::restoreRegistration() {
    const auto enrollment = readDeviceEnrollment(database_);
    if (!enrollment) return {};
    // Comes before the plain read below, which would throw for an unreadable credential and leave
    // the caller without a registration.
    if (enrollment->phase == EnrollmentPhase::registered && !canReadCredential()) {
        // Goods, people and the open day are all there: it sells on as without a line.
        auto registration =
            registrationStateFrom(database_, enrollment->phase, withoutJoinCode(enrollment->tenant),
                                  readDeviceAccessPolicy(database_));
        registration.reason = Reason::credentialUnreadable;
        return registration;
    }
    const bool hasCredential = credentials_.readDeviceCredential().has_value();
    const auto tenantId = withoutJoinCode(enrollment->tenant);
    if (enrollment->phase == EnrollmentPhase::rejected) {
        return requestStateFrom(Status::rejected, enrollment->tenant);
    }
    if (enrollment->phase == EnrollmentPhase::pending) {
        // This is what collectEnrollment leaves when it stops between writing the credential and
        // storing the new phase. The joining is completed here, still without a policy.
        if (hasCredential) {
            storeDeviceEnrollment(database_, {EnrollmentPhase::registered, tenantId});
            credentials_.deleteEnrollmentHandle();
            return registrationStateFrom(database_, EnrollmentPhase::registered, tenantId, {});
        }
        const auto handle = credentials_.readEnrollmentHandle();
        // A request goes on only with its handle and strictly before its expiry; at the very
        // moment of expiry it is cleared.
        if (handle && enrollment->requestExpiresAt && now() < *enrollment->requestExpiresAt) {
            return requestStateFrom(Status::pending, enrollment->tenant, handle);
        }
        clearJoinRequest();
        return {};
    }
    if (hasCredential) {
        return registrationStateFrom(database_, enrollment->phase, tenantId,
                                     readDeviceAccessPolicy(database_));
    }
    // The till had joined, but its credential is missing, so the membership is dropped.
    forgetDeviceData(database_);
    return {};
}

void DeviceAccessService::clearJoinRequest() {
    // The handle goes first: if the till stops before the row is gone, restoreRegistration finds a
    // pending request without a handle and clears it again.
    credentials_.deleteEnrollmentHandle();
    forgetDeviceData(database_);
}

Task<DeviceRegistration> DeviceAccessService::requestEnrollment(QString code) {
    const QString tenant = tidyJoinCode(code);
    Json answer;
    try {
        // Sent directly and not through post(), which would translate the failure before its kind
        // and code could be looked at.
        answer = co_await api_.post(u"/v1/device-access/requests"_s, requestBody(tenant));
    } catch (const ApiFailure& failure) {
        // Its own "not found", not that of something in between that doesn't know the address.
        const bool isUnknown = failure.kind == ApiFailureKind::notFound && !failure.code.isEmpty();
        throw DeviceAccessError(isUnknown ? Reason::unknownTenant : signInProblemOf(failure, false));
    }
    // Both members are read before the first write, so a malformed answer leaves the former
    // membership as it was.
    const QString handle = requireJsonString(answer, "enrollment_handle");
    const Instant expiry = requireJsonDateTime(answer, "expires_at");
    // First what may fail: without its credential a till has left its business.
    storeDeviceEnrollment(database_, {EnrollmentPhase::pending, tenant, {}, expiry});
    credentials_.writeEnrollmentHandle(handle);
    credentials_.deleteDeviceCredential();
    co_return requestStateFrom(Status::pending, tenant, handle);
}

Task<DeviceRegistration> DeviceAccessService::collectEnrollment() {
    const auto enrollment = readDeviceEnrollment(database_);
    const auto handle = credentials_.readEnrollmentHandle();
    // Without a pending request and its handle there is nothing to ask, so the call is skipped and
    // the till takes the same way out as for an expired request. Any other state came from the
    // server, which is why the branches below use enrollment without testing it again.
    QString state = u"expired"_s;
    Json answer;
    if (enrollment && handle && enrollment->phase == EnrollmentPhase::pending) {
        answer = co_await post(u"/v1/device-access/requests/collect"_s, handleBody(*handle), Caller::device);
        state = requireJsonString(answer, "state");
    }
    if (state == u"pending") co_return requestStateFrom(Status::pending, enrollment->tenant, handle);
    if (state == u"approved") {
        const QString deviceId = requireJsonString(answer, "device_id");
        const QString credential = requireJsonString(answer, "credential");
        auto tenantId = Fields(answer, {}, Fields::lenient).optionalText("tenant_id");
        // The till may have asked with a code, which is no id. The id then stays unknown until
        // finishRegistration takes it from the policy.
        if (!tenantId || tenantId->isEmpty()) tenantId = withoutJoinCode(enrollment->tenant);
        // The credential comes before the new phase. A stop in between leaves a pending row with a
        // credential, which restoreRegistration completes; the other way round, the till would be
        // registered without a credential, and its membership would be forgotten.
        credentials_.writeDeviceCredential(credential);
        storeDeviceEnrollment(database_, {EnrollmentPhase::registered, tenantId, deviceId});
        credentials_.deleteEnrollmentHandle();
        co_return co_await finishRegistration(tenantId, deviceId, {});
    }
    if (state == u"rejected") {
        credentials_.deleteEnrollmentHandle();
        const auto why = Fields(answer, {}, Fields::lenient).optionalText("rejection_reason");
        // The row stays, so that restoreRegistration can report the refusal again.
        storeDeviceEnrollment(database_, {EnrollmentPhase::rejected, enrollment->tenant, {}, {}, why});
        co_return requestStateFrom(Status::rejected, enrollment->tenant);
    }
    if (state != u"expired") throw malformedResponseError(u"state"_s);
    clearJoinRequest();
    // The empty registration tells the caller that nothing is left of the membership.
    throw DeviceAccessError(Reason::requestExpired, DeviceRegistration());
}

Task<> DeviceAccessService::cancelEnrollment() {
    if (const auto handle = credentials_.readEnrollmentHandle()) {
        try {
            co_await api_.post(u"/v1/device-access/requests/cancel"_s, handleBody(*handle));
        } catch (const ApiFailure& failure) {
            // Only logged: the request is cleared here whether or not the server could be told.
            qDebug().noquote() << "join request not cancelled on the server:" << failure.what();
        }
    }
    clearJoinRequest();
}

Task<DeviceAccessPolicy> DeviceAccessService::fetchPolicy() {
    co_return parseDevicePolicy(co_await api_.getAsDevice(u"/v1/device-access/policy"_s));
}

// Runs once the credential and the registered phase are stored, so a failed fetch doesn't undo the
// joining. deviceName shows only in that case, since a policy brings a name of its own.
Task<DeviceRegistration> DeviceAccessService::finishRegistration(std::optional<QString> tenantId,
                                                                 QString deviceId,
                                                                 std::optional<QString> deviceName) {
    try {
        DeviceAccessPolicy policy = co_await fetchPolicy();
        keepPendingPin(database_, policy);
        database_.transaction([&] {
            // The enrollment is stored before the policy, because a change of registration can
            // empty device_policies and would take a policy stored earlier with it.
            if (!tenantId && !policy.tenantId.isEmpty()) {
                tenantId = policy.tenantId;
                storeDeviceEnrollment(database_, {EnrollmentPhase::registered, tenantId, deviceId});
            }
            storeDeviceAccessPolicy(database_, policy);
        });
        co_return registrationStateFrom(database_, EnrollmentPhase::registered, tenantId, policy, deviceName);
    } catch (const ApiFailure&) {
        // The till has joined; it learns what it may do at the next refresh.
        co_return registrationStateFrom(database_, EnrollmentPhase::registered, tenantId, {}, deviceName);
    }
}

Task<std::vector<BranchChoice>> DeviceAccessService::listPairingBranches(QString token) {
    try {
        co_return branchesIn(co_await api_.get(u"/v1/locations/branches"_s, token, branchQuery()));
    } catch (const ApiFailure& failure) {
        throw DeviceAccessError(signInProblemOf(failure, true));
    }
}

Task<DeviceRegistration> DeviceAccessService::pairDevice(AuthSession session,
                                                         std::optional<QString> branchId) {
    const QString token = session.accessToken.value_or(QString());
    if (token.isEmpty()) throw DeviceAccessError(Reason::invalidOwner);
    const auto policy = readDeviceAccessPolicy(database_);
    Json answer;
    // C++ allows no co_await inside a catch block, so the handler only notes what is needed and
    // the branches are fetched after it.
    bool needsBranch = false;
    try {
        answer = co_await api_.post(u"/v1/devices/pair"_s, pairBody(policy, branchId), token);
    } catch (const ApiFailure& failure) {
        // With a branch given, the same refusal is an error. This also bounds the retry below: it
        // passes a branch and so can't start another round.
        needsBranch = !branchId && failure.code == u"locations.branch_id_required";
        if (!needsBranch) throw DeviceAccessError(signInProblemOf(failure, true));
    }
    if (needsBranch) {
        std::vector<BranchChoice> branches = co_await listPairingBranches(token);
        // It stays where it was, too.
        const auto own = policy ? policy->branchId : std::nullopt;
        // A till whose policy names branch "b2" is paired there again without a question if "b2"
        // is still offered; otherwise the caller gets the list to choose from.
        if (own && std::ranges::find(branches, *own, &BranchChoice::id) != branches.end())
            co_return co_await pairDevice(std::move(session), own);
        throw DeviceAccessError(Reason::branchChoiceRequired, {}, std::move(branches));
    }
    // The device's members are all read before the first write, so a malformed answer leaves the
    // kept credential alone.
    const Json& device = requireJsonObject(answer, "device");
    const QString deviceId = requireJsonString(device, "device_id");
    const QString credential = requireJsonString(device, "credential");
    const QString name = requireJsonString(device, "display_name");
    credentials_.writeDeviceCredential(credential);
    storeDeviceEnrollment(database_, {EnrollmentPhase::registered, session.tenantId, deviceId});
    credentials_.deleteEnrollmentHandle();
    co_return co_await finishRegistration(session.tenantId, deviceId, name);
}

// Needs one call, or two when the server asks for a choice of business: the first answer then only
// lists the businesses, and the second call sends the password again for the one chosen. Either
// way parseStaffSession checks that the session belongs to that business.
Task<AuthSession> DeviceAccessService::ownerLogin(QString email, QString password) {
    const Json login =
        co_await post(u"/v1/auth/owner/login"_s, ownerLoginBody(email, password), Caller::owner);
    const QString result = requireJsonString(login, "result");
    if (result == u"authenticated") {
        const QString tenantId = requireJsonString(requireJsonObject(login, "tenant"), "tenant_id");
        co_return parseStaffSession(requireJsonObject(login, "session"), tenantId);
    }
    if (result != u"tenant_choice_required") throw malformedResponseError(u"result"_s);

    // With several businesses, only the one that this till has joined can be meant.
    const std::vector<QString> tenants = tenantsIn(login);
    const auto enrollment = readDeviceEnrollment(database_);
    const auto tenant = enrollment ? enrollment->tenant : std::nullopt;
    if (!tenant || std::find(tenants.begin(), tenants.end(), *tenant) == tenants.end()) {
        throw DeviceAccessError(Reason::tenantChoiceRequired);
    }
    const Json answer =
        co_await post(u"/v1/auth/staff/login"_s, staffLoginBody(*tenant, email, password), Caller::owner);
    co_return parseStaffSession(answer, *tenant);
}

Task<DeviceRegistration> DeviceAccessService::refreshRegistration(DeviceRegistration current) {
    const auto enrollment = readDeviceEnrollment(database_);
    // Revoked and unauthorized tills count as enrolled, so a policy that the server gives out
    // again makes them registered again.
    const bool isEnrolled = enrollment && enrollment->phase != EnrollmentPhase::pending &&
                            enrollment->phase != EnrollmentPhase::rejected;
    // The order matters: readDeviceCredential throws for an unreadable credential, so
    // canReadCredential has to come before it. The last test then catches a missing one.
    if (!isEnrolled || !canReadCredential() || !credentials_.readDeviceCredential()) co_return current;
    // The credential has just been read, so this reason no longer holds. It is dropped before the
    // fetch because registrationAfter may hand back current.
    if (current.reason == Reason::credentialUnreadable) current.reason.reset();
    try {
        DeviceAccessPolicy policy = co_await fetchPolicy();
        keepPendingPin(database_, policy);
        // The policy's id wins over the kept one, so a till that joined by code can still learn it
        // here.
        const auto tenantId =
            policy.tenantId.isEmpty() ? withoutJoinCode(enrollment->tenant) : std::optional(policy.tenantId);
        const DeviceEnrollment fresh{EnrollmentPhase::registered, tenantId, policy.deviceId};
        database_.transaction([&] {
            // Written only when something differs, and before the policy, for the same reason as
            // in finishRegistration.
            if (fresh != *enrollment) storeDeviceEnrollment(database_, fresh);
            storeDeviceAccessPolicy(database_, policy);
        });
        co_return registrationStateFrom(database_, EnrollmentPhase::registered, tenantId, policy);
    } catch (const ApiFailure& failure) {
        co_return registrationAfter(failure, *enrollment, current);
    }
}

// Decides whether a failed refresh costs the till its membership. Revoked does, and so do
// unauthorized and not found, which are both stored as unauthorized. Being offline, rate limited
// or refused in another way returns current with nothing stored.
DeviceRegistration DeviceAccessService::registrationAfter(const ApiFailure& failure,
                                                          const DeviceEnrollment& enrollment,
                                                          const DeviceRegistration& current) {
    EnrollmentPhase phase = EnrollmentPhase::unauthorized;
    // A router's page locks nobody out.
    if (failure.isPage) {
        return current;
    } else if (failure.kind == ApiFailureKind::revoked) {
        phase = EnrollmentPhase::revoked;
    } else if (failure.kind != ApiFailureKind::unauthorized && failure.kind != ApiFailureKind::notFound) {
        return current;
    }
    const auto tenantId = withoutJoinCode(enrollment.tenant);
    storeDeviceEnrollment(database_, {phase, tenantId, enrollment.deviceId});
    return registrationStateFrom(database_, phase, tenantId, readDeviceAccessPolicy(database_));
}

// A PC whose host name is empty or blank gets a fixed name, so that pairBody has one to send.
QString defaultDeviceName() {
    const QString name = QSysInfo::machineHostName().trimmed();
    return name.isEmpty() ? u"Шинэ төхөөрөмж"_s : truncated(name, 120);
}

}  // namespace zeq
