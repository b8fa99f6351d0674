#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/layout/surface.h"

namespace zeq {

class KitButton;
class KitStepper;

/// Prints price labels of a product, so many at a time, or says why it can't.
class LabelCard : public KitCard {
    Q_OBJECT
  public:
    LabelCard(const CatalogDesk& desk, const Product& product);

  private:
    void refresh();
    Task<> print();

    CatalogDesk desk_;
    Product product_;
    KitStepper* copies_;
    KitButton* print_;
    int count_ = 1;
};

}  // namespace zeq
