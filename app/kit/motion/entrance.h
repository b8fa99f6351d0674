#pragma once

#include <functional>
#include <map>

#include "app/kit/marks/toned_tile.h"
#include "app/kit/motion/motion.h"
#include "app/kit/painted_parts.h"

namespace zeq {

// The short motions that live controls make. Without motion everything stands in its place at once.

/// Calls once, when the widget first shows.
void whenFirstShown(QWidget* widget, std::function<void()> call);
/// Runs from 0 to 1 for a widget, and no longer than it lives.
void play(QWidget* widget, Motion motion, std::function<void(double)> show, std::function<void()> done = {});

void slideInFromEnd(QWidget* widget);

struct Rise {
    int milliseconds = 220;
    double distance = 10;
    int delay = 0;
};
void riseIn(QWidget* widget, Rise rise = {});

/// Two swings to the sides that die out: "no".
void shake(QWidget* widget);

/// A sheen that crosses the widget once, soon after it first shows.
void shineOnce(QWidget* widget, double radius = 22);

/// A letter that flies from what was tapped to the cart.
void flyToTarget(const Spot& from, QWidget* target, const RowMark& mark);

/// Lets a new row unfold from its top edge: what stands below moves on with it.
class RevealDown : public QWidget {
    Q_OBJECT
  public:
    explicit RevealDown(QWidget* child, bool animate = true, QWidget* parent = nullptr);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override;

  protected:
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    double shownShare() const;
    int childHeight(int width) const;
    void move();

    /// What a layout asks for in each frame; texts are measured for it.
    struct Measured {
        QSize hint, least;
        bool goesByWidth;
        /// Layouts ask for several widths by turns.
        std::map<int, int> heights;
    };
    const Measured& measured() const;

    QWidget* child_;
    mutable std::optional<Measured> measured_;
    Glide shown_;
};

/// A whole number that counts to its next value.
class CountUp {
  public:
    explicit CountUp(std::function<void()> changed, qint64 value = 0);
    void set(qint64 value);
    /// Without counting.
    void jump(qint64 value);
    qint64 shown() const;
    qint64 value() const { return value_; }

  private:
    qint64 from_;
    qint64 value_;
    Glide way_;
};

/// A wash over a control's ground that fades: "this changed". The control paints it below its content.
class Flash {
  public:
    explicit Flash(QWidget* widget);
    void run();
    /// 1 when it begins, 0 when it is over.
    double strength() const { return 1 - way_.value(); }

  private:
    Glide way_;
};

}  // namespace zeq
