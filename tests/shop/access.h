#pragma once

#include <map>
#include <memory>

#include "tests/shop/business.h"
#include "tests/shop/http_peer.h"

namespace zeq::shop {

/// Who may speak to which business: join requests, devices, accounts with their passwords, and the tokens of
/// both. Only the digests of tokens are kept.
class Access {
  public:
    using Businesses = std::map<QString, std::unique_ptr<Business>>;
    struct Caller {
        Business* business = nullptr;
        Json device;
        Json staff;
    };

    explicit Access(Businesses& businesses) : businesses_(businesses) {}

    /// None: join requests wait for `decide`.
    std::optional<milliseconds> approveAfter = milliseconds(0);
    milliseconds sessionLength = 15min;
    milliseconds requestLength = 15min;

    /// None: the path isn't about access.
    std::optional<Json> answer(const HttpRequest& request);
    /// Throws Refused.
    Caller callerOf(const HttpRequest& request) const;

    void addAccount(const QString& businessId, const QString& staffId, const QString& email,
                    const QString& password);
    void decide(const QString& requestId, bool approved, const QString& reason = {});
    void decideAll(bool approved, const QString& reason = {});
    void revoke(const QString& deviceId);
    void endSessions();

    Book& book() { return book_; }

  private:
    Json requestEnrollment(const HttpRequest& request);
    Json collect(const HttpRequest& request);
    Json cancel(const HttpRequest& request);
    Json policy(const HttpRequest& request);
    Json pair(const HttpRequest& request);
    Json ownerLogin(const HttpRequest& request);
    Json staffLogin(const HttpRequest& request);
    Json refresh(const HttpRequest& request);

    Business* businessOf(const Json& body) const;
    std::vector<Json> accountsOf(const QString& email, const QString& password) const;
    Json openSession(const QString& businessId, const QString& staffId);
    /// A fresh credential; an earlier one of the device ends.
    QString giveCredential(const QString& deviceId);
    int devicesOf(const Business& business) const;
    QString addDevice(const Business& business, const QString& name, const QString& branchId);

    Businesses& businesses_;
    Book book_;
};

}  // namespace zeq::shop
