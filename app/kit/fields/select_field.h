#pragma once

#include "app/kit/field_frame.h"
#include "app/kit/popup_list.h"

namespace zeq {

/// A field whose value is chosen, not typed: the text and a chevron. What a press opens is its work; the
/// chevron points up meanwhile.
class SelectField : public FieldFrame {
    Q_OBJECT
  public:
    SelectField(const QString& key, FieldDecoration decoration, QWidget* parent = nullptr);
    /// Empty: nothing is chosen, the hint shows.
    void setText(const QString& text);
    const QString& text() const { return text_; }
    /// False: something else at the field's end says what it opens.
    void setChevron(bool chevron) { hasChevron_ = chevron; }

    QAccessible::Role accessibleRole() const override { return QAccessible::ComboBox; }
    QString accessibleValue() const override { return text_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    void dressInput() override;

  private:
    QString text_;
    bool hasChevron_ = true;
};

/// A drop-down with a few options.
class KitDropdownField : public SelectField {
    Q_OBJECT
  public:
    KitDropdownField(const QString& key, FieldDecoration decoration, QWidget* parent = nullptr);

    void setOptions(std::vector<PopupRow> options);
    /// -1: none. It never changes by itself.
    void setSelected(int place);
    void whenChosen(std::function<void(int)> call);

  private:
    Task<> choose();
    void show();

    std::vector<PopupRow> options_;
    int selected_ = -1;
    std::function<void(int)> chosen_;
};

/// A drop-down among the filters of a page: its name shows as a tip only.
KitDropdownField* filterSelect(const QString& key, const QString& name);

}  // namespace zeq
