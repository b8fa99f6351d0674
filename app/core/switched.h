#pragma once

#include "app/core/observable.h"

namespace zeq {

/// Switches a state on or off while it lives; on every way out, an error too, it is as before.
class Switched {
  public:
    Switched(Observable<bool>& state, bool on) : state_(state), life_(state.life()), before_(*state) {
        state.set(on);
    }
    ~Switched() {
        if (!life_.expired()) state_.set(before_);
    }
    Switched(const Switched&) = delete;

  private:
    Observable<bool>& state_;
    /// A flow may end with the screen that the state belonged to.
    std::weak_ptr<const void> life_;
    bool before_;
};

}  // namespace zeq
