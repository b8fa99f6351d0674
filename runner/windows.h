#pragma once

#include <QScreen>

#include "app/shell/ui/customer_window.h"
#include "app/shell/ui/till_window.h"

namespace zeq {

/// The program's two windows, and what the window channel can do with them.
class TillWindows {
  public:
    /// Before the till starts: it learns the pages that belong to windows.
    TillWindows(Till& till, WindowChannel& channel);

    /// The till's window fills its screen; the customer's opens by itself where there is a second one.
    void show();

  private:
    QScreen* secondScreen() const;
    bool openCustomerWindow();

    Till& till_;
    WindowChannel& channel_;
    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::unique_ptr<TillWindow> main_;
    std::unique_ptr<CustomerWindow> customer_;
};

bool isSystemDark();

}  // namespace zeq
