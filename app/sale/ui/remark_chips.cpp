/*
 * Turns presses on remark chips into changes of one order line's note. The chips are built once;
 * every change of the order runs refresh(), which reads the counts back out of the note, so the
 * chips keep no state of their own. The line is asked for anew through line_() each time, because
 * the order may have changed or lost it.
 */
#include "app/sale/ui/remark_chips.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/wrap.h"
#include "app/sale/order_edits.h"
#include "app/sale/remarks.h"
#include "app/sale/ui/cart_actions.h"

namespace zeq {

RemarkChips::RemarkChips(const QString& prefix, const QStringList& remarks, SaleOrderController& order,
                         std::function<const OrderLine*()> line, bool edit, QWidget* first)
    : order_(order), line_(std::move(line)), refresh_(this, [this] { refresh(); }) {
    auto* all = new Wrap(6, Qt::AlignLeft, this);
    if (first) all->add(first);
    for (const QString& remark : remarks) {
        auto* chip = new KitToggleChip(u"%1-note-%2"_s.arg(prefix).arg(chips_.size()), remark);
        chips_.push_back({chip, remark});
        all->add(chip);
    }
    if (edit) {
        edit_ = new KitButton(prefix + u"-note-edit"_s, u"Тэмдэглэл"_s, KitButtonTone::quiet);
        edit_->setIcon(KitIconName::note);
        edit_->setSmallText(true);
        edit_->setCompact(true);
        all->add(edit_);
    }
    refresh_.watch(order);
    refresh();
}

void RemarkChips::refresh() {
    const OrderLine* line = line_();
    const qint64 pieces = line ? unsentPieces(*line) : 0;
    for (const auto& [chip, remark] : chips_) {
        const qint64 count = line ? piecesWith(line->note, remark, pieces) : 0;
        // With 3 unsent pieces and the remark on 2 of them it reads "2 × " and the remark; on all
        // 3 or on none, the remark alone.
        chip->setText(count > 0 && count < pieces ? u"%1 × "_s.arg(count) + remark : remark);
        // The next press means the same one.
        chip->setRoomFor(pieces > 1 ? u"8 × "_s + remark : QString());
        chip->setSelected(count > 0);
        // The remark is copied into the callback, which outlives this loop. Without a line the
        // chip gets empty work.
        chip->whenPressed(line ? Work([this, remark = remark] { press(remark); }) : Work());
    }
    if (edit_) edit_->whenPressed(line ? Work([this] { return write(); }) : Work());
}

void RemarkChips::press(const QString& remark) {
    const OrderLine* line = line_();
    if (!line) return;
    // The id is copied because the line belongs to the order that is being edited.
    editOrder(order_, setOrderLineNote, QString(line->product.id),
              withNextRemark(line->note, remark, unsentPieces(*line)));
}

Task<> RemarkChips::write() {
    const OrderLine* line = line_();
    if (!line) co_return;
    // Copied before the wait: the line may be gone when the dialog closes. No note returned means
    // no change, while an empty one is still written.
    const QString productId = line->product.id;
    const auto note = co_await askForNote(this, line->note);
    if (note) editOrder(order_, setOrderLineNote, productId, *note);
}

}  // namespace zeq
