/*
 * Takes user 0, root, for the administrator, and refuses every elevated start with a Failure.
 */
#include <unistd.h>

#include <QFileInfo>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "platform/elevation.h"

namespace zeq {

bool isElevated() {
    // The effective user counts, so a program started through sudo is elevated, too.
    return geteuid() == 0;
}

bool belongsToAdministrators(const QString& path) {
    return QFileInfo(path).ownerId() == 0;
}

void runElevated(const QString& program, const QStringList&) {
    throw Failure(FailureKind::device, {},
                  u"could not start %1 as Administrator: there is none here"_s.arg(program));
}

}  // namespace zeq
