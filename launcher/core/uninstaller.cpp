#include "launcher/core/uninstaller.h"

#include <QDir>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/layout.h"
#include "launcher/core/posapi.h"
#include "launcher/core/remove_tree.h"
#include "platform/command.h"
#include "platform/disk.h"
#include "platform/program_lock.h"

namespace zeq::setup {

namespace {

void removeShortcut(const install::Layout& root) {
    QFile record(root.shortcutRecordPath());
    if (!record.open(QIODevice::ReadOnly)) return;
    const QString path = QDir::fromNativeSeparators(QString::fromUtf8(record.readAll()).trimmed());
    // Whatever else the record names isn't the installer's.
    if (QFileInfo(path).fileName() == u"ZEQ.lnk") QFile::remove(path);
}

/// The tax service stays closed to the network; one that only this PC can reach needs no rule for it.
void removeFirewallRule() {
    QFile ini(posapi::find(posapi::defaultDirs()) + u"/posapi.ini"_s);
    if (!ini.open(QIODevice::ReadOnly) || !posapi::readBind(ini.readAll()).isLocal()) return;
    runCommand(u"netsh"_s,
               {u"advfirewall"_s, u"firewall"_s, u"delete"_s, u"rule"_s, u"name="_s + posapi::ruleName});
}

}  // namespace

void uninstall(const QString& ownProgram, const Report& report) {
    const auto root = install::Layout::fromExecutable(ownProgram);
    if (QFileInfo(ownProgram).absoluteFilePath() != root.uninstallExe() ||
        !QFileInfo::exists(root.configPath())) {
        throw LauncherFailure(u"ZEQ is not installed in %1"_s.arg(QDir::toNativeSeparators(root.root())));
    }
    // Windows renames no folder in which a program runs.
    const QString releases = root.root() + u"/.removed"_s;
    install::removeTree(releases);
    {
        ProgramLock turn(root.lockPath());
        if (turn.take() == ProgramLock::Answer::taken || !QDir().rename(root.appsDir(), releases)) {
            throw LauncherFailure(u"ZEQ is open or being updated; close it and try again"_s);
        }
    }
    // Who brings in a release ends without the shop's consent.
    QFile::remove(root.updateRequestPath());
    ProgramLock(root.loadLockPath()).takeWithin(std::chrono::seconds(5));
    const auto ask = [&report](const QString& program, const QStringList& arguments, const QString& trouble) {
        const auto result = runCommand(program, arguments);
        if (!result.succeeded()) report(u"  note: %1 (%2: %3)"_s.arg(trouble, program, result.failure));
    };
    removeShortcut(root);
    removeFirewallRule();
    ask(u"schtasks"_s, {u"/delete"_s, u"/tn"_s, u"ZEQ POS version"_s, u"/f"_s},
        u"the task «ZEQ POS version» stays"_s);
    ask(u"reg"_s, {u"delete"_s, install::uninstallKey, u"/f"_s, u"/reg:64"_s},
        u"«ZEQ POS» stays in the Windows program list"_s);

    for (const QString& folder : {releases, root.stateDir(), root.cacheDir(), root.logsDir()}) {
        if (!install::removeTree(folder)) report(u"  note: %1 stays"_s.arg(QDir::toNativeSeparators(folder)));
    }
    for (const QString& file : {root.configPath(), root.shortcutRecordPath()})
        QFile::remove(file);
    removeRunningProgram(root.launcherExe());
    // Launchers that ran while they were replaced.
    for (const QFileInfo& old : QDir(root.launcherDir()).entryInfoList({u"*.exe.old*"_s}, QDir::Files))
        removeRunningProgram(old.filePath());
    removeRunningProgram(ownProgram);
    // Windows removes no folder that a program was opened in.
    QDir::setCurrent(QDir::rootPath());
    // Folders go only when nothing else lies in them.
    QDir().rmdir(root.launcherDir());
    QDir().rmdir(root.root());
    report(u"ZEQ is removed. The shop's data stays on this PC."_s);
}

}  // namespace zeq::setup
