/*
 * Paints one table of a floor plan: the outline in the colours of its status, then the name, the
 * waiter, the state and the sum. floorStatusStyle() gives the colours, and paintTable() chooses
 * among three layouts: name and sum alone on a small plan, two texts side by side on a long table,
 * and otherwise a column. TextColumn lays out that column with a running top that only moves down,
 * so its texts must be added in order from above.
 */
#include "app/tables/ui/floor_painting.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double inset = 12;

/// One below the other, each as high as its text.
class TextColumn {
  public:
    TextColumn(Canvas& canvas, QRectF room, Qt::Alignment side) : canvas_(canvas), room_(room), side_(side) {}
    /// Each text has the width that the circle has where it stands.
    void standIn(QRectF circle) { circle_ = circle; }

    double heightOf(const TextStyle& style) const { return canvas_.height(style); }
    // Takes a height on the plan, while `top_` counts from the room's upper edge, and never goes
    // back up. In a room that starts at 100 with `top_` at 40, skipping to 160 makes it 60, and
    // skipping to 120 leaves it at 40.
    void skipTo(double top) { top_ = std::max(top_, top - room_.top()); }
    /// Keeps the lower end free for what comes last.
    void reserve(double height) { reserved_ = height; }
    /// Nothing is painted where there is no room.
    void add(const QString& text, const TextStyle& style) {
        // The 1 forgives rounding. In a room of 100 with 20 reserved and `top_` at 60, a text 20
        // high fits (80 against 81) and one of 22 is left out. A text left out doesn't move
        // `top_`, so a lower one may still find room.
        const double height = heightOf(style);
        if (text.isEmpty() || top_ + height > room_.height() - reserved_ + 1) return;
        canvas_.text(placeOf(height), text, style,
                     {.alignment = side_ | Qt::AlignVCenter, .fit = TextFit::shrink});
        top_ += height;
    }

  private:
    QRectF placeOf(double height) const {
        QRectF place(room_.left(), room_.top() + top_, room_.width(), height);
        if (!circle_) return place;
        const double radius = circle_->width() / 2, middle = circle_->center().y();
        // The text's edge farther from the middle decides, as the circle is narrower there. With a
        // radius of 50, a text from 20 to 40 below the circle's top is 30 away at most: half the
        // width there is 40, less 4 for the border, so the text gets 72.
        const double away = std::max(std::abs(place.top() - middle), std::abs(place.bottom() - middle));
        const double half = std::sqrt(std::max(0.0, radius * radius - away * away)) - 4;
        if (2 * half <= place.width()) return place;
        return {circle_->center().x() - half, place.top(), 2 * half, height};
    }

    Canvas& canvas_;
    QRectF room_;
    std::optional<QRectF> circle_;
    Qt::Alignment side_;
    double top_ = 0;
    double reserved_ = 0;
};

/// Below this, letters of the usual size are lost.
constexpr double smallPlan = 0.8;

