/*
 * Answers the catalogue's and the taxes' queries, mostly from the live values in states_, and
 * carries out changes to items, categories, tags, costs and pauses. modules() ties the queries,
 * commands and events to the methods here. A quick add is turned into an ItemDraft and goes
 * through saveItem, so it meets the same checks as any other draft. Where the database has preview
 * tables, starter sets and classification suggestions are worked out locally; elsewhere they go
 * through starterSets_ and the server. Edits that belong together share one transaction.
 */
#include "app/catalog/catalog_module.h"

#include <algorithm>

#include "app/catalog/classification.h"
#include "app/catalog/item_pauses.h"
#include "app/catalog/library_product.h"
#include "app/catalog/new_item_tax.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/database/preview_tables.h"
#include "app/server/device_enrollment.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

/// A command whose work is done at once.
template <class Command, class Work>
HostHandler carriesOutAtOnce(Work work) {
    // The coroutine is a static function that takes the work and the command by value, so both
    // live in its own frame. Were the lambda below itself the coroutine, its captured work would
    // be gone once the lambda is destroyed, even if the task still had to run.
    struct Flow {
        static Task<typename Command::Result> run(Work work, Command command) { co_return work(command); }
    };
    return carriesOut<Command>([work](Command command) { return Flow::run(work, std::move(command)); });
}

std::vector<SupplierProduct> readSupplierProducts(Database& database) {
    std::vector<SupplierProduct> products;
    Rows rows = database.query(
        "SELECT name, sku, supplier_id FROM mirror_products WHERE supplier_id IS NOT NULL ORDER BY name "
        "COLLATE NAMES");
    while (rows.next())
        products.push_back({rows.get<QString>(0), rows.get<QString>(1), rows.get<QString>(2)});
    return products;
}

void setPaused(Database& database, const PauseItemChange& change) {
    if (change.paused) {
        pauseItem(database, change.branchId, change.productId, now(), change.staffId);
    } else {
        resumeItem(database, change.branchId, change.productId, now());
    }
}

/// As the server does it: by what the common library says of the category's goods.
ClassificationSuggestion suggestionByLibrary(Database& database, const QString& categoryId) {
    ClassificationSuggestion suggestion;
    // The left join keeps barcodes that the library lacks, or knows without a code, as one group
    // with a null code. That group is sorted last, the others by how many products they have, so
    // the first row with a code is the most frequent one.
    Rows codes = database.query(
        "SELECT l.code, COUNT(DISTINCT p.id) FROM mirror_products p JOIN mirror_barcodes b ON b.product_id = "
        "p.id LEFT JOIN product_library_rows l ON l.barcode = b.code AND l.code <> '' "
        "WHERE p.category_id = ? AND p.active GROUP BY l.code ORDER BY l.code IS NULL, 2 DESC",
        categoryId);
    while (codes.next()) {
        const auto code = codes.get<std::optional<QString>>(0);
        // Added before the row may be skipped, so that it covers all groups. With 5 products under
        // one code, 2 under another and 3 without a code, the first code is suggested with 5 items
        // of 10.
        suggestion.barcodedItems += codes.get<qint64>(1);
        if (suggestion.code || !code) continue;
        suggestion.code = code;
        suggestion.items = codes.get<qint64>(1);
    }
    return suggestion;
}

QuickAddError quickAddErrorOf(ItemValidationError error) {
    switch (error) {
        case ItemValidationError::requiredName:
            return QuickAddError::requiredName;
        case ItemValidationError::invalidPrice:
            return QuickAddError::invalidPrice;
        case ItemValidationError::invalidCost:
            return QuickAddError::invalidCost;
        case ItemValidationError::duplicateBarcode:
            return QuickAddError::duplicateBarcode;
        default:
            // Errors without a counterpart in a quick add, such as taxesNotStorable, end here, as
            // does any that is added to ItemValidationError later.
            return QuickAddError::notSaved;
    }
}

}  // namespace

// C++ initialises members in the order of their declaration, not of this list. In the class,
// states_ and productWriter_ belong before costs_, and writer_ before categoryEdits_, because they
// are handed over here.
CatalogModule::CatalogModule(Database& database, const Host& host, ModuleApiClient api)
    : database_(database),
      host_(host),
      api_(api),
      states_(database),
      productWriter_(database, api),
      costs_(database, host, states_, productWriter_),
      writer_(database, api),
      categoryEdits_(database, writer_),
      library_(database, api),
      starterSets_(api) {}

bool CatalogModule::keepsBundles() const {
    return hasPreviewTables(database_);
}

