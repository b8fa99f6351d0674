/*
 * Measures papers and paints them with the same code. A painter object without a `QPainter` only
 * returns heights; with one it draws as well, so what was measured is what comes out. Blocks are
 * stacked from the top, each returning the height it took with its space above and below. Units
 * become dots on the way in. On a paper of fixed height, a first pass measures the other blocks to
 * learn what is left for those that fill.
 */
#include "app/printing/paper_painter.h"

#include <QFontMetricsF>
#include <QPainter>

#include "app/codes/codes.h"
#include "app/text/struck_text.h"

namespace zeq {

namespace {

// A value that isn't figures may not push its label off the paper.
constexpr double widestOwnCell = 0.7;

double insetHeight(const QMarginsF& inset) {
    return inset.top() + inset.bottom();
}

double insetWidth(const QMarginsF& inset) {
    return inset.left() + inset.right();
}

}  // namespace

// `lineHeight` is passed on unscaled, as it is a factor of the size and not a length. The size
// never falls below one dot.
TextStyle PaperPainter::style(const PaperText& text) const {
    return {.size = std::max(1, dots(text.size)),
            .weight = text.weight,
            .colour = text.colour,
            .lineHeight = text.lineHeight,
            .letterSpacing = text.letterSpacing * scale_,
            .tabular = text.figures};
}

// Rounded up, so that a cell of this width still holds its text on one line.
double PaperPainter::naturalWidth(const PaperText& text) const {
    return std::ceil(textWidth(text.text, style(text)));
}

// A text that fits on one line, or may have only one, needs no wrapping to know its height. The
// result is rounded to keep the blocks below on whole dots.
double PaperPainter::textHeightOf(const PaperText& text, double width) const {
    const TextStyle look = style(text);
    const bool oneLine =
        text.lines == 1 || (!text.text.contains(u'\n') && textWidth(text.text, look) <= width);
    return std::round(oneLine ? lineHeight(look) : textHeight(text.text, look, width, text.lines));
}

// Half of the line's spare height lies above the letters: a line of 30 with an ascent of 18 and a
// descent of 6 has its baseline at 3 + 18 = 21.
double PaperPainter::firstBaseline(const PaperText& text) const {
    const TextStyle look = style(text);
    const QFontMetricsF metrics(fontOf(look, 1));
    return (lineHeight(look) - metrics.ascent() - metrics.descent()) / 2 + metrics.ascent();
}

// A box with broken edges grows outwards to whole dots. It needs a painter, so callers that also
// measure check for one first.
void PaperPainter::fill(QRectF box, QColor colour) {
    painter_->fillRect(box.toAlignedRect(), colour);
}

void PaperPainter::border(QRectF box, double thickness, QColor colour) {
    fill({box.left(), box.top(), box.width(), thickness}, colour);
    fill({box.left(), box.bottom() - thickness, box.width(), thickness}, colour);
    fill({box.left(), box.top(), thickness, box.height()}, colour);
    fill({box.right() - thickness, box.top(), thickness, box.height()}, colour);
}

void PaperPainter::drawText(const PaperText& text, QRectF box) {
    const TextStyle look = style(text);
    // Must judge a single line as `textHeightOf` does, or the text would be painted with other
    // lines than it was measured for.
    const bool oneLine = !text.text.contains(u'\n') && textWidth(text.text, look) <= box.width();
    const int lines = oneLine ? 1 : text.lines;
    paintStruckText(*painter_, box, text.text, look, text.stroke > 0 ? line(text.stroke) : 0,
                    {text.align, lines, text.figures ? TextFit::shrink : TextFit::ellipsis});
}

// Works in two passes: fixed and own cells take their width first, then the shares divide the
// rest. In a row of 500 dots without spacing, a value of 120 leaves 380 to its label; one of 400
// is held to 350, which is 70 percent, and leaves 150.
std::vector<double> PaperPainter::cellWidths(const PaperBlock& block, double width) const {
    std::vector<double> widths;
    double left = width - dots(block.spacing) * double(block.content.size() - 1);
    const double most = left * widestOwnCell;
    double shares = 0;
    for (const PaperCell& cell : block.content) {
        double taken = 0;
        if (cell.kind == PaperCell::share) shares += cell.width;
        if (cell.kind == PaperCell::fixed) taken = dots(cell.width);
        if (cell.kind == PaperCell::own)
            taken = std::min(most, naturalWidth(cell.text) + dots(insetWidth(cell.inset)));
        widths.push_back(taken);
        left -= taken;
    }
    for (size_t i = 0; i < widths.size(); ++i) {
        const PaperCell& cell = block.content[i];
        // Too many wide cells can use up more than there is; shares then get 0 and not a negative
        // width. Rounding down keeps the shares together within the rest.
        if (cell.kind == PaperCell::share) widths[i] = std::floor(std::max(0.0, left) * cell.width / shares);
    }
    return widths;
}

double PaperPainter::drawCells(const PaperBlock& block, QRectF box) {
    const std::vector<double> widths = cellWidths(block, box.width());
    const auto inside = [&](size_t i) { return widths[i] - dots(insetWidth(block.content[i].inset)); };
    // The least height is the block's own or, for a block that fills, the height handed down in
    // the box.
    double height = std::max<double>(dots(block.height), box.height());
    double baseline = 0;
    for (const PaperCell& cell : block.content) {
        // The lowest first baseline in the row counts. With baselines at 21 and 34, the first text
        // is moved down by 13 and the second stays.
        if (cell.text.align & Qt::AlignBaseline) baseline = std::max(baseline, firstBaseline(cell.text));
    }
    const auto drop = [&](const PaperText& text) {
        return text.align & Qt::AlignBaseline ? std::round(baseline - firstBaseline(text)) : 0.0;
    };
    for (size_t i = 0; i < widths.size(); ++i) {
        const PaperCell& cell = block.content[i];
        height = std::max(
            height, textHeightOf(cell.text, inside(i)) + drop(cell.text) + dots(insetHeight(cell.inset)));
    }
    // Everything above is measuring and runs in both modes. The lines around cells aren't part of
    // this height: the bottom one hangs over it by its thickness.
    if (!painter_) return height;
    double x = box.left();
    for (size_t i = 0; i < widths.size(); ++i) {
        const PaperCell& cell = block.content[i];
        if (cell.fill.isValid()) fill({x, box.top(), widths[i], height}, cell.fill);
        QRectF place(x + dots(cell.inset.left()), box.top() + dots(cell.inset.top()), inside(i),
                     height - dots(insetHeight(cell.inset)));
        place.translate(0, drop(cell.text));
        drawText(cell.text, place);
        // Neighbours share the line between them.
        if (block.line > 0)
            border({x, box.top(), widths[i] + line(block.line), height + line(block.line)}, line(block.line),
                   block.lineColour);
        x += widths[i] + dots(block.spacing);
    }
    return height;
}

double PaperPainter::drawFrame(const PaperBlock& block, QRectF box) {
    const int thickness = line(block.line);
    const QPointF corner(thickness + dots(block.inset.left()), thickness + dots(block.inset.top()));
    // What the frame takes from the width on both sides: lines of 2 and insets of 10 make 24.
    const double aside = 2 * thickness + dots(insetWidth(block.inset));
    // Only the texts of cells directly inside count for the width, each on one line with a dot to
    // spare. The frame is then centred and never gets wider than its box.
    if (block.hugs) {
        double widest = 0;
        for (const PaperBlock& inner : block.inner)
            for (const PaperCell& cell : inner.content)
                widest = std::max(widest, naturalWidth(cell.text) + 1);
        const double width = std::min(box.width(), widest + aside);
        box = {std::round(box.center().x() - width / 2), box.top(), width, 0};
    }
    // The content is drawn before the border, because its height is known only afterwards.
    const double height = draw(block.inner, box.topLeft() + corner, box.width() - aside) + 2 * thickness +
                          dots(insetHeight(block.inset));
    if (painter_) border({box.topLeft(), QSizeF(box.width(), height)}, thickness, block.lineColour);
    return height;
}

// As large as the paper lets it be: phones read it from a hand's distance.
double PaperPainter::drawQr(const PaperBlock& block, QRectF box) {
    const auto modules = qrModules(block.code);
    // A text that gives no code takes no room.
    if (!modules) return 0;
    const int across = modules->size + 2 * qrQuietZone;
    // Modules must be whole dots. 300 dots for 41 modules, free edges included, give 7 dots each
    // and a side of 287. At the least size of one dot the code may become higher than the block
    // asks for.
    const int cell = std::max(1, static_cast<int>(dots(block.height)) / across);
    const double side = across * cell;
    if (painter_) {
        painter_->save();
        paintQr(*painter_, {std::round(box.center().x() - side / 2), box.top()}, *modules, cell);
        painter_->restore();
    }
    return side;
}

double PaperPainter::draw(const PaperBlock& block, QPointF at, double width, double filled) {
    const int above = dots(block.above);
    // The box has a height only for a block that fills; the other kinds find theirs from their
    // content.
    const QRectF box(at.x(), at.y() + above, width, block.fills ? filled : 0);
    double height = 0;
    switch (block.kind) {
        case PaperBlock::cells:
            height = drawCells(block, box);
            break;
        case PaperBlock::gap:
            height = dots(block.height);
            break;
        case PaperBlock::rule:
            height = line(block.line);
            if (painter_) fill({box.topLeft(), QSizeF(width, height)}, block.lineColour);
            break;
        case PaperBlock::frame:
            height = drawFrame(block, box);
            break;
        case PaperBlock::qr:
            height = drawQr(block, box);
            break;
        case PaperBlock::bars:
            // Bars have no height of their own, so without `fills` they take none. With a code
            // that can't be drawn, the space stays empty.
            height = box.height();
            if (const auto bars = ean13Bars(block.code); painter_ && bars) {
                painter_->save();
                paintBarsInDots(*painter_, box, *bars, block.module);
                painter_->restore();
            }
            break;
    }
    return above + height + dots(block.below);
}

double PaperPainter::draw(const std::vector<PaperBlock>& blocks, QPointF at, double width) {
    const double top = at.y();
    for (const PaperBlock& block : blocks)
        at.ry() += draw(block, at, width);
    return at.y() - top;
}

QSize paperSize(const Paper& paper) {
    PaperPainter ruler(paper.dotsPerUnit);
    const int width = ruler.dots(paper.width);
    if (paper.height > 0) return {width, ruler.dots(paper.height)};
    // Must be the same inner width as in `paintPaper`: with another one, texts would wrap
    // differently and the paper would come out too short or too long.
    const double inside = width - ruler.dots(insetWidth(paper.margins));
    return {width, static_cast<int>(ruler.draw(paper.blocks, {}, inside)) + ruler.dots(paper.margins.top()) +
                       ruler.dots(paper.margins.bottom())};
}

void paintPaper(QPainter& painter, const Paper& paper) {
    PaperPainter ruler(paper.dotsPerUnit);
    PaperPainter brush(paper.dotsPerUnit, &painter);
    const double width = ruler.dots(paper.width) - ruler.dots(insetWidth(paper.margins));
    QPointF at(ruler.dots(paper.margins.left()), ruler.dots(paper.margins.top()));
    double filled = 0;
    if (paper.height > 0) {
        filled = ruler.dots(paper.height) - ruler.dots(insetHeight(paper.margins));
        for (const PaperBlock& block : paper.blocks) {
            // Of a block that fills, only the space around it is taken off. 320 dots, less 40 of
            // margins, 120 of other blocks and 10 around the bars, leave 150 for them. Each block
            // that fills is given this whole rest, so a paper has room for one.
            filled -= block.fills ? ruler.dots(block.above) + ruler.dots(block.below)
                                  : ruler.draw(block, at, width);
        }
    }
    // Where the other blocks already need more than the paper has, the rest is negative and the
    // filling block gets 0.
    for (const PaperBlock& block : paper.blocks)
        at.ry() += brush.draw(block, at, width, std::max(0.0, filled));
}

}  // namespace zeq
