/*
 * Shows one code on a small card, or a text given at construction while there is none.
 */
#pragma once

#include "app/kit/layout/surface.h"

namespace zeq {

class BarcodeView;
class Label;

class BarcodeCard : public KitCard {
    Q_OBJECT
  public:
    BarcodeCard(const QString& key, const QString& title, const QString& empty, QWidget* parent = nullptr);
    /// "": none.
    void setCode(const QString& code);

  private:
    BarcodeView* view_;
    Label* empty_;
};

}  // namespace zeq
