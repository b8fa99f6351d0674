/*
 * Runs Layout on a real temporary folder and checks what it leaves on disk. One half covers the
 * small JSON files: their exact bytes, and what is read from damaged ones. The other half installs
 * tiny releases through swap() and follows the current and the previous version through repeated
 * installs, pruning, rollback and an interrupted replacement.
 */
#include "launcher/core/layout.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/core/clock.h"
#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/packing.h"
#include "tests/launcher/files.h"

namespace zeq::install {
namespace {

class LayoutTest : public testing::Test {
  protected:
    /// Installs a release as a download would; its files tell its version.
    void install(const QString& version, const QByteArray& program = "program") {
        // The program's content ends with its version, as in "old1.4.0", which shows later which
        // build lies in a folder.
        writeFile(root.packagePath(version),
                  packing::zipped({{u"zeq_terminal.exe"_s, program + version.toUtf8()}}));
        root.swap(version, root.packagePath(version));
    }

    QTemporaryDir folder;
    // The detour over x and the last slash have to be tidied away by Layout. It must stay below
    // folder, whose path it needs when it is built.
    const Layout root{folder.path() + u"/x/../root/"_s};
};

TEST_F(LayoutTest, LiesAboveTheLauncher) {
    EXPECT_EQ(root.root(), folder.path() + u"/root"_s);
    EXPECT_EQ(Layout::fromExecutable(root.launcherExe()).root(), root.root());
}

TEST_F(LayoutTest, WritesItsFilesByteForByte) {
    // Never handed to root, yet writeState() takes its time from it.
    ManualClock clock(*parseIso(u"2026-12-31T12:30:00.120Z"_s));
    root.writeConfig({u"https://x.mn"_s, {}});
    EXPECT_EQ(readFile(root.configPath()), "{\n  \"server_base_url\": \"https://x.mn\"\n}\n");
    // An empty address is still written, while an empty key is left out.
    root.writeConfig({{}, u"key"_s});
    EXPECT_EQ(readFile(root.configPath()),
              "{\n  \"server_base_url\": \"\",\n  \"release_public_key\": \"key\"\n}\n");
    root.writeState({u"1.4.0"_s, {}});
    EXPECT_EQ(readFile(root.statePath()),
              "{\n  \"current\": \"1.4.0\",\n  \"updated_at\": \"2026-12-31T12:30:00.12Z\"\n}\n");
    // 0.120 s and 880 ms make a full second, so the time is written without a fraction.
    clock.advance(880ms);
    root.writeState({u"1.4.0"_s, u"1.3.0"_s});
    EXPECT_EQ(readFile(root.statePath()),
              "{\n  \"current\": \"1.4.0\",\n  \"previous\": \"1.3.0\",\n  \"updated_at\": "
              "\"2026-12-31T12:30:01Z\"\n}\n");
    // The whole tree is compared, so a temporary file left behind by writing would show up.
    EXPECT_EQ(treeOf(root.root()),
              (QStringList{u"launcher"_s, u"launcher/launcher.json"_s, u"state"_s, u"state/state.json"_s}));
}

TEST_F(LayoutTest, ReadsDamagedFilesAsNone) {
    EXPECT_EQ(root.readConfig().serverBaseUrl, u"");
    // A byte order mark, blanks around the address and unknown keys are all tolerated; the slash
    // at the end stays.
    writeFile(root.configPath(), "\xef\xbb\xbf{\"server_base_url\": \" https://x.mn/ \", \"other\": 1}");
    EXPECT_EQ(root.readConfig().serverBaseUrl, u"https://x.mn/");
    writeFile(root.configPath(), "{");
    // A broken configuration is an error, whereas a broken state below counts as no state at all.
    EXPECT_THROW(root.readConfig(), LauncherFailure);

    // The last text has a good version, but its time names no zone, and that discards the whole
    // state.
    for (const char* text :
         {"", "x", R"({"current":1})", R"({"current":"1","updated_at":"2026-12-31T12:30:00"})"}) {
        writeFile(root.statePath(), text);
        EXPECT_EQ(root.readState().current, u"") << text;
    }
    // The version comes back with its blanks. A time without a zone, or a version of blanks only,
    // makes the request count as none.
    const std::pair<const char*, const char*> requests[] = {
        {R"({"version":" 1.4.0 ","requested_at":"2026-12-31T12:30:00.123Z"})", " 1.4.0 "},
        {R"({"version":"1.4.0","requested_at":"2026-12-31T12:30:00+08:00"})", "1.4.0"},
        {R"({"version":"1.4.0","requested_at":"2026-12-31 12:30"})", ""},
        {R"({"version":"  "})", ""},
    };
    for (const auto& [text, version] : requests) {
        writeFile(root.updateRequestPath(), text);
        EXPECT_EQ(root.readUpdateRequest().version, QString::fromUtf8(version)) << text;
    }
    root.clearUpdateRequest();
    // The second call finds no file and must not fail.
    root.clearUpdateRequest();
}

TEST_F(LayoutTest, LeavesTheOldFileWhenItCannotWrite) {
    // Makes state.json a folder with something in it, which no file can replace.
    writeFile(root.statePath() + u"/in the way"_s, "");
    EXPECT_THROW(root.writeState({u"1"_s, {}}), LauncherFailure);
    EXPECT_EQ(treeOf(root.stateDir()), (QStringList{u"state.json"_s, u"state.json/in the way"_s}));
}

TEST_F(LayoutTest, ListsOnlyPlainVersionsInWindows) {
    for (const char* version : {"1.4.0", "2.0.0-rc.1+7", "0"}) {
        // The eighth part of the command is the version; a refused version gives an empty command.
        EXPECT_EQ(displayVersionCommand(QString::fromUtf8(version)).value(7), QString::fromUtf8(version));
    }
    for (const char* version :
         {"", "v1", "1 0", "1\"&calc", "1.4.0\n", "123456789012345678901234567890123"}) {
        EXPECT_TRUE(displayVersionCommand(QString::fromUtf8(version)).isEmpty()) << version;
    }
}

TEST_F(LayoutTest, KeepsTheReleaseToFallBackTo) {
    install(u"1.2.0"_s);
    install(u"1.3.0"_s);
    install(u"1.4.0"_s);
    // The same release again must not become its own predecessor: previous stays 1.3.0.
    install(u"1.4.0"_s);
    EXPECT_EQ(root.readState().previous, u"1.3.0");
    // Remains of an unfinished install and of half a download, which prune() has to clear away
    // with 1.2.0.
    QDir().mkpath(root.versionDir(u".staging-1.5.0"_s));
    writeFile(root.packagePath(u"1.5.0"_s) + u".part"_s, "half");
    root.prune();
    EXPECT_EQ(root.installedVersions(), (QStringList{u"1.3.0"_s, u"1.4.0"_s}));
    EXPECT_EQ(treeOf(root.cacheDir()), (QStringList{u"1.3.0.zip"_s, u"1.4.0.zip"_s}));

    // Rolling back swaps current and previous, so doing it twice returns to 1.4.0.
    EXPECT_EQ(root.rollback(), u"1.3.0");
    EXPECT_EQ(root.installedVersion(), u"1.3.0");
    EXPECT_EQ(root.rollback(), u"1.4.0");
    // The state still names 1.4.0, but without its program it doesn't count as installed.
    QFile::remove(root.appExe(u"1.4.0"_s));
    EXPECT_EQ(root.installedVersion(), u"");
    // The release that is gone is forgotten, not the whole one behind it.
    install(u"1.5.0"_s);
    EXPECT_EQ(root.readState().previous, u"1.3.0");
}

TEST_F(LayoutTest, ReplacesAReleaseOnlyByAWholeOne) {
    install(u"1.4.0"_s, "old");
    // The program lies in a subfolder, so this package lacks one at the top and must not replace
    // the old release.
    writeFile(root.packagePath(u"1.4.0"_s), packing::zipped({{u"elsewhere/zeq_terminal.exe"_s, "new"}}));
    EXPECT_THROW(root.swap(u"1.4.0"_s, root.packagePath(u"1.4.0"_s)), LauncherFailure);
    EXPECT_EQ(readFile(root.appExe(u"1.4.0"_s)), "old1.4.0");
    EXPECT_EQ(root.installedVersions().size(), 1);

    // Where a power cut can leave it: the old release aside, the new one not there yet.
    QDir().rename(root.versionDir(u"1.4.0"_s), root.versionDir(u".replaced-1.4.0"_s));
    // Puts the release that was set aside back in its place.
    root.mendInterruptedSwap();
    EXPECT_EQ(readFile(root.appExe(u"1.4.0"_s)), "old1.4.0");
    install(u"1.4.0"_s, "new");
    EXPECT_EQ(readFile(root.appExe(u"1.4.0"_s)), "new1.4.0");
    // Neither a staging folder nor the replaced release may remain.
    EXPECT_EQ(treeOf(root.appsDir()), (QStringList{u"1.4.0"_s, u"1.4.0/zeq_terminal.exe"_s}));
}

}  // namespace
}  // namespace zeq::install
