#pragma once

#include <QDir>

#include "app/core/device_file.h"
#include "app/core/error.h"

namespace zeq {

/// Tells the launcher how this start went: "opened", "refused" (another release would refuse, too), "newer
/// data" or "failed".
inline void reportStart(const QByteArray& word) {
    const QString path = QDir::fromNativeSeparators(qEnvironmentVariable("ZEQ_START_REPORT_FILE"));
    if (path.isEmpty()) return;
    try {
        DeviceFile(path).write(word);
    } catch (...) {
        reportFailure(std::current_exception(), QStringLiteral("tell the launcher"));
    }
}

}  // namespace zeq
