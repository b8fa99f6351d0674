#pragma once

#include "app/kit/fields/field_frame.h"
#include "app/kit/look/theme_role.h"
#include "app/kit/overlays/popup_list.h"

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
    /// At the field's end, in place of the chevron: what it opens.
    void setMark(KitIconName icon, ThemeColour colour);
    /// Puts a button into the field that shows while there is a value.
    void addClear(const QString& key, const QString& tip, Work clear);

    QAccessible::Role accessibleRole() const override { return QAccessible::ComboBox; }
    QString accessibleValue() const override { return text_; }

  protected:
    bool event(QEvent* event) override;
    void paint(Canvas& canvas, QRectF box) override;
    void dressInput() override;

  private:
    void showEnd();

    QString text_;
    /// Its tip tells the rest.
    bool isCut_ = false;
    QWidget* mark_ = nullptr;
    QWidget* clear_ = nullptr;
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
