#pragma once

#include "app/catalog/ui/item_form.h"
#include "app/inventory/goods_receipt.h"

namespace zeq {

class KitDropdownField;
class KitTextField;

/// A new good's first stock: how much, and where.
class ItemOpening : public QWidget {
    Q_OBJECT
  public:
    explicit ItemOpening(ItemForm& form);

    /// Why it couldn't be received; none: it could, or there is nothing.
    std::optional<Refusal> problem() const;
    /// What comes in once the item is stored; none: nothing.
    std::optional<ReceiveStockCommand> receipt() const;

  private:
    void refresh(const ItemDraft& draft);
    /// Only goods whose stock counts have one, and only new ones.
    bool isOffered() const;
    /// The chosen storage, or the first one; null: there is none.
    const Storage* storage() const;
    /// None: it can't be read.
    std::optional<Thousandths> quantity() const;

    ItemForm& form_;
    QString storageId_;
    KitDropdownField* where_;
    KitTextField* quantity_;
    Label* hint_;
};

/// Why the first stock of a stored item wasn't kept; empty: it was.
Task<QString> keepFirstStock(CatalogDesk desk, ReceiveStockCommand receive, QString productId);

}  // namespace zeq
