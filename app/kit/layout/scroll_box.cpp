#include "app/kit/layout/scroll_box.h"

#include <QElapsedTimer>
#include <QPainter>
#include <QScrollBar>
#include <QScroller>

#include "app/kit/control.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/look/canvas.h"

namespace zeq {

namespace {

constexpr double barWidth = 8;

class KitScrollBar : public QScrollBar {
  public:
    explicit KitScrollBar(Qt::Orientation orientation) : QScrollBar(orientation) {
        // Only its grip is painted. Some styles leave a bar the promise to paint all of itself.
        setAttribute(Qt::WA_OpaquePaintEvent, false);
    }

    /// Between it and the content, in units.
    void setGap(double gap) { gap_ = gap; }

    QSize sizeHint() const override {
        const int width = lookOf(this).px(barWidth + gap_);
        return orientation() == Qt::Vertical ? QSize(width, 4 * width) : QSize(4 * width, width);
    }

  protected:
    void paintEvent(QPaintEvent*) override {
        const int range = maximum() - minimum();
        if (range <= 0) return;
        QPainter painter(this);
        const bool vertical = orientation() == Qt::Vertical;
        const double length = vertical ? height() : width();
        const double grip = std::max(24.0, length * pageStep() / (range + pageStep()));
        const double start = (length - grip) * (value() - minimum()) / range;
        const double thick = (vertical ? width() : height()) - lookOf(this).scale * gap_;
        const double edge = thick / 4;
        const QRectF box = vertical ? QRectF(width() - thick + edge, start, thick - 2 * edge, grip)
                                    : QRectF(start, edge, grip, thick - 2 * edge);
        Canvas canvas(painter, lookOf(this));
        canvas.fill(box, edge,
                    withOpacity(canvas.surface().inkMuted, isSliderDown() || underMouse() ? 0.6 : 0.35));
    }

  private:
    double gap_ = 0;
};

/// As high as its texts need at the width that it gets; at its least width they would take more lines.
class Page : public Surface {
  public:
    Page() : Surface(QColor(), 0) {}
    QSize minimumSizeHint() const override {
        const QSize least = Surface::minimumSizeHint();
        return {least.width(), hasHeightForWidth() ? 0 : least.height()};
    }
};

/// Whether a list that rolls does so fast enough to be seen. Its last second looks like rest, and who taps
/// then means what lies there. A busy PC may show no picture of it for a while: its speed counts.
class Rolling : public QObject {
  public:
    explicit Rolling(QAbstractScrollArea* area) : QObject(area) {
        for (QScrollBar* bar : {area->verticalScrollBar(), area->horizontalScrollBar()}) {
            connect(bar, &QScrollBar::valueChanged, this, [this, at = 0](int now) mutable {
                const qint64 time = moved_.isValid() ? moved_.elapsed() : 0;
                isSeen_ = std::abs(now - std::exchange(at, now)) * frame >= leastStep * time;
                moved_.start();
            });
        }
    }
    bool isSeen() const { return isSeen_; }

  private:
    /// Pixels in so many milliseconds.
    static constexpr int leastStep = 3, frame = 16;

    QElapsedTimer moved_;
    bool isSeen_ = false;
};

}  // namespace

void useKitScrollBars(QAbstractScrollArea* area) {
    area->setFrameShape(QFrame::NoFrame);
    area->setVerticalScrollBar(new KitScrollBar(Qt::Vertical));
    area->setHorizontalScrollBar(new KitScrollBar(Qt::Horizontal));
    area->viewport()->setAutoFillBackground(false);
    area->setFocusPolicy(Qt::NoFocus);
    QWidget* page = area->viewport();
    QScroller::grabGesture(page, QScroller::TouchGesture);
    auto* rolling = new Rolling(area);
    // The content moves along with the finger, which would still press what it touched first; and a finger
    // that stops a rolling list means nothing that happens to lie there.
    QObject::connect(QScroller::scroller(page), &QScroller::stateChanged, page,
                     [page, rolling, stops = false, last = QScroller::Inactive](auto state) mutable {
                         const bool isRolling = std::exchange(last, state) == QScroller::Scrolling;
                         if (state == QScroller::Pressed) stops = isRolling && rolling->isSeen();
                         if (state != QScroller::Dragging && !stops) return;
                         auto controls = page->findChildren<Control*>();
                         // A table's rows are one control.
                         if (auto* rows = qobject_cast<Control*>(page)) controls.push_back(rows);
                         for (Control* control : std::as_const(controls))
                             control->forgetPress();
                     });
}

void revealInScrollArea(const QWidget* widget, QRectF place) {
    for (QWidget* above = widget->parentWidget(); above; above = above->parentWidget()) {
        auto* scroll = qobject_cast<QScrollArea*>(above);
        if (!scroll) continue;
        const double scale = lookOf(widget).scale;
        const QPoint corner = widget->mapTo(scroll->widget(), QPoint(0, 0));
        const QRect box = QRectF(place.topLeft() * scale, place.size() * scale).toRect().translated(corner);
        scroll->ensureVisible(box.left(), box.top(), 0, 0);
        return scroll->ensureVisible(box.right(), box.bottom(), 0, 0);
    }
}

ScrollBox::ScrollBox(QWidget* content, QWidget* parent) : QScrollArea(parent) {
    useKitScrollBars(this);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setWidgetResizable(true);
    // Shadows of what scrolls belong to the page that scrolls.
    auto* page = new Page();
    column(page)->add(content);
    setWidget(page);
    page->setAutoFillBackground(false);
    page->installEventFilter(this);
    QSizePolicy policy(QSizePolicy::Preferred, QSizePolicy::Preferred);
    policy.setHeightForWidth(true);
    setSizePolicy(policy);
    static_cast<KitScrollBar*>(verticalScrollBar())->setGap(gutter - barWidth);
}

void ScrollBox::keepGutter() {
    keepsGutter_ = true;
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
}

void ScrollBox::takeRest() {
    takesRest_ = true;
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
}

int ScrollBox::widthBeside() const {
    // What is higher than the window will surely have a bar.
    const bool isLong = widget()->sizeHint().height() > lookOf(this).px(lookOf(this).window.height());
    return keepsGutter_ || isLong ? lookOf(this).px(gutter) : 0;
}

QSize ScrollBox::sizeHint() const {
    return told_ = widget()->sizeHint() + QSize(widthBeside(), 0);
}

QSize ScrollBox::minimumSizeHint() const {
    return toldLeast_ = {widget()->minimumSizeHint().width() + widthBeside(),
                         std::min(widget()->sizeHint().height(), lookOf(this).px(48))};
}

/// Lines that unfold in room that is there need no new layout of the whole page for each frame.
bool ScrollBox::needsOtherRoom() const {
    const QSize told = told_, least = toldLeast_, wish = sizeHint();
    return !takesRest_ || minimumSizeHint() != least || wish.width() != told.width() ||
           wish.height() < told.height() || wish.height() > height();
}

bool ScrollBox::hasHeightForWidth() const {
    return !takesRest_;
}

int ScrollBox::heightForWidth(int width) const {
    width -= widthBeside();
    return widget()->hasHeightForWidth() ? widget()->heightForWidth(width) : widget()->sizeHint().height();
}

bool ScrollBox::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::LayoutRequest && needsOtherRoom()) updateGeometry();
    return QScrollArea::eventFilter(object, event);
}

}  // namespace zeq
