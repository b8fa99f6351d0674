/*
 * Names the folder for the till's files and keeps the one table of files that stay in memory.
 * dataFolder puts the profile into the path as it is, so it should have come through
 * tillProfileFrom.
 */
#include "app/core/data_folder.h"

#include <QDir>
#include <QStandardPaths>

#include "app/core/error.h"
#include "app/core/text.h"

namespace zeq {

std::optional<QString> tillProfileFrom(const QString& text) {
    // Without dots and slashes a profile can't lead out of its folder. "Till 2" is refused for its
    // capital and its blank.
    static const QRegularExpression form(u"[a-z0-9-]{1,20}"_s);
    const QString profile = text.trimmed();
    return matchesWhole(form, profile) ? std::optional(profile) : std::nullopt;
}

QString dataFolder(const std::optional<QString>& profile) {
    QString folder = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
    if (folder.isEmpty())
        throw Failure(FailureKind::file, u"find the data folder"_s, u"the system names none"_s);
    if (profile) folder += u"/profiles/"_s + *profile;
    QDir().mkpath(folder);
    return folder;
}

const QString& memoryFolder() {
    static const QString folder = u":memory:"_s;
    return folder;
}

QHash<QString, QByteArray>& memoryFiles() {
    static QHash<QString, QByteArray> files;
    return files;
}

bool isInMemory(const QString& path) {
    return path.startsWith(memoryFolder());
}

}  // namespace zeq
