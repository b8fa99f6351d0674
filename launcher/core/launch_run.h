#pragma once

#include <functional>

#include "launcher/core/download.h"
#include "launcher/core/layout.h"
#include "launcher/core/release_client.h"

namespace zeq::launch {

/// Told while a release is being installed.
struct Progress {
    install::DownloadProgress downloading;
    std::function<void()> installing;
    /// Whether an older release is there to fall back to.
    std::function<void(bool fallback)> failed;
};

struct Plan {
    install::Layout root;
    release::Client client;
    std::function<void(const QString& line)> log;
    Progress progress;
    /// The server that the terminal is told; empty: it keeps its own.
    QString apiUrl;
    /// Takes the offered release without the shop's consent.
    bool forceUpdate = false;
};

/// Versions, or empty.
struct Outcome {
    QString started;
    QString swapped;
    bool rolledBack = false;
};

/// One start of the till: takes the offered release when the shop agreed to it or nothing is installed, then
/// starts the terminal, and the previous release when the current one doesn't start. Throws only when no till
/// could be started.
Task<Outcome> run(const Plan& plan);

}  // namespace zeq::launch
