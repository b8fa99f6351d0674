#pragma once

#include <QByteArray>
#include <QString>
#include <optional>

namespace zeq {

/// Texts that only this user of this PC can read, each in a sealed file. Tills with different profiles never
/// see each other's.
class SecretStore {
  public:
    /// `profile` may be empty.
    SecretStore(QString folder, QString profile);

    /// None: there is no such secret. One that is there but can't be read throws.
    std::optional<QString> read(const QString& key) const;
    void write(const QString& key, const QString& value) const;
    void remove(const QString& key) const;

  private:
    QString pathOf(const QString& key) const;

    QString folder_;
    QString profile_;
};

namespace detail {

/// What the system offers to bind bytes to the present user. Both throw.
QByteArray sealForUser(const QByteArray& content);
QByteArray openForUser(const QByteArray& sealed);

}  // namespace detail

}  // namespace zeq
