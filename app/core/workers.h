#pragma once

#include <QThreadPool>

#include "app/core/task.h"

namespace zeq {

/// The threads of `onWorker`. Qt's own pool helps to paint the window, which would wait for what runs there.
QThreadPool& workers();
/// The threads of `onDevice`.
QThreadPool& deviceThreads();

/// Like `onWorker`, for what mostly waits for a device. A small PC has two workers, a restaurant more
/// printers, and one that is away is waited for up to a quarter of a minute: nobody could sign in meanwhile.
template <class Work>
auto onDevice(Work work) -> Task<std::invoke_result_t<Work>> {
    const Pending<std::invoke_result_t<Work>> answer;
    deviceThreads().start([work = std::move(work), answer]() mutable {
        try {
            answer.give(work());
        } catch (...) {
            answer.fail(std::current_exception());
        }
    });
    co_return co_await answer;
}

}  // namespace zeq
