#pragma once

#include <QHash>
#include <map>
#include <variant>
#include <vector>

#include "app/catalog/catalog_states.h"
#include "app/catalog/catalog_writer.h"
#include "app/catalog/category_edits.h"
#include "app/catalog/classification.h"
#include "app/catalog/delivery_costs.h"
#include "app/catalog/item_change.h"
#include "app/catalog/item_draft.h"
#include "app/catalog/product_library.h"
#include "app/catalog/product_writer.h"
#include "app/catalog/starter_sets.h"
#include "app/database/read_beside.h"
#include "app/server/staff_access.h"

namespace zeq {

/// What the till sells, with its taxes and discounts: for the catalogue's own screens, and for other features
/// through the host.
class CatalogModule {
  public:
    CatalogModule(Database& database, const Host& host, ModuleApiClient api);

    const CatalogStates& states() const { return states_; }
    /// Whoever needs the products now would read them in one piece.
    bool isReadingAhead() const { return readingAhead_.isUnderWay(); }
    // For who may change the catalogue: the attempt of anybody else ends here.
    ProductWriter& products() { return allowed(productWriter_); }
    CatalogWriter& writer() { return allowed(writer_); }
    CategoryEdits& categories() { return allowed(categoryEdits_); }
    ProductLibrary& library() { return library_; }
    const StarterSets& starterSets() const { return starterSets_; }
    /// False: the server adds its categories, and a pull brings them.
    bool addStarterSet(const StarterSet& set);

    /// Whether goods can be made of other goods here.
    bool keepsBundles() const;
    /// Where this till's own barcodes begin: no other till gives the same ones.
    qint64 ownBarcodes() const;

    Observable<QString>& newItemCode() { return newItemCode_; }

    /// Saves what a person typed, or tells the first thing that is wrong with it.
    std::variant<Product, ItemValidationError> saveItem(const ItemDraft& draft);
    /// None: it is saved, by this id.
    std::optional<Refusal> saveTag(Tag tag, QString* id = nullptr);
    /// All or none of them.
    void addBarcodes(const std::vector<std::pair<QString, QString>>& productsAndCodes);
    /// Gives how many were changed: one may be gone, or can't be stored.
    int changeItems(const QSet<QString>& ids, const ItemChange& change);
    /// Compares names whatever their letter case; an active category before an archived one.
    QString findOrCreateTopCategory(const QString& name);
    Task<ClassificationSuggestion> suggestClassification(SuggestClassificationCommand command);

    /// The features "catalog" and "tax".
    std::vector<TillModule> modules();

  private:
    template <class Writer>
    Writer& allowed(Writer& writer) const {
        requirePermission(host_, Permission::catalogWrite);
        return writer;
    }
    /// The classification code of a product that many shops sell; empty: the library doesn't know it.
    QString libraryCode(const Product& product);
    std::variant<Product, QuickAddError> quickAdd(const QuickAddProductCommand& command);
    QString newItemTax() const;
    Task<> refreshLibrary();
    const Live<QSet<QString>>& pausedItemsOf(const QString& branchId);

    Database& database_;
    const Host& host_;
    ModuleApiClient api_;
    CatalogStates states_;
    ReadingAhead readingAhead_;
    Observable<QString> newItemCode_;
    std::map<QString, Live<QSet<QString>>> pausedItems_;
    ProductWriter productWriter_;
    DeliveryCosts costs_;
    CatalogWriter writer_;
    CategoryEdits categoryEdits_;
    ProductLibrary library_;
    StarterSets starterSets_;
    Watch signIns_;
};

}  // namespace zeq
