#pragma once

#include <QHash>

#include "app/catalog/catalog_states.h"
#include "app/catalog/product_writer.h"
#include "app/core/host.h"

namespace zeq {

/// What goods cost at their last delivery becomes their cost. Whoever books deliveries may lack the right to
/// change the catalogue: their costs wait for somebody who has it.
class DeliveryCosts {
  public:
    DeliveryCosts(Database& database, const Host& host, const CatalogStates& states, ProductWriter& writer)
        : database_(database), host_(host), states_(states), writer_(writer) {}

    /// By product. Gives how many couldn't be stored.
    int update(const QHash<QString, Tugriks>& costs);
    /// Those whose person had lost the right at another till by then.
    void awaitRefused();
    /// Those that came while nobody was signed in who may change the catalogue.
    void takeAwaited();

  private:
    Database& database_;
    const Host& host_;
    const CatalogStates& states_;
    ProductWriter& writer_;
};

}  // namespace zeq
