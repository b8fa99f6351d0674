#pragma once

#include "app/kit/control.h"

namespace zeq {

enum class StatusMarkKind { care, ok, problem, wait };

/// A large round badge that says how a process stands. `ping` is called at each check: a waiting mark then
/// sends out a halo.
class StatusMark : public Control {
    Q_OBJECT
  public:
    StatusMark(StatusMarkKind kind, KitIconName icon, const QString& key = {}, QWidget* parent = nullptr);
    void ping();
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QRectF surfaceBox() const override;
    const Shadows* shadows() const override;
    double radius() const override { return 999; }

  private:
    double side() const;

    StatusMarkKind kind_;
    KitIconName icon_;
    Glide halo_;
};

}  // namespace zeq
