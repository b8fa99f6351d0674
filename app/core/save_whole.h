#pragma once

#include <QSaveFile>
#include <QThread>

namespace zeq {

/// On Windows nobody opens or replaces a file that another program keeps to itself. A virus scanner or a
/// backup does so for a second.
constexpr int heldFileAttempts = 20, heldFilePauseMs = 50;

/// Opens the file to be read. False: it is missing, or can't be read.
inline bool openToRead(QFile& file) {
    for (int i = 0;; ++i) {
        if (file.open(QIODevice::ReadOnly)) return true;
        if (!file.exists() || i == heldFileAttempts) return false;
        QThread::msleep(heldFilePauseMs);
    }
}

/// Puts the content in place of the file's; false: there stands what stood there. By itself QSaveFile leaves
/// an empty file on a full disk. `prepare` gets the new file before anybody can read it.
template <class Prepare>
bool saveWhole(QSaveFile& file, const QByteArray& content, Prepare prepare) {
    for (int i = 0;; ++i) {
        const bool isSaved = file.open(QIODevice::WriteOnly) && prepare(file) &&
                             file.write(content) == content.size() && file.flush() && file.commit();
        if (isSaved || file.error() != QFileDevice::RenameError || i == heldFileAttempts) return isSaved;
        QThread::msleep(heldFilePauseMs);
    }
}

inline bool saveWhole(QSaveFile& file, const QByteArray& content) {
    return saveWhole(file, content, [](QSaveFile&) { return true; });
}

}  // namespace zeq
