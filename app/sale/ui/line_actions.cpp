/*
 * Carries out what is done to one line of the current order: choosing it, changing its quantity,
 * writing its note and removing it. Plain changes go through editOrder, while less and removeLine
 * turn to takeBack where goods were already sent, which asks for a reason and hands the host a
 * command. A typed quantity passes through typeQuantity, setQuantity and keepStamps in that order,
 * and typed_ and stamped_ carry what one keystroke must remember for the next. Methods that wait
 * for an answer take their ids, texts and lines by value, as the caller's may be gone when they go
 * on.
 */
#include "app/checkout/payment.h"
#include "app/checkout/ui/take_goods.h"
#include "app/core/elapsed.h"
#include "app/core/text.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/pickers/typed_count.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/cart_actions.h"

namespace zeq {

namespace {

/// So many pieces are as a rule a slip of the finger, or a code in the wrong field.
constexpr Thousandths manyPieces{999'000};

// isNamed puts the product's name into the title, so the unit is then shown for pieces too. isSent
// raises the least in the hint from one step to what was sent: with 3 pieces sent it says 3. The
// hint only tells; what is refused is decided by the isOver that the caller adds.
NumberPrompt quantityPrompt(const OrderLine& line, bool isNamed, bool isSent) {
    const bool isCounted = line.product.unit == ItemUnit::piece;
    const Thousandths least = isSent ? line.sentQuantity : quantityStep(line.product.unit);
    return {.title = isNamed     ? line.product.name
                     : isCounted ? u"Тоо ширхэг"_s
                                 : u"Жин"_s,
            .initial = formatThousandths(line.quantity),
            .isDecimal = !isCounted,
            .unit = isCounted && !isNamed ? QString() : labelOf(line.product.unit),
            .hint = isSent || isCounted ? u"Дор хаяж "_s + formatThousandths(least) : QString(),
            .confirm = u"Болсон"_s,
            .icon = isCounted ? KitIconName::keypad : KitIconName::weightScale,
            .endsWithCode = true};
}

// A free function of the order, so that editOrder can apply it. Without an id the choice is
// cleared.
void select(SaleOrder& order, const std::optional<QString>& productId) {
    order.selectedProductId = productId;
}

/// Asks where it is more than anybody orders.
Task<bool> isMeant(const QWidget* from, Product product, Thousandths quantity) {
    const bool isPiece = product.unit == ItemUnit::piece;
    // Usual quantities are confirmed without a dialog. The two limits differ at their edge: 998
    // pieces pass and 999 are asked about, while a weight of exactly heaviestWeight still passes.
    if (isPiece ? quantity < manyPieces : quantity <= heaviestWeight) co_return true;
    const QString amount =
        isPiece ? formatThousandths(quantity) + u" ширхэг"_s : quantityWithUnit(quantity, product.unit);
    Question question{.title = amount + u". Зөв үү?"_s, .confirm = u"Зөв"_s, .message = product.name};
    co_return co_await ask(from, std::move(question));
}

/// The comma leads to what is added.
QString begunNote(const QString& note) {
    // An empty note stays empty, so that a first note doesn't begin with a comma.
    return note.isEmpty() ? QString() : note + u", "_s;
}

/// Without a comma that nothing follows.
QString endedNote(QString note) {
    // Takes off one character at a time, so "no onion, " ends as "no onion" and a text of nothing
    // but commas and spaces ends empty. This undoes what begunNote put on when nothing was added.
    while (note.endsWith(u',') || note.endsWith(u' '))
        note.chop(1);
    return note;
}

}  // namespace

// Gives a quantity above zero or nothing: a text that can't be read, a number that isn't above
// zero and a denied isMeant all end as nullopt. No order is touched here; that is left to the
// caller.
Task<std::optional<Thousandths>> askForQuantity(const QWidget* from, Product product, Thousandths present) {
    const ItemUnit unit = product.unit;
    // What can't be read counts as zero, so that one comparison with zero refuses both.
    const auto quantityOf = [unit](const QString& typed) {
        return parseQuantityThousandths(typed, unit).value_or(Thousandths());
    };
    // A line made up for the prompt alone. As isSent is false, its sentQuantity isn't read.
    NumberPrompt prompt = quantityPrompt({.product = product, .quantity = present}, true, false);
    // An empty text isn't marked as wrong, since the cashier may only have cleared the field to
    // type anew.
    prompt.isOver = [quantityOf](const QString& typed) {
        return !typed.isEmpty() && quantityOf(typed) <= Thousandths();
    };
    const auto typed = co_await promptText(from, std::move(prompt));
    const Thousandths quantity = quantityOf(typed.value_or(QString()));
    if (quantity <= Thousandths() || !co_await isMeant(from, product, quantity)) co_return std::nullopt;
    co_return quantity;
}

// Tells whether one step less would go below what was sent and still leave something. With 3 sent
// and a step of 1, a line of 3 gives true, as 2 would be left; a line of 4 gives false, as the 3
// sent remain. A line of 1 gives false too, because nothing would be left.
bool lessTakesBack(const CartFacts& facts, const OrderLine& line) {
    const Thousandths step = quantityStep(line.product.unit), left = line.quantity - step;
    return facts.isSent(line) && left >= step && left < line.sentQuantity;
}

// Works as a toggle: the line that is already chosen is let go.
void CartActions::select(const QString& productId) {
    const bool isSelected = order()->selectedProductId == productId;
    // Inside the class the plain name means the method, so the function above needs its namespace.
    editOrder(order(), zeq::select, isSelected ? std::nullopt : std::optional(productId));
}

// Unlike select this never lets a chosen line go, so it suits callers that need the line chosen
// afterwards.
void CartActions::choose(const QString& productId) {
    editOrder(order(), zeq::select, std::optional(productId));
}

void CartActions::step(const QString& productId, int steps) {
    editOrder(order(), adjustOrderLineQuantity, productId, steps);
}

Task<> CartActions::less(QString productId) {
    const CartFacts facts = this->facts();
    const OrderLine* line = facts.line(productId);
    if (!line) co_return;
    if (lessTakesBack(facts, *line)) {
        // Below the sent quantity the line isn't edited directly: takeBack gets the quantity that
        // is to remain, one step less than now.
        co_await takeBack(*line, line->quantity - quantityStep(line->product.unit), facts.stationOf(*line));
    } else {
        step(productId, -1);
    }
}

Task<> CartActions::enterQuantity(QString productId) {
    return askQuantity(productId, false);
}

Task<> CartActions::enterNamedQuantity(QString productId) {
    return askQuantity(productId, true);
}

// A line whose weighing isn't done goes to weighing, any other gets the number prompt. Either way
// the focus is put back at the end, even when the prompt was dismissed.
Task<> CartActions::askQuantity(QString productId, bool isNamed) {
    const CartFacts facts = this->facts();
    const OrderLine* line = facts.line(productId);
    if (!line) co_return;
    // weighWhatWaits isn't told a product, so the line is made the chosen one before the call.
    if (line->weighing != Weighing::done) {
        // It comes on top of what was weighed before.
        choose(productId);
        co_await weighWhatWaits(panel_, host_);
    } else {
        // The prompt's check is quantityProblem, the same that setQuantity asks, so both refuse
        // the same numbers.
        NumberPrompt prompt = quantityPrompt(*line, isNamed, facts.isSent(*line));
        // What can't be sold is typed anew in the same place.
        prompt.isOver = [this, productId](const QString& typed) {
            return !typed.isEmpty() && !quantityProblem(productId, typed).isEmpty();
        };
        // The window's TypedCount is looked up only when a count is taken, and without one nothing
        // happens.
        prompt.takeCount = [panel = panel_](int count) {
            if (TypedCount* next = TypedCount::on(panel->window())) next->set(count);
        };
        const auto text = co_await promptText(panel_, std::move(prompt));
        if (text) co_await typeQuantity(productId, *text);
    }
    refocus();
}

// The lambda holds copies of both texts, because the references may end before the task does.
void CartActions::type(const QString& productId, const QString& text) {
    typing_.run([this, productId, text] { return typeQuantity(productId, text); });
}

// typed_ spans one run of typing at a line: before is the quantity it began with, now is what the
// typing last made of it. From 2 pieces, typing 9, 99 and 999 keeps before at 2, so denying the
// 999 brings back 2 and not 99.
Task<> CartActions::typeQuantity(QString productId, QString text) {
    const CartFacts facts = this->facts();
    const OrderLine* line = facts.line(productId);
    if (!line) co_return;
    // Another product, or a quantity that was changed by something else than typing, starts a new
    // run.
    if (typed_.productId != productId || typed_.now != line->quantity)
        typed_ = {productId, line->quantity, line->quantity};
    const auto quantity = parseQuantityThousandths(text, line->product.unit);
    if (quantity && !co_await isMeant(panel_, line->product, *quantity)) {
        editOrder(order(), setOrderLineQuantity, productId, typed_.before);
        co_return;
    }
    // Copied before the quantity is set: the edit can drop the line's stamps, and keepStamps needs
    // them afterwards.
    const auto stamps = order()->stamps.find(productId);
    const QStringList codes = stamps == order()->stamps.end() ? QStringList() : stamps->second;
    setQuantity(productId, text);
    keepStamps(*line, codes);
    // Read back from the order, not from the text: a refused text leaves the old quantity, and the
    // run must go on from that.
    if (const OrderLine* changed = lineOf(*order(), productId)) typed_.now = changed->quantity;
}

// Brings back stamp codes that were dropped only because a number was half typed. Say 12 pieces
// with codes are typed anew: the 1 drops the codes, which are kept with the quantity 12, and the 2
// makes it 12 again, so they return if the pause was short. A number that stays below 12 doesn't
// get them back.
void CartActions::keepStamps(const OrderLine& before, const QStringList& codes) {
    // Nobody looks for a number's next digit for so long.
    constexpr milliseconds longestPause = 1500ms;
    const OrderLine* now = lineOf(*order(), before.product.id);
    // Stamps that are still there need no help, and a line that is gone can't take them.
    if (!now || order()->stamps.contains(before.product.id)) return;
    const bool isSame = stamped_.productId == before.product.id && !hasPassed(longestPause, stamped_.at);
    if (!codes.isEmpty())
        stamped_ = {before.product.id, codes, before.quantity};
    else if (isSame && now->quantity >= stamped_.quantity)
        editOrder(order(), setOrderStampCodes, before.product.id, std::exchange(stamped_, {}).codes);
    // The pause is counted from the last change that came this far, so a long number may take more
    // than 1.5 seconds in all.
    stamped_.at = zeq::now();
}

// An empty answer means that there is no problem, also when the line is gone. With 3 sent, 2 is
// refused and 3 passes.
QString CartActions::quantityProblem(const QString& productId, const QString& text) const {
    const CartFacts facts = this->facts();
    const OrderLine* line = facts.line(productId);
    if (!line) return {};
    const auto quantity = parseQuantityThousandths(text, line->product.unit).value_or(Thousandths());
    if (quantity <= Thousandths()) return u"Буруу тоо"_s;
    return facts.isSent(*line) && quantity < line->sentQuantity ? u"Илгээснээс бага"_s : QString();
}

// The order is edited only if quantityProblem found nothing. A true result from editOrder is taken
// as a refusal and shown like the others.
void CartActions::setQuantity(const QString& productId, const QString& text) {
    QString problem = quantityProblem(productId, text);
    if (problem.isEmpty() && editOrder(order(), setOrderLineQuantityForProduct, productId, text))
        problem = u"Буруу тоо"_s;
    if (!problem.isEmpty()) showNotice(panel_, problem, {.isError = true, .key = u"sell-quantity"_s});
}

Task<> CartActions::editNote(QString productId) {
    const CartFacts facts = this->facts();
    const OrderLine* line = facts.line(productId);
    if (!line) co_return;
    const auto note = co_await askForNote(panel_, line->note);
    // A dismissed dialog leaves the note as it was, while an empty text is an answer and gets set.
    if (note) editOrder(order(), setOrderLineNote, productId, *note);
    refocus();
}

// An unsent line goes at once. A sent one needs a reason through takeBack, and while voidRefusal
// says why it can't be voided, nothing happens.
Task<> CartActions::removeLine(QString productId) {
    const CartFacts facts = this->facts();
    const OrderLine* line = facts.line(productId);
    if (!line) co_return;
    if (!facts.isSent(*line)) {
        editOrder(order(), removeProductFromOrder, productId);
        if (order()->lines.empty())
            tellMoneyToGiveBack(panel_, host_, facts.order);
        else if (work_.belowLine)
            // Its remarks are the next thing that is pressed.
            choose(QString(order()->lines.back().product.id));
        refocus();
    } else if (facts.voidRefusal.isEmpty()) {
        // The empty quantity is zero: nothing of the line remains.
        co_await takeBack(*line, {}, facts.stationOf(*line));
    }
}

// left is what stays, not what goes: with 5 sent and 2 left the title names 3. Without a
// pickVoidReason dialog nothing is taken back.
Task<> CartActions::takeBack(OrderLine line, Thousandths left, QString station) {
    if (!work_.dialogs.pickVoidReason) co_return;
    const QString title = quantityWithUnit(line.sentQuantity - left, line.product.unit) + u" × "_s +
                          line.product.name + u" · "_s + station;
    const auto reason = co_await work_.dialogs.pickVoidReason(panel_, title);
    if (reason) {
        // Only taking the last line back entirely calls for the money. It is told before carryOut,
        // which changes the order that the text is made from.
        if (left.isZero() && order()->lines.size() == 1) tellMoneyToGiveBack(panel_, host_, *order());
        VoidTableLinesCommand takeBack;
        takeBack.newQuantities[line.product.id] = left;
        takeBack.reason = *reason;
        co_await host_.carryOut(std::move(takeBack));
    }
    refocus();
}

// Gives no text, or one or two parts that each start with a line break: first the payments other
// than QR, then those by QR, each with its own advice.
QString moneyToGiveBackText(const Host& host, const SaleOrder& order) {
    const auto adviceFor = [&](bool isByPhone, const QString& advice) {
        std::vector<PaymentMethod> methods = *host.answer(PaymentMethodsQuery{});
        // Works on a copy of the methods and leaves only one of the two kinds, so a payment is
        // named under one advice.
        std::erase_if(methods, [&](const auto& method) { return isQrPayment(method.kind) != isByPhone; });
        const QString given = givenText(order, methods);
        return given.isEmpty() ? QString() : u"\n%1 төлсөн: %2"_s.arg(given, advice);
    };
    // What came by phone waits among the money to send back: out of the drawer it would go back twice.
    return adviceFor(false, u"мөнгийг нь буцааж өгнө үү."_s) +
           adviceFor(true, u"буцаан шилжүүлнэ үү, бэлнээр бүү өг."_s);
}

void tellMoneyToGiveBack(const QWidget* from, const Host& host, const SaleOrder& order) {
    // trimmed takes off the leading line break and leaves the one between two parts.
    const QString text = moneyToGiveBackText(host, order).trimmed();
    if (!text.isEmpty()) showNotice(from, text, {.isError = true, .persistent = true});
}

Task<std::optional<QString>> askForNote(const QWidget* from, QString note) {
    // note may be captured by reference, because this coroutine keeps it until the dialog is
    // answered.
    const auto build = [&note, from](const Answer<QString>& answer) -> QWidget* {
        auto* field = new KitTextField(u"sell-note-field"_s, {.label = u"Тэмдэглэл"_s});
        // As much as an order keeps.
        field->setMaxLength(500);
        field->setText(begunNote(note));
        field->setAutofocus(true);
        field->setMinimumWidth(lookOf(from).px(420));
        // Shared by the field's submit, the keys below and the save button, so that each way ends
        // the note alike.
        const auto save = [answer, field] { answer(endedNote(field->text())); };
        QObject::connect(field, &KitTextField::submitted, field, save);
        new EndsByKeysBelow(field, save);
        auto* cancel = new KitButton(u"sell-note-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
        cancel->whenPressed([answer] { answer.dismiss(); });
        auto* done = new KitButton(u"sell-note-save"_s, u"Хадгалах"_s);
        done->whenPressed(save);
        return new KitDialogFrame(u"sell-note-dialog"_s, u"Тэмдэглэл"_s, field, {cancel, done});
    };
    const OverlayOptions options{.name = u"Тэмдэглэл"_s};
    co_return co_await showAppDialog<QString>(from, build, options);
}

}  // namespace zeq
