/*
 * Runs flows and ends them. A started task is wrapped so that its exceptions are reported, then
 * becomes the root of a Flow, which is stepped here once and later by the answers it waits for.
 * Whoever asks for the end of a running flow only leaves a mark, and step() does the rest.
 */
#include "app/core/task.h"

#include <QCoreApplication>
#include <algorithm>

#include "app/core/error.h"

namespace zeq {

void Flow::step(std::coroutine_handle<> handle) {
    if (!root_) return;
    // The resumed code may destroy the Flows that hold this flow; the members are still needed
    // after it.
    const auto keep = shared_from_this();
    running_ = true;
    handle.resume();
    running_ = false;
    if (ending_ || root_.done()) end();
}

void Flow::end() {
    if (running_) {
        ending_ = true;
        return;
    }
    // Emptied first: destructors in the frame may come back to end() or ask hasEnded().
    if (const auto root = std::exchange(root_, {})) root.destroy();
}

namespace {

Task<> guarded(Task<> task, QString attempt) {
    try {
        co_await std::move(task);
    } catch (...) {
        reportFailure(std::current_exception(), attempt);
    }
}

Flows& ownerless() {
    static Flows flows;
    return flows;
}

}  // namespace

void Flows::start(Task<> task, QString attempt) {
    std::erase_if(flows_, [](const auto& flow) { return flow->hasEnded(); });
    Task<> root = guarded(std::move(task), std::move(attempt));
    const auto flow = std::make_shared<Flow>();
    // Taken out of the task, whose destructor would otherwise destroy the frame. The flow owns it
    // from here.
    const auto handle = std::exchange(root.handle_, {});
    handle.promise().flow = flow;
    flow->root_ = handle;
    // Listed before its first step, so that endAll() reaches it even from within that step.
    flows_.push_back(flow);
    flow->step(handle);
}

void Flows::endAll() {
    // A flow that ends may start or end others of the same owner.
    while (!flows_.empty()) {
        const auto flow = std::move(flows_.back());
        flows_.pop_back();
        flow->end();
    }
}

bool Flows::anyRunning() const {
    return std::any_of(flows_.begin(), flows_.end(), [](const auto& flow) { return !flow->hasEnded(); });
}

void background(QString attempt, Task<> task) {
    ownerless().start(std::move(task), std::move(attempt));
}

void postToMain(std::function<void()> call) {
    if (auto* application = QCoreApplication::instance()) {
        QMetaObject::invokeMethod(application, std::move(call), Qt::QueuedConnection);
    }
}

Task<> pause(milliseconds time) {
    Pending<Done> over;
    Alarm alarm;
    alarm.set(time, [over] { over.give({}); });
    co_await over;
}

// Gives a task without an answer a value, as Pending can't hold void.
Task<Done> detail::doneAfter(Task<> task) {
    co_await std::move(task);
    co_return Done{};
}

Task<> runFor(Flows& owner, Task<> task) {
    co_await runFor(owner, detail::doneAfter(std::move(task)));
}

}  // namespace zeq
