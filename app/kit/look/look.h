#pragma once

#include <QRectF>
#include <QSizeF>
#include <functional>

#include "app/kit/look/theme.h"

class QWidget;

namespace zeq {

/// How a window or a window's part arranges itself.
enum class ScreenLayout { tall, square, wide };

ScreenLayout screenLayoutForSize(QSizeF size);

/// What a control must know of the window that it stands in. All sizes of the kit are units; `px` is the one
/// function that turns them into the window's pixels. A window wider than 760 is drawn at 0.8.
struct Look {
    const AppTheme* theme = nullptr;
    double scale = 1;
    /// Texts grow by it besides; 1 to 3.
    double textScale = 1;
    /// The window's size in units.
    QSizeF window;

    int px(double units) const { return qRound(units * scale); }
    QSize px(QSizeF units) const { return {qCeil(units.width() * scale), qCeil(units.height() * scale)}; }
    double units(double pixels) const { return pixels / scale; }
    QSizeF units(QSizeF pixels) const { return pixels / scale; }
    QRectF units(QRectF pixels) const { return {pixels.topLeft() / scale, pixels.size() / scale}; }

    const SurfaceTheme& surface() const { return theme->surface; }
    const AppColors& colours() const { return theme->colours; }
    const TypeScale& type() const { return theme->type; }
    ScreenLayout layout() const { return screenLayoutForSize(window); }
    bool operator==(const Look&) const = default;
};

double windowScale(double width);

/// The look of the nearest Stage above the widget.
const Look& lookOf(const QWidget* widget);
inline const SurfaceTheme& surfaceThemeOf(const QWidget* widget) {
    return lookOf(widget).surface();
}
inline ScreenLayout screenLayoutOf(const QWidget* widget) {
    return lookOf(widget).layout();
}

/// Sent to every widget below a Stage after its look changed.
int lookChangeEvent();
/// Calls it after the widget's size or look changed, and when it shows.
void whenReshaped(QWidget* widget, std::function<void()> call);

}  // namespace zeq
