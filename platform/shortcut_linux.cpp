#include <QFile>

#include "app/core/error.h"
#include "platform/shortcut.h"

namespace zeq {

void createShortcut(const QString& path, const QString& program, const QString&) {
    QFile::remove(path);
    QFile target(program);
    if (!target.link(path)) throw Failure(FailureKind::file, path, target.errorString());
}

}  // namespace zeq
