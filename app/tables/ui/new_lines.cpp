#include "app/tables/ui/new_lines.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/marks/label.h"
#include "app/kit/rows/row_tile.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/cart_actions.h"

namespace zeq {

namespace {

constexpr Thousandths one{1000};

void selectLine(SaleOrder& order, const QString& productId) {
    order.selectedProductId = productId;
}

}  // namespace

NewLines::NewLines(SaleOrderController& order, std::function<QString(const Product&)> stationOf)
    : Surface(&SurfaceTheme::card, 18, &SurfaceTheme::shadowCard, u"table-new"_s),
      order_(order),
      stationOf_(std::move(stationOf)),
      count_(new Label({}, {.size = 12, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted})),
      hint_(paragraph(u"Цэснээс дарж нэмнэ."_s, {.colour = &SurfaceTheme::inkMuted})),
      rows_(column()),
      note_(new KitButton(u"table-note-edit"_s, u"Тэмдэглэл"_s, KitButtonTone::quiet)) {
    count_->setObjectName(u"table-new-count"_s);
    auto* head = row();
    head->gap(8)
        .add(new Label(u"Шинэ · илгээгээгүй"_s, {.size = 13, .weight = TextWeight::heavy}), 1)
        .add(count_);
    auto* notes = new Wrap(6);
    const QString presets[] = {u"Халуун ногоогүй"_s, u"Сонгиногүй"_s, u"Хурдан"_s, u"Сүүлд гаргах"_s};
    for (const QString& preset : presets) {
        auto* chip = new KitToggleChip(u"table-note-%1"_s.arg(presets_.size()), preset);
        presets_.push_back({chip, preset});
        notes->add(chip);
    }
    note_->setIcon(KitIconName::note);
    note_->setSmallText(true);
    note_->setCompact(true);
    notes->add(note_);
    column(this)->insets(10, 10).gap(8).add(head).add(hint_).add(rows_).add(holder(notes));
}

const OrderLine* NewLines::selected() const {
    for (const OrderLine& line : order_->lines) {
        if (line.product.id == order_->selectedProductId && line.quantity > line.sentQuantity) return &line;
    }
    return nullptr;
}

NewLines::Row NewLines::makeRow(const QString& productId) {
    const QString key = u"table-new-"_s + productId;
    Row made{new RowTile(key, rowStyles::saleLine, {}), new KitStepper(key, true)};
    made.steps->setNames(u"Нэгээр хасах"_s, u"Нэгээр нэмэх"_s);
    made.tile->addTrailing(made.steps);
    made.tile->whenPressed([this, productId] { editOrder(order_, selectLine, productId); });
    rows_->add(made.tile);
    return made;
}

void NewLines::showRow(const Row& row, const UnsentLine& line) {
    const QString id = line.line.product.id;
    const QString note = line.line.note.isEmpty() ? QString() : u"– "_s + line.line.note;
    row.tile->setContent({.title = line.line.product.name,
                          .subtitle = withDots({stationOf_(line.line.product), note}),
                          .value = formatMoney(line.amount())});
    row.tile->setSelected(order_->selectedProductId == id);
    row.steps->set(formatThousandths(line.quantity) + u'×',
                   {.less = [this, id] { less(id); },
                    .more = [this, id] { editOrder(order_, adjustOrderLineQuantity, id, 1); }});
}

// Only what the kitchen hasn't got goes away here.
void NewLines::less(const QString& productId) {
    const auto& lines = order_->lines;
    const auto line =
        std::ranges::find(lines, productId, [](const OrderLine& line) { return line.product.id; });
    if (line == lines.end() || line->quantity <= line->sentQuantity) return;
    const Thousandths left = line->quantity - std::min(line->quantity - line->sentQuantity, one);
    if (left > Thousandths())
        editOrder(order_, setOrderLineQuantity, productId, left);
    else
        editOrder(order_, removeProductFromOrder, productId);
}

void NewLines::setNote(const QString& note) {
    if (const OrderLine* line = selected())
        editOrder(order_, setOrderLineNote, QString(line->product.id), note);
}

Task<> NewLines::editNote() {
    const OrderLine* line = selected();
    if (!line) co_return;
    const auto note = co_await askForNote(this, line->note);
    if (note) setNote(*note);
}

void NewLines::showNotes(const OrderLine* selected) {
    const QStringList notes = selected ? notesOf(selected->note) : QStringList();
    for (const auto& [chip, preset] : presets_) {
        chip->setSelected(notes.contains(preset));
        chip->whenPressed(selected ? Work([this, preset = preset] {
            if (const OrderLine* line = this->selected()) setNote(toggledNote(line->note, preset));
        })
                                   : Work());
    }
    note_->whenPressed(selected ? Work([this] { return editNote(); }) : Work());
}

void NewLines::refresh() {
    const auto lines = unsentLines(order_->lines);
    std::map<QString, Row> now;
    for (const UnsentLine& line : lines) {
        const QString& id = line.line.product.id;
        const auto known = shown_.find(id);
        const Row row = known == shown_.end() ? makeRow(id) : known->second;
        showRow(row, line);
        now.emplace(id, row);
    }
    for (const auto& [id, row] : shown_) {
        if (now.contains(id)) continue;
        row.tile->hide();
        row.tile->deleteLater();
    }
    shown_ = std::move(now);
    count_->setText(rowCountText(qint64(lines.size())));
    setShown(hint_, lines.empty());
    showNotes(selected());
}

}  // namespace zeq
