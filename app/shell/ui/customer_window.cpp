/*
 * Puts the customer's screen into a window of its own and follows the channel. Both watched values
 * lead to refresh(), which passes the snapshot on and places the window again if the fullscreen
 * wish no longer fits its state.
 */
#include "app/shell/ui/customer_window.h"

#include <QScreen>
#include <QWindow>

#include "app/core/literals.h"
#include "app/shell/ui/customer_screen.h"
#include "app/shell/ui/preview_strip.h"
#include "app/shell/window_channel.h"

namespace zeq {

CustomerWindow::CustomerWindow(WindowChannel& channel, const Theme& theme)
    : QWidget(nullptr, Qt::Window | Qt::WindowDoesNotAcceptFocus),
      channel_(channel),
      stage_(theme, this),
      refresh_(this, [this] { refresh(); }) {
    setWindowTitle(u"Үйлчлүүлэгчийн дэлгэц"_s);
    setAccessibleName(u"Харилцагчийн дэлгэц"_s);
    setObjectName(u"customer-display"_s);
    setAttribute(Qt::WA_ShowWithoutActivating);
    stage_.setContent(content_ = new CustomerScreen);
    if (channel.isPreview()) strip_ = new PreviewStrip(theme, u"Туршилт"_s, this);
    refresh_.watch(channel.customerFullscreen());
    refresh_.watch(channel.customerSnapshot());
    refresh();
}

void CustomerWindow::refresh() {
    content_->showSnapshot(*channel_.customerSnapshot());
    // A hidden window is left alone, since placeOn() would show it.
    if (isVisible() && fills() != isFullScreen()) placeOn(screen_);
}

bool CustomerWindow::fills() const {
    // screen_ is a QPointer and turns null when its screen is destroyed; without a screen there is
    // nothing to fill.
    return screen_ && *channel_.customerFullscreen();
}

void CustomerWindow::placeOn(QScreen* screen) {
    // A window that fills one monitor moves to no other; and after a monitor's return it still takes the old
    // one for its own.
    if (screen && isFullScreen() && this->screen() != screen) setWindowState(Qt::WindowNoState);
    if (screen && windowHandle()) windowHandle()->setScreen(screen);
    screen_ = screen;
    hasScreen_ = screen;
    // Changing window flags makes Qt hide the window, so show() at the end is needed even if it
    // was visible before.
    setWindowFlag(Qt::FramelessWindowHint, fills());
    setWindowFlag(Qt::WindowStaysOnTopHint, fills());
    if (screen && fills())
        setGeometry(screen->geometry());
    else if (screen)
        // The frame lies around it.
        setGeometry(screen->availableGeometry().marginsRemoved({40, 60, 40, 40}));
    else if (!isVisible())
        setGeometry(40, 40, 960, 540);
    // Not showFullScreen() and showNormal(): they may take the focus.
    setWindowState(fills() ? Qt::WindowFullScreen : Qt::WindowNoState);
    show();
    raise();
}

void CustomerWindow::leaveScreen() {
    // A flag of its own, because screen_ may already be null when the monitor has gone. A window
    // placed without a screen stays open.
    if (std::exchange(hasScreen_, false)) hide();
}

void CustomerWindow::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    stage_.setGeometry(strip_ ? strip_->takeFrom(rect()) : rect());
}

}  // namespace zeq
