#pragma once

#include "tests/shop/http_peer.h"

namespace zeq::shop {

/// The till's release that the server offers, and its package.
class Releases {
  public:
    /// A secret key of Ed25519 (64 bytes) signs the offer; an empty one leaves it unsigned.
    void publish(const QString& version, const QByteArray& package, const QByteArray& secretKey = {},
                 const QString& notes = {});
    void withdraw() { manifest_ = nullptr; }
    /// To spoil it.
    Json& manifest() { return manifest_; }

    /// None: the path isn't about releases.
    std::optional<HttpReply> answer(const HttpRequest& request) const;

  private:
    Json manifest_ = nullptr;
    QByteArray package_;
};

}  // namespace zeq::shop
