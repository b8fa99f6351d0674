#pragma once

#include "app/receipts/payment_requests.h"
#include "app/receipts/return_posting.h"

namespace zeq {

/// What becomes of kept sales: returns, and payments that a person has to see.
class ReceiptsModule {
  public:
    ReceiptsModule(Database& database, Host& host, ModuleApiClient orders, ModuleApiClient payments);

    std::vector<TillModule> modules();
    /// From now on whoever signs in or opens the day goes on with returns that can't be given up any more.
    /// After the host has started.
    void start();

  private:
    PaymentRequest check(const CheckPaymentRequestChange& seen);
    PaymentRequest noteSentBack(const NoteMoneySentBackChange& change);
    void tellBeforeStart();

    Database& database_;
    Host& host_;
    SaleReturns saleReturns_;
    Live<int> returnCount_;
    PaymentRequests requests_;
    Live<std::vector<PaymentRequest>> waiting_, withoutSale_;
    TableChanges paymentChanges_;
    ReturnPosting returns_;
    Watch signIn_, day_;
    Flows flows_;
};

}  // namespace zeq
