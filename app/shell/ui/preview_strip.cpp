/*
 * Paints a strip of fixed height with one line of text along a window's upper edge, and tells the
 * window's layout what room is left below it.
 */
#include "app/shell/ui/preview_strip.h"

#include "app/core/literals.h"
#include "app/kit/look/canvas.h"

namespace zeq {

namespace {

constexpr int stripHeight = 26;

}  // namespace

PreviewStrip::PreviewStrip(const Theme& theme, const QString& text, QWidget* window)
    : QWidget(window), theme_(theme), text_(text) {
    setObjectName(u"preview-strip"_s);
    setAccessibleName(text);
    // Colours are read anew in each paint, so a changed theme needs only a repaint. The theme is
    // kept by reference and must outlive the strip.
    theme.watch(this, [this] { update(); });
}

// Give it the whole window each time, not what an earlier call left. 1280 by 800 at 0,0 puts the
// strip at 1280 by 26 and returns 1280 by 774 at 0,26.
QRect PreviewStrip::takeFrom(QRect window) {
    setGeometry(QRect(window.topLeft(), QSize(window.width(), stripHeight)));
    return window.adjusted(0, stripHeight, 0, 0);
}

void PreviewStrip::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const AppTheme& theme = theme_.now();
    painter.fillRect(rect(), theme.accentGround);
    const TextStyle style{.size = 13, .weight = TextWeight::bold, .colour = Qt::white};
    paintText(painter, QRectF(rect()).adjusted(12, 0, -12, 0), text_, style,
              {.alignment = Qt::AlignCenter, .fit = TextFit::ellipsis});
}

}  // namespace zeq