bool CatalogModule::addStarterSet(const StarterSet& set) {
    // False tells the caller that this method has stored nothing itself and only passed the set's
    // code on; true, that the missing categories are stored.
    if (!hasPreviewTables(database_)) {
        allowed(starterSets_).apply(set.code);
        return false;
    }
    CatalogWriter& categories = writer();
    database_.transaction([&] {
        // Read once before the loop, as is the list of what is missing, so the saves inside can't
        // shift the numbering. With 4 categories the first new one gets place 5, the next 6. Each
        // is saved first because its classification needs the new id.
        qint64 place = qint64(states_.categories->size());
        for (const StarterCategory& missing : missingCategories(set, *states_.categories)) {
            const auto added = categories.save(ProductCategory{.name = missing.name, .sortOrder = ++place});
            categories.setCategoryClassification(added.id, missing.classificationCode);
        }
    });
    return true;
}

std::variant<Product, ItemValidationError> CatalogModule::saveItem(const ItemDraft& draft) {
    // The checks come before anything is written. From here on `product` points into `checked`,
    // which therefore has to live until the save is done.
    auto checked = checkItem(draft, *states_.products, keepsBundles());
    auto* product = std::get_if<Product>(&checked);
    if (!product) return checked;
    const auto stored = database_.find<MirrorProductRow>(draft.id);
    const QString oldTaxCode = stored ? stored->taxProductCode.value_or(QString()) : QString();
    const QString taxCode = draft.taxProductCode.trimmed();
    // What came from elsewhere isn't this person's to mend.
    if (taxCode != oldTaxCode && !taxCode.isEmpty() && !isTaxProductCode(taxCode))
        return ItemValidationError::invalidTaxProductCode;
    // The catch stands outside the transaction: the exception has to leave the lambda for a
    // category made inside it to be undone. Caught within, it would let the transaction end as if
    // all had gone well.
    try {
        // A category is made only for a product that can be saved, and not kept without it.
        return database_.transaction([&] {
            // A chosen category wins over a typed name. The name counts only without an id, and
            // blanks alone don't make a category.
            if (!product->categoryId && !draft.newCategoryName.trimmed().isEmpty())
                product->categoryId = findOrCreateTopCategory(draft.newCategoryName);
            if (draft.id.isEmpty()) {
                const QString chosen = draft.classificationCode;
                // The library is asked only for a new item for which nobody chose a
                // classification. An item that is stored already isn't given one here.
                const QString code = chosen.isEmpty() ? libraryCode(*product) : chosen;
                return products().save(*product, {textOrNone(code), textOrNone(taxCode)});
            }
            // Written only when it differs from the stored one, so saving a name or a price leaves
            // the tax code alone.
            if (stored && oldTaxCode != taxCode)
                products().setClassification(draft.id, {.taxProductCode = taxCode});
            return products().save(*product);
        });
    } catch (const ItemNotStorable&) {
        return ItemValidationError::taxesNotStorable;
    }
}

qint64 CatalogModule::ownBarcodes() const {
    // Tills of one business share its registration. A preview is no device.
    const auto enrollment = readDeviceEnrollment(database_);
    const QString till = enrollment ? enrollment->deviceId.value_or(QString()) : QString();
    // qChecksum gives 16 bits, so each value stands for a block of 100,000 numbers: a checksum of
    // 12 starts at 1,200,000. The highest start is 6,553,500,000, too much for 32 bits, hence the
    // widening before the multiplication.
    return qint64(qChecksum(till.toUtf8())) * 100'000;
}

QString CatalogModule::libraryCode(const Product& product) {
    // The order of the barcodes decides: the first one with a code in the library wins. Entries
    // without a code are passed over, and the result is empty if none has one.
    for (const QString& barcode : product.barcodes) {
        const auto known = library_.lookup(barcode);
        if (known && !known->code.isEmpty()) return known->code;
    }
    return {};
}

QString CatalogModule::findOrCreateTopCategory(const QString& name) {
    const QString wanted = name.trimmed();
    const auto& categories = *states_.categories;
    const ProductCategory* found = nullptr;
    for (const ProductCategory& category : categories) {
        if (category.name.trimmed().compare(wanted, Qt::CaseInsensitive) != 0) continue;
        // Categories of every level are compared, archived ones too. The first match stays unless
        // it is archived and a later one is active. If just an archived one matches, its id is
        // given rather than a second category of the same name made.
        if (!found || (category.active && !found->active)) found = &category;
    }
    if (found) return found->id;
    qint64 place = 1;
    for (const ProductCategory& category : categories) {
        // One behind the highest place among the top categories: 3 and 7 give 8. The first one
        // gets 1. Subcategories don't count.
        if (!category.parentId) place = std::max(place, category.sortOrder + 1);
    }
    return writer_.save(ProductCategory{.name = wanted, .sortOrder = place}).id;
}

