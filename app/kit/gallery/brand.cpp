/*
 * Gallery pages for the brand's marks, the status and loading marks, and the intro. Each page
 * pairs a name with a function that builds its widgets, so that nothing is built while these
 * constants are set up, before Qt could make a widget.
 */
#include "app/core/literals.h"
#include "app/kit/brand/brand_intro.h"
#include "app/kit/brand/brand_marks.h"
#include "app/kit/gallery/page.h"
#include "app/kit/loading_marks.h"
#include "app/kit/toned_tile.h"

namespace zeq::gallery {

namespace {

/// The logo's entrance in moments.
class Moments : public Control {
  public:
    Moments() { setMinimumHeight(420); }

  protected:
    void paint(Canvas& canvas, QRectF box) override {
        const double times[] = {0.2, 0.5, 1.0, 1.6, 1.9, 3.0};
        const QColor ink = canvas.look.theme->dark ? QColor(Qt::white) : QColor(0x12111F);
        for (int i = 0; i < 6; ++i) {
            // Three columns and two rows, filled row by row; i / 3 has to stay an integer
            // division. In a box of 900 by 520, i = 4 gives column 1 and row 1, so the cell begins
            // at 300, 260 and shows the time 1.9.
            const QRectF cell(i % 3 * box.width() / 3, i / 3 * box.height() / 2, box.width() / 3,
                              box.height() / 2);
            // The clip keeps each moment within its cell, and restoring ends it before anything
            // else is painted.
            canvas.painter.save();
            canvas.painter.setClipRect(cell);
            paintBrandLogo(canvas.painter, cell, {.time = times[i], .wordmark = ink, .scale = 0.5});
            canvas.painter.restore();
        }
    }
    QSizeF wishedSize() const override { return {900, 520}; }
};

const Page brand{
    "brand", [] {
        return sheet(
            {{u"Wordmark, waiting, resting"_s,
              line({new BrandWordmark(88), new BrandWordmark(220), new BrandSymbolLoop, new FloatBob}, 32)},
             {u"Done"_s, line({new SuccessSeal({}, 120), new SuccessSeal({}, 48)}, 32)},
             {u"Entrance"_s, line({new Moments})}});
    }};

const Page marks{
    "marks", [] {
        using enum StatusMarkKind;
        auto* skeleton = new SkeletonList;
        skeleton->setMinimumHeight(260);
        auto* wide = row();
        // The factor lets the skeleton take the width of the row.
        wide->add(skeleton, 1);
        return sheet({{u"Status"_s,
                       line({new StatusMark(care, KitIconName::lock), new StatusMark(ok, KitIconName::check),
                             new StatusMark(problem, KitIconName::close),
                             new StatusMark(wait, KitIconName::clock), new StepDots})},
                      {u"Letters and icons"_s,
                       line({monogram(u"Өргөө"_s), monogram(u"Үнэн"_s), monogram(u"Саран"_s, 32),
                             monogram(u"  "_s), iconTile(KitIconName::product),
                             iconTile(KitIconName::cash, 68), iconTile(KitIconName::print, 36)})},
                      {u"Loading"_s, wide}});
    }};

const Page intro{"intro", [] {
                     auto* page = new QWidget;
                     // The page has no content of its own, so without this height the overlay
                     // would have no room to count on.
                     page->setMinimumHeight(600);
                     (new BrandIntroOverlay(page))->setReady();
                     return page;
                 }};

}  // namespace

}  // namespace zeq::gallery
