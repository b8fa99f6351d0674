#pragma once

#include "app/kit/fields/field_frame.h"

namespace zeq {

/// An amount on a banner that is changed elsewhere, with a number pad for instance.
class KitAmountTile : public FieldFrame {
    Q_OBJECT
  public:
    KitAmountTile(const QString& key, const QString& label, QWidget* parent = nullptr);
    void setText(const QString& text);
    QString accessibleValue() const override { return text_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    void keyPressEvent(QKeyEvent* event) override;
    QSizeF wishedSize() const override { return {200, FieldFrame::wishedSize().height()}; }

  private:
    QString text_;
};

}  // namespace zeq
