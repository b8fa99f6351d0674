#pragma once

#include <QObject>
#include <QPoint>
#include <QString>

#include "app/core/clock.h"

class QMouseEvent;
class QWidget;

namespace zeq {

class Stage;

/// A press belongs to the step that the person saw. The second half of a double click, and a click or an
/// Enter that waited while the window was busy, meet neither the next step nor what lies behind a closing
/// dialog: the spot is deaf for as long as Windows counts presses as one double click. A key that is held
/// goes on in its own step only.
class Presses : public QObject {
    Q_OBJECT
  public:
    explicit Presses(Stage& stage);
    /// A dialog has opened or begun to close.
    void stepChanged() {
        stepAt_ = now();
        ++step_;
    }
    /// The window shows something else: an Enter that comes now was meant for what stood there.
    void contentChanged() {
        stepChanged();
        enteredAt_ = stepAt_;
    }

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    /// What a press there runs: a control, or one of its parts.
    struct Target {
        const QWidget* control = nullptr;
        QString name;
        bool isPart = false;
        bool operator==(const Target&) const = default;
    };
    Target targetAt(QPoint place) const;
    bool isMeant(QPoint place, Instant pressed) const;
    bool isMeantKey(int key);
    void awaitRest();

    Stage& stage_;
    Target target_;
    QPoint place_;
    std::optional<Instant> pressedAt_;
    /// Of any press, meant or not.
    std::optional<Instant> lastAt_;
    std::optional<Instant> stepAt_;
    std::optional<Instant> enteredAt_;
    int step_ = 0;
    /// The step in which the last key went down.
    int keyStep_ = 0;
    /// The window has done what the last press asked for, and nothing waits.
    bool isDone_ = true;
    Alarm rest_;
    bool swallows_ = false;
};

}  // namespace zeq
