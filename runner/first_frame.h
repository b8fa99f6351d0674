#pragma once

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
        window->installEventFilter(this);
    }

    bool eventFilter(QObject* window, QEvent* event) override {
        if (event->type() != QEvent::Paint) return false;
        window->removeEventFilter(this);
        QTimer::singleShot(0, window, [call = call_] {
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
