/*
 * Draws a hall's tables at their stored places and lets a pointer drag or the arrow keys move
 * them, or a corner handle size them. While that goes on only `pending_` changes: it stands in for
 * the touched table's stored place in painting and hit testing alike. commit() then hands the
 * rounded place to the `whenMoved` callback and drops it, so new places come back through
 * setTables() alone. Part indices run through the tables once and, while moving is allowed, a
 * second time for their handles.
 */
#include "app/tables/ui/floor_canvas.h"

#include <QKeyEvent>

#include "app/core/literals.h"
#include "app/tables/plan_edit.h"
#include "app/tables/ui/floor_painting.h"

namespace zeq {

namespace {

/// Room to drag tables into.
constexpr QSizeF spare{200, 120};
constexpr double handleSide = 20;

}  // namespace

FloorCanvas::FloorCanvas(const QString& key, QWidget* parent) : FloorViewport(key, parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    setFocusPolicy(Qt::StrongFocus);
    setWheelZooms(false);
    // `snaps_` is true from the start; the call is here for the grid that it sets.
    setSnaps(true);
    sizeChanged();
}

void FloorCanvas::setTables(std::vector<DiningTable> tables) {
    if (tables == tables_) return;
    // The tables and their places change together: placeOf() looks a table up with at(), which
    // throws for an id that has no place.
    keepPart([&] {
        tables_ = std::move(tables);
        places_ = layoutFloorTables(tables_);
    });
    content_ = floorContentSize(places_) + spare;
    setContentSize(content_);
    sizeChanged();
    update();
}

void FloorCanvas::setSelected(const QString& tableId) {
    selected_ = tableId;
    update();
}

void FloorCanvas::setSnaps(bool snaps) {
    snaps_ = snaps;
    setGrid(snaps ? Grid{planStep, 0.3, 5} : Grid{2 * planStep, 0.3, 0});
}

// The height follows the width, but the plan is taken at no less than half and no more than full
// size. For a content of 1000 by 600, a width of 720 gives 432, and a width of 400 gives 300.
// Before there is any content it is 320.
double FloorCanvas::heightFor(double width) const {
    if (content_.isEmpty()) return 320;
    const double scale = std::clamp(width / content_.width(), 0.5, 1.0);
    return std::clamp(content_.height() * scale, 220.0, 560.0);
}

// `pending_` has no id of its own: it belongs to whichever table `touched_` names.
QRectF FloorCanvas::placeOf(const DiningTable& table) const {
    return table.id == touched_ && pending_ ? *pending_ : places_.at(table.id);
}

// The handle reaches 6 beyond the table's corner. For a corner at (200, 100) it spans 186 to 206
// across and 86 to 106 down.
QRectF FloorCanvas::handleOf(const DiningTable& table) const {
    const QRectF place = placeOf(table);
    return {place.right() - handleSide + 6, place.bottom() - handleSide + 6, handleSide, handleSide};
}

// With 4 tables, index 6 is the handle of table 2. The list must not be empty, as the index is
// divided by its size.
Part FloorCanvas::part(int index) const {
    const int count = int(tables_.size());
    const DiningTable& table = tables_[size_t(index % count)];
    const QString key = u"floor-table-"_s + table.id;
    if (index >= count)
        return {.key = key + u"-resize"_s, .name = table.name, .box = onScreen(handleOf(table))};
    return {.key = key,
            .name = table.name,
            .value = u"%1 суудал"_s.arg(table.seats),
            .box = onScreen(placeOf(table)),
            .checked = table.id == selected_ || table.id == touched_};
}

// A handle lies over its table, and a table over those before it.
int FloorCanvas::partAt(QPointF place) const {
    // Backwards, so that what is painted last is found first; the handles, having the highest
    // indices, come before all tables.
    for (int i = partCount() - 1; i >= 0; --i) {
        // A handle is smaller than a finger.
        const double around = i >= int(tables_.size()) ? 8 : 0;
        if (part(i).box.adjusted(-around, -around, around, around).contains(place)) return i;
    }
    return -1;
}

void FloorCanvas::touch(const QString& tableId) {
    // The waiting move is committed before `touched_` changes, since commit() reports it under
    // that id.
    if (touched_ != tableId && pending_) commit();
    touched_ = tableId;
    setFocus(Qt::MouseFocusReason);
    update();
}

void FloorCanvas::pressPart(int index) {
    // A copy of the id: touch() may commit a move, and whoever hears of it may replace `tables_`.
    const QString id = tables_[size_t(index) % tables_.size()].id;
    touch(id);
    if (selectedCall_) selectedCall_(id);
}

bool FloorCanvas::beginDrag(QPointF place) {
    if (!moved_ || tables_.empty()) return false;
    // partAt() compares with boxes on the screen, so the place on the plan is brought there first.
    const int index = partAt(onScreen({place, QSizeF()}).topLeft());
    if (index < 0) return false;
    const DiningTable& table = tables_[size_t(index) % tables_.size()];
    touch(table.id);
    // A commit still waiting from the arrow keys would end the drag midway. The place they reached
    // isn't lost, as the drag starts from placeOf().
    nudge_.cancel();
    resizes_ = index >= int(tables_.size());
    dragged_ = placeOf(table);
    return true;
}

void FloorCanvas::drag(QPointF way) {
    const DiningTable* table = touched();
    if (!table) return;
    const bool isRound = table->shape == TableShape::round;
    // The unsnapped place is what grows from call to call. If the snapped one did, movements too
    // short for the next grid step would be rounded away each time and never add up.
    dragged_ = resizes_ ? resizedTable(dragged_, way, isRound) : movedTable(dragged_, way);
    std::vector<QRectF> others;
    for (const DiningTable& other : tables_)
        if (other.id != table->id) others.push_back(placeOf(other));
    pending_ = !snaps_    ? dragged_
               : resizes_ ? snappedSize(dragged_, isRound)
                          : alignedPlace(dragged_, others);
    update();
}

// The arrows go on with it. What was put down at the edge mustn't move the plan.
void FloorCanvas::endDrag() {
    const int index = touched() ? int(touched() - tables_.data()) : -1;
    // This comes before commit(), while `pending_` still tells where the table was put down.
    if (index >= 0 && box().contains(part(index).box)) setCurrentPart(index);
    commit();
}

void FloorCanvas::commit() {
    nudge_.cancel();
    const auto place = pending_;
    // `pending_` is dropped only after the call, so if the callback brings the new tables at once,
    // the old place isn't shown in between.
    if (place && moved_ && touched()) moved_(QString(touched_), place->toRect());
    pending_.reset();
    update();
}

// The last steps by arrow key may still be waiting.
void FloorCanvas::focusOutEvent(QFocusEvent* event) {
    // During a pointer drag `pending_` is set but the alarm isn't, so a loss of focus doesn't cut
    // the drag short.
    if (pending_ && nudge_.isSet()) commit();
    FloorViewport::focusOutEvent(event);
}

// The arrows move the table that was touched last: who comes by the keyboard chooses one first.
void FloorCanvas::focusInEvent(QFocusEvent* event) {
    if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason) {
        touched_.clear();
    }
    FloorViewport::focusInEvent(event);
}

