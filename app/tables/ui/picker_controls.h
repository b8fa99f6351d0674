#pragma once

#include "app/kit/pickers/date_fields.h"

namespace zeq {

/// One hour or minute among others.
class PickerChoiceCell : public Control {
    Q_OBJECT
  public:
    PickerChoiceCell(const QString& key, const QString& label, QWidget* parent = nullptr);
    void setSelected(bool selected);
    bool isChecked() const override { return selected_; }
    QAccessible::Role accessibleRole() const override { return QAccessible::RadioButton; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {40, wishedSize().height()}; }

  private:
    QString label_;
    bool selected_ = false;
};

/// The card at the top of a picker: an icon, what is chosen in large type, and a line below.
class PickerHeader : public QWidget {
    Q_OBJECT
  public:
    explicit PickerHeader(KitIconName icon, QWidget* parent = nullptr);
    void setTexts(const QString& title, const QString& caption);

  private:
    class Label* title_;
    class Label* caption_;
};

/// A field that shows a chosen value and opens a picker; the icon says which. Its decoration's hint stands
/// there while nothing is chosen.
class PickerFieldButton : public SelectField {
    Q_OBJECT
  public:
    PickerFieldButton(const QString& key, FieldDecoration decoration, KitIconName icon,
                      QWidget* parent = nullptr);

  protected:
    TextStyle inputStyle() const override { return withTabularFigures(SelectField::inputStyle()); }
};

}  // namespace zeq
