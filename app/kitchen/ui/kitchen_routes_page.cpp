/*
 * Edits which station makes each category or product, and stores nothing until save. Choices on
 * the rows go through put into edited_, and routes lays these over the stored ones; the rows, the
 * save state and the saving itself use that merged list. refresh is asked for by each edit and
 * also watches the routes, catalog, branch, staff and printers. It sets stations_ and mayEdit_
 * first, because refreshCategories and refreshProducts read them.
 */
#include "app/kitchen/ui/kitchen_routes_page.h"

#include "app/admin/branch.h"
#include "app/catalog/category_tree.h"
#include "app/catalog/goods_index.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/settings_form.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kitchen/ui/station_row.h"
#include "app/printing/printing.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

constexpr Permission right = Permission::locationsWrite;
const QString noPrinterText = u"Гал тогооны принтер алга"_s;

}  // namespace

// makeCategories and makeProducts run while form_ is initialised and fill other members, among
// them two unique_ptrs. form_ must stay declared after those and after host_: members are
// initialised in declaration order, and a unique_ptr initialised later would lose what was put
// into it.
KitchenRoutesPage::KitchenRoutesPage(KitchenModule& kitchen, const Host& host, QWidget* parent)
    : QWidget(parent),
      kitchen_(kitchen),
      host_(host),
      noPrinters_(new KitMessageBanner(u"kitchen-no-printers"_s)),
      form_(new SettingsForm({makeCategories(), makeProducts()}, {u"kitchen-save"_s, [this] { save(); }})),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"kitchen-routes"_s);
    noPrinters_->setAction(u"kitchen-add-printer"_s, u"Принтер нэмэх"_s, [this] {
        host_.write(OpenMenuChange{{}, u"settings.hardware"_s});
    });
    form_->addNotice(noPrinters_);
    column(this)->add(form_, 1);
    refresh_.watch(kitchen.routes());
    refresh_.watch(host.answer(CatalogCategoriesQuery{}));
    refresh_.watch(host.answer(CatalogProductsQuery{}));
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh_.watch(host.answer(PrintersQuery{}));
    refresh();
}

QWidget* KitchenRoutesPage::makeCategories() {
    all_ = new StationRow(u"kitchen-lacking-name"_s, u"kitchen-lacking"_s);
    all_->setName(u"Цэг сонгоогүй бүх ангилал"_s);
    all_->whenChosen([this](const QString& station) {
        // Each category gets a route of its own: with three lacking, one choice adds three edits.
        for (const QString& id : lacking_)
            put({.categoryId = id, .station = station});
    });
    auto* rows = column();
    categories_ = std::make_unique<KeyedRows<StationRow>>(&rows->gap(8));
    noCategories_ = noteText(u"Ангилал алга"_s);
    return settingsCard(u"Ангилал"_s, {all_, holder(rows), noCategories_}, u"kitchen-categories"_s);
}

QWidget* KitchenRoutesPage::makeProducts() {
    search_ = new ItemSearchBox(u"kitchen-item"_s);
    search_->follow(host_.answer(GoodsIndexQuery{}));
    search_->whenChosen([this](const QString& id) {
        search_->clear();
        addProduct(id);
    });
    auto* rows = column();
    products_ = std::make_unique<KeyedRows<StationRow>>(&rows->gap(8));
    noProducts_ = noteText(u"Тусгай бараа алга"_s);
    noStations_ = noteText(noPrinterText, u"kitchen-item-reason"_s);
    return settingsCard(
        u"Бараагаар"_s,
        {noteText(u"Нэг барааг өөр цэг рүү илгээнэ."_s), search_, noStations_, holder(rows), noProducts_},
        u"kitchen-items"_s);
}

void KitchenRoutesPage::refresh() {
    const auto& branch = host_.answer(CurrentBranchQuery{})->record;
    const auto& printers = *host_.answer(PrintersQuery{});
    const auto refusal = permissionRefusal(host_, right);
    mayEdit_ = !refusal;
    stations_ = stationChoices(printers, routes());
    form_->setCaption((branch ? branch->name + u" · "_s : QString()) +
                      u"Ангилал, бараа бүр аль цэг рүү очихыг сонгоно."_s);
    QStringList silent;
    for (const StationChoice& station : stations_) {
        if (!station.hasPrinter) silent << station.name;
    }
    const bool hasPrinter = std::ranges::any_of(stations_, &StationChoice::hasPrinter);
    // Three cases: stations without a printer are named; if none is silent and one has a printer,
    // the text is empty; if neither holds, there are no stations at all.
    noPrinters_->setText(!silent.isEmpty() ? silent.join(u", "_s) + u": энэ кассанд принтер алга"_s
                         : hasPrinter ? QString()
                                      : noPrinterText,
                         Tone::care);
    refreshCategories();
    refreshProducts();
    search_->setEnabled(mayEdit_ && !stations_.empty());
    setShown(noStations_, stations_.empty());
    // The merged list is compared with the stored one, not the number of edits, so edits that
    // change nothing in the end leave nothing to save. Without a branch there is no saving either.
    form_->setSavable(branch && !sameRoutes(routes(), *kitchen_.routes()), refusal.value_or(QString()));
}

