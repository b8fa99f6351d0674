#pragma once

#include <QStringList>

#include "launcher/core/layout.h"

namespace zeq::launch {

/// The server and the release key that count, and what the log says about them.
struct ReleasePlan {
    QString serverUrl;
    QString key;
    QStringList notes;
};
/// A key that the launcher was built with counts before the one in launcher.json.
ReleasePlan planFrom(const install::Config& config, const QString& builtInKey);

}  // namespace zeq::launch
