#include "launcher/core/download.h"

#include <QCryptographicHash>
#include <QDir>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/http.h"
#include "launcher/core/manifest.h"
#include "platform/disk.h"

namespace zeq::install {

namespace {

constexpr auto downloadLimit = 300s;

/// The package while it comes in; it goes again unless it is finished.
class PartFile {
  public:
    explicit PartFile(const QString& destination)
        : destination_(destination), file_(destination + u".part"_s) {}
    ~PartFile() {
        if (file_.isOpen()) file_.remove();
    }

    void write(const QByteArray& piece) {
        if (!file_.isOpen() && !file_.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
            throw LauncherFailure(file_);
        if (file_.write(piece) != piece.size()) throw LauncherFailure(file_);
        hash_.addData(piece);
        size_ += piece.size();
    }

    qint64 size() const { return size_; }
    QString digest() const { return QString::fromLatin1(hash_.result().toHex()); }

    void finish() {
        if (!flushToDisk(file_)) throw LauncherFailure(file_);
        // Windows renames no open file.
        file_.close();
        if (replaceFile(file_.fileName(), destination_)) return;
        file_.remove();
        throw LauncherFailure(u"%1 can't be replaced"_s.arg(QDir::toNativeSeparators(destination_)));
    }

  private:
    QString destination_;
    QFile file_;
    QCryptographicHash hash_{QCryptographicHash::Sha256};
    qint64 size_ = 0;
};

LauncherFailure wrongDigest(const QString& detail) {
    return LauncherFailure(u"package digest does not match the manifest: "_s + detail, Cause::digestMismatch);
}

}  // namespace

Task<> downloadWithProgress(const QUrl& url, const QString& destination, const QString& sha256, qint64 size,
                            const DownloadProgress& progress) {
    if (!release::isHexDigest(sha256)) throw wrongDigest(u"expected digest is malformed"_s);
    if (size < 1) throw LauncherFailure(u"package length is not declared"_s);
    const QString folder = QFileInfo(destination).path();
    if (!QDir().mkpath(folder))
        throw LauncherFailure(u"%1 can't be created"_s.arg(QDir::toNativeSeparators(folder)));

    const auto wrongSize = [size](qint64 got) {
        return LauncherFailure(u"package is %1 bytes, manifest declared %2"_s.arg(got).arg(size));
    };
    PartFile part(destination);
    const TakeBody take = [&](const QByteArray& piece) {
        if (piece.size() > size - part.size()) throw wrongSize(size + 1);
        part.write(piece);
        if (progress) progress(part.size(), size);
    };
    const QNetworkRequest request(url);
    const QString refused = co_await httpGet(request, downloadLimit, take);
    if (!refused.isEmpty()) throw LauncherFailure(u"package download answered "_s + refused);
    if (part.size() != size) throw wrongSize(part.size());
    if (part.digest() != sha256)
        throw wrongDigest(u"got %1, manifest declared %2"_s.arg(part.digest(), sha256));
    co_await onWorker([&part] { part.finish(); });
}

void verifyFile(const QString& path, const QString& sha256) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw LauncherFailure(file);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    if (!hash.addData(&file)) throw LauncherFailure(file);
    const QString digest = QString::fromLatin1(hash.result().toHex());
    if (digest != sha256) {
        throw wrongDigest(
            u"%1 is %2, manifest declared %3"_s.arg(QDir::toNativeSeparators(path), digest, sha256));
    }
}

}  // namespace zeq::install
