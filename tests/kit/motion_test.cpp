/*
 * Runs the motion effects on a shown stage and waits, with until or settle, for the state they
 * must end in. Small widgets count their own paint events, which turns the cost of an animation
 * into a number that can be compared. Moving lets animations run for one scope and leaves them
 * disabled behind it; the last test sets the preferences itself. The tests near the end cover
 * overlays, tips, long presses and counting numbers, where the order of events matters more than
 * the picture.
 */
#include <QBackingStore>
#include <QElapsedTimer>
#include <QHelpEvent>
#include <QPainter>

#include <gmock/gmock.h>

#include "app/kit/brand/brand_marks.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/toned_tile.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/motion/motion_effect.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/rows/row_tile.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

/// Motion for one test.
struct Moving {
    // The tests declare it after their ShownStage, so it is destroyed first and the stage is taken
    // down with animations already disabled.
    Moving() { setMotionPreferences({}); }
    ~Moving() { setMotionPreferences({.animationsDisabled = true}); }
};

TEST(RevealDown, HasTheHeightOfWhatChangedWhileItWasHidden) {
    auto* line = new RowTile(u"line"_s, rowStyles::saleLine, {.title = u"Карамель"_s});
    QWidget* page = holder(&column()->add(new RevealDown(line, false)).stretch());
    ShownStage window(holder(&column()->add(page)), {400, 600});
    // Both changes below reach the line while its page is hidden. A height kept from before would
    // fit neither the larger text nor the two added texts.
    page->hide();
    window.stage.setTextScale(1.5);
    line->setContent({.title = u"Карамель"_s, .subtitle = u"6 900 ₮"_s, .status = u"Хэвлэхгүй"_s});
    settle();
    page->show();
    settle();
    EXPECT_EQ(line->height(), line->heightForWidth(line->width()));
}

TEST(Motion, EndsWhereEverythingStands) {
    TonedTile* tiles[] = {monogram(u"А"_s), monogram(u"Б"_s), monogram(u"В"_s)};
    auto* revealed = new RevealDown(tiles[2]);
    auto* page = column();
    page->add(tiles[0]).add(tiles[1]).add(revealed).stretch();
    ShownStage window(holder(page));
    const Moving moving;
    // Effects that need a widget of their own put it directly on the stage. The four calls below
    // may add one such child in all, and it has to be gone at the end.
    const auto films = [&] { return window.stage.findChildren<QWidget*>(Qt::FindDirectChildrenOnly).size(); };
    const auto before = films();
    slideInFromEnd(tiles[0]);
    riseIn(tiles[1], {.milliseconds = 100, .delay = 30});
    shineOnce(tiles[1]);
    flyToTarget({tiles[0], -1}, tiles[1], {.name = u"А"_s});
    // Read before any event is handled, so this is the state in which the slide starts.
    EXPECT_LT(motionOf(tiles[0]).change().opacity, 1);
    EXPECT_EQ(films(), before + 1);
    const auto stands = [&] {
        return films() == before && motionOf(tiles[0]).change() == MotionEffect::Change{} &&
               motionOf(tiles[1]).change() == MotionEffect::Change{};
    };
    until(stands);
    EXPECT_EQ(revealed->height(), tiles[2]->height());
}

TEST(Motion, HeedsWhatTheSystemAsksFor) {
    ShownStage window(new QWidget);
    const Moving moving;
    int steps = 0;
    Glide gliding([&] { ++steps; });
    // The same glide meets three degrees of heeding. By default accessible navigation alone makes
    // it jump, with Heeds::disabledAnimations only disabled animations do, and with Heeds::nothing
    // it moves in spite of both.
    setMotionPreferences({.accessibleNavigation = true});
    gliding.to(1, {100});
    EXPECT_EQ(gliding.value(), 1);
    gliding.to(0, {100, curves::linear, Heeds::disabledAnimations});
    EXPECT_TRUE(gliding.isMoving());
    setMotionPreferences({.animationsDisabled = true});
    // The glide left from 1 and may hardly have moved yet. Without this step a value of 1 further
    // down would not prove a jump.
    gliding.set(0);
    gliding.to(1, {100, curves::linear, Heeds::disabledAnimations});
    EXPECT_EQ(gliding.value(), 1);
    gliding.to(0, {100, curves::linear, Heeds::nothing});
    EXPECT_TRUE(gliding.isMoving());

    auto* mark = new QWidget;
    const Loop loop(mark, 1000);
    window.stage.setContent(mark);
    // The mark is on the stage, but animations are still disabled. The loop has to follow the
    // preferences and the visibility of its mark by itself, as nobody starts or stops it here.
    EXPECT_FALSE(loop.isRunning());
    setMotionPreferences({});
    EXPECT_TRUE(loop.isRunning());
    mark->hide();
    EXPECT_FALSE(loop.isRunning());
}

TEST(Motion, WhatIsFadedAwayCostsNoPictures) {
    struct Page : QWidget {
        int pictures = 0;
        void paintEvent(QPaintEvent*) override { ++pictures; }
    };
    auto* page = new Page;
    // The mark is not opaque, so Qt paints the page behind it whenever the mark is painted. That
    // is why the page's count measures the loop.
    auto* mark = new QWidget(page);
    mark->resize(40, 40);
    ShownStage window(new QWidget);
    const Loop loop(mark, 100);
    window.stage.setContent(page);
    const Moving moving;
    int before = page->pictures;
    until([&] { return page->pictures > before + 2; });
    motionOf(mark).set({.opacity = 0});
    // Lets the painting caused by the fading itself pass before the count is taken.
    settle();
    before = page->pictures;
    const QDeadlineTimer aWhile(150);
    until([&] { return aWhile.hasExpired(); });
    EXPECT_EQ(page->pictures, before);
    // The loop must have rested and not ended: once the mark can be seen again, the pictures go on
    // without a new Loop.
    motionOf(mark).set({});
    until([&] { return page->pictures > before + 2; });
}

