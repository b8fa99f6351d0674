#pragma once

#include <QByteArray>
#include <optional>

namespace zeq {

/// A random key for the two below.
QByteArray newSealingKey();

QByteArray sealBytes(const QByteArray& key, const QByteArray& content);
/// None: sealed with another key, or changed since.
std::optional<QByteArray> openSealedBytes(const QByteArray& key, const QByteArray& sealed);

}  // namespace zeq
