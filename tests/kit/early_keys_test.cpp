#include "app/kit/input/early_keys.h"

#include <QWindow>

#include "app/kit/layout/box.h"
#include "app/kit/overlays/layer.h"
#include "tests/kit/shown_stage.h"

namespace zeq {
namespace {

/// Its field has the focus as soon as it may.
struct AmountWindow : QWidget {
    AmountWindow() {
        field->setAutofocus(true);
        column(this)->add(field);
    }
    void showEvent(QShowEvent*) override { EarlyKeys::of(this).press(); }

    KitTextField* field = new KitTextField(u"amount"_s, {});
};

}  // namespace

// What is asked meanwhile takes a step or ten until the window opens.
TEST(EarlyKeys, NoDigitFallsBetweenTwoWindows) {
    for (int steps = 0; steps < 12; ++steps) {
        auto* cover = new KeyKeeper;
        cover->whenTyped([cover](const QKeyEvent& key) {
            EarlyKeys::of(cover).keep(key);
            return true;
        });
        ShownStage window(cover);
        auto* amount = new AmountWindow;
        const std::function<void(int)> goOn = [&](int left) {
            const auto next = [&, left] { left ? goOn(left - 1) : void(layerOf(cover).open(amount, {})); };
            QMetaObject::invokeMethod(cover, next, Qt::QueuedConnection);
        };
        QTest::keyClick(window.stage.windowHandle(), Qt::Key_5);
        // The key has waited for a scanner's next one long enough.
        QTest::qSleep(60);
        goOn(steps);
        until([&] { return !amount->field->text().isEmpty(); });
        EXPECT_EQ(amount->field->text(), u"5"_s) << steps;
    }
}

// The window has gone, and what was typed over it is still to come. Quick hands press the second key before
// it is clear that the first one is no scanner's.
TEST(EarlyKeys, WhatFollowsStaysBehind) {
    for (int round = 0; round < 24; ++round) {
        const int steps = round / 2, pause = round % 2 ? 60 : 0;
        SCOPED_TRACE(testing::Message() << steps << " steps, " << pause << " ms");
        auto* search = new KitTextField(u"search"_s, {});
        ShownStage window(holder(&column()->add(search).stretch()));
        search->input()->setFocus();
        auto* over = new KeyKeeper;
        const Overlay overlay = layerOf(search).open(over, {});
        const std::function<void(int)> goOn = [&](int left) {
            const auto next = [&, left] { left ? goOn(left - 1) : EarlyKeys::of(search).press(); };
            QMetaObject::invokeMethod(search, next, Qt::QueuedConnection);
        };
        over->whenTyped([&](const QKeyEvent& key) {
            EarlyKeys::of(search).keep(key);
            overlay.close();
            goOn(steps);
            return true;
        });
        settle();
        QTest::keyClick(window.stage.windowHandle(), Qt::Key_1);
        QTest::qSleep(pause);
        QTest::keyClick(window.stage.windowHandle(), Qt::Key_2);
        until([&] { return search->text().size() == 2; });
        EXPECT_EQ(search->text(), u"12"_s);
    }
}

}  // namespace zeq
