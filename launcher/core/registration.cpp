/*
 * Makes an install known to Windows and to the user: an entry in the program list, a task that
 * keeps the version there up to date, and a shortcut on the desktop. registerUninstaller and
 * addShortcut tell through report what went wrong, so that an install isn't lost for a missing
 * entry or icon. openAsShellUser starts a program through Explorer and throws when Explorer can't
 * be started.
 */
#include "launcher/core/registration.h"

#include <QDir>
#include <QProcess>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "platform/command.h"
#include "platform/foreground.h"
#include "platform/shortcut.h"

namespace zeq::setup {

namespace {

const QString detail = u"        "_s;

// Each inner list holds the arguments of one call of reg. The uninstaller's path carries its own
// quotes, because Windows runs that text as a command line and the path may have spaces.
QList<QStringList> registerCommands(const install::Layout& root, const QString& version) {
    using install::registryCommand;
    const QString text = u"REG_SZ"_s, number = u"REG_DWORD"_s;
    QList<QStringList> commands = {
        registryCommand(u"DisplayName"_s, text, u"ZEQ POS"_s),
        registryCommand(u"Publisher"_s, text, u"ZEQ"_s),
        registryCommand(u"DisplayIcon"_s, text, QDir::toNativeSeparators(root.launcherExe())),
        registryCommand(u"InstallLocation"_s, text, QDir::toNativeSeparators(root.root())),
        registryCommand(u"UninstallString"_s, text,
                        u"\"%1\""_s.arg(QDir::toNativeSeparators(root.uninstallExe()))),
        registryCommand(u"NoModify"_s, number, u"1"_s),
        registryCommand(u"NoRepair"_s, number, u"1"_s),
    };
    const QStringList display = install::displayVersionCommand(version);
    // An empty list means that there is no version to show; the other values are registered
    // without it.
    if (!display.isEmpty()) commands << display;
    return commands;
}

QString allUsersDesktop() {
    const QString shared = qEnvironmentVariable("PUBLIC");
    // Without PUBLIC the shortcut goes to the current user's desktop instead of the one that all
    // users share.
    return (shared.isEmpty() ? qEnvironmentVariable("USERPROFILE") : shared) + u"/Desktop"_s;
}

}  // namespace

void registerUninstaller(const install::Layout& root, const QString& version, bool launcherIsLocked,
                         const Report& report) {
    // The first failure ends the method, so no task is made for an entry that isn't complete.
    // Values written before it stay.
    for (const QStringList& arguments : registerCommands(root, version)) {
        const auto result = runCommand(u"reg"_s, arguments);
        if (result.succeeded()) continue;
        report(u"  note: ZEQ is NOT in the Windows program list (reg %1: %2)"_s.arg(arguments[3],
                                                                                    result.failure));
        if (!result.output.isEmpty()) report(detail + result.firstLine());
        return report(detail +
                      u"Re-run this installer as Administrator to be able to uninstall ZEQ from Windows."_s);
    }
    report(u"  uninstall: «ZEQ POS» is in the Windows program list"_s);

    const QString withoutTask =
        u"  note: the version in the Windows program list will not follow updates (%1)"_s;
    // The task runs the launcher as SYSTEM. In a folder open to others, whoever replaced the
    // launcher would have their own program run with those rights.
    if (!launcherIsLocked) return report(withoutTask.arg(u"the launcher's folder is not protected"_s));
    // schtasks takes the program and its argument as one text, so the path needs quotes within it.
    const QString command = u"\"%1\" -sync-version"_s.arg(QDir::toNativeSeparators(root.launcherExe()));
    // With /f a task from an earlier install is overwritten; without it schtasks would stop to
    // ask.
    const auto task =
        runCommand(u"schtasks"_s, {u"/create"_s, u"/tn"_s, u"ZEQ POS version"_s, u"/tr"_s, command, u"/sc"_s,
                                   u"onlogon"_s, u"/ru"_s, u"SYSTEM"_s, u"/rl"_s, u"highest"_s, u"/f"_s});
    if (task.succeeded()) return;
    report(withoutTask.arg(u"schtasks: "_s + task.failure));
    if (!task.output.isEmpty()) report(detail + task.firstLine());
}

void addShortcut(const install::Layout& root, const QString& folder, const Report& report) {
    // A relative folder counts from the current directory. The path is made absolute because it is
    // also recorded for later.
    const QString place = QDir(folder.isEmpty() ? allUsersDesktop() : folder).absolutePath();
    const QString path = place + u"/ZEQ.lnk"_s;
    const QString shown = QDir::toNativeSeparators(path);
    try {
        if (!QDir().mkpath(place))
            throw LauncherFailure(u"%1 can't be created"_s.arg(QDir::toNativeSeparators(place)));
        createShortcut(path, root.launcherExe(), u"ZEQ POS"_s);
    } catch (const Failure& failure) {
        return report(u"  note: desktop shortcut not created: "_s + QString::fromUtf8(failure.what()));
    }
    report(u"  shortcut: %1 -> %2"_s.arg(shown, QDir::toNativeSeparators(root.launcherExe())));
    try {
        // Recorded only once the shortcut exists. If this fails, the shortcut stays and only the
        // note tells of it.
        install::writeFileAtomic(root.shortcutRecordPath(), shown.toUtf8() + '\n');
    } catch (const Failure& failure) {
        report(u"  note: shortcut not recorded for the uninstaller: "_s + failure.text());
    }
}

// Explorer hands the program to the shell of the user who is logged on, so it doesn't inherit the
// rights of an elevated installer.
void openAsShellUser(const QString& program) {
    allowForeground(0);
    // The full path keeps the search for programs out of it; the bare name serves only when
    // SystemRoot isn't set.
    const QString windows = qEnvironmentVariable("SystemRoot");
    const QString explorer = windows.isEmpty() ? u"explorer.exe"_s : windows + u"/explorer.exe"_s;
    // Success means that Explorer was started. Whether the program itself opened isn't known here.
    if (!QProcess::startDetached(explorer, {QDir::toNativeSeparators(program)})) {
        throw LauncherFailure(u"%1 can't be started"_s.arg(explorer));
    }
}

}  // namespace zeq::setup
