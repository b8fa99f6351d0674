#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QTimer>
#include <stdexcept>

#include "app/core/task.h"
#include "tests/support/in_vain.h"

namespace zeq {

/// Lets everything happen that is already on its way.
inline void settle() {
    for (int turn = 0; turn < 20; ++turn) {
        QCoreApplication::sendPostedEvents();
        QCoreApplication::processEvents();
    }
}

/// Runs the event loop until it is so. Only tests may block like this; a test ends with the first wait that
/// was in vain, and says what for.
template <class Condition>
void until(Condition isSo, const QString& what = QStringLiteral("it")) {
    // A busy machine takes its time.
    const QDeadlineTimer end(2min);
    // Windows sends what was posted and then sleeps until there is more: the last event must not be the last.
    QTimer pulse;
    pulse.start(20);
    while (!isSo()) {
        if (end.hasExpired()) {
            const QString shown = whatIsShown ? QStringLiteral("; shown: ") + whatIsShown() : QString();
            throw std::runtime_error(what.toStdString() + " did not become so within two minutes" +
                                     shown.toStdString());
        }
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
}

/// The task's answer. `until` runs the event loop until it is there.
template <class T, class Until>
T waitFor(Task<T> task, Until until) {
    std::optional<T> result;
    std::exception_ptr error;
    bool over = false;
    struct Catch {
        static Task<> run(Task<T> task, std::optional<T>* result, std::exception_ptr* error, bool* over) {
            try {
                *result = co_await std::move(task);
            } catch (...) {
                *error = std::current_exception();
            }
            *over = true;
        }
    };
    Flows flows;
    flows.start(Catch::run(std::move(task), &result, &error, &over));
    until([&over] { return over; });
    if (error) std::rethrow_exception(error);
    return std::move(*result);
}
template <class T>
T waitFor(Task<T> task) {
    return waitFor(std::move(task), [](auto isOver) { until(isOver); });
}
inline void waitFor(Task<> task) {
    waitFor(detail::doneAfter(std::move(task)));
}

}  // namespace zeq
