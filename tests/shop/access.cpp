/*
 * Answers the requests by which tills join a business and people sign in, for the shop server of
 * the tests. Its state lies in one book as JSON rows, under kinds that begin with a dot, while
 * people and branches are read from the book of each business. A till asks to join, then collects
 * until the request is decided, and gets a device with a credential. A login opens a session with
 * an access token and a refresh token. Refusals are thrown as Refused with a status and a code.
 */
#include "tests/shop/access.h"

#include <QCryptographicHash>
#include <QRandomGenerator>

#include "tests/shop/secrets.h"

namespace zeq::shop {

namespace {

// Tokens and handles are stored under this digest, so a row is found by hashing what the request
// brings. The plain value exists in the answer that hands it out and not in the book.
QString digestOf(const QString& token) {
    return QString::fromLatin1(QCryptographicHash::hash(token.toUtf8(), QCryptographicHash::Sha256).toHex());
}

// 24 random bytes give exactly 32 characters of Base64 without padding. The URL alphabet keeps
// plus signs and slashes out. The prefix tells the kinds of tokens apart by sight.
QString newToken(const char* prefix) {
    QByteArray bytes(24, Qt::Uninitialized);
    for (char& byte : bytes)
        byte = char(QRandomGenerator::system()->bounded(256));
    return QLatin1StringView(prefix) + QString::fromLatin1(bytes.toBase64(QByteArray::Base64UrlEncoding));
}

// A time that can't be read falls back to Instant() and so counts as over. The very moment of
// expiry counts as over too.
bool isOver(const Json& record) {
    return parseIso(textOf(record, "expires_at")).value_or(Instant()) <= now();
}

// Gives an empty text both for a missing header and for another scheme. The 7 is the length of the
// scheme with its blank.
QString bearerOf(const HttpRequest& request) {
    QString header = request.header(u"authorization"_s);
    return header.startsWith(u"Bearer "_s) ? header.mid(7) : QString();
}

// The branch whose code sorts first as text. The business must have at least one branch.
QString firstBranch(const Business& business) {
    const Book::Rows& branches = business.book.rows(u"branch"_s);
    auto byCode = [](const auto& a, const auto& b) {
        return textOf(a.second, "code") < textOf(b.second, "code");
    };
    return std::min_element(branches.begin(), branches.end(), byCode)->first;
}

}  // namespace

// Path and method both have to match an entry exactly. An empty result means that no entry fits,
// which differs from a refusal, since that arrives as an exception.
std::optional<Json> Access::answer(const HttpRequest& request) {
    struct Entry {
        const char* method;
        const char* path;
        Json (Access::*answer)(const HttpRequest&);
    };
    static constexpr Entry entries[] = {
        {"POST", "/v1/device-access/requests", &Access::requestEnrollment},
        {"POST", "/v1/device-access/requests/collect", &Access::collect},
        {"POST", "/v1/device-access/requests/cancel", &Access::cancel},
        {"GET", "/v1/device-access/policy", &Access::policy},
        {"POST", "/v1/devices/pair", &Access::pair},
        {"POST", "/v1/auth/owner/login", &Access::ownerLogin},
        {"POST", "/v1/auth/staff/login", &Access::staffLogin},
        {"POST", "/v1/auth/staff/refresh", &Access::refresh},
    };
    for (const Entry& entry : entries)
        if (request.path == QLatin1StringView(entry.path) &&
            request.method == QLatin1StringView(entry.method))
            return (this->*entry.answer)(request);
    return {};
}

// Finds out who sends a request. In the Caller one of device and staff is filled and the other is
// null, and policy() and pair() tell the two apart by that.
Access::Caller Access::callerOf(const HttpRequest& request) const {
    QString token = bearerOf(request);
    if (token.isEmpty()) throw Refused{401, u"auth.missing_credential"_s};
    const Json* entry = book_.find(u".token"_s, digestOf(token));
    if (!entry) throw Refused{401, u"auth.invalid_credential"_s};
    Business& business = *businesses_.at(textOf(*entry, "tenant_id"));
    // Devices and people share one kind of token row: giveCredential() writes a device_id into it
    // and openSession() a staff_id. A device's row has no expiry, so this branch has to come
    // before the check of the time.
    if (const Json* device = book_.find(u".device"_s, textOf(*entry, "device_id"))) {
        if (textOf(*device, "state") != u"active"_s) throw Refused{401, u"auth.credential_revoked"_s};
        return {&business, *device, nullptr};
    }
    if (isOver(*entry)) throw Refused{401, u"auth.token_expired"_s};
    // Looked up in the business at every request, so somebody who is no longer active is refused
    // at once, even with a token that still has time to run.
    const Json* staff = business.book.find(u"staff"_s, textOf(*entry, "staff_id"));
    if (!staff || textOf(*staff, "status") != u"active"_s) throw Refused{403, u"auth.staff_inactive"_s};
    return {&business, nullptr, *staff};
}

// Finds a business by its id or its code and gives null if neither fits. An empty code is ruled
// out first, or a request without one would match a business that has none.
Business* Access::businessOf(const Json& body) const {
    QString code = textOf(body, "business_code");
    QString id = textOf(body, "tenant_id");
    for (const auto& [key, business] : businesses_)
        if (business->id == id || (!code.isEmpty() && business->code == code)) return business.get();
    return nullptr;
}

Json Access::requestEnrollment(const HttpRequest& request) {
    Business* business = businessOf(request.json());
    if (!business) throw Refused{404, u"device_access.unknown_business"_s, u"No business has this code."_s};
    QString handle = newToken("zeqh_");
    // Computed once, so the stored row and the answer name the same end.
    QString expiry = isoText(now() + requestLength);
    book_.put(u".request"_s, digestOf(handle),
              {{"tenant_id", business->id},
               {"state", "pending"},
               {"asked_at", isoText(now())},
               {"expires_at", expiry}});
    return {{"enrollment_handle", handle}, {"expires_at", expiry}};
}

// The till asks this again and again until its request is decided. A handle without a row answers
// like one whose time has run out, so a cancelled request looks expired as well.
Json Access::collect(const HttpRequest& request) {
    QString id = digestOf(textOf(request.json(), "enrollment_handle"));
    const Json* found = book_.find(u".request"_s, id);
    if (!found) return {{"state", "expired"}};
    // A copy, because decide() replaces the row while this function is still working.
    Json entry = *found;
    if (entry["state"] == "pending") {
        if (isOver(entry)) return {{"state", "expired"}};
        Instant asked = *parseIso(textOf(entry, "asked_at"));
        // Without a delay set, the request waits for decide() to be called from outside. With 0ms
        // the first call passes this line and approves at once.
        if (!approveAfter || now() < asked + *approveAfter) return {{"state", "pending"}};
        decide(id, true);
        // Read again, since the decision has added the state and the id of the new device.
        entry = *book_.find(u".request"_s, id);
    }
    if (entry["state"] == "rejected")
        return {{"state", "rejected"}, {"rejection_reason", textOf(entry, "reason")}};
    // Asked again, because the answer was lost: the same device with a new credential.
    QString device = textOf(entry, "device_id");
    return {{"state", "approved"},
            {"device_id", device},
            {"credential", giveCredential(device)},
            {"tenant_id", entry["tenant_id"]}};
}

// Takes the request away, and a later collect then answers expired. A device that was already
// added stays in the book.
Json Access::cancel(const HttpRequest& request) {
    book_.remove(u".request"_s, digestOf(textOf(request.json(), "enrollment_handle")));
    return Json::object();
}

// Decides a request once: anything but a pending one is left alone, so a second call can't add a
// second device.
void Access::decide(const QString& requestId, bool approved, const QString& reason) {
    const Json* found = book_.find(u".request"_s, requestId);
    if (!found || found->at("state") != "pending") return;
    Json entry = *found;
    entry["state"] = approved ? "approved" : "rejected";
    entry["reason"] = reason;
    if (approved) {
        const Business& business = *businesses_.at(textOf(entry, "tenant_id"));
        // The till is named by the number of devices plus one, so after two devices the next is
        // Касс 3. It goes to the branch that firstBranch() picks.
        entry["device_id"] =
            addDevice(business, u"Касс %1"_s.arg(devicesOf(business) + 1), firstBranch(business));
    }
    book_.put(u".request"_s, requestId, entry);
}

// Walks over a copy of the rows, because decide() writes into the kind that is being read.
void Access::decideAll(bool approved, const QString& reason) {
    for (const auto& [id, entry] : Book::Rows(book_.rows(u".request"_s)))
        decide(id, approved, reason);
}

// Adds the device without a credential. giveCredential() has to follow before it can identify
// itself. The row is also the policy that the till fetches, so a field changed here changes what
// policy() answers.
QString Access::addDevice(const Business& business, const QString& name, const QString& branchId) {
    QString id = newId();
    book_.put(u".device"_s, id,
              {{"tenant_id", business.id},
               {"device_id", id},
               {"branch_id", branchId},
               {"display_name", name},
               {"access_preset", "register"},
               {"capabilities",
                {"sell", "catalog", "inventory", "purchasing", "customers", "discounts", "reports", "history",
                 "settings.operations", "settings.payments", "settings.hardware", "settings.accessibility"}},
               {"pin_hash", nullptr},
               {"state", "active"}});
    return id;
}

// Keeps one credential for each device by removing the earlier ones first. It goes through a copy,
// since removing changes the rows. The device must already be in the book, for its business is
// read from there.
QString Access::giveCredential(const QString& deviceId) {
    for (const auto& [id, entry] : Book::Rows(book_.rows(u".token"_s)))
        if (textOf(entry, "device_id") == deviceId) book_.remove(u".token"_s, id);
    QString credential = newToken("zeqd_");
    book_.put(u".token"_s, digestOf(credential),
              {{"tenant_id", book_.find(u".device"_s, deviceId)->at("tenant_id")}, {"device_id", deviceId}});
    return credential;
}

// The device's own row is the answer. A person's token is valid but carries no device, so it gets
// 403 and not 401.
Json Access::policy(const HttpRequest& request) {
    Json device = callerOf(request).device;
    if (device.is_null()) throw Refused{403, u"auth.device_required"_s};
    return device;
}

Json Access::pair(const HttpRequest& request) {
    Caller caller = callerOf(request);
    // A device's token leaves staff null and is refused here together with people who aren't
    // owners.
    if (caller.staff.is_null() || !isOwner(*caller.business, caller.staff))
        throw Refused{403, u"auth.owner_required"_s};
    Json body = request.json();
    QString branch = textOf(body, "branch_id");
    const Book::Rows& branches = caller.business->book.rows(u"branch"_s);
    // A business with a single branch needn't name it. With several, a missing id is refused with
    // 400, and an unknown one with 404.
    if (branch.isEmpty() && branches.size() == 1) branch = branches.begin()->first;
    if (branch.isEmpty()) throw Refused{400, u"locations.branch_id_required"_s};
    if (!branches.contains(branch)) throw Refused{404, u"locations.branch_not_found"_s};
    QString name = textOf(body, "display_name");
    if (name.isEmpty() || name.size() > 120) throw Refused{400, u"devices.display_name"_s};
    QString id = addDevice(*caller.business, name, branch);
    return {{"device", {{"device_id", id}, {"credential", giveCredential(id)}, {"display_name", name}}}};
}

// The key joins business and person, so one person has one account in a business, and adding it
// again replaces the old one. The address is stored in small letters because accountsOf() compares
// it that way.
void Access::addAccount(const QString& businessId, const QString& staffId, const QString& email,
                        const QString& password) {
    book_.put(u".account"_s, businessId + u'/' + staffId,
              {{"tenant_id", businessId},
               {"staff_id", staffId},
               {"email", email.toLower()},
               {"password_hash", hashSecret(password, passwordCost)}});
}

// One address and password may belong to accounts in several businesses, so all that fit are
// returned. The result has at least one account: if none fits, this throws, with the same code for
// a wrong address and a wrong password.
std::vector<Json> Access::accountsOf(const QString& email, const QString& password) const {
    std::vector<Json> result;
    for (const auto& [id, account] : book_.rows(u".account"_s))
        if (textOf(account, "email") == email.trimmed().toLower() &&
            secretFits(textOf(account, "password_hash"), password))
            result.push_back(account);
    if (result.empty()) throw Refused{401, u"auth.invalid_credentials"_s};
    return result;
}

Json Access::openSession(const QString& businessId, const QString& staffId) {
    const Business& business = *businesses_.at(businessId);
    const Json* staff = business.book.find(u"staff"_s, staffId);
    if (!staff || textOf(*staff, "status") != u"active"_s) throw Refused{403, u"auth.staff_inactive"_s};
    QString access = newToken("zeqa_");
    QString refresh = newToken("zeqr_");
    QString expiry = isoText(now() + sessionLength);
    Json entry{{"tenant_id", businessId}, {"staff_id", staffId}, {"expires_at", expiry}};
    book_.put(u".token"_s, digestOf(access), entry);
    // The same entry serves both tokens and differs in its end alone: the refresh token lasts 30
    // days, the access token sessionLength. The answer names the end of the access token.
    entry["expires_at"] = isoText(now() + 24h * 30);
    book_.put(u".refresh"_s, digestOf(refresh), entry);
    return {
        {"token_type", "Bearer"},
        {"access_token", access},
        {"refresh_token", refresh},
        {"expires_at", expiry},
        {"staff", {{"id", staffId}, {"tenant_id", businessId}, {"roles", roleCodesOf(business, *staff)}}}};
}

Json Access::ownerLogin(const HttpRequest& request) {
    Json body = request.json();
    std::vector<Json> accounts = accountsOf(textOf(body, "email"), textOf(body, "password"));
    // The password has been accepted by now. Accounts whose person is missing or isn't an owner
    // drop out, and if nothing is left the refusal is 403 instead of 401.
    std::erase_if(accounts, [&](const Json& account) {
        const Business& business = *businesses_.at(textOf(account, "tenant_id"));
        const Json* staff = business.book.find(u"staff"_s, textOf(account, "staff_id"));
        return !staff || !isOwner(business, *staff);
    });
    if (accounts.empty()) throw Refused{403, u"auth.owner_required"_s};
    auto tenantOf = [&](const Json& account) {
        const Business& business = *businesses_.at(textOf(account, "tenant_id"));
        return Json{{"tenant_id", business.id}, {"display_name", business.name}};
    };
    // An owner of several businesses gets the list of them and no session. A session opens right
    // away when a single one remains.
    if (accounts.size() > 1) {
        Json tenants = Json::array();
        for (const Json& account : accounts)
            tenants.push_back(tenantOf(account));
        return {{"result", "tenant_choice_required"}, {"tenants", tenants}};
    }
    return {{"result", "authenticated"},
            {"tenant", tenantOf(accounts[0])},
            {"session", openSession(textOf(accounts[0], "tenant_id"), textOf(accounts[0], "staff_id"))}};
}

// The business in the request picks among the accounts that fit. A right password for another
// business is refused with the same code as a wrong one.
Json Access::staffLogin(const HttpRequest& request) {
    Json body = request.json();
    for (const Json& account : accountsOf(textOf(body, "identifier"), textOf(body, "password")))
        if (textOf(account, "tenant_id") == textOf(body, "tenant_id"))
            return openSession(textOf(account, "tenant_id"), textOf(account, "staff_id"));
    throw Refused{401, u"auth.invalid_credentials"_s};
}

Json Access::refresh(const HttpRequest& request) {
    Json body = request.json();
    const Json* entry = book_.find(u".refresh"_s, digestOf(textOf(body, "refresh_token")));
    // An unknown token, one past its time and one from another business get the same answer.
    if (!entry || isOver(*entry) || textOf(*entry, "tenant_id") != textOf(body, "tenant_id"))
        throw Refused{401, u"auth.invalid_refresh_token"_s};
    // Goes through openSession(), which looks at the person's status again, so somebody who is no
    // longer active can't extend a session.
    return openSession(textOf(*entry, "tenant_id"), textOf(*entry, "staff_id"));
}

// Counts revoked devices too, so the number in a name that decide() gives isn't used again after a
// revocation.
int Access::devicesOf(const Business& business) const {
    const Book::Rows& devices = book_.rows(u".device"_s);
    return int(std::count_if(devices.begin(), devices.end(), [&](const auto& row) {
        return textOf(row.second, "tenant_id") == business.id;
    }));
}

// The row stays with a new state. The till's token still leads to it, so callerOf() can say that
// the credential was revoked instead of calling it unknown.
void Access::revoke(const QString& deviceId) {
    const Json* device = book_.find(u".device"_s, deviceId);
    if (!device) return;
    Json changed = *device;
    changed["state"] = "revoked";
    book_.put(u".device"_s, deviceId, changed);
}

// Ends the sessions of people and leaves the tills joined: device credentials lie among the same
// .token rows but have no staff_id. The rows are copied first because the loop removes from them.
void Access::endSessions() {
    for (const char* kind : {".token", ".refresh"})
        for (const auto& [id, entry] : Book::Rows(book_.rows(QLatin1StringView(kind))))
            if (entry.contains("staff_id")) book_.remove(QLatin1StringView(kind), id);
}

}  // namespace zeq::shop
