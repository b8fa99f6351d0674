/*
 * Draws a list of rows as the parts of a single control and opens such lists in popups. The places
 * of the rows, for painting as well as for finding what is pressed, come from tops(), which keeps
 * its results for each width until the rows or the look change. chooseFromList() gives the list
 * the focus and waits for an answer, and opensMenu() ties that to a button. showListBelow()
 * instead leaves the focus in a field, from which the list is led.
 */
#include "app/kit/overlays/popup_list.h"

#include "app/core/literals.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/overlays/app_dialog.h"

namespace zeq {

namespace {

// Kept free around the rows on all four sides.
constexpr double edge = 6;
constexpr double iconRoom = 30;
/// For the check mark of a row that is chosen.
constexpr double checkRoom = 26;

TextStyle noteStyle(const Look& look) {
    return {13, TextWeight::strong, look.surface().inkMuted, 1.35, 0, true};
}

// Both measuring and painting go through this, so that they agree. A disabled row isn't marked as
// dangerous.
RowContent contentOf(const PopupRow& row) {
    return {.title = row.text,
            .subtitle = row.subtitle,
            .mark = row.mark,
            .hint = row.hint,
            .indent = row.indent,
            .isDanger = row.danger && row.enabled};
}

/// A checked row shows its mark in place of the note.
double noteRoom(const Look& look, const PopupRow& row) {
    // A result of 0 also tells paintRowAt() to leave the note out. Otherwise 16 are added as a
    // gap: a note 41.3 wide takes 58.
    if (row.note.isEmpty() || row.checked) return 0;
    return std::ceil(textWidth(row.note, noteStyle(look), look.textScale)) + 16;
}

double iconWidth(const PopupRow& row) {
    return row.icon ? iconRoom : 0;
}

}  // namespace

PopupList::PopupList(const QString& key, QWidget* parent) : PartsControl(key, parent) {
    sizeChanged();
}

void PopupList::setRows(std::vector<PopupRow> rows) {
    rows_ = std::move(rows);
    // The heights were those of the old rows.
    measured_.clear();
    // An old index needn't fit the new rows. The loop then makes the first checked row the current
    // one; without any, none is.
    setCurrentPart(-1);
    for (int i = 0; i < partCount() && currentPart() < 0; ++i) {
        if (rows_[static_cast<size_t>(i)].checked) setCurrentPart(i);
    }
    updateGeometry();
    update();
}

void PopupList::setChecked(int index, bool checked) {
    rows_[static_cast<size_t>(index)].checked = checked;
    update();
}

// While it is led, the current row is highlighted although the list doesn't have the focus.
void PopupList::setLedFromOutside(bool led) {
    led_ = led;
    update();
}

// Goes round at both ends and skips disabled rows; if none is enabled the current one stays. With
// no current row a step of 1 leads to the first row, and a step of -1 starts from 0 and so wraps
// to the last. An empty list never enters the loop, so nothing is divided by 0.
void PopupList::moveCurrent(int step) {
    const int count = partCount();
    int next = currentPart() < 0 && step < 0 ? 0 : currentPart();
    for (int i = 0; i < count; ++i) {
        next = (next + step + count) % count;
        if (rows_[static_cast<size_t>(next)].enabled) return setCurrentPart(next);
    }
}

// Gives the top of each row and, at the end, the bottom of the last, so there is one number more
// than rows: heights of 40 and 52 give 6, 46 and 98. Don't hold on to the reference, as a later
// call may clear measured_.
const std::vector<double>& PopupList::tops(double width) const {
    // A layout asks for several widths in turn, with and without a scroll bar.
    if (measured_.size() > 8) measured_.clear();
    // A new width starts with a single number, the edge above the first row.
    const auto [known, isNew] = measured_.try_emplace(width, 1, edge);
    std::vector<double>& tops = known->second;
    if (!isNew) return tops;
    for (const PopupRow& row : rows_) {
        const double room = width - 2 * edge - iconWidth(row);
        const double height =
            rowHeight(look(), rowStyles::choice, contentOf(row), room, noteRoom(look(), row));
        tops.push_back(tops.back() + std::ceil(height));
    }
    return tops;
}

std::optional<double> PopupList::heightAt(double width) const {
    return tops(width).back() + edge;
}

QRectF PopupList::rowBox(int index) const {
    const double width = box().width();
    const auto& tops = this->tops(width);
    const auto place = static_cast<size_t>(index);
    // The number after the last row's top is its bottom, so place + 1 is there for each valid
    // index.
    return {edge, tops[place], width - 2 * edge, tops[place + 1] - tops[place]};
}

// The note is given as the value even for a checked row, which doesn't paint it.
Part PopupList::part(int index) const {
    const PopupRow& row = rows_[static_cast<size_t>(index)];
    return {.key = row.key,
            .name = row.text,
            .value = row.note.isEmpty() ? row.subtitle : row.note,
            .box = rowBox(index),
            .radius = rowStyles::choice.radius,
            .role = QAccessible::ListItem,
            .enabled = row.enabled,
            .checked = row.checked};
}

// Looks for the first top below the place; the row before it is the one meant. With 6, 46 and 98,
// a y of 50 finds 98 and so row 1, while 3 and 98 lie outside the rows and give -1. The x plays no
// part.
int PopupList::partAt(QPointF place) const {
    const auto& tops = this->tops(box().width());
    const auto after = std::ranges::upper_bound(tops, place.y());
    return after == tops.begin() || after == tops.end() ? -1 : static_cast<int>(after - tops.begin()) - 1;
}

void PopupList::pressPart(int index) {
    // A copy, so that the function outlives its own call even if that ends the list.
    if (const auto call = chosen_) call(index);
}

void PopupList::revealPart(int index) {
    revealInScrollArea(this, rowBox(index));
}

// Room for the check mark is counted in each row, checked or not. An empty list wishes for 172 by
// 12, the least width and the edges.
QSizeF PopupList::wishedSize() const {
    double width = 160;
    for (const PopupRow& row : rows_) {
        const double beside = iconWidth(row) + checkRoom;
        width = rowWidth(look(), rowStyles::choice, contentOf(row), noteRoom(look(), row) + beside, width);
    }
    width += 2 * edge;
    return {width, *heightAt(width)};
}

bool PopupList::event(QEvent* event) {
    // Cleared before the base class handles the change, so that whatever it measures is measured
    // with the new look.
    if (event->type() == lookChangeEvent()) measured_.clear();
    // Only now the row has its place in what scrolls.
    if (event->type() == QEvent::Resize && currentPart() >= 0) {
        QMetaObject::invokeMethod(
            this,
            [this] {
                // Asked again, since the rows may have been replaced before the queue got here.
                if (currentPart() >= 0) revealPart(currentPart());
            },
            Qt::QueuedConnection);
    }
    return PartsControl::event(event);
}

void PopupList::paint(Canvas& canvas, QRectF) {
    // The visible region is in pixels, the row boxes in look units. Rows that are scrolled out of
    // sight cost no painting.
    const QRectF seen = canvas.look.units(QRectF(visibleRegion().boundingRect()));
    for (int i = 0; i < partCount(); ++i) {
        if (rowBox(i).intersects(seen)) paintRowAt(canvas, i);
    }
}

void PopupList::paintRowAt(Canvas& canvas, int index) const {
    const PopupRow& row = rows_[static_cast<size_t>(index)];
    const QRectF box = rowBox(index);
    const bool isPointed = row.enabled && (index == hoveredPart() || index == heldPart());
    // A row that only says something isn't faded.
    const RowState state{.enabled = row.enabled || row.text.isEmpty(),
                         .selected = row.checked,
                         .highlighted = row.enabled && index == currentPart() && (led_ || hasFocus()),
                         .hover = isPointed ? 1.0 : 0.0};
    paintRowGround(canvas, box, rowStyles::choice, state);
    if (row.icon) {
        const QColor colour = !row.enabled ? fadedThemeColor(canvas.surface())
                              : row.danger ? canvas.surface().dangerTone.ink
                                           : canvas.surface().inkMuted;
        // The icon takes 20 of the 30 that iconRoom keeps, which leaves 10 before the text.
        canvas.icon({box.left() + rowStyles::choice.side, box.center().y() - 10, 20, 20}, *row.icon, colour);
    }
    const double room = noteRoom(canvas.look, row);
    paintRowContent(canvas, box.adjusted(iconWidth(row), 0, 0, 0), rowStyles::choice, contentOf(row), state,
                    room);
    if (room > 0) {
        const double hint = rowEndWidth(canvas.look, rowStyles::choice, contentOf(row), state);
        // The note ends where the row's hint begins: with the right side at 300, a hint of 40 and
        // a room of 58 it lies between 202 and 260.
        canvas.text({box.right() - hint - room, box.top(), room, box.height()}, row.note,
                    noteStyle(canvas.look), {.alignment = Qt::AlignRight | Qt::AlignVCenter});
    }
}

// The answer is an index into the rows as given, or nothing if the list was dismissed. build may
// refer to rows and key because both live in the coroutine until it ends, but it moves the rows
// out and so works only once.
Task<std::optional<int>> chooseFromList(QWidget* anchor, std::vector<PopupRow> rows, QString key) {
    const auto build = [&](const Answer<int>& answer) -> QWidget* {
        auto* list = new PopupList(key);
        list->setRows(std::move(rows));
        list->whenChosen([answer](int index) { answer(index); });
        list->setAutofocus(true);
        return new ScrollBox(list);
    };
    const OverlayOptions options{.shape = OverlayShape::popup, .anchor = anchor};
    co_return co_await showAppDialog<int>(anchor, build, options);
}

// The list takes no focus, the overlay leaves it outside, and the highlight shows without it;
// these three settings belong together. The field's width is the most that the popup may take and,
// as the anchor's, also the least, so the list is as wide as the field wherever the stage has
// room.
Overlay showListBelow(QWidget* field, PopupList* list) {
    list->setLedFromOutside(true);
    list->setFocusPolicy(Qt::NoFocus);
    const Look& look = lookOf(field);
    auto* scroll = new FadingScrollBox(list);
    scroll->setMaximumHeight(look.px(360));
    return layerOf(field).open(scroll, {.shape = OverlayShape::popup,
                                        .width = look.units(field->width()),
                                        .anchor = field,
                                        .keepsFocusOutside = true});
}

// Takes rows and chosen by value, since references could be gone by the time the answer comes.
// Without a choice nothing is called.
static Task<> openMenu(Control* button, std::vector<PopupRow> rows, std::function<void(int)> chosen) {
    const QString key = button->objectName() + u"-menu"_s;
    const auto choice = co_await chooseFromList(button, std::move(rows), key);
    if (choice) chosen(*choice);
}

void opensMenu(Control* button, std::function<std::vector<PopupRow>()> rows,
               std::function<void(int)> chosen) {
    // The rows are asked for at each press, so the menu shows the state of that moment.
    button->whenPressed([=] { return openMenu(button, rows(), chosen); });
}

}  // namespace zeq
