#pragma once

#include "app/kit/fields/field_frame.h"
#include "app/kit/look/button_style.h"

namespace zeq {

enum class KitIconButtonStyle {
    well,
    raised,
    tonal,
    danger,
    plain,   // an icon on nothing, for the ends of rows and fields
    primary  // filled with the accent
};

/// A button with an icon and a label, or with an icon alone and the label as its tip. A blocked one shows the
/// reason as a second line, or as its tip.
class KitIconButton : public Control {
    Q_OBJECT
  public:
    KitIconButton(const QString& key, std::optional<KitIconName> icon, const QString& label,
                  KitIconButtonStyle style = KitIconButtonStyle::well, double height = 44,
                  QWidget* parent = nullptr);

    void setLabel(const QString& label);
    void setIcon(std::optional<KitIconName> icon);
    void setIconOnly(bool iconOnly);
    void setStyle(KitIconButtonStyle style);
    void setRound(bool round);
    /// As high as such a field, which grows more with the texts.
    void standBeside(FieldShape field);
    void setSelected(bool selected);
    /// Behind the label, such as a count or a key.
    void setNote(const QString& note);
    void setIconColour(std::function<QColor(const AppTheme&)> colour) { iconColour_ = std::move(colour); }

    bool isChecked() const override { return selected_; }

  protected:
    void stateChanged() override;
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;
    double radius() const override { return round_ ? 999 : 14; }
    const Shadows* shadows() const override;

  private:
    ControlStyle style() const;
    double contentWidth(bool hasNote) const;
    double contentHeight() const;
    double leastHeight() const;

    std::optional<KitIconName> icon_;
    QString label_;
    QString note_;
    KitIconButtonStyle style_;
    double height_;
    std::optional<FieldShape> beside_;
    bool iconOnly_ = false;
    bool round_ = false;
    bool selected_ = false;
    std::function<QColor(const AppTheme&)> iconColour_;
};

/// An icon alone; `tip` names it.
KitIconButton* iconOnlyButton(const QString& key, KitIconName icon, const QString& tip,
                              KitIconButtonStyle style = KitIconButtonStyle::plain, double side = 40);
/// "Шинэ бараа", beside a list's search. Where there is little room it is an icon alone.
KitIconButton* newRecordButton(const QString& key, const QString& label);
/// "Баркод нэмэх", below lists that can be edited.
KitIconButton* addButton(const QString& key, const QString& label);
/// The same as a round chip, at the end of a row of chips.
KitIconButton* addChip(const QString& key, const QString& label);

}  // namespace zeq
