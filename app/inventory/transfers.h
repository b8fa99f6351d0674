#pragma once

#include <optional>
#include <vector>

#include "app/core/error.h"
#include "app/core/host.h"
#include "app/inventory/goods_receipt.h"
#include "app/inventory/stock_journal.h"
#include "app/inventory/transfer.h"
#include "app/server/module_api.h"

namespace zeq {

/// What a person writes into a transfer before it leaves.
struct TransferDraft {
    /// Empty: a new one.
    QString id;
    QString fromStorageId;
    QString toStorageId;
    QString note;
    std::vector<StockQuantityLine> lines;
};

/// What came of one line.
struct TransferReceiptLine {
    QString productId;
    Thousandths quantity;
    QString note;
};

/// The transfers between storages, and their way: drafts stay on this till, from the dispatch on they are the
/// server's. Each step is checked and stands whole or not at all. A refusal names the field that it belongs
/// to; whatever else goes wrong is thrown.
class Transfers {
  public:
    Transfers(Database& database, const Host& host, ModuleApiClient api)
        : database_(database), host_(host), api_(std::move(api)) {}

    /// Newest first; `behind`: the last one that was read, null: from the beginning.
    std::vector<Transfer> page(const Transfer* behind, int length) const;
    int count() const;
    std::optional<Transfer> find(const QString& id) const;

    /// Products of which more would leave than there is, where the branch sells nothing that it hasn't.
    QStringList missing(const TransferDraft& draft) const;
    std::optional<Refusal> saveDraft(const TransferDraft& draft);
    std::optional<Refusal> dispatch(const TransferDraft& draft);
    /// `isLast`: what hasn't come by now never will.
    std::optional<Refusal> receive(const QString& id, const std::vector<TransferReceiptLine>& lines,
                                   bool isLast);
    /// What is still on its way goes back.
    std::optional<Refusal> cancel(const QString& id, const QString& reason);
    std::optional<Refusal> deleteDraft(const QString& id);
    /// Drafts whose transfer the server has.
    void forgetTakenDrafts();

  private:
    std::optional<Refusal> check(const TransferDraft& draft, bool isLeaving) const;
    std::optional<Refusal> checkIsDraft(const QString& id) const;
    std::optional<Refusal> shortage(const TransferDraft& draft) const;
    Transfer filled(const TransferDraft& draft) const;
    void saveLocal(Transfer transfer);
    void putRefusedAside(const QString& id);
    /// False: the server has no such draft.
    bool cancelServerDraft(const QString& id, const QString& reason);
    /// One step of a transfer that has left. Goods in `moves` change the storage's stock.
    struct Step {
        QString path;
        Json body;
        QString storageId;
        QString reason;
        std::vector<ArrivedGoods> moves;
    };
    void carryOut(const Transfer& transfer, Step step);
    std::vector<StockMovement> movementsOf(const Transfer& transfer, const Step& step) const;

    Database& database_;
    const Host& host_;
    ModuleApiClient api_;
};

}  // namespace zeq
