/*
 * Paints the rows of a table and turns pointer, keys and accessibility requests into calls on its
 * model. Each row takes stride() consecutive part numbers: slot 0 is the row itself, and each
 * later slot is one entry of actionColumns_, so part numbers change their meaning when that list
 * does. Painting, hit testing and focus marks take their boxes from rowBox() and actionBox(),
 * which keeps what is drawn and what is pressed in the same place. All geometry is in units; only
 * event() and paintEvent() convert from pixels.
 */
#include "app/kit/tables/table_rows.h"

#include <QHelpEvent>
#include <QKeyEvent>
#include <QPaintEvent>
#include <QPointer>
#include <cmath>

#include "app/core/literals.h"
#include "app/kit/marks/choice_marks.h"
#include "app/kit/overlays/tip.h"
#include "app/kit/tables/column_widths.h"
#include "app/kit/tables/narrow_row.h"

namespace zeq {

namespace {

constexpr double cardRadius = 14;
/// The content's distance from the edges in narrow rows.
constexpr double narrowSide = 20;

}  // namespace

// The model is held by reference and must outlive the widget. The list of actions is a snapshot of
// it, so findActions() has to run again when check boxes or action columns come or go.
TableRows::TableRows(const TableModel& model, QWidget* parent)
    : PartsControl(model.name + u"-rows"_s, parent), model_(model) {
    findActions();
}

// The rows' own check box comes first, then the columns in the model's order. With a check box and
// actions in columns 2 and 5 the list is {-1, 2, 5} and the stride is 4.
void TableRows::findActions() {
    actionColumns_.clear();
    if (model_.tick) actionColumns_.push_back(-1);
    for (int i = 0; i < static_cast<int>(model_.columns.size()); ++i) {
        if (model_.columns[static_cast<size_t>(i)].action) actionColumns_.push_back(i);
    }
}

// All rows have the same height, so the place follows from the number alone: with a height of 48
// and an offset of 100, row 3 starts at 144 - 100 = 44. Only the vertical offset counts here;
// cells apply the horizontal one themselves.
QRectF TableRows::rowBox(int row) const {
    return {0, row * model_.rowHeight - model_.offset.y(), box().width(), model_.rowHeight};
}

// Searches from the top, so the first of several equal keys wins; -1 when there is none.
int TableRows::rowWithKey(const QString& key) const {
    for (int row = 0; row < model_.rows.size(); ++row) {
        if (model_.rowKey(model_.rows[row]) == key) return row;
    }
    return -1;
}

// The index must belong to an existing row, as nothing checks it here. With a stride of 4, index 9
// is row 2, slot 1, and so the first entry of actionColumns_.
std::optional<CellAction> TableRows::actionOf(int index) const {
    const int slot = index % stride();
    if (slot == 0) return std::nullopt;
    return model_.action(actionColumns_[static_cast<size_t>(slot - 1)], model_.rows[rowOf(index)]);
}

// An empty box means that the action can't be seen or hit: partAt() passes over it, part() reports
// it as disabled and partMark() draws no mark.
QRectF TableRows::actionBox(int row, int column) const {
    const QRectF line = rowBox(row);
    // In narrow rows the rows' own check box gets no width, which takes it out of reach without
    // changing the numbering of the parts.
    if (column < 0) return {4, line.top(), model_.isNarrow ? 0 : TableModel::numberWidth, line.height()};
    // Narrow rows show no other.
    if (model_.isNarrow && column > 0 && column != model_.trailingColumn()) return {};
    const ListColumn& asked = model_.columns[static_cast<size_t>(column)];
    const auto action = asked.action(model_.rows[row]);
    const double width = action ? actionWidth(*model_.style, *action) : 0;
    // At least 4 units stay free above and below: in a row of 40 a check box gets min(32, 40) =
    // 32.
    const double height =
        std::min(line.height() - 8, action && action->checked ? 40.0 : 36 * model_.style->scale);
    double left = column == 0 ? narrowSide : line.right() - narrowSide - width;
    if (!model_.isNarrow) {
        // The model numbers all its columns, while cells are placed by their position among the
        // shown ones. A column that isn't shown has no cell and so no box.
        const auto place = std::ranges::find(model_.shown, column);
        if (place == model_.shown.end()) return {};
        // Only the cell's left and right are used; the vertical place comes from the row's line.
        const QRectF cell = model_.cellContent(static_cast<int>(place - model_.shown.begin()), 0, 1);
        left = asked.isNumeric() ? cell.right() - width : cell.left();
    }
    return {left, line.center().y() - height / 2, width, height};
}

// Every row has the same number of slots, whether or not its record offers each action. A slot
// without one still yields a part, but a disabled one without a box, so the arithmetic on indices
// holds.
Part TableRows::part(int index) const {
    const int row = rowOf(index);
    const void* record = model_.rows[row];
    if (const int slot = index % stride(); slot > 0) {
        const auto action = actionOf(index);
        const QRectF box = action ? actionBox(row, actionColumns_[static_cast<size_t>(slot - 1)]) : QRectF();
        // A missing action was given an empty box above, so the lines below can rely on there
        // being one.
        if (box.isEmpty()) return {.enabled = false};
        return {.key = action->key,
                .name = action->label,
                .box = box,
                .role = action->checked ? QAccessible::CheckBox : QAccessible::Button,
                .enabled = action->enabled,
                .checked = action->checked.value_or(false)};
    }
    QStringList texts;
    // Goes through all columns, also those that aren't shown, and leaves out the ones without
    // text.
    for (const ListColumn& column : model_.columns) {
        const QString text = column.plainText(record);
        if (!text.isEmpty()) texts << column.label + u' ' + text;
    }
    // partWithKey() takes this key apart again, so both must use the same prefix.
    return {.key = model_.name + u"-row-"_s + model_.rowKey(record),
            .name = texts.join(u", "_s),
            .box = rowBox(row),
            .role = model_.pressed ? QAccessible::Button : QAccessible::Row,
            .checked = model_.isMarked && model_.isMarked(record)};
}

// Actions are tried before the row that they lie on; whatever hits none of them belongs to the
// row.
int TableRows::partAt(QPointF place) const {
    // Rounding down, not towards zero, keeps a place just above the first row out of it: -10 / 48
    // gives -1, not 0. With an offset of 100, y = 110 gives 210 / 48, which is row 4.
    const int row = qFloor((place.y() + model_.offset.y()) / model_.rowHeight);
    if (row < 0 || row >= model_.rows.size()) return -1;
    for (int slot = 1; slot < stride(); ++slot) {
        const int column = actionColumns_[static_cast<size_t>(slot - 1)];
        // Further columns scroll beneath the first one, which stands still. A button hidden there
        // must not take the press.
        const bool isCovered = column > 0 && !model_.isNarrow && place.x() < model_.frozenEdge();
        if (!isCovered && actionBox(row, column).contains(place)) return partOfRow(row) + slot;
    }
    return partOfRow(row);
}

// A row's key is recognised by its prefix. Any other key is compared with the action of each part
// in turn, which asks the model again for every one.
int TableRows::partWithKey(const QString& key) const {
    const QString prefix = model_.name + u"-row-"_s;
    if (key.startsWith(prefix)) {
        const int row = rowWithKey(key.mid(prefix.size()));
        return row < 0 ? -1 : partOfRow(row);
    }
    // Without action columns there are only rows, so the walk is spared.
    for (int index = 0; stride() > 1 && index < partCount(); ++index) {
        if (const auto action = actionOf(index); action && action->key == key) return index;
    }
    return -1;
}

// The column -1 leads to the model's `ticked`, any other to its own `onAction`. A row without a
// `pressed` call ignores the press.
void TableRows::pressPart(int index) {
    const void* record = model_.rows[rowOf(index)];
    if (const int slot = index % stride(); slot > 0) {
        const int column = actionColumns_[static_cast<size_t>(slot - 1)];
        const auto& act = column < 0 ? model_.ticked : model_.columns[static_cast<size_t>(column)].onAction;
        if (act) act(record);
    } else if (model_.pressed) {
        // The list may be replaced meanwhile.
        const RowList rows = model_.rows;
        // The call is made through a local too, so that it doesn't depend on what the model holds
        // while it runs.
        const RowFunction<void> pressed = model_.pressed;
        pressed(record);
    }
}

void TableRows::revealPart(int index) {
    if (reveal_) reveal_(rowOf(index));
}

// Up and down move by a whole stride and so stay in the same slot: with a stride of 4, index 5
// leads down to 9, from row 1 to row 2. At either end the index stays as it is. Without a current
// part any key leads to the first one, or to -1 in an empty list.
int TableRows::partBeside(int index, int key) const {
    if (index < 0) return partCount() > 0 ? 0 : -1;
    const int step = key == Qt::Key_Up      ? -stride()
                     : key == Qt::Key_Down  ? stride()
                     : key == Qt::Key_Left  ? -1
                     : key == Qt::Key_Right ? 1
                                            : 0;
    const int next = index + step;
    if (next < 0 || next >= partCount()) return index;
    const bool isBeside = key == Qt::Key_Left || key == Qt::Key_Right;
    // Left and right stay within the row and stop before a disabled slot; they don't jump over it.
    if (isBeside && (rowOf(next) != rowOf(index) || !part(next).enabled)) return index;
    return next;
}

void TableRows::keyPressEvent(QKeyEvent* event) {
    const int before = currentPart();
    // Handling the key may run a call of the model that deletes this widget, so its members may be
    // touched only after this check.
    const QPointer<TableRows> alive = this;
    move(event);
    // What is pressed may lead elsewhere.
    if (!alive || currentPart() == before) return;
    // A single press is told at once. Repeats of a held key only set the flag, and the release
    // tells the row where it ended. A repeat that can't move any further returns above and leaves
    // the flag set, so the release still tells.
    isUnderway_ = event->isAutoRepeat();
    if (!isUnderway_) tellReached();
}

void TableRows::keyReleaseEvent(QKeyEvent* event) {
    // A held key may also send releases marked as repeats, which don't count as letting go. The
    // exchange clears the flag as it reads it, so one hold is told once.
    if (!event->isAutoRepeat() && std::exchange(isUnderway_, false)) tellReached();
    PartsControl::keyReleaseEvent(event);
}

// Quietly does nothing when there is no current part or when its row is beyond the end of the
// present list.
void TableRows::tellReached() {
    const int row = rowOf(currentPart());
    if (!model_.reached || row < 0 || row >= model_.rows.size()) return;
    // The list may be replaced meanwhile.
    const RowList rows = model_.rows;
    model_.reached(rows[row]);
}

void TableRows::move(QKeyEvent* event) {
    // One row less than fits, so that a row of the former page stays in sight, but at least one: a
    // height of 500 with rows of 48 holds 10 and moves by 9.
    const int page = std::max(1, qFloor(box().height() / model_.rowHeight) - 1);
    const int last = model_.rows.size() - 1;
    const int row = rowOf(currentPart());
    const int next = event->key() == Qt::Key_PageUp     ? row - page
                     : event->key() == Qt::Key_PageDown ? row + page
                     : event->key() == Qt::Key_Home     ? 0
                     : event->key() == Qt::Key_End      ? last
                                                        : -1;
    // Here -1 stands for a key that isn't handled, but Page Up may also give a negative row near
    // the top. It is therefore recognised by the key and clamped below: from row 3 by 9 gives -6,
    // then row 0.
    const bool isMove = event->key() == Qt::Key_PageUp || next >= 0;
    if (!isMove || last < 0) return PartsControl::keyPressEvent(event);
    // Lands on the row itself, whichever of its slots was current before.
    setCurrentPart(partOfRow(std::clamp(next, 0, last)));
}

void TableRows::mouseMoveEvent(QMouseEvent* event) {
    PartsControl::mouseMoveEvent(event);
    // Rows that can't be pressed get the arrow, set after the base class so that it prevails.
    // Slots with an action keep the cursor they were given.
    const bool isIdle = !model_.pressed && hoveredPart() >= 0 && hoveredPart() % stride() == 0;
    if (isIdle) setCursor(Qt::ArrowCursor);
}

bool TableRows::event(QEvent* event) {
    // It paints every pixel of its own, so that scrolling only moves what is there. Where the screen's scale
    // is broken, Qt would leave out a line of pixels between it and what lies around it.
    if (event->type() == QEvent::Show || event->type() == QEvent::Resize)
        setAttribute(Qt::WA_OpaquePaintEvent, devicePixelRatioF() == std::floor(devicePixelRatioF()));
    if (event->type() == QEvent::ToolTip) {
        QRectF cell;
        const double scale = look().scale;
        // The event counts in pixels and the parts in units: at a scale of 2, pixel 90 is unit 45.
        // The cell goes back the other way for the tip.
        const QPointF place = QPointF(static_cast<QHelpEvent*>(event)->pos()) / scale;
        const QString text = cutTextAt(place, &cell);
        const QRect pixels = QRectF(cell.topLeft() * scale, cell.size() * scale).toRect();
        if (!text.isEmpty()) showTip(this, pixels, text);
        // The request ends here, also where no text is cut.
        return true;
    }
    return PartsControl::event(event);
}

// `cell` is overwritten for each column that is tried, so it means something only when a text is
// returned.
QString TableRows::cutTextAt(QPointF place, QRectF* cell) const {
    const int row = rowOf(partAt(place));
    if (row < 0 || model_.isNarrow) return {};
    for (int i = 0; i < model_.shownCount(); ++i) {
        const ListColumn& column = model_.shownColumn(i);
        *cell = model_.cellContent(i, rowBox(row).top(), model_.rowHeight);
        // The first shown column that spans the place decides. Columns with actions have no text
        // to complete.
        if (place.x() < cell->left() || place.x() > cell->right() || column.action) continue;
        const TextCell content = column.cell(model_.rows[row]);
        // The indent takes room from the text, so it counts as part of what the cell must hold.
        const double needed =
            textWidth(content.text, model_.style->cell(column, content, true), model_.style->scale) +
            content.indent * indentWidth;
        return needed > cell->width() ? content.text : QString();
    }
    return {};
}

// Keeps the region to repaint in units. It must be set before the base class goes on, because
// paint() chooses its rows by it.
void TableRows::paintEvent(QPaintEvent* event) {
    const double scale = look().scale;
    const QRectF pixels = event->rect();
    dirty_ = {pixels.topLeft() / scale, pixels.size() / scale};
    PartsControl::paintEvent(event);
}

// Works out the row's state once, so that ground, card and cells agree on it. A row counts as
// focused when any of its parts is the current one, but only while the widget has the keyboard
// focus.
TableRows::RowLook TableRows::lookOfRow(int row) const {
    const void* record = model_.rows[row];
    return {row, record, rowBox(row), model_.isMarked && model_.isMarked(record),
            hasFocus() && rowOf(currentPart()) == row};
}

void TableRows::paint(Canvas& canvas, QRectF box) {
    // With WA_OpaquePaintEvent set, Qt doesn't clear the background, so the whole region has to be
    // covered before anything else.
    canvas.painter.fillRect(dirty_, model_.style->evenRow);
    if (model_.rows.isEmpty()) {
        const TextStyle style = withColour(model_.style->body, canvas.colours().mutedText);
        canvas.text(box.adjusted(24, 24, -24, -24), model_.emptyText, style,
                    {.alignment = Qt::AlignCenter, .lines = 0});
        return;
    }
    // One more at each side: a marked row's shadow lies on its neighbours.
    const double top = dirty_.top() + model_.offset.y();
    // With rows of 48, an offset of 100 and a region from 0 to 200, the rows 2 to 6 are touched
    // and 1 to 7 are painted. Both ends are kept within the list.
    const int first = std::max(0, qFloor(top / model_.rowHeight) - 1);
    const int last = std::min(model_.rows.size() - 1, qFloor((top + dirty_.height()) / model_.rowHeight) + 1);
    // Selected and focused rows wait until the others are done; otherwise the ground of the next
    // row would cover their shadow.
    std::vector<RowLook> raised;
    const auto paintRow = [&](const RowLook& look) {
        paintGround(canvas, look);
        model_.isNarrow ? paintNarrowRow(canvas, look) : paintWideRow(canvas, look);
    };
    for (int row = first; row <= last; ++row) {
        const RowLook look = lookOfRow(row);
        look.isSelected || look.isFocused ? raised.push_back(look) : paintRow(look);
    }
    for (const RowLook& look : raised)
        paintRow(look);
}

// A selected or focused row has a smaller margin, so its card reaches 4 units further out on each
// side. In a wide table of 900 scrolled by 120, a plain card ends at 900 - 120 - 8 = 772.
QRectF TableRows::cardOf(const RowLook& look) const {
    const double margin = look.isSelected || look.isFocused ? 4 : 8;
    QRectF card = look.box.adjusted(margin, 2, -margin, -2);
    // The card scrolls with the cells; the first column keeps its start.
    if (!model_.isNarrow) card.setRight(model_.width - model_.offset.x() - margin);
    return card;
}

// The rows' own check box is centred in its strip; one in a column starts at the left of its box.
// partMark() and paintAction() both ask here, so the focus mark surrounds what is painted.
QRectF TableRows::checkMark(QRectF box, int column) const {
    const double left = column < 0 ? box.center().x() - boxMarkSize / 2 : box.left();
    return {left, box.center().y() - boxMarkSize / 2, boxMarkSize, boxMarkSize};
}

std::optional<FocusMark> TableRows::partMark(int index) const {
    const RowLook look = lookOfRow(rowOf(index));
    // A selected row has the accent gradient as its ground, so its mark is drawn in white. Other
    // rows pass an invalid colour.
    const QColor onAccent = look.isSelected ? withOpacity(model_.style->white, 0.85) : QColor();
    const int slot = index % stride();
    if (slot == 0) return FocusMark{cardOf(look), cardRadius, look.isSelected ? -3.0 : 0, onAccent};
    const int column = actionColumns_[static_cast<size_t>(slot - 1)];
    const auto action = model_.action(column, look.record);
    QRectF box = actionBox(look.row, column);
    if (!action || box.isEmpty()) return std::nullopt;
    const bool isCheck = action->checked.has_value();
    if (isCheck) box = checkMark(box, column);
    // The first column stands still above it.
    if (column > 0 && !model_.isNarrow) box.setLeft(std::max(box.left(), model_.frozenEdge()));
    return FocusMark{box, isCheck ? 6 : 12.0, isCheck ? 4 : 0.0, onAccent};
}

// The shadow goes below the fill, and being selected takes precedence over being focused. Raised
// rows show neither stripes nor hovering.
void TableRows::paintGround(Canvas& canvas, const RowLook& look) const {
    const DataTableStyle& style = *model_.style;
    const bool isRaised = look.isSelected || look.isFocused;
    const QRectF card = cardOf(look);
    if (look.isSelected) {
        canvas.shadow(card, cardRadius, canvas.surface().shadowAccent);
        canvas.fill(card, cardRadius, selectedRowGradient(*canvas.look.theme, card));
    } else {
        if (isRaised) canvas.shadow(card, cardRadius, canvas.surface().shadowCard);
        canvas.fill(card, cardRadius, look.row % 2 && !isRaised ? style.oddRow : style.evenRow);
        // Any part of the row counts, so the row stays lit while the pointer is on one of its
        // buttons.
        const bool isHovered = hoveredPart() >= 0 && rowOf(hoveredPart()) == look.row;
        if (isHovered && !isRaised) canvas.fill(card, cardRadius, style.hoveredRow);
    }
}

void TableRows::paintWideRow(Canvas& canvas, const RowLook& look) const {
    const DataTableStyle& style = *model_.style;
    const QRectF line = look.box;
    // paintCells() hands out places among the shown columns; paintCell() needs the number in the
    // model, which `shown` translates.
    model_.paintCells(canvas, [&](int place) {
        paintCell(canvas, look, model_.shown[static_cast<size_t>(place)],
                  model_.cellContent(place, line.top(), line.height()), place == 0,
                  sideOf(model_.shownColumn(place)));
    });
    // The check box and the row's number share the strip at the left. A record for which `tick`
    // gives nothing shows its number, counted from 1.
    if (model_.tick && model_.tick(look.record)) return paintAction(canvas, look, -1, {});
    const TextStyle number = look.isSelected ? withColour(style.rowNumber, style.white) : style.rowNumber;
    canvas.text({4, line.top(), TableModel::numberWidth, line.height()}, QString::number(look.row + 1),
                number, {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
}

// A cell is an action, plain text with an optional dot, or a badge. The box is a copy, and indent
// and dot push its left side in before the text is drawn.
void TableRows::paintCell(Canvas& canvas, const RowLook& look, int number, QRectF box, bool isFirst,
                          Qt::Alignment side) const {
    const ListColumn& column = model_.columns[static_cast<size_t>(number)];
    if (column.action) return paintAction(canvas, look, number, box);
    const DataTableStyle& style = *model_.style;
    const TextCell cell = column.cell(look.record);
    if (!cell.badge) {
        box.setLeft(box.left() + cell.indent * indentWidth);
        if (cell.dot) {
            canvas.fill({box.left(), box.center().y() - 9, 18, 18}, 999, *cell.dot);
            // The dot's 18 units and a gap of 8.
            box.setLeft(box.left() + 26);
        }
        return canvas.text(box, cell.text, style.cell(column, cell, isFirst, look.isSelected),
                           {.alignment = side});
    }
    const TonePair tone = style.badgeTone(cell.tone);
    // Leaves 9 units at each side of the text, but never goes beyond the cell: a text of 41.3
    // gives 42 + 18 = 60.
    const double width = std::min(box.width(), std::ceil(canvas.width(cell.text, style.badge)) + 18);
    const double height = canvas.height(style.badge) + 8;
    const double left = side & Qt::AlignRight ? box.right() - width : box.left();
    const QRectF pill(left, box.center().y() - height / 2, width, height);
    canvas.fill(pill, 999, tone.background);
    canvas.text(pill.adjusted(9, 0, -9, 0), cell.text, withColour(style.badge, tone.foreground),
                {.alignment = Qt::AlignCenter});
}

// The box that is passed in goes unused: actionBox() gives the one that partAt() tests, so a press
// hits what is seen.
void TableRows::paintAction(Canvas& canvas, const RowLook& look, int number, QRectF) const {
    const auto action = model_.action(number, look.record);
    if (!action) return;
    const QRectF box = actionBox(look.row, number);
    // Turns the column back into its slot, which is one more than its place in the list because
    // slot 0 is the row. In {-1, 2, 5} column 5 has slot 3. The column must be in the list, or the
    // index would point past this row.
    const auto slot = std::ranges::find(actionColumns_, number) - actionColumns_.begin() + 1;
    const int index = partOfRow(look.row) + static_cast<int>(slot);
    if (action->checked) {
        const QRectF mark = checkMark(box, number);
        // Puts white beneath the check box, so that the gradient of a selected row doesn't show
        // through.
        if (look.isSelected) canvas.fill(mark, 7, model_.style->white);
        paintCheckBox(canvas, mark, *action->checked ? 1 : 0, action->enabled);
        return;
    }
    const SurfaceTheme& theme = canvas.surface();
    const bool isHovered = hoveredPart() == index;
    // Being disabled comes before hovering, so such a button doesn't react to the pointer.
    const QColor ground = !action->enabled ? theme.well : isHovered ? theme.accentLine : theme.accentTint;
    canvas.fill(box, 12, ground);
    const QColor ink = action->enabled ? canvas.colours().accentText : fadedThemeColor(theme);
    canvas.text(box, action->label, withColour(model_.style->badge, ink), {.alignment = Qt::AlignCenter});
}

// narrowRow() chooses the columns and divides the width; this only places them. The title with its
// details and the value at the end are each centred in the row's height on their own.
void TableRows::paintNarrowRow(Canvas& canvas, const RowLook& look) const {
    const DataTableStyle& style = *model_.style;
    if (model_.columns.empty()) return;
    QRectF line = look.box.adjusted(narrowSide, 0, -narrowSide, 0);
    const NarrowRow row = narrowRow(model_, look.record, line.width());
    const TextStyle note = look.isSelected ? withColour(style.subtitle, style.white) : style.subtitle;
    const double noteHeight = canvas.height(style.subtitle);
    const double title = canvas.height(style.body);
    if (row.endWidth > 0) {
        QRectF end(line.right() - row.endWidth, line.top(), row.endWidth, line.height());
        if (!row.endLabel.isEmpty()) {
            // Value and label form one block: in a row of 72 with heights of 20 and 16, it starts
            // (72 - 36) / 2 = 18 below the top.
            end = {end.left(), end.center().y() - (title + noteHeight) / 2, end.width(), title};
            canvas.text({end.left(), end.bottom(), end.width(), noteHeight}, row.endLabel, note,
                        {.alignment = Qt::AlignRight | Qt::AlignVCenter});
        }
        paintCell(canvas, look, row.end, end, true, sideOf(model_.columns[static_cast<size_t>(row.end)]));
    }
    line.setRight(line.left() + row.textWidth);
    // The centre has to be read while the line still has the row's full height. A title of 20 with
    // two details of 16 takes 52 and starts 10 below the top of a row of 72.
    line.setTop(line.center().y() - (title + double(row.details.size()) * noteHeight) / 2);
    line.setHeight(title);
    paintCell(canvas, look, row.title, line, true, Qt::AlignLeft | Qt::AlignVCenter);
    line.setHeight(noteHeight);
    line.translate(0, title);
    line.setLeft(line.left() + row.indent);
    for (const QString& text : row.details) {
        canvas.text(line, text, note);
        line.translate(0, noteHeight);
    }
}

}  // namespace zeq
