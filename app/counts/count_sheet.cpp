/*
 * Lays a stock count out on A4 pages and draws them into a PDF in memory: landscape for a result,
 * portrait for a list to count on. The parts of the body are first measured and spread over pages,
 * and only then painted, because each foot tells the total number of pages. Measuring and painting
 * use the same head, foot and block widths, so what was found to fit does fit.
 */
#include "app/counts/count_sheet.h"

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>

#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/counts/count_sheet_table.h"
#include "app/printing/paper_painter.h"
#include "app/printing/receipt_data.h"

namespace zeq {

namespace {

constexpr int dotsPerInch = 1200;
constexpr double pointsPerInch = 72;
// 20 mm in points: 20 ÷ 25.4 × 72 is about 56.7.
constexpr double margin = 20 / 25.4 * pointsPerInch;
constexpr double shortSide = 595.28, longSide = 841.89;

using Page = std::vector<PaperBlock>;

class SheetWriter {
  public:
    // The width and height are measured with `isResult_` and `ruler_`, so these must stay declared
    // before them. The sheet is kept as a reference and must outlive the writer.
    explicit SheetWriter(const CountSheet& sheet)
        : sheet_(sheet),
          isResult_(sheet.kind == CountSheet::Kind::result),
          width_(ruler_.dots((isResult_ ? longSide : shortSide) - 2 * margin)),
          height_(ruler_.dots((isResult_ ? shortSide : longSide) - 2 * margin)) {}

    QByteArray write() {
        const auto pages = fill(countSheetBody(sheet_));
        QBuffer buffer;
        buffer.open(QIODevice::WriteOnly);
        QPdfWriter writer(&buffer);
        // Resolution, page size and orientation must be set before the painter begins, or the
        // first page wouldn't have them. At 1200 dots an inch one point is 16.67 dots, the scale
        // that the ruler and the brush use.
        writer.setResolution(dotsPerInch);
        writer.setPageSize(QPageSize(QPageSize::A4));
        writer.setPageOrientation(isResult_ ? QPageLayout::Landscape : QPageLayout::Portrait);
        // No margins of the writer's own: `paint` moves everything in by `margin` itself, and they
        // would add up.
        writer.setPageMargins({});
        writer.setTitle(title());
        QPainter painter(&writer);
        for (size_t i = 0; i < pages.size(); ++i) {
            if (i > 0) writer.newPage();
            paint(painter, pages[i], u"%1 / %2"_s.arg(i + 1).arg(pages.size()));
        }
        // Ending the painter completes the document; before that the buffer lacks the PDF's
        // closing parts.
        painter.end();
        return buffer.data();
    }

  private:
    QString title() const { return isResult_ ? u"ТООЛЛОГЫН ҮР ДҮН"_s : u"ТООЛЛОГЫН ХУУДАС"_s; }

    // Fills pages from the top, part by part, and never splits a part. There is at least one page,
    // even without parts.
    std::vector<Page> fill(const std::vector<SheetPart>& parts) {
        const double room = height_ - ruler_.draw(head(), {}, width_) - ruler_.draw(foot({}), {}, width_);
        std::vector<Page> pages(1);
        double used = 0;
        for (const SheetPart& part : parts) {
            const double needed = ruler_.draw(part.blocks, {}, width_);
            // On an empty page a part is placed even if it is too high; otherwise it would only
            // leave blank pages behind.
            if (used > 0 && used + needed > room) {
                pages.emplace_back();
                used = 0;
                // The repeated table head counts as used height, so the rows after it still fit.
                if (part.tableHead) add(pages.back(), *part.tableHead, used);
            }
            for (const PaperBlock& block : part.blocks)
                add(pages.back(), block, used);
        }
        return pages;
    }
    void add(Page& page, const PaperBlock& block, double& used) {
        page.push_back(block);
        used += ruler_.draw(block, {}, width_);
    }

