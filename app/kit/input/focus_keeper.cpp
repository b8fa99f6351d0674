#include "app/kit/input/focus_keeper.h"

#include <QApplication>

#include "app/kit/stage.h"

namespace zeq {

static bool isUsable(const QWidget* widget) {
    return widget->isVisible() && widget->isEnabled();
}

FocusKeeper::FocusKeeper(Stage& stage) : QObject(&stage), stage_(stage) {
    connect(qApp, &QApplication::focusChanged, this, &FocusKeeper::changed);
}

void FocusKeeper::changed(QWidget* from, QWidget* to) {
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
    QWidget* own = heir->focusWidget();
    (own && isUsable(own) ? own : heir)->setFocus(Qt::OtherFocusReason);
}

}  // namespace zeq