TEST(Motion, APageBelowAComingDialogIsPaintedSeldomAndShowsWhatHappens) {
    struct Page : QWidget {
        int pictures = 0;
        QColor colour = Qt::white;
        void paintEvent(QPaintEvent*) override {
            ++pictures;
            QPainter(this).fillRect(rect(), colour);
        }
    };
    auto* page = new Page;
    ShownStage window(page);
    // Reads what is really on the screen, page and veil together. The cast holds only where the
    // backing store paints into a QImage, as Qt's raster one does.
    const auto corner = [&] {
        const QPaintDevice* shown = window.stage.backingStore()->paintDevice();
        return static_cast<const QImage*>(shown)->pixelColor(3, 3);
    };
    const Moving moving;
    auto* content = new QWidget;
    content->setMinimumSize(200, 100);
    const int before = page->pictures;
    const Overlay dialog = window.stage.layer().open(content, {});
    until([&] { return page->pictures > before; });
    page->colour = Qt::red;
    page->update();
    QElapsedTimer time;
    time.start();
    // White has red and green alike, 255 each, so this can't hold until the red page shows
    // through.
    until([&] { return corner().red() > 2 * corner().green(); }, u"red below the dialog's veil"_s);
    until([&] { return time.hasExpired(450); });
    // At 451 ms the limit is 5 + 4 = 9 paintings, where one for each frame at 60 a second would
    // make about 27.
    EXPECT_LE(page->pictures - before, 5 + time.elapsed() / 100);
    dialog.close();
    until([&] { return corner() == QColor(Qt::red); });
}

TEST(Motion, WhatMovesIsPaintedSeldomOnEveryScreen) {
    struct Mark : QWidget {
        using QWidget::QWidget;
        int pictures = 0;
        void paintEvent(QPaintEvent*) override { ++pictures; }
    };
    for (const double density : {1.0, 1.25, 1.5}) {
        auto* page = new QWidget;
        auto* mark = new Mark(page);
        // Odd numbers on purpose of the densities: at 1.25 the left edge falls on 13.75 device
        // pixels and at 1.5 on 16.5.
        mark->setGeometry(11, 13, 101, 43);
        ShownStage window(page);
        QImage screen(window.stage.size() * density, QImage::Format_RGB32);
        screen.setDevicePixelRatio(density);
        QElapsedTimer time;
        time.start();
        const int before = mark->pictures;
        // Opacity runs from 0.1 to 0.55, so each frame differs from the last and none is fully
        // clear or opaque.
        for (int frame = 0; frame < 10; ++frame) {
            motionOf(mark).set({.opacity = 0.1 + frame * 0.05});
            window.stage.render(&screen);
        }
        // Ten frames within 100 ms may paint the mark once; a slow machine gets one more for each
        // further 100 ms.
        EXPECT_LE(mark->pictures - before, 1 + time.elapsed() / 100) << density;
    }
}

TEST(SuccessOverlay, LetsTapsThroughAndCallsBack) {
    int done = 0;
    auto* button = new KitIconButton(u"next"_s, {}, u"Цааш"_s);
    auto* page = holder(&row()->add(button));
    ShownStage window(page);
    new SuccessOverlay(page, [&] { ++done; });
    settle();
    // childAt passes over widgets that are transparent for the mouse, so finding the button means
    // that the overlay above it takes no taps.
    EXPECT_EQ(window.stage.childAt(button->mapTo(&window.stage, button->rect().center())), button);
    until([&] { return done == 1; });
}

TEST(Tip, ShowsWhilePointedAt) {
    auto* button = iconOnlyButton(u"print"_s, KitIconName::print, u"Хэвлэх"_s);
    ShownStage window(holder(&row()->add(button)));
    const auto children = [&] {
        return window.stage.findChildren<QWidget*>(Qt::FindDirectChildrenOnly).size();
    };
    const auto before = children();
    QHelpEvent help(QEvent::ToolTip, {5, 5}, button->mapToGlobal(QPoint(5, 5)));
    QApplication::sendEvent(button, &help);
    EXPECT_EQ(children(), before + 1);
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(button, &leave);
    settle();
    EXPECT_EQ(children(), before);
}

TEST(Control, ALongPressIsNoPress) {
    int presses = 0;
    int held = 0;
    auto* dishes = new KitSegmentedChoice(u"dishes"_s);
    dishes->setOptions({{u"dish"_s, u"Хуушуур"_s}});
    dishes->whenChosen([&](int) { ++presses; });
    dishes->whenPartHeld([&](int) { ++held; });
    ShownStage window(holder(&row()->add(dishes)));
    // A plain press comes first and counts as 1. The release after the long press must leave it at
    // that.
    window.press(u"dish"_s);
    QTest::mousePress(dishes, Qt::LeftButton);
    until([&] { return held == 1; });
    QTest::mouseRelease(dishes, Qt::LeftButton);
    settle();
    EXPECT_EQ(presses, 1);
}

TEST(CountUp, StartsFromTheNumberThatShows) {
    setMotionPreferences({});
    CountUp count([] {}, 100);
    EXPECT_EQ(count.shown(), 100);
    count.set(200);
    until([&] { return count.shown() > 100; });
    const qint64 middle = count.shown();
    // A new goal in the middle of a count must not jump: if 137 shows, it goes on from 137 to 300.
    count.set(300);
    EXPECT_EQ(count.shown(), middle);
    until([&] { return count.shown() == 300; });
    setMotionPreferences({.animationsDisabled = true});
    count.set(50);
    EXPECT_EQ(count.shown(), 50);
}

}  // namespace zeq
