#pragma once

#include <QSaveFile>
#include <QThread>

namespace zeq {

/// Puts the content in place of the file's; false: there stands what stood there. By itself QSaveFile leaves
/// an empty file on a full disk. `prepare` gets the new file before anybody can read it.
template <class Prepare>
bool saveWhole(QSaveFile& file, const QByteArray& content, Prepare prepare) {
    // On Windows nobody replaces a file that another program reads. A virus scanner or a backup does so for a
    // second.
    constexpr int attempts = 20, pauseMs = 50;
    for (int i = 0;; ++i) {
        const bool isSaved = file.open(QIODevice::WriteOnly) && prepare(file) &&
                             file.write(content) == content.size() && file.flush() && file.commit();
        if (isSaved || file.error() != QFileDevice::RenameError || i == attempts) return isSaved;
        QThread::msleep(pauseMs);
    }
}

inline bool saveWhole(QSaveFile& file, const QByteArray& content) {
    return saveWhole(file, content, [](QSaveFile&) { return true; });
}

}  // namespace zeq
