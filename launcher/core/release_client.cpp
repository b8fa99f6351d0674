/*
 * Fetches the manifest of the release on offer and passes it on once it has been read, validated
 * and, where there is a key, verified. The constructor keeps a key's parse failure as text instead
 * of throwing it, and checkKey() throws it on later use. current() makes that check before it
 * sends its request, then hands the answer to check().
 */
#include "launcher/core/release_client.h"

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/http.h"
#include "launcher/core/server_url.h"

namespace zeq::release {

namespace {

constexpr auto answerLimit = 10s;
constexpr qsizetype manifestLimit = 65536;

}  // namespace

Client::Client(const QString& serverUrl, const QString& publicKey) : base_(serverUrl.trimmed()) {
    while (base_.endsWith(u'/'))
        base_.chop(1);
    if (publicKey.trimmed().isEmpty()) return;
    try {
        key_ = parsePublicKey(publicKey);
    } catch (const Failure& failure) {
        keyFault_ = failure.text();
    }
}

Task<Manifest> Client::current() const {
    if (base_.isEmpty()) throw LauncherFailure(u"no server url is configured"_s);
    checkServerUrl(base_);
    checkKey();

    QNetworkRequest request(QUrl(base_ + u"/v1/terminal-release"_s));
    request.setRawHeader("Accept", "application/json");
    QByteArray body;
    const TakeBody take = [&body](const QByteArray& piece, bool) {
        body += piece;
        // Tested after each piece, so an endless answer is cut off early; exactly 65536 bytes
        // still pass.
        if (body.size() > manifestLimit) throw LauncherFailure(u"manifest is not readable: it is too long"_s);
    };
    const QString refused = co_await httpGet(request, {answerLimit}, take);
    if (refused.startsWith(u"404"))
        throw LauncherFailure(u"no terminal release is published"_s, Cause::noRelease);
    if (!refused.isEmpty()) throw LauncherFailure(u"version endpoint answered "_s + refused);

    co_return check(body);
}

void Client::checkKey() const {
    if (!keyFault_.isEmpty()) {
        throw LauncherFailure(u"release signing key is unusable, refusing updates: "_s + keyFault_);
    }
}

Manifest Client::check(const QByteArray& text) const {
    // Must come before key_ is tested: a broken key leaves key_ empty, which would pass for no key
    // and skip verify().
    checkKey();
    const Manifest manifest = readManifest(text);
    manifest.validate();
    if (!key_.isEmpty()) manifest.verify(key_);
    return manifest;
}

}  // namespace zeq::release
