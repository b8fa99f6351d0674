#pragma once

#include <functional>

#include "launcher/core/download.h"
#include "launcher/core/layout.h"
#include "launcher/core/release_client.h"

namespace zeq::launch {

/// Told while a person waits.
struct Progress {
    install::DownloadProgress downloading;
    std::function<void()> installing;
    /// Whether an older release is there to fall back to.
    std::function<void(bool fallback)> failed;
    /// The till takes long to open.
    std::function<void()> opening;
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
    /// A release that never opened here is given up after it. It counts from the last sign of life.
    milliseconds openingLimit = 60s;
};

/// Versions, or empty.
struct Outcome {
    /// None when another launcher is opening the till.
    QString started;
    QString swapped;
    bool rolledBack = false;
};

/// One start of the till: puts the release that the shop agreed to in place when its package has come, starts
/// the terminal and waits until it has opened; another release takes the place of one that doesn't. It waits
/// for the server only when no release is there. Throws only when no till could be opened.
Task<Outcome> run(const Plan& plan);

}  // namespace zeq::launch
