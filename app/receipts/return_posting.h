#pragma once

#include "app/core/turns.h"
#include "app/fiscal/return_filing.h"
#include "app/receipts/returns.h"
#include "app/receipts/sale_captures.h"
#include "app/server/module_api.h"

namespace zeq {

/// Carries a return through its stages. Before anything leaves the till the return is stored with all its
/// ids, so that a later run goes on with the same ones; what can't be undone comes first, and all the rest is
/// one commit.
class ReturnPosting {
  public:
    /// The clients write what returns change of orders and of payments.
    ReturnPosting(Database& database, Host& host, ModuleApiClient orders, ModuleApiClient payments);

    Task<ReturnOutcome> save(ReturnRequest request);
    Task<ReturnOutcome> finish(QString returnId);
    /// Those whose e-receipt has followed already: only this till's own books are missing.
    Task<> finishFiled();
    void giveUp(const QString& returnId);

    const Live<std::vector<UnfinishedReturn>>& unfinished() const { return unfinished_; }
    Observable<std::vector<SaleReturnRecord>>& resumed() { return resumed_; }

  private:
    /// Gone when nobody waits for the outcome any more.
    using Asker = std::weak_ptr<Done>;

    Task<ReturnOutcome> start(ReturnRequest request, Asker asker);
    Task<ReturnOutcome> goOn(QString returnId, Asker asker);
    Task<> finishEachFiled();
    ReturnProgress progressOf(const SaleReturnRecord& record) const;
    /// Whether its cash would be counted nowhere.
    bool waitsForDay(const SaleReturnRecord& record) const;
    std::variant<SaleReturnRecord, RefundProblem> newReturn(
        const ReturnRequest& request, std::vector<ReturnedLine> lines,
        const std::vector<SaleReturnRecord>& earlier) const;
    /// Whoever began it is there, and begins anew after a refusal.
    Task<ReturnOutcome> completeNew(UnfinishedReturn posting, LocalReceipt sale, Asker asker);
    Task<ReturnOutcome> complete(UnfinishedReturn posting, LocalReceipt sale, Asker asker);
    void post(UnfinishedReturn& posting, const LocalReceipt& sale, const QString& orderId);
    /// Whether the server may just be taking a payment that it had refused.
    bool awaitsPayment(const SaleReturnRecord& record) const;
    /// What it has taken since the return was begun goes back through it, too.
    void shareAnew(SaleReturnRecord& record) const;
    void giveMoneyBack(SaleReturnRecord& record, const QString& group);
    void putGoodsBack(const SaleReturnRecord& record, const LocalReceipt& sale);

    Database& database_;
    Host& host_;
    ModuleApiClient orders_, payments_;
    SaleReturns returns_;
    Live<std::vector<UnfinishedReturn>> unfinished_;
    Observable<std::vector<SaleReturnRecord>> resumed_;
    Turns turns_;
    Flows flows_;
};

}  // namespace zeq
