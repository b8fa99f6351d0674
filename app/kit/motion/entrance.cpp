/*
 * Moves widgets in, shakes them, flies a mark across the window and animates rows, numbers and
 * washes. For the one-shot motions play() drives a Glide from 0 to 1 and hands its value to a
 * lambda that sets the widget's MotionEffect or repaints a Film. These helper objects are children
 * of their widget, so they go when it goes. RevealDown, CountUp and Flash keep a Glide of their
 * own and derive what they show from its value.
 */
#include "app/kit/motion/entrance.h"

#include <QEvent>
#include <QTimer>
#include <cmath>

#include "app/kit/motion/motion_effect.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

// Sits on the widget as an event filter and fires ahead of the widget's own handling of Show, so a
// start state set by the call is there before the first frame.
class FirstShow : public QObject {
  public:
    FirstShow(QWidget* widget, std::function<void()> call) : QObject(widget), call_(std::move(call)) {
        widget->installEventFilter(this);
    }
    bool eventFilter(QObject* widget, QEvent* event) override {
        if (event->type() != QEvent::Show || !call_) return false;
        widget->removeEventFilter(this);
        deleteLater();
        std::exchange(call_, nullptr)();
        return false;
    }

  private:
    std::function<void()> call_;
};

class Run : public QObject {
  public:
    Run(QWidget* widget, std::function<void(double)> show)
        : QObject(widget), glide([this, show = std::move(show)] { show(glide.value()); }) {}
    Glide glide;
};

/// Painted over or below a widget for a moment; it takes no taps.
class Film : public QWidget {
  public:
    using Paint = std::function<void(Canvas&, QRectF, double)>;
    Film(QWidget* parent, QRect place, Paint paint) : QWidget(parent), paint_(std::move(paint)) {
        setAttribute(Qt::WA_TransparentForMouseEvents);
        setGeometry(place);
    }
    void run(Motion motion) {
        show();
        play(
            this, motion,
            [this](double progress) {
                progress_ = progress;
                update();
            },
            [this] { deleteLater(); });
    }

  protected:
    void paintEvent(QPaintEvent*) override {
        if (progress_ <= 0 || progress_ >= 1) return;
        QPainter painter(this);
        const Look& look = lookOf(this);
        painter.scale(look.scale, look.scale);
        Canvas canvas(painter, look);
        paint_(canvas, {{0, 0}, look.units(QSizeF(size()))}, progress_);
    }

  private:
    Paint paint_;
    double progress_ = 0;
};

}  // namespace

void whenFirstShown(QWidget* widget, std::function<void()> call) {
    if (widget->isVisible()) return call();
    new FirstShow(widget, std::move(call));
}

// The glide starts at 0 and reports only changes, so `show` is not called for that start: callers
// set their own first state. An unwanted motion calls show(1) and `done` before this returns.
void play(QWidget* widget, Motion motion, std::function<void(double)> show, std::function<void()> done) {
    auto* run = new Run(widget, std::move(show));
    run->glide.to(1, motion, [run, done = std::move(done)] {
        // Deferred, since this runs inside a callback of the glide that `run` owns.
        run->deleteLater();
        if (done) done();
    });
}

void slideInFromEnd(QWidget* widget) {
    whenFirstShown(widget, [widget] {
        const auto show = [widget](double way) {
            motionOf(widget).set({.shift = {(1 - way) * 40, 0}, .opacity = way});
        };
        if (!prefersReducedMotion()) show(0);
        play(widget, {180, curves::emphasised}, show);
    });
}

void riseIn(QWidget* widget, Rise rise) {
    whenFirstShown(widget, [widget, rise] {
        if (prefersReducedMotion()) return;
        const auto show = [widget, rise](double way) {
            motionOf(widget).set({.shift = {0, rise.distance * (1 - way)}, .opacity = way});
        };
        show(0);
        // Made transparent by show(0), the widget stays unseen through the delay; as the timer's
        // context it also cancels the call when it is destroyed.
        QTimer::singleShot(rise.delay, widget, [=] { play(widget, {rise.milliseconds}, show); });
    });
}

void shake(QWidget* widget) {
    if (prefersReducedMotion()) return;
    play(widget, {280, curves::linear}, [widget](double way) {
        // Two full sine waves under a falling line: way 1/8 gives 6.1 units to one side, 3/8 gives
        // 4.4 to the other, and 1 ends at 0.
        motionOf(widget).set({.shift = {7 * std::sin(4 * M_PI * way) * (1 - way), 0}});
    });
}

void shineOnce(QWidget* widget, double radius) {
    whenFirstShown(widget, [widget, radius] {
        if (prefersReducedMotion()) return;
        const auto paint = [radius](Canvas& canvas, QRectF box, double way) {
            // The band is as wide as the box and slides from one width left of it to one width
            // right; at an eased 0.5 it lies exactly over it. The easing happens here, hence the
            // linear motion below.
            const double left = box.left() + (2 * curves::leave.at(way) - 1) * box.width();
            QLinearGradient sheen(left, 0, left + box.width(), 0);
            sheen.setColorAt(0, QColor(255, 255, 255, 0));
            sheen.setColorAt(0.5, QColor(255, 255, 255, 56));
            sheen.setColorAt(1, QColor(255, 255, 255, 0));
            canvas.fill(box, radius, sheen);
        };
        QTimer::singleShot(220, widget, [widget, paint] {
            if (widget->isVisible()) (new Film(widget, widget->rect(), paint))->run({700, curves::linear});
        });
    });
}

