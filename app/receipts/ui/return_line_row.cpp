/*
 * Builds a card for one sold line and works out what a typed quantity is worth. The constructor
 * settles the shape: with nothing left to return it stops at a badge, otherwise it adds the
 * quantity field, the amount and the restock toggle. Typing and setQuantity() both end in
 * showAmount(), which reads the field back through quantity() and holds it against left(). Edits
 * and toggles by hand emit changed(); setQuantity() and proposeRestock() don't emit it themselves.
 */
#include "app/receipts/ui/return_line_row.h"

#include "app/core/text.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/pill.h"

namespace zeq {

ReturnLineRow::ReturnLineRow(int place, const SaleLineTotals& sold, const ReturnedPart& earlier,
                             bool restocks, QWidget* parent)
    : KitCard(KitCardSize::small, u"return-line-%1"_s.arg(place), parent),
      sold_(sold),
      earlier_(earlier),
      restocks_(restocks) {
    const Product& product = sold.line.product;
    const auto text = [&](Thousandths quantity) { return quantityText(quantity, product.unit); };
    auto* texts = column();
    texts->gap(2)
        .add(new Label(product.name, {.size = 16, .weight = TextWeight::heavy, .lineHeight = 1.3},
                       {.lines = 2}))
        .add(new Label(u"Зарсан "_s + text(sold.line.quantity) + u" · Буцсан "_s + text(earlier.quantity),
                       {.size = 13, .colour = &SurfaceTheme::inkMuted}, {.lines = 2}));
    auto* line = row();
    line->gap(12).add(texts, 5);
    auto* all = column(this);
    all->insets(14, 12).gap(8).add(line);
    // The early return leaves field_, amount_ and restock_ null, so methods that can be called
    // from outside test the pointers first.
    if (left() <= Thousandths()) {
        line->add(kitBadge(u"Бүгд буцсан"_s), 0, Qt::AlignVCenter);
        return;
    }
    // Asks unit() and not the product's own unit, so that a service charge line takes decimals
    // even if it was sold as a piece.
    const bool isPiece = unit() == ItemUnit::piece;
    field_ =
        new NumberField(u"return-qty-%1"_s.arg(place),
                        {.label = u"Буцаах"_s, .suffix = labelOf(product.unit)}, {.isDecimal = !isPiece});
    addNumberPad(field_, {.title = product.name, .isDecimal = !isPiece, .unit = labelOf(product.unit)});
    connect(field_, &KitTextField::textEdited, this, [this] {
        showAmount();
        emit changed();
    });
    amount_ = new Label({}, {.size = 16, .weight = TextWeight::heavy, .tabular = true},
                        {.alignment = Qt::AlignRight | Qt::AlignVCenter});
    amount_->setObjectName(u"return-amount-%1"_s.arg(place));
    line->add(field_, 4);

    restock_ = new KitToggle(u"return-restock-%1"_s.arg(place), u"Агуулахад"_s, KitToggle::Form::box);
    restock_->setOn(restocks);
    restock_->setEnabled(restocks);
    // A choice made by hand sets isRestockByHand_ for good, and from then on proposeRestock()
    // leaves the toggle alone.
    restock_->whenChanged([this](bool on) {
        isRestockByHand_ = true;
        isRestocked_ = on;
        restock_->setOn(on);
        emit changed();
    });
    // Beside the quantity there would be no room for millions.
    all->add(&row()
                  ->gap(8)
                  .add(restock_)
                  .add(new Label(restocks ? u"Агуулахад"_s : u"Нөөц тоолдоггүй"_s,
                                 {.size = 14, .colour = &SurfaceTheme::inkMuted}),
                       1)
                  .add(amount_));
    showAmount();
}

ItemUnit ReturnLineRow::unit() const {
    return isServiceCharge() ? ItemUnit::kilogram : sold_.line.product.unit;
}

// An empty field, or no field at all, is a valid zero; only text that can't be parsed gives none.
// The upper limit isn't checked here, so callers compare with left() themselves.
std::optional<Thousandths> ReturnLineRow::quantity() const {
    if (!field_ || field_->text().trimmed().isEmpty()) return Thousandths();
    return parseQuantityThousandths(field_->text(), unit());
}

void ReturnLineRow::proposeRestock(bool isGood) {
    if (isRestockByHand_ || !restocks_ || !restock_) return;
    isRestocked_ = isGood;
    restock_->setOn(isGood);
}

// Zero is written as an empty field, which quantity() reads back as zero.
void ReturnLineRow::setQuantity(Thousandths quantity) {
    if (!field_) return;
    field_->setText(quantity.isZero() ? QString() : formatThousandths(quantity));
    showAmount();
}

// With 5 sold and 2 returned earlier, 3 are left: typing 3 is priced by returnLineAmount(), typing
// 4 gives zero.
Tugriks ReturnLineRow::amount() const {
    const Thousandths wanted = quantity().value_or(Thousandths());
    return wanted > left() ? Tugriks() : returnLineAmount(sold_, earlier_, wanted);
}

void ReturnLineRow::showAmount() {
    amount_->setText(formatMoney(amount()));
    const auto wanted = quantity();
    // Zero and exactly left() are both accepted. Unparsable, negative or larger input shows the
    // most that can come back.
    field_->setError(wanted && *wanted >= Thousandths() && *wanted <= left()
                         ? QString()
                         : u"%1 хүртэл"_s.arg(quantityText(left(), sold_.line.product.unit)));
}

}  // namespace zeq
