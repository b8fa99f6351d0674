#pragma once

#include "app/catalog/ui/item_form.h"
#include "app/kit/layout/box.h"

namespace zeq {

class KitIconButton;
class KitTextField;

/// An item's codes, a row for each. Scanned codes fill one row after the other.
class ItemBarcodes : public QWidget {
    Q_OBJECT
  public:
    explicit ItemBarcodes(ItemForm& form);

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
    void refresh(const ItemDraft& draft);
    QStringList codes() const { return form_.record().barcodes; }
    void put(int row, const QString& code);
    void add(const QString& code = {});
    void remove(int row);
    void submit(int row);
    void generate(int row);

    ItemForm& form_;
    Box* rows_;
    std::vector<Row*> shown_;
};

/// Where the next code goes after this row; -1: every row has one.
int freeBarcodeRow(const QStringList& barcodes, int after);
/// Says whose code it is already, or that it is no product's, before anybody fills in what is there. False:
/// it is free.
bool refuseTakenCode(const QWidget* from, const ProductList& products, const QString& code,
                     const QString& ownId = {});

}  // namespace zeq
