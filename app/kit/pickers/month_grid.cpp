/*
 * Paints 42 days as seven columns by six weeks and turns presses and keys into dates. Everything
 * hangs on start_, the Monday in the first cell: day() maps an index to a date and placeOf() maps
 * it back, while cell() and partAt() do the same between index and position. setDays() is the way
 * in for new state; it moves start_, starts the fade between the old and the new choice and finds
 * a place for the keyboard. Choices and turns leave through callbacks, and the owner answers with
 * another setDays().
 */
#include "app/kit/pickers/month_grid.h"

#include <QKeyEvent>
#include <QPainterPath>

#include "app/core/day_text.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr int columns = 7;
constexpr int weeks = 6;

struct DayLook {
    double height;
    double bandInset;
    /// Of the mark behind the number.
    double side, edge, widest, radius;
    int size;
    double dot, dotBottom;
};

// Only the sheet look depends on the screen layout; the other two ignore `tall`.
DayLook dayLook(MonthLook look, bool tall) {
    switch (look) {
        case MonthLook::sheet:
            return {tall ? 44.0 : 48.0, 5, 0, 4, tall ? 36.0 : 40.0, 999, 15, 5, 4};
        case MonthLook::plain:
            return {40, 2, 3, 2, 52, 10, 14, 5, 4};
        case MonthLook::compact:
            break;
    }
    return {30, 1, 1, 1, 38, 8, 13, 4, 2};
}

bool isEnd(RangeRole role) {
    return role == RangeRole::only || role == RangeRole::start || role == RangeRole::end;
}

}  // namespace

// Both ends belong to the range. For 5 to 8 March, the 5th is start, the 6th and 7th are inside,
// the 8th is end; a range of one day gives only.
RangeRole rangeRole(const std::optional<DateRange>& chosen, QDate day) {
    if (!chosen || day < chosen->start || day > chosen->end) return RangeRole::none;
    if (chosen->start == chosen->end) return RangeRole::only;
    return day == chosen->start ? RangeRole::start : day == chosen->end ? RangeRole::end : RangeRole::inside;
}

MonthGrid::MonthGrid(MonthLook look, QWidget* parent)
    : PartsControl({}, parent), look_(look), change_([this] { update(); }, 1) {}

void MonthGrid::setDays(MonthDays days) {
    if (days == days_) return;
    const bool isNew = !start_.isValid();
    // The attended date has to be read before start_ moves, since the same index means another day
    // afterwards.
    const QDate attended = currentPart() >= 0 ? day(currentPart()) : QDate();
    if (days.chosen != days_.chosen) {
        chosenBefore_ = days_.chosen;
        // The fade restarts at 0, where fillShare() still shows the old choice, and runs to 1. A
        // hidden grid, or one that gets its first days, takes the new choice at once.
        change_.set(0);
        change_.to(1, {isVisible() && !isNew ? 160 : 0});
    }
    days_ = std::move(days);
    start_ = firstOfMonth(days_.month);
    // dayOfWeek() is 1 for Monday to 7 for Sunday. 1 March 2024 is a Friday (5), so start_ goes
    // back 4 days to Monday 26 February; a month that begins on a Monday doesn't move.
    start_ = start_.addDays(1 - start_.dayOfWeek());
    setAccessibleName(days_.month.toString(u"yyyy/MM"_s));

    // The keyboard goes on from the day where it was, else from the choice or today.
    int place = attended.isValid() ? placeOf(attended) : -1;
    if (place < 0 && days_.chosen) place = placeOf(days_.chosen->start);
    if (place < 0) place = placeOf(days_.today);
    // The last resort can't fail: the first of the month lies in cells 0 to 6.
    setCurrentPart(place >= 0 ? place : placeOf(firstOfMonth(days_.month)));
    update();
}

