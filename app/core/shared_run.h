#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "app/core/task.h"

namespace zeq {

/// Work of which one run goes at a time: who asks meanwhile gets that run's answer. A run belongs to this
/// object and goes on when those who asked for it have gone.
template <class T>
class SharedRun {
  public:
    explicit SharedRun(std::function<Task<T>()> work) : work_(std::move(work)) {}

    Task<T> run() {
        const Pending<T> answer;
        waiting_.push_back(answer);
        start();
        co_return co_await answer;
    }
    void start() {
        if (!isRunning()) flows_.start(carryOut());
    }
    bool isRunning() const { return flows_.anyRunning(); }

  private:
    Task<> carryOut() {
        std::exception_ptr error;
        std::optional<T> result;
        try {
            result = co_await work_();
        } catch (...) {
            error = std::current_exception();
        }
        const auto waiting = std::exchange(waiting_, {});
        if (error && waiting.empty()) std::rethrow_exception(error);
        for (const auto& answer : waiting)
            error ? answer.fail(error) : answer.give(*result);
    }

    std::function<Task<T>()> work_;
    std::vector<Pending<T>> waiting_;
    Flows flows_;
};

}  // namespace zeq
