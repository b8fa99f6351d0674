/*
 * Shows a short text in a bubble that floats on the stage, one at a time. `showTip` replaces the
 * bubble that `shown` points to, and `hideTip` takes it down. The bubble watches its owner's
 * events and calls `hideTip` itself when the pointer leaves, a button or key is pressed, the wheel
 * turns or the owner hides, and at the latest after eight seconds.
 */
#include "app/kit/overlays/tip.h"

#include <QEvent>
#include <QPointer>

#include "app/core/clock.h"
#include "app/kit/look/canvas.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

constexpr double mostWidth = 320;

class Bubble : public QWidget {
  public:
    Bubble(Stage* stage, QWidget* owner, QRect place, const QString& text)
        : QWidget(stage), owner_(owner), place_(place), text_(text) {
        setObjectName(QStringLiteral("tip"));
        setAccessibleName(text);
        setAttribute(Qt::WA_TransparentForMouseEvents);
        owner->installEventFilter(this);
        const Look& look = stage->look();
        // A text 100.3 units wide gives a wish of 102 and a bubble of 126. `paintEvent` takes off
        // 12 and 11, which leaves 103, so rounding to pixels doesn't wrap the last word.
        const double wish = std::min(mostWidth, std::ceil(textWidth(text, style(), look.textScale)) + 1);
        const QSize size =
            look.px(QSizeF(wish + 24, textHeight(text, style(), wish, 0, look.textScale) + 14));
        const QRect from(owner->mapTo(stage, place.topLeft()), place.size());
        const int gap = look.px(8);
        QPoint corner(from.center().x() - size.width() / 2, from.top() - gap - size.height());
        // No room above, so it goes below: with a gap of 8, a place at 30 and a bubble 32 high,
        // the top would be at -10.
        if (corner.y() < gap) corner.setY(from.bottom() + gap);
        // `qBound` needs an upper bound that isn't under the lower one; on a stage narrower than
        // the bubble, `std::max` makes both the gap.
        corner.setX(qBound(gap, corner.x(), std::max(gap, stage->width() - gap - size.width())));
        setGeometry({corner, size});
        show();
        raise();
        // A finger leaves no place that it could leave.
        end_.set(8s, [] { hideTip(); });
    }

    const QWidget* owner() const { return owner_; }
    bool isFor(const QWidget* owner, QRect place, const QString& text) const {
        return owner == owner_ && place == place_ && text == text_;
    }

  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        const Look& look = lookOf(this);
        painter.scale(look.scale, look.scale);
        Canvas canvas(painter, look);
        const QRectF box({0, 0}, look.units(QSizeF(size())));
        canvas.fill(box, 10, look.theme->dark ? look.surface().outline : look.surface().ink);
        canvas.text(box.adjusted(12, 0, -11, 0), text_, style(), {.lines = 0});
    }
    bool eventFilter(QObject*, QEvent* event) override {
        const auto type = event->type();
        if (type == QEvent::Leave || type == QEvent::MouseButtonPress || type == QEvent::Hide ||
            type == QEvent::KeyPress || type == QEvent::Wheel) {
            hideTip();
        }
        // The owner still gets the event: the click that ends the tip also does its work.
        return false;
    }

  private:
    static TextStyle style() { return {13, TextWeight::strong, Qt::white, 1.35}; }

    Alarm end_;
    QPointer<QWidget> owner_;
    QRect place_;
    QString text_;
};

QPointer<Bubble> shown;

}  // namespace

void showTip(QWidget* widget, QRect place, const QString& text) {
    if (shown && shown->isFor(widget, place, text)) return;
    hideTip();
    if (Stage* stage = Stage::windowOf(widget)) shown = new Bubble(stage, widget, place, text);
}

void hideTip(const QWidget* owner) {
    if (!shown || (owner && shown->owner() != owner)) return;
    // Hidden at once but deleted later, because the call can come from the bubble's own event
    // filter or alarm.
    shown->hide();
    shown->deleteLater();
    shown = nullptr;
}

}  // namespace zeq
