/*
 * Derives a table's colours and text styles from the window's look, and works out where its cells
 * stand. The geometry counts places among the shown columns, and `widths` runs in step with them.
 * The first column stays put while the others move with the scroll offset, so `cell()` and
 * `paintCells()` both treat place 0 apart.
 */
#include "app/kit/tables/table_model.h"

#include "app/core/literals.h"

namespace zeq {

DataTableStyle::DataTableStyle(const Look& look) : scale(look.textScale) {
    const SurfaceTheme& theme = look.surface();
    const AppColors& colours = look.colours();
    evenRow = theme.card;
    oddRow = theme.panel;
    hoveredRow = withOpacity(colours.accentSoft, 0.6);
    totalsGround = theme.accentWash;
    line = theme.outline;
    accentText = colours.accentText;
    white = theme.onAccent;
    // The styles below are made from `body`, so it has to be set before them.
    body = look.type().body;
    header = withColour(withTextWeight(withSize(body, 12), TextWeight::strong), theme.inkMuted);
    header.lineHeight = 1.25;
    rowNumber = withColour(withTabularFigures(withSize(body, 12)), colours.mutedText);
    subtitle = withColour(withSize(body, 12), colours.mutedText);
    badge = {12, TextWeight::bold, colours.accentText, 1.3};
    totalCaption = withColour(withTextWeight(fontSize11(body), TextWeight::strong), colours.accentText);
    totalCaption.lineHeight = 1.3;
    totalValue = withColour(withTabularFigures(withBoldWeight(body)), colours.accentText);
    totalValue.lineHeight = 1.3;
    filterInput = withSize(body, 12);
    // Both arrays are indexed by the number of a `Tone`, so their order must follow that type.
    tones = {QColor(),          colours.mutedText, colours.successText, colours.warningText,
             look.theme->error, colours.accentText};
    badgeGrounds = {colours.accentSoft,  theme.well,         colours.successSoft,
                    colours.warningSoft, colours.dangerSoft, colours.accentSoft};
}

TextStyle DataTableStyle::cell(const ListColumn& column, const TextCell& cell, bool isFirst,
                               bool isSelected) const {
    TextStyle style = body;
    style.tabular = column.isNumeric();
    if (isFirst || cell.strong) style.weight = TextWeight::strong;
    const QColor tone = tones[static_cast<size_t>(cell.tone)];
    // Selection goes before tone: a selected cell is white whatever its tone.
    if (isSelected) {
        style.colour = white;
    } else if (tone.isValid()) {
        style.colour = tone;
    }
    return style;
}

// `tones` holds an invalid colour for `Tone::none`, so a badge without a tone takes the accent
// text instead.
TonePair DataTableStyle::badgeTone(Tone tone) const {
    const auto place = static_cast<size_t>(tone);
    return {badgeGrounds[place], tone == Tone::none ? accentText : tones[place]};
}

// With widths of 200 and 100 and a scroll of 30, place 1 starts at 44 + 200 - 30 = 214, while
// place 0 stays at 44.
QRectF TableModel::cell(int place, double top, double height) const {
    double left = numberWidth;
    for (int i = 0; i < place; ++i)
        left += widths[static_cast<size_t>(i)];
    return {left - (place > 0 ? offset.x() : 0), top, widths[static_cast<size_t>(place)], height};
}

// The last shown column has twice the space at its right: a width of 100 leaves 64 for content.
QRectF TableModel::cellContent(int place, double top, double height) const {
    const double end = place == shownCount() - 1 ? 2 * cellSpace : cellSpace;
    return cell(place, top, height).adjusted(cellSpace, 0, -end, 0);
}

void TableModel::paintCells(Canvas& canvas, const std::function<void(int)>& paint) const {
    const bool isCut = offset.x() > 0;
    if (isCut) {
        canvas.painter.save();
        // Only the left edge of this rectangle matters. With the frozen edge at 244, a cell that
        // starts at 214 loses its first 30. The clip must be restored before place 0 is painted,
        // which lies wholly left of that edge.
        canvas.painter.setClipRect(QRectF(frozenEdge(), -1e5, 1e6, 2e5), Qt::IntersectClip);
    }
    for (int place = 1; place < shownCount(); ++place)
        paint(place);
    if (isCut) canvas.painter.restore();
    if (shownCount() > 0) paint(0);
}

// The first column marked to end narrow rows wins, then the first with an action, then the last
// one. There must be at least one column.
int TableModel::trailingColumn() const {
    auto trailing = std::ranges::find_if(columns, &ListColumn::endsNarrowRows);
    // What can be pressed must be there to press.
    if (trailing == columns.end())
        trailing =
            std::ranges::find_if(columns, [](const ListColumn& column) { return bool(column.action); });
    return static_cast<int>((trailing == columns.end() ? columns.end() - 1 : trailing) - columns.begin());
}

// A column asked for here needs an action, and a wide table asked for -1 needs `tick`, since
// neither is checked before the call.
std::optional<CellAction> TableModel::action(int column, const void* row) const {
    if (column >= 0) return columns[static_cast<size_t>(column)].action(row);
    return isNarrow ? std::nullopt : tick(row);
}

Qt::Alignment sideOf(const ListColumn& column) {
    return (column.isNumeric() ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter;
}

}  // namespace zeq
