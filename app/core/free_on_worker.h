#pragma once

#include <QCoreApplication>
#include <utility>

#include "app/core/task.h"

namespace zeq {

/// Frees what has thousands of parts on a thread of the pool. The window would wait for it, and most of all
/// for what a worker had made: both share the locks of its memory.
template <class Value>
void freeOnWorker(Value value) {
    if (!QCoreApplication::instance()) return;
    auto* freed = new Value(std::move(value));
    detail::runOnWorker([freed] { delete freed; });
}

}  // namespace zeq
