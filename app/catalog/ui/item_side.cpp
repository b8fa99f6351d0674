/*
 * Builds the cards beside the list for the picked item: its name, its figures and its latest stock
 * moves. Prices and markup come ready from the row, while stock and moves are asked from the host
 * on each call, so the cards show one moment and have to be built again to change. Without the
 * right to read the stock, the figure becomes a dash and the card of moves is left out.
 */
#include "app/catalog/ui/item_side.h"

#include "app/catalog/ui/item_cards.h"
#include "app/core/date_range.h"
#include "app/core/text.h"
#include "app/inventory/stock.h"
#include "app/kit/layout/surface.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

bool maySeeStock(const CatalogDesk& desk) {
    return !permissionRefusal(desk.host, Permission::inventoryRead);
}

QString stockText(const CatalogDesk& desk, const Product& product) {
    // The right is checked before the host is asked. A dash means not counted or not allowed; a
    // tracked item without any levels still shows a number.
    if (!product.trackStock || !maySeeStock(desk)) return u"—"_s;
    Thousandths sum;
    // Adds up the levels in the answer: 2.5 in one and 1 in another give 3.5.
    for (const StockLevel& level : desk.host.answer(StockOfItemQuery{{}, product.id}))
        sum += level.quantity;
    return quantityText(sum, product.unit);
}

QWidget* facts(const CatalogDesk& desk, const ItemRow& row) {
    auto* card = new KitCard(KitCardSize::small, u"items-picked-facts"_s);
    column(card)
        ->insets(14, 6)
        .add(statTile(KitIconName::payment, u"Кассын үнэ"_s, formatMoney(row.price)))
        .add(statTile(KitIconName::stock, u"Үлдэгдэл"_s, stockText(desk, *row.product)))
        .add(statTile(KitIconName::report, u"Ашиг"_s,
                      row.markup ? formatPercent(*row.markup) + u" %"_s : u"—"_s));
    return card;
}

QWidget* moves(const CatalogDesk& desk, const Product& product) {
    auto* rows = column();
    const auto latest = desk.host.answer(StockMovementsQuery{{}, product.id});
    for (const StockMovement& move : latest) {
        // Moves made by an order get the sales icon, any other source the stock icon.
        const bool isSale = move.source == MovementSource::order;
        rows->add(statTile(isSale ? KitIconName::sell : KitIconName::stock, labelOf(move.source),
                           changeText(move.delta, product.unit),
                           formatSlashDate(businessDay(move.occurredAt))));
    }
    if (latest.empty()) rows->add(new Label(u"Хөдөлгөөн алга"_s, {.colour = &SurfaceTheme::inkMuted}));
    auto* title = row();
    title->gap(8).add(new Label(u"Сүүлийн хөдөлгөөн"_s, {.size = 15, .weight = TextWeight::heavy}));
    // With shared stock, the title adds that the moves are those of this till.
    if (desk.host.answer(IsStockSharedQuery{}))
        title->add(new Label(u"Энэ касс"_s, {.size = 13, .colour = &SurfaceTheme::inkMuted}));
    auto* card = new KitCard(KitCardSize::small, u"items-picked-moves"_s);
    // The scroll box takes the spare height, so a long list scrolls under a title that stays in
    // place.
    column(card)->insets(14, 12).gap(6).add(&title->stretch()).add(new FadingScrollBox(holder(rows)), 1);
    return card;
}

}  // namespace

// The row's product must not be null. The caller gets the widgets in the order from top to bottom
// and has to place them.
std::vector<QWidget*> itemDetails(const CatalogDesk& desk, const ItemRow& row) {
    const Product& product = *row.product;
    std::vector<QWidget*> details{pickedItemCard({.name = product.name,
                                                  .code = product.sku,
                                                  .category = row.category,
                                                  .colourKey = product.categoryId.value_or(QString()),
                                                  .active = product.active}),
                                  facts(desk, row)};
    if (maySeeStock(desk)) details.push_back(moves(desk, product));
    return details;
}

}  // namespace zeq
