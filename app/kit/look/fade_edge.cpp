/*
 * Fades the edges of scrolling widgets to show that more lies beyond them. EdgeFade is a graphics
 * effect that takes the widget's finished picture and lowers its opacity towards the edges. Both
 * scrolling widgets own one and listen to their scroll bar: each change of value or range calls
 * follow(), which works out the margins anew and hands them to EdgeFade::set. The bars are hidden
 * but still hold the position and the range.
 */
#include "app/kit/look/fade_edge.h"

#include <QPainter>
#include <QScrollBar>
#include <QWheelEvent>

#include "app/kit/look/look.h"

namespace zeq {

EdgeFade::EdgeFade(QWidget* widget) : QGraphicsEffect(widget) {
    // While no edge fades, the effect is off and the widget paints directly, without the detour
    // through a pixmap.
    setEnabled(false);
    widget->setGraphicsEffect(this);
}

void EdgeFade::set(QMargins fades) {
    // follow() runs at every scroll step, mostly with the same margins; this spares a repaint each
    // time.
    if (fades == fades_) return;
    fades_ = fades;
    setEnabled(!fades_.isNull());
    update();
}

void EdgeFade::draw(QPainter* painter) {
    QPoint offset;
    QPixmap picture = sourcePixmap(Qt::LogicalCoordinates, &offset, NoPad);
    {
        // The block ends this painter before the picture is drawn below.
        QPainter mask(&picture);
        // Keeps the picture's colours and multiplies its opacity by the gradient's. Black
        // therefore means "keep", and fades that overlap in a corner add to each other.
        mask.setCompositionMode(QPainter::CompositionMode_DestinationIn);
        const QRectF box({0, 0}, picture.deviceIndependentSize());
        const auto fade = [&](QPointF from, QPointF to, int length, double whole) {
            if (length <= 0) return;
            // At most half the box, so opposite fades don't overlap: 32 of 200 gives 0.16, 32 of
            // 40 gives 0.5 instead of 0.8.
            const double share = std::min(0.5, length / whole);
            QLinearGradient gradient(from, to);
            gradient.setColorAt(0, Qt::transparent);
            gradient.setColorAt(share, Qt::black);
            gradient.setColorAt(1, Qt::black);
            mask.fillRect(box, gradient);
        };
        fade(box.topLeft(), box.topRight(), fades_.left(), box.width());
        fade(box.topRight(), box.topLeft(), fades_.right(), box.width());
        fade(box.topLeft(), box.bottomLeft(), fades_.top(), box.height());
        fade(box.bottomLeft(), box.topLeft(), fades_.bottom(), box.height());
    }
    painter->drawPixmap(offset, picture);
}

FadingScrollBox::FadingScrollBox(QWidget* content, QWidget* parent)
    : ScrollBox(content, parent), fade_(new EdgeFade(this)) {
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, &FadingScrollBox::follow);
    connect(verticalScrollBar(), &QScrollBar::rangeChanged, this, &FadingScrollBox::follow);
}

void FadingScrollBox::follow() {
    const bool hasMore = verticalScrollBar()->value() < verticalScrollBar()->maximum();
    // A tenth of the height, but at least 24 units: at a scale of 1, a height of 600 fades over 60
    // pixels and one of 100 over 24.
    fade_->set({0, 0, 0, hasMore ? std::max(lookOf(this).px(24), height() / 10) : 0});
}

FadingScroller::FadingScroller(QWidget* row, QWidget* parent)
    : QScrollArea(parent), fade_(new EdgeFade(this)) {
    useKitScrollBars(this);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setWidgetResizable(true);
    setWidget(row);
    row->setAutoFillBackground(false);
    row->installEventFilter(this);
    // Qt tells the viewport when the row has grown.
    viewport()->installEventFilter(this);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    connect(horizontalScrollBar(), &QScrollBar::valueChanged, this, &FadingScroller::follow);
    connect(horizontalScrollBar(), &QScrollBar::rangeChanged, this, &FadingScroller::follow);
}

QSize FadingScroller::sizeHint() const {
    return widget()->sizeHint();
}

QSize FadingScroller::minimumSizeHint() const {
    const QSize wish = widget()->sizeHint();
    // The width may shrink to 96 units because the rest can be scrolled to; the height can't
    // shrink, since nothing scrolls up and down here.
    return {std::min(wish.width(), lookOf(this).px(96)), wish.height()};
}

void FadingScroller::follow() {
    const QScrollBar* bar = horizontalScrollBar();
    const int fade = lookOf(this).px(32);
    fade_->set({bar->value() > 0 ? fade : 0, 0, bar->value() < bar->maximum() ? fade : 0, 0});
}

// A mouse has one wheel only.
void FadingScroller::wheelEvent(QWheelEvent* event) {
    // With nothing to scroll, the event goes on to the parent, so a page around the row can still
    // scroll.
    if (horizontalScrollBar()->maximum() == 0) return event->ignore();
    const QPoint turned = event->angleDelta();
    // A sideways turn goes first, otherwise the usual wheel moves the row. The scroll bar keeps
    // the value within its range.
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() -
                                    (turned.x() != 0 ? turned.x() : turned.y()));
    event->accept();
}

bool FadingScroller::eventFilter(QObject* object, QEvent* event) {
    // The row's wish may have changed, so the layout around this widget has to ask sizeHint()
    // again.
    if (event->type() == QEvent::LayoutRequest) updateGeometry();
    return QScrollArea::eventFilter(object, event);
}

}  // namespace zeq
