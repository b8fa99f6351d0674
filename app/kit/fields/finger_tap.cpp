#include "app/kit/fields/finger_tap.h"

#include <QAbstractScrollArea>
#include <QApplication>
#include <QMouseEvent>
#include <QScroller>

#include "app/kit/input/finger.h"

namespace zeq {

namespace {

const QString tapKey = u"finger-tap"_s;

class FingerTap : public QObject {
  public:
    FingerTap(QWidget* field, std::function<void()> call)
        : QObject(field), field_(field), call_(std::move(call)) {
        setObjectName(tapKey);
        field->installEventFilter(this);
        QWidget* input = field->focusProxy();
        if (!input) return;
        // One of several lines hears of presses through its page.
        auto* area = qobject_cast<QAbstractScrollArea*>(input);
        (area ? area->viewport() : input)->installEventFilter(this);
    }

  protected:
    // What scrolls keeps the press to itself until it knows that the finger stays.
    bool eventFilter(QObject* object, QEvent* event) override {
        // The second of two quick taps comes as a double click, also where the first one met something else.
        if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick)
            pressedAt_ = static_cast<QMouseEvent*>(event)->globalPosition();
        if (event->type() != QEvent::MouseButtonRelease) return false;
        const auto* release = static_cast<QMouseEvent*>(event);
        // What it scrolled has moved along with it, and may stand still by now.
        if (!isTapFrom(pressedAt_, *release)) return false;
        const bool isHere = static_cast<QWidget*>(object)->rect().contains(release->position().toPoint());
        if (isByFinger(*release) && isHere && !isScrolling())
            QMetaObject::invokeMethod(field_, call_, Qt::QueuedConnection);
        return false;
    }

  private:
    bool isScrolling() const {
        for (QWidget* above = field_->parentWidget(); above; above = above->parentWidget()) {
            if (!QScroller::hasScroller(above)) continue;
            const QScroller::State state = QScroller::scroller(above)->state();
            if (state == QScroller::Dragging || state == QScroller::Scrolling) return true;
        }
        return false;
    }

    QWidget* field_;
    std::function<void()> call_;
    QPointF pressedAt_;
};

}  // namespace

void whenTapped(QWidget* field, std::function<void()> call) {
    delete field->findChild<QObject*>(tapKey, Qt::FindDirectChildrenOnly);
    new FingerTap(field, std::move(call));
}

}  // namespace zeq
