/*
 * Offers release 1.4.0 to many PCs at once, each time with something else wrong or nothing at all,
 * and checks that the launcher ends with a whole terminal of the right version. Each row of the
 * table becomes a trial with its own server, keys and PC. Rows with a consent first run the
 * launcher with -load, then all rows start it as a person would. At the end the same checks apply
 * to all: terminal, installed version, request, log and leftovers.
 */
#include <gmock/gmock.h>

#include "tests/launcher/release_server.h"
#include "tests/launcher/trials/till_pc.h"

namespace zeq {
namespace {

using testing::AnyOf;
using testing::HasSubstr;

/// What the server gives; rows of the table spoil it.
struct Offer {
    release::Manifest manifest;
    // Kept apart from the manifest, so that a row can change the package on its way while the
    // manifest still describes the whole one.
    ReleaseServer::Answer download;
};

struct Case {
    const char* name;
    /// Versions installed before, the oldest first.
    QStringList installed;
    QString agreed;
    QStringList arguments;
    // Called after the manifest has been signed, so a change to a signed field breaks the
    // signature.
    std::function<void(Offer&)> spoil;
    /// The version whose terminal runs at the end, or none.
    QString started;
    // True in the rows where 1.4.0 never got as far as being opened, so that a later start can try
    // again. Once it was opened, even if it was rolled back, or the consent was for another
    // version, the request is gone.
    bool keepsRequest;
    // Any part of the log will do, so texts with changing digests or sizes are cut off here.
    const char* logLine;
    QByteArray package = terminalPackage(u"1.4.0"_s);
    bool fullDisk = false;
};

const QString v12 = u"1.2.0"_s, v13 = u"1.3.0"_s, v14 = u"1.4.0"_s;

// The last rows differ in what the terminal's script does. Writing "opened" or "refused" to the
// report file lets 1.4.0 stay; writing "newer data", ending with 3 without a report, or an
// interpreter that doesn't exist leads back to 1.3.0. A download that breaks off after 300 bytes
// still ends on 1.4.0, while one with a wrong byte or length leaves 1.3.0 in place.
const Case cases[] = {
    {"first install", {}, {}, {}, {}, v14, false, "applying 1.4.0 (nothing is installed yet)"},
    {"without consent", {v13}, {}, {}, {}, v13, false, "launched 1.3.0"},
    {"by consent", {v12, v13}, v14, {}, {}, v14, false, "applying 1.4.0 (the shop asked for it)"},
    {"consent to another",
     {v13},
     u"1.3.5"_s,
     {},
     {},
     v13,
     false,
     "staying on 1.3.0 (the shop asked for 1.3.5 but the server now offers 1.4.0)"},
    {"forced",
     {v13},
     {},
     {u"-force-update"_s},
     {},
     v14,
     false,
     "applying 1.4.0 (-force-update was given at the counter)"},
    {"forced again",
     {v14},
     {},
     {u"-force-update"_s},
     {},
     v14,
     false,
     "staying on 1.4.0 (already on the current release)"},
    {"tampered package",
     {v13},
     v14,
     {},
     [](Offer& o) { o.download.body[100] = '!'; },
     v13,
     true,
     "1.4.0 has not come whole yet: package digest does not match the manifest: got "},
    {"wrong signature",
     {v13},
     v14,
     {},
     [](Offer& o) { o.manifest.sizeBytes += 1; },
     v13,
     true,
     "could not read the version endpoint: manifest signature for 1.4.0 does not verify against this "
     "launcher's release key"},
    {"unsigned",
     {v13},
     v14,
     {},
     [](Offer& o) { o.manifest.signature.clear(); },
     v13,
     true,
     "could not read the version endpoint: manifest is not signed, and this launcher requires a signed "
     "release"},
    {"one byte more",
     {v13},
     v14,
     {},
     [](Offer& o) { o.download.body += '!'; },
     v13,
     true,
     " bytes, manifest declared "},
    {"one byte less",
     {v13},
     v14,
     {},
     [](Offer& o) { o.download.body.chop(1); },
     v13,
     true,
     " bytes, manifest declared "},
    {"server gone half way",
     {v13},
     v14,
     {},
     [](Offer& o) { o.download.cutAfter = 300; },
     v14,
     false,
     "applying 1.4.0 (the shop asked for it)"},
    {"no package",
     {v13},
     v14,
     {},
     [](Offer& o) { o.download.status = "410 Gone"; },
     v13,
     true,
     "1.4.0 has not come whole yet: package download answered 410 Gone"},
    // Files may grow to 100 KB here, as if the disk had no more room.
    {"full disk", {v13}, v14, {}, {}, v13, true, "data/big: the disk is full", terminalPackage(v14), true},
    {"does not start",
     {v13},
     v14,
     {},
     {},
     v13,
     false,
     "rolled back to 1.3.0",
     terminalPackage(v14, "/no/such")},
    {"crashes",
     {v13},
     v14,
     {},
     {},
     v13,
     false,
     "1.4.0 did not start: it ended before it had opened\nrolled back to 1.3.0",
     terminalPackage(v14, "/bin/sh", "exit 3")},
    {"older than the data",
     {v13},
     v14,
     {},
     {},
     v13,
     false,
     "1.4.0 did not start: the shop's data comes from a newer release\nrolled back to 1.3.0",
     terminalPackage(v14, "/bin/sh", "echo newer data >$ZEQ_START_REPORT_FILE; exec sleep 60")},
    {"says itself why not",
     {v13},
     v14,
     {},
     {},
     v14,
     false,
     "1.4.0 stays on the screen: it refuses and says why on the screen",
     terminalPackage(v14, "/bin/sh", "echo refused >$ZEQ_START_REPORT_FILE")},
    {"escapes",
     {v13},
     v14,
     {},
     {},
     v13,
     true,
     "package entry \"..\\\\..\\\\launcher\\\\launcher.json\" escapes the install directory",
     packing::zipped({{u"zeq_terminal.exe"_s, "x"}, {u"..\\..\\launcher\\launcher.json"_s, "{}"}})},
};

struct Trial {
    explicit Trial(const Case& given) : row(given) {
        const packing::KeyPair keys = packing::newKeyPair();
        // Digest, size and signature are made from the good package; spoiling comes afterwards.
        Offer offer{packing::manifestOf(v14, u"/files/1.4.0.zip"_s, row.package, keys.secretKey),
                    {row.package}};
        if (row.spoil) row.spoil(offer);
        // No package is given here, because the download, spoiled or not, is set as an answer of
        // its own in the next line.
        server.publish(offer.manifest, {});
        server.answers["/files/1.4.0.zip"] = offer.download;
        // The slash at the end is on purpose: the terminal must get the address without it, as the
        // test checks. With a public key in the configuration the launcher insists on a signed
        // manifest.
        pc.root.writeConfig({server.url() + u'/', QString::fromLatin1(keys.publicKey.toBase64())});
        for (const QString& version : row.installed)
            pc.install(version);
        if (!row.agreed.isEmpty()) pc.agreeTo(row.agreed);
    }

