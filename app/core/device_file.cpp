/*
 * Reads and writes one small file, kept either on disk or, for paths that isInMemory picks out, in
 * a shared map. The text and JSON methods go through read and write, so both kinds of storage
 * serve them alike. Reading answers none on trouble, while writing and removing throw a Failure.
 */
#include "app/core/device_file.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include "app/core/data_folder.h"
#include "app/core/literals.h"
#include "app/core/save_whole.h"

namespace zeq {

std::optional<QByteArray> DeviceFile::read() const {
    if (isInMemory(path_)) {
        const auto found = memoryFiles().constFind(path_);
        return found == memoryFiles().cend() ? std::nullopt : std::optional(*found);
    }
    QFile file(path_);
    if (!openToRead(file)) return {};
    const QByteArray content = file.readAll();
    // readAll hands back what it got even when it broke off, so only the error state tells a whole
    // file from a part.
    return file.error() == QFile::NoError ? std::optional(content) : std::nullopt;
}

void DeviceFile::write(const QByteArray& content) const {
    if (isInMemory(path_)) {
        memoryFiles()[path_] = content;
        return;
    }
    // QSaveFile doesn't make missing folders.
    QDir().mkpath(QFileInfo(path_).path());
    QSaveFile file(path_);
    const auto close = [this](QSaveFile& fresh) {
        return readers_ == Readers::everybody || fresh.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
    };
    if (!saveWhole(file, content, close))
        throw Failure(FailureKind::file, u"write "_s + path_, file.errorString());
}

void DeviceFile::remove() const {
    memoryFiles().remove(path_);
    if (QFile::exists(path_) && !QFile::remove(path_)) {
        throw Failure(FailureKind::file, u"remove "_s + path_, u"the file stays"_s);
    }
}

QString DeviceFile::readText() const {
    return QString::fromUtf8(read().value_or(QByteArray())).trimmed();
}

std::optional<Json> DeviceFile::readJson() const {
    const auto content = read();
    return content ? parseJson(*content) : std::nullopt;
}

void DeviceFile::writeJson(const Json& value) const {
    // A missing or empty file has size 0 and holds nothing worth setting aside.
    if (QFileInfo(path_).size() > 0 && !readJson()) {
        const QString aside = path_ + u".damaged"_s;
        // QFile::rename won't replace an existing file, so an earlier damaged copy has to go
        // first.
        QFile::remove(aside);
        if (!QFile::rename(path_, aside))
            throw Failure(FailureKind::file, u"set aside "_s + path_, u"it is damaged"_s);
    }
    write(jsonBytes(value));
}

}  // namespace zeq
