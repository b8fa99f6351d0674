#pragma once

#include <map>
#include <vector>

#include "app/core/clock.h"
#include "app/core/json.h"

namespace zeq::sample {

struct TaxAnswer {
    int status = 200;
    QByteArray body;
};

/// The tax authority's receipt service as a till meets it: takes receipts that pass its checks, gives them
/// numbers and lottery tickets, and forgets everything when it ends.
class TaxService {
  public:
    struct Merchant {
        QString tin;
        QString name;
        bool vatPayer = true;
    };

    /// Each PC has its own, by whose number its receipts are told apart.
    explicit TaxService(QString posNo = QStringLiteral("10004217"));

    /// "POST", "/rest/receipt".
    TaxAnswer answer(const QString& method, const QString& path, const QByteArray& body);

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
    TaxAnswer file(const QByteArray& body);
    TaxAnswer withdraw(const QByteArray& body);
    TaxAnswer info() const;
    TaxAnswer sendData();
    Json merchantsWithCustomers() const;
    Json answerTo(const Json& document);

    QString newReceiptId(const Json& receipt);
    QString takeLottery(const Json& receipt);
    QString qrData() const;

    QString posNo_;
    std::vector<Json> receipts_;
    std::map<QString, int> counters_;
};

}  // namespace zeq::sample
