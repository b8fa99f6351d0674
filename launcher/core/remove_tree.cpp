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
    // Windows removes a link to a folder as a folder.
    if (entry.isSymLink()) return removeFile(path) || QDir().rmdir(path);
    if (!entry.isDir()) return removeFile(path);
    bool all = true;
    const auto everything = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    for (const QFileInfo& inner : QDir(path).entryInfoList(everything))
        all = removeEntry(inner) && all;
    return all && QDir().rmdir(path);
}

}  // namespace

bool removeTree(const QString& folder) {
    const QFileInfo entry(folder);
    const bool isThere = entry.exists() || entry.isSymLink() || entry.isJunction();
    return !isThere || removeEntry(entry);
}

}  // namespace zeq::install
