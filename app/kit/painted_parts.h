#pragma once

#include "app/core/clock.h"
#include "app/kit/control.h"

namespace zeq {

/// One row, day, segment or key that a control paints instead of making a widget of it.
struct Part {
    QString key;
    QString name;
    QString value = {};
    /// In the control's units.
    QRectF box = {};
    /// Of the box's corners.
    double radius = 14;
    QAccessible::Role role = QAccessible::Button;
    bool enabled = true;
    bool checked = false;
    /// Shows while the pointer rests on it.
    QString tip = {};
};

/// How painted parts answer for keys, focus, tests and screen readers. Everything that asks goes through it.
class PaintedParts {
  public:
    virtual ~PaintedParts() = default;

    virtual int partCount() const = 0;
    virtual Part part(int index) const = 0;
    /// -1: none. Long lists answer these two without asking for every part.
    virtual int partAt(QPointF place) const;
    virtual int partWithKey(const QString& key) const;
    virtual void pressPart(int index) = 0;
    /// Scrolls until it shows.
    virtual void revealPart(int) {}
    /// The part that has the keyboard's attention; -1: none.
    virtual int currentPart() const = 0;
    virtual void setCurrentPart(int index) = 0;
};

/// A control made of painted parts: it knows which one is hovered, held and current; the arrows go to the
/// next one in their direction, Enter and Space press it.
class PartsControl : public Control, public PaintedParts {
    Q_OBJECT
  public:
    explicit PartsControl(const QString& key = {}, QWidget* parent = nullptr);

    int currentPart() const override { return current_; }
    void setCurrentPart(int index) override;
    /// What a finger, a key or a test does: `pressPart`, and every time counts.
    void runPart(int index);
    /// What a long press on a part, a right click and the menu key do.
    void whenPartHeld(std::function<void(int)> call) { partHeld_ = std::move(call); }
    void forgetPress() override;
    std::optional<FocusMark> focusMark() const final;

    QAccessible::Role accessibleRole() const override { return QAccessible::Grouping; }

  protected:
    int hoveredPart() const { return hovered_; }
    int heldPart() const { return heldPart_; }
    /// What the focus frame surrounds while the part is the current one: its box, where nothing else is said.
    virtual std::optional<FocusMark> partMark(int index) const;
    /// Around what exchanges the parts while somebody is at work: the keyboard stays at its part, or goes to
    /// the nearest when that has gone.
    void keepPart(const std::function<void()>& change);
    /// The part that an arrow key leads to; the current one when there is none.
    virtual int partBeside(int index, int key) const;
    double pressedScale() const override { return 1; }

    bool event(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void setHovered(int index);
    void holdPart(int index);
    /// -1: something else has come to its place since, which nobody meant.
    int partStillHeld() const;
    int usablePartAt(QPointF pixels) const;
    void pressLong();

    int current_ = -1;
    int hovered_ = -1;
    int heldPart_ = -1;
    QString heldKey_;
    std::function<void(int)> partHeld_;
    Alarm longPress_;
};

/// A control or a painted part, found by its key.
struct Spot {
    QWidget* widget = nullptr;
    int part = -1;

    explicit operator bool() const { return widget; }
    /// In the widget's pixels.
    QRect box() const;
    void press() const;
    void focus() const;
};
/// The visible one below `root` that bears the key.
Spot findSpot(QWidget* root, const QString& key);

}  // namespace zeq
