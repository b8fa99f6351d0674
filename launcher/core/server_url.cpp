/*
 * Decides which addresses the launcher may talk to. checkServerUrl() cleans the text, tests its
 * form and leaves host and scheme to checkTransport(), which asks isLoopback() whether plain http
 * is allowed. Each refusal is a thrown failure that says what is wrong.
 */
#include "launcher/core/server_url.h"

#include <QHostAddress>
#include <QUrl>

#include "app/core/literals.h"
#include "launcher/core/failure.h"

namespace zeq::release {

bool isLoopback(const QString& host) {
    if (host.compare(u"localhost", Qt::CaseInsensitive) == 0) return true;
    const QHostAddress address(host);
    return address.isEqual(QHostAddress(QHostAddress::LocalHost), QHostAddress::ConvertV4MappedToIPv4) ||
           address == QHostAddress(QHostAddress::LocalHostIPv6);
}

void checkTransport(const QUrl& url) {
    const QString host = url.host();
    const QString scheme = url.scheme();
    if (host.isEmpty()) throw LauncherFailure(u"has no host"_s);
    if (scheme == u"https" || (scheme == u"http" && isLoopback(host))) return;
    if (scheme == u"http") {
        throw LauncherFailure(
            u"plain http is refused for %1; use https (http is allowed only to localhost)"_s.arg(host));
    }
    throw LauncherFailure(u"scheme %1 is not https"_s.arg(quoted(scheme)));
}

QString checkServerUrl(const QString& text) {
    QString address = text.trimmed();
    while (address.endsWith(u'/'))
        address.chop(1);
    if (address.isEmpty()) throw LauncherFailure(u"server url is empty"_s);
    const QString subject = u"server url "_s + quoted(text) + u": "_s;
    const QUrl url(address, QUrl::StrictMode);
    // Keeps the part of Qt's message before the first semicolon.
    if (!url.isValid()) throw LauncherFailure(subject + url.errorString().section(u';', 0, 0));
    if (!url.userInfo().isEmpty())
        throw LauncherFailure(subject + u"must not carry a user name or password"_s);
    if (url.hasQuery() || url.hasFragment()) {
        throw LauncherFailure(subject + u"must not carry a query or a fragment"_s);
    }
    try {
        checkTransport(url);
    } catch (const Failure& failure) {
        // Puts the address in front, as checkTransport() doesn't quote the whole of it.
        throw LauncherFailure(subject + QString::fromUtf8(failure.what()));
    }
    return address;
}

}  // namespace zeq::release
