#pragma once

#include <QCoreApplication>
#include <QThreadPool>

#include "app/core/task.h"

namespace zeq {

/// The threads of `onWorker`. Qt's own pool helps to paint the window, which would wait for what runs there.
QThreadPool& workers();
/// The threads of `onDevice`.
QThreadPool& deviceThreads();

/// Runs `work` on a thread of the pool. It must touch nothing that the main thread changes meanwhile.
template <class Work>
auto onThread(QThreadPool& pool, Work work) -> Task<std::invoke_result_t<Work>> {
    using Result = std::invoke_result_t<Work>;
    if constexpr (std::is_void_v<Result>) {
        auto done = [work = std::move(work)]() mutable {
            work();
            return Done{};
        };
        co_await onThread(pool, std::move(done));
    } else {
        const detail::Delivery<Result> answer;
        pool.start([work = std::make_shared<Work>(std::move(work)), answer] {
            try {
                answer.give(std::make_shared<Result>((*work)()));
            } catch (...) {
                answer.fail(std::current_exception());
            }
        });
        co_return std::move(*co_await answer);
    }
}

template <class Work>
auto onWorker(Work work) {
    return onThread(workers(), std::move(work));
}

/// For what mostly waits for a device. A small PC has two workers, a restaurant more printers, and one that
/// is away is waited for up to a quarter of a minute: nobody could sign in meanwhile.
template <class Work>
auto onDevice(Work work) {
    return onThread(deviceThreads(), std::move(work));
}

/// Frees what has thousands of parts on a worker. The window would wait for it, and most of all for what a
/// worker had made: both share the locks of its memory.
template <class Value>
void freeOnWorker(Value value) {
    if (!QCoreApplication::instance()) return;
    auto* freed = new Value(std::move(value));
    workers().start([freed] { delete freed; });
}

/// What a worker made, for whoever shares it: the last one leaves it to a worker again.
template <class Value>
std::shared_ptr<Value> freedOnWorker(std::unique_ptr<Value> value) {
    return {value.release(), [](Value* last) { freeOnWorker(std::unique_ptr<Value>(last)); }};
}

}  // namespace zeq
