#pragma once

#include <QObject>

#include "app/core/clock.h"

namespace zeq {

/// Calls the lock after so many minutes without a key or a pointer's move anywhere in the program. 0: never.
class IdleLockHolder : public QObject {
  public:
    explicit IdleLockHolder(std::function<void()> lock, QObject* parent = nullptr);
    ~IdleLockHolder() override;

    void setMinutes(int minutes);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void restart();
    void ring();

    std::function<void()> lock_;
    int minutes_ = 0;
    /// A pointer moves a hundred times a second: once is enough.
    Instant touched_;
    Alarm alarm_;
};

/// While one lives, the till doesn't lock itself: a payment is under way. The idle time begins anew
/// afterwards.
class IdleHold {
  public:
    IdleHold();
    ~IdleHold();
    IdleHold(const IdleHold&) = delete;
};

}  // namespace zeq
