/*
 * Readies the install root before anything is written into it. clearGround removes links, makes
 * the folders and, with an administrator's rights, closes them to others; clearLauncher then
 * strips the launcher's folder down to the files that belong there. A plain account gets only the
 * links and folders done, and clearLauncher does nothing for it.
 */
#include "launcher/core/prepared_ground.h"

#include <QDir>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/remove_tree.h"
#include "launcher/core/rights.h"
#include "platform/elevation.h"

namespace zeq::setup {

namespace {

void remove(const QFileInfo& entry) {
    if (!install::removeTree(entry.filePath())) {
        throw LauncherFailure(u"%1 can't be removed"_s.arg(QDir::toNativeSeparators(entry.filePath())),
                              Cause::inUse);
    }
}

bool isLink(const QFileInfo& entry) {
    // Qt tells junctions apart from symbolic links, so both are asked.
    return entry.isSymLink() || entry.isJunction();
}

QFileInfoList entriesOf(const QString& folder) {
    // Qt leaves hidden and system entries out unless asked, and a link marked so would be missed.
    return QDir(folder).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot);
}

void removeLinks(const QString& folder) {
    for (const QFileInfo& entry : entriesOf(folder)) {
        if (isLink(entry)) remove(entry);
    }
}

}  // namespace

void clearGround(const install::Layout& root) {
    const QFileInfo top(root.root());
    // This goes first: otherwise the calls below would work in the folder that the link leads to.
    if (isLink(top)) remove(top);
    if (!isElevated()) {
        removeLinks(root.root());
        return root.ensureDirs();
    }
    // Closed first: nobody lays anything there again meanwhile. What could not be closed is told at the end.
    const Report silent = [](const QString&) {};
    removeLinks(root.root());
    root.ensureDirs();
    lockRoot(root, silent);
    // Until the lock took hold a new link could still be laid, so the same two steps run again.
    removeLinks(root.root());
    root.ensureDirs();
    lockLauncherDir(root, silent);
    for (const QString& folder : {root.appsDir(), root.stateDir(), root.cacheDir(), root.logsDir()})
        removeLinks(folder);
}

void clearLauncher(const install::Layout& root) {
    if (!isElevated()) return;
    // Paths are compared as text, case included, so the layout must spell them as the listing
    // does.
    const QStringList own{root.launcherExe(), root.uninstallExe(), root.configPath(),
                          root.shortcutRecordPath()};
    for (const QFileInfo& entry : entriesOf(root.launcherDir())) {
        // An earlier launcher that still runs stays; the next install takes it away.
        const bool isOld = entry.fileName().contains(u".exe.old"_s);
        // A link or a folder under one of these names is no file of the launcher and goes too.
        if (own.contains(entry.filePath()) && !isLink(entry) && entry.isFile()) continue;
        // What resists gets a second try in remove, which throws if that fails as well.
        if (!install::removeTree(entry.filePath()) && !isOld) remove(entry);
    }
}

}  // namespace zeq::setup
