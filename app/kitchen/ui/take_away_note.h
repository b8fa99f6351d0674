#pragma once

#include "app/core/host.h"
#include "app/kit/cards/message_banner.h"

namespace zeq {

/// At a register that sells dishes: with which way of selling the kitchen hears of food to take away, and the
/// way there. Hidden while that is switched on, or nothing is to be cooked.
class TakeAwayNote : public KitMessageBanner {
    Q_OBJECT
  public:
    explicit TakeAwayNote(const Host& host);

  private:
    void refresh();

    const Host& host_;
    Refresh refresh_;
};

}  // namespace zeq
