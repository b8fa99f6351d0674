/*
 * Shows one line of the order and turns presses and typing on it into calls of CartActions. The
 * constructor picks one way to change the quantity (a typed field, a stepper or a button with the
 * weight), and the pointers of the others stay null, which later code tests. Nothing here changes
 * the order directly: the action does, and showLine then brings the new quantity back. shown_
 * keeps the quantity of the last showLine, by which the tile tells a real change from a mere
 * refresh.
 */
#include "app/sale/ui/cart_line_tile.h"

#include "app/core/text.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/layout/box.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/line_tools.h"

namespace zeq {

// The limits themselves still pass: 30000 g and 5 g both give the waiting text, 30001 g is too
// heavy and 4 g, or less than nothing, is an empty tray. Grams are thousandths of a kilogram, so
// 1250 g needs no conversion to read as 1.25 kg.
QString weighingText(const std::optional<ScaleReading>& scale) {
    if (!scale) return u"Жин холбогдоогүй"_s;
    if (scale->grams > 30'000) return u"Хэт хүнд"_s;
    if (scale->grams < 5) return u"Тавиур хоосон"_s;
    return u"Жин хүлээж байна · "_s + quantityWithUnit(Thousandths(scale->grams), ItemUnit::kilogram);
}

QString unsentText(const OrderLine& line, const CartFacts& facts) {
    const Thousandths unsent = line.quantity - line.sentQuantity;
    // The charge for service may stand in a category of dishes.
    if (line.serviceCharge > BasisPoints()) return {};
    // Also ends here when more was sent than the line now holds, as the difference is then below
    // zero. Otherwise 3 ordered with 1 sent gives "+2", and with none sent the word stands without
    // a number.
    if (unsent < Thousandths(1) || facts.stationOf(line).isEmpty()) return {};
    if (line.sentQuantity.isZero()) return u"Илгээгээгүй"_s;
    return u'+' + formatThousandths(unsent) + u" илгээгээгүй"_s;
}

// A line with a service charge leaves early: it can't be pressed and has no control, so the null
// checks in showQuantity matter for it. The id is copied because the tile outlives the totals it
// was made from.
CartLineTile::CartLineTile(const SaleLineTotals& line, CartActions& actions, CartLineKind kind)
    : RowTile(u"sell-line-"_s + line.line.product.id + u"-open"_s, rowStyles::saleLine, {}),
      actions_(actions),
      productId_(line.line.product.id),
      isWeighed_(line.line.product.unit != ItemUnit::piece) {
    // The charge for service follows from the others.
    if (line.line.serviceCharge > BasisPoints()) return;
    whenPressed([this] { actions_.select(productId_); });
    const QString key = u"sell-line-"_s + productId_ + u"-count"_s;
    if (kind == CartLineKind::typed) {
        addField(key, line.line.product.unit);
    } else if (!isWeighed_) {
        stepper_ = new KitStepper(key);
        stepper_->setNames(u"Нэгээр хасах"_s, u"Нэгээр нэмэх"_s);
        stepper_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
        addTrailing(stepper_);
    } else {
        weight_ = new KitIconButton(key, std::nullopt, {}, KitIconButtonStyle::well, 38);
        weight_->whenPressed([this] { run(&CartActions::enterQuantity); });
        addTrailing(weight_);
    }
    // The tools have to exist before unfold, which looks at them to decide whether anything goes
    // below the line.
    if (kind == CartLineKind::buttons) tools_ = new LineTools(actions, LineToolsPlace::onLine);
    if (kind != CartLineKind::bare) unfold();
}

void CartLineTile::addField(const QString& key, ItemUnit unit) {
    const bool isCounted = unit == ItemUnit::piece;
    less_ = iconOnlyButton(key + u"-less"_s, KitIconName::minus, u"Нэгээр хасах"_s, KitIconButtonStyle::well);
    more_ = iconOnlyButton(key + u"-more"_s, KitIconName::plus, u"Нэгээр нэмэх"_s, KitIconButtonStyle::well);
    more_->whenPressed([this] { more(); });
    field_ =
        new NumberField(key, {.suffix = isCounted ? QString() : labelOf(unit)}, {.isDecimal = !isCounted});
    field_->setCompact(true);
    field_->setErrorInside(true);
    field_->input()->setAccessibleName(isCounted ? u"Тоо ширхэг"_s : u"Жин"_s);
    field_->input()->installEventFilter(this);
    connect(field_, &KitTextField::textEdited, this, &CartLineTile::takeTyped);
    // An error can come or go between two calls of showLine, so the row's status is put in anew
    // here, with the rest of its content kept.
    connect(field_, &FieldFrame::errorChanged, this, [this] {
        RowContent now = content();
        now.status = status();
        setContent(std::move(now));
    });
    // Hands a typed count on as keys: "12" becomes 1, 2 and *. The focus moves away first; where
    // there is nowhere to move it, the count is left alone.
    connect(field_, &NumberField::counted, this, [this](const QString& count) {
        if (!actions_.work().refocus) return;
        actions_.work().refocus();
        EarlyKeys& keys = EarlyKeys::of(this);
        for (const QChar each : count + u'*')
            keys.keep({QEvent::KeyPress, each.unicode(), {}, each});
        keys.press();
    });
    // Whoever typed nothing that can be sold stays to type it again.
    connect(field_, &KitTextField::submitted, this, [this] {
        field_->setError(actions_.quantityProblem(productId_, field_->text()));
        if (field_->error().isEmpty() && actions_.work().refocus) actions_.work().refocus();
    });
    // Its own wish is a form's width.
    for (QWidget* part : std::initializer_list<QWidget*>{less_, holder(&row()->add(field_)), more_})
        addTrailing(part);
    whenReshaped(this, [this] {
        const Look& look = this->look();
        // The name needs the room more; long numbers shrink. A finger that goes down the lines finds "−" in
        // one place, weighed or not.
        field_->setFixedWidth(look.px(84 * std::min(look.textScale, 1.2)));
        // Both limits follow the text size. At scale 1.5 the field stops at 84 × 1.2 = 100.8
        // units, while the buttons need a tile of 600 units instead of 400.
        const bool hasRoom = look.units(double(width())) >= 400 * look.textScale;
        setShown(less_, hasRoom);
        setShown(more_, hasRoom);
    });
}

// What was typed and not taken isn't left standing.
bool CartLineTile::eventFilter(QObject* object, QEvent* event) {
    if (field_ && object == field_->input()) {
        if (event->type() == QEvent::FocusIn) actions_.choose(productId_);
        // Before the first showLine there is no quantity to put back. The event is passed on in
        // any case, so the field still handles its own focus.
        if (event->type() == QEvent::FocusOut && shown_) {
            field_->setText(formatThousandths(*shown_));
            field_->setSlip({});
            field_->setError({});
        }
    }
    return RowTile::eventFilter(object, event);
}

// A beginning only hides the error; the quantity is taken solely when quantityProblem finds
// nothing. So an emptied field stays quiet, while a problem with "0" is shown for pieces but not
// for a weight.
void CartLineTile::takeTyped(const QString& text) {
    const QString problem = actions_.quantityProblem(productId_, text);
    // "0." isn't a weight yet.
    const bool isBegun = text.isEmpty() || (isWeighed_ && text.toDouble() == 0);
    field_->setError(isBegun ? QString() : problem);
    if (problem.isEmpty()) actions_.type(productId_, text);
}

QString CartLineTile::status() const {
    return field_ && !field_->error().isEmpty() ? field_->error() : status_;
}

// Leaves the text alone while somebody types and the quantity is still the one shown last: with 2
// shown, an emptied field survives a refresh. If the order then says 5, the text becomes 5 despite
// the focus. Text of equal value, such as "1.50" for 1.5, isn't rewritten. This relies on shown_
// still holding the previous quantity.
void CartLineTile::showTyped(Thousandths quantity) {
    const bool isTyped = shown_ == quantity && field_->input()->hasFocus();
    const auto typed = parseQuantityThousandths(field_->text(), ItemUnit::kilogram);
    if (!isTyped && typed != quantity) field_->setText(formatThousandths(quantity));
}

// The line may go while its work still runs: that belongs to the panel.
void CartLineTile::run(Task<> (CartActions::*action)(QString)) {
    // The action takes the id by value, so its coroutine has a copy of its own once it has
    // started.
    actions_.run([this, action] { return (actions_.*action)(productId_); });
}

// Where lines unfold they stay as they are: the next press would meet another button.
void CartLineTile::chooseForStep() {
    if (!unfolds_) actions_.choose(productId_);
}

void CartLineTile::more() {
    chooseForStep();
    actions_.step(productId_, 1);
}

// The last piece takes its line along.
void CartLineTile::less() {
    // isLast_ comes from the last showQuantity, which judged by the same flag whether this press
    // is allowed.
    if (isLast_) return run(&CartActions::removeLine);
    chooseForStep();
    run(&CartActions::less);
}

void CartLineTile::unfold() {
    const auto& more = actions_.work().belowLine;
    unfolds_ = more || tools_;
    if (!unfolds_) return;
    auto* below = column();
    below->gap(8);
    if (more) below->add(more(productId_));
    if (tools_) below->add(tools_);
    setBelow(holder(below));
}

void CartLineTile::showQuantity(const OrderLine& line, const CartFacts& facts) {
    if (weight_) {
        const bool isWeighing = line.weighing != Weighing::done;
        weight_->setLabel(isWeighing ? u"Жин…"_s : quantityWithUnit(line.quantity, line.product.unit));
    }
    if (!stepper_ && !field_) return;
    // With a step of 1, a quantity of 1 is the last, and so is anything below it.
    isLast_ = line.quantity <= quantityStep(line.product.unit);
    // Removing the last step removes the whole line, so anything sent counts. Before that, only a
    // step that reaches into the sent part needs the right to take back.
    const bool takesBack = isLast_ ? facts.isSent(line) : lessTakesBack(facts, line);
    const bool mayLess = !takesBack || facts.voidRefusal.isEmpty();
    if (field_) {
        showTyped(line.quantity);
        // Typed here it would take the place of what was weighed before.
        field_->setEnabled(line.weighing == Weighing::done);
        // Given anew each time, since the right can change; an empty Work takes the press away.
        return less_->whenPressed(mayLess ? Work([this] { less(); }) : Work());
    }
    KitStepper::Steps steps{.less = [this] { less(); },
                            .more = [this] { more(); },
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
    status_ = isWeighing ? weighingText(scale) : unsentText(line, facts);
    // The line's own status is asked for only when neither the scale nor the kitchen has something
    // to say.
    if (status_.isEmpty() && actions_.work().lineStatus) status_ = actions_.work().lineStatus(line.product);
    const QString status = this->status();
    const QString amount = formatMoney(priced.amount);
    // Most lines stay as they are: they needn't be measured again.
    const RowContent& now = content();
    if (now.title != line.product.name || now.subtitle != subtitle || now.status != status ||
        now.value != amount) {
        setContent({.title = line.product.name, .subtitle = subtitle, .status = status, .value = amount});
    }
    setSelected(facts.order.selectedProductId == productId_);
    showQuantity(line, facts);
    if (tools_) tools_->showLine(&line, facts);
    // The first showing has nothing to compare with and doesn't flash. shown_ is set last because
    // both this check and showTyped need the old quantity.
    if (shown_ && shown_ != line.quantity) flash();
    shown_ = line.quantity;
}

}  // namespace zeq
