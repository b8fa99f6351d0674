#pragma once

#include <QElapsedTimer>
#include <QTimer>
#include <QWidget>
#include <optional>

namespace zeq {

/// The times of the intro, in seconds: the logo comes in, waits until the till is ready, at most eight
/// seconds, and leaves.
struct IntroTimes {
    double elapsed = 0;
    bool ready = false;
    /// The moment from which the intro may end.
    std::optional<double> release = {};

    void advance(double now);
    bool waits() const { return elapsed >= 1.2 && (!release || elapsed < *release); }
    double logoTime() const;
    bool isOver() const { return !waits() && logoTime() >= 3.1; }
};

/// Covers the window with the logo while the till starts below it. A tap, any key or unwanted motion ends it
/// at once; it removes itself.
class BrandIntroOverlay : public QWidget {
    Q_OBJECT
  public:
    explicit BrandIntroOverlay(QWidget* window);
    void setReady();
    bool isSeen() const { return isSeen_; }

  signals:
    /// Drawn for the first time: what it covers can be made now.
    void seen();

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

  private:
    void finish();
    void tick();

    IntroTimes times_;
    QElapsedTimer clock_;
    QTimer frames_;
    bool isSeen_ = false;
};

}  // namespace zeq
