#include "app/kit/control.h"

#include <QMouseEvent>
#include <QPointer>
#include <QScrollArea>
#include <QScrollBar>

#include "app/kit/input/accessible.h"
#include "app/kit/input/finger.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/tip.h"
#include "app/kit/stage.h"

namespace zeq {

QColor mixed(QColor from, QColor to, double share) {
    const auto part = [share](float a, float b) { return a + (b - a) * static_cast<float>(share); };
    return QColor::fromRgbF(part(from.redF(), to.redF()), part(from.greenF(), to.greenF()),
                            part(from.blueF(), to.blueF()), part(from.alphaF(), to.alphaF()));
}

/// Behind the Tab key Qt scrolls to the middle of what was left, where that is larger than its window:
/// whoever came past a long list would find it elsewhere.
class KeptPlace {
  public:
    explicit KeptPlace(const QWidget* list) {
        for (QWidget* above = list->parentWidget(); above; above = above->parentWidget()) {
            const auto* area = qobject_cast<QScrollArea*>(above);
            if (!area) continue;
            const QSize window = area->viewport()->size();
            if (list->width() <= window.width() && list->height() <= window.height()) return;
            for (QScrollBar* bar : {area->horizontalScrollBar(), area->verticalScrollBar()})
                places_.emplace_back(bar, bar->value());
        }
    }
    ~KeptPlace() {
        for (const auto& [bar, value] : places_) {
            if (bar) bar->setValue(value);
        }
    }
    Q_DISABLE_COPY_MOVE(KeptPlace)

