#pragma once

#include <QPointer>
#include <QWidget>
#include <functional>
#include <memory>

#include "app/core/task.h"

namespace zeq {

/// What a press, a key or a timer does: a plain function, or one that returns a task, whose answer counts for
/// nothing. Give a lambda that calls a member coroutine (`[this] { return save(); }`), never a lambda that is
/// one.
class Work {
  public:
    Work() = default;
    Work(std::nullptr_t) {}
    template <class Function>
    requires std::invocable<Function&> Work(Function function) {
        using Result = std::invoke_result_t<Function&>;
        if constexpr (std::is_same_v<Result, Task<>>) {
            start_ = std::move(function);
        } else if constexpr (requires(Result result) { withoutAnswer(std::move(result)); }) {
            start_ = [function = std::move(function)]() mutable { return withoutAnswer(function()); };
        } else {
            start_ = [function = std::move(function)]() mutable { return atOnce(function); };
        }
    }

    explicit operator bool() const { return static_cast<bool>(start_); }
    Task<> start() const { return start_(); }

  private:
    static Task<> atOnce(std::function<void()> function) {
        function();
        co_return;
    }
    std::function<Task<>()> start_;
};

/// What a person is told when something that they started went wrong.
QString failureText(std::exception_ptr error);

/// The one wrapper around everything that a person starts: ignored while it runs, its owner told when it
/// begins and ends, exceptions turned into a notice, free again on every way out. The run dies with its
/// owner.
class Action {
  public:
    explicit Action(QWidget* owner, std::function<void()> changed = {});
    ~Action();
    Action(const Action&) = delete;

    /// False: it is still running, and nothing happens. `attempt` names it in reports.
    bool run(const Work& work, const QString& attempt = {});
    bool isRunning() const;

  private:
    struct State {
        QPointer<QWidget> owner;
        std::function<void()> changed;
        bool running = false;
        void set(bool on);
    };
    static Task<> carryOut(std::shared_ptr<State> state, Work work, QString attempt);

    std::shared_ptr<State> state_;
    Flows flows_;
};

/// For what takes no time and counts each time, such as a tap on "+" or a scan: its errors end as an
/// Action's.
void attempt(QWidget* owner, const QString& name, const std::function<void()>& call);

}  // namespace zeq
