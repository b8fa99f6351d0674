#pragma once

#include "app/catalog/ui/item_edit.h"

namespace zeq {

class DocumentLines;
class ItemSearchBox;
class Label;

/// What a bundle is made of: a search that adds products, and each with its quantity.
class ItemComponents : public QWidget {
    Q_OBJECT
  public:
    explicit ItemComponents(ItemEdit& item);
    void refresh();

  private:
    void add(const QString& productId);

    ItemEdit& item_;
    ItemSearchBox* search_;
    Label* empty_;
    DocumentLines* lines_;
};

}  // namespace zeq