int MonthGrid::placeOf(QDate day) const {
    // daysTo() gives 0 for an invalid date, which would pass for the first cell; that is why
    // setDays() tests `attended` before asking.
    const qint64 place = start_.daysTo(day);
    return place >= 0 && place < partCount() ? static_cast<int>(place) : -1;
}

static double rowHeightIn(const Look& look, MonthLook kind) {
    const DayLook day = dayLook(kind, look.layout() == ScreenLayout::tall);
    // Large text makes the row grow beyond its usual height. In the plain look, size 14 at scale 1
    // needs ceil(22.4 + 4) = 27, so 40 stays; at scale 2 it needs ceil(44.8 + 4) = 49.
    return std::max(day.height, std::ceil(day.size * look.textScale * 1.6 + 2 * day.edge));
}

double MonthGrid::widthIn(const Look& look, MonthLook kind) {
    return columns * (kind == MonthLook::compact ? 38 * look.textScale : rowHeightIn(look, kind));
}

double MonthGrid::rowHeight() const {
    return rowHeightIn(look(), look_);
}

QRectF MonthGrid::cell(int index) const {
    const double width = box().width() / columns;
    return {index % columns * width, index / columns * rowHeight(), width, rowHeight()};
}

QRectF MonthGrid::markBox(QRectF cell) const {
    const DayLook look = dayLook(look_, this->look().layout() == ScreenLayout::tall);
    const double height = cell.height() - 2 * look.edge;
    // On a sheet the mark is as wide as it is high, which makes it round. Elsewhere it may be
    // wider, up to what the cell leaves: a plain 40 by 40 cell at scale 1 gives a height of 36 and
    // a width of min(52, 34) = 34.
    const double widest = look_ == MonthLook::sheet ? height : look.widest * this->look().textScale;
    const double width = std::min(widest, cell.width() - 2 * look.side);
    return {cell.center().x() - width / 2, cell.top() + look.edge, width, height};
}

Part MonthGrid::part(int index) const {
    const QDate day = this->day(index);
    // Without a chosen_ callback no day is enabled, so a grid that nobody listens to only
    // displays. The checked state covers the ends of a range, not the days inside it.
    return {.key = u"calendar-day-"_s + day.toString(Qt::ISODate),
            .name = formatSlashDate(day),
            .box = cell(index),
            .enabled = chosen_ && days_.bounds.allow(day),
            .checked = isEnd(rangeRole(days_.chosen, day))};
}

std::optional<FocusMark> MonthGrid::partMark(int index) const {
    const double radius = dayLook(look_, look().layout() == ScreenLayout::tall).radius;
    // On a filled day a frame of the same colour wouldn't show.
    const double gap = fillShare(day(index)) > 0.5 ? 3 : 0;
    return FocusMark{markBox(cell(index)), look_ == MonthLook::sheet ? 999 : radius, gap};
}

int MonthGrid::partAt(QPointF place) const {
    if (!box().contains(place)) return -1;
    const int week = qFloor(place.y() / rowHeight());
    const int column = qFloor(place.x() * columns / box().width());
    // A point exactly on the right or bottom edge still counts as contained but works out as
    // column 7 or week 6, so it is turned away here. With a width of 280, x = 100 gives column 2.
    return week < weeks && column < columns ? week * columns + column : -1;
}

int MonthGrid::partWithKey(const QString& key) const {
    const QString marked = u"-marked"_s;
    // The suffix is cut off and the rest looked up as a normal day key; the day is then found only
    // while it carries a dot.
    if (!key.endsWith(marked)) return PartsControl::partWithKey(key);
    const int index = PartsControl::partWithKey(key.chopped(marked.size()));
    return index >= 0 && days_.marked.contains(day(index)) ? index : -1;
}

void MonthGrid::pressPart(int index) {
    if (const auto call = chosen_) call(day(index));
}

static int stepOf(int key) {
    switch (key) {
        case Qt::Key_Left:
            return -1;
        case Qt::Key_Right:
            return 1;
        case Qt::Key_Up:
            return -columns;
        case Qt::Key_Down:
            return columns;
        default:
            return 0;
    }
}

