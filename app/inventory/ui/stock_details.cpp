/*
 * Shows one product in one storage: its name and place, its total over the storages, its latest
 * movements and a button to correct the amount. setRow() picks the product, and refresh() then
 * reads levels, movements and rights from the desk; the same refresh() runs when stock or the
 * signed-in person changes. The functions at the end build the button that leads to the receiving
 * page and say why it may be blocked.
 */
#include "app/inventory/ui/stock_details.h"

#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/inventory/ui/adjust_dialog.h"
#include "app/inventory/ui/history_window.h"
#include "app/inventory/ui/stock_texts.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/panel_window.h"

namespace zeq {

namespace {

// The limit passed to the movements query, and with it the number of tiles that showMoves() needs;
// the full history has its own window.
constexpr int mostMoves = 40;

/// A category, a branch and its storage.
RowStyle headStyle() {
    RowStyle style = rowStyles::side;
    style.subtitleLines = 5;
    return style;
}

TextRole totalRole(bool isBelow) {
    const auto danger = [](const AppTheme& theme) { return theme.surface.dangerTone.ink; };
    return {.size = 20,
            .weight = TextWeight::heavy,
            .colour = isBelow ? ThemeColour(danger) : ThemeColour(&SurfaceTheme::ink),
            .tabular = true};
}

}  // namespace

// Just the tall layout gets a hero with the quantity and the receive action, so refresh() checks
// hero_ before using it.
StockItemView::StockItemView(const StockDesk& desk, ScreenLayout layout)
    : desk_(desk),
      adjust_(new KitButton(u"stock-edit-amount"_s, u"Тоо засах"_s, KitButtonTone::secondary)),
      refresh_(this, [this] { refresh(); }) {
    adjust_->setIcon(KitIconName::edit);
    // Reads row_ at the time of the press, so it acts on the row set last. It needs a row with
    // both a product and a storage.
    adjust_->whenPressed([this] { return adjustStock(this, desk_, *row_.product, *row_.storage); });
    auto* all = column(this);
    all->gap(12).add(makeHead()).add(makeMoves(), 1).add(adjust_);
    if (layout == ScreenLayout::tall) {
        hero_ = new KitListHero(u"stock-hero"_s, u"Үлдэгдэл"_s);
        hero_->setAction(receiveAction(desk, [this] { leaveWindowOf(this); }));
        all->add(hero_);
    }
    refresh_.watch(desk.host.answer(StockChangesQuery{}));
    refresh_.watch(desk.whoIsSignedIn());
}

QWidget* StockItemView::makeHead() {
    name_ = new RowTile({}, headStyle(), {});
    total_ = new Label({}, totalRole(false));
    total_->setObjectName(u"stock-picked-total"_s);
    auto* line = row();
    line->add(new Label(u"Бүх агуулахад"_s, {.size = 14, .colour = &SurfaceTheme::inkMuted}), 1).add(total_);
    auto* card = new KitCard(KitCardSize::small, u"stock-picked"_s);
    column(card)->insets(14, 10).gap(6).add(name_).add(line);
    return card;
}

QWidget* StockItemView::makeMoves() {
    moveRows_ = column();
    noMoves_ = new Label(u"Хөдөлгөөн бүртгэгдээгүй."_s, {.colour = &SurfaceTheme::inkMuted});
    auto* rows = column();
    rows->add(&moveRows_->gap(2)).add(noMoves_).stretch();
    auto* all = new KitButton(u"stock-moves-all"_s, u"Бүгд"_s, KitButtonTone::quiet);
    all->setCompact(true);
    all->whenPressed([this] { return showStockHistory(this, desk_, *row_.product, *row_.storage); });
    auto* line = row();
    line->gap(8).add(new Label(u"Хөдөлгөөн"_s, {.size = 15, .weight = TextWeight::heavy}));
    // What other tills moved stands in the window behind "Бүгд".
    if (desk_.host.answer(IsStockSharedQuery{}))
        line->add(new Label(u"Энэ касс"_s, {.size = 13, .colour = &SurfaceTheme::inkMuted}));
    line->stretch().add(all);
    auto* card = new KitCard(KitCardSize::small, u"stock-picked-moves"_s);
    column(card)->insets(14, 12).gap(6).add(line).add(new FadingScrollBox(holder(rows)), 1);
    return card;
}

void StockItemView::setRow(const StockRow& row) {
    row_ = row;
    refresh();
}

void StockItemView::refresh() {
    // A watched change can arrive before the first setRow(), when there is nothing to show yet.
    if (!row_.product) return;
    // Figures that came with the row are dropped and summed anew, so a repeated refresh doesn't
    // add to the previous total.
    row_.quantity = row_.total = {};
    for (const StockLevel& level : desk_.inventory.levelsOf({row_.product->id})) {
        if (level.storageId == row_.storage->id) row_.quantity = level.quantity;
        // Levels in storages that the desk no longer knows are left out. With 3 and 5 in known
        // storages and 2 in one that is gone, the total is 8.
        if (desk_.storage(level.storageId)) row_.total += level.quantity;
    }
    const Product& product = *row_.product;
    const QString place =
        row_.category ? row_.category->name + u" · "_s + row_.storage->label : row_.storage->label;
    name_->setContent(
        {.title = product.name,
         .subtitle = place,
         .mark = {.name = product.name, .colourKey = ColourKey(product.categoryId.value_or(product.name))}});
    total_->setText(quantityText(row_.total, product.unit));
    // The danger colour begins below zero; a total of exactly zero keeps the normal ink. The role
    // is set each time so that it also changes back.
    total_->setRole(totalRole(row_.total < Thousandths()));
    showMoves();
    adjust_->setBlocked(desk_.refusal(Permission::inventoryAdjust));
    if (hero_) hero_->setFigure({.value = quantityText(row_.quantity, product.unit)});
}

void StockItemView::showMoves() {
    const auto found =
        desk_.host.answer(StockMovementsQuery{{}, row_.product->id, mostMoves, row_.storage->id});
    // One moment for all tiles, so their times are worded against the same present.
    const Instant moment = now();
    for (size_t place = 0; place < found.size(); ++place) {
        const StockMovement& move = found[place];
        // Tiles are reused by position and created only when the list outgrows them. After 40
        // movements, a product with 12 refills the first 12 tiles and the loop below hides the
        // other 28.
        if (place == moves_.size()) {
            moves_.push_back(new RowTile({}, rowStyles::timeline, {}));
            moveRows_->add(moves_.back());
        }
        // Signs decide the arrow: a delta of -2 points up as goods going out, while zero and above
        // point down as goods coming in.
        const bool isOut = move.delta < Thousandths();
        moves_[place]->setObjectName(u"stock-picked-move-"_s + move.id);
        moves_[place]->setContent({.title = movementText(move),
                                   .subtitle = movementTimeText(move.occurredAt, moment),
                                   .mark = {.icon = isOut ? KitIconName::arrowUp : KitIconName::arrowDown,
                                            .colourKey = ColourKey(isOut ? 0 : 1),
                                            .size = 40},
                                   .value = changeText(move.delta, row_.product->unit)});
    }
    for (size_t place = 0; place < moves_.size(); ++place)
        setShown(moves_[place], place < found.size());
    setShown(noMoves_, found.empty());
}

// The reason for which the menu entry is closed comes first; the person's permission is asked
// about only when the entry is open.
QString receivingRefusal(const StockDesk& desk) {
    const QString closed = desk.host.answer(OpenMenuRefusalQuery{{}, u"stock.receiving"_s});
    return closed.isEmpty() ? desk.refusal(Permission::purchasingWrite) : closed;
}

PanelPrimaryAction* receiveAction(const StockDesk& desk, std::function<void()> leave) {
    auto* receive = new PanelPrimaryAction(u"stock-receive"_s, u"Орлого авах"_s, KitIconName::receiving);
    receive->whenPressed([desk, leave = std::move(leave)] {
        // leave() may close the window that owns this button and so destroy the lambda with its
        // captures. The copy on the stack keeps the desk's references usable for the write that
        // follows.
        const StockDesk here = desk;
        if (leave) leave();
        // Comes after leave(), so the receiving page is requested once the caller has had its
        // chance to close its window.
        here.host.write(OpenMenuChange{{}, u"stock.receiving"_s});
    });
    receive->setBlocked(receivingRefusal(desk));
    return receive;
}

}  // namespace zeq
