#pragma once

#include "app/kit/control.h"

namespace zeq {

struct StepItem {
    QString title;
    QString description;
    /// For the strip of tall layouts.
    QString shortTitle = {};
};

/// Where a person stands in a few steps: a column that fills its height, or a strip.
class StepIndicator : public Control {
    Q_OBJECT
  public:
    enum class Form { column, strip };
    StepIndicator(Form form, std::vector<StepItem> steps, QWidget* parent = nullptr);

    void setCurrent(int current);

    QAccessible::Role accessibleRole() const override { return QAccessible::Indicator; }
    QString accessibleValue() const override;
    std::vector<Cast> partShadows() const override;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;

  private:
    int count() const { return static_cast<int>(steps_.size()); }
    /// The highlight stays on a step, whatever the current one is.
    int highlighted() const { return std::clamp(current_, 0, count() - 1); }
    QRectF highlight() const;
    /// Of the strip. Where there is no room for all names, only the current step has one.
    QRectF stripCell(int index) const;
    double stripNameWidth(int index) const;
    bool showsAllNames() const;
    void paintMarker(Canvas& canvas, QRectF circle, int index) const;
    void paintColumnRow(Canvas& canvas, QRectF row, int index) const;
    void paintStripCell(Canvas& canvas, QRectF cell, int index) const;

    Form form_;
    std::vector<StepItem> steps_;
    int current_ = 0;
    Glide place_;
};

}  // namespace zeq