QString CatalogModule::newItemTax() const {
    const auto& taxes = *states_.taxCategories;
    if (taxes.empty()) return {};
    // The qualification is needed: inside the class the method's own name hides the free function.
    return zeq::newItemTax(taxes, *states_.products, host_.answer(PaysVatQuery{}));
}

QuickAddProductCommand newItemFrom(const LibraryProduct& product) {
    QuickAddProductCommand item;
    item.name = product.name;
    item.barcode = product.barcode;
    // The shelf goes in as a name, not an id, so saveItem looks for a category called that and
    // makes one if there is none. The texts of cost and price stay empty.
    item.newCategoryName = product.shelf;
    return item;
}

std::variant<Product, QuickAddError> CatalogModule::quickAdd(const QuickAddProductCommand& command) {
    const auto& taxes = *states_.taxCategories;
    if (taxes.empty()) return QuickAddError::notSaved;
    const auto isChosen = [&](const TaxCategory& tax) {
        // Comparing with an empty optional is false, so without a chosen tax nothing matches. An
        // unknown or archived one doesn't match either.
        return tax.active && tax.id == command.taxCategoryId;
    };
    const bool isKnown = std::any_of(taxes.begin(), taxes.end(), isChosen);
    ItemDraft draft;
    draft.name = command.name;
    draft.barcodes = QStringList{command.barcode};
    draft.typedCost = command.cost;
    draft.typedPrice = command.price;
    draft.unit = command.unit;
    draft.categoryId = command.categoryId;
    draft.newCategoryName = command.newCategoryName;
    draft.supplierId = command.supplierId;
    // The optional is read only when a tax matched, which proves that it holds a value. Otherwise
    // the item gets the usual tax for new ones; the early return above makes sure there are taxes
    // to choose from.
    draft.taxCategoryIds = QStringList{isKnown ? *command.taxCategoryId : newItemTax()};
    draft.trackStock = true;
    auto saved = saveItem(draft);
    if (const auto* error = std::get_if<ItemValidationError>(&saved)) return quickAddErrorOf(*error);
    return std::get<Product>(std::move(saved));
}

std::optional<Refusal> CatalogModule::saveTag(Tag tag, QString* id) {
    tag.name = tag.name.trimmed();
    if (tag.name.isEmpty()) return Refusal{fillInText, u"tag-name"_s};
    for (const Tag& other : *states_.tags) {
        // The tag itself is left out of the comparison, so it can be saved under its own name or
        // with other capitals.
        if (other.id != tag.id && other.name.compare(tag.name, Qt::CaseInsensitive) == 0)
            return Refusal{u"Ийм нэртэй шошго бүртгэлтэй байна."_s, u"tag-name"_s};
    }
    const Tag saved = writer().save(std::move(tag));
    // Set only after a save; on a refusal the caller's id keeps its old value.
    if (id) *id = saved.id;
    return {};
}

void CatalogModule::addBarcodes(const std::vector<std::pair<QString, QString>>& productsAndCodes) {
    // One transaction for all pairs, so that a failure midway doesn't leave part of the codes
    // added.
    database_.transaction([&] {
        for (const auto& [product, code] : productsAndCodes)
            products().addBarcode(product, code);
    });
}

int CatalogModule::changeItems(const QSet<QString>& ids, const ItemChange& change) {
    // A copy, because the saves below change the products that states_ follows while the loop
    // still runs over them.
    const ProductList all = *states_.products;
    ProductWriter& writer = products();
    int saved = 0;
    database_.transaction([&] {
        for (const Product& stored : all) {
            if (!ids.contains(stored.id)) continue;
            Product product = stored;
            change.apply(product);
            // Caught for each item, inside the transaction, so one that can't be saved is reported
            // and the others are still kept. Items that the change leaves as they were count as
            // saved, ids without a product don't: of five ids with one unknown and one failing,
            // the result is 3.
            try {
                if (product != stored) writer.save(product);
                if (change.taxProductCode)
                    writer.setClassification(product.id, {.taxProductCode = change.taxProductCode});
                ++saved;
            } catch (const Failure&) {
                reportFailure(std::current_exception(), u"change "_s + product.id);
            }
        }
    });
    return saved;
}

