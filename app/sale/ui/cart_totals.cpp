/*
 * Shows the order's totals, a widget about kitchen problems and a button to repay the member's
 * debt, and hides itself when it has none of them. `showFacts` first has `totalsOf` choose the
 * figures, then `showTotals` matches the rows to them by key. The problems widget is replaced only
 * when the table it belongs to changes.
 */
#include "app/sale/ui/cart_totals.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/rows/totals_line.h"

namespace zeq {

// Has to equal the key that `totalTexts` gives the discount: only that row gets a button to remove
// it.
static const QString discountKey = u"sell-total-discount"_s;

CartTotals::CartTotals(CartActions& actions, bool isWhole)
    : actions_(actions),
      isWhole_(isWhole),
      totals_(column()),
      repay_(new KitIconButton(u"sell-repay"_s, KitIconName::wallet, u"Кредит төлөх"_s,
                               KitIconButtonStyle::tonal, 48)) {
    repay_->whenPressed([&actions] { return actions.takeRepayment(); });
    column(this)->gap(8).add(totals_).add(repay_);
}

std::vector<TotalText> CartTotals::totalsOf(const CartFacts& facts) const {
    const SaleTotals& totals = facts.totals;
    std::vector<TotalText> texts = totalTexts(totals, facts.order.discount);
    // The whole form keeps the taxes and shows its figures as soon as there is a line, with or
    // without a discount.
    if (isWhole_) return facts.order.lines.empty() ? std::vector<TotalText>() : texts;
    // Without a discount the sum of the items is what there is to pay: one figure says it.
    if (totals.discountTotal.isZero() && totals.rules.empty()) return {};
    std::erase_if(texts, [](const TotalText& text) { return text.key.startsWith(u"sell-total-tax-"); });
    // The true minus sign is as wide as the digits.
    for (TotalText& text : texts)
        text.value.replace(u'-', u'−');
    return texts;
}

void CartTotals::showTotals(const std::vector<TotalText>& totals) {
    // Rows are hidden and not deleted, so a total that comes back finds its old row, remove button
    // included.
    for (auto& [key, line] : lines_)
        setShown(line, std::ranges::find(totals, key, &TotalText::key) != totals.end());
    for (int place = 0; place < int(totals.size()); ++place) {
        const TotalText& total = totals[size_t(place)];
        // A reference into the map: a key seen for the first time gives null here, and the new row
        // is stored through it.
        TotalsLine*& line = lines_[total.key];
        if (!line) {
            line = new TotalsLine(total.key);
            if (total.key == discountKey) {
                line->setRemove(u"sell-discount-remove"_s, u"Хөнгөлөлт хасах"_s,
                                [this] { actions_.removeDiscount(); });
            }
        }
        // A new row has the index -1 and so is inserted, too. Going from place 0 upwards, the rows
        // that show end up first and in order, and hidden ones are pushed behind them.
        if (totals_->indexOf(line) != place) {
            totals_->removeWidget(line);
            totals_->insertWidget(place, line);
        }
        line->set(total.label, total.value);
    }
}

void CartTotals::showProblems(const CartFacts& facts) {
    const QString table = facts.table && facts.sendsToKitchen ? facts.table->id : QString();
    // The same table keeps its widget, so a refresh doesn't reset what it shows.
    if (std::exchange(problemsOf_, table) == table) return;
    if (QWidget* old = std::exchange(problems_, nullptr)) {
        old->hide();
        old->deleteLater();
    }
    const auto& make = actions_.work().dialogs.kitchenProblems;
    // Place 1 is between the totals and the repay button.
    if (make && !table.isEmpty()) static_cast<Box*>(layout())->insertWidget(1, problems_ = make(table));
}

void CartTotals::showFacts(const CartFacts& facts) {
    const std::vector<TotalText> totals = totalsOf(facts);
    showTotals(totals);
    showProblems(facts);
    const bool owes = facts.memberDebt > Tugriks() && actions_.work().dialogs.takeRepayment;
    setShown(repay_, owes);
    setShown(this, !totals.empty() || problems_ || owes);
}

}  // namespace zeq
