/*
 * Runs the launcher against a temporary installation, a local release server and recorded
 * commands, and judges it by exit code, output, log and the release left in place. Most tests
 * start it as a process through TillPc; those that need a short opening limit call launch::run in
 * this process. Packages made here hold a shell script in place of the till, and what it writes to
 * the start report file, or fails to write, decides whether the release is kept or rolled back.
 */
#include <gmock/gmock.h>

#include "launcher/core/launch_run.h"
#include "tests/launcher/fake_commands.h"
#include "tests/launcher/release_server.h"
#include "tests/launcher/trials/till_pc.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

using testing::EndsWith;
using testing::HasSubstr;

const QString v13 = u"1.3.0"_s, v14 = u"1.4.0"_s;

class Launcher : public testing::Test {
  protected:
    // Neither the manifest nor the configuration gets a key, so the release is taken without a
    // signature. The configuration is rewritten too, which drops a server set before.
    void publish() {
        const QByteArray package = terminalPackage(v14);
        server.publish(packing::manifestOf(v14, u"/1.4.0.zip"_s, package, {}), package);
        pc.root.writeConfig({server.url(), {}});
    }

    // Puts a release in place directly, without the launcher. The till is /bin/sh running the
    // given script, and a second call leaves the earlier release as the one to fall back to.
    void install(const QString& version, const QByteArray& behaviour) {
        writeFile(pc.root.packagePath(version), terminalPackage(version, "/bin/sh", behaviour));
        pc.root.swap(version, pc.root.packagePath(version));
    }

    FakeCommands commands;
    ReleaseServer server;
    TillPc pc;
};

TEST_F(Launcher, TellsTheShopWhatToDoWithoutATill) {
    // With no server and no release there is nothing to try, so the launcher fails and tells the
    // shop what to do.
    EXPECT_EQ(pc.run(), 1);
    EXPECT_THAT(pc.log().toStdString(),
                EndsWith("no server url configured; not checking for an update\n"
                         "FAILED: no terminal app is installed and none could be downloaded\n"));
    EXPECT_THAT(pc.errors().toStdString(),
                EndsWith("\nZEQ launcher: no terminal app is installed and none could be downloaded\n\n"
                         "Connect this till to the internet and start ZEQ again,\n"
                         "or run the ZEQ installer to put the terminal back.\n"));
}

TEST_F(Launcher, OpensThePreviousReleaseWhenTheCurrentOneIsGone) {
    pc.install(v13);
    pc.install(v14);
    pc.agreeTo(u"1.5.0"_s);
    // The record still names 1.4.0, but its program is gone, so the launcher must look at the file
    // and not trust the record.
    QFile::remove(pc.root.appExe(v14));
    // The agreed 1.5.0 cannot be fetched from this address, so the till has to open without it.
    pc.root.writeConfig({u"http://127.0.0.1:1"_s, {}});
    EXPECT_EQ(pc.run(), 0);
    EXPECT_EQ(pc.started(), QStringList(u"1.3.0 1.3.0 200000 --api-url=http://127.0.0.1:1"_s));
    EXPECT_THAT(pc.log().toStdString(), HasSubstr("rolled back to 1.3.0\n"
                                                  "launched 1.3.0 (swapped: \"\", rolled back: true)\n"));
    // The request outlives the failed attempt, so that the update can be tried again later.
    EXPECT_EQ(pc.root.readUpdateRequest().version, u"1.5.0");
}

TEST_F(Launcher, OpensOneTillHoweverOftenItIsClicked) {
    // The script waits for a .go file before it reports, which keeps the first launcher busy for
    // as long as the test needs.
    install(
        v13,
        "until [ -e $ZEQ_START_REPORT_FILE.go ]; do sleep 0.1; done; echo opened >$ZEQ_START_REPORT_FILE; "
        "exec sleep 5");
    pc.start();
    // Taken out of pc, as the next runs use the same place for their process.
    const auto first = std::move(pc.launcher);
    pc.started();
    // Both later launchers end with success while the first is still opening. They leave the till
    // to it and start none of their own.
    EXPECT_EQ(pc.run(), 0);
    EXPECT_EQ(pc.run(), 0);
    // Lets the waiting script report that it is open, so the first launcher can finish.
    writeFile(pc.root.startReportPath() + u".go"_s, {});
    pumpUntil([&] { return first->state() == QProcess::NotRunning; });
    EXPECT_EQ(first->exitCode(), 0);
    EXPECT_EQ(pc.started().size(), 1);
    EXPECT_THAT(pc.log().toStdString(), HasSubstr("another launcher is opening the till"));
}

