#pragma once

#include <QString>

#include "app/catalog/ui/item_taxes.h"

namespace zeq {

/// An item's price, cost and margin while a person types them: each follows the other two.
struct ItemFigures {
    QString price;
    QString cost;
    /// Of the price over the cost, in percent.
    QString margin;
    /// Receipts tell what a stored good costs, and its parts what a bundle does.
    bool isCostLocked = false;

    void setPrice(const QString& text, const ItemTaxes& taxes);
    void setCost(const QString& text, const ItemTaxes& taxes);
    void setMargin(const QString& text, const ItemTaxes& taxes);
    /// After the cost, the price or the taxes changed.
    void updateMargin(const ItemTaxes& taxes);

  private:
    bool costLeads() const;
    void deriveCost(const ItemTaxes& taxes);
    void derivePrice(const ItemTaxes& taxes);

    bool isCostDerived_ = false;
};

}  // namespace zeq
