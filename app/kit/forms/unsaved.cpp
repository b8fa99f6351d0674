#include "app/kit/forms/unsaved.h"

#include <QEvent>

#include "app/core/literals.h"

namespace zeq {

static const QString name = u"unsaved"_s;

Unsaved::Unsaved(QWidget& page) : QObject(&page), page_(page) {
    setObjectName(name);
    page.installEventFilter(this);
}

void Unsaved::set(bool isThere) {
    isThere_ = isThere;
    follow();
}

bool Unsaved::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Show || event->type() == QEvent::Hide) follow();
    return false;
}

void Unsaved::follow() {
    const bool holds = isThere_ && page_.isVisible();
    if (!holds) hold_.reset();
    if (holds && !hold_) hold_.emplace();
}

bool hasUnsavedSettings(const QWidget* page) {
    return std::ranges::any_of(page->findChildren<QObject*>(name), [](const QObject* part) {
        return static_cast<const Unsaved*>(part)->isThere();
    });
}

}  // namespace zeq
