#pragma once

#include "app/sale/sale.h"

namespace zeq {

/// Keeps the order being sold and the held ones, and answers for them as the module "orders".
class SaleModule {
  public:
    SaleModule(Database& database, const Host& host);

    TillModule module();

  private:
    Task<bool> hold(HoldOrderCommand);
    Task<bool> resume(ResumeHeldOrderCommand command);
    Task<> drop(DropHeldOrderCommand command);
    const ProductList& products() const;

    Database& database_;
    const Host& host_;
    SaleOrderController order_;
    Live<std::vector<ParkedOrder>> held_;
    Observable<std::optional<SaleMode>> chosenMode_;
};

}  // namespace zeq
