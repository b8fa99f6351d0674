#pragma once

#include "app/kit/forms/inspector_form.h"
#include "app/kit/overlays/panel_window.h"

namespace zeq {

struct Inspector {
    QString key;
    QString title;
    QString subtitle = {};
    std::optional<KitIconName> icon = {};
    double width = 764;
};

/// Opens the window in which one record is edited: as a rule an InspectorBody and an InspectorFooter. A tap
/// outside leaves it open, so that nothing that was typed is lost.
template <class T>
Task<std::optional<T>> showInspector(const QWidget* from, Inspector inspector,
                                     std::function<KitPanelWindow::Content(const Answer<T>&)> build) {
    PanelWindow window{.key = inspector.key,
                       .head = {.title = inspector.title,
                                .icon = inspector.icon,
                                .subtitle = inspector.subtitle,
                                .closeKey = QStringLiteral("inspector-close")},
                       .width = inspector.width,
                       .closesByTap = false};
    co_return co_await showPanelWindow<T>(from, std::move(window), std::move(build));
}

}  // namespace zeq
