/*
 * Offers the dishes of a menu by category, by search and by scanned code, and hands the chosen one
 * on with the typed count. `DishCategoryList` shows the categories and reports a choice;
 * `DishMenu::setCategory` takes one and fills the grid. Both work out the shown category with the
 * same helpers, so they agree when a category disappears. Tiles, search and codes that were asked
 * for all end in `DishMenu::take`. Shelves, prices, stations and sold-out dishes are watched, and
 * a change in them runs `refresh`.
 */
#include "app/sale/ui/dish_menu.h"

#include <QScrollBar>

#include "app/catalog/goods_index.h"
#include "app/checkout/ui/take_goods.h"
#include "app/checkout/ui/unsold_codes.h"
#include "app/core/literals.h"
#include "app/core/search_words.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/pickers/typed_count.h"
#include "app/kit/rows/row_tile.h"
#include "app/kitchen/kitchen.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/dish_grid.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

constexpr double tileHeight = 104, leastTile = 120, gap = 10;

/// A short menu stands whole behind the first one.
std::vector<ProductCategory> menuOf(const ItemShelves& shelves) {
    std::vector<ProductCategory> categories = shelves.filled();
    // The entry for everything has an empty id. With a single category it would show the same
    // dishes twice, so it is left out.
    if (categories.size() > 1) categories.insert(categories.begin(), {.name = u"Бүгд"_s});
    return categories;
}

/// The category that shows while `chosen` isn't there (any more). Empty: there are none.
QString shownCategory(const std::vector<ProductCategory>& categories, const QString& chosen) {
    // An empty `chosen` is found as long as the entry for everything is there. With one category
    // it isn't, and the first one shows.
    const bool isThere = std::ranges::find(categories, chosen, &ProductCategory::id) != categories.end();
    if (isThere) return chosen;
    return categories.empty() ? QString() : categories.front().id;
}

RowStyle entryStyle() {
    RowStyle style = rowStyles::list;
    style.titleSize = 15;
    style.radius = 12;
    style.selection = RowSelection::accent;
    return style;
}

}  // namespace

DishCategoryList::DishCategoryList(const QString& prefix, const Host& host, QWidget* header, QWidget* parent)
    : QWidget(parent), prefix_(prefix), host_(host), rows_(column()), refresh_(this, [this] { refresh(); }) {
    rows_->gap(6);
    auto* list = new ScrollBox(holder(&column()->add(rows_).stretch()));
    list->setObjectName(prefix + u"-categories"_s);
    auto* all = column(this);
    all->gap(6);
    if (header) all->add(header);
    all->add(list, 1);
    watchShelves(refresh_, host);
    refresh();
}

void DishCategoryList::setCategory(const QString& id) {
    category_ = id;
    refresh();
}

void DishCategoryList::refresh() {
    const auto categories = menuOf(shelvesOf(host_));
    const QString shown = shownCategory(categories, category_);
    // Tiles are reused and never deleted. If 5 categories become 3, the loop still runs to 5 and
    // hides the last two.
    for (size_t i = 0; i < std::max(categories.size(), tiles_.size()); ++i) {
        if (i == tiles_.size()) {
            tiles_.push_back(new RowTile({}, entryStyle(), {}));
            rows_->add(tiles_.back());
        }
        RowTile* tile = tiles_[i];
        setShown(tile, i < categories.size());
        if (i >= categories.size()) continue;
        // Copied, because the press comes long after `categories` is gone. The handler is set anew
        // each time, as the tile may stand for another category now.
        const QString id = categories[i].id;
        tile->setObjectName(prefix_ + u"-category-"_s + (id.isEmpty() ? u"all"_s : id));
        tile->setContent({.title = categories[i].name});
        tile->setSelected(id == shown);
        tile->whenPressed([this, id] {
            if (chosen_) chosen_(id);
        });
    }
    // The arrows lead through them: by Tab the menu isn't twenty presses away. One that has just gone had the
    // focus no longer.
    const bool hasFocus = std::ranges::any_of(tiles_, &RowTile::hasFocus);
    // Only one tile is a Tab stop: the one with the focus, or else the one that is shown as
    // chosen.
    for (size_t i = 0; i < categories.size(); ++i) {
        const bool isStop = hasFocus ? tiles_[i]->hasFocus() : categories[i].id == shown;
        tiles_[i]->setFocusPolicy(isStop ? Qt::TabFocus : Qt::NoFocus);
    }
}

