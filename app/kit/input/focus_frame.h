#pragma once

#include <QWidget>
#include <optional>

namespace zeq {

class Control;
class Stage;

/// The one frame around what has the focus. It lies on top of the page or dialog that holds it, so that
/// nothing cuts or covers it, and it takes no presses. Whatever moves, scrolls, fades, hides or goes ends in
/// a paint of the window: just before each one the frame looks where it belongs.
class FocusFrame : public QWidget {
    Q_OBJECT
  public:
    explicit FocusFrame(Stage& stage);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

  private:
    /// In the stage's pixels.
    struct Line {
        QRectF box;
        double radius;
        double width;
        QColor colour;
        /// Buttons that stand over a painted part, such as those of a plan.
        QRegion covered;
        bool operator==(const Line&) const = default;
    };
    void follow();
    std::optional<Line> lineAround(const Control& control) const;
    void standOn(const QWidget* control);

    Stage& stage_;
    Line line_{};
};

}  // namespace zeq
