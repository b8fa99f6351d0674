#pragma once

#include <QUrl>

namespace zeq::release {

/// The release that the server offers.
struct Manifest {
    QString version;
    /// Absolute, or relative to the server's address.
    QString url;
    /// Of the package: 64 digits in lower case.
    QString sha256;
    qint64 sizeBytes = 0;
    QString signature;

    /// Throws for whatever can't serve: the version becomes a folder's name, digest and size guard the
    /// download.
    void validate() const;
    /// What the publisher signs.
    QByteArray signedMessage() const;
    void verify(const QByteArray& publicKey) const;
    QUrl packageUrl(const QString& base) const;
};

Manifest readManifest(const QByteArray& text);

bool isHexDigest(const QString& text);
QByteArray parsePublicKey(const QString& text);

}  // namespace zeq::release
