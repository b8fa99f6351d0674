/*
 * Shows the figures of a day that is being closed, sets the counted cash against the expected sum,
 * and takes the reason for a gap and the amount that stays. Data goes round: the controls write
 * into form_ and call changed_, and they are drawn anew only when the owner calls show() with a
 * DrawerDayClose. form_ is a reference, so the form has to outlive this widget. figures_ follows
 * the order of salesParts() and reasons_ that of namesOf<CashGapReason>(); the drawing methods
 * match them by index.
 */
#include "app/drawer/ui/day_summary.h"

#include "app/core/text.h"
#include "app/drawer/ui/amount_tile.h"
#include "app/drawer/ui/balance_card.h"
#include "app/drawer/ui/drawer_view.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

namespace {

/// Only what lowers the day bears its sign.
QString figureText(Tugriks amount) {
    return amount < Tugriks() ? signedMoney(amount) : formatMoney(amount);
}

Box* figureRow(KitIconName icon, Label* title, Label* value) {
    auto* line = row();
    line->gap(12).add(iconTile(icon, 36)).add(title, 1).add(value);
    return line;
}
Label* figureTitle(const QString& text) {
    return new Label(text, {.size = 15, .weight = TextWeight::strong}, {.lines = 2});
}

}  // namespace

DaySummary::DaySummary(DayCloseForm& form, std::function<void()> changed, Work close)
    : form_(form),
      changed_(std::move(changed)),
      balance_(new BalanceCard(u"drawer-difference"_s)),
      collected_(new KitListHero(u"drawer-collected"_s, u"Хураасан"_s)),
      keep_(new KitAmountTile(u"drawer-keep"_s, u"Кассанд үлдээх"_s)),
      close_(new PanelPrimaryAction(u"drawer-close-print"_s, u"Хаах ба хэвлэх"_s, KitIconName::print)) {
    balance_->setExtra(makeReasons());
    keep_->whenPressed([this] { return editKeep(); });
    close_->whenPressed(std::move(close));
    collected_->setTrailing(keep_);
    collected_->setAction(close_);
    auto* scroll = new ScrollBox(makeFigures());
    scroll->takeRest();
    // What is asked for scrolls only where the window is too low for it.
    column(this)->gap(14).add(scroll, 1).add(new ScrollBox(balance_)).add(collected_);
}

QWidget* DaySummary::makeFigures() {
    netSales_ = figureLabel(u"drawer-summary-total"_s);
    auto* head = row();
    head->gap(12)
        .add(new Label(u"Цэвэр борлуулалт"_s, {.size = 16, .weight = TextWeight::heavy}), 1)
        .add(netSales_);
    auto* rows = column();
    rows->insets(18, 12).gap(4).add(head).space(4);
    // A row is made for each part, named later or not. Its own holder is what show() reaches as
    // the parent of the figure, to hide icon, title and figure together.
    for (const SalesPart& part : salesParts()) {
        figures_.push_back(figureLabel(u"drawer-summary-"_s + QString::fromUtf16(part.key), 16));
        rows->add(holder(figureRow(part.icon, figureTitle(QString::fromUtf16(part.label)), figures_.back())));
    }
    refundsTitle_ = figureTitle({});
    // The colour is a function that reads hasRefunds_, so the label can change its ink without
    // being made anew.
    refunds_ = figureLabel(u"drawer-summary-refunds"_s, 16, [this](const AppTheme& theme) {
        return hasRefunds_ ? expenseInk(theme) : theme.surface.ink;
    });
    // This row isn't in figures_, so it stays whatever ways to pay are named.
    rows->add(figureRow(KitIconName::returns, refundsTitle_, refunds_)).stretch();
    auto* card = new KitCard;
    card->setLayout(rows);
    return card;
}