// The command is taken by value because a reference could dangle once the coroutine waits for the
// server.
Task<ClassificationSuggestion> CatalogModule::suggestClassification(SuggestClassificationCommand command) {
    if (hasPreviewTables(database_)) co_return suggestionByLibrary(database_, command.categoryId);
    const Json answer = co_await api_.get(
        u"/v1/catalog/categories/"_s + pathSegment(command.categoryId) + u"/classification-suggestion"_s,
        ApiActor::owner);
    const auto fields = Fields(answer, {}, Fields::lenient).optionalObject("suggestion");
    if (!fields) co_return ClassificationSuggestion{};
    auto code = fields->optionalText("classification_code");
    // A code of the wrong form is dropped, but the counts are still handed on. An answer without a
    // suggestion gives an empty one, not an error.
    if (code && !isClassificationCode(*code)) code.reset();
    co_return ClassificationSuggestion{code, fields->optionalInteger("items").value_or(0),
                                       fields->optionalInteger("barcoded_items").value_or(0)};
}

// Only a Failure is swallowed, so for whoever awaits this a failed download ends like a successful
// one. Other exceptions pass through.
Task<> CatalogModule::refreshLibrary() {
    try {
        co_await library_.download();
    } catch (const Failure&) {
        // The copy that is here stays good.
    }
}

const Live<QSet<QString>>& CatalogModule::pausedItemsOf(const QString& branchId) {
    const auto read = [branchId](Database& database) { return itemPausesForBranch(database, branchId); };
    // A branch's live set is made when it is first asked for, and later calls get the same one.
    // Callers hold on to the reference, so pausedItems_ has to be a container that doesn't move
    // its values when another branch is added. The reader keeps its own copy of the branch id,
    // since it can run again long after this call.
    return pausedItems_.try_emplace(branchId, database_, read).first->second;
}

std::vector<TillModule> CatalogModule::modules() {
    TillModule catalog{.id = u"catalog"_s, .roots = {{u"/v1/catalog"_s, u"/v1/product-library"_s}}};
    // The handlers capture `this`, so the module has to outlive them. Those for live values are
    // written with `-> auto&`: without it the lambda would return by value and callers would watch
    // a copy instead of the state itself. Answers worked out on the spot are given by value.
    catalog.handlers = {
        answers<CatalogProductsQuery>([this](auto&) -> auto& { return states_.products; }),
        answers<CatalogCategoriesQuery>([this](auto&) -> auto& { return states_.categories; }),
        answers<GoodsIndexQuery>([this](auto&) -> auto& { return states_.goodsIndex; }),
        answers<ActiveDiscountsQuery>([this](auto&) -> auto& { return states_.activeDiscounts; }),
        answers<PausedItemsQuery>([this](auto& query) -> auto& { return pausedItemsOf(query.branchId); }),
        answers<NewItemCodeState>([this](auto&) -> auto& { return newItemCode_; }),
        writes<PauseItemChange>([this](auto& change) { setPaused(database_, change); }),
        answers<SupplierProductsRequest>([this](auto&) { return readSupplierProducts(database_); }),
        answers<LibraryProductQuery>([this](auto& query) { return library_.lookup(query.barcode); }),
        carriesOut<SuggestClassificationCommand>(
            [this](auto command) { return suggestClassification(std::move(command)); }),
        hears<WindowShownEvent>([this](auto) {
            // Kept in a member so that the watch outlasts this handler. Each time it fires, costs_
            // gets a chance to take up what is waiting.
            signIns_ = host_.answer(SignedInStaffQuery{}).watch([this] { costs_.takeAwaited(); });
            return readingAhead_.run(states_.productChanges.readAhead(database_));
        }),
        hears<PullEnded>([this](auto) {
            // Comes before the library's refresh, so the costs don't have to wait for a download.
            costs_.awaitRefused();
            return refreshLibrary();
        }),
        carriesOutAtOnce<QuickAddProductCommand>([this](auto& command) { return quickAdd(command); }),
        writes<UpdateProductCostsChange>([this](auto& change) { return costs_.update(change.costs); }),
        carriesOutAtOnce<SetProductClassificationCommand>([this](auto& command) {
            products().setClassification(
                command.productId,
                {command.classificationCode, command.taxProductCode, command.exciseStampRequired});
        }),
        carriesOutAtOnce<SetCategoryClassificationCommand>([this](auto& command) {
            writer().setCategoryClassification(command.categoryId, command.classificationCode);
        }),
    };
    // A module of its own without roots, yet its handlers work on this same object and its
    // states_.
    TillModule tax{.id = u"tax"_s};
    tax.handlers = {
        answers<TaxCategoriesQuery>([this](auto&) -> auto& { return states_.taxCategories; }),
        answers<NewItemTaxQuery>([this](auto&) { return newItemTax(); }),
        answers<TaxPriceModeQuery>([this](auto&) -> auto& { return states_.taxPriceMode; }),
    };
    // A vector copies out of its initializer list in spite of the moves, so TillModule and the
    // handlers in it have to stay copyable.
    return {std::move(catalog), std::move(tax)};
}

}  // namespace zeq
