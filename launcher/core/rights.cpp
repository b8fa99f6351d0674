/*
 * Sets folder permissions by running icacls and tells the outcome through the report. Users get
 * the right to modify the folders for releases, state, cache and logs, while the root and the
 * launcher's folder are closed to all but reading for them. lock() runs a list of commands in
 * order and gives up at the first that fails. Nothing here throws by itself: the two locking
 * functions return false, and the granting one just reports.
 */
#include "launcher/core/rights.h"

#include <QDir>

#include "app/core/literals.h"
#include "platform/command.h"

namespace zeq::setup {

namespace {

// Windows' own names of these groups are translated; the numbers aren't.
const QString system = u"*S-1-5-18"_s;
const QString administrators = u"*S-1-5-32-544"_s;
const QString users = u"*S-1-5-32-545"_s;

const QString detail = u"        "_s;

void reportOutput(const CommandResult& result, const Report& report) {
    if (!result.output.isEmpty()) report(detail + result.firstLine());
}

/// Administrators change the folder, users read it.
QStringList closingOf(const QString& folder) {
    // "/inheritance:r" drops what the parent folder passes down, and "/grant:r" replaces earlier
    // grants to these groups instead of adding to them. (OI)(CI) hands each entry on to the files
    // and folders inside.
    return {folder,
            u"/inheritance:r"_s,
            u"/grant:r"_s,
            system + u":(OI)(CI)F"_s,
            administrators + u":(OI)(CI)F"_s,
            users + u":(OI)(CI)RX"_s,
            u"/C"_s,
            u"/Q"_s};
}

bool lock(const QString& folder, const QList<QStringList>& commands, const Report& report) {
    for (const QStringList& arguments : commands) {
        const auto result = runCommand(u"icacls"_s, arguments);
        if (result.succeeded()) continue;
        // The second argument is the switch that failed, so each command needs the folder first
        // and its switch next.
        report(u"  WARNING: %1 is NOT protected (icacls %2: %3)"_s.arg(folder, arguments[1], result.failure));
        reportOutput(result, report);
        report(detail + u"Any Windows user on this till could change the server it talks to."_s);
        report(detail + u"Re-run this installer as Administrator."_s);
        return false;
    }
    return true;
}

}  // namespace

void grantUsersWriteAccess(const install::Layout& root, const Report& report) {
    for (const QString& path : {root.appsDir(), root.stateDir(), root.cacheDir(), root.logsDir()}) {
        const QString folder = QDir::toNativeSeparators(path);
        // What lies there inherits it; "/T" would follow links.
        const auto result =
            runCommand(u"icacls"_s, {folder, u"/grant"_s, users + u":(OI)(CI)M"_s, u"/C"_s, u"/Q"_s});
        if (result.succeeded()) continue;
        report(u"  note: could not grant all users write access to %1: %2"_s.arg(folder, result.failure));
        reportOutput(result, report);
        // Ends the whole function: folders further down the list aren't tried, and the closing
        // line isn't reported.
        return report(detail +
                      u"Re-run this installer as Administrator if other Windows users will open the shop."_s);
    }
    report(u"  permissions: all users on this machine may run and update ZEQ"_s);
}

bool lockRoot(const install::Layout& root, const Report& report) {
    const QString folder = QDir::toNativeSeparators(root.root());
    // A whole drive isn't the till's.
    if (QDir(root.root()).isRoot()) {
        report(u"  WARNING: %1 is NOT protected: give ZEQ a folder of its own"_s.arg(folder));
        // Nothing has been changed at this point; for "C:/" icacls isn't run at all.
        return false;
    }
    // The owner of a folder can change its permissions whatever they say, so closing it isn't
    // enough without a new owner. There is no "/T" here: the owner of what lies inside stays as it
    // is.
    return lock(folder, {closingOf(folder), {folder, u"/setowner"_s, administrators, u"/C"_s, u"/Q"_s}},
                report);
}

bool lockLauncherDir(const install::Layout& root, const Report& report) {
    const QString folder = QDir::toNativeSeparators(root.launcherDir());
    // The order matters: the folder is closed first, then "/reset" makes its contents drop their
    // own entries and inherit the new ones. Reset earlier, they would take over the old
    // permissions. The owner is changed last, for the folder and all below it.
    const bool locked = lock(folder,
                             {closingOf(folder),
                              {folder + u"\\*"_s, u"/reset"_s, u"/T"_s, u"/C"_s, u"/Q"_s},
                              {folder, u"/setowner"_s, administrators, u"/T"_s, u"/C"_s, u"/Q"_s}},
                             report);
    if (locked) {
        report(
            u"  permissions: launcher\\ (launcher and launcher.json) is Administrators-only; users may read and run it"_s);
    }
    return locked;
}

}  // namespace zeq::setup
