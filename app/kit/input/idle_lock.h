#pragma once

#include <QWidget>

#include "app/core/clock.h"

namespace zeq {

/// Calls the lock after so many minutes in which nobody pressed a key, touched the window or turned a wheel
/// in it. 0: never.
class IdleLockHolder : public QObject {
  public:
    /// `window`: what customers touch on their own screen doesn't keep the till open.
    IdleLockHolder(QWidget& window, std::function<void()> lock);
    ~IdleLockHolder() override;

    void setMinutes(int minutes);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void restart();
    void ring();

    QWidget& window_;
    std::function<void()> lock_;
    int minutes_ = 0;
    /// A wheel turns in many small steps: one of them is enough.
    Instant touched_;
    Alarm alarm_;
};

/// While one lives, the till doesn't lock itself: a payment is under way, or something typed isn't kept yet.
/// The idle time begins anew afterwards.
class IdleHold {
  public:
    IdleHold();
    ~IdleHold();
    static bool isAny();
    IdleHold(const IdleHold&) = delete;
};

}  // namespace zeq
