#pragma once

#include <QString>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <variant>
#include <vector>

#include "app/core/clock.h"

namespace zeq {

/// One running flow: a chain of tasks that wait for each other. It is destroyed between two of its steps,
/// never inside one, whoever asks for its end.
class Flow : public std::enable_shared_from_this<Flow> {
  public:
    void step(std::coroutine_handle<> handle);
    void end();
    bool hasEnded() const { return !root_; }

  private:
    friend class Flows;
    std::coroutine_handle<> root_;
    bool running_ = false;
    bool ending_ = false;
};

namespace detail {

struct PromiseBase {
    std::shared_ptr<Flow> flow;
    std::coroutine_handle<> waiting;
    std::exception_ptr error;

    struct Final {
        bool await_ready() const noexcept { return false; }
        template <class Promise>
        std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> done) noexcept {
            return done.promise().waiting ? done.promise().waiting : std::noop_coroutine();
        }
        void await_resume() const noexcept {}
    };

    std::suspend_always initial_suspend() noexcept { return {}; }
    Final final_suspend() noexcept { return {}; }
    void unhandled_exception() { error = std::current_exception(); }
};

template <class T>
struct Promise : PromiseBase {
    std::optional<T> value;
    template <class Value>
    void return_value(Value&& result) {
        value.emplace(std::forward<Value>(result));
    }
    T take() {
        if (error) std::rethrow_exception(error);
        return std::move(*value);
    }
};

template <>
struct Promise<void> : PromiseBase {
    void return_void() {}
    void take() {
        if (error) std::rethrow_exception(error);
    }
};

}  // namespace detail

/// Work that may wait: the server, a printer, a person at a dialog. It starts when it is awaited or given to
/// `Flows`, and dies with whoever awaits it. A member function may be one; a lambda with captures may not:
/// its captures die first.
template <class T = void>
class [[nodiscard]] Task {
  public:
    struct promise_type : detail::Promise<T> {
        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
    };

    Task(Task&& other) noexcept : handle_(std::exchange(other.handle_, {})) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Task() {
        if (handle_) handle_.destroy();
    }

    struct Awaiter {
        std::coroutine_handle<promise_type> task;
        bool await_ready() const { return false; }
        template <class Promise>
        std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> parent) {
            task.promise().flow = parent.promise().flow;
            task.promise().waiting = parent;
            return task;
        }
        T await_resume() { return task.promise().take(); }
    };
    Awaiter operator co_await() && { return Awaiter{handle_}; }

  private:
    friend class Flows;
    explicit Task(std::coroutine_handle<promise_type> handle) : handle_(handle) {}
    std::coroutine_handle<promise_type> handle_;
};

/// For who starts a task and needs nothing of its answer.
template <class T>
Task<> withoutAnswer(Task<T> task) {
    co_await std::move(task);
}

/// The flows of one owner. They end where they stand when the owner goes: keep this as the owner's last
/// member, so that it goes first.
class Flows {
  public:
    Flows() = default;
    ~Flows() { endAll(); }
    Flows(const Flows&) = delete;

    /// Runs the task up to its first wait, then on the event loop. An exception that leaves it is reported
    /// with `attempt`.
    void start(Task<> task, QString attempt = {});
    template <class T>
    void start(Task<T> task, QString attempt = {}) {
        start(withoutAnswer(std::move(task)), std::move(attempt));
    }
    void endAll();
    bool anyRunning() const;

  private:
    std::vector<std::shared_ptr<Flow>> flows_;
};

/// A flow that belongs to nobody and runs to its end.
void background(QString attempt, Task<> task);
template <class T>
void background(QString attempt, Task<T> task) {
    background(std::move(attempt), withoutAnswer(std::move(task)));
}

/// Runs the function in the event loop of the main thread. May be called on any thread.
void postToMain(std::function<void()> call);

