#pragma once

#include <QList>

#include "launcher/core/manifest.h"

/// Makes what the launcher and the installer read: packages, manifests and installers. Publishers and tests
/// use it.
namespace zeq::packing {

struct Entry {
    /// With "/" between folders.
    QString name;
    QByteArray content;
};

QByteArray zipped(const QList<Entry>& entries);
/// Every file below the folder.
QList<Entry> filesOf(const QString& folder);

/// The manifest of a package, signed when there is a secret key (64 bytes).
release::Manifest manifestOf(const QString& version, const QString& url, const QByteArray& package,
                             const QByteArray& secretKey);
QByteArray manifestText(const release::Manifest& manifest);

struct KeyPair {
    QByteArray publicKey;
    QByteArray secretKey;
};
KeyPair newKeyPair();

/// An installer: the launcher's program with what it installs behind it.
QByteArray installer(const QByteArray& launcher, const QByteArray& package, const QString& version);

}  // namespace zeq::packing
