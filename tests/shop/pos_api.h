#pragma once

#include <map>
#include <vector>

#include "tests/shop/http_peer.h"

namespace zeq::shop {

/// The tax authority's receipt service as a till meets it on its own PC: takes receipts that pass its checks,
/// gives them numbers and lottery tickets, and forgets everything when it ends.
class PosApi {
  public:
    struct Merchant {
        QString tin;
        QString name;
        bool vatPayer = true;
    };

    /// Each PC has its own, by whose number its receipts are told apart.
    explicit PosApi(QString posNo = QStringLiteral("10004217"));

    void start(quint16 port = 0) { http_.start(port); }
    void stop() { http_.stop(); }
    QString url() const { return http_.url(); }
    /// What a till gets that sends this, without a connection.
    HttpReply answer(const HttpRequest& request);
    /// Faults and the requests that came.
    HttpPeer& http() { return http_; }

    /// What was filed, in order: the document with its answer; "inactive" is true once it was withdrawn or
    /// replaced.
    const std::vector<Json>& receipts() const { return receipts_; }
    /// By hand, on the service's own page.
    void cancel(const QString& receiptId);

    /// Empty: the service runs, but no operator was chosen.
    std::vector<Merchant> merchants;
    int lotteries = 1000;
    Instant lastSent = now();

  private:
    HttpReply file(const HttpRequest& request);
    HttpReply withdraw(const HttpRequest& request);
    HttpReply info() const;
    HttpReply sendData();
    Json merchantsWithCustomers() const;
    Json answerTo(const Json& document);

    QString newReceiptId(const Json& receipt);
    QString takeLottery(const Json& receipt);
    QString qrData() const;

    HttpPeer http_;
    QString posNo_;
    std::vector<Json> receipts_;
    std::map<QString, int> counters_;
};

}  // namespace zeq::shop
