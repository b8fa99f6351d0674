#pragma once

#include <QStringList>

namespace zeq {

/// Whether this program runs with an administrator's rights.
bool isElevated();

/// Whether a file's owner is this system or its administrators; whoever else owns one has written it.
bool belongsToAdministrators(const QString& path);

/// Starts a program with an administrator's rights, which Windows asks the person to allow, and doesn't wait
/// for it. Throws a Failure when it didn't start.
void runElevated(const QString& program, const QStringList& arguments);

/// One command line. No argument can end its own quotes: its quotes and its last backslashes are left out.
QString quoteArgs(const QStringList& arguments);

}  // namespace zeq
