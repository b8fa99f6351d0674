/*
 * Checks what a stage hands down to the widgets in it: the scale that follows from its width, the
 * theme, the text scale and the keys bound to it. Most tests build content, show it in a
 * ShownStage, change one thing on the stage or its theme and then measure the widgets or ask
 * lookOf() what reached them.
 */
#include "app/kit/stage.h"

#include <gmock/gmock.h>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/input/native_key.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

TEST(ScreenLayout, FollowsTheSpace) {
    // The edges count: 1200 is wide and 1199.9 is not. At a width of 700 the height decides, 900
    // being tall and 500 square, while 599 is tall even at a height of 300. A width that is no
    // number falls back to square.
    const std::tuple<QSizeF, ScreenLayout> cases[] = {
        {{1200, 500}, ScreenLayout::wide},     {{1199.9, 800}, ScreenLayout::square},
        {{960, 2000}, ScreenLayout::square},   {{700, 900}, ScreenLayout::tall},
        {{700, 500}, ScreenLayout::square},    {{599, 300}, ScreenLayout::tall},
        {{qQNaN(), 300}, ScreenLayout::square}};
    for (const auto& [size, layout] : cases)
        EXPECT_EQ(screenLayoutForSize(size), layout) << size.width();
}

TEST(Stage, ScalesEverythingBelowWhenItsWidthChanges) {
    auto* button = new KitButton(u"save"_s, u"Хадгалах"_s);
    ShownStage window(holder(&column()->insets(20).add(&row()->add(button).stretch()).stretch()), {760, 600});
    EXPECT_EQ(button->geometry().topLeft(), QPoint(20, 20));
    EXPECT_EQ(button->height(), 56);
    // At 1000 the scale is 0.8: the inset of 20 becomes 16, the height of 56 becomes 44.8 and
    // rounds to 45, and the window measures 1000 / 0.8 = 1250 in the units of the look.
    window.stage.resize(1000, 800);
    settle();
    EXPECT_EQ(button->geometry().topLeft(), QPoint(16, 16));
    EXPECT_EQ(button->height(), 45);
    EXPECT_EQ(lookOf(button).window, QSizeF(1250, 1000));
}

TEST(Stage, ThemesSwitchLiveAndAPreviewKeepsItsOwn) {
    const Theme paper;
    auto* preview = new Stage(paper);
    auto* label = new Label(u"Баримт"_s);
    preview->setContent(label);
    ShownStage window(holder(&column()->add(preview)));
    window.theme.choose(ThemeModeChoice::system);
    window.theme.setPlatformDark(true);
    EXPECT_TRUE(lookOf(window.stage.content()).theme->dark);
    EXPECT_FALSE(lookOf(label).theme->dark);
}

TEST(Stage, OneWidgetMayTakeAnotherAwayWhenTheLookChanges) {
    struct Remover : QWidget {
        QPointer<QWidget> other = new QWidget;
        bool event(QEvent* event) override {
            // The sibling dies while the stage is still telling its widgets of the new look, so
            // the stage must not touch it afterwards. The QPointer is null from then on, and a
            // second event deletes nothing.
            if (event->type() == lookChangeEvent()) delete other;
            return QWidget::event(event);
        }
    };
    auto* remover = new Remover;
    ShownStage window(holder(&column()->add(remover).add(remover->other)));
    window.theme.choose(ThemeModeChoice::dark);
    EXPECT_FALSE(remover->other);
}

TEST(Stage, GivesTheTextScaleToWhatWasMadeBefore) {
    auto* text = new Label(u"Өргөө"_s);
    auto* content = holder(&column()->add(text).stretch());
    // Asks for the size before there is a stage around it, so that a size remembered from then
    // would show up as a wrong height below.
    content->sizeHint();
    ShownStage window(new QWidget, {700, 600});
    window.stage.setTextScale(2);
    window.stage.setContent(content);
    settle();
    EXPECT_EQ(text->height(), 42);
}

TEST(Stage, WithCtrlAKeysPlaceCountsWhereTheLayoutWritesNeitherLettersNorDigits) {
    ShownStage window(new QWidget);
    QString taken;
    for (const QChar key : u"12356B"_s)
        bindKey(&window.stage, Qt::CTRL | Qt::Key(key.unicode()), [&taken, key] { taken += key; });
    // X counts the places from 8.
    const quint32 first = 8 - keyPlace(QKeyEvent(QEvent::KeyPress, 0, Qt::NoModifier, 8, 0, 0));
    // Sends a key by what it writes and where it lies. If keyPlace() takes 8 off the native code,
    // first is 8; if it takes off nothing, first is 0. The places below hold either way.
    const auto press = [&](char16_t written, quint32 place) {
        QKeyEvent event(QEvent::KeyPress, written, Qt::ControlModifier, first + place, 0, 0);
        QCoreApplication::sendEvent(&window.stage, &event);
    };
    // Windows' Mongolian layout.
    press(u'№', 2);
    press(u'-', 3);
    press(u'"', 4);
    press(u':', 6);
    press(u'.', 7);
    // The place of N.
    press(u'B', 49);
    // Places 2, 3, 4, 6 and 7 stand for the digits one lower, but B counts as the letter it
    // writes, wherever it lies.
    EXPECT_EQ(taken, u"12356B"_s);
}

TEST(Label, WrapsInALayout) {
    auto* text = paragraph(u"нэг хоёр гурав дөрөв тав зургаа долоо найм ес арав"_s);
    text->setMaximumWidth(100);
    ShownStage window(holder(&column()->add(text).stretch()), {700, 600});
    EXPECT_GE(text->height(), 3 * 21);
}

}  // namespace zeq
