/*
 * Runs the real installer and uninstaller as child processes and checks what they print, which
 * files they leave and which system commands they ask for. The fake commands record each call as
 * one line with its words joined by "|", and can be told to refuse some of them. Several
 * expectations depend on whether the tests themselves run with an administrator's rights. Within a
 * test the installs build on each other, since all of them work on the same root.
 */
#include <gmock/gmock.h>

#include "platform/elevation.h"
#include "platform/program_lock.h"
#include "tests/launcher/fake_commands.h"
#include "tests/launcher/trials/setup_pc.h"

namespace zeq {
namespace {

using testing::HasSubstr;

class Setup : public testing::Test {
  protected:
    // The whole report, letter by letter, with the root already shortened to ROOT as output() does
    // it. Both texts are filled in by one call of arg, so a percent sign in the first can't be
    // taken for a place of the second.
    static QString expected(const QString& server, const QString& releases) {
        return u"ZEQ setup 0.2.11 — installing terminal 1.4.0\n  into ROOT\n  launcher and uninstaller "
               u"installed\n"
               u"  terminal 1.4.0 installed\n  server url: %1\n  releases:   %2\n"
               u"  shortcut: ROOT/desk/ZEQ.lnk -> ROOT/launcher/zeq-launcher.exe\n"
               u"  permissions: all users on this machine may run and update ZEQ\n"
               u"  permissions: launcher\\ (launcher and launcher.json) is Administrators-only; users may "
               u"read and run it\n"
               u"  PosAPI (ROOT/posapi): bound to 127.0.0.1\n"
               u"        ROOT/posapi/posapi.ini: [http] host \"\" -> \"127.0.0.1\" (original kept as "
               u"posapi.ini.zeq-backup)\n"
               u"  uninstall: «ZEQ POS» is in the Windows program list\n\n"
               u"Done. Start ZEQ from the desktop shortcut (it runs ROOT/launcher/zeq-launcher.exe).\n"_s.arg(
                   server, releases);
    }
    // One value of the entry in the Windows program list takes one call of reg, so each value can
    // be refused on its own.
    static QString registered(const QString& value, const QString& type, const QString& data) {
        return u"reg|add|HKLM\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\ZEQ POS|/v|%1|/t|%2|/d|%3|/f|/reg:64"_s
            .arg(value, type, data);
    }
    // The commands get the real temporary path; here it becomes ROOT, so that the expected lines
    // are the same in each run.
    QStringList asked() { return commands.asked().replaceInStrings(pc.root.root(), u"ROOT"_s); }

