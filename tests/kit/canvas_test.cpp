/*
 * Checks by pixels what Canvas and the controls put on the screen. The first test shows controls
 * on different grounds in light and dark and measures whether their edge stands out, with
 * luminance and contrast as its yardstick. The second paints the same box through Canvas::fill and
 * directly with QPainter and compares the two pictures.
 */
#include "app/kit/look/canvas.h"

#include <gtest/gtest.h>

#include <cmath>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/pill.h"
#include "app/kit/marks/progress.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

// Undoes the curve of the screen's values before weighing them, as the eye sees green as much
// lighter than blue. The weights add up to 1, so white gives 1 and black 0, while a middle grey of
// 0.5 gives only about 0.21.
static double luminance(QColor colour) {
    const auto light = [](double part) {
        return part <= 0.03928 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * light(colour.redF()) + 0.7152 * light(colour.greenF()) + 0.0722 * light(colour.blueF());
}

static double contrast(QColor a, QColor b) {
    const auto [less, more] = std::minmax(luminance(a), luminance(b));
    return (more + 0.05) / (less + 0.05);
}

TEST(Canvas, GroundsOfControlsShowOnEverySurface) {
    // Functions and not widgets, because each ground needs a control of its own. All are named
    // "it", so one search finds whichever is shown.
    const std::vector<std::pair<QString, std::function<QWidget*()>>> controls{
        {u"field"_s, [] { return new KitTextField(u"it"_s, {.label = u"Нэр"_s}); }},
        {u"cancel"_s,
         [] {
             auto* button = new KitButton(u"it"_s, u"Болих"_s, KitButtonTone::secondary);
             // A button without a handler can't act and is drawn as such, which is what the
             // "disabled" row wants. Here an empty handler makes it a live one.
             button->whenPressed([] {});
             return button;
         }},
        {u"tonal"_s,
         [] {
             auto* button = new KitButton(u"it"_s, u"Нээх"_s, KitButtonTone::tonal);
             button->whenPressed([] {});
             return button;
         }},
        {u"disabled"_s, [] { return new KitButton(u"it"_s, u"Хадгалах"_s); }},
        {u"track"_s,
         [] {
             auto* choice = new KitSegmentedChoice(u"it"_s);
             choice->setOptions({{u"a"_s, u"Байгууллага"_s}, {u"b"_s, u"Иргэн"_s}});
             return choice;
         }},
        {u"progress"_s, [] { return new PercentBar(u"it"_s); }},
    };
    // Panel and card are named as members of the theme and not as fixed colours, so they can
    // follow when the mode changes under a shown window.
    const std::vector<std::pair<QString, ThemeColour>> grounds{
        {u"page"_s, QColor()}, {u"panel"_s, &SurfaceTheme::panel}, {u"card"_s, &SurfaceTheme::card}};
    for (const auto& [name, make] : controls) {
        for (const auto& [place, colour] : grounds) {
            auto* surface = new Surface(colour, 0);
            // The inset of 40 leaves bare ground beside the control. The comparison below looks 20
            // to its left and needs it.
            column(surface)->insets(40).add(make()).stretch();
            ShownStage window(surface, {1000, 300});
            for (const ThemeModeChoice mode : {ThemeModeChoice::light, ThemeModeChoice::dark}) {
                window.theme.choose(mode);
                settle();
                QWidget* control = window.spot(u"it"_s).widget;
                // Half way down the left edge, away from round corners, where the ground would
                // show through.
                const QPoint edge = control->mapTo(&window.stage, QPoint(0, control->height() / 2));
                const QImage picture = window.stage.grab().toImage();
                double best = 0;
                // Looks at the first four pixels inwards and keeps the best, so either a thin
                // border or the filling itself may set the control apart.
                for (int in = 0; in < 4; ++in) {
                    best = std::max(best, contrast(picture.pixelColor(edge + QPoint(in, 0)),
                                                   picture.pixelColor(edge - QPoint(20, 0))));
                }
                EXPECT_GE(best, 1.12) << name.toStdString() << " on " << place.toStdString()
                                      << (mode == ThemeModeChoice::dark ? ", dark" : ", light");
            }
        }
    }
}

// Kept pictures are quicker, and nobody may see where they are used.
TEST(Canvas, BoxesLookAsIfTheyWerePaintedAnew) {
    const AppTheme theme = buildAppTheme(false);
    // A box on whole pixels, one between them, one too small for the radius of 14, and one with
    // almost no height, where a kept picture could easily go wrong.
    const QRectF boxes[] = {{10, 10, 200, 90}, {10.3, 7.6, 201.5, 40.2}, {4, 4, 24, 24}, {6, 6, 150, 0.001}};
    // At 1.25 even whole numbers fall between pixels: 10 becomes 12.5. The widest box then ends
    // near 265, still inside the picture of 320.
    for (const double scale : {1.0, 1.25}) {
        const Look look{.theme = &theme, .scale = scale};
        // Paints twice with the same settings, first through the canvas and then directly, and
        // returns the largest difference of any pixel.
        const auto difference = [&](const std::function<void(Canvas&, bool)>& paint) {
            QImage pictures[2];
            for (const bool isDirect : {false, true}) {
                QImage& picture = pictures[isDirect] = QImage(320, 160, QImage::Format_ARGB32_Premultiplied);
                picture.fill(Qt::white);
                QPainter painter(&picture);
                painter.setRenderHint(QPainter::Antialiasing);
                painter.scale(scale, scale);
                Canvas canvas(painter, look);
                paint(canvas, isDirect);
            }
            int most = 0;
            // Red alone is enough: the colours used have 20 of it on a white of 255, a wider span
            // than their green or blue has, so a wrong edge shows there most.
            for (int y = 0; y < 160; ++y) {
                for (int x = 0; x < 320; ++x)
                    most = std::max(most, std::abs(pictures[0].pixelColor(x, y).red() -
                                                   pictures[1].pixelColor(x, y).red()));
            }
            return most;
        };
        for (const QRectF& box : boxes) {
            // The second colour lets the ground through, so parts painted twice where pieces meet
            // would show as darker seams.
            for (const QColor colour : {QColor(20, 60, 90), QColor(20, 60, 90, 100)}) {
                const auto fill = [&](Canvas& canvas, bool isDirect) {
                    if (!isDirect) return canvas.fill(box, 14, colour);
                    // The direct way has to cut the radius itself: the box of 24 gets 12 and not
                    // 14. The canvas is given the plain 14 and must come to the same shape.
                    const double round = std::min({14.0, box.width() / 2, box.height() / 2});
                    canvas.painter.setPen(Qt::NoPen);
                    canvas.painter.setBrush(colour);
                    canvas.painter.drawRoundedRect(box, round, round);
                };
                // Up to 8 steps of 255 are let pass, as smoothed edges may round differently.
                EXPECT_LE(difference(fill), 8) << scale << " " << box.width() << " " << colour.alpha();
            }
        }
    }
}

}  // namespace zeq
