#pragma once

#include "app/catalog/ui/item_edit.h"

namespace zeq {

class RowTile;

/// The tax authority's code of an item, without which nobody can pay for it: what applies, and the way to
/// choose another.
class ItemTaxCode : public QWidget {
    Q_OBJECT
  public:
    explicit ItemTaxCode(ItemEdit& item);
    void refresh();

  private:
    Task<> choose();

    ItemEdit& item_;
    RowTile* row_;
};

}  // namespace zeq
