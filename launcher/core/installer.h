#pragma once

#include "launcher/core/layout.h"
#include "launcher/core/report.h"

namespace zeq::setup {

/// What the command line asks of the installer; empty texts leave things as they are.
struct Options {
    QString dir;
    QString server;
    /// A key, or "none" to remove it.
    QString releasePublicKey;
    bool noShortcut = false;
    QString shortcutDir;
    QString posapiDir;
};

QString defaultInstallDir();

/// What launcher.json says after the install. Throws for a server or key that can't serve.
install::Config configFor(install::Config existing, const QString& server, const QString& key);

/// Sets the PC up, or brings an earlier install up to date: program files, rights, the tax service, Windows'
/// list of programs. Throws what makes it useless; the rest is told and passed over. `progress` gets per
/// cent.
void run(const Options& options, const QString& ownProgram, const Report& report,
         const std::function<void(int)>& progress);

}  // namespace zeq::setup
