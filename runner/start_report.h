#pragma once

#include <QDir>
#include <QFile>

#include "app/core/device_file.h"
#include "app/core/error.h"

namespace zeq {

/// Tells the launcher how this start goes: "preparing" (the shop's data, which may take long), "prepared",
/// "opened", "refused" (another release would refuse, too), "newer data" or "failed".
inline void reportStart(const QByteArray& word) {
    const QString path = QDir::fromNativeSeparators(qEnvironmentVariable("ZEQ_START_REPORT_FILE"));
    if (path.isEmpty()) return;
    // Over the blanks that the launcher has left there: a full disk has room for that.
    QFile file(path);
    const QByteArray line = word.leftJustified(16);
    if (file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly) && file.write(line) == line.size() &&
        file.flush())
        return;
    try {
        DeviceFile(path).write(word);
    } catch (...) {
        reportFailure(std::current_exception(), QStringLiteral("tell the launcher"));
    }
}

}  // namespace zeq
