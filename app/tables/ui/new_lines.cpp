#include "app/tables/ui/new_lines.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/marks/label.h"
#include "app/kit/rows/row_tile.h"
#include "app/sale/order_edits.h"
#include "app/sale/order_line.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/remark_chips.h"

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
      remarks_(new RemarkChips(
          u"table"_s, {u"Халуун ногоогүй"_s, u"Сонгиногүй"_s, u"Хурдан"_s, u"Сүүлд гаргах"_s}, order,
          [this] { return selected(); }, true)) {
    count_->setObjectName(u"table-new-count"_s);
    auto* head = row();
    head->gap(8)
        .add(new Label(u"Шинэ · илгээгээгүй"_s, {.size = 13, .weight = TextWeight::heavy}), 1)
        .add(count_);
    column(this)->insets(10, 10).gap(8).add(head).add(hint_).add(rows_).add(remarks_);
}

const OrderLine* NewLines::selected() const {
    const OrderLine* line = lineOf(*order_, order_->selectedProductId.value_or(QString()));
    return line && line->quantity > line->sentQuantity ? line : nullptr;
}

NewLines::Row NewLines::makeRow(const QString& productId) {
    const QString key = u"table-new-"_s + productId;
    Row made{new RowTile(key, rowStyles::saleLine, {}), new KitStepper(key, true)};
    made.steps->setNames(u"Нэгээр хасах"_s, u"Нэгээр нэмэх"_s);
    made.steps->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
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
                   {.less = isPrinting_ ? nullptr : std::function<void()>([this, id] { less(id); }),
                    .more = [this, id] { editOrder(order_, adjustOrderLineQuantity, id, 1); }});
}

// Only what the kitchen hasn't got goes away here.
void NewLines::less(const QString& productId) {
    const OrderLine* line = lineOf(*order_, productId);
    if (!line || line->quantity <= line->sentQuantity) return;
    const Thousandths left = line->quantity - std::min(line->quantity - line->sentQuantity, one);
    if (left > Thousandths())
        editOrder(order_, setOrderLineQuantity, productId, left);
    else
        editOrder(order_, removeProductFromOrder, productId);
}

void NewLines::refresh(bool isPrinting) {
    isPrinting_ = isPrinting;
    remarks_->setEnabled(!isPrinting);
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
}

}  // namespace zeq
