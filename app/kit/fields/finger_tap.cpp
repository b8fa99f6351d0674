#include "app/kit/fields/finger_tap.h"

#include <QMouseEvent>
#include <QScroller>

#include "app/kit/fields/kit_text_field.h"

namespace zeq {

namespace {

const QString tapKey = u"finger-tap"_s;

class FingerTap : public QObject {
  public:
    FingerTap(KitTextField* field, std::function<void()> call)
        : QObject(field), field_(field), call_(std::move(call)) {
        setObjectName(tapKey);
        field->installEventFilter(this);
        field->input()->installEventFilter(this);
    }

  protected:
    // What scrolls keeps the press to itself until it knows that the finger stays.
    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() == QEvent::MouseButtonPress)
            pressedAt_ = static_cast<QMouseEvent*>(event)->globalPosition();
        if (event->type() != QEvent::MouseButtonRelease) return false;
        const auto* release = static_cast<QMouseEvent*>(event);
        // What it scrolled has moved along with it, and may stand still by now.
        const double way = (release->globalPosition() - pressedAt_).manhattanLength();
        if (way > 2 * QApplication::startDragDistance()) return false;
        const bool isFinger = release->pointerType() == QPointingDevice::PointerType::Finger;
        const bool isHere = static_cast<QWidget*>(object)->rect().contains(release->position().toPoint());
        if (isFinger && isHere && !isScrolling())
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

    KitTextField* field_;
    std::function<void()> call_;
    QPointF pressedAt_;
};

}  // namespace

void whenTapped(KitTextField* field, std::function<void()> call) {
    delete field->findChild<QObject*>(tapKey, Qt::FindDirectChildrenOnly);
    new FingerTap(field, std::move(call));
}

bool hearsTaps(const KitTextField* field) {
    return field->findChild<QObject*>(tapKey, Qt::FindDirectChildrenOnly);
}

}  // namespace zeq