    void paint(QPainter& painter, const Page& page, const QString& number) {
        PaperPainter brush(dotsPerInch / pointsPerInch, &painter);
        const double edge = ruler_.dots(margin);
        const double top = edge + brush.draw(head(), {edge, edge}, width_);
        brush.draw(page, {edge, top}, width_);
        const auto last = foot(number);
        // The foot is set from the bottom up: its own height is taken off the lower edge, so it
        // stays in place on a page that is half empty.
        brush.draw(last, {edge, edge + height_ - ruler_.draw(last, {}, width_)}, width_);
    }

    std::vector<PaperBlock> head() const {
        PaperText name = sheetText(title(), 16, TextWeight::bold);
        PaperText printed = sheetText(u"Хэвлэсэн: "_s + formatSlashDateTime(sheet_.printedAt), 8);
        name.align = printed.align = Qt::AlignBottom;
        std::vector<PaperBlock> blocks{paperRow(name, printed), paperGap(6)};
        addFacts(blocks);
        blocks.push_back(paperGap(8));
        return blocks;
    }

    // Side by side as far as they go.
    void addFacts(std::vector<PaperBlock>& blocks) const {
        std::vector<std::pair<QString, QString>> facts{{u"Тооллого"_s, sheet_.name},
                                                       {u"Агуулах"_s, sheet_.storage}};
        if (isResult_) {
            facts.emplace_back(u"Хугацаа"_s, formatSlashDateTime(sheet_.periodStart) + u" – "_s +
                                                 formatSlashDateTime(sheet_.printedAt));
            if (sheet_.full) facts.emplace_back(u"Төрөл"_s, *sheet_.full ? u"Бүрэн"_s : u"Хэсэгчилсэн"_s);
        }
        PaperBlock line;
        double used = 0;
        // Puts label and value pairs on one line until the next pair would pass the width, then
        // begins another line.
        for (const auto& [label, value] : facts) {
            const PaperCell name{sheetText(label + u": "_s, 9), PaperCell::own};
            const PaperCell content{sheetText(value, 9, TextWeight::bold), PaperCell::own, 1, {0, 0, 18, 0}};
            // The 18 points are the right margin of the value's cell, which the natural width of
            // its text doesn't include.
            const double needed =
                ruler_.naturalWidth(name.text) + ruler_.naturalWidth(content.text) + ruler_.dots(18);
            if (used > 0 && used + needed > width_) {
                line.below = 2;
                // The exchange leaves an empty line for the next facts, without the gap of 2 just
                // set.
                blocks.push_back(std::exchange(line, {}));
                used = 0;
            }
            line.content.push_back(name);
            line.content.push_back(content);
            used += needed;
        }
        blocks.push_back(line);
    }

    std::vector<PaperBlock> foot(const QString& number) const {
        PaperText note =
            sheetText(isResult_ ? u"Зөрүү = Тоолсон − тоолох үеийн үлдэгдэл. Тоолох хооронд гарсан "
                                  "борлуулалт үлдэгдэлд хэвээр тооцогдоно."_s
                                : u"Тавиур дээр байгааг тоолж «Тоолсон» баганад бичнэ. Бүртгэлийн "
                                  "үлдэгдэл энд харагдахгүй (сохор тооллого)."_s,
                      7);
        // An empty number means that the foot is only measured; "00 / 00" takes the place of a
        // usual page number.
        PaperText page = sheetText(number.isEmpty() ? u"00 / 00"_s : number, 8);
        note.align = page.align = Qt::AlignVCenter;
        return {paperGap(6), paperRow(note, page, u"page"_s, 8)};
    }

    const CountSheet& sheet_;
    bool isResult_;
    // Has no painter, so its `draw` only tells heights. Mutable because const methods measure with
    // it too.
    mutable PaperPainter ruler_{dotsPerInch / pointsPerInch};
    double width_;
    double height_;
};

}  // namespace

QByteArray countSheetPdf(const CountSheet& sheet) {
    return SheetWriter(sheet).write();
}

}  // namespace zeq
