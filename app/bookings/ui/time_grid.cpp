/*
 * Draws appointments as blocks in columns beside the hours, and turns presses into an opened
 * appointment or a wish for a new one. setContent() stores the content and makeBlocks() places
 * each block in column fractions, which boxOf() turns into units for the present width. Painting,
 * hit tests and accessibility share one index order: blocks first, then columns, then the hours,
 * and the line of the present last. Two members live for one event: pressedAt_ carries the
 * pointer's place from mouseReleaseEvent() to pressPart(), and dirty_ the exposed area from
 * paintEvent() to the painting methods.
 */
#include "app/bookings/ui/time_grid.h"

#include <QMouseEvent>

#include "app/bookings/booking_texts.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/layout/scroll_box.h"

namespace zeq {

namespace {

/// Between a column's edge and its blocks.
constexpr double inset = 4;
/// A finger needs this much, and half an hour is lower.
constexpr double leastTouched = 36;

}  // namespace

TimeGrid::TimeGrid(QWidget* parent) : PartsControl(u"booking-grid"_s, parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

// A week is looked at as a whole, also in a small window.
GridColumns TimeGrid::columns() const {
    // Seven columns ask for at least 56 + 7 * 72 = 560 units in a week; with 108 each it would be
    // 812.
    return {int(content_.columns.size()), box().width(), content_.isOneDay ? 108.0 : 72.0};
}

// Blocks glide to their new places only if the columns, their days and the hours are the same as
// before. Otherwise an old place would mean another person, day or time.
void TimeGrid::setContent(GridContent content) {
    const auto keys = [](const GridContent& content) {
        QStringList keys;
        for (const GridColumn& column : content.columns)
            keys << column.key + dayText(column.day);
        return keys;
    };
    // Compared before the content is moved in, while both are still there.
    const bool isSame = keys(content) == keys(content_) && content.range == content_.range;
    // New blocks shift the indexes of all parts behind them, so the exchange happens inside
    // keepPart().
    keepPart([&] {
        content_ = std::move(content);
        makeBlocks(isSame);
    });
    updateGeometry();
    update();
}

// Rebuilds blocks_ from content_. The old places are noted by appointment id first, since clearing
// the blocks loses them.
void TimeGrid::makeBlocks(bool glides) {
    std::map<QString, QRectF> before;
    for (const Block& block : blocks_)
        before[block.appointment.id] = block.place;
    blocks_.clear();
    for (size_t i = 0; i < content_.columns.size(); ++i) {
        const GridColumn& column = content_.columns[i];
        for (const LanePlacement& placement : column.appointments) {
            const Appointment& appointment = placement.appointment;
            const auto stripe = column.stripes.find(appointment.resourceId);
            const BlockSpan span = blockGeometry(column.day, appointment, content_.range);
            // In column 3, the second of two lanes gets left = 3 + 1 * 0.5 = 3.5 and a width of
            // 0.5. A span of two lanes would fill the whole column.
            const double lane = 1.0 / placement.lanes;
            blocks_.push_back(
                {appointment,
                 faceOf(appointment,
                        stripe == column.stripes.end() ? std::nullopt : std::optional(stripe->second)),
                 {double(i) + placement.lane * lane, span.top, placement.span * lane, span.height}});
        }
    }
    // A new appointment and one that kept its place get no way and stand still. The map is
    // replaced as a whole, which also ends the glides of the content before.
    std::map<QString, Way> ways;
    for (const Block& block : blocks_) {
        const auto old = before.find(block.appointment.id);
        if (!glides || old == before.end() || old->second == block.place) continue;
        Way& way = ways[block.appointment.id];
        way = {old->second, std::make_unique<Glide>([this] { update(); })};
        way.share->to(1, {180, curves::emphasised});
    }
    ways_ = std::move(ways);
}

// Where the block is painted at this moment. Hit tests use boxOf() instead, so a tap during a
// glide already counts at the destination.
QRectF TimeGrid::boxNow(const Block& block) const {
    const QRectF box = boxOf(block.place);
    const auto way = ways_.find(block.appointment.id);
    return way == ways_.end() ? box : between(boxOf(way->second.from), box, way->second.share->value());
}

// With a width of 756 and seven columns, each is 100 wide. The place 2.5 to 3 then runs from 306
// to 356; the inset cuts the right edge to 352, and the gap to the next lane leaves a width of 44.
QRectF TimeGrid::boxOf(QRectF place) const {
    const GridColumns columns = this->columns();
    const double left = columns.left(place.left()), right = columns.left(place.right());
    // The small addend keeps an edge that rounding put just below a whole number in its own
    // column.
    const double column = std::floor(place.left() + 0.001);
    const auto inColumn = [&](double x) {
        return std::clamp(x, columns.left(column) + inset, columns.left(column + 1) - inset);
    };
    // Thirds may not add up to exactly 1, so a block this near to a full column counts as one and
    // gets no gap.
    const double gap = place.width() < 0.999 ? 2 : 0;
    return {inColumn(left), place.top(), inColumn(right) - inColumn(left) - gap, place.height()};
}

QRectF TimeGrid::columnBox(int column) const {
    const GridColumns columns = this->columns();
    return {columns.left(column), 0, columns.columnWidth(), content_.range.height()};
}

// The last one is the line of the present. It is counted also while it isn't shown; part() then
// returns it without key, name and box.
int TimeGrid::partCount() const {
    return int(blocks_.size() + content_.columns.size()) + content_.range.last - content_.range.first + 1;
}

// Each group that doesn't hold the index is subtracted from it, so that the rest counts from zero
// in the next group.
Part TimeGrid::part(int index) const {
    if (index < int(blocks_.size())) {
        const Block& block = blocks_[size_t(index)];
        const QRectF box = boxOf(block.place);
        return {.key = u"booking-block-"_s + block.appointment.id,
                .name = block.face.name,
                .value = withDots({block.face.time, block.face.detail}),
                .box = box,
                .tip = box.width() < leastBlockText ? block.face.tip() : QString()};
    }
    index -= int(blocks_.size());
    if (index < int(content_.columns.size())) {
        const GridColumn& column = content_.columns[size_t(index)];
        return {.key = column.key, .name = column.name, .box = columnBox(index)};
    }
    index -= int(content_.columns.size());
    Part text{.role = QAccessible::StaticText, .enabled = false};
    const int hour = content_.range.first + index;
    if (hour < content_.range.last) {
        text.key = content_.hourKey + QString::number(hour);
        text.name = formatClockMinutes(hour * 60);
        // The hours stay at the visible left edge while the columns scroll beneath them, so their
        // box moves with scrolled().
        text.box = {scrolled(), index * hourHeight, GridColumns::hours, hourHeight};
    } else if (const auto offset = nowOffset()) {
        text.key = u"booking-now"_s;
        text.name = clockText(content_.now);
        text.box = {scrolled(), *offset - 8, box().width(), 16};
    }
    return text;
}

// The band of hours takes no presses, also where a block lies hidden behind it. Blocks are tried
// from the last to the first, because later ones are painted on top, and a direct hit goes before
// a near one.
int TimeGrid::partAt(QPointF place) const {
    if (place.x() < scrolled() + GridColumns::hours) return -1;
    for (int i = int(blocks_.size()) - 1; i >= 0; --i) {
        if (boxOf(blocks_[size_t(i)].place).contains(place)) return i;
    }
    if (const auto beside = blockBeside(place)) return *beside;
    for (int i = 0; i < int(content_.columns.size()); ++i) {
        if (columnBox(i).contains(place)) return int(blocks_.size()) + i;
    }
    return -1;
}

std::optional<int> TimeGrid::blockBeside(QPointF place) const {
    std::optional<int> nearest;
    // Half the height to each side of the centre: a block 24 high around y = 100 covers 88 to 112,
    // but is met from above 82 to below 118. The limit shrinks with each hit, so the nearest block
    // remains.
    double least = leastTouched / 2;
    for (int i = 0; i < int(blocks_.size()); ++i) {
        const QRectF box = boxOf(blocks_[size_t(i)].place);
        const double away = std::abs(place.y() - box.center().y());
        if (place.x() < box.left() || place.x() > box.right() || away >= least) continue;
        least = away;
        nearest = i;
    }
    return nearest;
}

void TimeGrid::pressPart(int index) {
    // Taken out at once, so that one release can't give its time to a later press.
    const auto at = std::exchange(pressedAt_, std::nullopt);
    // Handed over as a copy: the call may set new content, which clears blocks_.
    if (index < int(blocks_.size())) return opened_(Appointment(blocks_[size_t(index)].appointment));
    const int column = index - int(blocks_.size());
    const QDate day = content_.columns[size_t(column)].day;
    asked_(column, at ? std::optional(slotTimeAt(day, content_.range.first, at->y())) : std::nullopt);
}

void TimeGrid::revealPart(int index) {
    // A column is higher than the window: it stays where it is.
    if (index < int(blocks_.size())) revealInScrollArea(this, part(index).box);
}

void TimeGrid::mouseReleaseEvent(QMouseEvent* event) {
    // Noted before the base class handles the release, since pressPart() needs it by then.
    // Dividing by the scale turns pixels into the units of the grid.
    pressedAt_ = event->position() / look().scale;
    PartsControl::mouseReleaseEvent(event);
    // A release that pressed nothing would otherwise leave its place for the next press by
    // keyboard.
    pressedAt_.reset();
}

void TimeGrid::moveEvent(QMoveEvent* event) {
    PartsControl::moveEvent(event);
    if (event->pos().x() == event->oldPos().x()) return;
    // Hours and columns shift against each other, so the whole grid is painted anew and not just
    // the uncovered strip.
    update();
    if (moved_) moved_();
}

void TimeGrid::resizeEvent(QResizeEvent* event) {
    PartsControl::resizeEvent(event);
    if (moved_) moved_();
}

// Inside a scroll area x() is negative once the grid is scrolled to the right; a positive x()
// counts as not scrolled.
double TimeGrid::scrolled() const {
    return std::max(look().units(double(-x())), 0.0);
}

QSizeF TimeGrid::wishedSize() const {
    return {columns().leastWidth(), content_.range.height() + 1};
}

void TimeGrid::paintEvent(QPaintEvent* event) {
    // Kept in units, as the boxes are, so that the painting methods can skip what lies outside.
    dirty_ = look().units(QRectF(event->rect()));
    PartsControl::paintEvent(event);
}

std::optional<FocusMark> TimeGrid::partMark(int index) const {
    if (index < int(blocks_.size())) return FocusMark{boxNow(blocks_[size_t(index)]), 12, 2};
    return FocusMark{part(index).box, 12, -2};
}

// None if no column shows the present business day or the time lies outside the hours; both ends
// of the range still count.
std::optional<double> TimeGrid::nowOffset() const {
    const QDate today = businessDay(content_.now);
    const bool isShown =
        std::ranges::any_of(content_.columns, [&](const auto& column) { return column.day == today; });
    const double offset = gridOffset(today, content_.now, content_.range.first);
    return isShown && offset >= 0 && offset <= content_.range.height() ? std::optional(offset) : std::nullopt;
}

// The order is the stacking: blocks cover the line of the present, the hours cover blocks scrolled
// beneath them, and the present time stands over the hours.
void TimeGrid::paint(Canvas& canvas, QRectF) {
    paintColumns(canvas);
    // Over a block it would strike out who sits there.
    paintNow(canvas);
    for (int i = 0; i < int(blocks_.size()); ++i) {
        const Block& block = blocks_[size_t(i)];
        const QRectF box = boxNow(block);
        if (!box.intersects(dirty_)) continue;
        paintAppointment(canvas, box, block.face, i == heldPart() ? 1 : i == hoveredPart() ? 0.5 : 0);
    }
    paintHours(canvas);
    paintNowTime(canvas);
}

void TimeGrid::paintColumns(Canvas& canvas) const {
    const SurfaceTheme& theme = canvas.surface();
    // Columns follow the blocks in the index order, so the held part is compared with this offset.
    const int first = int(blocks_.size());
    for (int i = 0; i < int(content_.columns.size()); ++i) {
        const QRectF box = columnBox(i);
        if (!box.intersects(dirty_)) continue;
        if (content_.columns[size_t(i)].isClosed) canvas.painter.fillRect(box, theme.well);
        if (heldPart() == first + i) canvas.painter.fillRect(box, theme.accentWash);
        canvas.painter.fillRect(QRectF(box.left(), 0, 1, box.height()), theme.outline);
    }
    // Without smoothing the hour lines stay sharp; a pen of width 0 is one pixel at any scale.
    // Smoothing is switched on again for what is painted next.
    canvas.painter.setRenderHint(QPainter::Antialiasing, false);
    canvas.painter.setPen(QPen(theme.outline, 0));
    for (double y = 0; y < content_.range.height(); y += hourHeight)
        canvas.painter.drawLine(QLineF(GridColumns::hours, y, GridColumns::hours + box().width(), y));
    canvas.painter.setRenderHint(QPainter::Antialiasing);
}

void TimeGrid::paintHours(Canvas& canvas) const {
    const double left = scrolled();
    const QRectF all(left, 0, GridColumns::hours, content_.range.height());
    if (!all.intersects(dirty_)) return;
    // The fill hides the columns and blocks that have moved behind the hours.
    if (left > 0) canvas.painter.fillRect(all, canvas.surface().panel);
    const TextStyle style{12, TextWeight::strong, canvas.surface().inkMuted, 1.3, 0, true};
    const auto now = content_.isOneDay ? nowOffset() : std::nullopt;
    for (int hour = content_.range.first; hour < content_.range.last; ++hour) {
        // An hour is left out while the present is less than 6 units above its top or less than 26
        // below it, where the two texts would collide.
        const double top = (hour - content_.range.first) * hourHeight;
        // The present time stands in its place.
        if (now && std::abs(*now - top - 10) < 16) continue;
        const QRectF cell(left, top + 2, GridColumns::hours - 8, hourHeight - 4);
        canvas.text(cell, formatClockMinutes(hour * 60), style,
                    {.alignment = Qt::AlignRight | Qt::AlignTop, .fit = TextFit::shrink});
    }
}

// In a week only the column of the present business day gets the line; in a one-day view every
// column of that day does.
void TimeGrid::paintNow(Canvas& canvas) const {
    const auto offset = nowOffset();
    if (!offset) return;
    const QColor colour = canvas.surface().dangerTone.solid;
    for (int i = 0; i < int(content_.columns.size()); ++i) {
        if (content_.columns[size_t(i)].day != businessDay(content_.now)) continue;
        const QRectF box = columnBox(i);
        canvas.painter.fillRect(QRectF(box.left(), *offset - 1, box.width(), 2), colour);
    }
}

void TimeGrid::paintNowTime(Canvas& canvas) const {
    const auto offset = content_.isOneDay ? nowOffset() : std::nullopt;
    if (!offset) return;
    const QColor colour = canvas.surface().dangerTone.solid;
    // In the first and the last minutes of the day it would be cut in half.
    const double top = std::clamp(*offset - 8, 0.0, content_.range.height() - 16);
    const QRectF cell(scrolled() + 4, top, GridColumns::hours - 8, 16);
    canvas.text(cell, clockText(content_.now), {12, TextWeight::heavy, colour, 1.2, 0, true},
                {.fit = TextFit::shrink});
}

}  // namespace zeq
