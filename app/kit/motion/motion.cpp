/*
 * Turns time into eased values and holds the motion preferences that decide whether to move at
 * all. Glide::to checks them, then lets a Qt animation count linearly from 0 to 1 and maps that
 * through the curve, from the value at the start to the target. value_ is written before the
 * callback runs, so the callback can read it; a later set() or to() silently drops the pending
 * `done`.
 */
#include "app/kit/motion/motion.h"

#include <QVariantAnimation>
#include <QWidget>

#include "app/kit/motion/wanted_motion.h"

namespace zeq {

namespace {

Observable<MotionPreferences> wanted;

double bezier(double a, double b, double t) {
    const double u = 1 - t;
    return 3 * u * u * t * a + 3 * u * t * t * b + t * t * t;
}

}  // namespace

// Only x is searched, so x1 and x2 belong in 0 to 1, while y may leave that range: `curves::dip`
// gives about -0.08 at progress 0.155.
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

const Observable<MotionPreferences>& wantedMotion() {
    return wanted;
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

// With accessible navigation alone, motions that heed `reducedMotion` are unwanted and those that
// heed `disabledAnimations` go on.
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

// Stands here because the header only declares QVariantAnimation, which the unique_ptr must know
// in full to delete it.
Glide::~Glide() = default;

bool Glide::isMoving() const {
    return animation_ && animation_->state() == QAbstractAnimation::Running;
}

void Glide::set(double value) {
    // Cleared before stop(), so a finished signal out of it would call nobody.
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
    // The old handler still holds the former start and target; left connected, it would pull
    // value_ between two paths.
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

}  // namespace zeq
