#pragma once

#include <QByteArray>
#include <QString>
#include <optional>

#include "app/core/json.h"

namespace zeq {

/// A small file of the till's own, outside the database. Writing replaces it whole or leaves it as it was.
class DeviceFile {
  public:
    enum class Readers { everybody, owner };
    explicit DeviceFile(QString path, Readers readers = Readers::everybody)
        : path_(std::move(path)), readers_(readers) {}

    /// None: missing or unreadable.
    std::optional<QByteArray> read() const;
    /// Throws when the file can't be written.
    void write(const QByteArray& content) const;
    void remove() const;

    /// The trimmed text; empty when there is none.
    QString readText() const;
    /// None: missing or not JSON. A damaged file is set aside (".damaged") by the next `writeJson`, never
    /// written over.
    std::optional<Json> readJson() const;
    void writeJson(const Json& value) const;

    const QString& path() const { return path_; }

  private:
    QString path_;
    Readers readers_;
};

}  // namespace zeq