int MonthGrid::partBeside(int index, int key) const {
    // Indexes run on through the weeks, so Right from a Sunday leads to the Monday below. A
    // disabled day isn't skipped: the move just stays where it is.
    const int next = index + stepOf(key);
    const bool stays = index < 0 || next < 0 || next >= partCount() || !part(next).enabled;
    return stays ? index : next;
}

void MonthGrid::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    const int step = stepOf(key);
    const int months = key == Qt::Key_PageUp ? -1 : key == Qt::Key_PageDown ? 1 : 0;
    if (currentPart() < 0 || (step == 0 && months == 0)) {
        const bool isEnter = key == Qt::Key_Return || key == Qt::Key_Enter;
        // Whether Enter submits is settled before the base class handles the key, because the
        // choice reported there may lead to setDays() and change the current part. A held key
        // doesn't submit again.
        const bool submits = isEnter && submitted_ && !event->isAutoRepeat() && currentPart() >= 0 &&
                             part(currentPart()).enabled;
        PartsControl::keyPressEvent(event);
        if (submits) submitted_();
        return;
    }
    const QDate now = day(currentPart());
    // addMonths() shortens the day to fit the month: Page Down on 31 January 2024 leads to 29
    // February.
    const QDate to = months != 0 ? now.addMonths(months) : now.addDays(step);
    if (!days_.bounds.allow(to)) return;
    // The owner is told first, because it may call setDays() and move start_; the place is then
    // worked out anew. If the owner doesn't turn and the day lies outside these weeks, the
    // keyboard stays where it was. Page keys report even a day that is already visible.
    if (left_ && (months != 0 || placeOf(to) < 0)) left_(to);
    if (placeOf(to) >= 0) setCurrentPart(placeOf(to));
}

QSizeF MonthGrid::wishedSize() const {
    return {widthIn(look(), look_), weeks * rowHeight()};
}

QSizeF MonthGrid::leastSize() const {
    return {columns * 28.0, weeks * rowHeight()};
}

const Shadows* MonthGrid::shadows() const {
    return look_ == MonthLook::sheet ? &look().surface().shadowCard : nullptr;
}

double MonthGrid::fillShare(QDate day) const {
    const double now = isEnd(rangeRole(days_.chosen, day)) ? 1 : 0;
    const double before = isEnd(rangeRole(chosenBefore_, day)) ? 1 : 0;
    // Halfway marks cross over: at 0.25 a day just left is still 0.75 filled and a new one 0.25. A
    // day that is an end both before and after stays at 1 without a flicker.
    return before + (now - before) * change_.value();
}

void MonthGrid::paint(Canvas& canvas, QRectF box) {
    if (look_ == MonthLook::sheet) {
        canvas.fill(box, radius(), canvas.surface().card);
        QPainterPath panel;
        panel.addRoundedRect(box, radius(), radius());
        // The clip keeps the square bands inside the rounded panel. It is lifted before the days
        // are painted, so it doesn't cut their marks or shadows.
        canvas.painter.setClipPath(panel);
    }
    for (int week = 0; week < weeks; ++week)
        paintBand(canvas, week);
    canvas.painter.setClipping(false);
    for (int i = 0; i < partCount(); ++i)
        paintDay(canvas, i);
}

// One piece for each week: cells of broken widths would show their seams.
void MonthGrid::paintBand(Canvas& canvas, int week) const {
    const double inset = dayLook(look_, false).bandInset;
    QRectF band;
    for (int i = week * columns; i < (week + 1) * columns; ++i) {
        const RangeRole role = rangeRole(days_.chosen, day(i));
        // A single day has no band. Ends give only the half that faces the range, so the band
        // starts and stops under their marks. For 8 to 12 March 2024 one piece runs from the
        // middle of Friday to Sunday's right edge, the next from Monday's left edge to the middle
        // of Tuesday.
        if (role == RangeRole::none || role == RangeRole::only) continue;
        QRectF part = cell(i).adjusted(0, inset, 0, -inset);
        if (role == RangeRole::start) part.setLeft(part.center().x());
        if (role == RangeRole::end) part.setRight(part.center().x());
        band |= part;
    }
    const bool isSheet = look_ == MonthLook::sheet;
    canvas.painter.fillRect(band, isSheet ? canvas.surface().accentTint : canvas.colours().accentSoft);
}

