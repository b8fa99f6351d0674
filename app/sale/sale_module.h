#pragma once

#include "app/sale/sale.h"

namespace zeq {

/// Keeps the order being sold, which survives the program, and the held ones; answers for them as the module
/// "orders".
class SaleModule {
  public:
    SaleModule(Database& database, const Host& host);

    TillModule module();
    /// Takes up what was being sold when the program ended.
    void start();

  private:
    void keepCurrent();
    /// A waiter's till begins with its tables, a counter's with its numbers.
    void rememberMode();
    std::optional<Product> takeNextCode();
    Task<bool> hold(HoldOrderCommand);
    Task<bool> resume(ResumeHeldOrderCommand command);
    Task<> drop(DropHeldOrderCommand command);
    const ProductList& products() const;

    Database& database_;
    const Host& host_;
    SaleOrderController order_;
    /// As the database has it.
    SaleOrder kept_;
    Watch keeper_;
    Observable<QStringList> nextCodes_;
    Watch codesKeeper_;
    Live<std::vector<ParkedOrder>> held_;
    Observable<std::optional<SaleMode>> chosenMode_;
    Watch modeKeeper_;
};

}  // namespace zeq
