#include "app/sale/ui/cart_line_tile.h"

#include "app/core/text.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/notices.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale_texts.h"

namespace zeq {

QString weighingText(const std::optional<ScaleReading>& scale) {
    if (!scale) return u"Жин холбогдоогүй"_s;
    if (scale->grams > 30'000) return u"Хэт хүнд"_s;
    if (scale->grams < 5) return u"Тавиур хоосон"_s;
    return u"Жин хүлээж байна · "_s + quantityWithUnit(Thousandths(scale->grams), ItemUnit::kilogram);
}

QString unsentText(const OrderLine& line, const CartFacts& facts) {
    const Thousandths unsent = line.quantity - line.sentQuantity;
    if (unsent < Thousandths(1) || facts.stationOf(line).isEmpty()) return {};
    if (line.sentQuantity.isZero()) return u"Илгээгээгүй"_s;
    return u'+' + formatThousandths(unsent) + u" илгээгээгүй"_s;
}

CartLineTile::CartLineTile(const SaleLineTotals& line, CartActions& actions, CartLineKind kind)
    : RowTile(u"sell-line-"_s + line.line.product.id + u"-open"_s, rowStyles::saleLine, {}),
      actions_(actions),
      productId_(line.line.product.id) {
    // The charge for service follows from the others.
    if (line.line.serviceCharge > BasisPoints()) return;
    whenPressed([this] { actions_.select(productId_); });
    const QString key = u"sell-line-"_s + productId_ + u"-count"_s;
    if (kind == CartLineKind::typed) {
        addField(key, line.line.product.unit);
    } else if (line.line.product.unit == ItemUnit::piece) {
        stepper_ = new KitStepper(key);
        stepper_->setNames(u"Нэгээр хасах"_s, u"Нэгээр нэмэх"_s);
        addTrailing(stepper_);
    } else {
        weight_ = new KitIconButton(key, std::nullopt, {}, KitIconButtonStyle::well, 38);
        weight_->whenPressed([this] { run(&CartActions::enterQuantity); });
        addTrailing(weight_);
    }
    if (kind != CartLineKind::bare) setBelow(makeButtons(line.line.product.unit));
}

void CartLineTile::addField(const QString& key, ItemUnit unit) {
    const bool isCounted = unit == ItemUnit::piece;
    less_ = iconOnlyButton(key + u"-less"_s, KitIconName::minus, u"Нэгээр хасах"_s, KitIconButtonStyle::well);
    more_ = iconOnlyButton(key + u"-more"_s, KitIconName::plus, u"Нэгээр нэмэх"_s, KitIconButtonStyle::well);
    more_->whenPressed([this] { actions_.step(productId_, 1); });
    field_ =
        new NumberField(key, {.suffix = isCounted ? QString() : labelOf(unit)}, {.isDecimal = !isCounted});
    field_->setCompact(true);
    field_->input()->setAccessibleName(isCounted ? u"Тоо ширхэг"_s : u"Жин"_s);
    field_->input()->installEventFilter(this);
    // "0." isn't a weight yet.
    const auto isNumber = [this, unit] {
        return parseQuantityThousandths(field_->text(), unit).value_or(Thousandths()) > Thousandths();
    };
    connect(field_, &KitTextField::textEdited, this, [this, isNumber](const QString& text) {
        if (isNumber()) actions_.type(productId_, text);
    });
    connect(field_, &KitTextField::submitted, this, [this, isNumber] {
        if (!isNumber()) showNotice(this, u"Буруу тоо"_s, {.isError = true, .key = u"sell-quantity"_s});
        if (actions_.work().refocus) actions_.work().refocus();
    });
    // Its own wish is a form's width.
    for (QWidget* part : std::initializer_list<QWidget*>{less_, holder(&row()->add(field_)), more_})
        addTrailing(part);
    whenReshaped(this, [this, isCounted] {
        const Look& look = this->look();
        // The name needs the room more; long numbers shrink.
        field_->setFixedWidth(look.px((isCounted ? 64 : 84) * std::min(look.textScale, 1.2)));
        const bool hasRoom = look.units(double(width())) >= 400 * look.textScale;
        setShown(less_, hasRoom);
        setShown(more_, hasRoom);
    });
}

// What was typed and not taken isn't left standing.
bool CartLineTile::eventFilter(QObject* object, QEvent* event) {
    if (field_ && object == field_->input()) {
        if (event->type() == QEvent::FocusIn) actions_.choose(productId_);
        if (event->type() == QEvent::FocusOut && shown_) field_->setText(formatThousandths(*shown_));
    }
    return RowTile::eventFilter(object, event);
}

void CartLineTile::showTyped(Thousandths quantity) {
    const bool isTyped = shown_ == quantity && field_->input()->hasFocus();
    const auto typed = parseQuantityThousandths(field_->text(), ItemUnit::kilogram);
    if (!isTyped && typed != quantity) field_->setText(formatThousandths(quantity));
}

// The line may go while its work still runs: that belongs to the panel.
void CartLineTile::run(Task<> (CartActions::*action)(QString)) {
    actions_.run([this, action] { return (actions_.*action)(productId_); });
}

QWidget* CartLineTile::makeButtons(ItemUnit unit) {
    const bool isCounted = unit == ItemUnit::piece;
    auto* keys =
        new KitIconButton(u"sell-line-keys"_s, isCounted ? KitIconName::keypad : KitIconName::weightScale,
                          isCounted ? u"Тоо"_s : u"Жин"_s, KitIconButtonStyle::well, 40);
    keys->whenPressed([this] { run(&CartActions::enterQuantity); });
    auto* note = new KitIconButton(u"sell-line-note"_s, KitIconName::note, u"Тэмдэглэл"_s,
                                   KitIconButtonStyle::well, 40);
    note->whenPressed([this] { run(&CartActions::editNote); });
    remove_ = new KitIconButton(u"sell-line-remove"_s, KitIconName::trash, u"Хасах"_s,
                                KitIconButtonStyle::danger, 40);
    remove_->whenPressed([this] { run(&CartActions::removeLine); });
    auto* buttons = row();
    // As wide as their words are long.
    buttons->gap(8).add(keys, 4).add(note, 7).add(remove_, 5);
    const auto& more = actions_.work().belowLine;
    if (!more) return holder(buttons);
    return holder(&column()->gap(8).add(more(productId_)).add(buttons));
}

void CartLineTile::showQuantity(const OrderLine& line, const CartFacts& facts) {
    if (weight_) {
        const bool isWeighing = line.weighing != Weighing::done;
        weight_->setLabel(isWeighing ? u"Жин…"_s : quantityWithUnit(line.quantity, line.product.unit));
    }
    if (!stepper_ && !field_) return;
    // The last piece takes its line along.
    const bool isLast = line.quantity <= quantityStep(line.product.unit);
    const auto less = isLast ? &CartActions::removeLine : &CartActions::less;
    const bool takesBack = isLast ? facts.isSent(line) : lessTakesBack(facts, line);
    const bool mayLess = !takesBack || facts.voidRefusal.isEmpty();
    if (field_) {
        showTyped(line.quantity);
        // Typed here it would take the place of what was weighed before.
        field_->setEnabled(line.weighing == Weighing::done);
        return less_->whenPressed(mayLess ? Work([this, less] { run(less); }) : Work());
    }
    KitStepper::Steps steps{.less = [this, less] { run(less); },
                            .more = [this] { actions_.step(productId_, 1); },
                            .value = [this] { run(&CartActions::enterQuantity); }};
    if (!mayLess) steps.less = nullptr;
    stepper_->set(formatThousandths(line.quantity), std::move(steps));
}

void CartLineTile::showLine(const SaleLineTotals& priced, const CartFacts& facts,
                            const std::optional<ScaleReading>& scale) {
    const OrderLine& line = priced.line;
    QString subtitle = formatMoney(line.product.price);
    if (line.product.unit != ItemUnit::piece) subtitle += u" / "_s + labelOf(line.product.unit);
    if (!line.note.isEmpty()) subtitle += u" · "_s + line.note;
    const bool isWeighing = line.weighing != Weighing::done;
    const QString status = isWeighing ? weighingText(scale) : unsentText(line, facts);
    const QString amount = formatMoney(priced.amount);
    // Most lines stay as they are: they needn't be measured again.
    const RowContent& now = content();
    if (now.title != line.product.name || now.subtitle != subtitle || now.status != status ||
        now.value != amount) {
        setContent({.title = line.product.name, .subtitle = subtitle, .status = status, .value = amount});
    }
    setSelected(facts.order.selectedProductId == productId_);
    showQuantity(line, facts);
    if (remove_) remove_->setBlocked(facts.isSent(line) ? facts.voidRefusal : QString());
    if (shown_ && shown_ != line.quantity) flash();
    shown_ = line.quantity;
}

}  // namespace zeq
