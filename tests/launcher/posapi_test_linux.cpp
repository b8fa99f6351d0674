/*
 * Reads, rewrites and secures a posapi.ini, then checks the outcome down to its bytes, notes and
 * commands. The first tests hand plain byte strings to the reader and the rewriter. The fixture's
 * tests run the whole securing or inspection over a temporary folder, where FakeCommands records
 * the commands, refuses chosen ones and supplies output. Calls within one test build on each
 * other: the file, its backup and the refusals stay from one step to the next, so their order
 * matters.
 */
#include "launcher/core/posapi.h"

#include <gtest/gtest.h>

#include <QTcpServer>

#include "launcher/core/failure.h"
#include "launcher/core/secure_posapi.h"
#include "tests/launcher/fake_commands.h"
#include "tests/launcher/files.h"

namespace zeq::posapi {
namespace {

TEST(PosApiFile, TellsWhereTheServiceListens) {
    // Each row is a file, then the host and port expected from it. Section names and keys match
    // whatever their case and surrounding spaces, a missing or empty port becomes 7080, and the
    // last host of the section wins. That holds for an empty one too: "host=a" followed by "host="
    // gives no host.
    const std::tuple<const char*, const char*, const char*> rows[] = {
        {"", "", "7080"},
        {"host=a\n[ HTTP ]\r\n HOST = 0.0.0.0 \r\nport=\r\n", "0.0.0.0", "7080"},
        {"[http]\n;host=1.1.1.1\nport=8080\nhost=a\nhost=b\n[db]\nhost=c", "b", "8080"},
        {"[http]\nhost=a\nhost=", "", "7080"},
    };
    for (const auto& [ini, host, port] : rows) {
        const Bind bind = readBind(ini);
        EXPECT_EQ(bind.host, QString::fromUtf8(host)) << ini;
        EXPECT_EQ(bind.port, QString::fromUtf8(port)) << ini;
    }
    EXPECT_TRUE((Bind{u"LOCALHOST"_s, {}}.isLocal()));
    EXPECT_FALSE((Bind{u"127.0.0.2"_s, {}}.isLocal()));
}

TEST(PosApiFile, ChangesItsHostAndNoOtherByte) {
    // In the first row only the last host line of [http] changes: its indent and line break stay,
    // its spacing and trailing remark go. The bytes cf f0 are not valid UTF-8, so a detour through
    // decoded text would spoil them. Without a host line, one is put right below the section
    // header, and a header that ends the file first gets a line break.
    const std::pair<QByteArray, QByteArray> rows[] = {
        {"\xcf\xf0 ; x\r\n[http]\r\nhost=old\r\n  Host = 0.0.0.0 ; all\r\n\r\n port=1 \n[b]\nhost=c",
         "\xcf\xf0 ; x\r\n[http]\r\nhost=old\r\n  host=127.0.0.1\r\n\r\n port=1 \n[b]\nhost=c"},
        {"[a]\r\n[HTTP]\nport=1\n", "[a]\r\n[HTTP]\nhost=127.0.0.1\r\nport=1\n"},
        {"a\n[http]", "a\n[http]\nhost=127.0.0.1\n"},
        {"[http]\nhost=0.0.0.0", "[http]\nhost=127.0.0.1"},
    };
    for (const auto& [before, after] : rows)
        EXPECT_EQ(bindLocally(before), after);
    // No value means that nothing needs writing, which differs from a file that cannot be
    // rewritten: two [http] sections, or none, throw.
    EXPECT_EQ(bindLocally("[http]\nhost=LocalHost"), std::nullopt);
    EXPECT_THROW(bindLocally("[http]\nhost=a\n[HTTP]\n"), LauncherFailure);
    EXPECT_THROW(bindLocally("host=a\n"), LauncherFailure);
}

class PosApi : public testing::Test {
  protected:
    // Members are initialised before this body runs, so the folder and the path in ini exist by
    // the time the file is written.
    PosApi() { write("[http]\r\nhost=0.0.0.0\r\nport=8080\r\n"); }
    void write(const QByteArray& text) { writeFile(ini, text); }

