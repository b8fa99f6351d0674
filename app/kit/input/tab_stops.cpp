#include "app/kit/input/tab_stops.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLayout>
#include <QSet>
#include <vector>

#include "app/kit/overlays/overlay_frame.h"

namespace zeq {

namespace {

/// Where the Tab key stops: at a widget, in what its layout holds, then in what it places by itself.
struct TabStops {
    std::vector<QWidget*> stops;
    /// So many come before the focus, also where it only keeps the place of something that has gone.
    size_t before = 0;

    void add(QWidget* widget) {
        if (seen_.contains(widget) || !widget->isVisible() || !widget->isEnabled()) return;
        seen_.insert(widget);
        // A dialog is gone through by itself; one that closes still shows for a moment.
        if (qobject_cast<OverlayFrame*>(widget)) return;
        if (widget == QApplication::focusWidget()) before = stops.size();
        if (widget->focusPolicy() & Qt::TabFocus) stops.push_back(widget);
        if (QLayout* layout = widget->layout()) addMembers(*layout);
        for (QObject* child : widget->children()) {
            if (auto* own = qobject_cast<QWidget*>(child)) add(own);
        }
    }

  private:
    void addMembers(QLayout& layout) {
        for (int i = 0; i < layout.count(); ++i) {
            if (QWidget* member = layout.itemAt(i)->widget()) add(member);
            if (QLayout* inner = layout.itemAt(i)->layout()) addMembers(*inner);
        }
    }

    QSet<QWidget*> seen_;
};

/// Takes the first key there, if it would lead on.
class HabitualKey : public QObject {
  public:
    explicit HabitualKey(QWidget* at) : QObject(at) { at->installEventFilter(this); }

  protected:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::KeyPress && event->type() != QEvent::FocusOut) return false;
        parent()->removeEventFilter(this);
        deleteLater();
        const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
        return key == Qt::Key_Tab || key == Qt::Key_Return || key == Qt::Key_Enter;
    }
};

}  // namespace

void leadOnTo(QWidget& next) {
    next.setFocus(Qt::OtherFocusReason);
    if (QWidget* at = QApplication::focusWidget()) new HabitualKey(at);
}

bool tabInside(const QWidget& place, bool next) {
    TabStops found;
    for (QObject* child : place.children()) {
        if (auto* widget = qobject_cast<QWidget*>(child)) found.add(widget);
    }
    const std::vector<QWidget*>& stops = found.stops;
    if (stops.empty()) return true;
    const size_t count = stops.size();
    const bool isStop = found.before < count && stops[found.before] == QApplication::focusWidget();
    const size_t to = (found.before + (next ? size_t(isStop) : count - 1)) % count;
    stops[to]->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
}

}  // namespace zeq
