#pragma once

#include <QString>
#include <optional>

#include "app/core/error.h"
#include "app/core/task.h"

namespace zeq {

/// A check before the payment didn't answer in time. `check` is the phrase that its message begins with.
class PayStepTimeout : public Failure {
  public:
    explicit PayStepTimeout(QString check);
    const QString& check() const { return check_; }

  private:
    QString check_;
};

/// The checks before a payment: each has a time limit, and how long it took stands in a small log on the
/// device.
class PaySteps {
  public:
    explicit PaySteps(const QString& dataFolder);

    /// Without a fallback, a check that fails or takes too long ends the payment.
    template <class T>
    Task<T> run(QString name, QString check, Task<T> action, std::optional<T> fallback = {},
                milliseconds limit = 12s) {
        const auto started = startStep(name);
        std::optional<T> result;
        std::exception_ptr error;
        try {
            result = co_await withLimit(optionalAnswer(std::move(action)), limit, std::optional<T>());
        } catch (...) {
            error = std::current_exception();
        }
        endStep(name, started, result.has_value(), error);
        if (result) co_return std::move(*result);
        if (fallback) co_return std::move(*fallback);
        if (error) std::rethrow_exception(error);
        throw PayStepTimeout(check);
    }

    /// The same for a check that answers at once.
    template <class Check>
    std::invoke_result_t<Check> time(const QString& name, Check check) const {
        const auto started = startStep(name);
        try {
            auto result = check();
            endStep(name, started, true, {});
            return result;
        } catch (...) {
            endStep(name, started, false, std::current_exception());
            throw;
        }
    }

    /// Never fails. A log that has grown long starts again.
    void append(const QString& text) const;

  private:
    template <class T>
    static Task<std::optional<T>> optionalAnswer(Task<T> action) {
        co_return std::optional<T>(co_await std::move(action));
    }
    Instant startStep(const QString& name) const;
    void endStep(const QString& name, Instant started, bool answered, std::exception_ptr error) const;

    QString path_;
};

}  // namespace zeq
