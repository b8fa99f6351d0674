/*
 * Eases numbers over time for widgets and honours the wish for less motion. A Glide passes Qt's
 * linear progress through a Curve and reports each new value to its callback; it asks for the
 * preferences only when a move begins. A Loop instead watches them, together with its widget's
 * Show and Hide events, so it starts and stops on its own.
 */
#include "app/kit/motion.h"

#include <QEvent>
#include <QVariantAnimation>
#include <QWidget>

#include "app/core/observable.h"

namespace zeq {

namespace {

Observable<MotionPreferences> wanted;

double bezier(double a, double b, double t) {
    const double u = 1 - t;
    return 3 * u * u * t * a + 3 * u * t * t * b + t * t * t;
}

}  // namespace

// Halves the range of t until the curve's x meets the progress, then answers y there, so x must
// rise with t. With x1 = 0, x2 = 1 and progress 0.25 the first guess t = 0.25 gives x = 0.156, too
// low, so low becomes 0.25 and t 0.625.
double Curve::at(double progress) const {
    if (progress <= 0) return 0;
    if (progress >= 1) return 1;
    double low = 0;
    double high = 1;
    double t = progress;
    for (int i = 0; i < 24; ++i) {
        (bezier(x1, x2, t) < progress ? low : high) = t;
        t = (low + high) / 2;
    }
    return bezier(y1, y2, t);
}

void setMotionPreferences(MotionPreferences preferences) {
    wanted.set(preferences);
}

bool animationsDisabled() {
    return wanted->animationsDisabled;
}

bool prefersReducedMotion() {
    return wanted->animationsDisabled || wanted->accessibleNavigation;
}

bool isUnwanted(Heeds heeds) {
    switch (heeds) {
        case Heeds::reducedMotion:
            return prefersReducedMotion();
        case Heeds::disabledAnimations:
            return animationsDisabled();
        case Heeds::nothing:
            break;
    }
    return false;
}

Glide::Glide(std::function<void()> changed, double value)
    : changed_(std::move(changed)), value_(value), target_(value) {}

Glide::~Glide() = default;

bool Glide::isMoving() const {
    return animation_ && animation_->state() == QAbstractAnimation::Running;
}

void Glide::set(double value) {
    done_ = nullptr;
    if (animation_) animation_->stop();
    target_ = value;
    change(value);
}

// A move that is unwanted, takes no time or has nowhere to go lands at once and calls `done`
// before returning, so a caller must be ready for that.
void Glide::to(double target, Motion motion, std::function<void()> done) {
    if (isUnwanted(motion.heeds) || motion.milliseconds <= 0 || target == value_) {
        set(target);
        if (done) done();
        return;
    }
    if (!animation_) {
        animation_ = std::make_unique<QVariantAnimation>();
        QObject::connect(animation_.get(), &QVariantAnimation::finished, animation_.get(), [this] {
            // Emptied before the call, because `done` may start the next move and leave its own
            // callback here.
            if (const auto done = std::exchange(done_, nullptr)) done();
        });
    }
    done_ = nullptr;
    animation_->stop();
    animation_->disconnect(SIGNAL(valueChanged(QVariant)));
    target_ = target;
    done_ = std::move(done);
    QObject::connect(animation_.get(), &QVariantAnimation::valueChanged, animation_.get(),
                     [this, from = value_, target, curve = motion.curve](const QVariant& progress) {
                         const double p = progress.toDouble();
                         // From 2 to 10, an eased 0.25 gives 4; the last step takes the target
                         // itself, so no rounding keeps value_ off it.
                         change(p >= 1 ? target : from + (target - from) * curve.at(p));
                     });
    animation_->setStartValue(0.0);
    animation_->setEndValue(1.0);
    animation_->setDuration(motion.milliseconds);
    animation_->start();
}

void Glide::change(double value) {
    if (value == value_) return;
    value_ = value;
    if (changed_) changed_();
}

class Loop::Runner : public QObject {
  public:
    Runner(QWidget* widget, int milliseconds, Heeds heeds) : widget_(widget), heeds_(heeds) {
        animation_.setStartValue(0.0);
        animation_.setEndValue(1.0);
        animation_.setDuration(milliseconds);
        animation_.setLoopCount(-1);
        connect(&animation_, &QVariantAnimation::valueChanged, this, [this](const QVariant& value) {
            // Cuts the round into hundredths: 0.234 and 0.239 are both picture 23 and cost one
            // repaint.
            const int picture = int(value.toDouble() * picturesOfRound);
            if (std::exchange(shown_, picture) != picture) widget_->update();
        });
        widget->installEventFilter(this);
        wanted.watch(this, [this] { follow(); });
    }
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::Show || event->type() == QEvent::Hide) follow();
        return false;
    }
    void follow() {
        const bool runs = widget_->isVisible() && !isUnwanted(heeds_);
        // Show, Hide and news of the preferences may change nothing; a restart here would throw
        // the round back to 0.
        if (runs == (animation_.state() == QAbstractAnimation::Running)) return;
        runs ? animation_.start() : animation_.stop();
        widget_->update();
    }

    QVariantAnimation animation_;

  private:
    /// Slow motions look as smooth with fewer: the customer's window rests all day long.
    static constexpr int picturesOfRound = 100;

    QWidget* widget_;
    Heeds heeds_;
    int shown_ = -1;
};

Loop::Loop(QWidget* widget, int milliseconds, Heeds heeds)
    : runner_(std::make_unique<Runner>(widget, milliseconds, heeds)) {}

Loop::~Loop() = default;

double Loop::value() const {
    return isRunning() ? runner_->animation_.currentValue().toDouble() : 0;
}

bool Loop::isRunning() const {
    return runner_->animation_.state() == QAbstractAnimation::Running;
}

}  // namespace zeq
