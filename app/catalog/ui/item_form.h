#pragma once

#include <optional>

#include "app/catalog/item_draft.h"
#include "app/catalog/library_product.h"
#include "app/catalog/ui/item_taxes.h"

namespace zeq {

/// An item while a person edits it: what is typed, and how cost, margin and price follow each other.
struct ItemForm {
    ItemDraft draft;
    /// Of the price over the cost, in percent.
    QString margin;
    /// As it is stored; none: a new item.
    std::optional<Product> saved;
    /// What the form was filled in from.
    std::optional<LibraryProduct> library;
    /// Where a new good's first stock goes; empty: the first storage.
    QString storageId;
    QString openingQuantity;
    /// What its labels carry; empty: the first code.
    QString labelCode;
    int copies = 1;

    /// Null: a new item, with a code that somebody scanned or none.
    ItemForm(const Product* product, const QString& code);

    /// After it was stored.
    void take(const Product& product);
    /// What the person changed, over the product as it is now: another till may have changed it meanwhile.
    ItemDraft laidOver(const Product& present) const;
    /// Shows what a colleague changed while the form is open.
    void follow(const Product& present);
    void setKind(ItemKind kind);
    /// A bundle costs what is in it.
    void takeComponentCost(const ProductList& products);
    /// Of a product that many shops sell.
    void fillFrom(const LibraryProduct& product, const std::vector<ProductCategory>& categories);

    void setPrice(const QString& text, const ItemTaxes& taxes);
    void setCost(const QString& text, const ItemTaxes& taxes);
    void setMargin(const QString& text, const ItemTaxes& taxes);
    /// After the cost, the price or the taxes changed.
    void updateMargin(const ItemTaxes& taxes);
    /// Receipts tell what a stored good costs.
    bool isCostLocked() const;

    bool offersOpeningStock() const;
    /// Its codes without blanks and repeats.
    QStringList codes() const;
    QString chosenLabelCode() const;
    /// The first row whose code is taken, by another row or another product; -1: none.
    int duplicateBarcodeRow(const ProductList& products) const;
    /// Where the next code goes after this row; -1: every row has one.
    int freeBarcodeRow(int after) const;

  private:
    bool costLeads() const;
    void deriveCost(const ItemTaxes& taxes);
    void derivePrice(const ItemTaxes& taxes);

    bool isCostDerived_ = false;
};

/// Stands for the category that the library names and the shop lacks. No category has such an id.
extern const QString shelfCategory;

}  // namespace zeq
