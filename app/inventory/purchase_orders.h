#pragma once

#include "app/database/live.h"
#include "app/inventory/purchase_order.h"

namespace zeq {

/// What a person has written of an order.
struct PurchaseOrderDraft {
    /// Empty: a new one.
    QString id;
    QString supplierId;
    QString storageId;
    std::optional<QDate> expectedOn;
    QString note;
    std::vector<StockQuantityLine> lines;
};

/// The orders that the shop has placed with its suppliers.
class PurchaseOrders {
  public:
    PurchaseOrders(Database& database, const Host& host);

    /// The newest first.
    const Live<std::vector<PurchaseOrder>>& all() const { return all_; }
    std::optional<PurchaseOrder> find(const QString& id) const;

    /// As a draft, or on its way to the supplier.
    std::optional<Refusal> save(const PurchaseOrderDraft& draft, bool isSent);
    std::optional<Refusal> cancel(const QString& id, const QString& reason);
    std::optional<Refusal> deleteDraft(const QString& id);
    bool awaitsGoods(const QString& id) const;
    /// In the transaction that books the goods. What was never ordered doesn't count.
    void takeGoods(const QString& id, const std::vector<StockQuantityLine>& goods);

  private:
    void put(const PurchaseOrder& order);

    Database& database_;
    const Host& host_;
    Live<std::vector<PurchaseOrder>> all_;
};

}  // namespace zeq
