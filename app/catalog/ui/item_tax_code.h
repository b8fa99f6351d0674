#pragma once

#include "app/catalog/ui/item_form.h"

namespace zeq {

class RowTile;

/// The tax authority's code of an item, without which nobody can pay for it: what applies, and the way to
/// choose another.
class ItemTaxCode : public QWidget {
    Q_OBJECT
  public:
    explicit ItemTaxCode(ItemForm& form);
    bool isMissing() const;
    Task<> choose();

  private:
    void refresh();

    ItemForm& form_;
    RowTile* row_;
};

}  // namespace zeq
