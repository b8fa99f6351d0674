/*
 * Lets one widget behave like many controls, whose parts are found by place or by key. A press
 * holds a part by index and key, and the release runs it if that same part is still there and
 * usable. A long press or a context menu hands the held part to `partHeld_` instead, and arrow
 * keys move the current part by geometry. Pointer places arrive in pixels and are divided by the
 * look's scale, since part boxes are in units. `Spot` treats widgets and parts alike for whoever
 * looks them up by key.
 */
#include "app/kit/painted_parts.h"

#include "app/kit/input/finger.h"
#include "app/kit/overlays/tip.h"

namespace zeq {

int PaintedParts::partAt(QPointF place) const {
    for (int i = 0; i < partCount(); ++i) {
        if (part(i).box.contains(place)) return i;
    }
    return -1;
}

int PaintedParts::partWithKey(const QString& key) const {
    for (int i = 0; i < partCount(); ++i) {
        if (part(i).key == key) return i;
    }
    return -1;
}

PartsControl::PartsControl(const QString& key, QWidget* parent) : Control(key, parent) {
    setMouseTracking(true);
    setFocusPolicy(Qt::TabFocus);
}

void PartsControl::setCurrentPart(int index) {
    // Comes before the comparison, so that a current part that was scrolled out of sight is shown
    // again.
    if (index >= 0) revealPart(index);
    if (index == current_) return;
    current_ = index;
    update();
    if (hasFocus() && index >= 0) {
        QAccessibleEvent event(this, QAccessible::Focus);
        event.setChild(index);
        QAccessible::updateAccessibility(&event);
    }
}

void PartsControl::keepPart(const std::function<void()>& change) {
    const QString key = current_ >= 0 && current_ < partCount() ? part(current_).key : QString();
    change();
    if (key.isEmpty()) return;
    // If part 4 was current and the change leaves three parts without its key, the search runs
    // from 2 down to 0 and takes the first enabled one. With none it ends at -1. A current part
    // without a key keeps its index.
    const int nearest = std::min(current_, partCount() - 1);
    current_ = partWithKey(key);
    for (int i = nearest; current_ < 0 && i >= 0; --i) {
        if (part(i).enabled) current_ = i;
    }
}

void PartsControl::runPart(int index) {
    // Enter arrives here with -1 while no part is current, so the range is checked before `part`
    // is asked.
    if (index < 0 || index >= partCount() || !isEnabled() || isBusy() || !part(index).enabled) return;
    attempt(this, objectName(), [this, index] { pressPart(index); });
}

void PartsControl::holdPart(int index) {
    heldPart_ = index;
    // The index alone isn't enough: the parts may be exchanged while the button is down, and the
    // key tells whether the same one is still at that index.
    heldKey_ = index < 0 ? QString() : part(index).key;
}

int PartsControl::partStillHeld() const {
    const bool isThere = heldPart_ >= 0 && heldPart_ < partCount() && part(heldPart_).key == heldKey_;
    return isThere ? heldPart_ : -1;
}

void PartsControl::pressLong() {
    const int index = partStillHeld();
    // The held part is read first, as this sets it to -1. The release that follows then finds
    // nothing held, so a long press doesn't press the part as well.
    forgetPress();
    if (index >= 0) attempt(this, objectName(), [call = partHeld_, index] { call(index); });
}

void PartsControl::forgetPress() {
    Control::forgetPress();
    longPress_.cancel();
    if (std::exchange(heldPart_, -1) >= 0) update();
}

int PartsControl::usablePartAt(QPointF pixels) const {
    const int index = partAt(pixels / look().scale);
    return index >= 0 && isEnabled() && !isBusy() && part(index).enabled ? index : -1;
}

void PartsControl::setHovered(int index) {
    if (index == hovered_) return;
    hovered_ = index;
    setCursor(index >= 0 ? Qt::PointingHandCursor : Qt::ArrowCursor);
    update();
}

std::optional<FocusMark> PartsControl::focusMark() const {
    return current_ >= 0 && current_ < partCount() ? partMark(current_) : std::nullopt;
}

std::optional<FocusMark> PartsControl::partMark(int index) const {
    const Part part = this->part(index);
    return FocusMark{part.box, part.radius};
}

bool PartsControl::event(QEvent* event) {
    if (event->type() == QEvent::ToolTip) {
        const int index = partAt(QPointF(static_cast<QHelpEvent*>(event)->pos()) / look().scale);
        if (index >= 0 && !part(index).tip.isEmpty()) {
            showTip(this, Spot{this, index}.box(), part(index).tip);
            return true;
        }
    }
    if (event->type() == QEvent::ContextMenu && partHeld_) {
        const auto* menu = static_cast<QContextMenuEvent*>(event);
        const bool isKey = menu->reason() == QContextMenuEvent::Keyboard;
        // The menu key means the current part, a right click the one under the pointer. With -1
        // nothing is called, but the event still counts as handled.
        holdPart(isKey ? current_ : usablePartAt(QPointF(menu->pos())));
        pressLong();
        return true;
    }
    if (event->type() == QEvent::Leave || event->type() == QEvent::Hide) setHovered(-1);
    if (event->type() == QEvent::FocusIn && current_ < 0) {
        // To the chosen one, else to the first. In long lists the chosen one has been given already.
        int first = -1;
        // Takes the first enabled part, then goes on until an enabled one that is checked replaces
        // it. With part 0 disabled, 1 enabled and 3 checked, `first` becomes 1, then 3, and the
        // loop ends. It stops after 100 parts, as each one has to be built to be asked.
        for (int i = 0; i < std::min(partCount(), 100) && (first < 0 || !part(first).checked); ++i) {
            if (part(i).enabled && (first < 0 || part(i).checked)) first = i;
        }
        setCurrentPart(first);
    }
    return Control::event(event);
}

void PartsControl::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return event->ignore();
    holdPart(usablePartAt(event->position()));
    if (partHeld_ && heldPart_ >= 0) longPress_.set(500ms, [this] { pressLong(); });
    update();
}

