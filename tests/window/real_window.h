#pragma once

#include <QImage>
#include <QProcess>
#include <QScreen>
#include <QTest>
#include <QWindow>

#include "app/core/literals.h"
#include "app/kit/motion/motion.h"
#include "app/kit/painted_parts.h"
#include "app/kit/stage.h"
#include "tests/support/flow.h"
#include "tests/window/scanner.h"

namespace zeq {

/// A window on the virtual screen, with all its motions. Keys, clicks and scans come through the X server,
/// and what counts are the pixels that a person would see.
class OnScreen {
  public:
    explicit OnScreen(QWidget& window) : window_(window) {
        setMotionPreferences({});
        window.show();
        window.activateWindow();
        until([&window] { return window.isActiveWindow(); });
        afterMotions();
    }

    /// Runs xdotool while the window goes on.
    static void input(const QStringList& words) {
        QProcess tool;
        tool.start(u"xdotool"_s, words);
        until([&tool] { return tool.state() == QProcess::NotRunning; });
        ASSERT_EQ(tool.exitCode(), 0) << words.join(u' ').toStdString();
        hear();
    }
    Spot spot(const QString& key) const { return findSpot(&window_, key); }
    void click(const QString& key, int times = 1) { clickOn(&window_, key, times); }
    static void clickOn(QWidget* window, const QString& key, int times = 1) {
        const Spot found = findSpot(window, key);
        ASSERT_TRUE(found) << key.toStdString();
        const QPoint place = found.widget->mapToGlobal(found.box().center());
        input({u"mousemove"_s, QString::number(place.x()), QString::number(place.y()), u"click"_s,
               u"--repeat"_s, QString::number(times), u"--delay"_s, u"120"_s, u"1"_s});
    }
    /// Puts a finger on the control and moves it slowly. No tool plays one: it comes in where the system's
    /// would.
    void touch(const QString& key, QPoint way = {}) {
        static QPointingDevice* const finger = QTest::createTouchDevice();
        const Spot found = spot(key);
        ASSERT_TRUE(found) << key.toStdString();
        QWindow* window = window_.windowHandle();
        const QPoint place = found.widget->mapTo(&window_, found.box().center());
        constexpr int steps = 20;
        QTest::touchEvent(window, finger).press(0, place, window);
        for (int step = 1; step <= steps && !way.isNull(); ++step) {
            QTest::qWait(20);
            QTest::touchEvent(window, finger).move(0, place + way * step / steps, window);
        }
        QTest::qWait(60);
        QTest::touchEvent(window, finger).release(0, place + way, window);
        afterMotions();
    }
    /// At a person's pace: xdotool waits half as long after each press as it is told.
    static QStringList typed(const QString& text) {
        return {u"type"_s, u"--delay"_s, u"180"_s, u"--args"_s, u"1"_s, text};
    }
    static void type(const QString& text) { input(typed(text)); }
    static void press(const QString& key) { input({u"key"_s, key}); }
    /// Several codes without a pause.
    static void scan(const QStringList& codes) {
        Scanner::scan(codes);
        hear();
    }

    QImage pixels() const {
        const QPoint corner = window_.mapToGlobal(QPoint(0, 0));
        return QGuiApplication::primaryScreen()
            ->grabWindow(0, corner.x(), corner.y(), window_.width(), window_.height())
            .toImage();
    }
    /// Until nothing moves any more.
    void afterMotions() const {
        for (QImage last, now = pixels(); now != last; now = pixels()) {
            last = now;
            QTest::qWait(80);
        }
    }
    /// The share of pixels that show something else than the window painted, by more than a rounding.
    double difference(int rounding = 8) const {
        const QImage seen = pixels(), painted = window_.grab().toImage();
        qint64 different = 0;
        for (int y = 0; y < seen.height(); ++y) {
            for (int x = 0; x < seen.width(); ++x)
                different += std::abs(qGray(seen.pixel(x, y)) - qGray(painted.pixel(x, y))) > rounding;
        }
        return double(different) / double(seen.width() * seen.height());
    }

  private:
    /// What the X server has told the window: its answer comes behind that.
    static void hear() {
        QGuiApplication::primaryScreen()->grabWindow(0, 0, 0, 1, 1);
        settle();
    }

    QWidget& window_;
};

/// A widget of the kit in a window of its own.
struct KitStage {
    Theme theme;
    Stage stage{theme};
};
struct RealWindow : KitStage, OnScreen {
    explicit RealWindow(QWidget* content, QSize size = {1000, 700}) : OnScreen(withContent(content, size)) {}

  private:
    Stage& withContent(QWidget* content, QSize size) {
        stage.resize(size);
        stage.setContent(content);
        return stage;
    }
};

}  // namespace zeq
