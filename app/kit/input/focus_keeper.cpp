#include "app/kit/input/focus_keeper.h"

#include <QApplication>
#include <QScrollArea>

#include "app/kit/control.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"

namespace zeq {

static bool isUsable(const QWidget* widget) {
    return widget->isVisible() && widget->isEnabled();
}

FocusKeeper::FocusKeeper(Stage& stage) : QObject(&stage), stage_(stage) {
    connect(qApp, &QApplication::focusChanged, this, &FocusKeeper::changed);
}

FocusKeeper* FocusKeeper::of(const Stage& stage) {
    return stage.findChild<FocusKeeper*>(QString(), Qt::FindDirectChildrenOnly);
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
    if (!from || (to && isUsable(from)) || !stage_.isAncestorOf(from)) {
        if (to && waiting_) followRest(*to);
        return;
    }
    QWidget* home = from->parentWidget();
    while (home && home != &stage_ && !isUsable(home))
        home = home->parentWidget();
    if (!home) return;
    const Loss loss{from, to, home, from->mapTo(home, from->rect().center()), from->isEnabled()};
    // Until then whoever hid it has shown what comes next.
    QMetaObject::invokeMethod(
        this, [this, loss] { settle(loss); }, Qt::QueuedConnection);
}

// Behind a dialog it still waits; whoever chose something else meanwhile keeps that.
void FocusKeeper::followRest(const QWidget& to) {
    if (to.isAncestorOf(waiting_))
        QMetaObject::invokeMethod(this, &FocusKeeper::giveBack, Qt::QueuedConnection);
    else if (stage_.isAncestorOf(&to) && stage_.layer().isReachable(waiting_))
        std::exchange(waiting_, {})->removeEventFilter(this);
}

void FocusKeeper::settle(const Loss& loss) {
    if (!stage_.isActiveWindow()) return;
    if (QApplication::focusWidget() != loss.to) {
        // A dialog has opened meanwhile.
        const bool isCovered = loss.from && loss.from->isVisible() && !stage_.layer().isReachable(loss.from);
        return isCovered && !loss.from->isEnabled() ? awaitReturn(loss.from) : void();
    }
    if (loss.from && isUsable(loss.from)) {
        // It was moved, or disabled for a moment; else, without an heir, it gave the focus up by itself.
        if (loss.to || !loss.wasEnabled) loss.from->setFocus(Qt::OtherFocusReason);
        return;
    }
    if (!loss.home || !loss.home->isVisible()) return;
    QWidget* heir = loss.home;
    for (QWidget* at = loss.home->childAt(loss.place); at && at != loss.home; at = at->parentWidget())
        heir = at;
    if (!isUsable(heir)) {
        // Nobody took its place.
        loss.home->setFocus(Qt::OtherFocusReason);
        return awaitReturn(loss.from);
    }
    QWidget* own = heir->focusWidget();
    (own && isUsable(own) ? own : heir)->setFocus(Qt::OtherFocusReason);
}

// While a PIN is checked, say, Enter presses nothing.
void FocusKeeper::awaitReturn(QWidget* disabled) {
    // Where all around it is disabled after it, Qt chooses one of the others, which then is disabled, too.
    const bool hasFirst = waiting_ && waiting_->isVisible() && !waiting_->isEnabled();
    if (!disabled || (hasFirst && stage_.layer().isReachable(waiting_))) return;
    if (waiting_) waiting_->removeEventFilter(this);
    waiting_ = disabled;
    disabled->installEventFilter(this);
}

void FocusKeeper::giveBack() {
    // Also while another window is the active one.
    const QWidget* rest = stage_.window()->focusWidget();
    if (!waiting_ || !isUsable(waiting_) || !rest || !rest->isAncestorOf(waiting_)) return;
    waiting_->removeEventFilter(this);
    std::exchange(waiting_, {})->setFocus(Qt::OtherFocusReason);
}

bool FocusKeeper::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::EnabledChange) giveBack();
    return false;
}

}  // namespace zeq
