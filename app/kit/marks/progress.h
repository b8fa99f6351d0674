/*
 * Declares the two signs of work in progress: a bar that is told its share and a ring that runs by
 * itself.
 */
#pragma once

#include "app/kit/control.h"

namespace zeq {

/// How much is done, from 0 to 1.
class PercentBar : public Control {
    Q_OBJECT
  public:
    explicit PercentBar(const QString& key = {}, QWidget* parent = nullptr);
    void setShare(double share);

    QAccessible::Role accessibleRole() const override { return QAccessible::ProgressBar; }
    QString accessibleValue() const override;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {160, 12}; }
    QSizeF leastSize() const override { return {32, 12}; }

  private:
    // The last share set, kept from 0 to 1; `accessibleValue` reads it, so it is ahead of the
    // picture during a glide.
    double share_ = 0;
    // What `paint` reads, on its way to `share_`.
    Glide shown_;
};

/// Something is being waited for; nobody knows how long.
class KitBusyIndicator : public Control {
    Q_OBJECT
  public:
    explicit KitBusyIndicator(double side = 40, QWidget* parent = nullptr);
    QAccessible::Role accessibleRole() const override { return QAccessible::ProgressBar; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {side_, side_}; }

  private:
    double side_;
    // Goes from 0 to 1 again and again.
    Loop turn_;
};

}  // namespace zeq
