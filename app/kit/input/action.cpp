/*
 * Runs what a person starts, one run at a time per Action, and turns exceptions into a report and
 * a notice. run() hands carryOut() to flows_, and both share State, so the coroutine can still use
 * it after the Action has gone.
 */
#include "app/kit/input/action.h"

#include "app/core/barred.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

QString failureText(std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const Barred& barred) {
        return barred.text();
    } catch (const Failure& failure) {
        // Other kinds of failure leave the handler and reach the general text below.
        if (failure.kind() == FailureKind::person) return signInFirstText;
        if (failure.kind() == FailureKind::database) return notSavedText;
    } catch (...) {
    }
    return u"Үйлдэл амжилтгүй боллоо. Дахин оролдоно уу."_s;
}

static void tell(std::exception_ptr error, const QString& attempt, const QWidget* owner) {
    reportFailure(error, attempt);
    if (owner) showNotice(owner, failureText(error), {.isError = true});
}

void Action::State::set(bool on) {
    running = on;
    if (changed) changed();
}

Action::Action(QWidget* owner, std::function<void()> changed) : state_(std::make_shared<State>()) {
    state_->owner = owner;
    state_->changed = std::move(changed);
}

Action::~Action() {
    // The callback may point into the owner, which is ending, while a run that is being torn down
    // still calls set(false).
    state_->changed = nullptr;
}

bool Action::isRunning() const {
    return state_->running;
}

bool Action::run(const Work& work, const QString& attempt) {
    if (state_->running || !work) return false;
    // The work may end the owner, and this with it.
    flows_.start(carryOut(state_, work, attempt));
    return true;
}

Task<> Action::carryOut(std::shared_ptr<State> state, Work work, QString attempt) {
    // Its destructor runs on every way out, also when the suspended coroutine is destroyed, so
    // running can't stay true.
    struct Free {
        State& state;
        ~Free() { state.set(false); }
    };
    state->set(true);
    const Free free{*state};
    std::exception_ptr error;
    try {
        co_await work.start();
    } catch (...) {
        error = std::current_exception();
    }
    if (error) tell(error, attempt, state->owner);
}

void attempt(QWidget* owner, const QString& name, const std::function<void()>& call) {
    // The call may delete the owner. The failure is then still reported, but no notice is shown.
    const QPointer<QWidget> alive(owner);
    try {
        call();
    } catch (...) {
        tell(std::current_exception(), name, alive);
    }
}

}  // namespace zeq
