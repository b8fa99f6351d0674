#pragma once

#include "tests/shop/access.h"
#include "tests/shop/releases.h"

namespace zeq::shop {

/// The business's server as a till sees it, on this PC's loopback address: two businesses with all that they
/// sell, who may join and sign in, the feed, and what the tills send. Tests start it in their own process.
class ShopServer {
  public:
    /// With a file, everything that the server knows is read from it and kept there, so that a killed one can
    /// go on.
    explicit ShopServer(const QString& dataFile = {});
    ~ShopServer();

    void start(quint16 port = 0) { http_.start(port); }
    void stop() { http_.stop(); }
    QString url() const { return http_.url(); }

    /// What a till gets that sends this, without a connection.
    HttpReply answer(const HttpRequest& request);
    /// Faults and the requests that came.
    HttpPeer& http() { return http_; }
    Access& access() { return access_; }
    Releases& releases() { return releases_; }
    /// The café, which a till joins with "ZEQ-101".
    Business& cafe();
    Business& business(const QString& code);

    /// The verdict on the next `times` operations of this type, which then have no effect.
    void judge(const QString& operationType, const QString& status, const QString& reasonCode, int times = 1);
    /// Refuses every operation for which this holds, for want of a right.
    std::function<bool(const Json& operation)> refuses;
    /// Like a server that remembers no roles: it asks for what somebody may when it hears of their work.
    bool knowsPresentRightsOnly = false;
    /// How often an operation took effect: more than once is a fault of whoever sent it, or of this server.
    int timesApplied(const QString& operationId) const;

  private:
    struct Verdict {
        QString type;
        QString status;
        QString reasonCode;
        int times;
    };

    HttpReply answerBusiness(const HttpRequest& request);
    Json answerCaller(const HttpRequest& request, Ask& ask);
    Json pull(const HttpRequest& request, Ask& ask);
    Json push(Ask& ask);
    Json pushOne(Ask& ask, const Json& operation);
    Json carryOut(Ask& ask, const Json& operation);
    Json resolve(Ask& ask) const;
    Json readForStaff(Ask& ask);
    std::vector<Instant> rightsOf(const Ask& ask) const;
    std::optional<Verdict> takeVerdict(const QString& type);
    void fill(const SampleBusiness& sample);
    void keepIn(const QString& file);
    void writeChanges();

    Access::Businesses businesses_;
    Access access_;
    Releases releases_;
    HttpPeer http_;
    QFile file_;
    /// Not in the file yet.
    Json changes_ = Json::array();
    std::vector<Verdict> verdicts_;
    std::map<QString, int> applied_;
    /// When each till asked what is new.
    std::map<QString, std::vector<Instant>> pulls_;
};

}  // namespace zeq::shop

// The rest stays in its own namespace: tests link it beside the till, which has words of its own for the same
// things.
namespace zeq {
using shop::Fault;
using shop::HttpReply;
using shop::ShopServer;
}  // namespace zeq
