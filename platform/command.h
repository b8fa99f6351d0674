#pragma once

#include <QStringList>

namespace zeq {

struct CommandResult {
    /// Both streams, without the blanks around them.
    QString output;
    /// Why it counts as failed: "exit status 5", or that it can't be started. Empty: it succeeded.
    QString failure;

    bool succeeded() const { return failure.isEmpty(); }
    QString firstLine() const;
};

/// Runs a program of the system by its name, without a window, and waits for its end.
CommandResult runCommand(const QString& program, const QStringList& arguments);

}  // namespace zeq
