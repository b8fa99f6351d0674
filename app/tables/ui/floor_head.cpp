/*
 * Builds the rows of choices, filters and buttons above the floor's tables and sets them from the
 * facts that show() is given. Presses go out through the Wishes; the mode, the hall and the filter
 * aren't kept here, so a new choice has to come back in the next show(). setNarrow() is separate
 * from this and changes only wording and arrangement.
 */
#include "app/tables/ui/floor_head.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/marks/label.h"

namespace zeq {

FloorHead::FloorHead(Wishes wishes, QWidget* parent) : QWidget(parent), wishes_(std::move(wishes)) {
    scope_ = noteText(
        u"Энэ кассын салбарыг сервер хараахан мэдэгдээгүй тул жагсаалтын эхний салбарыг харуулж байна."_s,
        u"sell-tables-scope"_s);
    column(this)->gap(10).add(makeModes()).add(scope_).add(makeTools()).add(makeReasons());
    // This does more than choose the wide form: the mode choice gets its options nowhere else.
    setNarrow(false);
}

QWidget* FloorHead::makeModes() {
    modes_ = new KitSegmentedChoice(u"sell-tables-mode"_s);
    // The place is cast straight to FloorMode, so the options in setNarrow() must stand in the
    // order of the enum.
    modes_->whenChosen([this](int place) { wishes_.mode(FloorMode(place)); });
    reserve_ = new KitButton(u"sell-reserve"_s, u"Ширээ захиалах"_s, KitButtonTone::tonal);
    reserve_->setIcon(KitIconName::plus);
    reserve_->setSmallText(true);
    reserve_->setCompact(true);
    reserve_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    return holder(&row()->gap(12).add(scrollingChoice(modes_)).stretch().add(reserve_));
}

QWidget* FloorHead::makeTools() {
    halls_ = new KitSegmentedChoice(u"sell-zones"_s);
    halls_->whenChosen([this](int place) { wishes_.hall(place); });
    hallScroll_ = scrollingChoice(halls_);
    all_ = new KitToggleChip(u"sell-tables-all"_s, u"Бүгд"_s);
    mine_ = new KitToggleChip(u"sell-tables-mine"_s, u"Миний ширээ"_s);
    bill_ = new KitToggleChip(u"sell-tables-bill"_s, {});
    takeAway_ = new KitButton(u"sell-takeaway"_s, u"Авч явах"_s, KitButtonTone::tonal);
    newTable_ = new KitButton(u"sell-new-table"_s, u"+ Шинэ зочид"_s);
    for (KitButton* button : {takeAway_, newTable_}) {
        button->setSmallText(true);
        button->setCompact(true);
    }
    auto* filters = new Wrap(8, Qt::AlignRight);
    filters->add(all_).add(mine_).add(bill_).add(takeAway_);
    newTable_->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    // The box is kept to turn its direction in setNarrow(), and its widget to show or hide the
    // whole row.
    tools_ = row();
    tools_->gap(10).add(&row()->gap(10).add(hallScroll_).add(newTable_).stretch(), 1).add(holder(filters), 1);
    return toolRow_ = holder(tools_);
}

// Each note tells why something can't be begun or chosen. show() decides which of them apply.
QWidget* FloorHead::makeReasons() {
    noPerson_ = noteText(u"Нэрээрээ нэвтрээгүй"_s, u"sell-tables-mine-reason"_s);
    noRegister_ = noteText(u"Авч явах: Дугаар дуудах асаагүй"_s, u"sell-takeaway-reason"_s);
    noFreeTable_ = noteText(u"Сул ширээ алга"_s, u"sell-new-table-reason"_s);
    auto* line = new Wrap(16, Qt::AlignRight);
    line->add(noPerson_).add(noRegister_).add(noFreeTable_);
    return reasons_ = holder(line);
}

// Each row of buttons takes from the plan.
void FloorHead::setNarrow(bool isNarrow) {
    // `isNarrow_` is empty before the first call and so equals neither value: that call always
    // goes through, and later ones only on a change.
    if (std::exchange(isNarrow_, isNarrow) == isNarrow) return;
    // A second press on a filter shows all as well.
    setShown(all_, !isNarrow);
    reserve_->setLabel({isNarrow ? u"Захиалах"_s : u"Ширээ захиалах"_s});
    const QString reservations = isNarrow ? u"Захиалга"_s : u"Урьдчилсан захиалга"_s;
    modes_->setOptions({{u"sell-tables-plan"_s, u"Зураглал"_s},
                        {u"sell-tables-list"_s, u"Жагсаалт"_s},
                        {u"sell-tables-reservations"_s, reservations}});
    modes_->setCompact(isNarrow);
    tools_->setDirection(isNarrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
}

void FloorHead::show(const FloorHeadFacts& facts) {
    modes_->setSelected(int(facts.mode));
    reserve_->whenPressed(facts.canReserve ? wishes_.reserve : Work());
    // The tools are about tables in halls: with no halls, or among the reservations, the whole row
    // goes.
    const bool hasTools = !facts.halls.isEmpty() && facts.mode != FloorMode::reservations;
    setShown(scope_, !facts.isBranchAssigned && !facts.halls.isEmpty());
    setShown(toolRow_, hasTools);
    // New guests are seated from the plan only, so the lack of a free table is mentioned nowhere
    // else.
    const bool lacksTable = facts.mode == FloorMode::plan && !facts.hasFreeTable;
    setShown(noPerson_, !facts.isSignedIn);
    setShown(noRegister_, !facts.hasTakeAway);
    setShown(noFreeTable_, lacksTable);
    // The line goes as a whole when no note applies, or it would still take height from the
    // tables.
    setShown(reasons_, hasTools && (!facts.isSignedIn || !facts.hasTakeAway || lacksTable));
    // A hidden row keeps its old content; it is set anew by the same call that shows it again.
    if (hasTools) showTools(facts);
}

void FloorHead::showTools(const FloorHeadFacts& facts) {
    std::vector<ChoiceOption> halls;
    // The keys count from 0, as the list's size is read before the hall is added: the first is
    // sell-zone-0.
    for (const QString& hall : facts.halls)
        halls.push_back({u"sell-zone-%1"_s.arg(halls.size()), hall});
    halls_->setOptions(std::move(halls));
    halls_->setSelected(facts.hall);
    bill_->setText(u"Тооцоо хүссэн · %1"_s.arg(facts.wantBill));
    // A second press takes the filter away.
    const auto choose = [&](KitToggleChip* chip, FloorFilter filter, bool isOffered) {
        // If `mine` is chosen, its chip sends `all`, while the `bill` chip sends `bill`. The `all`
        // chip sends `all` either way. A chip that isn't offered gets an empty call.
        const bool isChosen = facts.filter == filter;
        chip->setSelected(isChosen);
        const FloorFilter next = isChosen ? FloorFilter::all : filter;
        chip->whenPressed(isOffered ? Work([this, next] { wishes_.filter(next); }) : Work());
    };
    choose(all_, FloorFilter::all, true);
    choose(mine_, FloorFilter::mine, facts.isSignedIn);
    choose(bill_, FloorFilter::bill, true);
    takeAway_->whenPressed(facts.hasTakeAway ? wishes_.takeAway : Work());
    newTable_->whenPressed(facts.hasFreeTable ? wishes_.newTable : Work());
    // In the list the filter chips stay, while the halls, take-away and new guests are left to the
    // plan.
    for (QWidget* part : {hallScroll_, static_cast<QWidget*>(takeAway_), static_cast<QWidget*>(newTable_)})
        setShown(part, facts.mode == FloorMode::plan);
}

}  // namespace zeq
