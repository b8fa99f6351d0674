#pragma once

#include "app/catalog/ui/item_edit.h"
#include "app/kit/input/action.h"
#include "app/kit/layout/box.h"

namespace zeq {

class ChipList;
class ItemBarcodes;
class KitDropdownField;
class KitTextArea;
class KitTextField;
class Label;
class OptionField;
class RowTile;

/// What an item is: name, kind, place in the catalogue, codes and tags.
class ItemBasics : public QWidget {
    Q_OBJECT
  public:
    explicit ItemBasics(ItemEdit& item);
    void refresh();

    ItemBarcodes& barcodes() { return *barcodes_; }
    KitTextField& name() { return *name_; }
    KitTextField& sku() { return *sku_; }

  private:
    KitTextField* textField(const QString& key, const QString& label, int most, QString ItemDraft::*member);
    KitTextField* followed(KitTextField* field, QString ItemDraft::*member);
    KitDropdownField* unitField();
    KitDropdownField* kindField();
    OptionField* optionField(const QString& key, const QString& label,
                             std::optional<QString> ItemDraft::*member);
    QWidget* openingStock();
    QWidget* switches();
    Task<> chooseTags();
    /// Makes one, and takes it for the item.
    Task<> addCategory();

    void refreshPlaces();
    void refreshOpeningStock();
    void refreshTags();
    void refreshSwitches();

    ItemEdit& item_;
    KitTextField* name_;
    KitTextField* sku_;
    KitDropdownField* kind_;
    KitDropdownField* unit_;
    KitTextField* duration_;
    OptionField* category_;
    OptionField* supplier_;
    KitDropdownField* storage_;
    KitTextField* opening_;
    Label* openingHint_;
    QWidget* openingPart_;
    ItemBarcodes* barcodes_;
    ChipList* tags_;
    KitTextArea* description_;
    RowTile* trackStock_;
    RowTile* active_;
    Action adding_{this};
};

}  // namespace zeq
