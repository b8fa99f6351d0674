#pragma once

#include <QRandomGenerator>
#include <QTest>

#include "app/core/literals.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/painted_parts.h"
#include "app/shell/ui/till_window.h"

namespace zeq {

/// The number that somebody asks for in the environment.
inline int wishedNumber(const char* name, int usual) {
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : usual;
}

/// Somebody who presses and types whatever comes; a seed makes it somebody else.
class AnyHand {
  public:
    /// Whether this control, or this part of it, is pressed at all. -1: it has none.
    using Wish = std::function<bool(const Control& control, int part)>;

    explicit AnyHand(int seed) : random(quint32(seed)) {}

    template <class T>
    const T& any(const std::vector<T>& all) {
        return all[size_t(random.bounded(int(all.size())))];
    }
    /// The key of what was pressed; empty: nothing.
    QString tapAnything(TillWindow& window, const Wish& isWished) {
        std::vector<std::pair<QPoint, QString>> places;
        for (Control* control : window.findChildren<Control*>()) {
            const QString& key = control->objectName();
            if (!control->isVisible() || !layerOf(&window.stage()).isReachable(control)) continue;
            // Nobody shows this window on a screen, and the menu would lead out of each page at once.
            if (key == u"main-window-fullscreen" || (key.startsWith(u"menu-") && random.bounded(12)))
                continue;
            const auto* parts = dynamic_cast<const PaintedParts*>(control);
            const int part = parts && parts->partCount() > 0 ? random.bounded(parts->partCount()) : -1;
            if (!isWished(*control, part)) continue;
            const QPoint place = control->mapTo(&window, Spot{control, part}.box().center());
            if (window.rect().contains(place))
                places.emplace_back(place, part < 0 ? key : parts->part(part).key);
        }
        if (places.empty()) return {};
        const auto& [place, key] = any(places);
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, place);
        return key;
    }
    void typeAnything(const TillWindow& window) {
        const std::vector texts{u"Миний цай"_s, u"4500"_s, u"5"_s, u"99112233"_s, u"-"_s};
        for (const QChar character : any(texts)) {
            QKeyEvent event(QEvent::KeyPress, character.toUpper().unicode(), {}, QString(character));
            if (window.focusWidget()) QCoreApplication::sendEvent(window.focusWidget(), &event);
        }
    }
    void pressAnyKey(const TillWindow& window) {
        const std::vector keys{Qt::Key_Return, Qt::Key_Return, Qt::Key_Escape,
                               Qt::Key_Tab,    Qt::Key_F12,    Qt::Key_F2};
        QTest::keyClick(window.windowHandle(), any(keys));
    }

    QRandomGenerator random;
};

}  // namespace zeq
