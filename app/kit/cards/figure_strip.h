#pragma once

#include "app/kit/rows/fact_list.h"

namespace zeq {

/// A few key figures side by side, or one below the other where it is narrow.
class FigureStrip : public Control {
    Q_OBJECT
  public:
    explicit FigureStrip(const QString& key, QWidget* parent = nullptr);
    void setFigures(std::vector<FactRow> figures);

    QAccessible::Role accessibleRole() const override { return QAccessible::Grouping; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {720, heightOf(720)}; }
    QSizeF leastSize() const override { return {220, heightOf(720)}; }
    std::optional<double> heightAt(double width) const override { return heightOf(width); }
    double radius() const override { return 22; }
    const Shadows* shadows() const override { return &look().surface().shadowRaised; }

  private:
    double heightOf(double width) const;
    std::vector<FactRow> figures_;
};

}  // namespace zeq
