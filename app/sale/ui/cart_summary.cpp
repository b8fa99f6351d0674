#include "app/sale/ui/cart_summary.h"

#include "app/core/text.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/button_row.h"
#include "app/kit/rows/totals_line.h"
#include "app/kit/stage.h"
#include "app/sale/ui/cart_hero.h"

namespace zeq {

namespace {

const QString discountKey = u"sell-total-discount"_s;

KitIconButton* button(const QString& key, KitIconName icon, const QString& label, Work work) {
    auto* button = new KitIconButton(key, icon, label, KitIconButtonStyle::well, 48);
    button->whenPressed(std::move(work));
    return button;
}

/// The true minus sign is as wide as the digits.
QString taken(Tugriks amount) {
    return u"−"_s + formatMoney(amount);
}

}  // namespace

CartSummary::CartSummary(CartActions& actions)
    : actions_(actions),
      totals_(column()),
      problems_(column()),
      repay_(button(u"sell-repay"_s, KitIconName::wallet, u"Кредит төлөх"_s,
                    [&actions] { return actions.takeRepayment(); })),
      discount_(button(u"sell-discount"_s, KitIconName::discount, u"Хөнгөлөлт"_s,
                       [&actions] { return actions.enterDiscount(); })),
      held_(button(u"sell-held"_s, KitIconName::history, {}, actions.work().showHeld)),
      hold_(button(u"sell-hold"_s, KitIconName::clock, u"Хүлээлгэх"_s, actions.work().hold)),
      receipts_(button(u"sell-receipts"_s, KitIconName::receipt, u"Баримт"_s,
                       [&actions] { return actions.showReceipts(); })),
      kitchen_(button(u"sell-kitchen-send"_s, KitIconName::orders, u"Захиалах"_s,
                      [&actions] { return actions.sendToKitchen(); })),
      clear_(button(u"sell-clear"_s, KitIconName::trash, u"Цэвэрлэх"_s,
                    [&actions] { return actions.clearOrder(); })),
      hero_(new CartHero(actions, false)) {
    repay_->setStyle(KitIconButtonStyle::tonal);
    kitchen_->setStyle(KitIconButtonStyle::tonal);
    auto* buttons = new ButtonRow;
    buttons->add(discount_).add(held_).add(hold_).add(receipts_).add(kitchen_).add(clear_);
    bindKey(this, Qt::Key_F7, [this] {
        if (receipts_->isVisible()) receipts_->press();
    });
    column(this)->gap(8).add(totals_).add(problems_).add(repay_).add(holder(buttons)).add(hero_);
}

// Without a discount the sum of the items is what there is to pay: one figure says it.
std::vector<CartSummary::Total> CartSummary::totalsOf(const CartFacts& facts) {
    const SaleTotals& totals = facts.totals;
    const bool isReduced = totals.discountTotal > Tugriks();
    if (!isReduced && totals.rules.empty()) return {};
    std::vector<Total> lines{{u"sell-total-items"_s, u"Бараа"_s, formatMoney(totals.itemsTotal)}};
    for (const AppliedDiscount& rule : totals.rules)
        lines.push_back({u"sell-total-rule-"_s + rule.ruleId, rule.name, taken(rule.amount)});
    if (isReduced) {
        lines.push_back({discountKey, u"Хөнгөлөлт "_s + formatPercent(facts.order.discount) + u'%',
                         taken(totals.discountTotal)});
    }
    return lines;
}

void CartSummary::showTotals(const std::vector<Total>& totals) {
    for (auto& [key, line] : lines_)
        setShown(line, std::ranges::find(totals, key, &Total::key) != totals.end());
    for (int place = 0; place < int(totals.size()); ++place) {
        const Total& total = totals[size_t(place)];
        TotalsLine*& line = lines_[total.key];
        if (!line) {
            line = new TotalsLine(total.key);
            if (total.key == discountKey) {
                line->setRemove(u"sell-discount-remove"_s, u"Хөнгөлөлт хасах"_s,
                                [this] { actions_.removeDiscount(); });
            }
            // The cashier's own discount stays the last.
            totals_->insertWidget(total.key == discountKey ? -1 : place, line);
        }
        line->set(total.label, total.value);
    }
}

void CartSummary::showProblems(const CartFacts& facts) {
    const QString table = facts.table && facts.sendsToKitchen ? facts.table->id : QString();
    if (table == problemsOf_) return;
    problemsOf_ = table;
    while (QLayoutItem* item = problems_->takeAt(0)) {
        item->widget()->hide();
        item->widget()->deleteLater();
        delete item;
    }
    const auto& make = actions_.work().dialogs.kitchenProblems;
    if (make && !table.isEmpty()) problems_->add(make(table));
}

void CartSummary::showButtons(const CartFacts& facts) {
    const bool isEmpty = facts.order.lines.empty();
    const bool hasKeys = lookOf(this).layout() != ScreenLayout::tall;
    const auto key = [hasKeys](const QString& name) { return hasKeys ? name : QString(); };
    const bool mayDiscount = facts.mayNotDiscount.isEmpty();
    discount_->setBlocked(mayDiscount && isEmpty ? u"Хоосон"_s : facts.mayNotDiscount);

    const bool canHold = !facts.table && actions_.work().hold;
    setShown(held_, canHold && isEmpty);
    held_->setLabel(u"Хүлээлгэсэн "_s + QString::number(facts.held));
    held_->setStyle(facts.held > 0 ? KitIconButtonStyle::tonal : KitIconButtonStyle::well);
    held_->setBlocked(facts.held > 0 ? QString() : u"Алга"_s);
    held_->setNote(key(u"F6"_s));
    setShown(hold_, canHold && !isEmpty);
    hold_->setNote(key(u"F4"_s));

    setShown(receipts_, canHold && isEmpty && actions_.work().dialogs.showReceipts);
    receipts_->setBlocked(facts.mayNotReadReceipts);
    receipts_->setNote(key(u"F7"_s));

    setShown(kitchen_, facts.table && facts.sendsToKitchen);
    kitchen_->setEnabled(facts.hasUnsentLines());
    kitchen_->setBusy(facts.isSending);
    kitchen_->setNote(key(u"F9"_s));

    clear_->setBlocked(facts.clearRefusal());
    clear_->setNote(key(u"F8"_s));
    setShown(repay_, facts.memberDebt > Tugriks() && actions_.work().dialogs.takeRepayment);
}

void CartSummary::showFacts(const CartFacts& facts) {
    showTotals(totalsOf(facts));
    showProblems(facts);
    showButtons(facts);
    hero_->showFacts(facts);
}

}  // namespace zeq
