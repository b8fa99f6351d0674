/*
 * Shows the current table's order as one line with its amount due and a send button, below the
 * kitchen's problems. The constructor passes both presses to the caller's functions and watches
 * the order, the kitchen, the tables and the price rules. A change to one of them leads to
 * refresh, which works out the whole line again from those values.
 */
#include "app/tables/ui/table_sum.h"

#include <algorithm>

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/layout/box.h"
#include "app/kitchen/kitchen_routes.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/sale/sale_texts.h"
#include "app/tables/send_rounds.h"

namespace zeq {

TableSum::TableSum(TablesModule& tables, const Host& host, std::function<void()> open, Work send)
    : tables_(tables),
      host_(host),
      problems_(new KitchenProblems(host, {})),
      sum_(new KitListHero(u"table-show-order"_s, {})),
      send_(new PanelPrimaryAction(u"sell-kitchen-send"_s, u"Захиалах"_s, KitIconName::orders)),
      refresh_(this, [this] { refresh(); }) {
    sum_->whenPressed(std::move(open));
    send_->whenPressed(std::move(send));
    sum_->setAction(send_);
    column(this)->gap(8).add(problems_).add(sum_);
    refresh_.watch(host.answer(CurrentOrderState{}));
    refresh_.watch(host.answer(KitchenDispatchQuery{}));
    refresh_.watch(host.answer(KitchenStationsQuery{}));
    refresh_.watch(tables.open().current());
    refresh_.watch(tables.open().state());
    watchPriceRules(refresh_, host);
    refresh();
}

void TableSum::refresh() {
    const auto& current = *tables_.open().current();
    // While no table is current the last content stays; id and name below need one.
    if (!current) return;
    const SaleOrder& order = *host_.answer(CurrentOrderState{});
    const auto unsent = unsentLines(order.lines);
    const KitchenStations& stations = *host_.answer(KitchenStationsQuery{});
    // The lines themselves stand in a window of their own here.
    const auto unprinted = std::ranges::count_if(
        unsent, [&](const UnsentLine& line) { return stations.of(line.line.product).isEmpty(); });
    problems_->setSource(current->id);
    QStringList texts{current->name, rowCountText(qint64(order.lines.size())),
                      unsent.empty() ? QString() : u"%1 шинэ"_s.arg(unsent.size()),
                      unprinted ? u"%1 "_s.arg(unprinted) + noStationText.toLower() : QString()};
    // For a table that was ended elsewhere this news replaces the counts; amount and button follow
    // the order as before.
    if (const auto ended = tables_.open().endedElsewhere(current->id))
        texts = {current->name, ended->text(tables_.open().state()->deviceId)};
    sum_->setTitle(withDots(texts) + u"  ›"_s);
    sum_->setFigure({.value = formatMoney(priceOrder(order, priceRules(host_)).due), .key = u"table-sum"_s});
    // Two separate states: without new lines the button is disabled, while a dispatch under way
    // marks it as busy.
    send_->setEnabled(!unsent.empty());
    send_->setBusy(host_.answer(KitchenDispatchQuery{})->busy);
}

}  // namespace zeq