    void start() {
        if (!row.fullDisk) return pc.start(row.arguments);
        // Bash counts the limit in blocks of 1024 bytes, so files end at 102,400 and the 200,000
        // bytes of data/big don't fit. Going over would normally kill the program with SIGXFSZ;
        // the signal stays ignored after exec, so the write fails with an error that the launcher
        // can report. "$0" is the launcher and "$1" the root.
        pc.start(u"/bin/bash"_s, {u"-c"_s, u"trap '' XFSZ; ulimit -f 100; exec \"$0\" -root \"$1\""_s,
                                  QStringLiteral(ZEQ_PROGRAMS "/zeq-launcher"), pc.root.root()});
    }

    // A reference into the table, which lives as long as the program.
    const Case& row;
    ReleaseServer server;
    TillPc pc;
};

TEST(Update, AlwaysEndsWithAWholeTill) {
    std::vector<std::unique_ptr<Trial>> trials;
    for (const Case& row : cases)
        trials.push_back(std::make_unique<Trial>(row));
    // As the till does when the shop agrees.
    for (const auto& trial : trials) {
        // Started for all rows before any is waited for. The limit on file size doesn't apply to
        // this run, since it goes past Trial::start.
        if (!trial->row.agreed.isEmpty()) trial->pc.start({u"-load"_s});
    }
    for (const auto& trial : trials) {
        // Rows without a consent have no process yet. The others must be over before start
        // replaces them; their exit code isn't checked here, as many of the offers are bad.
        if (trial->pc.launcher) trial->pc.finish();
        trial->start();
    }
    for (const auto& trial : trials) {
        SCOPED_TRACE(trial->row.name);
        const TillPc& pc = trial->pc;
        const QString& version = trial->row.started;
        EXPECT_EQ(trial->pc.finish(), 0);
        // The last line counts, not the first: a 1.4.0 that crashes or finds newer data has
        // already written its own line before 1.3.0 is opened again.
        EXPECT_EQ(pc.started().value(pc.started().size() - 1),
                  u"%1 %1 200000 --api-url=%2"_s.arg(version, trial->server.url()));
        EXPECT_EQ(pc.root.installedVersion(), version);
        // An empty version means that there is no request left.
        EXPECT_EQ(!pc.root.readUpdateRequest().version.isEmpty(), trial->row.keepsRequest);
        EXPECT_THAT(pc.log().toStdString(), HasSubstr(trial->row.logLine));
        // Concerns the row that begins with 1.2.0 and 1.3.0: after the update to 1.4.0 the oldest
        // has to be gone.
        EXPECT_EQ(pc.root.installedVersions().filter(u"1.2.0"_s).size(), 0);
        // Half-unpacked versions, and below half-fetched packages, must not be left behind, not
        // even by the rows that failed.
        EXPECT_EQ(treeOf(pc.root.appsDir()).filter(u"staging"_s).size(), 0);
        EXPECT_EQ(treeOf(pc.root.cacheDir()).filter(u"part"_s).size(), 0);
    }
}

}  // namespace
}  // namespace zeq
