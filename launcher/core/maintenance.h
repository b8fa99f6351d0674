#pragma once

#include "launcher/core/layout.h"
#include "launcher/core/release_client.h"

namespace zeq::launch {

/// Writes the server into launcher.json and keeps its release key. Throws.
void setServer(const install::Layout& root, const QString& url);

/// What the server offers and what is installed, line by line.
Task<QString> checkReport(const install::Layout& root, const release::Client& client);

/// Puts the installed version into Windows' list of programs. Throws.
void syncDisplayVersion(const install::Layout& root);

}  // namespace zeq::launch
