#include "launcher/core/failure.h"

#include <QDir>
#include <QFileInfo>

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/core/save_whole.h"
#include "platform/disk.h"

namespace zeq {

namespace {

/// A disk that takes a part only gives no error of its own.
bool isFull(const QFileDevice& file) {
    return file.error() == QFileDevice::NoError || file.errorString() == fullDiskText();
}

Cause causeOf(const QFileDevice& file) {
    if (isFull(file)) return Cause::diskFull;
    // Qt tells a refused "open" only in its text, and a refused replacement in one of its own.
    const QFileInfo present(file.fileName());
    if (file.error() == QFileDevice::PermissionsError || file.errorString() == deniedText() ||
        (present.exists() && !present.isWritable()))
        return Cause::noPermission;
    return present.exists() ? Cause::other : Cause::missingFile;
}

QString reasonOf(const QFileDevice& file) {
    return isFull(file) ? u"the disk is full"_s : file.errorString();
}

}  // namespace

LauncherFailure::LauncherFailure(QString text, Cause cause)
    : Failure(FailureKind::state, {}, std::move(text)), cause_(cause) {}

LauncherFailure::LauncherFailure(const QString& sentence, const Failure& failure)
    : Failure(failure.kind(), {}, sentence.arg(QString::fromUtf8(failure.what()))),
      cause_(causeOf(failure)) {}

LauncherFailure::LauncherFailure(const QFileDevice& file)
    : Failure(FailureKind::file, {}, QDir::toNativeSeparators(file.fileName()) + u": "_s + reasonOf(file)),
      cause_(causeOf(file)) {}

QByteArray readWhole(const QString& path) {
    QFile file(path);
    if (!openToRead(file)) throw LauncherFailure(file);
    return file.readAll();
}

Cause causeOf(const std::exception& failure) {
    const auto* known = dynamic_cast<const LauncherFailure*>(&failure);
    return known ? known->cause() : Cause::other;
}

QString quoted(const QString& text) {
    return jsonText(Json(text));
}

}  // namespace zeq
