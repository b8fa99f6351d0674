#pragma once

#include "app/kitchen/kitchen_dispatch.h"
#include "app/kitchen/kitchen_routes.h"

namespace zeq {

struct CurrentTable;

/// The kitchen for everybody else: who cooks what, what was sent and taken back, and what has run out.
class KitchenModule {
  public:
    KitchenModule(Database& database, Host& host, ModuleApiClient api);

    TillModule module();
    /// After all features have started.
    void start() { dispatch_.resume(); }

    /// Of the current branch.
    const Live<std::vector<KitchenRoute>>& routes() const { return routes_; }
    /// In place of all of them.
    void saveRoutes(const std::vector<KitchenRoute>& routes);

  private:
    /// What follows other features, from the first question on: when this object is made they haven't
    /// started.
    struct Following {
        Derived<bool> sending;
        Derived<std::optional<QString>> voidRefusal;
        Derived<QString> tableId;
        Watch table = {};
        Watch order = {};
    };
    Following& following();
    QString currentTableId() const;

    bool hasUnsentLines();
    Task<bool> sendTableOrder();
    void followOrder();
    Task<> voidLine(VoidSentLineCommand command);
    Task<> voidLines(VoidTableLinesCommand command);
    void setSoldOut(const SetItemSoldOutChange& change);

    Database& database_;
    Host& host_;
    ModuleApiClient api_;
    Live<std::vector<KitchenRoute>> routes_;
    Live<KitchenStations> stations_;
    Live<QSet<QString>> soldOut_;
    KitchenDispatch dispatch_;
    std::unique_ptr<Following> following_;
    /// A ticket is printed to its end, whoever has gone meanwhile.
    Flows flows_;
};

}  // namespace zeq
