#pragma once

#include "app/catalog/ui/item_edit.h"
#include "app/kit/layout/box.h"

namespace zeq {

class KitIconButton;
class KitTextField;

/// An item's codes, a row for each. Scanned codes fill one row after the other.
class ItemBarcodes : public QWidget {
    Q_OBJECT
  public:
    explicit ItemBarcodes(ItemEdit& item);
    void refresh();

    /// Nothing happens for a row that isn't there.
    void focusRow(int row);
    /// The first row without a code, or the last one.
    void focusFree();
    /// A scanned code goes into the first free row.
    void take(const QString& code);

  private:
    struct Row : QWidget {
        KitTextField* code = nullptr;
        KitIconButton* generate = nullptr;
    };
    Row* makeRow(int place);
    void add(const QString& code = {});
    void remove(int row);
    void submit(int row);
    void generate(int row);

    ItemEdit& item_;
    Box* rows_;
    std::vector<Row*> shown_;
};

}  // namespace zeq
