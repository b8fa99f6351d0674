#pragma once

#include "app/kit/rows/row_tile.h"

namespace zeq {

class Label;

// Boxes and one-of-many as whole rows; a single switch is a `settingSwitch`. A row reports the wish; the
// screen stores it and calls `setOn`.

RowTile* checkRow(const QString& key, const QString& title, const QString& description,
                  std::function<void(bool)> changed);
/// One of a group: `chosen` is called when it is pressed while it is off.
RowTile* radioRow(const QString& key, const QString& title, const QString& description,
                  std::function<void()> chosen);

/// The mark alone, for tables and narrow places.
class KitToggle : public Control {
    Q_OBJECT
  public:
    enum class Form { box, toggle };
    KitToggle(const QString& key, const QString& name, Form form, QWidget* parent = nullptr);
    void setOn(bool on);
    void whenChanged(std::function<void(bool)> changed);

    bool isChecked() const override { return isOn_; }
    QAccessible::Role accessibleRole() const override { return QAccessible::CheckBox; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    double radius() const override { return form_ == Form::box ? 10 : 999; }

  private:
    Form form_;
    bool isOn_ = false;
    Glide on_;
};

/// The small heading above a group of settings.
Label* settingsCaption(const QString& text);
/// A reason or remark below an action.
Label* noteText(const QString& text, const QString& key = {}, Qt::Alignment alignment = Qt::AlignLeft);

}  // namespace zeq
