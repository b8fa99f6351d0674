#include "tests/shop/releases.h"

#include <sodium.h>

#include <QCryptographicHash>

#include "tests/shop/business.h"

namespace zeq::shop {

void Releases::publish(const QString& version, const QByteArray& package, const QByteArray& secretKey,
                       const QString& notes) {
    package_ = package;
    QString digest =
        QString::fromLatin1(QCryptographicHash::hash(package, QCryptographicHash::Sha256).toHex());
    QString url = u"/packages/%1.zip"_s.arg(version);
    manifest_ = {{"version", version},
                 {"url", url},
                 {"sha256", digest},
                 {"size_bytes", package.size()},
                 {"released_at", isoText(now())},
                 {"notes", notes}};
    if (secretKey.isEmpty()) return;
    QByteArray message =
        u"zeq-terminal-release-v1\nversion=%1\nurl=%2\nsha256=%3\nsize_bytes=%4\n"_s.arg(version, url, digest)
            .arg(package.size())
            .toUtf8();
    QByteArray signature(crypto_sign_BYTES, Qt::Uninitialized);
    crypto_sign_detached(reinterpret_cast<unsigned char*>(signature.data()), nullptr,
                         reinterpret_cast<const unsigned char*>(message.constData()), message.size(),
                         reinterpret_cast<const unsigned char*>(secretKey.constData()));
    manifest_["signature"] = QString::fromLatin1(signature.toBase64());
}

std::optional<HttpReply> Releases::answer(const HttpRequest& request) const {
    bool offer = request.path == u"/v1/terminal-release"_s;
    if (request.method != u"GET"_s || (!offer && !request.path.startsWith(u"/packages/"_s))) return {};
    if (manifest_.is_null() || (!offer && request.path != textOf(manifest_, "url")))
        throw Refused{404, u"releases.none"_s};
    if (offer) return HttpReply::of(manifest_);
    return HttpReply{.body = package_, .headers = {{"Content-Type", "application/zip"}}};
}

}  // namespace zeq::shop
