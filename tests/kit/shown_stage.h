/*
 * Puts a widget into a real, activated window, so that a test can drive it with mouse, finger and
 * keys. Parts are looked up by key afresh for each action, and each action ends in settle(), so
 * the outcome can be checked on the next line. PagesOf lends the same to any fixture: open() makes
 * the window, and the methods that look for a key need it to be there.
 */
#pragma once

#include <gtest/gtest.h>

#include <QTest>

#include "app/core/literals.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/marks/label.h"
#include "app/kit/motion/motion.h"
#include "app/kit/painted_parts.h"
#include "app/kit/stage.h"
#include "tests/support/flow.h"

namespace zeq {

/// A window without motion, for the tests of the kit and of screens.
struct ShownStage {
    explicit ShownStage(QWidget* content, QSize size = {1000, 700}) : stage(theme) {
        setMotionPreferences({.animationsDisabled = true});
        stage.resize(size);
        stage.setContent(content);
        stage.show();
        stage.activateWindow();
        settle();
    }

    Spot spot(const QString& key) { return findSpot(&stage, key); }
    void press(const QString& key) {
        // A failed ASSERT leaves only this method; the calling test runs on.
        const Spot found = spot(key);
        ASSERT_TRUE(found) << key.toStdString();
        QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
        settle();
    }
    /// With a finger.
    void tap(const QString& key) {
        static QPointingDevice* const finger = QTest::createTouchDevice();
        const Spot found = spot(key);
        ASSERT_TRUE(found) << key.toStdString();
        // Touches go to the window, not to the widget, so the place has to be in the stage's
        // coordinates.
        const QPoint place = found.widget->mapTo(&stage, found.box().center());
        // The sequence sends its event when the temporary dies at the semicolon, which makes press
        // and release two events.
        QTest::touchEvent(stage.windowHandle(), finger).press(0, place);
        QTest::touchEvent(stage.windowHandle(), finger).release(0, place);
        settle();
    }
    /// To whatever has the focus, as a keyboard does.
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QWidget* focus = QApplication::focusWidget();
        QTest::keyClick(focus ? focus : &stage, key, modifiers);
        settle();
    }

    // Stands before the stage, which is built from it and destroyed first.
    Theme theme;
    Stage stage;
};

/// A till of which one page shows.
template <class Till>
class PagesOf : public Till {
  protected:
    void open(QWidget* page) {
        window = std::make_unique<ShownStage>(page, QSize(1366, 768));
        settle();
    }
    void TearDown() override { window.reset(); }

    bool shows(const QString& key) { return bool(window->spot(key)); }
    void waitToSee(const QString& key) {
        until([&] { return shows(key); });
        settle();
    }
    void waitToGo(const QString& key) {
        until([&] { return !shows(key); });
        settle();
    }
    /// Up to five digits: more in one go are a scanner's.
    void type(const QString& text) {
        QTest::keyClicks(QApplication::focusWidget(), text);
        settle();
    }
    QString textOf(const QString& key) {
        // An unknown key and a widget that is no Label both give an empty string.
        const auto* label = dynamic_cast<const Label*>(window->spot(key).widget);
        return label ? label->text() : QString();
    }

    std::unique_ptr<ShownStage> window;
};

/// QTest types Latin letters only.
inline void typeInto(KitTextField* field, const QString& text) {
    // The event carries the text itself and no key code, so Cyrillic arrives as written.
    QKeyEvent event(QEvent::KeyPress, 0, {}, text);
    QCoreApplication::sendEvent(field->input(), &event);
    settle();
}

}  // namespace zeq
