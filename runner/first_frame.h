#pragma once

#include <QEvent>
#include <QTimer>
#include <QWidget>
#include <cstdio>

namespace zeq {

/// Tells on the console when a window has drawn itself and takes input: the start is measured by it.
class FirstFrame : public QObject {
  public:
    explicit FirstFrame(QWidget* window) : QObject(window) { window->installEventFilter(this); }

    bool eventFilter(QObject* window, QEvent* event) override {
        if (event->type() != QEvent::Paint) return false;
        window->removeEventFilter(this);
        QTimer::singleShot(0, window, [] {
            std::puts("first frame");
            std::fflush(stdout);
        });
        return false;
    }
};

}  // namespace zeq
