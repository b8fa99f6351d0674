#pragma once

#include <QColor>

namespace zeq {

enum class TextWeight { regular = 500, strong = 600, bold = 700, heavy = 800 };

/// How a text looks. Sizes are units: the window's scale and the text scale are applied when it is drawn.
struct TextStyle {
    int size = 14;
    TextWeight weight = TextWeight::regular;
    QColor colour;
    double lineHeight = 1.5;
    double letterSpacing = 0;
    /// Every digit has the same width, so that columns of figures line up.
    bool tabular = false;
    bool operator==(const TextStyle&) const = default;
};

inline TextStyle withSize(TextStyle style, int size) {
    style.size = size;
    return style;
}
inline TextStyle withColour(TextStyle style, QColor colour) {
    style.colour = colour;
    return style;
}
inline TextStyle withTextWeight(TextStyle style, TextWeight weight) {
    style.weight = weight;
    return style;
}
inline TextStyle withTabularFigures(TextStyle style) {
    style.tabular = true;
    return style;
}
inline TextStyle withBoldWeight(TextStyle style) {
    return withTextWeight(style, TextWeight::bold);
}
inline TextStyle withHeavyWeight(TextStyle style) {
    return withTextWeight(style, TextWeight::heavy);
}
inline TextStyle fontSize11(TextStyle style) {
    return withSize(style, 11);
}
inline TextStyle fontSize13(TextStyle style) {
    return withSize(style, 13);
}
/// Large titles and figures.
inline TextStyle headlineSize22(TextStyle style) {
    style.size = 22;
    style.letterSpacing = -0.3;
    return style;
}

}  // namespace zeq