    FakeCommands commands;
    SetupPc pc;
};

TEST_F(Setup, SetsAPcUpAndTellsHow) {
    // The section is there but the host is missing, which is why the report shows the old value as
    // "" and why PosService is stopped and started.
    writeFile(pc.root.root() + u"/posapi/posapi.ini"_s, "[http]\n");
    const QString key = QString::fromLatin1(packing::newKeyPair().publicKey.toBase64());
    const QStringList posapi{u"-posapi-dir"_s, pc.root.root() + u"/posapi"_s};
    EXPECT_EQ(pc.setUp(posapi + QStringList{u"-server"_s, u"https://x.mn/"_s, u"-release-public-key"_s, key}),
              0);
    EXPECT_EQ(pc.output(), expected(u"https://x.mn (in ROOT/launcher/launcher.json)"_s,
                                    u"must be signed by the configured release key"_s));
    const QString text = u"REG_SZ"_s, users = u"|/grant|*S-1-5-32-545:(OI)(CI)M|/C|/Q"_s;
    // The numbers are Windows' fixed names for SYSTEM (18), Administrators (544) and Users (545).
    // Inherited rights are cut off first, then the first two get full control and users may just
    // read and run.
    const QStringList lockRoot{
        u"icacls|ROOT|/inheritance:r|/grant:r|*S-1-5-18:(OI)(CI)F|*S-1-5-32-544:(OI)(CI)F|*S-1-5-32-545:(OI)(CI)RX|/C|/Q"_s,
        u"icacls|ROOT|/setowner|*S-1-5-32-544|/C|/Q"_s};
    // Files that lie in the folder already are reset, so that they take the folder's new rights
    // instead of keeping their own.
    const QStringList lockLauncher{
        u"icacls|ROOT/launcher|/inheritance:r|/grant:r|*S-1-5-18:(OI)(CI)F|*S-1-5-32-544:(OI)(CI)F|*S-1-5-32-545:(OI)(CI)RX|/C|/Q"_s,
        u"icacls|ROOT/launcher\\*|/reset|/T|/C|/Q"_s,
        u"icacls|ROOT/launcher|/setowner|*S-1-5-32-544|/T|/C|/Q"_s};
    // These four folders are opened again after the root was closed, so that each user of the PC
    // can change what is in them.
    const QStringList grant{u"icacls|ROOT/app"_s + users, u"icacls|ROOT/state"_s + users,
                            u"icacls|ROOT/cache"_s + users, u"icacls|ROOT/logs"_s + users};
    // An administrator's install closes the folders before it writes anything there, too.
    const QStringList closedFirst = isElevated() ? lockRoot + lockLauncher : QStringList();
    // The lists are compared with their order: the root is closed before its four folders are
    // opened. With an administrator's rights the two locks are asked for twice, once at the very
    // beginning and once in their usual places.
    EXPECT_EQ(
        asked(),
        closedFirst + lockRoot + grant + lockLauncher +
            (QStringList{u"net|stop|PosService"_s, u"net|start|PosService"_s,
                         registered(u"DisplayName"_s, text, u"ZEQ POS"_s),
                         registered(u"Publisher"_s, text, u"ZEQ"_s),
                         registered(u"DisplayIcon"_s, text, u"ROOT/launcher/zeq-launcher.exe"_s),
                         registered(u"InstallLocation"_s, text, u"ROOT"_s),
                         registered(u"UninstallString"_s, text, u"\"ROOT/launcher/zeq-uninstall.exe\""_s),
                         registered(u"NoModify"_s, u"REG_DWORD"_s, u"1"_s),
                         registered(u"NoRepair"_s, u"REG_DWORD"_s, u"1"_s),
                         registered(u"DisplayVersion"_s, text, u"1.4.0"_s),
                         u"schtasks|/create|/tn|ZEQ POS version|/tr|\"ROOT/launcher/zeq-launcher.exe\" "
                         u"-sync-version|/sc|onlogon|/ru|SYSTEM|/rl|"
                         u"highest|/f"_s}));
    EXPECT_EQ(readFile(pc.root.shortcutRecordPath()), pc.root.root().toUtf8() + "/desk/ZEQ.lnk\n");

    // Again: server and key stay, a consent to an older offer doesn't.
    pc.agreeTo(u"1.5.0"_s);
    // Neither -server nor a key is given this time, so the values checked below can come just from
    // the launcher.json of the first install.
    EXPECT_EQ(pc.setUp(posapi), 0);
    EXPECT_EQ(pc.root.readConfig().serverBaseUrl, u"https://x.mn");
    EXPECT_EQ(pc.root.readConfig().releasePublicKey, key);
    EXPECT_EQ(pc.root.readUpdateRequest().version, u"");
    // NONE is the word that takes a key away; leaving the option out keeps the key, as the run
    // before has shown.
    EXPECT_EQ(pc.setUp(posapi + QStringList{u"-release-public-key=NONE"_s}), 0);
    EXPECT_EQ(pc.root.readConfig().releasePublicKey, u"");

    // Goes by way of the shortcut, so it has to lead to a launcher that finds its root without
    // being told.
    pc.start(pc.root.root() + u"/desk/ZEQ.lnk"_s, QStringList());
    EXPECT_EQ(pc.finish(), 0);
    // One line after three installs: none of them has opened a terminal. The address is the one
    // that the first install wrote.
    EXPECT_EQ(pc.started(), QStringList(u"1.4.0 1.4.0 200000 --api-url=https://x.mn"_s));
}

TEST_F(Setup, TakesNothingOverThatOthersHavePrepared) {
    QTemporaryDir elsewhere;
    const QString root = pc.root.root();
    // Anything written through one of the links below would land beside this file or replace it.
    writeFile(elsewhere.filePath(u"state.json"_s), "theirs");
    writeFile(pc.root.launcherDir() + u"/version.dll"_s, "theirs");
    writeFile(pc.root.launcherDir() + u"/sub/winmm.dll"_s, "theirs");
    // The link for the version lies in this folder, so the folder has to exist first.
    QDir().mkpath(pc.root.appsDir());
    for (const QString& link : {root + u"/logs"_s, root + u"/state"_s, pc.root.versionDir(u"1.4.0"_s)})
        QFile::link(elsewhere.path(), link);
    EXPECT_EQ(pc.setUp({u"-no-shortcut"_s}), 0);
    // Same names and, below, same contents: the installer has neither written nor deleted anything
    // through the links.
    EXPECT_EQ(treeOf(elsewhere.path()), QStringList(u"state.json"_s));
    EXPECT_EQ(readFile(elsewhere.filePath(u"state.json"_s)), "theirs");
    EXPECT_EQ(pc.root.installedVersion(), u"1.4.0");
    // Without an administrator's rights nobody could keep them from coming back.
    if (isElevated())
        EXPECT_EQ(treeOf(pc.root.launcherDir()),
                  (QStringList{u"launcher.json"_s, u"zeq-launcher.exe"_s, u"zeq-uninstall.exe"_s}));
    // The links themselves are gone from these places; the installer has not kept them as its
    // folders.
    for (const QString& folder : {root + u"/logs"_s, root + u"/state"_s, pc.root.versionDir(u"1.4.0"_s)})
        EXPECT_FALSE(QFileInfo(folder).isSymLink());
}

// Somebody was impatient and opened the installer twice.
TEST_F(Setup, WaitsForAnotherInstallerBeforeItClearsAnything) {
    pc.root.ensureDirs();
    // Looks like what an installer leaves while it is still writing the launcher, so clearing too
    // early would spoil the other one's work.
    const QString half = pc.root.launcherDir() + u"/zeq-launcher.exe.XyZ"_s;
    {
        ProgramLock other(pc.root.lockPath());
        // If the test doesn't hold the lock, the installer has nothing to wait for and the rest
        // would prove nothing.
        ASSERT_EQ(other.take(), ProgramLock::Answer::mine);
        writeFile(half, "half a program");
        pc.startSetup();
        // An installer that doesn't wait would be over well within this time; one that waits uses
        // up the 1.5 seconds, and then the half file must still be there.
        pumpUntil([&] { return pc.launcher->state() == QProcess::NotRunning; }, 1500);
        EXPECT_TRUE(QFile::exists(half));
    }
    // The lock went with the block above, so the installer can go on now. Inside the block this
    // would wait in vain.
    EXPECT_EQ(pc.finish(), 0);
    // The launcher's folder is cleared just by an install with an administrator's rights; without
    // them the half file stays.
    EXPECT_EQ(QFile::exists(half), !isElevated());
}

TEST_F(Setup, GoesOnWithoutAnAdministratorsRights) {
    const QString lock = u"icacls|%1/launcher\\*|/reset|/T|/C|/Q"_s.arg(pc.root.root());
    // Refusals are given as whole command lines with the real path, not with ROOT. A refused
    // command answers with exit status 5 and "Access is denied.", which the report below passes
    // on.
    commands.refuse({lock, u"icacls|%1/state|/grant|*S-1-5-32-545:(OI)(CI)M|/C|/Q"_s.arg(pc.root.root())});
    // Refused rights are told as a note or a warning, but the install still counts as done.
    EXPECT_EQ(pc.setUp({u"-no-shortcut"_s}), 0);
    const std::string report = pc.output().toStdString();
    EXPECT_THAT(
        report,
        HasSubstr("  note: could not grant all users write access to ROOT/state: exit status 5\n"
                  "        Access is denied.\n        Re-run this installer as Administrator if other "
                  "Windows users will open the shop.\n"
                  "  WARNING: ROOT/launcher is NOT protected (icacls /reset: exit status 5)\n"
                  "        Access is denied.\n        Any Windows user on this till could change the server "
                  "it talks to.\n        Re-run this installer as Administrator.\n"
                  "  PosAPI: not installed yet — install it, then run zeq-setup -posapi-only\n"));
    // What every user may change must not run as SYSTEM.
    EXPECT_TRUE(commands.asked().filter(u"schtasks"_s).isEmpty());
    EXPECT_THAT(report,
                HasSubstr("  note: the version in the Windows program list will not follow updates "));
    // With -no-shortcut there is no shortcut to record for the uninstaller.
    EXPECT_FALSE(QFileInfo::exists(pc.root.shortcutRecordPath()));

    commands.refuse({registered(u"NoModify"_s, u"REG_DWORD"_s, u"1"_s)});
    EXPECT_EQ(pc.setUp(), 0);
    EXPECT_THAT(pc.output().toStdString(),
                HasSubstr("  note: ZEQ is NOT in the Windows program list (reg NoModify: exit status 5)"));
    // The first refused value ends the registration: NoRepair, DisplayVersion and the task that
    // would come after NoModify are not asked for any more.
    EXPECT_TRUE(commands.asked().last().contains(u"NoModify"_s));
}

TEST_F(Setup, ChangesNothingWhenItIsAskedWrongly) {
    // Arguments, exit code and the whole error text. Options that contradict each other give 2, a
    // value that is refused gives 1.
    const std::tuple<QStringList, int, const char*> rows[] = {
        {{u"-server"_s, u"https://x.mn"_s, u"-server-url"_s, u"https://y.mn"_s},
         2,
         "\nZEQ setup failed: -server \"https://x.mn\" and -server-url \"https://y.mn\" disagree; give "
         "one\n"},
        {{u"-server"_s, u"http://x.mn"_s},
         1,
         "\nZEQ setup failed: server url \"http://x.mn\": plain http is refused for x.mn; use https (http is "
         "allowed only to "
         "localhost)\n"},
        {{u"-release-public-key"_s, u"key"_s}, 1, "\nZEQ setup failed: release public key is not base64\n"},
    };
    for (const auto& [arguments, code, errors] : rows) {
        EXPECT_EQ(pc.setUp(arguments), code);
        EXPECT_EQ(pc.errors().toStdString(), errors);
        // Nothing but the installer itself: the arguments are checked before the first folder is
        // made.
        EXPECT_EQ(treeOf(pc.root.root()), QStringList{u"setup"_s});
    }
    EXPECT_EQ(pc.setUp({u"-version"_s}), 0);
    EXPECT_EQ(pc.output(), u"0.2.11\n");
    // The bare program without a terminal behind it, still under the installer's name, must notice
    // that it carries nothing to install.
    writeFile(pc.setup, SetupPc::program());
    pc.start(pc.setup, {u"-dir"_s, pc.root.root()});
    EXPECT_EQ(pc.finish(), 1);
    EXPECT_EQ(pc.errors(),
              u"\nZEQ setup failed: this installer is not whole: download it again (one that was just built "
              u"needs a payload)\n");
}

TEST_F(Setup, IsUndoneByTheUninstaller) {
    const QString shopsOwn = pc.root.root() + u"/notes.txt"_s;
    writeFile(shopsOwn, "the shop's");
    EXPECT_EQ(pc.setUp(), 0);
    // Opens the terminal once, so that there is a "started" file, which belongs to no part of the
    // installation and has to outlive it.
    EXPECT_EQ(pc.run(), 0);
    // Waits for the terminal's line; the launcher may have ended before it was written.
    pc.started();
    // From here on the record holds the uninstaller's commands alone.
    commands.forget();
    pc.start(pc.root.uninstallExe(), {u"-yes"_s});
    EXPECT_EQ(pc.finish(), 0);
    EXPECT_EQ(pc.output(), u"ZEQ is removed. The shop's data stays on this PC.\n");
    // The desk folder stays but ZEQ.lnk in it is gone, and so are the launcher, the versions and
    // their folders.
    EXPECT_EQ(treeOf(pc.root.root()), (QStringList{u"desk"_s, u"notes.txt"_s, u"setup"_s, u"started"_s}));
    EXPECT_EQ(commands.asked(),
              (QStringList{u"schtasks|/delete|/tn|ZEQ POS version|/f"_s,
                           u"reg|delete|HKLM\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\ZEQ "
                           u"POS|/f|/reg:64"_s}));
    // The same program under the uninstaller's name, but in a folder where nothing is installed:
    // it has to refuse instead of removing what lies around it.
    const QString elsewhere = pc.root.root() + u"/desk/zeq-uninstall.exe"_s;
    writeFile(elsewhere, SetupPc::program());
    SetupPc::makeExecutable(elsewhere);
    pc.start(elsewhere, {u"-yes"_s});
    EXPECT_EQ(pc.finish(), 1);
    EXPECT_THAT(pc.errors().toStdString(), HasSubstr("ZEQ uninstall failed: ZEQ is not installed in "));
}

}  // namespace
}  // namespace zeq
