#pragma once

#include <QString>
#include <optional>

#include "app/catalog/product.h"
#include "app/server/module_api.h"

namespace zeq {

/// The server's catalogue can't hold this item; the reason is "composite" or "taxes".
class ItemNotStorable : public Failure {
  public:
    explicit ItemNotStorable(const QString& reason) : Failure(FailureKind::state, {}, reason) {}
};

/// Changes products: at once in the mirrors, and on the server with the operation queued in the same commit.
class ProductWriter {
  public:
    ProductWriter(Database& database, ModuleApiClient api) : database_(database), api_(std::move(api)) {}

    /// One without an id is new. Gives the product as it stands then.
    Product save(const Product& product);
    void deactivate(const QString& id);
    void addBarcode(const QString& id, const QString& code);

    /// What is none stays as it is.
    struct Classification {
        std::optional<QString> code;
        std::optional<QString> taxProductCode;
        std::optional<bool> exciseStampRequired;
    };
    void setClassification(const QString& id, const Classification& change);

  private:
    Database& database_;
    ModuleApiClient api_;
};

}  // namespace zeq
