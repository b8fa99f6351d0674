#pragma once

#include <QObject>
#include <functional>
#include <memory>

class QVariantAnimation;
class QWidget;

namespace zeq {

/// A timing curve: a cubic Bézier from (0, 0) to (1, 1).
struct Curve {
    double x1 = 0, y1 = 0, x2 = 1, y2 = 1;
    double at(double progress) const;
};

namespace curves {
inline constexpr Curve enter{0.2, 0.8, 0.2, 1.0};
inline constexpr Curve leave{0.4, 0.0, 0.2, 1.0};
inline constexpr Curve emphasised{0.2, 0.0, 0.0, 1.0};
inline constexpr Curve drift{0.45, 0.0, 0.25, 1.0};
inline constexpr Curve dip{0.55, -0.45, 0.75, 0.95};
inline constexpr Curve linear{};
}  // namespace curves

/// Which wish of the operating system ends a motion at once. Those that say "still at work" stay while only
/// accessible navigation is on; a wrong PIN shakes always.
enum class Heeds { reducedMotion, disabledAnimations, nothing };

struct Motion {
    int milliseconds = 200;
    Curve curve = curves::enter;
    Heeds heeds = Heeds::reducedMotion;
};

/// What the operating system asks for. Tests and pictures switch all motion off with `animationsDisabled`.
struct MotionPreferences {
    bool animationsDisabled = false;
    bool accessibleNavigation = false;
    bool operator==(const MotionPreferences&) const = default;
};
void setMotionPreferences(MotionPreferences preferences);
/// For loading sheens, dialogs, halos and step dots.
bool animationsDisabled();
/// For one-shot, delayed and on-change motions.
bool prefersReducedMotion();
bool isUnwanted(Heeds heeds);

/// A number that glides to its next value and calls back on each step; at once when motion is unwanted.
class Glide {
  public:
    explicit Glide(std::function<void()> changed, double value = 0);
    ~Glide();
    Glide(const Glide&) = delete;

    double value() const { return value_; }
    double target() const { return target_; }
    bool isMoving() const;
    void set(double value);
    /// Calls `done` when it has arrived, not when another move took over.
    void to(double target, Motion motion, std::function<void()> done = {});

  private:
    void change(double value);

    std::function<void()> changed_;
    std::function<void()> done_;
    double value_;
    double target_;
    std::unique_ptr<QVariantAnimation> animation_;
};

/// Runs from 0 to 1 again and again while its widget shows, and stands still at 0 while motion is unwanted.
class Loop {
  public:
    Loop(QWidget* widget, int milliseconds, Heeds heeds = Heeds::reducedMotion);
    ~Loop();
    Loop(const Loop&) = delete;

    double value() const;
    bool isRunning() const;

  private:
    class Runner;
    std::unique_ptr<Runner> runner_;
};

}  // namespace zeq
