#pragma once

#include <QObject>
#include <QRect>

#include "app/core/clock.h"

class QMouseEvent;
class QWidget;

namespace zeq {

class Stage;

/// Where a finger taps a text it writes with the system's own keys. They are asked for here, and lie over the
/// lower part of the window: overlays keep to the rest, and what is written stays in sight.
class TextKeys : public QObject {
    Q_OBJECT
  public:
    explicit TextKeys(Stage& stage);
    /// Null until the window shows.
    static TextKeys* of(const QWidget* widget);

    /// From below, in pixels; 0: the keys have gone.
    void setCovered(int height);
    /// What they leave of the stage.
    QRect free() const;

  signals:
    /// By a finger.
    void wanted();
    /// Nobody writes any more.
    void left();

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    friend void askForTextKeys(const QWidget& input);
    /// Whoever taps something else has written what he wanted.
    void hearTap(const QMouseEvent& event);
    void leave();
    void follow();
    void lift(int height);

    Stage& stage_;
    int covered_ = 0;
    /// So far the whole stage has been moved up.
    int lifted_ = 0;
    bool isLifting_ = false;
    bool isAsked_ = false;
    QPointF touchedAt_;
    Alarm leaving_;
};

/// A finger has tapped this input.
void askForTextKeys(const QWidget& input);
/// What overlays may take of the stage.
QRect freePart(const Stage& stage);

}  // namespace zeq
