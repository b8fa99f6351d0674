#pragma once

#include "app/core/observable.h"

namespace zeq {

/// How the person at this PC wants every program to look.
struct DesktopLook {
    bool isDark = false;
    bool wantsLessMotion = false;
    /// 1: the system's usual size.
    double textScale = 1;
    /// Somebody has the screen read out.
    bool hasScreenReader = false;
    bool operator==(const DesktopLook&) const = default;
};

/// What Qt has to know before the application is made: the frames round windows follow the system's dark
/// mode, and a finger means the same on every system.
void prepareDesktop();

/// Follows the system's settings while it lives.
class Desktop {
  public:
    Desktop();
    ~Desktop();

    const Observable<DesktopLook>& look() const { return look_; }

  private:
    class Follower;
    Observable<DesktopLook> look_;
    std::unique_ptr<Follower> follower_;
};

}  // namespace zeq