DishMenu::DishMenu(const QString& prefix, Host& host, std::function<void(const Product&, int)> take,
                   QWidget* parent)
    : QWidget(parent),
      prefix_(prefix),
      host_(host),
      take_(std::move(take)),
      search_(new ItemSearchBox(u"sell"_s)),
      count_(new TypedCount(search_)),
      grid_(new DishGrid(prefix, [this](int place) { this->take(grid_->dish(place).product->id); })),
      scroll_(new ScrollBox(grid_)),
      empty_(paragraph(u"Энэ ангилалд бараа алга."_s, {.size = 16, .colour = &SurfaceTheme::inkMuted},
                       Qt::AlignHCenter)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(prefix + u"-menu"_s);
    scroll_->setObjectName(prefix + u"-dishes"_s);
    whenReshaped(this, [this] { arrangeTiles(); });
    arrangeTiles();
    // Holding a tile opens its menu, for sold-out dishes as well: that is how they come back on
    // sale.
    grid_->whenPartHeld([this](int place) { menu_.run([this, place] { return openMenu(place); }); });
    search_->follow(host.answer(GoodsIndexQuery{}));
    search_->whenChosen([this](const QString& id) { this->take(id); });
    // An unknown code is tried as a stamp first. Otherwise the cashier hears and reads that
    // nothing was added, with the reason if the dish is sold out, and `askForNew` looks whether
    // the goods have just been created. While that runs, another code isn't asked for, but the
    // same code again counts as one more piece.
    search_->whenUnknown([this](const QString& code) {
        if (takeStamp(this, host_, code)) return clearSearch();
        const QString why = soldOutText(code);
        QApplication::beep();
        showNotice(this, u"Бараа нэмэгдсэнгүй: "_s + (why.isEmpty() ? code : why), {.isError = true});
        const bool isAsked = asking_.run([this, code] { return askForNew(code); });
        // Another piece of what the server is being asked for.
        if (!isAsked && code == asked_) ++more_;
    });
    // It was in sight as long as nothing else came.
    connect(search_, &ItemSearchBox::leftBehind, this,
            [&host](const QString& code) { noteUnsoldCode(host, code); });
    search_->setAbsence([this](const QString& text) { return soldOutText(text); });
    // It takes the place of the scroll box when the category is empty, so it has to fill the same
    // room.
    empty_->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    column(this)->gap(12).add(&row()->gap(8).add(count_).add(search_, 1)).add(scroll_, 1).add(empty_, 1);
    watchShelves(refresh_, host);
    refresh_.watch(host.answer(TaxCategoriesQuery{}));
    refresh_.watch(host.answer(TaxPriceModeQuery{}));
    refresh_.watch(host.answer(SoldOutItemsQuery{}));
    refresh_.watch(host.answer(KitchenStationsQuery{}));
    refresh();
}

// Tiles grow with the texts on them.
void DishMenu::arrangeTiles() {
    const Look& look = lookOf(this);
    // Three tiles in a row need 360 units at a text scale of 1, and 540 at 1.5; below that there
    // are two. The height grows likewise, from 104 to 156.
    const bool hasRoom = look.units(width()) >= 3 * leastTile * look.textScale;
    grid_->setTiles(hasRoom ? 3 : 2, tileHeight * look.textScale, gap);
}

void DishMenu::beginAnew() {
    clearSearch();
    count_->take();
}

void DishMenu::clearSearch() {
    search_->forgetUnknown();
    search_->setText({});
}

void DishMenu::setCategory(const QString& id) {
    // Choosing the same category again keeps the place scrolled to; only another one starts at the
    // top.
    if (id == category_) return;
    category_ = id;
    refresh();
    scroll_->verticalScrollBar()->setValue(0);
}

