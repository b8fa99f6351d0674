/*
 * Pairs the id of each catalogue page with a function that builds it, so no page is constructed
 * while the list is put together.
 */
#include "app/catalog/ui/catalog_pages.h"

#include "app/catalog/ui/barcodes_page.h"
#include "app/catalog/ui/categories_page.h"
#include "app/catalog/ui/classification_page.h"
#include "app/catalog/ui/discounts_page.h"
#include "app/catalog/ui/items_page.h"
#include "app/catalog/ui/starter_page.h"
#include "app/catalog/ui/tags_page.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

template <class Page>
ModulePage page(const QString& id, const CatalogDesk& desk) {
    // The desk is captured by copy because the function runs later, when the reference may have
    // ended. The copy still refers to the same module and host, which must outlive it.
    return {id, [desk](QWidget* parent) { return new Page(desk, parent); }};
}

}  // namespace

std::vector<ModulePage> catalogPages(const CatalogDesk& desk) {
    return {page<ItemsPage>(u"catalog.items"_s, desk),
            page<CategoriesPage>(u"catalog.categories"_s, desk),
            page<TagsPage>(u"catalog.tags"_s, desk),
            page<BarcodesPage>(u"catalog.barcodes"_s, desk),
            page<DiscountsPage>(u"catalog.discountRules"_s, desk),
            page<ClassificationPage>(u"fiscal.buna"_s, desk),
            page<StarterPage>(u"settings.starterCategories"_s, desk)};
}

}  // namespace zeq
