#include <gtest/gtest.h>

#include "tests/launcher/release_server.h"
#include "tests/launcher/trials/till_pc.h"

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

    /// A whole terminal opens without the server, and its version is what the record says.
    void expectTill(TillPc& pc) {
        pc.root.writeConfig({});
        QFile::remove(pc.root.root() + u"/started"_s);
        EXPECT_EQ(pc.run(), 0) << pc.log().toStdString();
        const QString version = pc.root.readState().current;
        EXPECT_TRUE(version == v13 || version == v14);
        EXPECT_EQ(pc.started(), QStringList(u"%1 %1 200000 "_s.arg(version)));
    }

    ReleaseServer server;
};

TEST_F(PowerCut, LeavesATillAtEveryStepOfAnUpdate) {
    constexpr int atOnce = 8;
    for (int first = 1, whole = 0; whole == 0; first += atOnce) {
        std::vector<std::unique_ptr<TillPc>> pcs;
        for (int step = first; step < first + atOnce; ++step) {
            auto& pc = pcs.emplace_back(std::make_unique<TillPc>());
            pc->install(v13);
            pc->agreeTo(v14);
            pc->root.writeConfig({server.url(), {}});
            pc->start({}, cutAt(step));
        }
        for (int i = 0; i < atOnce; ++i) {
            SCOPED_TRACE(first + i);
            if (pcs[i]->finish() == 0) ++whole;
            expectTill(*pcs[i]);
            // The consent outlives the cut, or it has been followed.
            pcs[i]->root.writeConfig({server.url(), {}});
            EXPECT_EQ(pcs[i]->run(), 0);
            EXPECT_EQ(pcs[i]->root.installedVersion(), v14);
            EXPECT_EQ(treeOf(pcs[i]->root.appsDir()).filter(u"."_s + u"staging"_s).size(), 0);
        }
        ASSERT_LT(first, 200) << "the launcher never got through";
    }
}

}  // namespace
}  // namespace zeq
