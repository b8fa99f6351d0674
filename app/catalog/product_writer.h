#pragma once

#include <QString>
#include <optional>

#include "app/catalog/product.h"
#include "app/database/rows/catalog.h"
#include "app/server/server_records.h"

namespace zeq {

/// The server's catalogue can't hold this item; the reason is "composite" or "taxes".
class ItemNotStorable : public Failure {
  public:
    explicit ItemNotStorable(const QString& reason) : Failure(FailureKind::state, {}, reason) {}
};

/// Changes products: at once in the mirrors, and on the server with the operation queued in the same commit.
class ProductWriter {
  public:
    ProductWriter(Database& database, const ModuleApiClient& api);

    /// What is none stays as it is.
    struct Classification {
        std::optional<QString> code = {};
        std::optional<QString> taxProductCode = {};
        std::optional<bool> exciseStampRequired = {};
        bool operator==(const Classification&) const = default;
    };
    /// One without an id is new. Gives the product as it stands then.
    /// `codes`: of a new product.
    /// `operationId`: of the write, for who wants to hear what became of it.
    Product save(const Product& product, const Classification& codes,
                 const std::optional<QString>& operationId = {});
    Product save(const Product& product) { return save(product, {}); }
    void deactivate(const QString& id);
    void addBarcode(const QString& id, const QString& code);
    void setClassification(const QString& id, const Classification& change);

  private:
    void writeBarcode(const MirrorBarcodeRow& row);
    Product saveBundle(const Product& product);

    Database& database_;
    ModuleApiClient api_;
    ServerRecords<MirrorProductRow> products_;
};

}  // namespace zeq
