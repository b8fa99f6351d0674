/*
 * Checks which server addresses, manifests and answers the release code accepts, and the exact
 * words it refuses the others with. Address and manifest rules are tried directly; the client and
 * the HTTP time limit are tried against a ReleaseServer in the same process. Most cases start from
 * a valid Offer, spoil one thing and compare the text that refusal() brings back, where an empty
 * text means acceptance.
 */
#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/http.h"
#include "launcher/core/release_client.h"
#include "launcher/core/server_url.h"
#include "tests/launcher/release_server.h"
#include "tests/support/flow.h"

namespace zeq::release {
namespace {

/// What a call refuses with, or nothing.
template <class Call>
std::string refusal(Call call) {
    // Only a Failure becomes text. Another exception goes on to the test framework and fails the
    // test.
    try {
        call();
        return {};
    } catch (const Failure& failure) {
        return failure.what();
    }
}

TEST(ServerUrl, TakesHttpsAndThisPcOnly) {
    const std::pair<const char*, const char*> accepted[] = {
        {" https://api.zeq.mn// ", "https://api.zeq.mn"},
        {"https://api.zeq.mn:8443/v", "https://api.zeq.mn:8443/v"},
        {"http://LocalHost:80", "http://LocalHost:80"},
        {"http://127.0.0.1:7000/", "http://127.0.0.1:7000"},
        {"http://[::1]:1", "http://[::1]:1"},
    };
    for (const auto& [text, url] : accepted)
        EXPECT_EQ(checkServerUrl(QString::fromUtf8(text)), QString::fromUtf8(url));

    const std::pair<const char*, const char*> refused[] = {
        {" / ", "server url is empty"},
        {"https://a@x.mn", R"(server url "https://a@x.mn": must not carry a user name or password)"},
        {"https://x.mn?q=1", R"(server url "https://x.mn?q=1": must not carry a query or a fragment)"},
        {"https://x.mn/#a", R"(server url "https://x.mn/#a": must not carry a query or a fragment)"},
        {"http://192.168.1.5",
         R"(server url "http://192.168.1.5": plain http is refused for 192.168.1.5; use https )"
         "(http is allowed only to localhost)"},
        {"http://127.0.0.2",
         R"(server url "http://127.0.0.2": plain http is refused for 127.0.0.2; use https )"
         "(http is allowed only to localhost)"},
        {"ftp://x.mn", R"(server url "ftp://x.mn": scheme "ftp" is not https)"},
        {"api.zeq.mn", R"(server url "api.zeq.mn": has no host)"},
        {"https://", R"(server url "https://": has no host)"},
    };
    for (const auto& [text, reason] : refused) {
        EXPECT_EQ(refusal([&, text = text] { checkServerUrl(QString::fromUtf8(text)); }), reason);
    }
}

// Signs a small release with a key pair of its own, so two Offers never agree on a signature. The
// members depend on their order: manifest needs the secret key and key the public one, so keys
// comes first.
struct Offer {
    packing::KeyPair keys = packing::newKeyPair();
    Manifest manifest = packing::manifestOf(u"1.4.0"_s, u"/files/1.4.0.zip"_s, "package", keys.secretKey);
    QString key = QString::fromLatin1(keys.publicKey.toBase64());
};

TEST(Manifest, IsRefusedForWhatCannotServe) {
    const Manifest good = Offer().manifest;
    // The untouched manifest has to pass, or the refusals below would prove nothing about the one
    // field changed.
    good.validate();
    const auto version = [&good](const QString& text) {
        Manifest manifest = good;
        manifest.version = text;
        return refusal([&] { manifest.validate(); });
    };
    // The version becomes a folder name, so what Windows cannot keep is refused: separators, a
    // closing dot, and device names, which stay reserved with an extension, as in "nul.1".
    for (const char* name : {"a/b", "a\\b", "a:b", "1 2", "1..2", "1.4.0.", "1\t4", "con", "nul.1", "1*"}) {
        const QString text = QString::fromUtf8(name);
        EXPECT_EQ(version(text),
                  "manifest: version " + quoted(text).toStdString() + " is not usable as a directory name");
    }
    EXPECT_EQ(version(u"  "_s), "manifest: version is empty");
    // The line break at the end is reported as surrounding whitespace, not as an unusable name, so
    // that check comes first.
    EXPECT_EQ(version(u"1.4.0\n"_s), "manifest: version has surrounding whitespace");
    EXPECT_EQ(version(u"-1"_s), "manifest: version \"-1\" does not start with a letter or a digit");
    EXPECT_EQ(version(QString(65, u'1')), "manifest: version is longer than 64 characters");
    // The limit itself is allowed: 64 characters pass and 65 do not.
    EXPECT_EQ(version(QString(64, u'1')), "");

    const auto spoilt = [&good](auto change) {
        Manifest manifest = good;
        change(manifest);
        return refusal([&] { manifest.validate(); });
    };
    EXPECT_EQ(spoilt([](Manifest& m) { m.url = u" "_s; }), "manifest: url is empty");
    EXPECT_EQ(spoilt([](Manifest& m) { m.url = u"/a\nb"_s; }), "manifest: url contains a control character");
    EXPECT_EQ(spoilt([](Manifest& m) { m.sha256 = m.sha256.toUpper(); }),
              "manifest: sha256 is not 64 lowercase hex characters");
    EXPECT_EQ(spoilt([](Manifest& m) { m.sizeBytes = 0; }), "manifest: size_bytes is not a positive length");
}

TEST(Manifest, CountsOnlyWithTheSignatureOfItsKey) {
    const Offer offer;
    // The key may carry spaces and a line break around it, as pasted text often does.
    const QByteArray key = parsePublicKey(u" %1\n"_s.arg(offer.key));
    const auto outcome = [&](auto change) {
        Manifest manifest = offer.manifest;
        change(manifest);
        return refusal([&] { manifest.verify(key); });
    };
    const std::string foreign =
        "manifest signature for 1.4.0 does not verify against this launcher's release key";
    const std::string malformed = "manifest signature is not a base64 ed25519 signature";
    // Whitespace around the signature is ignored; the line break put inside it further down makes
    // it malformed.
    EXPECT_EQ(outcome([](Manifest& m) { m.signature = u"\r\n "_s + m.signature + u'\n'; }), "");
    // Size and url are covered by the signature, so changing either one breaks it though the
    // manifest still looks valid.
    EXPECT_EQ(outcome([](Manifest& m) { m.sizeBytes += 1; }), foreign);
    EXPECT_EQ(outcome([](Manifest& m) { m.url += u'x'; }), foreign);
    // Well formed and for the same content, but signed with another pair's key.
    EXPECT_EQ(outcome([](Manifest& m) { m.signature = Offer().manifest.signature; }), foreign);
    EXPECT_EQ(outcome([](Manifest& m) { m.signature.insert(10, u'\n'); }), malformed);
    // An ed25519 signature has 64 bytes, thus 88 base64 characters; 87 are no whole encoding.
    EXPECT_EQ(outcome([](Manifest& m) { m.signature.chop(1); }), malformed);
    EXPECT_EQ(outcome([](Manifest& m) { m.signature.clear(); }),
              "manifest is not signed, and this launcher requires a signed release");
}

TEST(Manifest, ResolvesItsPackageAgainstTheServer) {
    // A leading slash replaces the server's whole path. Without one only the last part gives way:
    // "/api/v" and "files/1.zip" make "/api/files/1.zip". A full address stands as it is, query
    // included.
    const std::tuple<const char*, const char*, const char*> rows[] = {
        {"https://x.mn", "/files/1.zip", "https://x.mn/files/1.zip"},
        {"https://x.mn/api/v", "files/1.zip", "https://x.mn/api/files/1.zip"},
        {"https://x.mn", "https://cdn.mn/1.zip?a=b", "https://cdn.mn/1.zip?a=b"},
    };
    for (const auto& [base, url, address] : rows) {
        Manifest manifest;
        manifest.url = QString::fromUtf8(url);
        EXPECT_EQ(manifest.packageUrl(QString::fromUtf8(base)).toString(), QString::fromUtf8(address));
    }
    // The package address is held to the same http rule as the server's, so a manifest cannot lead
    // the download to plain http elsewhere.
    Manifest manifest;
    manifest.url = u"http://cdn.mn/1.zip"_s;
    EXPECT_EQ(refusal([&] { manifest.packageUrl(u"https://x.mn"_s); }),
              "package url \"http://cdn.mn/1.zip\": plain http is refused for cdn.mn; use https (http is "
              "allowed only to "
              "localhost)");
}

TEST(ReleaseClient, TellsWhyItTakesNoRelease) {
    const Offer offer;
    ReleaseServer server;
    // A reference into the hash, which another entry could move. The test therefore changes this
    // answer and adds no other path.
    auto& answer = server.answers["/v1/terminal-release"];
    const auto ask = [&server](const QString& key) {
        // The extra slashes must be trimmed, or the client would ask for a path the server does
        // not know.
        const Client client(server.url() + u"//"_s, key);
        return refusal([&] { waitFor(client.current()); });
    };
    answer.body = packing::manifestText(offer.manifest);
    // Without a key no signature is asked for.
    EXPECT_EQ(ask({}), "");
    EXPECT_EQ(ask(offer.key), "");
    EXPECT_EQ(ask(Offer().key),
              "manifest signature for 1.4.0 does not verify against this launcher's release key");
    const QString shortKey = QString::fromLatin1(offer.keys.publicKey.left(31).toBase64());
    // A key that cannot be used still demands a signature. Updates are then refused instead of
    // being taken unchecked.
    EXPECT_TRUE(Client(server.url(), shortKey).requiresSignature());
    EXPECT_EQ(ask(shortKey),
              "release signing key is unusable, refusing updates: release public key is 31 bytes, not 32");

    // The last body is valid JSON padded to 65,538 bytes, so its length is the one reason to
    // refuse it.
    const std::pair<ReleaseServer::Answer, const char*> faults[] = {
        {{"", "404 Not Found"}, "no terminal release is published"},
        {{"", "500 Internal Server Error"}, "version endpoint answered 500 Internal Server Error"},
        {{"<html>"}, "manifest is not readable: it is not JSON"},
        {{"[]"}, "manifest is not readable: it is not a JSON object"},
        {{R"({"version":1})"}, "manifest is not readable: \"version\" has a wrong form"},
        {{R"({"released_at":"2026-12-31"})"}, "manifest is not readable: \"released_at\" has a wrong form"},
        {{"{}" + QByteArray(65536, ' ')}, "manifest is not readable: it is too long"},
    };
    for (const auto& [given, reason] : faults) {
        answer = given;
        EXPECT_EQ(ask({}), reason);
    }
    EXPECT_EQ(refusal([] { waitFor(Client(u" / "_s, {}).current()); }), "no server url is configured");
}

// Keeps the refusal for a test that goes on meanwhile. The text behind told is written when the
// task fails and must outlive the flow.
Task<> keepRefusal(Task<QString> answer, QString* told) {
    try {
        co_await std::move(answer);
    } catch (const Failure& failure) {
        *told = failure.text();
    }
}

TEST(Http, LimitsTheWholeAnswerNotItsSilence) {
    // Time passes for the limit only when the test advances this clock, so 30 s cost no real
    // waiting.
    ManualClock clock(Instant(1h));
    ReleaseServer server;
    // 10,000 bytes at 20 ms each take 200 real seconds, so the answer cannot finish during the
    // test.
    server.answers["/slow"] = {QByteArray(10'000, 'x'), "200 OK", -1, true};
    int pieces = 0;
    const TakeBody count = [&pieces](const QByteArray&, bool) { ++pieces; };
    const QNetworkRequest request(QUrl(server.url() + u"/slow"_s));
    QString told;
    // Declared after what its flow points to, so it is destroyed before them.
    Flows flows;
    flows.start(keepRefusal(httpGet(request, {30s}, count), &told));
    // Data must be arriving before the clock moves, or the test could not tell a limit on the
    // whole answer from one on silence.
    until([&] { return pieces > 1; });
    clock.advance(29s);
    // Lets whatever is due run first; otherwise the empty text could merely mean that the refusal
    // had not been delivered yet.
    settle();
    EXPECT_EQ(told, u"");
    // 29 s and 1 s reach the limit of 30 s. A limit renewed by each piece would not have run out
    // here.
    clock.advance(1s);
    until([&] { return !told.isEmpty(); });
    EXPECT_EQ(told, u"no whole answer within 30 s");
}

}  // namespace
}  // namespace zeq::release
