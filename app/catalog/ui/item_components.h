#pragma once

#include "app/catalog/ui/item_form.h"

namespace zeq {

class DocumentLines;
class ItemSearchBox;
class Label;

/// What a bundle is made of: a search that adds products, and each with its quantity.
class ItemComponents : public QWidget {
    Q_OBJECT
  public:
    explicit ItemComponents(ItemForm& form);
    /// The first quantity that can't be read.
    static QString wrongField(const ItemDraft& draft, const ProductList& products);

  private:
    void add(const QString& productId);
    void refresh(const ItemDraft& draft);

    ItemForm& form_;
    ItemSearchBox* search_;
    Label* empty_;
    DocumentLines* lines_;
};

}  // namespace zeq
