#pragma once

#include <optional>

#include "app/kit/control.h"
#include "app/kit/look/button_style.h"

namespace zeq {

enum class KitButtonTone { primary, secondary, quiet, danger, tonal, onViolet };

/// A label with a count and a keyboard hint behind it.
struct KitButtonLabel {
    QString text;
    QString count = {};
    QString shortcut = {};
    bool operator==(const KitButtonLabel&) const = default;
};

/// The till's text button. A blocked one stays visible, disabled, with the reason below.
class KitButton : public Control {
    Q_OBJECT
  public:
    KitButton(const QString& key, const QString& label, KitButtonTone tone = KitButtonTone::primary,
              QWidget* parent = nullptr);

    void setLabel(KitButtonLabel label);
    void setTone(KitButtonTone tone);
    void setIcon(std::optional<KitIconName> icon);
    void setSmallText(bool small);
    /// No least height.
    void setCompact(bool compact);

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;
    std::optional<double> heightAt(double width) const override;
    QRectF surfaceBox() const override;
    const Shadows* shadows() const override;

  private:
    ControlStyle style() const;
    TextStyle textStyle() const;
    double buttonHeight() const;
    double contentWidth() const;
    double reasonHeight(double width) const;

    KitButtonLabel label_;
    KitButtonTone tone_;
    std::optional<KitIconName> icon_;
    bool smallText_ = false;
    bool compact_ = false;
};

}  // namespace zeq
