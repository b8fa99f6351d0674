/*
 * Draws the kit's icons with their names in a grid of 96 by 72 cells and offers it as a gallery
 * page.
 */
#include "app/core/literals.h"
#include "app/kit/gallery/page.h"

namespace zeq::gallery {

namespace {

class IconSheet : public Control {
  protected:
    void paint(Canvas& canvas, QRectF box) override {
        // At least one column, since a width under 96 would otherwise give 0 and break the
        // division below.
        const int columns = std::max(1, int(box.width() / 96));
        int index = 0;
        for (const NamedIcon& each : allIcons()) {
            // Fills row by row: with 10 columns, index 23 lands in column 3, row 2, at x 288, y
            // 144.
            const QRectF cell(index % columns * 96, index / columns * 72, 96, 72);
            canvas.icon({cell.center().x() - 12, cell.top() + 8, 24, 24}, each.icon,
                        canvas.colours().mutedText);
            canvas.text(cell.adjusted(4, 40, -4, -8), QString::fromLatin1(each.name),
                        {11, TextWeight::regular, canvas.surface().inkMuted}, {.alignment = Qt::AlignCenter});
            ++index;
        }
    }
    QSizeF wishedSize() const override { return {960, 720}; }
    std::optional<double> heightAt(double width) const override {
        // Must count columns as paint does, or the last rows are cut off. Converting to double
        // keeps the part row: 25 icons in 10 columns give 2.5, rounded up to 3 rows, 216 high.
        return std::ceil(double(allIcons().size()) / std::max(1, int(width / 96))) * 72;
    }
};

const Page page{"icons", [] {
                    auto* all = column();
                    all->add(new IconSheet);
                    return sheet({{{}, all}});
                }};

}  // namespace

}  // namespace zeq::gallery