TEST_F(Launcher, AsksNoServerBeforeTheTillIsOpen) {
    // A newer release is on offer, yet an installed till has to open without a single request.
    publish();
    pc.install(v13);
    EXPECT_EQ(pc.run(), 0);
    EXPECT_TRUE(server.asked.isEmpty());

    // A package waits, and the server says nothing: it is put in place all the same.
    pc.agreeTo(v14);
    // Only fetches the package; the next ordinary run puts it in place.
    EXPECT_EQ(pc.run({u"-load"_s}), 0);
    // At 20 ms a byte this answer would take over half an hour, so a launch that waited for it
    // would miss the 8 seconds below.
    server.answers["/v1/terminal-release"] = {QByteArray(100'000, ' '), "200 OK", -1, true};
    QElapsedTimer time;
    time.start();
    EXPECT_EQ(pc.run(), 0);
    EXPECT_LT(time.elapsed(), 8000);
    EXPECT_EQ(pc.root.installedVersion(), v14);
}

// Windows may search for one for ten seconds, in the thread that should count them.
TEST_F(Launcher, LooksForNoProxy) {
    // Refused at once, as nobody listens there. For 127.0.0.1 Qt takes no proxy anyway.
    pc.root.writeConfig({u"https://0.0.0.0:1"_s, {}});
    // The proxy named here is the test's own server. A launcher that used it would leave a request
    // in asked.
    pc.start(QStringList{u"-check"_s}, {{u"https_proxy"_s, server.url()}});
    EXPECT_EQ(pc.finish(), 0);
    EXPECT_TRUE(server.asked.isEmpty());
}

TEST_F(Launcher, GivesUpAReleaseThatHangs) {
    install(v13, "echo opened >$ZEQ_START_REPORT_FILE");
    // It may take its time then.
    pc.root.noteOpened(v13);
    // Runs on but reports nothing, so only the opening limit can end the wait.
    install(v14, "exec sleep 60");
    // An empty client has no server to ask, which leaves the rollback as the one way to a working
    // till.
    const launch::Plan plan{.root = pc.root, .client = {{}, {}}, .log = {}, .openingLimit = 500ms};
    const launch::Outcome outcome = waitFor(launch::run(plan));
    EXPECT_EQ(outcome.started, v13);
    EXPECT_TRUE(outcome.rolledBack);
}

TEST_F(Launcher, WaitsForWhatBringsManyYearsToItsForm) {
    install(v13, "echo opened >$ZEQ_START_REPORT_FILE");
    // The script needs 2 s against a limit of 1 s. Its word "preparing" arrives in time and must
    // keep the launcher from taking the long work for a hang.
    install(v14, "echo preparing >$ZEQ_START_REPORT_FILE; sleep 2; echo opened >$ZEQ_START_REPORT_FILE");
    const launch::Plan plan{.root = pc.root, .client = {{}, {}}, .log = {}, .openingLimit = 1s};
    EXPECT_EQ(waitFor(launch::run(plan)).started, v14);
}

TEST_F(Launcher, LeavesAReleaseAloneThatCannotTellHowItIs) {
    install(v13, "echo opened >$ZEQ_START_REPORT_FILE");
    // As on a full disk: nothing can be written there.
    QDir().mkpath(pc.root.startReportPath() + u"/full"_s);
    install(v14, "exec sleep 60");
    bool showsCard = false;
    const launch::Plan plan{.root = pc.root,
                            .client = {{}, {}},
                            .log = {},
                            .progress = {.opening = [&] { showsCard = true; }},
                            .openingLimit = 500ms};
    const launch::Outcome outcome = waitFor(launch::run(plan));
    EXPECT_EQ(outcome.started, v14);
    EXPECT_FALSE(outcome.rolledBack);
    // The opening card would stay up waiting for a report that cannot come, so it is not shown at
    // all.
    EXPECT_FALSE(showsCard);

    // It was opened already and has come to the front.
    install(v14, "exit 0");
    EXPECT_FALSE(waitFor(launch::run(plan)).rolledBack);
}

TEST_F(Launcher, StopsLoadingWhatNobodyWaitsFor) {
    publish();
    pc.agreeTo(v14);
    // The package comes in single bytes, so the download is still running when the request is
    // withdrawn.
    server.answers["/1.4.0.zip"].drips = true;
    pc.start({u"-load"_s});
    // Removing the request before the download has begun would test another path.
    pumpUntil([this] { return server.asked.contains("/1.4.0.zip"); });
    // Without the request nobody wants the package. The loader has to notice this in the middle of
    // the download and end with 1.
    QFile::remove(pc.root.updateRequestPath());
    EXPECT_EQ(pc.finish(), 1);
}

TEST_F(Launcher, ReplacesTheOnlyReleaseWhenItDoesNotOpen) {
    publish();
    // It ends at once with an error, and there is no earlier release to return to. Only then is
    // the server asked, and its release takes the place of the broken one.
    install(v13, "exit 1");
    EXPECT_EQ(pc.run(), 0);
    EXPECT_EQ(pc.root.installedVersion(), v14);
}

TEST_F(Launcher, OpensAWholeReleaseWithoutItsRecord) {
    pc.install(v13);
    // The record is no longer JSON. The release is found by what lies on the disk and is in place
    // afterwards.
    writeFile(pc.root.statePath(), "{");
    EXPECT_EQ(pc.run(), 0);
    EXPECT_EQ(pc.root.installedVersion(), v13);
}

TEST_F(Launcher, TakesAWholePackageFromItsCacheOnly) {
    publish();
    // Packed anew it would bear another time.
    writeFile(pc.root.packagePath(v14), server.answers["/1.4.0.zip"].body);
    EXPECT_EQ(pc.run(), 0);
    // The cached file matches the digest in the manifest, so the manifest is all that is fetched.
    EXPECT_EQ(server.asked, QByteArrayList{"/v1/terminal-release"});
    // Makes 1.3.0 the current release again, so that 1.4.0 is once more something to install.
    pc.install(v13);
    writeFile(pc.root.packagePath(v14), "half a package");
    EXPECT_EQ(pc.run({u"-force-update"_s}), 0);
    EXPECT_THAT(pc.log().toStdString(),
                HasSubstr("cached package unusable (package digest does not match the manifest: "));
    // One download over both runs: none for the whole package in the cache, one to replace the
    // half.
    EXPECT_EQ(server.asked.count("/1.4.0.zip"), 1);
}

TEST_F(Launcher, ReportsWhatItKnows) {
    // The report succeeds even with nothing installed and no server; what is missing is told in
    // its lines.
    EXPECT_EQ(pc.run({u"-check"_s}), 0);
    const QString posapi =
        u"posapi:    PosAPI: not installed on this PC — eBarimt receipts cannot be filed here\n"_s;
    EXPECT_EQ(pc.output(),
              u"root:      ROOT\nserver:    (none)\nsigned:    not required (no release key configured)\n"
              u"installed: (none)\nprevious:  (none)\n"_s +
                  posapi + u"requested: none\noffered:   (no server url configured)\n"_s);
    publish();
    pc.install(v13);
    pc.install(v14);
    // The fraction of a second is dropped in the report, while the time zone offset stays.
    writeFile(pc.root.updateRequestPath(),
              R"({"version":"1.4.0","requested_at":"2026-12-31T12:30:00.123+08:00"})");
    // A valid key, but the published manifest is unsigned. The offer is reported as unavailable
    // with its reason, and the check still ends with 0.
    const QString key = QString::fromLatin1(packing::newKeyPair().publicKey.toBase64());
    pc.root.writeConfig({server.url(), key});
    EXPECT_EQ(pc.run({u"--check"_s}), 0);
    EXPECT_EQ(
        pc.output(),
        u"root:      ROOT\nserver:    %1\nsigned:    required\ninstalled: 1.4.0\nprevious:  1.3.0\n"_s.arg(
            server.url()) +
            posapi +
            u"requested: 1.4.0 (at 2026-12-31T12:30:00+08:00)\noffered:   (unavailable: manifest is not "
            u"signed, and this launcher requires a signed release)\n"_s);
    pc.root.writeConfig({server.url(), {}});
    pc.run({u"-check"_s});
    // The digest is read from the published manifest, as it depends on how the package was packed.
    const auto manifest = release::readManifest(server.answers["/v1/terminal-release"].body);
    EXPECT_TRUE(pc.output().endsWith(
        u"offered:   1.4.0\npackage:   /1.4.0.zip\nsha256:    %1\n"_s.arg(manifest.sha256)));
    // With no answers left the server says 404, which means nothing is published and not that the
    // server failed.
    server.answers.clear();
    pc.run({u"-check"_s});
    EXPECT_TRUE(pc.output().endsWith(u"offered:   (the server has published none)\n"_s));
    // None of the checks above may have opened a till.
    EXPECT_TRUE(pc.started(0).isEmpty());
}

TEST_F(Launcher, WritesItsServer) {
    // The key has to survive a change of server, or signatures would silently stop being required.
    pc.root.writeConfig({{}, u"key"_s});
    EXPECT_EQ(pc.run({u"-set-server"_s, u"https://x.mn/"_s}), 0);
    EXPECT_EQ(pc.output(), u"server url https://x.mn written to ROOT/launcher/launcher.json\n");
    EXPECT_EQ(pc.root.readConfig().releasePublicKey, u"key");
    // The value may also follow an equals sign. A refused address ends with 1, as the flag itself
    // was used correctly.
    EXPECT_EQ(pc.run({u"-set-server=http://10.0.0.1"_s}), 1);
    EXPECT_THAT(pc.errors().toStdString(), EndsWith("ZEQ launcher: server url \"http://10.0.0.1\": plain "
                                                    "http is refused for 10.0.0.1; use https (http "
                                                    "is allowed only to localhost)\n"));
    // A broken configuration must not block setting a server. It is replaced, and the note warns
    // that a key in it is lost.
    writeFile(pc.root.configPath(), "{");
    EXPECT_EQ(pc.run({u"-set-server"_s, u"https://y.mn"_s}), 0);
    EXPECT_THAT(pc.errors().toStdString(),
                HasSubstr("note: ROOT/launcher/launcher.json is not readable: it is not JSON; "
                          "writing a fresh one (re-add release_public_key if it had one)\n"));
}

TEST_F(Launcher, ListsItsVersionInWindows) {
    EXPECT_EQ(pc.run({u"-sync-version"_s}), 1);
    EXPECT_EQ(pc.errors(), u"no installed version to list\n");
    // The refusal leaves nothing behind, not even a folder.
    EXPECT_TRUE(treeOf(pc.root.root()).isEmpty());
    pc.install(v14);
    EXPECT_EQ(pc.run({u"-sync-version"_s}), 0);
    // /reg:64 picks the 64-bit view of the registry, whatever the bitness of the calling program.
    const QString call =
        u"reg|add|HKLM\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\ZEQ POS|/v|DisplayVersion|"
        u"/t|REG_SZ|/d|1.4.0|/f|/reg:64"_s;
    EXPECT_EQ(commands.asked(), QStringList{call});
    // When reg fails, its code and message are passed on and the launcher fails too.
    commands.refuse({call});
    EXPECT_EQ(pc.run({u"-sync-version"_s}), 1);
    EXPECT_EQ(pc.errors(), u"reg: exit status 5: Access is denied.\n");
}

TEST_F(Launcher, AnswersItsFlags) {
    EXPECT_EQ(pc.run({u"-version"_s}), 0);
    EXPECT_EQ(pc.output(), u"0.2.11\n");
    // Wrong use ends with 2, as does a flag without its value, while 1 stands for work that
    // failed. Asking for help is a success.
    EXPECT_EQ(pc.run({u"-nonsense"_s}), 2);
    EXPECT_THAT(pc.errors().toStdString(),
                HasSubstr("flag provided but not defined: -nonsense\nUsage of zeq-launcher:\n"));
    EXPECT_EQ(pc.run({u"-set-server"_s}), 2);
    EXPECT_EQ(pc.run({u"-h"_s}), 0);
    // None of these calls may create anything in the installation.
    EXPECT_TRUE(treeOf(pc.root.root()).isEmpty());
}

}  // namespace
}  // namespace zeq
