/*
 * Keeps one chip widget per place and reuses it when the list changes, followed by the add button
 * in the same wrapping layout. A press on a chip reports its place to the callback; the list
 * itself changes only through setChips().
 */
#include "app/kit/choices/chip_list.h"

#include "app/kit/layout/box.h"
#include "app/kit/layout/keep_count.h"

namespace zeq {

ChipList::ChipList(const Keys& keys, const QString& removeTip, const QString& addLabel)
    : key_(keys.chip),
      removeTip_(removeTip),
      all_(new Wrap(8, Qt::AlignLeft, this)),
      add_(addChip(keys.add, addLabel)) {
    all_->add(add_);
}

void ChipList::setChips(const std::vector<Chip>& chips) {
    const auto make = [this](int place) {
        // `removed_` is read at the press, so whenRemoved() may also come after setChips().
        auto* chip = new RemovableChip(key_ + QString::number(place), {}, removeTip_,
                                       [this, place] { removed_(place); });
        all_->add(chip);
        setShown(chip, true);
        return chip;
    };
    const size_t before = chips_.size();
    keepCount(chips_, qsizetype(chips.size()), make);
    if (chips_.size() > before) {
        // The button stays at the end.
        all_->removeWidget(add_);
        all_->add(add_);
    }
    // Kept chips may now stand for other entries, so each gets its text and colour anew.
    for (size_t i = 0; i < chips.size(); ++i) {
        chips_[i]->setText(chips[i].text);
        chips_[i]->setColour(chips[i].colour);
    }
}

}  // namespace zeq
