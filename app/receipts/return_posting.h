#pragma once

#include "app/core/turns.h"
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
    ReturnPosting(Database& database, const Host& host, ModuleApiClient orders, ModuleApiClient payments);

    Task<ReturnOutcome> save(ReturnRequest request);
    Task<> finishAll();

    const Live<std::vector<UnfinishedReturn>>& unfinished() const { return unfinished_; }
    Observable<std::vector<SaleReturnRecord>>& resumed() { return resumed_; }

  private:
    Task<ReturnOutcome> start(ReturnRequest request);
    Task<> finishEach();
    std::variant<SaleReturnRecord, RefundProblem> newReturn(
        const ReturnRequest& request, std::vector<ReturnedLine> lines,
        const std::vector<SaleReturnRecord>& earlier) const;
    /// `isNew`: somebody waits for it, and may change it when it is refused.
    Task<ReturnOutcome> complete(UnfinishedReturn posting, LocalReceipt sale, bool isNew);
    void post(UnfinishedReturn& posting, const LocalReceipt& sale, const QString& orderId);
    void giveMoneyBack(SaleReturnRecord& record, const QString& group);
    void putGoodsBack(const SaleReturnRecord& record, const LocalReceipt& sale);

    Database& database_;
    const Host& host_;
    ModuleApiClient orders_, payments_;
    SaleReturns returns_;
    Live<std::vector<UnfinishedReturn>> unfinished_;
    Observable<std::vector<SaleReturnRecord>> resumed_;
    Turns turns_;
    Flows flows_;
};

}  // namespace zeq
