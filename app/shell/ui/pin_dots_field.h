#pragma once

#include "app/shell/ui/code_entry.h"

namespace zeq {

/// The entry of a four-digit PIN: one dot for each digit. It shakes when an error is new.
class PinDotsField : public CodeEntry {
    Q_OBJECT
  public:
    PinDotsField(const QString& key, const QString& label, QWidget* parent = nullptr);

  protected:
    QChar taken(const QString& kept, QChar typed) const override;
    void errorCame() override;
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {200, wishedSize().height()}; }
    QRectF surfaceBox() const override;
    const Shadows* shadows() const override;

  private:
    double frameHeight() const;
    Glide shake_;
};

}  // namespace zeq
