#pragma once

#include "app/kit/control.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/rows/row_painting.h"

namespace zeq {

/// One row of a list, a choice, or a setting, as a control: the whole row is pressed. Live controls may stand
/// at its end and below it. A blocked row shows the reason in place of its subtitle.
class RowTile : public Control {
    Q_OBJECT
  public:
    RowTile(const QString& key, RowStyle style, RowContent content, QWidget* parent = nullptr);

    const RowContent& content() const { return content_; }
    void setContent(RowContent content);
    void setSelected(bool selected);
    /// As the pointer and the arrows of a field above do.
    void setHighlighted(bool highlighted);
    /// Of its switch or box. The tile never changes it by itself.
    void setOn(bool on);

    /// Between the texts and the row's end. One that expands gets the row's whole height.
    void addTrailing(QWidget* widget);
    /// Over the row's whole width; shows only while the row is selected.
    void setBelow(QWidget* widget);
    /// Says that the row changed.
    void flash() { flash_.run(); }

    std::optional<FocusMark> focusMark() const override;
    QAccessible::Role accessibleRole() const override;
    QString accessibleValue() const override { return content_.value; }
    bool isChecked() const override { return content_.toggle == RowToggle::none ? selected_ : isOn_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;
    std::optional<double> heightAt(double width) const override;
    double radius() const override { return style_.radius; }
    const Shadows* shadows() const override;
    double pressedScale() const override { return 1; }
    void pressureChanged() override;
    bool eventFilter(QObject* object, QEvent* event) override;
    /// Up and down lead from row to row, past the controls in them.
    void keyPressEvent(QKeyEvent* event) override;

  private:
    RowContent shownContent() const;
    RowState state() const;
    double trailingWidth() const;
    double trailingHeight() const;
    /// Of a row that is so wide.
    double belowHeight(double width) const;
    void arrange();
    /// Rows that only show something aren't drawn disabled.
    bool looksEnabled() const { return isEnabled() && blockedReason().isEmpty() && !isBusy(); }

    RowStyle style_;
    RowContent content_;
    std::vector<QWidget*> trailing_;
    QWidget* below_ = nullptr;
    bool selected_ = false;
    bool highlighted_ = false;
    bool isOn_ = false;
    Glide on_;
    Flash flash_;
};

/// Gives the focus to the first row in a place that can have it. False: there is none.
bool enterRows(const QWidget* place);

/// A whole card that turns an option on and off; `changed` gets the wished value.
RowTile* settingSwitch(const QString& key, const QString& title, const QString& subtitle,
                       std::function<void(bool)> changed);

}  // namespace zeq