  private:
    std::vector<std::pair<QPointer<QScrollBar>, int>> places_;
};

Control::Control(const QString& key, QWidget* parent)
    : QWidget(parent),
      hover_([this] { update(); }),
      pressure_([this] {
          pressureChanged();
          if (shadows()) updateShadowOf(this);
      }),
      action_(this, [this] { stateChanged(); }) {
    installAccessibility();
    setObjectName(key);
    setAttribute(Qt::WA_Hover);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

Control::~Control() = default;

void Control::whenPressed(Work work) {
    work_ = std::move(work);
    setFocusPolicy(hasWork() ? Qt::TabFocus : Qt::NoFocus);
    stateChanged();
}

void Control::setBlocked(const QString& reason) {
    if (!change(blocked_, reason)) return;
    setAccessibleDescription(reason);
    // What was told of the old reason isn't so any more.
    hideTip(this);
    stateChanged();
}

void Control::setBusy(bool busy) {
    if (busy == busy_) return;
    busy_ = busy;
    stateChanged();
}

// Qt's layouts hold a fixed height to the wished one, whatever the height at a width is.
void Control::sizeChanged() {
    QSizePolicy policy = sizePolicy();
    if (policy.verticalPolicy() == QSizePolicy::Fixed || policy.verticalPolicy() == QSizePolicy::Minimum) {
        policy.setVerticalPolicy(hasHeightForWidth() ? QSizePolicy::Minimum : QSizePolicy::Fixed);
        setSizePolicy(policy);
    }
    updateGeometry();
    // What needs another size looks otherwise, also where it gets the same.
    update();
}

void Control::press() {
    if (canAct()) return void(action_.run(work_, objectName()));
    if (blocked_.isEmpty()) return;
    // Small buttons show its beginning only; where another one has their place, their key still works.
    isVisible() ? showTip(this, rect(), blocked_) : showNotice(this, blocked_, {.isError = true});
}

void Control::stateChanged() {
    if (!canAct()) hold(false);
    setCursor(canAct() ? Qt::PointingHandCursor : Qt::ArrowCursor);
    update();
    updateShadowOf(this);
}

QRectF Control::box() const {
    return {{0, 0}, look().units(QSizeF(size()))};
}

QSize Control::sizeHint() const {
    return look().px(wishedSize());
}

QSize Control::minimumSizeHint() const {
    return look().px(leastSize());
}

bool Control::hasHeightForWidth() const {
    // Where all texts have room, they cost the least.
    return heightAt(10'000).has_value();
}

int Control::heightForWidth(int width) const {
    const Look& look = this->look();
    const auto height = heightAt(look.units(width));
    return height ? qCeil(*height * look.scale) : -1;
}

ShadowCaster::Cast Control::partCast(QRectF box, double radius, const Shadows& shadows) const {
    const double scale = look().scale;
    return {QRectF(box.topLeft() * scale, box.size() * scale), radius, &shadows};
}

QRectF Control::pressedBox() const {
    const QRectF box = surfaceBox();
    const double shrunk = pressure() * (1 - pressedScale()) / 2;
    const double across = box.width() * shrunk, down = box.height() * shrunk;
    return box.adjusted(across, down, -across, -down);
}

std::optional<ShadowCaster::Cast> Control::castShadow() const {
    const QRectF box = pressedBox();
    const double scale = look().scale;
    return Cast{QRectF(box.topLeft() * scale, box.size() * scale), radius(), shadows()};
}

/// A field's own buttons, and those in a row.
static bool standsInControl(const QWidget& control) {
    for (const QWidget* above = control.parentWidget(); above; above = above->parentWidget()) {
        if (above->isWindow() || dynamic_cast<const Backdrop*>(above)) return false;
        if (qobject_cast<const Control*>(above)) return true;
    }
    return false;
}

std::optional<FocusMark> Control::focusMark() const {
    // A card that only keeps the place of a focus which was lost in it.
    if (focusPolicy() == Qt::NoFocus) return std::nullopt;
    return FocusMark{pressedBox(), radius(), standsInControl(*this) ? 2.0 : 4.0};
}

void Control::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const Look& look = this->look();
    painter.scale(look.scale, look.scale);
    const QRectF all = box();
    if (pressure() > 0) {
        const double scale = 1 - pressure() * (1 - pressedScale());
        const QPointF centre = surfaceBox().center();
        painter.translate(centre);
        painter.scale(scale, scale);
        painter.translate(-centre);
    }
    Canvas canvas(painter, look);
    paint(canvas, all);
}

bool Control::event(QEvent* event) {
    switch (event->type()) {
        case QEvent::HoverEnter:
            if (canAct()) hover_.to(1, {100});
            break;
        case QEvent::HoverLeave:
        case QEvent::Hide:
            hover_.to(0, {100});
            break;
        case QEvent::Show:
            // After whoever opened the place has chosen a focus of its own.
            if (std::exchange(autofocus_, false)) {
                QMetaObject::invokeMethod(
                    this, [this] { setFocus(Qt::OtherFocusReason); }, Qt::QueuedConnection);
            }
            break;
        case QEvent::KeyPress: {
            const int key = static_cast<QKeyEvent*>(event)->key();
            if (key != Qt::Key_Tab && key != Qt::Key_Backtab) break;
            const KeptPlace place(this);
            return QWidget::event(event);
        }
        case QEvent::ToolTip:
            if (!toolTip().isEmpty()) showTip(this, rect(), toolTip());
            return true;
        case QEvent::FocusIn:
        case QEvent::FocusOut:
        case QEvent::EnabledChange:
            stateChanged();
            break;
        default:
            if (event->type() == lookChangeEvent()) {
                updateGeometry();
                update();
            }
    }
    return QWidget::event(event);
}

void Control::hold(bool held) {
    if (held == held_) return;
    held_ = held;
    pressure_.to(held ? 1 : 0, {held ? 90 : 160});
}

void Control::forgetPress() {
    isPressed_ = false;
    hold(false);
}

void Control::mousePressEvent(QMouseEvent* event) {
    // What stands below must not take a press that this control refuses.
    if (!hasWork() && blocked_.isEmpty()) return event->ignore();
    if (event->button() != Qt::LeftButton) return;
    isPressed_ = true;
    if (canAct()) hold(true);
}

void Control::mouseMoveEvent(QMouseEvent* event) {
    // A press on what lies inside a control is the outer one's; Qt gives its moves and its end to the inner
    // one.
    if (!isPressed_) return event->ignore();
    // Whoever leaves the control and comes back still means it.
    hold(canAct() && rect().contains(event->position().toPoint()));
}

void Control::mouseReleaseEvent(QMouseEvent* event) {
    if (!isPressed_) return event->ignore();
    if (event->button() != Qt::LeftButton) return;
    const bool isMeant = held_;
    forgetPress();
    const bool asksWhy = !blocked_.isEmpty() && rect().contains(event->position().toPoint());
    if (!isMeant && !asksWhy) return;
    if (isByFinger(*event)) hover_.to(0, {100});
    press();
}

void Control::keyPressEvent(QKeyEvent* event) {
    const bool isPress =
        event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter || event->key() == Qt::Key_Space;
    if (!isPress || event->modifiers() & ~Qt::KeypadModifier || !hasWork()) return event->ignore();
    if (!event->isAutoRepeat()) press();
}

}  // namespace zeq
