#include "app/sale/ui/cart_summary.h"

#include "app/core/text.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/button_row.h"
#include "app/kit/rows/totals_line.h"
#include "app/kit/stage.h"
#include "app/sale/ui/cart_hero.h"
#include "app/sale/ui/line_tools.h"

namespace zeq {

namespace {

const QString discountKey = u"sell-total-discount"_s;

KitIconButton* button(const QString& key, KitIconName icon, const QString& label, Work work) {
    auto* button = new KitIconButton(key, icon, label, KitIconButtonStyle::well, 48);
    button->whenPressed(std::move(work));
    return button;
}

void clear(Box& box) {
    while (QLayoutItem* item = box.takeAt(0)) {
        item->widget()->hide();
        item->widget()->deleteLater();
        delete item;
    }
}

}  // namespace

CartSummary::CartSummary(CartActions& actions, bool hasTools)
    : actions_(actions),
      totals_(column()),
      problems_(column()),
      chosen_(column()),
      tools_(hasTools ? new LineTools(actions, 40, true) : nullptr),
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
      hero_(new CartHero(actions, hasTools ? CartHeroKind::low : CartHeroKind::large)) {
    repay_->setStyle(KitIconButtonStyle::tonal);
    kitchen_->setStyle(KitIconButtonStyle::tonal);
    auto* buttons = new ButtonRow;
    buttons->add(discount_).add(held_).add(hold_).add(receipts_).add(kitchen_).add(clear_);
    bindKey(this, Qt::Key_F7, [this] {
        if (receipts_->isVisible()) receipts_->press();
    });
    auto* all = column(this);
    all->gap(8).add(totals_).add(problems_);
    if (tools_) all->add(chosen_).add(tools_);
    all->add(repay_).add(holder(buttons)).add(hero_);
}

std::vector<TotalText> CartSummary::totalsOf(const CartFacts& facts) const {
    const SaleTotals& totals = facts.totals;
    std::vector<TotalText> texts = totalTexts(totals, facts.order.discount);
    if (tools_) return facts.order.lines.empty() ? std::vector<TotalText>() : texts;
    // Without a discount the sum of the items is what there is to pay: one figure says it.
    if (totals.discountTotal.isZero() && totals.rules.empty()) return {};
    std::erase_if(texts, [](const TotalText& text) { return text.key.startsWith(u"sell-total-tax-"); });
    // The true minus sign is as wide as the digits.
    for (TotalText& text : texts)
        text.value.replace(u'-', u'−');
    return texts;
}

void CartSummary::showTotals(const std::vector<TotalText>& totals) {
    for (auto& [key, line] : lines_)
        setShown(line, std::ranges::find(totals, key, &TotalText::key) != totals.end());
    for (int place = 0; place < int(totals.size()); ++place) {
        const TotalText& total = totals[size_t(place)];
        TotalsLine*& line = lines_[total.key];
        if (!line) {
            line = new TotalsLine(total.key);
            if (total.key == discountKey) {
                line->setRemove(u"sell-discount-remove"_s, u"Хөнгөлөлт хасах"_s,
                                [this] { actions_.removeDiscount(); });
            }
        }
        if (totals_->indexOf(line) != place) {
            totals_->removeWidget(line);
            totals_->insertWidget(place, line);
        }
        line->set(total.label, total.value);
    }
}

void CartSummary::showProblems(const CartFacts& facts) {
    const QString table = facts.table && facts.sendsToKitchen ? facts.table->id : QString();
    if (table == problemsOf_) return;
    problemsOf_ = table;
    clear(*problems_);
    const auto& make = actions_.work().dialogs.kitchenProblems;
    if (make && !table.isEmpty()) problems_->add(make(table));
}

void CartSummary::showChosen(const CartFacts& facts) {
    if (!tools_) return;
    const OrderLine* line = facts.selectedLine();
    tools_->showLine(line, facts);
    setShown(tools_, !facts.order.lines.empty());
    const QString id = line ? line->product.id : QString();
    if (std::exchange(chosenId_, id) == id) return;
    clear(*chosen_);
    const auto& make = actions_.work().belowLine;
    if (make && line) chosen_->add(make(id));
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
    showChosen(facts);
    showButtons(facts);
    hero_->showFacts(facts);
}

}  // namespace zeq