QWidget* DaySummary::makeReasons() {
    auto* chips = new Wrap;
    for (const auto& name : namesOf<CashGapReason>()) {
        auto* chip =
            new KitToggleChip(u"drawer-reason-"_s + QString::fromUtf16(name.wire), labelOf(name.value));
        chip->setMarked(true);
        // The value is copied into the handler, as name doesn't outlive its turn of the loop.
        chip->whenPressed([this, reason = name.value] {
            form_.reason = reason;
            changed_();
            // After changed_(), because showBalance() is what reveals the text field for this
            // reason.
            if (reason == CashGapReason::other) reasonText_->input()->setFocus();
        });
        chips->add(chip);
        reasons_.push_back(chip);
    }
    reasonText_ = new KitTextField(u"drawer-reason-text"_s, {.label = u"Шалтгаан"_s});
    reasonText_->setMaxLength(400);
    // The text is restored only here. show() never writes it, so a redraw after each typed letter
    // doesn't disturb the cursor.
    reasonText_->setText(form_.reasonText);
    connect(reasonText_, &KitTextField::textEdited, this, [this](const QString& text) {
        form_.reasonText = text;
        changed_();
    });
    auto* all = column();
    all->gap(12).add(holder(chips)).add(reasonText_);
    return holder(all);
}

// A part shows when `ways` has an entry with the same `sum`. That is a pointer to a field of the
// totals, not an amount, so a named part that brought 0 still shows.
void DaySummary::show(const DrawerDayClose& close, const std::vector<SalesPart>& ways) {
    for (size_t i = 0; i < figures_.size(); ++i)
        setShown(figures_[i]->parentWidget(),
                 std::ranges::find(ways, salesParts()[i].sum, &SalesPart::sum) != ways.end());
    showFigures(close.totals);
    showBalance(close);
    // editKeep() starts from the amount that is on the screen.
    keepShown_ = close.keep;
    keep_->setText(groupedDigits(close.keep.value));
    collected_->setFigure({.value = formatMoney(close.collected())});
    close_->setBlocked(isReasonMissing(close) ? u"Шалтгаан сонгоно уу"_s : QString());
}

void DaySummary::showFigures(const DrawerDayTotals& totals) {
    netSales_->setText(figureText(totals.netSales()));
    for (size_t i = 0; i < figures_.size(); ++i)
        figures_[i]->setText(figureText(totals.*salesParts()[i].sum));
    refundsTitle_->setText(u"Буцаалт %1"_s.arg(totals.refundCount));
    // Set before the text, since the ink of the label depends on it. Refunds are negated for
    // display: 3 000 stands as "− 3 000 ₮", while zero bears no sign.
    hasRefunds_ = !totals.refunds.isZero();
    refunds_->setText(figureText(-totals.refunds));
}

void DaySummary::showBalance(const DrawerDayClose& close) {
    QString expected = u"Байх ёстой "_s + formatMoney(close.expected());
    // No figure above has it: a debt isn't a sale of today.
    if (const Tugriks repaid = close.totals.cashRepaid; !repaid.isZero())
        expected += u", үүнд кредит төлөлт "_s + formatMoney(repaid);
    // Counted 95 000 against 100 000 expected gives −5 000 and is named short; a positive
    // difference is named over. The first value given to the card is true without a gap, and with
    // one it is true as long as needsReason() asks for no reason.
    const Tugriks difference = close.counted() - close.expected();
    if (difference.isZero()) {
        balance_->setBalance({true, u"Зөрүүгүй"_s, formatMoney(close.counted()), {expected}});
    } else {
        balance_->setBalance({!needsReason(close),
                              difference < Tugriks() ? u"Дутсан"_s : u"Илүү"_s,
                              signedMoney(difference),
                              {expected, u"Тоолсон "_s + formatMoney(close.counted())}});
    }
    const auto names = namesOf<CashGapReason>();
    for (size_t i = 0; i < reasons_.size(); ++i)
        reasons_[i]->setSelected(form_.reason == names[i].value);
    // Another reason hides the field, but what was typed stays in the form.
    setShown(reasonText_, form_.reason == CashGapReason::other);
}

// An abandoned prompt leaves the form as it is. A kept amount of zero starts as an empty field,
// and empty text counts as zero, because toLongLong() gives 0 for what isn't a number.
Task<> DaySummary::editKeep() {
    const NumberPrompt prompt{.title = u"Кассанд үлдээх"_s,
                              .initial = keepShown_.isZero() ? QString() : QString::number(keepShown_.value),
                              .isInForm = true,
                              .isMoney = true};
    const auto typed = co_await promptText(this, prompt);
    if (!typed) co_return;
    form_.keep = Tugriks(typed->toLongLong());
    changed_();
}

}  // namespace zeq
