/*
 * Builds the common blocks of a paper from texts and sizes, and names the roll widths. The blocks
 * are plain values that the caller puts into a paper.
 */
#include "app/printing/paper.h"

#include "app/core/literals.h"

namespace zeq {

template <>
std::span<const Name<PaperWidth>> namesOf<PaperWidth>() {
    static constexpr Name<PaperWidth> names[] = {
        {PaperWidth::mm58, u"mm58", u"58 мм"},
        {PaperWidth::mm80, u"mm80", u"80 мм"},
    };
    return names;
}

PaperBlock paperText(PaperText text, QString key) {
    return {.key = std::move(key), .content = {{std::move(text)}}};
}

PaperBlock paperGap(double height) {
    return {.kind = PaperBlock::gap, .height = height};
}

PaperBlock paperRule(double thickness, double space) {
    return {.kind = PaperBlock::rule, .above = space, .below = space, .line = thickness};
}

PaperBlock paperRow(PaperText label, PaperText value, QString key, double spacing) {
    // Only the horizontal part is replaced, so a value aligned to the baseline still shares it
    // with its label.
    value.align = Qt::AlignRight | (value.align & Qt::AlignVertical_Mask);
    return {.key = std::move(key),
            .content = {{std::move(label)}, {std::move(value), PaperCell::own}},
            .spacing = spacing};
}

}  // namespace zeq
