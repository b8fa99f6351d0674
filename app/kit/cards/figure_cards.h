#pragma once

#include "app/kit/rows/fact_list.h"

namespace zeq {

class Box;
class Label;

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

/// Whether counted cash is what it should be: green when it is, warm with the difference when not.
class BalanceCard : public Surface {
    Q_OBJECT
  public:
    struct Balance {
        bool isBalanced = false;
        QString title;
        QString value;
        /// Below title and value.
        QStringList lines = {};
    };
    explicit BalanceCard(const QString& key, QWidget* parent = nullptr);
    void setBalance(const Balance& balance);
    /// Such as the choice of a reason; shows only while there is a difference.
    void setExtra(QWidget* extra);

  private:
    Label* title_;
    Label* value_;
    Label* lines_;
    QWidget* mark_;
    QWidget* extra_ = nullptr;
    bool isBalanced_ = false;
};

}  // namespace zeq
