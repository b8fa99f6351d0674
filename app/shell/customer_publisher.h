#pragma once

#include "app/core/clock.h"
#include "app/core/observable.h"

namespace zeq {

class Host;
class WindowChannel;

/// Keeps the customer's window at how the sale stands, as long as the till runs.
class CustomerPublisher {
  public:
    CustomerPublisher(const Host& host, WindowChannel& windows);
    ~CustomerPublisher();

  private:
    void publish();

    const Host& host_;
    WindowChannel& windows_;
    Alarm thanksOver_;
    bool followsMembers_ = false;
    Refresh refresh_;
};

}  // namespace zeq
