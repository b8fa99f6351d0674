#pragma once

#include <memory>

#include "app/kit/control.h"
#include "app/kit/motion/entrance.h"

namespace zeq {

/// A figure that a cashier must see before the decisive step.
struct SummaryRow {
    QString label;
    QString value;
    QString key = {};
    /// The amount that the value stands for: it is counted up.
    std::optional<qint64> target = {};
    std::function<QString(qint64)> format = {};
    bool muted = false;
};

/// The one button of a summary footer: white on the accent. A blocked one says why.
class PanelPrimaryAction : public Control {
    Q_OBJECT
  public:
    PanelPrimaryAction(const QString& key, const QString& label, KitIconName icon, QWidget* parent = nullptr);
    void setLabel(const QString& label);
    /// Such as "Enter"; hidden on tall layouts, which have no keyboard.
    void setHint(const QString& hint);
    std::optional<FocusMark> focusMark() const override;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    const Shadows* shadows() const override;

  private:
    TextStyle labelStyle(QColor colour) const { return {16, TextWeight::heavy, colour, 1.3}; }
    bool showsHint() const { return canAct() && !hint_.isEmpty() && look().layout() != ScreenLayout::tall; }
    double contentWidth() const;
    double reasonHeight(double width) const;

    QString label_;
    QString hint_;
    KitIconName icon_;
};

/// The coloured bar that ends a window in one decisive step.
class PanelSummaryFooter : public Control, public Backdrop {
    Q_OBJECT
  public:
    explicit PanelSummaryFooter(PanelPrimaryAction* action, QWidget* parent = nullptr);
    void setRows(std::vector<SummaryRow> rows);
    PanelPrimaryAction* action() const { return action_; }

    QAccessible::Role accessibleRole() const override { return QAccessible::Grouping; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    void paintEvent(QPaintEvent* event) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;
    std::optional<double> heightAt(double width) const override;
    double radius() const override { return 22; }
    const Shadows* shadows() const override { return &look().surface().shadowAccentLarge; }
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    struct Figure {
        SummaryRow row;
        std::unique_ptr<CountUp> count;
    };
    bool isWide(double width) const { return width >= 560; }
    /// Beside the button; figures that don't fit there stand above it.
    bool isBeside(double width) const;
    double figuresWidth(double gap) const;
    /// Of all figures together, so that they fit into a width.
    double figuresScale(double width) const;
    double figureHeight(bool wide) const;
    double figureWidth(const Figure& figure, bool wide) const;
    QString shownText(const Figure& figure) const;
    void paintFigure(Canvas& canvas, QRectF box, const Figure& figure, bool wide, Qt::Alignment side) const;
    double actionHeight() const;
    void arrange();

    PanelPrimaryAction* action_;
    std::vector<Figure> figures_;
};

}  // namespace zeq
