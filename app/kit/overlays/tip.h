#pragma once

#include <QRect>
#include <QString>

class QWidget;

namespace zeq {

/// Shows a short text beside a place in the widget (pixels) until the pointer leaves it. Controls show their
/// tooltips with it; charts call it themselves, so that theirs come at once.
void showTip(QWidget* widget, QRect place, const QString& text);
/// Given: only when it is this widget's.
void hideTip(const QWidget* owner = nullptr);

}  // namespace zeq
