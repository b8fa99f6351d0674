/*
 * Holds off the idle lock while the page is visible and has unsaved changes; set() and the page's
 * show and hide events lead to follow(), which takes or drops the hold.
 */
#include "app/kit/forms/unsaved.h"

#include <QEvent>

namespace zeq {

Unsaved::Unsaved(QWidget& page) : QObject(&page), page_(page) {
    page.installEventFilter(this);
}

void Unsaved::set(bool isThere) {
    isThere_ = isThere;
    follow();
}

bool Unsaved::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Show || event->type() == QEvent::Hide) follow();
    // False lets the page handle the event, too.
    return false;
}

void Unsaved::follow() {
    const bool holds = isThere_ && page_.isVisible();
    if (!holds) hold_.reset();
    if (holds && !hold_) hold_.emplace();
}

bool hasUnsaved(const QWidget& page) {
    return std::ranges::any_of(page.findChildren<const Unsaved*>(), &Unsaved::isThere);
}

}  // namespace zeq