// The grid still points to products of the old shelves until `setDishes` gives it new ones. `old`
// keeps them alive to the end of the function.
void DishMenu::refresh() {
    // The grid lets go of them first.
    const ItemShelves old = std::exchange(shelves_, shelvesOf(host_));
    const QSet<QString>& gone = *host_.answer(SoldOutItemsQuery{});
    const KitchenStations stations = *host_.answer(KitchenStationsQuery{});
    const PriceRules rules{.taxMode = *host_.answer(TaxPriceModeQuery{}),
                           .taxes = *host_.answer(TaxCategoriesQuery{})};
    std::vector<const Product*> dishes = shelves_.in(shownCategory(menuOf(shelves_), category_));
    setShown(scroll_, !dishes.empty());
    setShown(empty_, dishes.empty());
    // The grid calls this long after `refresh` has returned, so stations, rules and sold-out ids
    // are captured as copies. They stay as they were until the next refresh.
    grid_->setDishes(std::move(dishes), [stations, rules, gone](const Product& product) {
        return DishGrid::Dish{&product, stations.of(product), unitPriceText(product, rules),
                              gone.contains(product.id)};
    });
    // Sold-out dishes are kept out of the search, and `soldOutText` tells why one isn't found.
    search_->setOffered([gone](const IndexedItem& item) { return item.offered && !gone.contains(item.id); });
}

QString DishMenu::soldOutText(const QString& text) const {
    const SearchWords words(text);
    const QSet<QString>& gone = *host_.answer(SoldOutItemsQuery{});
    for (const QString& id : gone) {
        const Product* dish = shelves_.products().find(id);
        // Words may fit the name, but a code has to equal the SKU or a barcode in full. An empty
        // text means no dish, and neither does one that is no longer active.
        const bool isMeant = dish && dish->active && !words.isEmpty() &&
                             (words.fit(dish->name) || dish->sku == text || dish->barcodes.contains(text));
        if (isMeant) return dish->name + u": дууссан"_s;
    }
    return {};
}

Task<> DishMenu::askForNew(QString code) {
    // Set before the wait, because scans that come during it are compared with `asked_` and
    // counted in `more_`.
    asked_ = code;
    more_ = 0;
    co_await hearOfNewGoods(host_);
    const Product* found = soldWithCode(*host_.answer(CatalogProductsQuery{}), code);
    // Much may have happened during the wait. If the search no longer holds this unknown code, the
    // goods aren't added behind the cashier's back.
    if (!found || search_->unknownCode() != code) co_return;
    showNotice(this, {});
    // `take` looks in `shelves_`, which may not have the new goods yet, so they are refreshed
    // first.
    const QString id = found->id;
    refresh();
    // The first scan is in the typed count, the later ones in `more_`: a count of 1 and two more
    // scans make 3, which `take` then reads.
    count_->set(count_->take() + more_);
    take(id);
}

void DishMenu::take(const QString& id) {
    const Product* product = shelves_.products().find(id);
    // Checked before the count is taken, so a refused dish doesn't use it up.
    if (!product || host_.answer(SoldOutItemsQuery{})->contains(id)) return;
    search_->setText({});
    // The receiver gets a copy, as `product` points into the shelves, which a refresh replaces.
    take_(Product(*product), count_->take());
}

Task<> DishMenu::openMenu(int place) {
    // Copied before the dialog: while it is open a refresh may replace the shelves and put another
    // dish at `place`.
    const Product dish = *grid_->dish(place).product;
    const bool isGone = grid_->dish(place).isSoldOut;
    std::vector<DialogChoice> choices{{prefix_ + (isGone ? u"-dish-resume"_s : u"-dish-sold-out"_s),
                                       isGone ? u"Дахин зарах"_s : u"Дууссан болгох"_s},
                                      {prefix_ + u"-dish-menu-cancel"_s, u"Болих"_s}};
    const auto chosen = co_await choose(this, prefix_ + u"-dish-menu"_s, dish.name, std::move(choices));
    // 0 is the first choice, the change itself; with any other answer nothing is written.
    if (chosen != 0) co_return;
    // Turns round the state that the dialog was opened with, so the result is what the pressed
    // button said, even if the dish changed meanwhile.
    host_.write(SetItemSoldOutChange{{}, dish.id, !isGone});
    // Another waiter may be taking an order for it.
    background(u"tell that a dish is sold out"_s, host_.carryOut(PushNowCommand()));
}

}  // namespace zeq
