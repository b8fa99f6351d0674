#pragma once

#include "app/admin/payment_request.h"
#include "app/checkout/checkout.h"
#include "app/checkout/keep_sale.h"
#include "app/checkout/taken_payment.h"
#include "app/sale/sale.h"

namespace zeq {

/// Turns a settled sale into a kept one: whatever can refuse does so before anything is stored, an e-receipt
/// that can't be kept is withdrawn. It owns the flows that finish sales.
class CheckoutModule {
  public:
    /// `host` tells everybody of a kept sale.
    CheckoutModule(Database& database, Host& host);

    TillModule module();

  private:
    Task<SaleOutcome> complete(CompleteSaleCommand sale);
    /// `asker` expires when whoever took the payment has gone.
    Task<> tellOutcome(CompleteSaleCommand sale, Pending<SaleOutcome> answer, std::weak_ptr<Done> asker);
    Task<SaleOutcome> fileAndKeep(const CompleteSaleCommand& sale);
    Task<SaleOutcome> keep(const SaleOrder& sold, LocalReceipt receipt, const SaleFilingState& state);
    /// What came by phone and the sale doesn't need belongs to no order any more: it has to go back.
    void leaveSpareMoney(const SaleOrder& sold, const LocalReceipt& receipt);
    /// None: nothing speaks against the sale, as far as it can be known.
    std::optional<SaleRefusal> refusalBeforeFiling(const CompleteSaleCommand& sale, bool files) const;
    LocalReceipt receiptOf(const CompleteSaleCommand& sale, const SalePlace& place) const;
    OrderMoney moneyOfOrder() const;
    std::optional<LocalReceipt> saleBeforeStart() const;
    void renumber(const RenumberSaleChange& change);
    Task<SaleOutcome> withdraw(SaleFiling filing, std::exception_ptr error);

    Database& database_;
    Host& host_;
    Observable<LastSaleStatus> lastSale_;
    Derived<bool> beingPaid_;
    Observable<std::optional<LocalReceipt>> interrupted_;
    Watch told_;
    Observable<std::optional<LocalReceipt>> beforeStart_;
    TakenPayment taken_;
    std::vector<PaymentRequest> notNeeded_;
    SaleHistory history_;
    Live<int> saleCount_;
    Flows flows_;
};

}  // namespace zeq