    /// The action and every note, with the folder's name left out.
    QStringList secured() {
        // Notes may name the temporary folder, which differs from run to run. With it cut out, a
        // test can compare the action and its notes with one fixed list.
        Secured result = secure(folder.path());
        for (QString& note : result.notes)
            note.replace(folder.path() + u'/', QString());
        return QStringList{result.action} + result.notes;
    }

    FakeCommands commands;
    QTemporaryDir folder;
    // Built from folder, so it has to be declared after it.
    const QString ini = folder.filePath(u"posapi.ini"_s);
    const QString rewritten =
        u"posapi.ini: [http] host \"0.0.0.0\" -> \"127.0.0.1\" (original kept as posapi.ini.zeq-backup)"_s;
    const QString blocked = u"inbound TCP 8080 blocked by the firewall rule \"ZEQ - block inbound PosAPI\""_s;
    // Commands are spelled as FakeCommands records them, with the program and its arguments joined
    // by a bar.
    const QString stop = u"net|stop|PosService"_s, start = u"net|start|PosService"_s;
    const QString rule =
        u"netsh|advfirewall|firewall|add|rule|name=ZEQ - block inbound PosAPI|dir=in|action=block|"
        u"protocol=TCP|localport=8080"_s;
};

TEST_F(PosApi, IsBoundToThisPcAndRestarted) {
    EXPECT_EQ(secured(), (QStringList{u"bound to 127.0.0.1"_s, rewritten}));
    EXPECT_EQ(readFile(ini), "[http]\r\nhost=127.0.0.1\r\nport=8080\r\n");
    // Stop comes before start, and no firewall command follows, as the restart alone brought the
    // new bind into force.
    EXPECT_EQ(commands.asked(), (QStringList{stop, start}));
    EXPECT_EQ(secured(), QStringList{u"already local"_s});
    // Somebody opened it again: the copy stays the one from before the first time.
    write("[http]\nhost=0.0.0.0\n");
    secured();
    EXPECT_EQ(readFile(ini + u".zeq-backup"_s), "[http]\r\nhost=0.0.0.0\r\nport=8080\r\n");
    // The file and its single backup; a second rewrite leaves no further copy.
    EXPECT_EQ(treeOf(folder.path()).size(), 2);
}

TEST_F(PosApi, IsBlockedUntilItRestarts) {
    const QString stopFailed = u"PosService restart: stop: exit status 5 Access is denied."_s;
    commands.refuse({stop});
    // The service could not be stopped and still runs with the old bind. The rewritten file stays
    // for its next start, and the firewall closes the port until then.
    EXPECT_EQ(secured(), (QStringList{u"firewall rule added"_s, rewritten, stopFailed, blocked,
                                      u"the new bind takes effect when PosService next starts"_s}));
    EXPECT_EQ(commands.asked().last(), rule);
    write("[http]\nhost=0.0.0.0\nport=8080");
    // With the rule refused as well, nothing protects the port yet, so the action itself has to
    // say that the bind is still pending.
    commands.refuse({stop, rule});
    EXPECT_EQ(secured(),
              (QStringList{u"bound to 127.0.0.1, takes effect when PosService restarts"_s, rewritten,
                           stopFailed, u"firewall rule: exit status 5 Access is denied."_s}));
}

TEST_F(PosApi, GetsItsFileBackWhenItDoesNotStart) {
    const QByteArray original = readFile(ini);
    const QString startFailed = u"PosService restart: start: exit status 5 Access is denied."_s;
    // The suffix #1 refuses the first start only. The second, made after the original file is put
    // back, succeeds, and the port is then blocked because the open bind is in force again.
    commands.refuse({start + u"#1"_s});
    EXPECT_EQ(secured(), (QStringList{u"firewall rule added"_s, rewritten, startFailed,
                                      u"posapi.ini: original put back"_s,
                                      u"PosService started again with its original bind"_s, blocked}));
    EXPECT_EQ(readFile(ini), original);
    // Now each start fails, and the rule too. The file must still be restored, and the stopped
    // service outranks the other news as the action.
    commands.refuse({start, rule});
    const QStringList stopped = secured();
    EXPECT_EQ(stopped.first(), u"PosService STOPPED");
    EXPECT_EQ(readFile(ini), original);
}

TEST_F(PosApi, IsBlockedWhenItsFileCannotServe) {
    // Two [http] sections prevent a rewrite, yet the port can still be read and blocked. As
    // nothing is rewritten, no backup appears beside the file.
    write("[http]\nport=8080\n[http]\n");
    EXPECT_EQ(secured(), (QStringList{u"firewall rule added"_s,
                                      u"posapi.ini: posapi.ini has no single [http] section; not rewritten"_s,
                                      blocked}));
    EXPECT_EQ(treeOf(folder.path()).size(), 1);
    // Without a file the rule falls back to the default port.
    QFile::remove(ini);
    secured();
    EXPECT_TRUE(commands.asked().last().endsWith(u"localport=7080"));
}

TEST_F(PosApi, IsSummedUpInOneLine) {
    QTcpServer service;
    // No port is given, so the system picks a free one. It goes into the file below, and the
    // inspection finds a real listener there.
    service.listen(QHostAddress::LocalHost);
    const QString port = QString::number(service.serverPort());
    const auto summary = [this] {
        // The first folder does not exist, so the inspection has to move on to the second.
        return inspect({u"/nowhere"_s, folder.path()}).summary().replace(folder.path(), u"DIR"_s);
    };
    write("[http]\nhost=127.0.0.1\nport=" + port.toUtf8());
    commands.say(u"sc"_s, "SERVICE_NAME: PosService\r\n        STATE              : 4  RUNNING \r\n");
    EXPECT_EQ(summary(),
              u"PosAPI: DIR; service RUNNING, answering on 127.0.0.1:%1 (this PC only)"_s.arg(port));
    service.close();
    // An empty host counts as listening on all interfaces. It is reported as open to the network
    // until the firewall lists the blocking rule, as it does further down.
    write("[http]\nhost=\nport=" + port.toUtf8());
    EXPECT_EQ(summary(),
              u"PosAPI: DIR; service RUNNING, not answering on (not set):%1 (OPEN TO THE NETWORK — run "
              u"zeq-setup -posapi-only as Administrator)"_s.arg(port));
    commands.say(u"netsh"_s, "Rule Name: ZEQ - block inbound PosAPI\r\n");
    commands.refuse({u"sc|query|PosService"_s});
    EXPECT_EQ(
        summary(),
        u"PosAPI: DIR; service unknown, not answering on (not set):%1 (all interfaces, inbound blocked by "
        u"the firewall)"_s.arg(port));
    EXPECT_EQ(inspect({u"/nowhere"_s}).summary(),
              u"PosAPI: not installed on this PC — eBarimt receipts cannot be filed here");
}

TEST(PosApiFolders, AreLookedForOnce) {
    // The (x86) folder is expected even without its variable. The other two variables name one
    // folder, differing in case, slashes and the last separator, and must yield one entry.
    qunsetenv("ProgramFiles(x86)");
    qputenv("ProgramFiles", "C:\\Program Files");
    qputenv("ProgramW6432", "c:\\program files\\");
    EXPECT_EQ(defaultDirs(), (QStringList{u"C:/Program Files/PosAPI"_s, u"C:/Program Files (x86)/PosAPI"_s}));
    // The environment belongs to the whole process, so later tests would otherwise see these
    // values.
    qunsetenv("ProgramFiles");
    qunsetenv("ProgramW6432");
}

}  // namespace
}  // namespace zeq::posapi