void MonthGrid::paintDay(Canvas& canvas, int index) const {
    const SurfaceTheme& theme = canvas.surface();
    const bool isSheet = look_ == MonthLook::sheet;
    const QDate day = this->day(index);
    const DayLook look = dayLook(look_, canvas.look.layout() == ScreenLayout::tall);
    const QRectF mark = markBox(cell(index));
    const RangeRole role = rangeRole(days_.chosen, day);
    const bool isToday = day == days_.today;
    const bool enabled = days_.bounds.allow(day);
    const double filled = fillShare(day);

    // The hover wash goes only on days that can be pressed, and not under a full fill that would
    // cover it.
    if (enabled && chosen_ && index == hoveredPart() && filled < 1)
        canvas.fill(mark, look.radius, theme.accentWash);
    if (isSheet && isToday && role == RangeRole::none) canvas.fill(mark, look.radius, theme.accentTint);
    if (filled > 0) {
        if (isSheet && filled == 1) canvas.shadow(mark, mark.height() / 2, theme.shadowAccent);
        canvas.fill(mark, look.radius, withOpacity(canvas.look.theme->accentGround, filled));
    }
    if (!isSheet && isToday && !isEnd(role)) canvas.ring(mark, look.radius, theme.accent, 1.5);

    // Comparing month numbers is enough, as 42 days never reach the same month of another year.
    const bool isInMonth = day.month() == days_.month.month();
    const QColor still = !enabled    ? withOpacity(theme.inkMuted, 0.35)
                         : isInMonth ? theme.ink
                                     : withOpacity(theme.inkMuted, isSheet ? 0.55 : 0.6);
    const bool strong = isEnd(role) || isToday;
    const TextWeight weight = isSheet ? (strong ? TextWeight::heavy : TextWeight::strong)
                                      : (strong ? TextWeight::bold : TextWeight::regular);
    // The number's colour moves with the fill, so it stays readable on the accent during the fade;
    // the dot below does the same.
    const TextStyle style{look.size, weight, mixed(still, theme.onAccent, filled), 1.2, 0, true};
    canvas.text(mark, QString::number(day.day()), style,
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});

    if (days_.marked.contains(day)) {
        const QRectF dot(mark.center().x() - look.dot / 2, mark.bottom() - look.dotBottom - look.dot,
                         look.dot, look.dot);
        canvas.fill(dot, look.dot / 2, mixed(theme.accent, theme.onAccent, filled));
    }
}

WeekdayRow::WeekdayRow(bool small, QWidget* parent) : Control({}, parent), small_(small) {}

TextStyle WeekdayRow::style() const {
    return {small_ ? 12 : 13, TextWeight::strong, look().surface().inkMuted, 1.3};
}

QSizeF WeekdayRow::wishedSize() const {
    return {columns * 40, std::ceil(lineHeight(style(), look().textScale))};
}

void WeekdayRow::paint(Canvas& canvas, QRectF box) {
    // 1 January 2024 was a Monday, so adding 0 to 6 days gives the names in the order of the
    // grid's columns.
    const QDate monday(2024, 1, 1);
    const double width = box.width() / columns;
    for (int i = 0; i < columns; ++i) {
        canvas.text({box.left() + i * width, box.top(), width, box.height()},
                    shortWeekdayText(monday.addDays(i)), style(),
                    {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    }
}

}  // namespace zeq
