/*
 * Lays out a price label as a paper of fixed height: the name on top, a row with day and price,
 * then the bars and their digits, or a sentence in place of both. The name is measured with a
 * painter that has nothing to paint on and shrunk until it fits. Bars and sentence are blocks that
 * fill, so they take whatever height the others leave. Nothing is drawn here; the paper is only
 * described.
 */
#include "app/printing/label_paper.h"

#include "app/codes/codes.h"
#include "app/core/text.h"
#include "app/printing/paper_painter.h"

namespace zeq {

namespace {

constexpr double unitsPerMillimetre = 4;
// With 4 units to the millimetre this makes 8 dots to the millimetre, the same 8 that the bars'
// module is worked out with.
constexpr double dotsPerUnit = 2;
/// The modules of a code with the free edges that scanners want.
constexpr int modulesAcross = 113;

/// As large as it can be without being cut, down to a third.
PaperText whole(PaperText text, double width) {
    const double least = text.size / 3;
    const auto fits = [&] {
        PaperText endless = text;
        endless.lines = 0;
        const PaperPainter ruler(dotsPerUnit);
        // Words are measured one by one, because one that is wider than the line would be broken
        // or cut even where the height is enough.
        for (const QString& word : text.text.split(u' ', Qt::SkipEmptyParts)) {
            endless.text = word;
            if (ruler.naturalWidth(endless) > width * dotsPerUnit) return false;
        }
        endless.text = text.text;
        PaperPainter measure(dotsPerUnit);
        // The height that the allowed lines may take, with a dot to spare for rounding. It needs
        // `lines` above 0: with 0 nothing would fit.
        const double most = text.lines * text.size * text.lineHeight * dotsPerUnit + 1;
        return measure.draw(paperText(endless), {}, std::floor(width * dotsPerUnit)) <= most;
    };
    // Each step takes half a unit, which is one dot. `fits` sees the new size, as it holds `text`
    // by reference.
    while (text.size > least && !fits())
        text.size -= 1 / dotsPerUnit;
    return text;
}

}  // namespace

Paper labelPaper(const PriceLabel& label, LabelSize size) {
    const double height = heightOf(size) * unitsPerMillimetre;
    // 40 mm of height are 160 units and give 1; 20 mm are 80 units and give 0.9.
    const double factor = 0.8 + 0.2 * height / 160;
    const double inset = 0.07 * height;
    Paper paper{.key = u"label"_s,
                .width = widthOf(size) * unitsPerMillimetre,
                .dotsPerUnit = dotsPerUnit,
                .margins = {inset, inset, inset, inset},
                .height = height};
    const PaperText small{.size = 11.5 * factor, .align = Qt::AlignHCenter, .lines = 2, .lineHeight = 1.3};

    // The end of a name is what tells goods apart.
    const PaperText name{.text = label.name,
                         .size = 16 * factor,
                         .weight = TextWeight::strong,
                         .lines = size == LabelSize::mm40x20 ? 1 : 2,
                         .lineHeight = 1.1};
    paper.blocks.push_back(paperText(whole(name, paper.width - 2 * inset), u"label-name"_s));
    PaperText date = small;
    date.text = dayText(businessDay(label.date));
    date.align = Qt::AlignBaseline;
    date.lines = 1;
    date.figures = true;
    const QString unit = label.unit == ItemUnit::piece ? QString() : u'/' + labelOf(label.unit);
    const PaperText price{.text = formatMoney(label.price) + unit,
                          .size = 19 * factor,
                          .weight = TextWeight::bold,
                          .align = Qt::AlignBaseline,
                          .lines = 1,
                          .lineHeight = 1.1,
                          .figures = true};
    paper.blocks.push_back(paperRow(date, price, u"label-price"_s, 0.04 * height));

    const auto digits = normalizeEan13(label.barcode);
    if (!digits) {
        PaperText refusal = small;
        refusal.text = u"Зураасан код хэвлэх боломжгүй"_s;
        refusal.align = Qt::AlignCenter;
        refusal.lines = 4;
        PaperBlock block = paperText(refusal, u"label-no-code"_s);
        block.fills = true;
        paper.blocks.push_back(std::move(block));
        return paper;
    }
    // The module is rounded down to whole dots, so that the code keeps its free edges: 40 mm are
    // 320 dots, and 320 / 113 gives 2.
    paper.blocks.push_back({.kind = PaperBlock::bars,
                            .key = u"label-bars"_s,
                            .above = 0.02 * height,
                            .below = 0.02 * height,
                            .fills = true,
                            .code = *digits,
                            .module = std::max(1, widthOf(size) * 8 / modulesAcross)});
    PaperText caption = small;
    caption.text = *digits;
    caption.lineHeight = 1;
    caption.letterSpacing = 1.15 * factor;
    caption.figures = true;
    paper.blocks.push_back(paperText(caption, u"label-digits"_s));
    return paper;
}

}  // namespace zeq
