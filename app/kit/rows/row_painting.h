#pragma once

#include "app/kit/marks/pill.h"

namespace zeq {

enum class RowSelection {
    sunk,   // a card without its shadow, in the accent's wash
    tint,   // a wash and a check mark
    accent  // the accent's gradient with white text
};

/// How a row looks. The ready styles below cover the till's rows.
struct RowStyle {
    int titleSize = 16;
    TextWeight titleWeight = TextWeight::strong;
    int subtitleSize = 14;
    int titleLines = 3;
    int subtitleLines = 3;
    double side = 14;
    double edge = 12;
    double gap = 12;
    double radius = 18;
    double leastHeight = 0;
    /// Of the value, so that what stands before it lines up from row to row.
    double valueWidth = 0;
    /// Stands on a card with a shadow; else it shows a ground only while pointed at or selected.
    bool isCard = true;
    RowSelection selection = RowSelection::sunk;
};

namespace rowStyles {
/// Records in side columns and panels.
inline constexpr RowStyle list{.titleWeight = TextWeight::heavy};
inline constexpr RowStyle largeList{
    .titleSize = 22, .titleWeight = TextWeight::heavy, .side = 20, .edge = 18, .gap = 14};
/// Pickers and suggestions.
inline constexpr RowStyle choice{.titleSize = 15,
                                 .subtitleSize = 13,
                                 .edge = 6,
                                 .radius = 14,
                                 .leastHeight = 44,
                                 .isCard = false,
                                 .selection = RowSelection::tint};
inline constexpr RowStyle side{.titleSize = 15,
                               .subtitleSize = 13,
                               .titleLines = 3,
                               .subtitleLines = 2,
                               .side = 0,
                               .edge = 8,
                               .radius = 14,
                               .isCard = false};
/// What happened, one below the other.
inline constexpr RowStyle timeline{
    .titleSize = 15, .subtitleSize = 13, .edge = 8, .radius = 14, .leastHeight = 56, .isCard = false};
/// Lines of an order, with the quantity before the amount.
inline constexpr RowStyle saleLine{.titleSize = 15,
                                   .subtitleSize = 13,
                                   .side = 12,
                                   .edge = 8,
                                   .valueWidth = 92,
                                   .isCard = false,
                                   .selection = RowSelection::accent};
/// What a setting means is said in full.
inline constexpr RowStyle setting{.subtitleLines = 0, .side = 16};
}  // namespace rowStyles

enum class RowToggle { none, toggle, check, radio };

struct RowContent {
    QString title;
    QString subtitle = {};
    /// What it waits for, on a line of its own in the colour of a warning.
    QString status = {};
    RowMark mark = {};
    /// At the end of the row; as a badge when it has a tone.
    QString value = {};
    Tone tone = Tone::none;
    /// Such as "Enter"; shows while the row is highlighted.
    QString hint = {};
    int indent = 0;
    RowToggle toggle = RowToggle::none;
    bool isDanger = false;
};

struct RowState {
    bool enabled = true;
    bool selected = false;
    bool highlighted = false;
    double hover = 0;
    double pressure = 0;
    /// Of the switch or box, from 0 to 1.
    double on = 0;
};

/// Rows of long lists are painted without a control for each. `trailing` is the room that live controls take
/// between the texts and the end.
double rowHeight(const Look& look, const RowStyle& style, const RowContent& content, double width,
                 double trailing = 0);
/// At least `known`: a row that is surely narrower isn't measured.
double rowWidth(const Look& look, const RowStyle& style, const RowContent& content, double trailing = 0,
                double known = 0);
void paintRowGround(Canvas& canvas, QRectF box, const RowStyle& style, const RowState& state);
void paintRowContent(Canvas& canvas, QRectF box, const RowStyle& style, const RowContent& content,
                     const RowState& state, double trailing = 0);
/// What the value, the switch and the check mark take at the end, the row's own edge included.
double rowEndWidth(const Look& look, const RowStyle& style, const RowContent& content, const RowState& state);
/// The colour of a row's title.
QColor rowInk(const AppTheme& theme, const RowStyle& style, const RowState& state);

}  // namespace zeq
