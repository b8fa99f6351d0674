#pragma once

#include "app/catalog/ui/item_form.h"
#include "app/kit/layout/box.h"

namespace zeq {

class AmountField;
class InlineErrorText;
class ItemTaxCode;
class KitIconButton;
class KitTextField;
class Label;
class PriceLadder;
class TaxTile;

/// What an item costs, what it is sold for, and its taxes. Cost, margin and price follow each other.
class ItemPrices : public QWidget {
    Q_OBJECT
  public:
    explicit ItemPrices(ItemForm& form);
    /// Hidden where the parts of the editor stand below each other.
    void setTitleShown(bool shown);

    AmountField& price() { return *price_; }
    ItemTaxCode& taxCode() { return *taxCode_; }

  private:
    QWidget* priceBlock();
    void makeFigures();
    TaxTile* makeTaxTile(int place);
    void addTax();
    Task<> chooseTax(int place);
    /// Whether the item must have a tax at this place, whichever it is.
    bool isMandatory(int place) const;
    std::vector<const TaxCategory*> addableTaxes() const;

    void setTaxes(const std::function<void(QStringList&)>& change);
    void refresh(const ItemDraft& draft);
    void refreshFigures(const ItemDraft& draft);
    void refreshLadder();
    void refreshTaxes(const ItemDraft& draft);

    ItemForm& form_;
    Label* title_;
    /// Cost and margin.
    QWidget* costs_;
    AmountField* price_;
    Label* priceTaxes_;
    InlineErrorText* priceError_;
    AmountField* cost_;
    Label* costNote_;
    KitIconButton* costHistory_;
    KitIconButton* costKeys_;
    KitTextField* margin_;
    Label* marginNote_;
    PriceLadder* ladder_;
    KitIconButton* ladderButton_;
    bool isLadderOpen_ = false;
    Box* taxRows_;
    std::vector<TaxTile*> taxTiles_;
    KitIconButton* addTax_;
    ItemTaxCode* taxCode_;
};

}  // namespace zeq
