#pragma once

#include "app/catalog/ui/item_form.h"

namespace zeq {

class Label;
class RowTile;

/// The tax authority's code of an item, without which nobody can pay for it: what applies, and the way to
/// choose another.
class ItemTaxCode : public QWidget {
    Q_OBJECT
  public:
    explicit ItemTaxCode(ItemForm& form);
    bool isMissing() const;
    /// It bears no VAT, and receipts have to say why.
    bool lacksTaxProductCode() const;
    /// Shows for what bears no VAT.
    KitTextField* taxProductCode() const { return taxProductCode_; }
    bool isFreeOfVat() const;
    Task<> choose();

  private:
    void refresh();

    ItemForm& form_;
    RowTile* row_;
    KitTextField* taxProductCode_;
    Label* reason_;
};

}  // namespace zeq
