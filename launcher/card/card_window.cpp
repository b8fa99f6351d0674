/*
 * Shows a View in a frameless window and turns keys and clicks into signals. Painting and hit
 * tests work out the zones from view_ each time, so they agree with the view last set, and a
 * signal by itself changes nothing shown. nextButton makes one awaitable number out of the
 * signals.
 */
#include "launcher/card/card_window.h"

#include <QCloseEvent>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>
#include <QWindow>

#include "app/core/literals.h"
#include "launcher/card/card_painter.h"

namespace zeq::cardwin {

namespace {

/// As the zones have it: right and bottom edges lie outside.
bool holds(const QRectF& box, QPointF point) {
    return point.x() >= box.left() && point.x() < box.right() && point.y() >= box.top() &&
           point.y() < box.bottom();
}

}  // namespace

Window::Window(View view)
    : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint) {
    setAttribute(Qt::WA_TranslucentBackground);
    setWindowTitle(u"ZEQ"_s);
    setFixedSize(Zones::window.toSize());
    setView(std::move(view));
}

void Window::setView(View view) {
    if (view == view_) return;
    view_ = std::move(view);
    setAccessibleName(view_.title + u". "_s + view_.line);
    update();
}

void Window::open() {
    const QPoint middle = QGuiApplication::primaryScreen()->geometry().center();
    // The card's centre is at 222, 214 in the window, above the window's own centre at 228,
    // because the margin for the shadow is larger below.
    move(middle - Zones::card.center().toPoint());
    show();
    activateWindow();
}

void Window::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    drawCard(painter, devicePixelRatioF(), view_);
}

void Window::keyPressEvent(QKeyEvent* event) {
    // A key held down would otherwise go on to press a button of the view that follows.
    if (event->isAutoRepeat()) return;
    if (event->key() == Qt::Key_Escape) emit closeWished();
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // A danger button needs a click, so that a stray Enter can't set it off.
    if (isEnter && !view_.buttons.isEmpty() && view_.buttons.last().kind != Kind::danger) {
        emit buttonPressed(view_.buttons.last().id);
    }
}

void Window::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    pressed_ = zoneAt(event->position());
    if (pressed_ == 0 && windowHandle()) windowHandle()->startSystemMove();
}

void Window::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    // Cleared before a signal goes out, so a listener that changes the view leaves no old press
    // behind. The zone is looked up again in the present view, so the index below exists even if
    // the buttons changed since the press.
    const int zone = std::exchange(pressed_, 0);
    if (zone == 0 || zone != zoneAt(event->position())) return;
    if (zone < 0) {
        emit checkPressed();
    } else {
        emit buttonPressed(view_.buttons[zone - 1].id);
    }
}

void Window::closeEvent(QCloseEvent* event) {
    // The window stays until the listener hides or destroys it.
    event->ignore();
    emit closeWished();
}

int Window::zoneAt(QPointF point) const {
    const Zones zones = layoutZones(view_);
    for (int i = 0; i < int(zones.buttons.size()); ++i) {
        if (holds(zones.buttons[i], point)) return i + 1;
    }
    return view_.check && holds(zones.band, point) ? -1 : 0;
}

Task<int> nextButton(const Window& window) {
    const Pending<int> pressed;
    // Lives as long as this coroutine's frame; its end cuts both connections, so later presses no
    // longer reach this wait.
    const QObject waiting;
    QObject::connect(&window, &Window::buttonPressed, &waiting, [pressed](int id) { pressed.give(id); });
    QObject::connect(&window, &Window::closeWished, &waiting, [pressed] { pressed.give(1); });
    co_return co_await pressed;
}

}  // namespace zeq::cardwin
