/*
 * Drives a widget's endless motion with a timer that only asks for repaints, while the position
 * within the round comes from a clock. Late or left-out ticks therefore cost pictures but don't
 * slow the round. Show and Hide events and the motion preferences start and stop it through
 * follow().
 */
#include <QElapsedTimer>
#include <QEvent>
#include <QTimer>
#include <QWidget>

#include "app/kit/motion/motion_effect.h"
#include "app/kit/motion/wanted_motion.h"

namespace zeq {

/// What waits below a dialog is there, but faded away.
static bool isFadedAway(const QWidget* widget) {
    for (; widget; widget = widget->parentWidget()) {
        const auto* effect = qobject_cast<MotionEffect*>(widget->graphicsEffect());
        if (effect && effect->change().opacity == 0) return true;
    }
    return false;
}

class Loop::Runner : public QObject {
  public:
    Runner(QWidget* widget, int milliseconds, Heeds heeds)
        : widget_(widget), milliseconds_(milliseconds), heeds_(heeds) {
        // A round of 1200 ms ticks every 20 ms; one of 600 ms would tick every 10 and is held at
        // 16.
        pictures_.setInterval(std::max(16, milliseconds / picturesOfRound));
        pictures_.callOnTimeout(widget, [widget] {
            // The timer runs on below a faded page, so the motion is still in step when the page
            // comes back.
            if (!isFadedAway(widget)) widget->update();
        });
        widget->installEventFilter(this);
        wantedMotion().watch(this, [this] { follow(); });
    }
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::Show || event->type() == QEvent::Hide) follow();
        return false;
    }
    void follow() {
        const bool runs = widget_->isVisible() && !isUnwanted(heeds_);
        // Without this a repeated Show would set the clock, and so the round, back to 0.
        if (runs == isRunning()) return;
        start_.start();
        runs ? pictures_.start() : pictures_.stop();
        widget_->update();
    }
    bool isRunning() const { return pictures_.isActive(); }
    double value() const {
        // 2500 ms into rounds of 1000 ms gives 0.5; milliseconds_ must be above 0.
        return isRunning() ? double(start_.elapsed() % milliseconds_) / milliseconds_ : 0;
    }

  private:
    /// Slow motions look as smooth with fewer, and between them the till sleeps: the customer's window rests
    /// all day long.
    static constexpr int picturesOfRound = 60;

    QWidget* widget_;
    int milliseconds_;
    Heeds heeds_;
    QTimer pictures_;
    QElapsedTimer start_;
};

Loop::Loop(QWidget* widget, int milliseconds, Heeds heeds)
    : runner_(std::make_unique<Runner>(widget, milliseconds, heeds)) {}

Loop::~Loop() = default;

double Loop::value() const {
    return runner_->value();
}

bool Loop::isRunning() const {
    return runner_->isRunning();
}

}  // namespace zeq
