/*
 * Draws tables, floor grids, booking slots and rings on boards of fixed size. Each Board keeps a
 * function and calls it at every paint, so colours are read from the canvas's surface theme at
 * that moment and not stored when the page is made. The page's lambdas turn a theme into a table
 * style, which table() asks for anew each time it paints.
 */
#include "app/core/literals.h"
#include "app/kit/charts/donut_ring.h"
#include "app/kit/charts/plan_painters.h"
#include "app/kit/gallery/page.h"

namespace zeq::gallery {

namespace {

using Paint = std::function<void(Canvas&, QRectF)>;

/// A board that a painter paints on.
class Board : public Control {
  public:
    Board(QSizeF size, Paint paint) : size_(size), paint_(std::move(paint)) {
        // With a fixed policy a layout keeps the board at its size hint and neither stretches nor
        // squeezes it.
        setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    }

  protected:
    void paint(Canvas& canvas, QRectF box) override { paint_(canvas, box); }
    QSizeF wishedSize() const override { return size_; }

  private:
    QSizeF size_;
    Paint paint_;
};

QWidget* table(const QString& name, std::function<DashedOutlineStyle(const SurfaceTheme&)> style,
               bool round = false) {
    // Captured by value, as the board paints long after this function has returned. A round table
    // gets 130 by 130, any other 130 by 96.
    return new Board({130, round ? 130.0 : 96.0}, [=](Canvas& canvas, QRectF box) {
        const DashedOutlinePainter painter{.style = style(canvas.surface()), .round = round};
        painter.paint(canvas.painter, box);
        canvas.text(box, name, {14, TextWeight::bold, painter.style.text}, {.alignment = Qt::AlignCenter});
    });
}

// Border and text share the tone's foreground. Stripes, dashes and the bottom bar stay at their
// defaults until a caller sets them.
DashedOutlineStyle toned(const TonePair& tone) {
    return {.fill = tone.background, .border = tone.foreground, .text = tone.foreground};
}

QWidget* floorPlan(double zoom) {
    return new Board({420, 220}, [zoom](Canvas& canvas, QRectF box) {
        const SurfaceTheme& theme = canvas.surface();
        canvas.painter.fillRect(box, theme.panel);
        // The transform scales first and then moves, so the plan's origin stays at 33, 17 at any
        // zoom. At 1.7 the point 20, 20 lands at 67, 51.
        FloorGridPainter{theme.panel, theme.inkMuted, 20, 0.12, 5}.paint(
            canvas.painter, box, QTransform::fromTranslate(33, 17).scale(zoom, zoom));
    });
}

QWidget* ring(std::vector<double> values, double progress) {
    return new Board({160, 160}, [=](Canvas& canvas, QRectF box) {
        const SurfaceTheme& theme = canvas.surface();
        DonutRingPainter{
            values, {theme.accent, theme.warningSolid, theme.successSolid}, theme.outline, 22, progress}
            .paint(canvas.painter, box);
    });
}

const Page plans{
    "plans", [] {
        const auto cleaning = [](const SurfaceTheme& theme) {
            DashedOutlineStyle style = toned(theme.toneTeal);
            style.stripe = withOpacity(theme.toneTeal.foreground, 0.12);
            style.dashed = true;
            return style;
        };
        const auto reserved = [](const SurfaceTheme& theme) {
            DashedOutlineStyle style = toned(theme.toneViolet);
            style.stripe = withOpacity(theme.toneViolet.foreground, 0.12);
            style.stripeWidth = 8;
            style.leansLeft = true;
            return style;
        };
        const auto waiting = [](const SurfaceTheme& theme) {
            DashedOutlineStyle style = toned(theme.toneOrange);
            style.bottomBar = theme.warningTone.solid;
            return style;
        };
        const auto unsent = [](const SurfaceTheme& theme) {
            return DashedOutlineStyle{
                .fill = Qt::transparent, .border = theme.accent, .text = theme.ink, .dashed = true};
        };
        // The underscore keeps the name clear of Qt's slots macro.
        auto* slots_ = new Board({300, 220}, [](Canvas& canvas, QRectF box) {
            canvas.painter.fillRect(box, canvas.surface().card);
            BookingGridPainter{canvas.surface().outline}.paint(canvas.painter, box);
        });
        // The rings cover the awkward inputs: a zero first or last, a progress of a quarter, four
        // values with a negative one for three colours, and a sum of zero.
        return sheet(
            {{u"Tables"_s,
              line({table(u"Сул"_s, [](const auto& theme) { return toned(theme.toneGreen); }),
                    table(u"Цэвэрлэх"_s, cleaning), table(u"Захиалсан"_s, reserved),
                    table(u"Хүлээж буй"_s, waiting), table(u"Илгээгээгүй"_s, unsent),
                    table(u"Цэвэрлэх"_s, cleaning, true), table(u"Хүлээж буй"_s, waiting, true)})},
             {u"Floor plan at two scales, booking slots"_s, line({floorPlan(1), floorPlan(1.7), slots_}, 20)},
             {u"Rings"_s, line({ring({0, 5, 5}, 1), ring({5, 0}, 1), ring({5, 5}, 0.25),
                                ring({3, -1, 2, 4}, 1), ring({0, 0}, 1)},
                               20)}});
    }};

}  // namespace

}  // namespace zeq::gallery
