#include "app/inventory/ui/stock_details.h"

#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/inventory/ui/stock_texts.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

namespace {

constexpr int mostMoves = 40;

QWidget* head(const StockRow& row) {
    const QString place =
        row.category ? row.category->name + u" · "_s + row.storage->label : row.storage->label;
    auto* all = new KitCard(KitCardSize::small, u"stock-picked"_s);
    auto* total = new Label(quantityText(row.total, row.product->unit),
                            {.size = 20,
                             .weight = TextWeight::heavy,
                             .colour = row.total < Thousandths() ? ThemeColour([](const AppTheme& theme) {
                                 return theme.surface.dangerTone.ink;
                             })
                                                                 : ThemeColour(&SurfaceTheme::ink),
                             .tabular = true});
    total->setObjectName(u"stock-picked-total"_s);
    auto* line = zeq::row();
    line->add(new Label(u"Бүх агуулахад"_s, {.size = 14, .colour = &SurfaceTheme::inkMuted}), 1).add(total);
    RowStyle style = rowStyles::side;
    // A category, a branch and its storage.
    style.subtitleLines = 5;
    const QString colour = row.product->categoryId.value_or(row.product->name);
    column(all)
        ->insets(14, 10)
        .gap(6)
        .add(new RowTile({}, style,
                         {.title = row.product->name,
                          .subtitle = place,
                          .mark = {.name = row.product->name, .colourKey = ColourKey(colour)}}))
        .add(line);
    return all;
}

std::vector<StockMovement> latestMoves(const StockDesk& desk, const StockRow& row) {
    return desk.host.answer(StockMovementsQuery{{}, row.product->id, mostMoves, row.storage->id});
}

QWidget* moves(const StockDesk& desk, const StockRow& row, const StockItemActions& actions) {
    auto* rows = column();
    rows->gap(2);
    const auto found = latestMoves(desk, row);
    const Instant moment = now();
    for (const StockMovement& move : found) {
        const bool isOut = move.delta < Thousandths();
        rows->add(new RowTile(u"stock-picked-move-"_s + move.id, rowStyles::timeline,
                              {.title = movementText(move),
                               .subtitle = movementTimeText(move.occurredAt, moment),
                               .mark = {.icon = isOut ? KitIconName::arrowUp : KitIconName::arrowDown,
                                        .colourKey = ColourKey(isOut ? 0 : 1),
                                        .size = 40},
                               .value = changeText(move.delta, row.product->unit)}));
    }
    if (found.empty())
        rows->add(new Label(u"Хөдөлгөөн бүртгэгдээгүй."_s, {.colour = &SurfaceTheme::inkMuted}));
    rows->stretch();
    auto* all = new KitButton(u"stock-moves-all"_s, u"Бүгд"_s, KitButtonTone::quiet);
    all->setCompact(true);
    all->whenPressed([open = actions.showHistory, product = *row.product, storage = *row.storage] {
        open(product, storage);
    });
    auto* line = zeq::row();
    line->gap(8).add(new Label(u"Хөдөлгөөн"_s, {.size = 15, .weight = TextWeight::heavy}));
    // What other tills moved stands in the window behind "Бүгд".
    if (desk.host.answer(IsStockSharedQuery{}))
        line->add(new Label(u"Энэ касс"_s, {.size = 13, .colour = &SurfaceTheme::inkMuted}));
    line->stretch().add(all);
    auto* card = new KitCard(KitCardSize::small, u"stock-picked-moves"_s);
    column(card)->insets(14, 12).gap(6).add(line).add(new FadingScrollBox(holder(rows)), 1);
    return card;
}

QWidget* adjustButton(const StockDesk& desk, const StockRow& row, const StockItemActions& actions) {
    auto* button = new KitButton(u"stock-edit-amount"_s, u"Тоо засах"_s, KitButtonTone::secondary);
    button->setIcon(KitIconName::edit);
    button->setBlocked(desk.refusal(Permission::inventoryAdjust));
    button->whenPressed([adjust = actions.adjust, product = *row.product, storage = *row.storage] {
        adjust(product, storage);
    });
    return button;
}

/// A product in a storage as it is now, for a window that stays open while stock moves.
class StockItemView : public QWidget {
  public:
    StockItemView(const StockDesk& desk, StockRow row, StockItemActions actions, std::function<void()> close)
        : desk_(desk),
          row_(std::move(row)),
          actions_(std::move(actions)),
          parts_(column()),
          hero_(new KitListHero(u"stock-hero"_s, u"Үлдэгдэл"_s)),
          refresh_(this, [this] { refresh(); }) {
        hero_->setAction(receiveAction(desk, std::move(close)));
        column(this)->gap(12).add(&parts_->gap(12)).add(hero_);
        refresh_.watch(desk.host.answer(StockChangesQuery{}));
        refresh_.watch(desk.whoIsSignedIn());
        refresh();
    }

  private:
    void refresh() {
        row_.quantity = row_.total = {};
        for (const StockLevel& level : desk_.inventory.levelsOf({row_.product->id})) {
            if (level.storageId == row_.storage->id) row_.quantity = level.quantity;
            if (desk_.storage(level.storageId)) row_.total += level.quantity;
        }
        // What is sold of other goods mustn't take a button from under somebody's finger.
        Shown now{row_.quantity, row_.total, latestMoves(desk_, row_),
                  desk_.refusal(Permission::inventoryAdjust)};
        if (shown_ == now) return;
        shown_ = std::move(now);
        for (QWidget* part : made_)
            part->deleteLater();
        made_ = stockDetails(desk_, row_, actions_);
        for (QWidget* part : made_)
            parts_->add(part);
        hero_->setFigure({.value = quantityText(row_.quantity, row_.product->unit)});
    }

    struct Shown {
        Thousandths quantity, total;
        std::vector<StockMovement> moves;
        QString refusal;
        bool operator==(const Shown&) const = default;
    };

    const StockDesk desk_;
    StockRow row_;
    std::optional<Shown> shown_;
    const StockItemActions actions_;
    Box* parts_;
    std::vector<QWidget*> made_;
    KitListHero* hero_;
    Refresh refresh_;
};

}  // namespace

std::vector<QWidget*> stockDetails(const StockDesk& desk, const StockRow& row,
                                   const StockItemActions& actions) {
    return {head(row), moves(desk, row, actions), adjustButton(desk, row, actions)};
}

PanelPrimaryAction* receiveAction(const StockDesk& desk, std::function<void()> leave) {
    auto* receive = new PanelPrimaryAction(u"stock-receive"_s, u"Орлого авах"_s, KitIconName::receiving);
    receive->whenPressed([desk, leave = std::move(leave)] {
        const StockDesk here = desk;
        if (leave) leave();
        here.host.write(OpenMenuChange{{}, u"stock.receiving"_s});
    });
    receive->setBlocked(desk.refusal(Permission::purchasingWrite));
    return receive;
}

Task<> showStockItem(const QWidget* from, const StockDesk& desk, const StockRow& row,
                     const StockItemActions& actions) {
    const PanelWindow window{.key = u"stock-item-page"_s, .head = {.title = row.product->name}};
    const auto build = [&](const Answer<Done>& answer) {
        return KitPanelWindow::Content{new StockItemView(desk, row, actions, [answer] { answer.dismiss(); })};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