void flyToTarget(const Spot& from, QWidget* target, const RowMark& mark) {
    Stage* stage = Stage::windowOf(target);
    if (prefersReducedMotion() || !stage || !from || !target->isVisible()) return;
    const double scale = stage->look().scale;
    // Film scales its painter by the look, so pixel positions are turned into units here.
    const QPointF start = QPointF(from.widget->mapTo(stage, from.box().center())) / scale;
    const QPointF end = QPointF(target->mapTo(stage, target->rect().center())) / scale;
    const double distance = std::hypot(end.x() - start.x(), end.y() - start.y());
    const auto paint = [=](Canvas& canvas, QRectF, double way) {
        // Different curves for x and y bend the path: `dip` falls below 0 early on, so the mark
        // first moves away from the target's height.
        const QPointF middle(start.x() + (end.x() - start.x()) * curves::drift.at(way),
                             start.y() + (end.y() - start.y()) * curves::dip.at(way));
        canvas.painter.setOpacity(std::max(0.0, 1 - 0.65 * way));
        canvas.painter.translate(middle);
        canvas.painter.scale(1 - 0.55 * way, 1 - 0.55 * way);
        const double side = mark.sizeIn(canvas.look);
        mark.paint(canvas, {-side / 2, -side / 2, side, side});
    };
    auto* film = new Film(stage, stage->rect(), paint);
    film->raise();
    // 600 units take 400 + 125 = 525 ms; from 1200 units on it stays at 650 ms.
    film->run({400 + qRound(250 * std::min(distance / 1200, 1.0)), curves::linear});
}

RevealDown::RevealDown(QWidget* child, bool animate, QWidget* parent)
    : QWidget(parent), child_(child), shown_([this] { move(); }, animate ? 0 : 1) {
    child_->setParent(this);
    child_->show();
    QSizePolicy policy(QSizePolicy::Preferred, QSizePolicy::Minimum);
    policy.setHeightForWidth(true);
    setSizePolicy(policy);
    if (animate) whenFirstShown(this, [this] { shown_.to(1, {260, curves::linear}); });
}

double RevealDown::shownShare() const {
    return curves::enter.at(shown_.value());
}

const RevealDown::Measured& RevealDown::measured() const {
    if (!measured_)
        measured_ = Measured{child_->sizeHint(), child_->minimumSizeHint(), child_->hasHeightForWidth(), {}};
    return *measured_;
}

int RevealDown::childHeight(int width) const {
    if (!measured().goesByWidth) return measured().hint.height();
    const auto [height, isNew] = measured_->heights.try_emplace(width);
    if (isNew) height->second = child_->heightForWidth(width);
    return height->second;
}

QSize RevealDown::sizeHint() const {
    const QSize size = measured().hint;
    return {size.width(), qRound(size.height() * shownShare())};
}

QSize RevealDown::minimumSizeHint() const {
    return {measured().least.width(), 0};
}

int RevealDown::heightForWidth(int width) const {
    return qRound(childHeight(width) * shownShare());
}

// Runs on each step of the glide. The child's shift and fade begin only after 15% of it, when some
// height is open: a glide value of 0.575 enters their curve as 0.5.
void RevealDown::move() {
    const double way = curves::enter.at(std::clamp((shown_.value() - 0.15) / 0.85, 0.0, 1.0));
    // The curve ends slowly: most of its last frames would draw what nobody can tell apart.
    constexpr int least = 3;
    const bool isOver = shown_.value() >= 1;
    // Steps of under 3 pixels are skipped, but never the last one, or the row could stay short of
    // its full height.
    if (!isOver && way > 0 && std::abs(heightForWidth(width()) - height()) < least) return;
    motionOf(child_).set(way > 0.95 ? MotionEffect::Change()
                                    : MotionEffect::Change{.shift = {(1 - way) * 10, 0}, .opacity = way});
    updateGeometry();
}

void RevealDown::resizeEvent(QResizeEvent*) {
    // The child keeps its full height while this widget is lower and clips it, which is what
    // unfolds the row from its top.
    child_->setGeometry(0, 0, width(), childHeight(width()));
}

bool RevealDown::event(QEvent* event) {
    // While it is hidden nobody tells it that its child has changed.
    if (event->type() == QEvent::LayoutRequest || event->type() == QEvent::Show) {
        measured_.reset();
        resizeEvent(nullptr);
        updateGeometry();
    }
    return QWidget::event(event);
}

CountUp::CountUp(std::function<void()> changed, qint64 value)
    : from_(value), value_(value), way_(std::move(changed), 1) {}

// Catches the figure now on display before value_ changes, so a count that is interrupted goes on
// from there.
void CountUp::set(qint64 value) {
    if (value == value_) return;
    from_ = shown();
    value_ = value;
    way_.set(0);
    way_.to(1, {320});
}

void CountUp::jump(qint64 value) {
    from_ = value_ = value;
    way_.set(1);
}

qint64 CountUp::shown() const {
    if (way_.value() >= 1) return value_;
    // Nobody reads more figures than these on the way, and each is drawn.
    constexpr double steps = 5;
    // From 100 to 200 at way 0.5: floor(2.5) makes 2 of 5 steps, so 140 shows.
    return from_ + qRound64(static_cast<double>(value_ - from_) * std::floor(way_.value() * steps) / steps);
}

Flash::Flash(QWidget* widget) : way_([widget] { widget->update(); }, 1) {}

void Flash::run() {
    if (prefersReducedMotion()) return;
    // Back to 0 first: with way_ resting at 1, to(1) would end at once without a wash.
    way_.set(0);
    way_.to(1, {450, curves::emphasised});
}

}  // namespace zeq
