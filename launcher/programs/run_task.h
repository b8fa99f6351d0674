#pragma once

#include <QCoreApplication>

#include "app/core/error.h"
#include "app/core/task.h"

namespace zeq {

inline Task<> exitWith(Task<int> task) {
    int code = 1;
    try {
        code = co_await std::move(task);
    } catch (...) {
        reportFailure(std::current_exception(), QStringLiteral("main"));
    }
    // Nothing can leave an event loop that hasn't begun.
    postToMain([code] { QCoreApplication::exit(code); });
}

/// Runs a program that is one flow, and gives its exit code.
inline int runTask(Task<int> task) {
    Flows flows;
    flows.start(exitWith(std::move(task)));
    return QCoreApplication::exec();
}

}  // namespace zeq