void PartsControl::mouseMoveEvent(QMouseEvent* event) {
    const int index = usablePartAt(event->position());
    setHovered(isByFinger(*event) ? -1 : index);
    // Sliding off the part drops the press and its long-press alarm; sliding back doesn't bring
    // them back.
    if (index != heldPart_) forgetPress();
}

void PartsControl::mouseReleaseEvent(QMouseEvent* event) {
    // Has to be read before `forgetPress`, which clears it.
    const int held = partStillHeld();
    forgetPress();
    if (held < 0 || held != usablePartAt(event->position())) return;
    setCurrentPart(held);
    runPart(held);
}

void PartsControl::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    if (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space) {
        // A key that is held down runs the part once; its repeats are swallowed.
        if (!event->isAutoRepeat()) runPart(current_);
        return;
    }
    // Arrows on the number pad carry the keypad modifier, so that one is let through.
    if (event->modifiers() & ~Qt::KeypadModifier) return event->ignore();
    const int next = partBeside(current_, key);
    // Nothing lies that way, or it is no arrow: the event is ignored, so that a parent can use it.
    if (next == current_) return event->ignore();
    setCurrentPart(next);
}

// The nearest usable part that lies in the arrow's direction; being in line counts more than being near.
int PartsControl::partBeside(int index, int key) const {
    if (index < 0 || index >= partCount()) return index;
    const QPointF direction = key == Qt::Key_Left    ? QPointF(-1, 0)
                              : key == Qt::Key_Right ? QPointF(1, 0)
                              : key == Qt::Key_Up    ? QPointF(0, -1)
                              : key == Qt::Key_Down  ? QPointF(0, 1)
                                                     : QPointF();
    if (direction.isNull()) return index;
    const QPointF from = part(index).box.center();
    int best = index;
    double least = std::numeric_limits<double>::max();
    for (int i = 0; i < partCount(); ++i) {
        const Part other = part(i);
        const QPointF way = other.box.center() - from;
        const double ahead = QPointF::dotProduct(way, direction);
        // Leaves out parts behind or level with this one; less than one unit ahead counts as
        // level.
        if (i == index || !other.enabled || ahead < 1) continue;
        const double beside = std::abs(way.x() * direction.y()) + std::abs(way.y() * direction.x());
        // For the right arrow, a part 100 ahead and in line costs 100, while one 40 ahead but 20
        // aside costs 40 + 80 = 120, so the farther one wins.
        const double distance = ahead + 4 * beside;
        if (distance < least) {
            least = distance;
            best = i;
        }
    }
    return best;
}

QRect Spot::box() const {
    const auto* parts = dynamic_cast<const PaintedParts*>(widget);
    if (part < 0 || !parts) return widget->rect();
    const QRectF units = parts->part(part).box;
    const double scale = lookOf(widget).scale;
    return QRectF(units.topLeft() * scale, units.size() * scale).toRect();
}

void Spot::press() const {
    // Goes through `runPart` rather than `pressPart`, so a disabled part or a busy control isn't
    // pressed.
    if (auto* parts = dynamic_cast<PartsControl*>(widget); parts && part >= 0) return parts->runPart(part);
    if (auto* control = dynamic_cast<Control*>(widget)) control->press();
}

void Spot::focus() const {
    // Set before the focus arrives: with no current part, the `FocusIn` branch of
    // `PartsControl::event` would pick one itself.
    if (auto* parts = dynamic_cast<PaintedParts*>(widget); parts && part >= 0) parts->setCurrentPart(part);
    widget->setFocus(Qt::OtherFocusReason);
}

Spot findSpot(QWidget* root, const QString& key) {
    // Widgets' own names are tried before any painted part, so a widget wins when both bear the
    // key. `root` itself isn't among its children.
    const auto widgets = root->findChildren<QWidget*>();
    for (QWidget* widget : widgets) {
        if (widget->objectName() == key && widget->isVisibleTo(root)) return {widget, -1};
    }
    for (QWidget* widget : widgets) {
        const auto* parts = dynamic_cast<const PaintedParts*>(widget);
        if (!parts || !widget->isVisibleTo(root)) continue;
        if (const int index = parts->partWithKey(key); index >= 0) return {widget, index};
    }
    return {};
}

}  // namespace zeq