void paintSmallTexts(Canvas& canvas, QRectF place, const TableFace& face, const DashedOutlineStyle& style) {
    // Divided by the scale, the letters grow on the plan as the plan shrinks: at 0.5 the name is
    // set in 34. The scale must not be zero.
    const TextStyle name{int(17 / face.scale), TextWeight::heavy, style.text, 1.2};
    const TextStyle total{int(13 / face.scale), TextWeight::heavy, style.text, 1.2, 0, true};
    const QRectF room = place.adjusted(6, 4, -6, -4);
    const double below = face.total.isEmpty() ? 0 : canvas.height(total);
    // The sum keeps its full height and the name takes what is left. With a room of 40, a sum of
    // 18 and a name of 26, the name gets 22 and is shrunk to fit.
    const double above = std::min(canvas.height(name), room.height() - below);
    const double top = room.center().y() - (above + below) / 2;
    const auto text = [&](double from, double height, const QString& words, const TextStyle& style) {
        canvas.text({room.left(), from, room.width(), height}, words, style,
                    {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    };
    text(top, above, face.name, name);
    text(top + above, below, face.total, total);
}

/// On a long table the waiter and the state stand beside its name and its sum.
void paintLongTexts(Canvas& canvas, QRectF room, const TableFace& face, const DashedOutlineStyle& style) {
    const TextStyle title{17, TextWeight::heavy, style.text, 1.25, 0, true};
    const TextStyle detail{13, TextWeight::strong, style.detail, 1.3, 0, true};
    const double height = canvas.height(title), half = room.width() / 2;
    const QRectF top(room.topLeft(), QSizeF(half, height));
    // The lower row is measured from the bottom edge, so on a higher table the gap opens between
    // the rows.
    const QRectF bottom(room.left(), room.bottom() - height, half, height);
    const auto text = [&](QRectF box, const QString& words, const TextStyle& style, Qt::Alignment side) {
        canvas.text(box, words, style, {.alignment = side | Qt::AlignVCenter, .fit = TextFit::shrink});
    };
    text(top, face.name, title, Qt::AlignLeft);
    text(top.translated(half, 0), face.waiter, detail, Qt::AlignRight);
    const bool hasTotal = !face.total.isEmpty();
    const QString state = face.lines.join(u" · "_s);
    if (hasTotal) text(bottom, face.total, title, Qt::AlignLeft);
    // Without a sum the state moves to the left, into the place the sum would have had.
    text(hasTotal ? bottom.translated(half, 0) : bottom, state, detail,
         hasTotal ? Qt::AlignRight : Qt::AlignLeft);
}

}  // namespace

// Starts from the look of a free table, and each status changes only what differs from it.
DashedOutlineStyle floorStatusStyle(const AppTheme& theme, TableStatus status) {
    const SurfaceTheme& colours = theme.surface;
    DashedOutlineStyle style{
        .fill = colours.card, .border = colours.outline, .text = colours.ink, .detail = colours.inkMuted};
    switch (status) {
        case TableStatus::free:
            break;
        case TableStatus::waiting:
            // A waiting table looks like a seated one with a bar added below.
            style.bottomBar = colours.warningSolid;
            [[fallthrough]];
        case TableStatus::seated:
            style.fill = colours.accentTint;
            style.border = colours.accent;
            break;
        case TableStatus::bill:
            // The colours are turned round, dark ground and light letters, so the text and detail
            // colours must change with the fill.
            style.fill = style.border = colours.ink;
            style.text = colours.panel;
            style.detail = withOpacity(colours.panel, 0.8);
            break;
        case TableStatus::reserved:
            style.fill = colours.warningTone.wash;
            style.border = colours.warningSolid;
            style.stripe = withOpacity(colours.warningSolid, 0.14);
            style.stripeWidth = 8;
            style.leansLeft = true;
            break;
        case TableStatus::cleaning:
            style.fill = colours.panel;
            style.border = colours.inkMuted;
            style.stripe = withOpacity(colours.inkMuted, 0.12);
            style.dashed = true;
            break;
    }
    return style;
}

void paintTable(Canvas& canvas, QRectF place, const TableFace& face, const DashedOutlineStyle& style) {
    DashedOutlinePainter{.style = style, .round = face.isRound}.paint(canvas.painter, place);
    // The small plan is checked first, so it holds for round and long tables too.
    if (face.scale < smallPlan) return paintSmallTexts(canvas, place, face, style);
    // A table of 300 by 100 is long; one of 200 by 100 isn't yet.
    if (!face.isRound && place.width() > 2 * place.height())
        return paintLongTexts(canvas, place.adjusted(inset, inset - 2, -inset, -inset + 2), face, style);
    const TextStyle title{17, TextWeight::heavy, style.text, 1.25};
    const TextStyle small{12, TextWeight::strong, style.detail, 1.25};
    const TextStyle line{13, TextWeight::strong, style.detail, 1.3, 0, true};
    const TextStyle total{15, TextWeight::heavy, style.text, 1.3, 0, true};
    const double lines = double(face.lines.size()) * canvas.height(line);
    const double below = face.total.isEmpty() ? 0 : canvas.height(total);
    QRectF room = place.adjusted(inset, inset - 2, -inset, -inset + 2);
    // With large texts the table's state is worth more than its waiter.
    const double least = canvas.height(title) + (face.lines.isEmpty() ? 0 : canvas.height(line)) + below;
    const bool showsWaiter = !face.waiter.isEmpty() && least + canvas.height(small) <= room.height() + 1;
    const double head = canvas.height(title) + (showsWaiter ? canvas.height(small) : 0);
    if (face.isRound) {
        // Half of the free height goes above the texts, which centres them. If they already need
        // more than there is, they start at the top.
        const double free = room.height() - head - lines - below;
        room.adjust(4, std::max(0.0, free / 2), -4, 0);
    }
    TextColumn column(canvas, room, face.isRound ? Qt::AlignHCenter : Qt::AlignLeft);
    // The widths are worked out for a true circle, so an oval table keeps the plain room.
    if (face.isRound && place.width() == place.height()) column.standIn(place);
    column.add(face.name, title);
    if (showsWaiter) column.add(face.waiter, small);
    if (!face.isRound) {
        // The last of several stands at the table's lower edge, as the amount does.
        const double rest = room.bottom() - lines - below;
        // `rest` is where the lines must start to end just above the sum. Starting halfway between
        // the head and `rest` leaves equal gaps: with the head ending at 50 and `rest` at 80, the
        // lines start at 65, with 15 free above and below.
        if (face.total.isEmpty() && face.lines.size() == 1)
            column.skipTo((room.top() + head + rest) / 2);
        else if (!face.total.isEmpty())
            column.skipTo((room.top() + head + rest) / 2);
        else
            column.skipTo(rest);
    }
    // Without this, many lines would take the sum's place. It is given back before the sum is
    // added, or the sum itself wouldn't fit.
    column.reserve(below);
    for (const QString& text : face.lines)
        column.add(text, line);
    column.reserve(0);
    // The sum stands at the lower edge even when there are few lines. On a round table it follows
    // right after them, as the block is centred as a whole.
    if (!face.isRound) column.skipTo(room.bottom() - below);
    column.add(face.total, total);
}

}  // namespace zeq
