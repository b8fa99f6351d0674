#pragma once

#include <gtest/gtest.h>

#include <QTest>

#include "app/core/literals.h"
#include "app/kit/fields/kit_text_field.h"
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
        const Spot found = spot(key);
        ASSERT_TRUE(found) << key.toStdString();
        QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
        settle();
    }
    /// To whatever has the focus, as a keyboard does.
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QWidget* focus = QApplication::focusWidget();
        QTest::keyClick(focus ? focus : &stage, key, modifiers);
        settle();
    }

    Theme theme;
    Stage stage;
};

/// QTest types Latin letters only.
inline void typeInto(KitTextField* field, const QString& text) {
    QKeyEvent event(QEvent::KeyPress, 0, {}, text);
    QCoreApplication::sendEvent(field->input(), &event);
    settle();
}

}  // namespace zeq
