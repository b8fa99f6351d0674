/*
 * Posts real Windows mouse messages to a window and checks how long each press is said to have
 * waited before Qt delivered it.
 */
#include "app/kit/input/native_key.h"

#include <gmock/gmock.h>
#include <windows.h>

#include <QWindow>

#include "tests/support/flow.h"

namespace zeq {
namespace {

struct Listener : QWindow {
    void mousePressEvent(QMouseEvent* press) override {
        waits.push_back(int(waitOf(*press, devicePixelRatio()).count()));
    }
    void click(int x) const {
        PostMessageW(HWND(winId()), WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(x, 20));
        PostMessageW(HWND(winId()), WM_LBUTTONUP, 0, MAKELPARAM(x, 20));
    }
    std::vector<int> waits;
};

// The window hears of all of them at once.
TEST(NativeKey, EachClickThatWaitedKnowsHowLong) {
    Listener window;
    window.resize(300, 200);
    window.show();
    window.click(10);
    until([&] { return window.waits.size() == 1; });
    window.click(10);
    QThread::msleep(400);
    window.click(10);
    QThread::msleep(300);
    window.click(90);
    QThread::msleep(200);
    until([&] { return window.waits.size() == 4; });
    // A click waits through the sleeps that follow it: 400 + 300 + 200 = 900 for the second, then
    // 500 and 200. The first came while the window was opening, so its wait is left open.
    const auto about = [](int wait) {
        return testing::AllOf(testing::Ge(wait - 30), testing::Lt(wait + 150));
    };
    EXPECT_THAT(window.waits, testing::ElementsAre(testing::_, about(900), about(500), about(200)));
}

}  // namespace
}  // namespace zeq
