#pragma once

#include <QFileDevice>

#include "app/core/error.h"

namespace zeq {

/// What decides how the launcher goes on after a failure.
enum class Cause {
    other,
    missingFile,
    noPermission,
    diskFull,
    inUse,
    noApp,
    noRelease,
    notSigned,
    digestMismatch,
    /// The installer's file lacks what it should carry.
    notWhole
};

/// A failure of the launcher or the installer. Its cause stays known when it is told in a longer sentence.
class LauncherFailure : public Failure {
  public:
    explicit LauncherFailure(QString text, Cause cause = Cause::other);
    /// The sentence around another failure, which %1 stands for.
    LauncherFailure(const QString& sentence, const Failure& failure);
    explicit LauncherFailure(const QFileDevice& file);

    Cause cause() const { return cause_; }

  private:
    Cause cause_;
};

/// What the file holds. Throws a `LauncherFailure`.
QByteArray readWhole(const QString& path);

/// Other, when the exception tells none.
Cause causeOf(const std::exception& failure);

/// In double quotes, with what can't be seen escaped.
QString quoted(const QString& text);

}  // namespace zeq
