/*
 * Paints a column of equally high rows and opens it as a popup in two ways. Painting, hit testing
 * and scrolling share the geometry of rowHeight() and rowBox(). chooseFromList() gives the list
 * the focus and waits for the answer, while showListBelow() leaves the focus in a field whose
 * owner moves the current row. A choice is reported as an index, so the receiver's data must keep
 * the order of the rows.
 */
#include "app/kit/popup_list.h"

#include "app/core/text.h"
#include "app/kit/app_dialog.h"
#include "app/kit/scroll_box.h"

namespace zeq {

namespace {

constexpr double edge = 6;

TextStyle rowStyle(const Look& look) {
    return {15, TextWeight::strong, look.surface().ink, 1.35};
}

}  // namespace

PopupList::PopupList(const QString& key, QWidget* parent) : PartsControl(key, parent) {}

void PopupList::setRows(std::vector<PopupRow> rows) {
    rows_ = std::move(rows);
    // The old index may lie beyond the new rows. The loop then stops at the first checked row that
    // becomes current; without one, none is.
    setCurrentPart(-1);
    for (int i = 0; i < partCount() && currentPart() < 0; ++i) {
        if (rows_[static_cast<size_t>(i)].checked) setCurrentPart(i);
    }
    updateGeometry();
    update();
}

double PopupList::rowHeight() const {
    return std::max(44.0, lineHeight(rowStyle(look()), look().textScale) + 16);
}

QRectF PopupList::rowBox(int index) const {
    // With rows 44 high, row 2 starts at 6 + 2 * 44 = 94.
    return {edge, edge + index * rowHeight(), box().width() - 2 * edge, rowHeight()};
}

Part PopupList::part(int index) const {
    // The index is not checked here; it must be below the number of rows.
    const PopupRow& row = rows_[static_cast<size_t>(index)];
    return {.key = row.key,
            .name = row.text,
            .value = row.note,
            .box = rowBox(index),
            .role = QAccessible::ListItem,
            .enabled = row.enabled,
            .checked = row.checked};
}

int PopupList::partAt(QPointF place) const {
    // The reverse of rowBox(): with rows 44 high, 100 gives 94 / 44, so row 2. Rounding down
    // matters above the first row, where 3 gives -1; cutting off the fraction would give row 0.
    const int index = qFloor((place.y() - edge) / rowHeight());
    return index >= 0 && index < partCount() ? index : -1;
}

void PopupList::pressPart(int index) {
    if (chosen_) chosen_(index);
}

void PopupList::revealPart(int index) {
    revealInScrollArea(this, rowBox(index));
}

QSizeF PopupList::wishedSize() const {
    const double scale = look().textScale;
    const TextStyle style = rowStyle(look());
    // The extra widths are those that paint() takes away: 30 for an icon, 28 for the check mark,
    // 16 before a note, and at the end 24 for the padding inside a row. Change them together, or
    // the text gets too little room.
    double width = 140;
    for (const PopupRow& row : rows_) {
        double needed = estimatedTextWidth(row.text, style, scale) + 2;
        if (!row.note.isEmpty()) needed += 16 + estimatedTextWidth(row.note, fontSize13(style), scale);
        width = std::max(width, needed + (row.icon ? 30 : 0) + (row.checked ? 28 : 0));
    }
    return {std::ceil(width) + 2 * edge + 24, 2 * edge + rowHeight() * partCount()};
}

void PopupList::paint(Canvas& canvas, QRectF) {
    const SurfaceTheme& theme = canvas.surface();
    for (int i = 0; i < partCount(); ++i) {
        const PopupRow& row = rows_[static_cast<size_t>(i)];
        const QRectF box = rowBox(i);
        // A list led from outside has no focus of its own, so its current row is tinted
        // regardless, and the focus mark below is left out.
        const bool current = i == currentPart() && (led_ || hasFocus());
        if (row.enabled && (i == hoveredPart() || i == heldPart() || current))
            canvas.fill(box, 12, theme.accentWash);
        if (!led_) paintPartFocus(canvas, i, box, 12);
        const QColor colour = !row.enabled ? fadedThemeColor(theme)
                              : row.danger ? theme.dangerTone.ink
                                           : theme.ink;
        const TextStyle style = withColour(rowStyle(canvas.look), colour);
        QRectF rest = box.adjusted(12, 0, -12, 0);
        if (row.icon) {
            canvas.icon({rest.left(), rest.center().y() - 10, 20, 20}, *row.icon,
                        row.danger ? colour : theme.inkMuted);
            rest.setLeft(rest.left() + 30);
        }
        if (row.checked) {
            canvas.icon({rest.right() - 18, rest.center().y() - 9, 18, 18}, KitIconName::check, theme.accent);
            rest.setRight(rest.right() - 28);
        }
        if (!row.note.isEmpty()) {
            const TextStyle note = withColour(fontSize13(style), theme.inkMuted);
            // A long note gets at most half of the rest: of 176 it takes 88, and after the gap of
            // 16 the text keeps 72.
            const double width = std::min(canvas.width(row.note, note), rest.width() / 2);
            canvas.text({rest.right() - width, rest.top(), width, rest.height()}, row.note, note);
            rest.setRight(rest.right() - width - 16);
        }
        canvas.text(rest, row.text, style);
    }
}

// The rows and the key are taken by value, so they live in the coroutine while it waits. build
// moves the rows out and can therefore fill one list only.
Task<std::optional<int>> chooseFromList(QWidget* anchor, std::vector<PopupRow> rows, QString key) {
    const auto build = [&](const Answer<int>& answer) -> QWidget* {
        auto* list = new PopupList(key);
        list->setRows(std::move(rows));
        list->whenChosen([answer](int index) { answer(index); });
        auto* scroll = new ScrollBox(list);
        list->setFocus();
        return scroll;
    };
    const OverlayOptions options{.shape = OverlayShape::popup, .anchor = anchor};
    co_return co_await showAppDialog<int>(anchor, build, options);
}

Overlay showListBelow(QWidget* field, PopupList* list) {
    list->setLedFromOutside(true);
    // Otherwise a click on a row could take the focus from the field.
    list->setFocusPolicy(Qt::NoFocus);
    return layerOf(field).open(new ScrollBox(list),
                               {.shape = OverlayShape::popup, .anchor = field, .keepsFocusOutside = true});
}

}  // namespace zeq
