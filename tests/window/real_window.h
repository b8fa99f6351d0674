#pragma once

#include <QImage>
#include <QProcess>
#include <QScreen>
#include <QTest>

#include "app/core/literals.h"
#include "app/kit/motion.h"
#include "app/kit/painted_parts.h"
#include "app/kit/stage.h"
#include "tests/support/flow.h"

namespace zeq {

/// A window on the virtual screen, with all its motions. Keys, clicks and scans come through the X server,
/// and what counts are the pixels that a person would see.
struct RealWindow {
    explicit RealWindow(QWidget* content, QSize size = {1000, 700}) : stage(theme) {
        setMotionPreferences({});
        stage.resize(size);
        stage.setContent(content);
        stage.show();
        stage.activateWindow();
        until([this] { return stage.isActiveWindow(); });
        afterMotions();
    }

    /// Runs xdotool while the window goes on.
    static void input(const QStringList& words) {
        QProcess tool;
        tool.start(u"xdotool"_s, words);
        until([&tool] { return tool.state() == QProcess::NotRunning; });
        ASSERT_EQ(tool.exitCode(), 0) << words.join(u' ').toStdString();
        settle();
    }
    void click(const QString& key, int times = 1) { clickOn(&stage, key, times); }
    static void clickOn(QWidget* window, const QString& key, int times = 1) {
        const Spot found = findSpot(window, key);
        ASSERT_TRUE(found) << key.toStdString();
        const QPoint place = found.widget->mapToGlobal(found.box().center());
        input({u"mousemove"_s, QString::number(place.x()), QString::number(place.y()), u"click"_s,
               u"--repeat"_s, QString::number(times), u"--delay"_s, u"120"_s, u"1"_s});
    }
    /// At a person's pace.
    static void type(const QString& text) { input({u"type"_s, u"--delay"_s, u"90"_s, text}); }
    static void press(const QString& key) { input({u"key"_s, key}); }
    /// As fast as scanners type, with their Enter; several codes without a pause.
    static void scan(const QStringList& codes) {
        QStringList words;
        for (const QString& code : codes) {
            words << u"type"_s << u"--delay"_s << u"0"_s << u"--args"_s << u"1"_s << code;
            words << u"key"_s << u"--delay"_s << u"0"_s << u"Return"_s;
        }
        input(words);
    }

    QImage pixels() const {
        const QPoint corner = stage.mapToGlobal(QPoint(0, 0));
        return QGuiApplication::primaryScreen()
            ->grabWindow(0, corner.x(), corner.y(), stage.width(), stage.height())
            .toImage();
    }
    /// Until nothing moves any more.
    void afterMotions() const {
        for (QImage last, now = pixels(); now != last; now = pixels()) {
            last = now;
            QTest::qWait(80);
        }
    }

    Theme theme;
    Stage stage;
};

}  // namespace zeq
