#pragma once

#include <variant>

#include "app/database/live.h"
#include "app/inventory/consignment.h"

namespace zeq {

/// A consignment that begins.
struct ConsignmentDraft {
    QString supplierId;
    QString storageId;
    QString note;
    std::vector<StockQuantityLine> lines;
};

/// What has happened to a product since its figures were last written.
struct ConsignmentFigures {
    QString productId;
    Thousandths arrived;
    Thousandths sold;
    Thousandths returned;
};

/// The suppliers' goods that the shop sells for them.
class Consignments {
  public:
    Consignments(Database& database, const Host& host);

    /// The newest first.
    const Live<std::vector<Consignment>>& all() const { return all_; }
    std::optional<Consignment> find(const QString& id) const;

    std::optional<Refusal> start(const ConsignmentDraft& draft);
    /// All of them or none.
    std::optional<Refusal> addFigures(const QString& id, const std::vector<ConsignmentFigures>& added);
    /// From then on it takes no figures. What is owed can still be settled.
    std::optional<Refusal> close(const QString& id);
    /// Gives what was paid.
    std::variant<Tugriks, Refusal> settle(const QString& id);

  private:
    void put(const Consignment& consignment);

    Database& database_;
    const Host& host_;
    Live<std::vector<Consignment>> all_;
};

}  // namespace zeq
