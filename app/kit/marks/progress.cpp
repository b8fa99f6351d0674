/*
 * Paints a bar for a known share and a turning arc for a wait without one. The bar keeps the true
 * share apart from the one on screen, which glides after it.
 */
#include "app/kit/marks/progress.h"

#include <cmath>

#include "app/core/literals.h"

namespace zeq {

PercentBar::PercentBar(const QString& key, QWidget* parent)
    : Control(key, parent), shown_([this] { update(); }) {}

void PercentBar::setShare(double share) {
    // The comparison is false for a value that is not a number, so that ends at 0 too, like
    // negative shares.
    share_ = share >= 0 ? std::min(share, 1.0) : 0;
    // A bar that nobody sees jumps to its share instead of gliding.
    shown_.to(share_, {isVisible() ? 220 : 0});
}

QString PercentBar::accessibleValue() const {
    return QString::number(qRound(share_ * 100)) + u'%';
}

void PercentBar::paint(Canvas& canvas, QRectF box) {
    canvas.well(box, 999);
    // As long as it is high at least, so that its ends stay round.
    const double width = shown_.value() > 0 ? std::max(box.height(), shown_.value() * box.width()) : 0;
    if (width <= 0) return;
    const QRectF done(box.left(), box.top(), width, box.height());
    canvas.fill(done, 999, diagonalAccentGradient(canvas.surface(), done));
}

KitBusyIndicator::KitBusyIndicator(double side, QWidget* parent)
    : Control({}, parent), side_(side), turn_(this, 1300, Heeds::disabledAnimations) {
    setAccessibleName(u"Уншиж байна"_s);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void KitBusyIndicator::paint(Canvas& canvas, QRectF box) {
    const double line = std::max(3.0, side_ / 8);
    // The pen straddles its path, so half a line is taken off each side to keep the stroke within
    // the box.
    const QRectF ring = box.adjusted(line / 2, line / 2, -line / 2, -line / 2);
    QPainter& painter = canvas.painter;
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(withOpacity(canvas.colours().fieldOutline, 0.25), line));
    painter.drawEllipse(ring);
    painter.setPen(QPen(canvas.surface().accent, line, Qt::SolidLine, Qt::RoundCap));
    const double turn = turn_.value();
    // The arc breathes between 30 and 150 degrees.
    const double length = 90 + 60 * std::sin(2 * M_PI * turn);
    // Qt counts sixteenths of a degree, anticlockwise, hence the minus for a clockwise turn. Half
    // the length is taken off so that the arc's middle moves evenly; two whole turns per loop let
    // its end meet its start.
    painter.drawArc(ring, qRound(-(720 * turn + length / 2) * 16), qRound(length * 16));
}

}  // namespace zeq
