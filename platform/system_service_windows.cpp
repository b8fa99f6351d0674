/*
 * Starts the service through sc.exe with raised rights, named by its full path under the Windows
 * folder.
 */
#include "app/core/literals.h"
#include "platform/elevation.h"
#include "platform/system_service.h"

namespace zeq {

void startSystemService(const QString& name) {
    runElevated(qEnvironmentVariable("SystemRoot", u"C:/Windows"_s) + u"/System32/sc.exe"_s,
                {u"start"_s, name});
}

}  // namespace zeq
