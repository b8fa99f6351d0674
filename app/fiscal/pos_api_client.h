#pragma once

#include <variant>

#include "app/fiscal/pos_api_receipt.h"
#include "app/server/http.h"

namespace zeq {

enum class PosApiFailureKind {
    /// The request may have reached the service, and no usable answer came: the receipt may be registered.
    noAnswer,
    /// It answered and refused.
    rejected,
    /// It doesn't know the shop's taxpayer number.
    merchantNotRegistered,
    /// Nobody has chosen its operator yet.
    notActivated,
    notRunning,
};

class PosApiFailure : public Failure {
  public:
    /// `text`: the service's own words, or the number that it doesn't know.
    explicit PosApiFailure(PosApiFailureKind kind, const QString& text = {});
    PosApiFailureKind reason() const { return reason_; }

  private:
    PosApiFailureKind reason_;
};

/// The sentence for the cashier.
QString fiscalFailureText(const PosApiFailure& failure);

/// The tax authority's service on this PC. One request, one answer: it never repeats by itself.
class PosApiClient {
  public:
    PosApiClient(HttpClient& http, QString address, const HttpLimits& limits = {.head = 20s, .body = 20s})
        : http_(http), address_(std::move(address)), limits_(limits) {}

    Task<PosApiInfo> info();
    /// What it answers after all, when nobody waits any more. An answer of which nothing can be learnt isn't
    /// told.
    using Late = std::function<void(std::variant<PosApiReceiptAnswer, PosApiFailure>)>;
    Task<PosApiReceiptAnswer> file(QByteArray receipt, Late late);
    /// `date`: as the service answered it when the receipt was filed.
    Task<> withdraw(QString receiptId, QString date);
    /// Has the service pass on what it keeps.
    Task<> sendData();

  private:
    Task<HttpAnswer> ask(QByteArray method, QString path, QByteArray body = {}) {
        return ask(method, path, body, limits_);
    }
    Task<HttpAnswer> ask(QByteArray method, QString path, QByteArray body, HttpLimits limits);
    Task<PosApiReceiptAnswer> fileOnce(QByteArray receipt);
    struct Hearing;
    Task<> listen(QByteArray receipt, std::shared_ptr<Hearing> heard, Late late);

    HttpClient& http_;
    QString address_;
    HttpLimits limits_;
    Flows listening_;
};

}  // namespace zeq