/// An answer that comes later. Copies share it; the first `give` or `fail` counts, from any thread, and is
/// harmless when nobody waits any more. The waiting flow goes on in the event loop, never inside `give`.
template <class T>
class Pending {
    using Result = std::variant<std::monostate, T, std::exception_ptr>;
    struct State {
        Result result;
        std::function<void()> waiting;
    };

  public:
    class Awaiter {
      public:
        explicit Awaiter(std::shared_ptr<State> state) : state_(std::move(state)) {}
        Awaiter(const Awaiter&) = delete;
        ~Awaiter() { state_->waiting = nullptr; }

        bool await_ready() const { return state_->result.index() != 0; }
        template <class Promise>
        void await_suspend(std::coroutine_handle<Promise> handle) {
            state_->waiting = [flow = handle.promise().flow, handle] { flow->step(handle); };
        }
        T await_resume() {
            if (state_->result.index() == 2) std::rethrow_exception(std::get<2>(state_->result));
            return std::get<1>(state_->result);
        }

      private:
        std::shared_ptr<State> state_;
    };

    void give(T value) const { post(std::make_shared<Result>(std::in_place_index<1>, std::move(value))); }
    void fail(std::exception_ptr error) const {
        post(std::make_shared<Result>(std::in_place_index<2>, error));
    }

    Awaiter operator co_await() const { return Awaiter(state_); }

  private:
    void post(std::shared_ptr<Result> result) const {
        postToMain([state = state_, result] {
            if (state->result.index() != 0) return;
            state->result = std::move(*result);
            if (const auto waiting = std::exchange(state->waiting, nullptr)) waiting();
        });
    }

    std::shared_ptr<State> state_ = std::make_shared<State>();
};

struct Done {};

Task<> pause(milliseconds time);

namespace detail {

/// Behind a pointer, so that large answers are moved and not copied. Null: none came in time.
template <class T>
using Delivery = Pending<std::shared_ptr<T>>;

template <class T>
Task<> deliver(Task<T> task, Delivery<T> answer) {
    try {
        answer.give(std::make_shared<T>(co_await std::move(task)));
    } catch (...) {
        answer.fail(std::current_exception());
    }
}

Task<Done> doneAfter(Task<> task);

}  // namespace detail

/// The task's answer, or `fallback` when it takes longer; the task is ended then.
template <class T>
Task<T> withLimit(Task<T> task, milliseconds limit, T fallback) {
    detail::Delivery<T> answer;
    Alarm alarm;
    alarm.set(limit, [answer] { answer.give(nullptr); });
    Flows flows;
    flows.start(detail::deliver(std::move(task), answer));
    const auto result = co_await answer;
    if (result) co_return std::move(*result);
    co_return fallback;
}

/// All answers, in the order of the tasks, which run side by side. The first error ends the others.
template <class T>
Task<std::vector<T>> together(std::vector<Task<T>> tasks) {
    std::vector<detail::Delivery<T>> answers(tasks.size());
    Flows flows;
    for (size_t i = 0; i < tasks.size(); ++i)
        flows.start(detail::deliver(std::move(tasks[i]), answers[i]));
    std::vector<T> results;
    for (const auto& answer : answers)
        results.push_back(std::move(*co_await answer));
    co_return results;
}

/// A task that runs from now on, whose answer is awaited later, once. It ends with this object.
template <class T>
class Started {
  public:
    explicit Started(Task<T> task) { flows_->start(detail::deliver(std::move(task), answer_)); }
    Task<T> answer() { co_return std::move(*co_await answer_); }

  private:
    detail::Delivery<T> answer_;
    std::unique_ptr<Flows> flows_ = std::make_unique<Flows>();
};

/// The task's answer. The task belongs to `owner`, and goes on when whoever asked for it has gone.
template <class T>
Task<T> runFor(Flows& owner, Task<T> task) {
    const detail::Delivery<T> answer;
    owner.start(detail::deliver(std::move(task), answer));
    co_return std::move(*co_await answer);
}
Task<> runFor(Flows& owner, Task<> task);

}  // namespace zeq
