#include "app/printing/label_paper.h"

#include "app/codes/codes.h"
#include "app/core/text.h"
#include "app/printing/paper_painter.h"

namespace zeq {

namespace {

constexpr double unitsPerMillimetre = 4;
constexpr double dotsPerUnit = 2;
/// The modules of a code with the free edges that scanners want.
constexpr int modulesAcross = 113;

/// As large as its longest word lets it be in that width, down to half.
PaperText withWholeWords(PaperText text, double width) {
    const PaperPainter ruler(dotsPerUnit);
    const double least = text.size / 2;
    for (const QString& word : text.text.split(u' ', Qt::SkipEmptyParts)) {
        PaperText part = text;
        part.text = word;
        while (part.size > least && ruler.naturalWidth(part) > width * dotsPerUnit)
            part.size -= 1 / dotsPerUnit;
        text.size = part.size;
    }
    return text;
}

}  // namespace

Paper labelPaper(const PriceLabel& label, LabelSize size) {
    const double height = heightOf(size) * unitsPerMillimetre;
    const double factor = 0.8 + 0.2 * height / 160;
    const double inset = 0.07 * height;
    Paper paper{.key = u"label"_s,
                .width = widthOf(size) * unitsPerMillimetre,
                .dotsPerUnit = dotsPerUnit,
                .margins = {inset, inset, inset, inset},
                .height = height};
    const PaperText small{.size = 11.5 * factor, .align = Qt::AlignHCenter, .lines = 2, .lineHeight = 1.3};

    const PaperText name{.text = label.name,
                         .size = 16 * factor,
                         .weight = TextWeight::strong,
                         .align = Qt::AlignBaseline,
                         .lines = 2,
                         .lineHeight = 1.1};
    const PaperText price{.text = formatMoney(label.price),
                          .size = 19 * factor,
                          .weight = TextWeight::bold,
                          .align = Qt::AlignBaseline,
                          .lines = 1,
                          .lineHeight = 1.1,
                          .figures = true};
    const double between = 0.04 * height;
    const double forName =
        paper.width - 2 * inset - between - PaperPainter(dotsPerUnit).naturalWidth(price) / dotsPerUnit - 1;
    paper.blocks.push_back(paperRow(withWholeWords(name, forName), price, u"label-name"_s, between));
    PaperText date = small;
    date.text = dayText(businessDay(label.date));
    date.figures = true;
    paper.blocks.push_back(paperText(date, u"label-date"_s));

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
    paper.blocks.push_back({.kind = PaperBlock::bars,
                            .key = u"label-bars"_s,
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
