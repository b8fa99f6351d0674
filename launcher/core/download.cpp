#include "launcher/core/download.h"

#include <QCryptographicHash>
#include <QDir>

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "launcher/core/failure.h"
#include "launcher/core/http.h"
#include "launcher/core/manifest.h"
#include "platform/disk.h"

namespace zeq::install {

namespace {

constexpr HttpLimit silenceLimit{30s, true};
constexpr auto breath = 1s;

LauncherFailure wrongDigest(const QString& detail) {
    return LauncherFailure(u"package digest does not match the manifest: "_s + detail, Cause::digestMismatch);
}

/// The package while it comes in. What has come stays for the next attempt, under a name that belongs to the
/// digest.
class PartFile {
  public:
    PartFile(const QString& destination, const QString& sha256, qint64 wanted)
        : destination_(destination),
          sha256_(sha256),
          wanted_(wanted),
          file_(u"%1.%2.part"_s.arg(destination, sha256.left(16))) {}

    void open() {
        if (!file_.open(QIODevice::ReadWrite | QIODevice::Unbuffered)) throw LauncherFailure(file_);
        if (file_.size() > wanted_ || !hash_.addData(&file_)) return restart();
        size_ = file_.size();
    }
    void restart() {
        if (!file_.resize(0) || !file_.seek(0)) throw LauncherFailure(file_);
        hash_.reset();
        size_ = 0;
    }
    void write(const QByteArray& piece) {
        if (piece.size() > wanted_ - size_) throw wrongSize(wanted_ + 1);
        if (file_.write(piece) != piece.size()) throw LauncherFailure(file_);
        hash_.addData(piece);
        size_ += piece.size();
    }

    qint64 size() const { return size_; }

    void finish() {
        if (size_ != wanted_) throw wrongSize(size_);
        const QString digest = QString::fromLatin1(hash_.result().toHex());
        if (digest != sha256_) throw wrongDigest(u"got %1, manifest declared %2"_s.arg(digest, sha256_));
        if (!flushToDisk(file_)) throw LauncherFailure(file_);
        // Windows renames no open file.
        file_.close();
        if (!replaceFile(file_.fileName(), destination_))
            throw LauncherFailure(u"%1 can't be replaced"_s.arg(QDir::toNativeSeparators(destination_)));
    }
    void remove() { file_.remove(); }

  private:
    LauncherFailure wrongSize(qint64 got) const {
        return LauncherFailure(u"package is %1 bytes, manifest declared %2"_s.arg(got).arg(wanted_));
    }

    QString destination_, sha256_;
    qint64 wanted_;
    QFile file_;
    QCryptographicHash hash_{QCryptographicHash::Sha256};
    qint64 size_ = 0;
};

/// One attempt. None: what is missing came, or the line broke; else the reason why going on makes no sense.
class Exchange {
  public:
    Exchange(const QUrl& url, PartFile& part, qint64 size, const DownloadProgress& progress)
        : url_(url), part_(part), size_(size), progress_(progress) {}

    Task<> carryOut() {
        QNetworkRequest request(url_);
        request.setRawHeader("Accept-Encoding", "identity");
        const qint64 before = part_.size();
        if (before > 0) request.setRawHeader("Range", "bytes=" + QByteArray::number(before) + '-');
        const TakeBody take = [this, begun = false](const QByteArray& piece, bool continued) mutable {
            if (!begun && !continued) part_.restart();
            begun = true;
            keep(piece);
        };
        const QString refused = co_await httpGet(request, silenceLimit, take);
        if (refused.isEmpty()) co_return;
        broken = true;
        throw LauncherFailure(u"package download answered "_s + refused);
    }

    /// The part is of no use any more.
    bool broken = false;

  private:
    void keep(const QByteArray& piece) {
        try {
            part_.write(piece);
        } catch (...) {
            broken = true;
            throw;
        }
        if (progress_) progress_(part_.size(), size_);
    }

    QUrl url_;
    PartFile& part_;
    qint64 size_;
    const DownloadProgress& progress_;
};

}  // namespace

Task<> downloadWithProgress(const QUrl& url, const QString& destination, const QString& sha256, qint64 size,
                            const DownloadProgress& progress) {
    if (!release::isHexDigest(sha256)) throw wrongDigest(u"expected digest is malformed"_s);
    if (size < 1) throw LauncherFailure(u"package length is not declared"_s);
    const QString folder = QFileInfo(destination).path();
    if (!QDir().mkpath(folder))
        throw LauncherFailure(u"%1 can't be created"_s.arg(QDir::toNativeSeparators(folder)));

    PartFile part(destination, sha256, size);
    co_await onWorker([&part] { part.open(); });
    // A line that breaks is taken up again as long as it brings something.
    for (qint64 most = part.size(); part.size() < size; most = part.size()) {
        Exchange exchange(url, part, size, progress);
        std::exception_ptr failure;
        try {
            co_await exchange.carryOut();
            // A server that ends before the end has no more to give.
            if (part.size() < size) break;
        } catch (const Failure&) {
            failure = std::current_exception();
        }
        if (!failure) continue;
        if (exchange.broken) part.remove();
        if (exchange.broken || part.size() <= most) std::rethrow_exception(failure);
        co_await pause(breath);
    }
    try {
        co_await onWorker([&part] { part.finish(); });
    } catch (const Failure&) {
        part.remove();
        throw;
    }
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
