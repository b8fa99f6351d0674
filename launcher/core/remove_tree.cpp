#include "launcher/core/remove_tree.h"

#include <QDir>

namespace zeq::install {

namespace {

bool removeFile(const QString& path) {
    // Windows keeps files that are only for reading.
    return QFile::remove(path) ||
           (QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner) && QFile::remove(path));
}

bool removeEntry(const QFileInfo& entry) {
    const QString path = entry.filePath();
    if (entry.isJunction()) return QDir().rmdir(path);
    if (entry.isSymLink() || !entry.isDir()) return removeFile(path);
    bool all = true;
    const auto everything = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    for (const QFileInfo& inner : QDir(path).entryInfoList(everything))
        all = removeEntry(inner) && all;
    return all && QDir().rmdir(path);
}

}  // namespace

bool removeTree(const QString& folder) {
    const QFileInfo entry(folder);
    return (!entry.exists() && !entry.isSymLink()) || removeEntry(entry);
}

}  // namespace zeq::install
