#pragma once

#include <QFile>
#include <optional>

#include "launcher/core/archive.h"

namespace zeq::setup {

/// What the installer carries: a zip archive behind its own program, followed by the archive's length in 8
/// bytes, lowest first, and a mark. `zeq-pack` puts it there. Whoever publishes the installer may sign it for
/// Windows: the signature stands behind all that.
class Payload {
  public:
    static constexpr QByteArrayView mark = "ZEQ-LOAD";

    explicit Payload(const QString& program);

    /// Of the terminal that it installs. Throws when there is none.
    QString release() const;
    void extractTerminal(const QString& target) const;
    /// The installer's own program: without what it carries, but for one that is signed, which stays whole.
    void copyProgram(const QString& target) const;

  private:
    int find(const char* name) const;

    QFile program_;
    QByteArrayView ownProgram_;
    std::optional<install::Archive> archive_;
};

}  // namespace zeq::setup
