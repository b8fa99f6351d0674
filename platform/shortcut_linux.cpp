#include <QFile>

#include "app/core/error.h"
#include "platform/shortcut.h"

namespace zeq {

void createShortcut(const QString& path, const QString& program, const QString&) {
    QFile::remove(path);
    QFile target(program);
    if (!target.link(path)) throw Failure(FailureKind::file, path, target.errorString());
}

// A desktop pins what its own list of programs holds.
void pinAs(quintptr, const QString&, const QString&) {}

}  // namespace zeq
