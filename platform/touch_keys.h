#pragma once

#include <QtGlobal>
#include <functional>
#include <memory>

namespace zeq {

/// The system's own keyboard on the screen, for one window. Where the system has none, nothing happens.
class TouchKeys {
  public:
    /// `window`: its native handle. `covered` is told how much of the window the keyboard covers from below,
    /// in the system's pixels; 0: none stands there.
    TouchKeys(quintptr window, std::function<void(int)> covered);
    ~TouchKeys();

    void show();
    void hide();

  private:
    class System;
    std::unique_ptr<System> system_;
};

}  // namespace zeq
