/*
 * Toggles common wishes in the note of one order line, and lets that note be edited by hand. The
 * note's text is the only record of the wishes: a chip press rewrites it through withWish, and
 * refresh parses it again to decide which chips look selected. currentLine picks the line that
 * they all work on.
 */
#include "app/kitchen/ui/counter/quick_notes.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/wrap.h"
#include "app/sale/order_edits.h"
#include "app/sale/ui/cart_actions.h"

namespace zeq {

namespace {

const QStringList wishes{u"Сүүгүй"_s, u"Халуун"_s, u"Том"_s, u"Элсэн чихэргүй"_s};

QStringList wishesIn(const QString& note) {
    QStringList parts;
    for (const QString& part : note.split(u", "_s)) {
        if (!part.trimmed().isEmpty()) parts << part.trimmed();
    }
    return parts;
}

}  // namespace

// removeAll tells how many it took out; zero means the wish was missing, so it goes to the end.
// "Халуун, Том" with "Том" becomes "Халуун", and with "Сүүгүй" becomes "Халуун, Том, Сүүгүй".
QString withWish(const QString& note, const QString& wish) {
    QStringList parts = wishesIn(note);
    if (parts.removeAll(wish) == 0) parts << wish;
    return parts.join(u", "_s);
}

QuickNotes::QuickNotes(SaleOrderController& order, QWidget* parent)
    : QWidget(parent),
      order_(order),
      edit_(new KitIconButton(u"counter-note-edit"_s, KitIconName::note, u"Тэмдэглэл"_s,
                              KitIconButtonStyle::well, 36)),
      refresh_(this, [this] { refresh(); }) {
    auto* all = new Wrap(8, Qt::AlignLeft, this);
    for (int i = 0; i < wishes.size(); ++i) {
        chips_.push_back(new KitToggleChip(u"counter-note-"_s + QString::number(i), wishes[i]));
        chips_.back()->whenPressed([this, wish = wishes[i]] {
            const OrderLine* line = currentLine();
            if (line) editOrder(order_, setOrderLineNote, line->product.id, withWish(line->note, wish));
        });
        all->add(chips_.back());
    }
    edit_->whenPressed([this] { return edit(); });
    all->add(edit_);
    refresh_.watch(order);
    refresh();
}

// Without a line for the selected product the last one counts. The pointer leads into the order's
// own vector, so it must not be kept across a change of the order.
const OrderLine* QuickNotes::currentLine() const {
    const std::vector<OrderLine>& lines = order_->lines;
    for (const OrderLine& line : lines) {
        if (line.product.id == order_->selectedProductId) return &line;
    }
    return lines.empty() ? nullptr : &lines.back();
}

void QuickNotes::refresh() {
    const OrderLine* line = currentLine();
    const QStringList asked = line ? wishesIn(line->note) : QStringList();
    for (int i = 0; i < wishes.size(); ++i) {
        chips_[size_t(i)]->setSelected(asked.contains(wishes[i]));
        chips_[size_t(i)]->setEnabled(line);
    }
    edit_->setEnabled(line);
}

Task<> QuickNotes::edit() {
    const OrderLine* line = currentLine();
    if (!line) co_return;
    // Copied before the wait: the order may change while the question is open, and line could then
    // dangle.
    const QString productId = line->product.id;
    const auto note = co_await askForNote(this, line->note);
    if (note) editOrder(order_, setOrderLineNote, productId, *note);
}

}  // namespace zeq