void FloorCanvas::keyPressEvent(QKeyEvent* event) {
    const DiningTable* table = touched();
    const int key = event->key();
    const QPointF way(key == Qt::Key_Left    ? -planStep
                      : key == Qt::Key_Right ? planStep
                                             : 0,
                      key == Qt::Key_Up     ? -planStep
                      : key == Qt::Key_Down ? planStep
                                            : 0);
    if (!moved_ || !table || way.isNull()) return FloorViewport::keyPressEvent(event);
    // It starts from the pending place, so quick presses add up before anything is stored.
    const QRectF place = movedTable(placeOf(*table), way);
    pending_ = snaps_ ? snappedPlace(place) : place;
    // A run of presses is one move.
    nudge_.set(600ms, [this] { commit(); });
    update();
}

std::optional<FocusMark> FloorCanvas::partMark(int index) const {
    if (index >= int(tables_.size())) return FocusMark{part(index).box, 3};
    const DiningTable& table = tables_[size_t(index)];
    return tableMark(placeOf(table), table.shape == TableShape::round);
}

void FloorCanvas::paintPlan(Canvas& canvas) {
    for (const DiningTable& table : tables_) {
        const bool isSelected = table.id == selected_ || table.id == touched_;
        const QRectF place = placeOf(table);
        canvas.painter.setOpacity(table.active ? 1 : 0.5);
        const TableFace face{.name = table.name,
                             .isRound = table.shape == TableShape::round,
                             .lines = {table.active ? u"%1 суудал"_s.arg(table.seats) : u"Идэвхгүй"_s}};
        // The seated colours serve as the highlight here; they don't say that guests sit at the
        // table.
        paintTable(
            canvas, place, face,
            floorStatusStyle(*canvas.look.theme, isSelected ? TableStatus::seated : TableStatus::free));
        if (moved_) {
            // The painted square is 4 smaller on each side than the handle: 12 of its 20 are seen,
            // while all 20 can be grabbed.
            const QRectF handle = handleOf(table).adjusted(4, 4, -4, -4);
            canvas.fill(handle, 3, canvas.surface().card);
            canvas.ring(handle, 3, isSelected ? canvas.surface().accent : canvas.surface().inkMuted, 1.5);
        }
    }
    canvas.painter.setOpacity(1);
}

}  // namespace zeq
