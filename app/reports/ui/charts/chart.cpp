/*
 * Holds what the report charts share, while a subclass supplies its parts, its heights and the
 * painting itself. The subclass stores new data and then calls dataChanged, which brings the focus
 * policy, the chosen part and the growth in line with partCount and asks for layout and
 * repainting. Growth takes grown_ from 0 to 1 with repaints on the way, and the subclass scales
 * its shapes by that value. Pointer, press and keyboard all end in showFigures. Part boxes are in
 * unscaled units; the look's scale comes in only where they meet the widget's pixels.
 */
#include "app/reports/ui/charts/chart.h"

#include <QMouseEvent>

#include "app/core/literals.h"
#include "app/kit/overlays/tip.h"

namespace zeq {

ChartPalette chartPaletteOf(const Look& look) {
    const QColor line = look.colours().hairline;
    if (look.theme->dark) return {{QColor(0x9385D6), QColor(0xD95926), QColor(0x199E70)}, line};
    return {{QColor(0x7B6BF4), QColor(0xEB6834), QColor(0x1BAF7A)}, line};
}

TextStyle chartNoteStyle(const Look& look) {
    return fontSize13(look.type().note);
}

Chart::Chart(const QString& key, ChartFormat format, int growMilliseconds)
    : PartsControl(key),
      format_(std::move(format)),
      growMilliseconds_(growMilliseconds),
      grown_([this] { update(); }) {
    setFocusPolicy(Qt::NoFocus);
}

void Chart::setHeight(Height height) {
    height_ = height;
    setSizePolicy(QSizePolicy::Preferred,
                  height == Height::filled ? QSizePolicy::Expanding : QSizePolicy::Fixed);
    updateGeometry();
}

QSizeF Chart::wishedSize() const {
    const double own = partCount() ? ownHeight() : usualHeight;
    // Charts of the usual height fit a card; only larger texts may need more.
    return {320, height_ == Height::usual ? std::max(usualHeight, own) : own};
}

// Only a filled chart may be squeezed below its wished height. Without data it needs just three
// times the note's text size.
QSizeF Chart::leastSize() const {
    const double own = partCount() ? lowestHeight() : chartNoteStyle(look()).size * 3;
    return {160, height_ == Height::filled ? own : wishedSize().height()};
}

// A chart of the usual height can get a box higher than its own height; it is still drawn in its
// own height, from the top.
QRectF Chart::place() const {
    const QRectF all = box();
    return height_ == Height::filled ? all : QRectF(0, 0, all.width(), ownHeight());
}

Part Chart::figurePart(int index, const QString& name, const QString& value, QRectF box) const {
    return {.key = u"%1-%2"_s.arg(objectName()).arg(index),
            .name = name,
            .value = value,
            .box = box,
            .role = QAccessible::ListItem,
            .tip = name + u'\n' + value};
}

void Chart::dataChanged() {
    setFocusPolicy(partCount() ? Qt::TabFocus : Qt::NoFocus);
    if (currentPart() >= partCount()) setCurrentPart(-1);
    // Back to 0, so that the next data grows in afresh.
    if (!partCount()) grown_.set(0);
    grow();
    updateGeometry();
    update();
}

void Chart::grow() {
    constexpr Curve curve{0.165, 0.84, 0.44, 1};
    // Data that comes while the chart is hidden waits for the Show event, which calls this again.
    // Once the target is 1, newer data is drawn without another growth.
    if (isVisible() && partCount() && grown_.target() < 1) grown_.to(1, {growMilliseconds_, curve});
}

void Chart::paint(Canvas& canvas, QRectF box) {
    if (!partCount()) {
        canvas.text(box, u"Энэ хугацаанд мэдээлэл алга"_s, chartNoteStyle(canvas.look),
                    {.alignment = Qt::AlignCenter, .lines = 0});
        return;
    }
    paintChart(canvas);
}

void Chart::showFigures(int index) {
    const QRectF units = tipBox(index);
    const double scale = look().scale;
    showTip(this, QRectF(units.topLeft() * scale, units.size() * scale).toRect(), part(index).tip);
}

int Chart::partBeside(int index, int key) const {
    // With nothing chosen yet, the key chooses the first part instead of moving from -1.
    return index < 0 && partCount() ? 0 : PartsControl::partBeside(index, key);
}

void Chart::revealPart(int index) {
    if (hasFocus()) showFigures(index);
}

bool Chart::event(QEvent* event) {
    // The figures show already.
    if (event->type() == QEvent::ToolTip) return true;
    if (event->type() == QEvent::FocusIn) {
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        // A window that opens gives its focus away: no figures may show by themselves.
        if (reason != Qt::TabFocusReason && reason != Qt::BacktabFocusReason) return Control::event(event);
    }
    const bool handled = PartsControl::event(event);
    if (event->type() == QEvent::FocusIn && currentPart() >= 0) showFigures(currentPart());
    if (event->type() == QEvent::Show) grow();
    if (event->type() == QEvent::FocusOut) hideTip();
    return handled;
}

void Chart::mouseMoveEvent(QMouseEvent* event) {
    PartsControl::mouseMoveEvent(event);
    // Comes after the base call, so that the arrow is the cursor that stays.
    setCursor(Qt::ArrowCursor);
    const int index = partAt(event->position() / look().scale);
    index >= 0 ? showFigures(index) : hideTip();
}

}  // namespace zeq
