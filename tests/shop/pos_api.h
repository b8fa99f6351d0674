#pragma once

#include "app/sample/tax_service.h"
#include "tests/shop/http_peer.h"

namespace zeq::shop {

/// The tax authority's receipt service where a till finds it: on its own PC.
class PosApi : public sample::TaxService {
  public:
    explicit PosApi(const QString& posNo = QStringLiteral("10004217"))
        : TaxService(posNo), http_([this](const HttpRequest& request) { return answer(request); }) {}

    void start(quint16 port = 0) { http_.start(port); }
    void stop() { http_.stop(); }
    QString url() const { return http_.url(); }
    /// What a till gets that sends this, without a connection.
    HttpReply answer(const HttpRequest& request);
    /// Faults and the requests that came.
    HttpPeer& http() { return http_; }

  private:
    HttpPeer http_;
};

}  // namespace zeq::shop
