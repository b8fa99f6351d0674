#pragma once

#include "app/core/task.h"
#include "launcher/core/manifest.h"

namespace zeq::release {

/// Asks the server which release it offers. With a key, only a release that it signs counts; a broken key
/// lets none in.
class Client {
  public:
    /// Both may be empty.
    Client(const QString& serverUrl, const QString& publicKey);

    const QString& base() const { return base_; }
    bool requiresSignature() const { return !key_.isEmpty() || !keyFault_.isEmpty(); }
    /// Throws; its cause is noRelease when the server has published none.
    Task<Manifest> current() const;
    /// Reads a manifest that the server gave, now or earlier. Throws for one that doesn't count here.
    Manifest check(const QByteArray& text) const;

  private:
    /// Throws when the key that it was given can't serve.
    void checkKey() const;

    QString base_;
    QByteArray key_;
    QString keyFault_;
};

}  // namespace zeq::release
