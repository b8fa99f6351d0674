/*
 * Shows the goods of the chosen category as tiles and passes a tapped product on. A change of the
 * shelves or taxes runs refresh(), which rebuilds a small catalogue at once and leaves a large one
 * to renew(), where a worker picks the goods. Both paths end in showItems(). The grid keeps bare
 * pointers to products, so old shelves must live until it has its new ones.
 */
#include "app/sale/ui/item_browser.h"

#include <QScrollBar>

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/motion/entrance.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/item_grid.h"

namespace zeq {

namespace {

// In the look's units, like the sizes below; arrange() converts the viewport's pixels to them.
constexpr double gap = 12;
/// Name and price still fit.
constexpr double lowestTile = 76, narrowestTile = 140;

struct Board {
    int columns;
    /// That fill the height.
    int rows;
};
// A row of n tiles has n - 1 gaps, so one gap is added to the width before dividing. At 800 units
// and text scale 1 that is 812 / 152, so 5 columns, with 5 rows. At scale 1.5 it is 812 / 222, so
// 3 columns, with 4 rows.
Board boardFor(const Look& look, double width) {
    if (look.layout() == ScreenLayout::tall) return {2, 3};
    // Large texts need larger tiles.
    const int fitting = int((width + gap) / (narrowestTile * look.textScale + gap));
    return {std::clamp(fitting, 2, 6), std::max(2, qCeil(5 / look.textScale))};
}

}  // namespace

ItemBrowser::ItemBrowser(const Host& host, std::function<void(const Product&)> take, QWidget* parent)
    : QWidget(parent),
      host_(host),
      take_(std::move(take)),
      categories_(new KitSegmentedChoice(u"sell-categories"_s)),
      grid_(new ItemGrid([this](int place) { this->take(place); })),
      scroll_(new ScrollBox(grid_)),
      empty_(paragraph(u"Энэ ангилалд бараа алга."_s, {.size = 16, .colour = &SurfaceTheme::inkMuted},
                       Qt::AlignHCenter)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"sell-browser"_s);
    categories_->whenChosen([this](int place) { choose(place); });
    empty_->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    // The scroll area and the empty text share the same stretch, as showItems() shows one of them
    // at a time.
    column(this)->gap(gap).add(scrollingChoice(categories_)).add(scroll_, 1).add(empty_, 1);
    watchShelves(refresh_, host);
    refresh_.watch(host.answer(TaxCategoriesQuery{}));
    refresh_.watch(host.answer(TaxPriceModeQuery{}));
    refresh();
}

void ItemBrowser::refresh() {
    // Its first goods come with it.
    if (grid_->partCount() > 0 && host_.answer(CatalogProductsQuery{})->size() > manyProducts) {
        // A renew() that is under way sees the flag at its next round, so several changes in a row
        // lead to one more round rather than to workers side by side.
        isOld_ = true;
        if (!flows_.anyRunning()) flows_.start(renew(), u"show the goods"_s);
        return;
    }
    // The grid lets go of them first.
    const ItemShelves old = std::exchange(shelves_, shelvesOf(host_));
    showCategories();
    showCategory(false);
}

Task<> ItemBrowser::renew() {
    // The flag is cleared before the shelves are read. A change during the worker's run sets it
    // again and brings another round.
    while (std::exchange(isOld_, false)) {
        const ItemShelves shelves = shelvesOf(host_);
        const QString category = category_;
        // The worker gets copies and touches no member. The local shelves also keep the goods
        // behind the returned pointers while this waits.
        auto work = [shelves, category] { return shelves.in(category); };
        std::vector<const Product*> items = co_await onWorker(std::move(work));
        // choose() has shown another category meanwhile, and these goods would replace it.
        if (category != category_) {
            isOld_ = true;
            continue;
        }
        // The old shelves live to the end of this round, after showItems() has given the grid its
        // new pointers.
        const ItemShelves old = std::exchange(shelves_, shelves);
        showCategories();
        showItems(std::move(items), false);
    }
}

// Option 0 stands for everything, so the first category is option 1. A chosen category that no
// longer exists leaves -1, with nothing selected.
void ItemBrowser::showCategories() {
    std::vector<ChoiceOption> options{{u"sell-category-all"_s, u"Бүгд"_s}};
    int selected = category_.isEmpty() ? 0 : -1;
    for (const ProductCategory& category : shelves_.categories()) {
        if (category.id == category_) selected = int(options.size());
        options.push_back({u"sell-category-"_s + category.id, category.name});
    }
    categories_->setOptions(std::move(options));
    categories_->setSelected(selected);
}

void ItemBrowser::showCategory(bool plays) {
    showItems(shelves_.in(category_), plays);
}

void ItemBrowser::showItems(std::vector<const Product*> items, bool plays) {
    const bool isEmpty = items.empty();
    // The rules are copied into the price function, because the grid calls it later, when a tile
    // shows.
    const PriceRules rules{.taxMode = *host_.answer(TaxPriceModeQuery{}),
                           .taxes = *host_.answer(TaxCategoriesQuery{})};
    grid_->setItems(
        std::move(items), [this](const Product& product) { return shelves_.shelfOf(product); },
        [rules](const Product& product) { return priceLabel(product, rules); }, plays);
    setShown(scroll_, !isEmpty);
    setShown(empty_, isEmpty);
}

// The reverse of showCategories(): place 3 is categories()[2]. Tapping the chosen category again
// returns early and keeps the scroll position.
void ItemBrowser::choose(int place) {
    const QString category = place == 0 ? QString() : shelves_.categories()[size_t(place - 1)].id;
    if (category == category_) return;
    category_ = category;
    categories_->setSelected(place);
    scroll_->verticalScrollBar()->setValue(0);
    showCategory(true);
}

void ItemBrowser::take(int place) {
    // Taking it may bring another catalogue, and other tiles.
    const Product product = *grid_->item(place).product;
    const QString colour = grid_->item(place).shelf;
    // The flight starts before take_ is called, while the tile is still in its place.
    if (cart_) {
        flyToTarget({grid_, place}, cart_,
                    {.name = product.name, .colourKey = colour.isEmpty() ? product.name : colour});
    }
    take_(product);
}

// With 600 units of height and 5 rows, 588 remain, less 4 gaps of 12, so each tile gets 108. Below
// the lowest height the tiles stop shrinking and the board grows taller than the view.
void ItemBrowser::arrange() {
    const Look& look = lookOf(this);
    const Board board = boardFor(look, look.units(double(scroll_->viewport()->width())));
    // The board keeps some room for the shadows at its edges.
    const double height = look.units(double(scroll_->viewport()->height())) - gap;
    const double tile = (height - (board.rows - 1) * gap) / board.rows;
    grid_->setTiles(board.columns, std::max(tile, lowestTile * look.textScale), gap);
}

void ItemBrowser::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    arrange();
}

bool ItemBrowser::event(QEvent* event) {
    const bool result = QWidget::event(event);
    if (event->type() == lookChangeEvent() || event->type() == QEvent::LayoutRequest) arrange();
    return result;
}

}  // namespace zeq
