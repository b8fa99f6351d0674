#include "app/shell/ui/customer_window.h"

#include <QScreen>

#include "app/core/text.h"
#include "app/kit/box.h"
#include "app/kit/brand/brand_marks.h"
#include "app/kit/label.h"
#include "app/shell/ui/theme_mode.h"
#include "app/shell/window_channel.h"

namespace zeq {

namespace {

/// Until the till publishes an order.
QWidget* waitingView() {
    auto* lines = column();
    lines->gap(28).stretch();
    lines->add(new FloatBob(u"customer-waiting"_s), 0, Qt::AlignHCenter);
    lines->add(new BrandWordmark(180), 0, Qt::AlignHCenter).stretch();
    return holder(lines);
}

}  // namespace

CustomerWindow::CustomerWindow(WindowChannel& channel)
    : QWidget(nullptr, Qt::Window | Qt::WindowDoesNotAcceptFocus),
      channel_(channel),
      stage_(theme_, this),
      refresh_([this] { refresh(); }) {
    setWindowTitle(u"ZEQ POS · Customer"_s);
    setObjectName(u"customer-display"_s);
    setAttribute(Qt::WA_ShowWithoutActivating);
    stage_.setContent(waitingView());
    refresh_.watch(channel.themeMode());
    refresh_.watch(channel.customerFullscreen());
    theme_.choose(themeModeNamed(*channel.themeMode()));
}

void CustomerWindow::refresh() {
    theme_.choose(themeModeNamed(*channel_.themeMode()));
    if (isVisible() && fills() != isFullScreen()) placeOn(screen_);
}

bool CustomerWindow::fills() const {
    return screen_ && *channel_.customerFullscreen();
}

void CustomerWindow::placeOn(QScreen* screen) {
    screen_ = screen;
    setWindowFlag(Qt::FramelessWindowHint, fills());
    setWindowFlag(Qt::WindowStaysOnTopHint, fills());
    if (screen)
        setGeometry(screen->geometry());
    else if (!isVisible())
        setGeometry(40, 40, 960, 540);
    // Not showFullScreen() and showNormal(): they may take the focus.
    setWindowState(fills() ? Qt::WindowFullScreen : Qt::WindowNoState);
    show();
    raise();
}

void CustomerWindow::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    stage_.setGeometry(rect());
}

}  // namespace zeq
