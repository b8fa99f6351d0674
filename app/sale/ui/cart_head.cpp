/*
 * Builds the top of the order's panel once and afterwards only changes texts, visibility and what
 * can be pressed. Presses go straight to CartActions, which the buttons hold by reference, so it
 * has to outlive this view. Nothing is changed here by a press itself: the new state comes back
 * through showFacts.
 */
#include "app/sale/ui/cart_head.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/pill.h"
#include "app/sale/sale_texts.h"

namespace zeq {

CartHead::CartHead(CartActions& actions)
    : tableBar_(makeTableBar(actions)),
      count_(kitBadge({}, Tone::news, u"sell-order-line-count"_s)),
      pickMember_(new KitIconButton(u"sell-member"_s, KitIconName::customers, u"Гишүүн"_s)),
      member_(new RemovableChip(u"sell-member-name"_s, {}, u"Гишүүн хасах"_s,
                                [&actions] { actions.removeMember(); })) {
    pickMember_->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    pickMember_->whenPressed([&actions] { return actions.pickMember(); });
    auto* title = new Label(u"Захиалга"_s, {.size = 22, .weight = TextWeight::heavy, .letterSpacing = -0.3},
                            {.fit = TextFit::shrink});
    auto* line = row();
    line->gap(10).add(title).add(count_).stretch().add(pickMember_).add(member_);
    column(this)->gap(8).add(tableBar_).add(line);
}

// Runs while tableBar_ is being initialised and fills table_, leave_ and move_ on the way. These
// are declared after tableBar_ and have no initialisers; giving them one, even nullptr, would wipe
// what was set here.
QWidget* CartHead::makeTableBar(CartActions& actions) {
    table_ = new Label({}, {.size = 15, .weight = TextWeight::bold, .lineHeight = 1.3}, {.lines = 2});
    table_->setObjectName(u"sell-table-title"_s);
    leave_ = new KitIconButton(u"sell-table-back"_s, KitIconName::back, u"Ширээнүүд"_s,
                               KitIconButtonStyle::well, 40);
    leave_->whenPressed([&actions] { return actions.leaveTable(); });
    move_ = new KitIconButton(u"sell-table-move"_s, KitIconName::transfer, u"Ширээ солих"_s,
                              KitIconButtonStyle::well, 40);
    // The button is made in any case, since the bar lays it out, but without a dialog for moving
    // it gets no work.
    if (actions.work().dialogs.moveTable) move_->whenPressed([&actions] { return actions.moveTable(); });
    auto* line = row();
    line->gap(8).add(table_, 1).add(leave_).add(move_);
    QWidget* bar = holder(line);
    bar->setObjectName(u"sell-table-bar"_s);
    return bar;
}

void CartHead::showFacts(const CartFacts& facts) {
    setShown(tableBar_, facts.table.has_value());
    if (facts.table) table_->setText(facts.table->name);
    leave_->setEnabled(!facts.isSending);
    const qint64 lines = qint64(facts.order.lines.size());
    count_->setText(rowCountText(lines), Tone::news);
    setShown(count_, lines > 0);
    // The button and the chip take turns in the same place: one of them is shown, depending on
    // whether there is a member.
    setShown(pickMember_, !facts.member);
    setShown(member_, facts.member.has_value());
    // Below, the member is read. The chip, hidden by now, keeps its last name.
    if (!facts.member) return;
    member_->setText(facts.member->name);
    member_->setMark({.name = facts.member->name, .size = 28});
}

}  // namespace zeq
