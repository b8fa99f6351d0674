#pragma once

#include "app/inventory/ui/stock_desk.h"

namespace zeq {

class KitDropdownField;
class OptionField;

/// From whom goods come and where they go: the two fields that deliveries, orders and consignments begin
/// with. They write into the document, which owns its ids and outlives them.
class SupplyParties {
  public:
    /// `key` begins theirs: "receive". `chosen`: a person has chosen another one.
    SupplyParties(const StockDesk& desk, const QString& key, QString& supplierId, QString& storageId,
                  std::function<void()> chosen);
    SupplyParties(const SupplyParties&) = delete;

    OptionField* supplier() const { return supplier_; }
    KitDropdownField* storage() const { return storage_; }
    /// The chosen one, or the first; empty: there is none.
    QString storageInUse() const;

    /// Offers who and what is in use, or was chosen before.
    void refresh();
    /// Shows a refusal at the field that it names; an empty one goes.
    void refuse(const Refusal& refusal);

  private:
    const StockDesk desk_;
    QString& supplierId_;
    QString& storageId_;
    OptionField* supplier_;
    KitDropdownField* storage_;
};

}  // namespace zeq
