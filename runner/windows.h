#pragma once

#include <QScreen>
#include <QTimer>

#include "app/shell/ui/customer_window.h"
#include "app/shell/ui/till_window.h"
#include "platform/touch_keys.h"

namespace zeq {

/// The program's two windows, and what the window channel can do with them.
class TillWindows : public QObject {
  public:
    /// Before the till starts: it learns the pages that belong to windows.
    TillWindows(Till& till, WindowChannel& channel);

    /// The till's window fills its screen; the customer's opens by itself where there is a second one.
    void show();
    /// Somebody has opened the till once more.
    void comeToFront() { main_->comeToFront(); }

    bool eventFilter(QObject* window, QEvent* event) override;

  private:
    /// The customer's window goes with its monitor and comes with it.
    void followScreens();
    void watchScreen(QScreen* screen);
    /// The first one on which the till isn't.
    QScreen* secondScreen() const;
    bool openCustomerWindow();
    void followDesktop();
    void followTouchKeys();

    Till& till_;
    WindowChannel& channel_;
    Desktop desktop_;
    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::unique_ptr<TillWindow> main_;
    std::unique_ptr<TouchKeys> touchKeys_;
    std::unique_ptr<CustomerWindow> customer_;
    QPointer<QScreen> customersScreen_;
    /// Windows moves the others while it takes a monitor away: looked at when that is over.
    QTimer screensChanged_;
};

}  // namespace zeq
