/*
 * Reads, writes and lists files, so that launcher tests can compare whole contents and folders.
 */
#pragma once

#include <QDir>
#include <QDirIterator>
#include <QFile>

namespace zeq {

// A file that cannot be opened reads as empty, just like one without content.
inline QByteArray readFile(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// Makes missing folders first, and ends the whole test run if the content can't be written
// completely.
inline void writeFile(const QString& path, const QByteArray& content) {
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
        qFatal("%s", qPrintable(path));
}

/// Every file and folder below, in order.
inline QStringList treeOf(const QString& folder) {
    QStringList tree;
    for (QDirIterator all(folder, QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot,
                          QDirIterator::Subdirectories);
         all.hasNext();) {
        tree << QDir(folder).relativeFilePath(all.next());
    }
    // The iterator promises no order, and the tests compare whole lists.
    tree.sort();
    return tree;
}

}  // namespace zeq
