#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "app/core/error.h"
#include "app/core/task.h"
#include "app/core/workers.h"

namespace zeq {

/// A list that a screen has read beside the window, since it is too long for the window's thread: one reading
/// at a time, and one more when it became old meanwhile. What was read stays until the next answer is there.
template <class T>
class ReadList {
  public:
    using Value = std::shared_ptr<const T>;
    /// `changed`: there is an answer, or an error.
    ReadList(std::function<Task<Value>()> read, std::function<void()> changed)
        : read_(std::move(read)), changed_(std::move(changed)) {}
    ~ReadList() { freeOnWorker(std::move(value_)); }

    void ask() {
        isOld_ = true;
        if (!flows_.anyRunning()) flows_.start(run());
    }
    /// False: the first answer is under way.
    bool isThere() const { return value_ || !error_.isEmpty(); }
    const Value& value() const { return value_; }
    const T& operator*() const {
        static const T none;
        return value_ ? *value_ : none;
    }
    /// The last reading's, when it had one.
    const QString& error() const { return error_; }

  private:
    Task<> run() {
        while (std::exchange(isOld_, false)) {
            try {
                Value fresh = co_await read_();
                freeOnWorker(std::exchange(value_, std::move(fresh)));
                error_.clear();
            } catch (...) {
                reportFailure(std::current_exception(), QStringLiteral("read a list"));
                error_ = describe(std::current_exception());
            }
            changed_();
        }
    }

    std::function<Task<Value>()> read_;
    std::function<void()> changed_;
    Value value_;
    QString error_;
    bool isOld_ = false;
    Flows flows_;
};

}  // namespace zeq
