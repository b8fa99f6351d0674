#pragma once

#include <QSaveFile>

namespace zeq {

/// Puts the content in place of the opened file's; false: there stands what stood there. By itself QSaveFile
/// leaves an empty file on a full disk.
inline bool saveWhole(QSaveFile& file, const QByteArray& content) {
    return file.write(content) == content.size() && file.flush() && file.commit();
}

}  // namespace zeq
