#pragma once

#include <QApplication>
#include <QEvent>
#include <QTimer>
#include <QWidget>
#include <cstdio>
#include <functional>

namespace zeq {

/// Tells on the console, by which the start is measured, and to `call` when a window has drawn itself and
/// takes input.
class FirstFrame : public QObject {
  public:
    FirstFrame(QWidget* window, std::function<void()> call) : QObject(window), call_(std::move(call)) {
        qApp->installEventFilter(this);
    }

    // What covers the whole window is drawn without it.
    bool eventFilter(QObject* object, QEvent* event) override {
        // On some systems the window behind a widget gets such an event, too.
        if (event->type() != QEvent::Paint || !object->isWidgetType()) return false;
        if (static_cast<QWidget*>(object)->window() != parent()) return false;
        qApp->removeEventFilter(this);
        QTimer::singleShot(0, parent(), [call = call_] {
            std::puts("first frame");
            std::fflush(stdout);
            call();
        });
        return false;
    }

  private:
    std::function<void()> call_;
};

}  // namespace zeq
