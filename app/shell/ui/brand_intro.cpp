/*
 * Plays a logo animation over a window, on a timer of 16 ms and a clock that starts with the first
 * paint. Each tick hands the elapsed seconds to the times, which tell what moment of the logo to
 * draw and when it is over. `setReady` only sets a flag that the next tick reads. Whatever ends
 * the intro goes through `finish`.
 */
#include "app/shell/ui/brand_intro.h"

#include <QApplication>
#include <QMouseEvent>

#include "app/core/literals.h"
#include "app/kit/brand/brand_art.h"
#include "app/kit/look/canvas.h"

namespace zeq {

// Sets the release once and then leaves it. Ready at 0.4 s gives 1.2, so the logo never pauses;
// ready at 3 s gives the time of the next tick.
void IntroTimes::advance(double now) {
    elapsed = now;
    if (release) return;
    if (ready) release = std::max(elapsed, 1.2);
    if (elapsed > 8) release = elapsed;
}

// Stands still at 1.2 while waiting, then runs on from there. With a release at 3 s, 4 s on the
// clock is 2.2 for the logo, and it is over at about 4.9 s. Past 1.2 without waiting, the release
// is set, so it can be read.
double IntroTimes::logoTime() const {
    if (elapsed < 1.2) return elapsed;
    return waits() ? 1.2 : elapsed - *release + 1.2;
}

BrandIntroOverlay::BrandIntroOverlay(QWidget* window) : QWidget(window) {
    setAccessibleName(u"ZEQ"_s);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setGeometry(window->rect());
    window->installEventFilter(this);
    if (prefersReducedMotion()) {
        finish();
        return;
    }
    qApp->installEventFilter(this);
    frames_.callOnTimeout(this, [this] { tick(); });
    frames_.start(16);
    show();
    raise();
}

void BrandIntroOverlay::setReady() {
    times_.ready = true;
}

void BrandIntroOverlay::tick() {
    // The clock has no valid time before the first paint.
    if (!isSeen_) return;
    times_.advance(static_cast<double>(clock_.elapsed()) / 1000);
    times_.isOver() ? finish() : update();
}

void BrandIntroOverlay::finish() {
    frames_.stop();
    qApp->removeEventFilter(this);
    hide();
    deleteLater();
}

bool BrandIntroOverlay::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::Resize && object == parent()) setGeometry(parentWidget()->rect());
    // The key stays with whoever it was meant for.
    if (event->type() == QEvent::KeyPress && isVisible()) finish();
    return false;
}

// Accepted, so that the press doesn't go on to the window below.
void BrandIntroOverlay::mousePressEvent(QMouseEvent* event) {
    event->accept();
    finish();
}

void BrandIntroOverlay::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const Look& look = lookOf(this);
    painter.scale(look.scale, look.scale);
    Canvas canvas(painter, look);
    const QRectF box({0, 0}, look.units(QSizeF(size())));
    QLinearGradient page(box.topLeft(), box.bottomLeft());
    page.setColorAt(0, look.surface().canvasTop);
    page.setColorAt(1, look.surface().canvasBottom);
    painter.fillRect(box, page);

    const double scale = std::min(box.width() / 524, 80.0 / 101);
    BrandLogo logo{.time = times_.logoTime(),
                   .wordmark = look.theme->dark ? QColor(Qt::white) : QColor(0x12111F),
                   .scale = scale};
    if (times_.waits()) logo.breath = times_.elapsed - 1.2;
    paintBrandLogo(painter, box, logo);

    // As the word fades in, its letters draw together: the spacing falls from 5.4 to 1.68.
    const double shown = intervalProgress(logo.time, 2.35, 3.0, {0.165, 0.84, 0.44, 1.0});
    const TextStyle label{12, TextWeight::regular, withOpacity(look.colours().mutedText, shown), 1.5,
                          12 * (0.45 - 0.31 * shown)};
    canvas.text({0, box.center().y() + 135.5 * scale, box.width(), canvas.height(label)}, u"POS"_s, label,
                {.alignment = Qt::AlignHCenter | Qt::AlignTop});
    // Only the first paint gets past this. Starting the clock here keeps a slow first frame from
    // using up the animation.
    if (std::exchange(isSeen_, true)) return;
    clock_.start();
    emit seen();
}

}  // namespace zeq
