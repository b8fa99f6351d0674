#pragma once

#include <algorithm>
#include <deque>

#include "app/core/task.h"

namespace zeq {

class Turn;

/// A queue of flows that must not overlap.
class Turns {
    friend class Turn;
    std::deque<Turn*> queue_;
};

/// A place in the queue, given up when it goes: `Turn turn(turns); co_await turn.came;`
class Turn {
  public:
    explicit Turn(Turns& turns) : turns_(turns) {
        turns_.queue_.push_back(this);
        if (turns_.queue_.size() == 1) came.give({});
    }
    ~Turn() {
        const bool wasFirst = turns_.queue_.front() == this;
        std::erase(turns_.queue_, this);
        if (wasFirst && !turns_.queue_.empty()) turns_.queue_.front()->came.give({});
    }
    Turn(const Turn&) = delete;

    const Pending<Done> came;

  private:
    Turns& turns_;
};

}  // namespace zeq
