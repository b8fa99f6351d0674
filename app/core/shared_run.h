#pragma once

#include <functional>
#include <vector>

#include "app/core/task.h"

namespace zeq {

namespace detail {

inline Task<Done> doneAfter(Task<> task) {
    co_await std::move(task);
    co_return Done{};
}

}  // namespace detail

/// The task's answer; it belongs to `owner`, and goes on when whoever asked for it has gone.
template <class T>
Task<T> runFor(Flows& owner, Task<T> task) {
    Pending<std::optional<T>> answer;
    owner.start(detail::deliver(std::move(task), answer));
    std::optional<T> result = co_await answer;
    co_return std::move(*result);
}
inline Task<> runFor(Flows& owner, Task<> task) {
    co_await runFor(owner, detail::doneAfter(std::move(task)));
}

/// Work that runs once at a time: whoever asks for it meanwhile gets the same answer, or the same error.
template <class T>
class SharedRun {
  public:
    explicit SharedRun(std::function<Task<T>()> work) : work_(std::move(work)) {}

    Task<T> operator()() {
        Pending<T> answer;
        waiting_.push_back(answer);
        if (waiting_.size() == 1) flows_.start(run());
        co_return co_await answer;
    }
    bool isRunning() const { return !waiting_.empty(); }

  private:
    Task<> run() {
        try {
            const T result = co_await work_();
            for (const auto& answer : std::exchange(waiting_, {}))
                answer.give(result);
        } catch (...) {
            for (const auto& answer : std::exchange(waiting_, {}))
                answer.fail(std::current_exception());
        }
    }

    std::function<Task<T>()> work_;
    std::vector<Pending<T>> waiting_;
    Flows flows_;
};

}  // namespace zeq
