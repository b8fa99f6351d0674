#pragma once

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>

#include "tests/support/flow.h"

namespace zeq {

/// What a scanner types into the widget's window: the code and Enter, faster than any person.
inline void scanInto(const QWidget* widget, const QString& code) {
    QWindow* window = widget->window()->windowHandle();
    for (const QChar character : code + u'\r') {
        const int key = character == u'\r' ? Qt::Key_Return : character.toUpper().unicode();
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, QString(character));
        QCoreApplication::sendEvent(window, &event);
    }
    settle();
}

}  // namespace zeq
