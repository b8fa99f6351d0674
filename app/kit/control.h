#pragma once

#include <QAccessible>
#include <QWidget>

#include "app/kit/input/action.h"
#include "app/kit/look/canvas.h"
#include "app/kit/motion/motion.h"

namespace zeq {

/// What the window's focus frame surrounds.
struct FocusMark {
    /// In the control's units.
    QRectF box;
    double radius = 14;
    /// Between the box and the frame's outer edge: what stands close has it inside.
    double gap = 0;
    /// Invalid: the accent.
    QColor colour = {};
    /// What is painted over the edge and stays to be read, such as a table's badge.
    QRectF above = {};
};

/// The base of every painted control: sizes and painting in units, hover, press, focus, busy and blocked
/// states, finger, mouse and keyboard. A control never changes its own value: a press runs the work that it
/// was given, through an Action. Its key is its objectName.
class Control : public QWidget, public ShadowCaster {
    Q_OBJECT
  public:
    explicit Control(const QString& key = {}, QWidget* parent = nullptr);
    ~Control() override;

    /// Without work a control can't be pressed, and buttons are drawn disabled.
    void whenPressed(Work work);
    bool hasWork() const { return static_cast<bool>(work_); }
    /// Visible but not usable, with the reason; empty: not blocked.
    void setBlocked(const QString& reason);
    const QString& blockedReason() const { return blocked_; }
    void setBusy(bool busy);
    /// Also while its own work runs.
    bool isBusy() const { return busy_ || action_.isRunning(); }
    bool canAct() const { return isEnabled() && hasWork() && blocked_.isEmpty() && !isBusy(); }

    /// Takes the focus when it first shows.
    void setAutofocus(bool autofocus) { autofocus_ = autofocus; }

    /// What a finger, a key or a test does. What can't act does nothing; when it is blocked it tells why.
    void press();
    /// The press has become something else, such as scrolling: letting go does nothing.
    virtual void forgetPress();

    const Look& look() const { return lookOf(this); }
    /// The control's place in units.
    QRectF box() const;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    int heightForWidth(int width) const override;
    bool hasHeightForWidth() const override;
    std::optional<Cast> castShadow() const override;
    /// None: the focus isn't to be seen here.
    virtual std::optional<FocusMark> focusMark() const;

    virtual QAccessible::Role accessibleRole() const { return QAccessible::Button; }
    virtual QString accessibleValue() const { return {}; }
    virtual bool isChecked() const { return false; }

  protected:
    virtual void paint(Canvas& canvas, QRectF box) = 0;
    virtual QSizeF wishedSize() const = 0;
    virtual QSizeF leastSize() const { return wishedSize(); }
    /// The height at a width, for texts that wrap; none: the wished height.
    virtual std::optional<double> heightAt(double) const { return std::nullopt; }
    /// The part of the control that has a surface: shadow and focus frame follow it.
    virtual QRectF surfaceBox() const { return box(); }
    virtual double radius() const { return 14; }
    virtual const Shadows* shadows() const { return nullptr; }
    /// For `partShadows`; the box in units.
    Cast partCast(QRectF box, double radius, const Shadows& shadows) const;
    virtual double pressedScale() const { return 0.96; }
    /// Has the layout ask for the sizes again. Call it at the end of a constructor whose control wraps its
    /// text.
    void sizeChanged();
    /// Gives a member that the control shows its next value. False: it had it already.
    template <class Value>
    bool change(Value& member, std::type_identity_t<Value> value) {
        if (member == value) return false;
        member = std::move(value);
        sizeChanged();
        update();
        return true;
    }
    /// Called after anything changed that the look depends on.
    virtual void stateChanged();
    /// Called while the press scale moves.
    virtual void pressureChanged() { update(); }

    /// 0 to 1, gliding.
    double hover() const { return hover_.value(); }
    double pressure() const { return pressure_.value(); }
    bool isHovered() const { return hover_.target() > 0; }
    bool isHeld() const { return held_; }

    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void hold(bool held);
    /// The surface, smaller while it is pressed.
    QRectF pressedBox() const;

    Work work_;
    QString blocked_;
    bool busy_ = false;
    bool isPressed_ = false;
    bool held_ = false;
    bool autofocus_ = false;
    Glide hover_;
    Glide pressure_;
    Action action_;
};

QColor mixed(QColor from, QColor to, double share);

}  // namespace zeq
