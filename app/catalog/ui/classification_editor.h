#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/fiscal/classification_rows.h"
#include "app/kit/layout/box.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

/// Opens the window in which the codes of a category or product are chosen.
Task<> editClassification(const QWidget* from, CatalogDesk desk, ClassificationRow row);
/// The same for a product that isn't stored yet: `take` gets the code, and nothing is saved.
Task<> pickClassification(const QWidget* from, CatalogDesk desk, ClassificationRow row,
                          std::function<void(const QString& code)> take);

/// What the server suggests for a category by the barcodes of its products. It takes no room without a
/// suggestion.
class ClassificationOffer : public QWidget {
    Q_OBJECT
  public:
    ClassificationOffer(const CatalogDesk& desk, const ClassificationRow& category);

  private:
    Task<> ask();
    Task<> take();

    CatalogDesk desk_;
    ClassificationRow category_;
    ClassificationSuggestion suggestion_;
    Flows flows_;
};

}  // namespace zeq
