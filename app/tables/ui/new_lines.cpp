/*
 * Shows the part of each order line that is above its sent quantity, and edits only that part.
 * Pressing a row writes the selected product into the order; the stepper and the remarks then work
 * on whatever selected() finds there. Edits go through editOrder, and refresh() rebuilds the
 * display from the order, keeping one tile per product between calls.
 */
#include "app/tables/ui/new_lines.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/marks/label.h"
#include "app/kit/rows/row_tile.h"
#include "app/sale/order_edits.h"
#include "app/sale/order_line.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/cart_actions.h"
#include "app/sale/ui/remark_chips.h"

namespace zeq {

namespace {

constexpr Thousandths one{1000};

void selectLine(SaleOrder& order, const QString& productId) {
    order.selectedProductId = productId;
}

}  // namespace

// The stepper is handed to the remark chips, so steps_ has to stay declared before remarks_:
// members are initialised in the order of their declaration.
NewLines::NewLines(SaleOrderController& order, std::function<QString(const Product&)> stationOf)
    : UnsentFrame(u"table-new"_s),
      order_(order),
      stationOf_(std::move(stationOf)),
      count_(new Label({}, {.size = 12, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted})),
      hint_(paragraph(u"Цэснээс дарж нэмнэ."_s, {.colour = &SurfaceTheme::inkMuted})),
      rows_(column()),
      steps_(new KitStepper({}, true)),
      remarks_(new RemarkChips(
          u"table"_s, {u"Халуун ногоогүй"_s, u"Сонгиногүй"_s, u"Хурдан"_s, u"Сүүлд гаргах"_s}, order,
          [this] { return selected(); }, true, steps_)) {
    count_->setObjectName(u"table-new-count"_s);
    auto* head = row();
    head->gap(8)
        .add(new Label(u"Шинэ · илгээгээгүй"_s, {.size = 13, .weight = TextWeight::heavy}), 1)
        .add(count_);
    steps_->setNames(u"Нэгээр хасах"_s, u"Нэгээр нэмэх"_s);
    column(this)->insets(10, 10).gap(8).add(head).add(hint_).add(holder(rows_)).add(remarks_);
}

// Null when nothing is selected, when the product has left the order, or when the kitchen has its
// whole quantity. Without a selection an empty id is looked up.
const OrderLine* NewLines::selected() const {
    const OrderLine* line = lineOf(*order_, order_->selectedProductId.value_or(QString()));
    return line && line->quantity > line->sentQuantity ? line : nullptr;
}

RowTile* NewLines::makeRow(const QString& productId) {
    auto* tile = new RowTile(u"table-new-"_s + productId, rowStyles::saleLine, {});
    tile->whenPressed([this, productId] { editOrder(order_, selectLine, productId); });
    rows_->add(tile);
    return tile;
}

// The stepper shows the unsent part only: 5 ordered with 2 sent reads 3×. While printing, the
// handlers for less and for typing a value are null, and adding stays.
void NewLines::showSteps() {
    const OrderLine* line = selected();
    if (!line) return steps_->set(u"0×"_s, {});
    const QString id = line->product.id;
    steps_->setObjectName(u"table-new-"_s + id);
    steps_->set(formatThousandths(line->quantity - line->sentQuantity) + u'×',
                {.less = isPrinting_ ? nullptr : std::function<void()>([this, id] { less(id); }),
                 .more = [this, id] { editOrder(order_, adjustOrderLineQuantity, id, 1); },
                 .value = isPrinting_ ? nullptr : std::function<void()>([this, id] {
                     asking_.run([this, id] { return enter(id); });
                 })});
}

// Buuz are ordered by the score.
Task<> NewLines::enter(QString productId) {
    // The typed number replaces the unsent part, so the sent part is added back: 2 sent and 3
    // typed make 5.
    const OrderLine* line = lineOf(*order_, productId);
    if (!line) co_return;
    const auto more = co_await askForQuantity(this, line->product, line->quantity - line->sentQuantity);
    // Looked up again, since the order may have changed while the question was open and the old
    // pointer may no longer hold.
    line = lineOf(*order_, productId);
    if (more && line) editOrder(order_, setOrderLineQuantity, productId, line->sentQuantity + *more);
}

// Only what the kitchen hasn't got goes away here.
void NewLines::less(const QString& productId) {
    const OrderLine* line = lineOf(*order_, productId);
    if (!line || line->quantity <= line->sentQuantity) return;
    // Takes off one, or the unsent rest if that is smaller: 2.5 with 2 sent leaves 2. With nothing
    // sent, 1 leaves zero and the product is removed from the order.
    const Thousandths left = line->quantity - std::min(line->quantity - line->sentQuantity, one);
    if (left > Thousandths())
        editOrder(order_, setOrderLineQuantity, productId, left);
    else
        editOrder(order_, removeProductFromOrder, productId);
}

void NewLines::refresh(bool isPrinting) {
    // Set before showSteps() below, which reads it to choose the stepper's handlers.
    isPrinting_ = isPrinting;
    remarks_->setEnabled(!isPrinting);
    const auto lines = unsentLines(order_->lines);
    std::map<QString, RowTile*> now;
    for (const UnsentLine& line : lines) {
        const Product& product = line.line.product;
        const auto known = shown_.find(product.id);
        RowTile* tile = known == shown_.end() ? makeRow(product.id) : known->second;
        tile->setContent(
            {.title = product.name,
             .subtitle = withDots({stationOf_(product), line.line.note}),
             .value = u"%1×  %2"_s.arg(formatThousandths(line.quantity), formatMoney(line.amount()))});
        tile->setSelected(order_->selectedProductId == product.id);
        now.emplace(product.id, tile);
    }
    // Tiles of products that are no longer unsent. They are hidden at once because deleteLater()
    // destroys them only when control is back in the event loop.
    for (const auto& [id, tile] : shown_) {
        if (now.contains(id)) continue;
        tile->hide();
        tile->deleteLater();
    }
    shown_ = std::move(now);
    count_->setText(rowCountText(qint64(lines.size())));
    setShown(hint_, lines.empty());
    setShown(rows_->parentWidget(), !lines.empty());
    showSteps();
}

}  // namespace zeq
