/*
 * Puts the current order aside, lists the orders held so far and brings one back. The two free
 * coroutines read the host's answers and change orders through commands. resumeHeldOrder() opens a
 * window around a HeldOrderList and waits until a row gives it a slot. The list watches the held
 * orders and matches its rows to them by slot, so deleting an order just sends a command, and
 * refresh() then takes the row away.
 */
#include "app/sale/ui/held_orders.h"

#include "app/core/day_text.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/stage.h"
#include "app/members/member.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/cart_actions.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// Worked out anew at each call with the host's present price rules, so it can change while the
// order is held.
QString amountOf(const ParkedOrder& held, const Host& host) {
    return formatMoney(priceOrder(held.order, priceRules(host)).due);
}

/// Who held it, how long it is, and whose purchase it is.
QString detailsOf(const SaleOrder& order, const Host& host) {
    // Without an answer for the member the name is left out, and the row still shows who held the
    // order and how much is in it.
    QStringList details{order.heldBy, rowCountText(qint64(order.lines.size()))};
    if (order.customerId) {
        if (const auto member = host.answer(MemberQuery{{}, *order.customerId})) details += member->name;
    }
    if (!order.given.empty()) details += givenText(order, *host.answer(PaymentMethodsQuery{})) + u" төлсөн"_s;
    return withDots(details);
}

// An order of the present business day shows its clock time, an older one its date.
QString timeOf(Instant heldAt) {
    const QDate day = businessDay(heldAt);
    return day == today() ? clockText(heldAt) : formatSlashDate(day);
}

}  // namespace

HeldOrderList::HeldOrderList(Host& host, std::function<void(const QString&)> chosen,
                             std::function<void()> over)
    : host_(host),
      chosen_(std::move(chosen)),
      over_(std::move(over)),
      lines_(column(this)),
      refresh_(this, [this] { refresh(); }) {
    lines_->gap(8);
    // Return chooses just when there is a single row, which refresh() also marks with a highlight
    // and a hint. The slot is copied so that it stays valid if the call removes the row from the
    // map.
    bindKey(this, Qt::Key_Return, [this] {
        if (rows_.size() == 1) chosen_(QString(rows_.begin()->first));
    });
    // Watched before the first refresh(), which calls over_ from within this constructor if
    // nothing is held. resumeHeldOrder() rules that out before it opens the window.
    refresh_.watch(host.answer(HeldOrdersQuery{}));
    refresh();
}

// Wires a row once; refresh() fills in its texts. The number is captured by value, as the row
// outlives this call.
RowTile* HeldOrderList::makeRow(const QString& number) {
    const QString key = u"sell-held-"_s + number;
    auto* row = new RowTile(key, rowStyles::list, {});
    row->whenPressed([this, number] { chosen_(number); });
    auto* remove = new KitIconButton(key + u"-delete"_s, KitIconName::trash, u"Устгах"_s,
                                     KitIconButtonStyle::danger, 48);
    remove->setIconOnly(true);
    remove->whenPressed([this, number] { return drop(number); });
    remove->setBlocked(permissionRefusal(host_, Permission::ordersVoid).value_or(QString()));
    row->addTrailing(remove);
    // Asked before the row is added, so that the first row of an empty column gets the focus.
    row->setAutofocus(lines_->count() == 0);
    lines_->add(row);
    return row;
}

void HeldOrderList::refresh() {
    const auto& held = *host_.answer(HeldOrdersQuery{});
    // A row whose slot is gone is hidden at once, because deleteLater() removes it only when
    // control is back in the event loop, possibly after a press of its own button.
    std::erase_if(rows_, [&](const auto& entry) {
        if (std::ranges::find(held, entry.first, &ParkedOrder::slot) != held.end()) return false;
        entry.second->hide();
        entry.second->deleteLater();
        return true;
    });
    for (const ParkedOrder& each : held) {
        // A new slot starts with a null pointer, which makeRow() replaces through the reference.
        // Known slots keep their widget and with it their place and focus.
        RowTile*& row = rows_[each.slot];
        if (!row) row = makeRow(each.slot);
        row->setHighlighted(held.size() == 1);
        row->setContent({.title = contentsText(each.order.lines),
                         .subtitle = timeOf(each.parkedAt) + u" · "_s + detailsOf(each.order, host_),
                         .value = amountOf(each, host_),
                         .hint = held.size() == 1 ? u"Enter"_s : QString()});
    }
    if (held.empty()) over_();
}

// The number is taken by value because the coroutine goes on after its caller's argument may be
// gone. All texts are made before the question: the iterator points into the host's answer, which
// can change while the cashier thinks. Afterwards just the number is used.
Task<> HeldOrderList::drop(QString number) {
    const auto& held = *host_.answer(HeldOrdersQuery{});
    const auto order = std::ranges::find(held, number, &ParkedOrder::slot);
    if (order == held.end()) co_return;
    const QStringList facts{clockText(order->parkedAt), rowCountText(qint64(order->order.lines.size())),
                            amountOf(*order, host_)};
    const QString given = moneyToGiveBackText(host_, order->order);
    Question question{.title = u"Захиалга устгах уу?"_s,
                      .confirm = u"Устгах"_s,
                      .message = facts.join(u" · "_s) + given,
                      .danger = true};
    const bool isMeant = co_await ask(this, std::move(question));
    if (!isMeant) co_return;
    DropHeldOrderCommand drop{{}, number};
    co_await host_.carryOut(std::move(drop));
}

Task<QString> putOrderAside(const QWidget* from, Host& host) {
    // Read before the command, since the current order is another one once this is held.
    const Tugriks change = changeOf(host, *host.answer(CurrentOrderState{}));
    const QString number = co_await host.carryOut(HoldOrderCommand());
    // Nobody can look it up later.
    if (!number.isEmpty() && !change.isZero())
        showNotice(from, u"Хариулт %1 өгсөн эсэхээ шалгана уу."_s.arg(formatMoney(change)),
                   {.isError = true, .persistent = true});
    co_return number;
}

Task<bool> resumeHeldOrder(const QWidget* from, Host& host) {
    // There are two refusals: with nothing held the notice says so, and with two held but a line
    // in the current order it asks to finish or hold that one first.
    const bool isAny = !host.answer(HeldOrdersQuery{})->empty();
    if (!isAny || !host.answer(CurrentOrderState{})->lines.empty()) {
        // The button gives its place to others while there is an order; its key doesn't.
        showNotice(
            from,
            isAny ? u"Эхлээд энэ захиалгыг төлөх эсвэл хүлээлгэнэ үү."_s : u"Хүлээлгэсэн захиалга алга."_s,
            {.isError = true});
        co_return false;
    }
    // A chosen row answers the window with its slot. When the last order goes, the list dismisses
    // the window, and the wait below ends without a number.
    const auto build = [&host](const Answer<QString>& answer) {
        auto* list = new HeldOrderList(
            host, [answer](const QString& number) { answer(number); }, [answer] { answer.dismiss(); });
        return KitPanelWindow::Content{list};
    };
    const PanelWindow window{.key = u"sell-held-picker"_s,
                             .head = {.title = u"Хүлээлгэсэн"_s, .icon = KitIconName::receipt},
                             .width = 640};
    const auto number = co_await showPanelWindow<QString>(from, window, build);
    if (!number) co_return false;
    ResumeHeldOrderCommand resume{{}, *number};
    co_return co_await host.carryOut(std::move(resume));
}

}  // namespace zeq
