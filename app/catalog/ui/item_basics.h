#pragma once

#include "app/catalog/ui/item_form.h"
#include "app/kit/input/action.h"
#include "app/kit/layout/box.h"

namespace zeq {

class ChipList;
class ItemBarcodes;
class ItemOpening;
class KitDropdownField;
class KitTextField;
class OptionField;

/// What an item is: name, kind, place in the catalogue, codes and tags.
class ItemBasics : public QWidget {
    Q_OBJECT
  public:
    explicit ItemBasics(ItemForm& form);

    ItemBarcodes& barcodes() { return *barcodes_; }
    ItemOpening& opening() { return *opening_; }
    KitTextField& name() { return *name_; }

  private:
    KitTextField* nameField();
    KitTextField* durationField();
    KitDropdownField* unitField();
    KitDropdownField* kindField();
    OptionField* categoryField();
    OptionField* supplierField();
    QWidget* switches();
    /// Whether a new good's stock counts follows most goods of its category, unless somebody has said it.
    void beginAsOthersOf(const QString& categoryId);
    Task<> chooseTags();
    /// Makes one, and takes it for the item.
    Task<> addCategory(QString name);

    void refreshCategory(const ItemDraft& draft);
    void refreshSupplier(const ItemDraft& draft);
    void refreshTags(const ItemDraft& draft);

    ItemForm& form_;
    bool isTrackingChosen_ = false;
    KitTextField* name_;
    OptionField* category_;
    OptionField* supplier_;
    ItemOpening* opening_;
    ItemBarcodes* barcodes_;
    ChipList* tags_;
    Action adding_{this};
};

}  // namespace zeq
