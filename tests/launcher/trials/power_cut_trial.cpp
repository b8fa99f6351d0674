/*
 * Kills the launcher, and in a second trial the installer, at its first change on the disk, at its
 * second and so on until one gets through, and checks that a whole terminal opens after each cut.
 * Eight PCs with folders of their own run side by side, each with the next step number. After the
 * cut in an update the same PCs are started without a server and then with it, so the second check
 * builds on what the first has left behind.
 */
#include <gtest/gtest.h>

#include "tests/launcher/release_server.h"
#include "tests/launcher/trials/setup_pc.h"

namespace zeq {
namespace {

const QString v13 = u"1.3.0"_s, v14 = u"1.4.0"_s;

QMap<QString, QString> cutAt(int step) {
    // The sanitisers want to be loaded first; here they may come second.
    return {{u"LD_PRELOAD"_s, QStringLiteral(ZEQ_POWER_CUT)},
            {u"ZEQ_CUT_AT"_s, QString::number(step)},
            {u"ASAN_OPTIONS"_s, qEnvironmentVariable("ASAN_OPTIONS") + u":verify_asan_link_order=0"_s}};
}

class PowerCut : public testing::Test {
  protected:
    PowerCut() {
        const QByteArray package = terminalPackage(v14);
        server.publish(packing::manifestOf(v14, u"/1.4.0.zip"_s, package, {}), package);
    }

    using Pcs = std::vector<std::unique_ptr<TillPc>>;

    /// Without a server a whole terminal opens, and it is the one that the record names.
    void expectTills(const Pcs& pcs) {
        // All are started before the first is waited for, so that they run at the same time.
        for (const auto& pc : pcs) {
            pc->root.writeConfig({});
            pc->start();
        }
        for (const auto& pc : pcs) {
            EXPECT_EQ(pc->finish(), 0) << pc->log().toStdString();
            const QString version = pc->root.readState().current;
            EXPECT_TRUE(version == v13 || version == v14);
            EXPECT_EQ(pc->started().value(0), u"%1 %1 200000 "_s.arg(version)) << pc->log().toStdString();
        }
    }

    /// With the server again, the consent that outlived the cut is followed.
    void expectUpdates(const Pcs& pcs) {
        for (const auto& pc : pcs) {
            pc->root.writeConfig({server.url(), {}});
            pc->start();
        }
        // What has come behind the till is put in place by the next start.
        for (const auto& pc : pcs) {
            EXPECT_EQ(pc->finish(), 0);
            pc->start();
        }
        for (const auto& pc : pcs) {
            EXPECT_EQ(pc->finish(), 0);
            EXPECT_EQ(pc->root.installedVersion(), v14) << pc->log().toStdString();
            // The version before must still be there beside the new one.
            EXPECT_EQ(pc->root.installedVersions(), (QStringList{v13, v14}));
            EXPECT_EQ(treeOf(pc->root.appsDir()).filter(u"staging"_s).size(), 0);
        }
    }

    ReleaseServer server;
};

TEST_F(PowerCut, LeavesATillAtEveryStepOfAnUpdate) {
    // Numbers go out in rounds of eight: 1 to 8, then 9 to 16. If an update made 20 changes, the
    // PCs with 21 to 24 would get through in the third round and the loop would end with step at
    // 24, so the recorded property is the end of a round and no exact count.
    constexpr int atOnce = 8;
    int step = 0, through = 0;
    while (through == 0) {
        ASSERT_LT(step, 200) << "the launcher never got through";
        SCOPED_TRACE(step);
        Pcs pcs(atOnce);
        for (auto& pc : pcs) {
            pc = std::make_unique<TillPc>();
            pc->install(v13);
            pc->agreeTo(v14);
            pc->root.writeConfig({server.url(), {}});
            // This run has no cut, so its changes take no numbers; the counting begins with the
            // next start.
            EXPECT_EQ(pc->run({u"-load"_s}), 0);
            pc->start({}, cutAt(++step));
        }
        for (const auto& pc : pcs) {
            if (pc->finish() == 0) ++through;
            // A launcher that ended with 0 may be ahead of its terminal. If the terminal's line
            // came after the file is removed, expectTills would take it for the line of the next
            // start.
            pumpUntil([&] { return pc->launcher->exitCode() != 0 || !pc->started().isEmpty(); });
            QFile::remove(pc->root.root() + u"/started"_s);
        }
        expectTills(pcs);
        expectUpdates(pcs);
    }
    RecordProperty("steps", step);
}

TEST_F(PowerCut, LeavesATillAtEveryStepOfASecondInstall) {
    const QTemporaryDir commands;
    // The installer finds these names first in its PATH; each succeeds and changes nothing.
    for (const char* name : {"icacls", "reg", "schtasks"}) {
        QFile::link(u"/bin/true"_s, commands.filePath(QString::fromLatin1(name)));
    }
    const QString path = commands.path() + u':' + qEnvironmentVariable("PATH");
    constexpr int atOnce = 8;
    int step = 0, through = 0;
    while (through == 0) {
        ASSERT_LT(step, 200) << "the installer never got through";
        SCOPED_TRACE(step);
        std::vector<std::unique_ptr<SetupPc>> pcs(atOnce);
        for (auto& pc : pcs) {
            pc = std::make_unique<SetupPc>();
            pc->install(v14);
            QDir().mkpath(pc->root.launcherDir());
            // A launcher lies there before the installer runs, so there is one to start even after
            // a cut at the first step.
            QFile::copy(QStringLiteral(ZEQ_PROGRAMS "/zeq-launcher"), pc->root.launcherExe());
            auto environment = cutAt(++step);
            environment[u"PATH"_s] = path;
            pc->startSetup({}, environment);
        }
        for (auto& pc : pcs) {
            if (pc->finish() == 0) ++through;
            // Without -root the launcher has to find the installation by itself. The exit code is
            // read before, because start replaces the process object.
            pc->start(pc->root.launcherExe(), QStringList());
        }
        for (auto& pc : pcs) {
            EXPECT_EQ(pc->finish(), 0) << pc->log().toStdString();
            // Exactly one line: an installer that got through has not opened a terminal itself.
            EXPECT_EQ(pc->started(), QStringList(u"1.4.0 1.4.0 200000 "_s)) << pc->log().toStdString();
        }
    }
    RecordProperty("steps", step);
}

}  // namespace
}  // namespace zeq
