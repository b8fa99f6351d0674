#include "app/core/device_file.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

#include "app/core/data_folder.h"
#include "app/core/literals.h"

namespace zeq {

DeviceFile::DeviceFile(QString path, Readers readers) : path_(std::move(path)), readers_(readers) {
    if (isInMemory(path_)) memory_ = std::make_shared<std::optional<QByteArray>>();
}

std::optional<QByteArray> DeviceFile::read() const {
    if (memory_) return *memory_;
    QFile file(path_);
    if (!file.open(QIODevice::ReadOnly)) return {};
    const QByteArray content = file.readAll();
    return file.error() == QFile::NoError ? std::optional(content) : std::nullopt;
}

void DeviceFile::write(const QByteArray& content) const {
    if (memory_) {
        *memory_ = content;
        return;
    }
    QDir().mkpath(QFileInfo(path_).path());
    QSaveFile file(path_);
    const auto close = [&] {
        return readers_ == Readers::everybody || file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
    };
    if (!file.open(QIODevice::WriteOnly) || !close() || file.write(content) != content.size() ||
        !file.commit()) {
        throw Failure(FailureKind::file, u"write "_s + path_, file.errorString());
    }
}

void DeviceFile::remove() const {
    if (memory_) memory_->reset();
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
    if (QFileInfo(path_).size() > 0 && !readJson()) {
        const QString aside = path_ + u".damaged"_s;
        QFile::remove(aside);
        if (!QFile::rename(path_, aside))
            throw Failure(FailureKind::file, u"set aside "_s + path_, u"it is damaged"_s);
    }
    write(jsonBytes(value));
}

}  // namespace zeq
