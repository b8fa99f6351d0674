/*
 * Has systemctl start the service, and throws a Failure with the command's own account if that
 * didn't succeed.
 */
#include "app/core/error.h"
#include "app/core/literals.h"
#include "platform/command.h"
#include "platform/system_service.h"

namespace zeq {

void startSystemService(const QString& name) {
    const CommandResult started = runCommand(u"systemctl"_s, {u"start"_s, name});
    if (!started.succeeded()) throw Failure(FailureKind::device, u"start "_s + name, started.failure);
}

}  // namespace zeq
