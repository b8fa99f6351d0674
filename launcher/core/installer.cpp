#include "launcher/core/installer.h"

#include <QDir>
#include <QThread>

#include "app/core/literals.h"
#include "launcher/core/build_settings.h"
#include "launcher/core/failure.h"
#include "launcher/core/manifest.h"
#include "launcher/core/payload.h"
#include "launcher/core/prepared_ground.h"
#include "launcher/core/registration.h"
#include "launcher/core/release_plan.h"
#include "launcher/core/rights.h"
#include "launcher/core/secure_posapi.h"
#include "launcher/core/server_url.h"
#include "platform/elevation.h"
#include "platform/program_lock.h"

namespace zeq::setup {

namespace {

/// Waits until no launcher changes releases here.
void takeTurn(ProgramLock& turn, const QString& root) {
    constexpr int attempts = 100, pauseMs = 200;
    for (int i = 0; turn.take() == ProgramLock::Answer::taken; ++i) {
        if (i == attempts) {
            throw LauncherFailure(
                u"ZEQ is being updated in %1 at this moment; try again when it has opened"_s.arg(root),
                Cause::inUse);
        }
        QThread::msleep(pauseMs);
    }
}

install::Config existingConfig(const install::Layout& root, const Report& report) {
    try {
        const install::Config config = root.readConfig();
        // Anybody could have laid it there for an administrator to find: it gives way to the server that is
        // built in.
        const bool isEmpty = config.serverBaseUrl.isEmpty() && config.releasePublicKey.isEmpty();
        const bool counts = isEmpty || builtServerUrl().isEmpty() || !isElevated() ||
                            belongsToAdministrators(root.configPath());
        if (counts) return config;
        report(u"  note: %1 was not written by an Administrator; its server \"%2\" is not taken over"_s.arg(
            QDir::toNativeSeparators(root.configPath()), config.serverBaseUrl));
        return {};
    } catch (const Failure&) {
        // It is written anew.
        return {};
    }
}

QByteArray contentOf(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void placePrograms(const install::Layout& root, const Payload& payload, const QString& version,
                   const Report& report, const std::function<void(int)>& progress) {
    // One program, which goes by its name.
    payload.copyProgram(root.launcherExe());
    payload.copyProgram(root.uninstallExe());
    report(u"  launcher and uninstaller installed"_s);
    progress(10);
    const QString package = root.packagePath(version);
    const QByteArray before = contentOf(package);
    payload.extractTerminal(package);
    try {
        root.swap(version, package);
    } catch (const Failure& failure) {
        // Windows replaces no folder of an open till; the same release needn't be replaced.
        const bool isSame = root.installedVersion() == version && before == contentOf(package);
        if (!isSame) throw LauncherFailure(u"installing terminal "_s + version + u": %1"_s, failure);
        report(u"  note: terminal %1 stands there already: %2"_s.arg(version, failure.text()));
        return;
    }
    report(u"  terminal %1 installed"_s.arg(version));
    progress(70);
}

void reportConfig(const install::Layout& root, const install::Config& config, const Report& report) {
    if (config.serverBaseUrl.isEmpty()) {
        report(
            u"  server url: NOT SET — run zeq-setup -server-url <url> (or, as Administrator, zeq-launcher "
            u"-set-server <url>) before the shop opens"_s);
    } else {
        try {
            release::checkServerUrl(config.serverBaseUrl);
            report(u"  server url: %1 (in %2)"_s.arg(config.serverBaseUrl,
                                                     QDir::toNativeSeparators(root.configPath())));
        } catch (const Failure& failure) {
            report(u"  server url: %1 IS REFUSED (%2) — run zeq-setup -server-url https://…"_s.arg(
                config.serverBaseUrl, failure.text()));
        }
    }
    report(launch::planFrom(config, builtReleaseKey()).key.isEmpty()
               ? u"  releases:   signature NOT required (no -release-public-key)"_s
               : u"  releases:   must be signed by the configured release key"_s);
}

}  // namespace

QString defaultInstallDir() {
    const QString data = qEnvironmentVariable("ProgramData");
    return QDir::toNativeSeparators((data.isEmpty() ? u"C:\\ProgramData"_s : data) + u"/ZEQ"_s);
}

install::Config configFor(install::Config existing, const QString& server, const QString& key) {
    if (!server.isEmpty()) {
        existing.serverBaseUrl = release::checkServerUrl(server);
    } else if (existing.serverBaseUrl.isEmpty() && !builtServerUrl().isEmpty()) {
        existing.serverBaseUrl = release::checkServerUrl(builtServerUrl());
    }
    const QString given = key.trimmed();
    if (given.compare(u"none", Qt::CaseInsensitive) == 0) {
        existing.releasePublicKey.clear();
    } else if (!given.isEmpty()) {
        release::parsePublicKey(given);
        existing.releasePublicKey = given;
    }
    return existing;
}

void run(const Options& options, const QString& ownProgram, const Report& report,
         const std::function<void(int)>& progress) {
    const Payload payload(ownProgram);
    const QString version = payload.release();
    const install::Layout root(options.dir);
    const install::Config config =
        configFor(existingConfig(root, report), options.server, options.releasePublicKey);
    const QString shownRoot = QDir::toNativeSeparators(root.root());
    report(u"ZEQ setup %1 — installing terminal %2"_s.arg(builtVersion(), version));
    report(u"  into "_s + shownRoot);
    const auto prepare = [&](void (*work)(const install::Layout&)) {
        try {
            work(root);
        } catch (const Failure& failure) {
            throw LauncherFailure(
                u"cannot create "_s + shownRoot + u": %1 (run this installer as Administrator)"_s, failure);
        }
    };
    prepare(clearGround);
    ProgramLock turn(root.lockPath());
    takeTurn(turn, shownRoot);
    prepare(clearLauncher);

    placePrograms(root, payload, version, report, progress);
    root.writeConfig(config);
    reportConfig(root, config, report);
    try {
        root.clearUpdateRequest();
    } catch (const Failure& failure) {
        report(u"  note: could not clear a pending update request: "_s + failure.text());
    }
    if (!options.noShortcut) addShortcut(root, options.shortcutDir, report);
    const bool rootIsLocked = lockRoot(root, report);
    grantUsersWriteAccess(root, report);
    const bool locked = lockLauncherDir(root, report) && rootIsLocked;
    progress(80);
    posapi::securePosApi(options.posapiDir, report);
    progress(90);
    registerUninstaller(root, version, locked, report);
    progress(100);
    report(u"\nDone. Start ZEQ from the desktop shortcut (it runs %1)."_s.arg(
        QDir::toNativeSeparators(root.launcherExe())));
}

}  // namespace zeq::setup
