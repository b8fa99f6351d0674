#include "app/kit/input/focus_keeper.h"

#include <QApplication>
#include <QScrollArea>

#include "app/kit/control.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/stage.h"

namespace zeq {

static bool isUsable(const QWidget* widget) {
    return widget->isVisible() && widget->isEnabled();
}

FocusKeeper::FocusKeeper(Stage& stage) : QObject(&stage), stage_(stage) {
    connect(qApp, &QApplication::focusChanged, this, &FocusKeeper::changed);
}

/// The field around an input, or the control itself.
static Control* controlAround(QWidget* widget) {
    while (widget && !qobject_cast<Control*>(widget))
        widget = widget->parentWidget();
    return static_cast<Control*>(widget);
}

/// A board of tiles or a strip of categories, which shows its own current part.
static bool scrollsByItself(const Control& control, const Stage& stage) {
    const QWidget* above = control.parentWidget();
    while (above && !qobject_cast<const QScrollArea*>(above))
        above = above->parentWidget();
    const auto* area = static_cast<const QScrollArea*>(above);
    return control.height() >= stage.height() / 3 || (area && control.width() > area->viewport()->width());
}

// Qt does so for the Tab key alone; a field that was refused may stand far below. Whoever pressed sees it.
void FocusKeeper::reveal(QWidget* to) {
    Control* control = controlAround(to);
    if (!control || !stage_.isAncestorOf(control) || QApplication::mouseButtons() != Qt::NoButton) return;
    const auto show = [this, control, to] {
        if (QApplication::focusWidget() == to && !scrollsByItself(*control, stage_))
            revealInScrollArea(control, control->box());
    };
    QMetaObject::invokeMethod(control, show, Qt::QueuedConnection);
}

void FocusKeeper::changed(QWidget* from, QWidget* to) {
    if (to) reveal(to);
    // An explicit choice leaves a control behind that could still be used.
    if (!from || (to && isUsable(from)) || !stage_.isAncestorOf(from)) return;
    QWidget* home = from->parentWidget();
    while (home && home != &stage_ && !isUsable(home))
        home = home->parentWidget();
    if (!home) return;
    const Loss loss{from, to, home, from->mapTo(home, from->rect().center())};
    // Until then whoever hid it has shown what comes next.
    QMetaObject::invokeMethod(
        this, [this, loss] { settle(loss); }, Qt::QueuedConnection);
}

void FocusKeeper::settle(const Loss& loss) {
    if (!stage_.isActiveWindow() || QApplication::focusWidget() != loss.to) return;
    if (loss.from && isUsable(loss.from)) {
        // It was moved; without a heir it gave the focus up by itself.
        if (loss.to) loss.from->setFocus(Qt::OtherFocusReason);
        return;
    }
    if (!loss.home || !loss.home->isVisible()) return;
    QWidget* heir = loss.home;
    for (QWidget* at = loss.home->childAt(loss.place); at && at != loss.home; at = at->parentWidget())
        heir = at;
    if (!isUsable(heir)) return awaitReturn(loss);
    QWidget* own = heir->focusWidget();
    (own && isUsable(own) ? own : heir)->setFocus(Qt::OtherFocusReason);
}

// Nobody took its place: while a PIN is checked, say, Enter presses nothing.
void FocusKeeper::awaitReturn(const Loss& loss) {
    loss.home->setFocus(Qt::OtherFocusReason);
    if (waiting_.from) waiting_.from->removeEventFilter(this);
    waiting_ = loss;
    if (waiting_.from) waiting_.from->installEventFilter(this);
}

bool FocusKeeper::eventFilter(QObject* object, QEvent* event) {
    if (event->type() != QEvent::EnabledChange || !waiting_.from || !waiting_.from->isEnabled()) return false;
    object->removeEventFilter(this);
    const Loss loss = std::exchange(waiting_, {});
    if (loss.home && QApplication::focusWidget() == loss.home) loss.from->setFocus(Qt::OtherFocusReason);
    return false;
}

}  // namespace zeq
