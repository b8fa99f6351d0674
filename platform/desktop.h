#pragma once

#include "app/core/observable.h"

namespace zeq {

/// How the person at this PC wants every program to look.
struct DesktopLook {
    bool isDark = false;
    bool wantsLessMotion = false;
    /// 1: the system's usual size.
    double textScale = 1;
    bool operator==(const DesktopLook&) const = default;
};

/// Has the frames round the program's windows follow the system's dark mode, too. Before the application is
/// made.
void letFramesFollow();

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
