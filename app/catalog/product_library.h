#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/catalog/library_product.h"
#include "app/core/shared_run.h"
#include "app/database/rows/catalog.h"
#include "app/server/module_api.h"

namespace zeq {

/// The products that many shops sell, from which a new item is filled in. The till keeps a copy of the
/// server's list and asks for a newer one at most every six hours.
class ProductLibrary {
  public:
    ProductLibrary(Database& database, ModuleApiClient api);

    /// Whether there is a new copy now. Callers meanwhile share one run.
    Task<bool> download();
    /// Asks again whenever the last time was, and waits for nothing.
    void refresh();

    std::optional<LibraryProduct> lookup(const QString& code);
    /// At most five, the shortest names first: by all the words of the text, or by the beginning of a
    /// barcode.
    std::vector<LibraryProduct> search(const QString& text);

  private:
    Task<bool> carryOut();
    Task<std::optional<std::vector<ProductLibraryRow>>> fetchRows(QString version, qint64 pages);
    bool isCurrent(const QString& version);
    void replace(const QString& version, const std::vector<ProductLibraryRow>& rows);
    void refreshWhenEmpty();

    Database& database_;
    ModuleApiClient api_;
    std::optional<Instant> checkedAt_;
    SharedRun<bool> run_;
    Flows refreshes_;
};

}  // namespace zeq
