#include "app/kit/motion/motion.h"

#include <QElapsedTimer>
#include <QEvent>
#include <QTimer>
#include <QVariantAnimation>
#include <QWidget>

#include "app/core/observable.h"
#include "app/kit/motion/motion_effect.h"

namespace zeq {

namespace {

Observable<MotionPreferences> wanted;

/// What waits below a dialog is there, but faded away.
bool isFadedAway(const QWidget* widget) {
    for (; widget; widget = widget->parentWidget()) {
        const auto* effect = qobject_cast<MotionEffect*>(widget->graphicsEffect());
        if (effect && effect->change().opacity == 0) return true;
    }
    return false;
}

double bezier(double a, double b, double t) {
    const double u = 1 - t;
    return 3 * u * u * t * a + 3 * u * t * t * b + t * t * t;
}

}  // namespace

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

void Glide::to(double target, Motion motion, std::function<void()> done) {
    if (isUnwanted(motion.heeds) || motion.milliseconds <= 0 || target == value_) {
        set(target);
        if (done) done();
        return;
    }
    if (!animation_) {
        animation_ = std::make_unique<QVariantAnimation>();
        QObject::connect(animation_.get(), &QVariantAnimation::finished, animation_.get(), [this] {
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
    Runner(QWidget* widget, int milliseconds, Heeds heeds)
        : widget_(widget), milliseconds_(milliseconds), heeds_(heeds) {
        pictures_.setInterval(std::max(16, milliseconds / picturesOfRound));
        pictures_.callOnTimeout(widget, [widget] {
            if (!isFadedAway(widget)) widget->update();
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
        if (runs == isRunning()) return;
        start_.start();
        runs ? pictures_.start() : pictures_.stop();
        widget_->update();
    }
    bool isRunning() const { return pictures_.isActive(); }
    double value() const {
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