// Works on a copy, so the stored routes stay untouched until save. Edits are applied in the order
// they were made.
std::vector<KitchenRoute> KitchenRoutesPage::routes() const {
    std::vector<KitchenRoute> routes = *kitchen_.routes();
    for (const KitchenRoute& edited : edited_)
        putRoute(routes, edited);
    return routes;
}

void KitchenRoutesPage::refreshCategories() {
    const auto& all = *host_.answer(CatalogCategoriesQuery{});
    const std::vector<KitchenRoute> routes = this->routes();
    const KitchenStations cooks = kitchenStations(routes, all);
    std::vector<CategoryTreeEntry> entries = flattenCategoryTree(all);
    // An inactive category stays in the list while it has a station, so that its route can still
    // be seen and changed.
    std::erase_if(entries, [&](const CategoryTreeEntry& entry) {
        return !entry.category.active && !cooks.ofCategories.contains(entry.category.id);
    });
    QStringList ids;
    for (const CategoryTreeEntry& entry : entries)
        ids << entry.category.id;
    categories_->set(ids, [this](const QString& id) {
        const QString key = u"kitchen-category-"_s + id;
        auto* row = new StationRow(key + u"-name"_s, key);
        row->whenChosen([this, id](const QString& station) { put({.categoryId = id, .station = station}); });
        return row;
    });
    lacking_.clear();
    for (const CategoryTreeEntry& entry : entries) {
        if (entry.depth == 1 && cooks.ofCategory(entry.category.id).isEmpty()) lacking_ << entry.category.id;
        StationRow* row = categories_->at(entry.category.id);
        // The parent's station is what the row falls back to. With the parent at "Bar" the first
        // option reads "Дээд ангиллаар · Bar"; with none above it reads "Илгээхгүй".
        const QString above = cooks.ofCategory(entry.category.parentId);
        row->setName(entry.category.name, entry.depth);
        row->setStations(stations_, stationOfCategory(routes, entry.category.id),
                         above.isEmpty() ? u"Илгээхгүй"_s : u"Дээд ангиллаар · "_s + above);
        row->setEnabled(mayEdit_);
    }
    all_->setStations(stations_, {}, u"Сонгоогүй"_s);
    all_->setEnabled(mayEdit_);
    // Once gone it comes back only behind a save: it would move the rows below under the finger.
    const bool isWanted =
        sameRoutes(routes, *kitchen_.routes()) ? lacking_.size() > 1 : !lacking_.empty() && !all_->isHidden();
    // With nothing edited, three lacking categories show the row and a single one doesn't. Once
    // there are changes, a visible row stays down to the last lacking category and goes when none
    // is left; it can return only when the merged routes equal the stored ones again. isHidden
    // asks about the row itself, so a page that isn't on screen doesn't make it count as gone.
    setShown(all_, isWanted && !stations_.empty());
    setShown(noCategories_, entries.empty());
}

void KitchenRoutesPage::refreshProducts() {
    QStringList ids;
    const std::vector<KitchenRoute> routes = this->routes();
    for (const KitchenRoute& route : routes) {
        if (route.productId) ids << *route.productId;
    }
    products_->set(ids, [this](const QString& id) {
        const QString key = u"kitchen-item-"_s + id;
        auto* row = new StationRow(key + u"-name"_s, key + u"-station"_s);
        row->whenChosen([this, id](const QString& station) { put({.productId = id, .station = station}); });
        // Removal is an edit as well: a route with no station, which is stored only with save.
        row->setRemove(key + u"-remove"_s, [this, id] { put({.productId = id}); });
        return row;
    });
    const ProductList& products = *host_.answer(CatalogProductsQuery{});
    for (const QString& id : ids) {
        const Product* product = products.find(id);
        // A product that the catalog doesn't have shows its id, so that its route can still be
        // recognised and removed.
        products_->at(id)->setName(product ? product->name : id);
        // The empty last argument leaves out the option for no station: a product listed here is
        // freed by its remove button instead.
        products_->at(id)->setStations(stations_, stationOfProduct(routes, id), {});
        products_->at(id)->setEnabled(mayEdit_);
    }
    setShown(noProducts_, ids.isEmpty());
}

void KitchenRoutesPage::put(const KitchenRoute& route) {
    edited_.push_back(route);
    refresh_.ask();
}

// It begins where it goes already: only what differs has to be changed.
void KitchenRoutesPage::addProduct(const QString& id) {
    const Product* product = host_.answer(CatalogProductsQuery{})->find(id);
    // The check for stations also guards front() below, which needs at least one.
    if (!product || stations_.empty()) return;
    const KitchenStations cooks = kitchenStations(routes(), *host_.answer(CatalogCategoriesQuery{}));
    const QString station = cooks.of(*product);
    put({.productId = id, .station = station.isEmpty() ? stations_.front().name : station});
}

void KitchenRoutesPage::save() {
    kitchen_.saveRoutes(routes());
    // Cleared only after routes() has been read, as the merge needs the edits.
    edited_.clear();
    refresh_.ask();
    showNotice(this, u"Хадгаллаа"_s, {.key = u"kitchen-saved"_s});
}

}  // namespace zeq
