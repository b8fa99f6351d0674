/*
 * Scanned codes, typed counts, stamps and weights go from here into the current order or the next
 * customer's list. While a sale is checked, codes go through addMeanwhile and digits wait as the
 * payment's amount; after the confirmation keepForNext gathers codes with their counts in
 * NextCodesState, and takeNextCodes later empties that into the order. A line may stand there
 * unweighed, and typeWeight asks until it has a weight or somebody gives up. EarlyKeys holds
 * half-typed text between these steps, so whoever uses it up has to forget it. What editOrder
 * returns counts as true when the order refused the change.
 */
#include "app/checkout/ui/take_goods.h"

#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/checkout/pay_checks.h"
#include "app/core/counted_code.h"
#include "app/core/excise_stamp.h"
#include "app/core/sooner.h"
#include "app/core/text.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/fiscal_issue.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/input/scans.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/typed_count.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"
#include "app/sale/scale.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

constexpr Qt::Key payKey = Qt::Key_F12;

bool hasScale(const Host& host) {
    return host.answer(ScaleQuery{}).isSetUp();
}

void refuseQuantity(const QWidget* screen) {
    showNotice(screen, u"Буруу тоо"_s, {.isError = true, .key = u"sell-quantity"_s});
}

/// Again, until it is a weight, or the scale has given one. False: given up.
Task<bool> typeWeight(const QWidget* screen, Host& host, Product product) {
    SaleOrderController& order = host.answer(CurrentOrderState{});
    // They end the number, and come behind it.
    const auto behind = std::make_shared<QStringList>();
    // The order ends this, not the prompt: text that is no weight, or a weight the order refuses,
    // leaves the line waiting, and the next turn asks again.
    while (isWaitingForWeight(*order, product.id)) {
        NumberPrompt prompt{
            .title = product.name + u" · жин"_s,
            .isDecimal = true,
            .unit = u"кг"_s,
            .hint = formatThousandths(heaviestWeight) + u" кг хүртэл"_s,
            .isOver = [](const QString& text) { return !text.isEmpty() && !parseWeight(text); },
            .confirm = u"Болсон"_s,
            .icon = KitIconName::weightScale,
            .takeCode =
                [screen, &host, behind](const QString& code, bool isBehindNumber) {
                    // Digits typed first make the code wait until their weight has been dealt
                    // with; without them it comes into the order at once, under the open prompt.
                    isBehindNumber ? behind->append(code) : addMeanwhile(screen, host, code);
                },
            .takeCount =
                [screen](int count) {
                    if (TypedCount* next = TypedCount::on(screen)) next->set(count);
                }};
        const Pending<std::optional<QString>> answer;
        // The scale may give the weight while the prompt is open. This then answers the wait with
        // nothing, so nobody has to type.
        const Watch weighed = order.watch([&order, id = product.id, answer] {
            if (!isWaitingForWeight(*order, id)) answer.give(std::nullopt);
        });
        const auto text = co_await orSooner(promptText(screen, std::move(prompt)), answer);
        // Both ends can leave `text` empty. If the line still waits, somebody gave up; if not, its
        // weight came from elsewhere, and that counts as done.
        const bool isWaiting = isWaitingForWeight(*order, product.id);
        if (isWaiting && !text) co_return false;
        const auto weight = text ? parseWeight(*text) : std::nullopt;
        if (isWaiting && (!weight || editOrder(order, weighOrderLine, product.id, *weight)))
            refuseQuantity(screen);
        for (const QString& code : std::exchange(*behind, {}))
            addMeanwhile(screen, host, code);
    }
    co_return true;
}

/// A scale that says nothing for a second isn't waited for: somebody has to type the weight after all. The
/// next goods are scanned meanwhile.
class SilentScale : public QObject {
  public:
    // The screen owns it, so it goes with the screen at the latest; sooner, it deletes itself when
    // the line no longer waits or the question is over.
    SilentScale(QWidget* screen, Host& host, Product product)
        : QObject(screen), screen_(screen), host_(host), product_(std::move(product)) {
        wait();
    }

  private:
    void wait() {
        patience_.set(1s, [this] { look(); });
    }
    // It may be unplugged at any time, and whatever else is asked, shown or typed comes first.
    void look() {
        if (!isWaitingForWeight(*host_.answer(CurrentOrderState{}), product_.id)) return deleteLater();
        const TypedCount* next = TypedCount::on(screen_);
        // Each of these puts the question off by another second, after which the order is asked
        // first: a line weighed meanwhile needs no question.
        const bool isBusy = layerOf(screen_).isOpen() || !screen_->isVisible() || (next && next->isBegun());
        if (isBusy || host_.answer(ScaleQuery{})->reading) return wait();
        flows_.start(ask(), u"ask for a weight"_s);
    }
    Task<> ask() {
        const bool isWeighed = co_await typeWeight(screen_, host_, product_);
        if (!isWeighed) editOrder(host_.answer(CurrentOrderState{}), giveUpWeight, product_.id);
        deleteLater();
    }

    QWidget* screen_;
    Host& host_;
    Product product_;
    Alarm patience_;
    Flows flows_;
};

/// Who gives no weight leaves the order as it was.
Task<> weighAdded(const QWidget* screen, Host& host, Product product) {
    if (product.unit != ItemUnit::kilogram) co_return;
    if (hasScale(host)) {
        // The caller isn't kept waiting for a scale: the line stands unweighed while this looks
        // every second whether somebody has to be asked. The cast is there because a QObject can't
        // have a const parent.
        new SilentScale(const_cast<QWidget*>(screen), host, std::move(product));
        co_return;
    }
    const bool isWeighed = co_await typeWeight(screen, host, product);
    if (!isWeighed) editOrder(host.answer(CurrentOrderState{}), giveUpWeight, product.id);
    // What was scanned during the question may be sold by weight, too, and was added unweighed. It
    // is asked for even if this product was given up.
    co_await weighWhatWaits(screen, host);
}

}  // namespace

void tellOfStamp(const QWidget* screen) {
    QApplication::beep();
    showNotice(screen, u"Онцгой татварын тэмдэг: төлбөр авахад уншуулна."_s, {.isError = true});
}

// True says that the code was a stamp, not that a bottle got it: a repeated or unneeded one ends
// here as well, so that callers don't take it for unknown goods.
bool takeStamp(const QWidget* screen, Host& host, const QString& code) {
    if (!isExciseStamp(code)) return false;
    SaleOrderController& order = host.answer(CurrentOrderState{});
    // Looked for under every product, since one stamp can't stand for two bottles; "ab1" and "AB1"
    // are the same.
    const bool isRead = std::ranges::any_of(
        order->stamps, [&](const auto& own) { return own.second.contains(code, Qt::CaseInsensitive); });
    const auto missing = linesMissingStamps(linesWithStamps(host, order->lines), order->stamps);
    if (isRead) {
        showNotice(screen, u"Энэ тэмдэг аль хэдийн уншигдсан."_s, {.isError = true});
    } else if (missing.empty()) {
        tellOfStamp(screen);
    } else {
        const Product& bottle = missing.front().line.product;
        const auto own = order->stamps.find(bottle.id);
        QStringList codes = own == order->stamps.end() ? QStringList() : own->second;
        codes << code;
        showNotice(screen, bottle.name + u": тэмдэг уншигдлаа"_s);
        editOrder(order, setOrderStampCodes, QString(bottle.id), codes);
    }
    return true;
}

void addMeanwhile(const QWidget* screen, Host& host, const QString& code) {
    const Product* product = soldWithCode(*host.answer(CatalogProductsQuery{}), code);
    EarlyKeys& early = EarlyKeys::of(screen);
    const CountedCode typed = countedCode(*early.text());
    const bool isCount = !early.text()->isEmpty() && typed.code.isEmpty();
    // Other digits are the payment's.
    if (isCount) early.forget();
    if (!product && takeStamp(screen, host, code)) return;
    // Also of what nobody knows: it isn't the next one's.
    TypedCount* before = TypedCount::on(screen);
    // A count typed early wins over the screen's own, and without either it is one piece. With an
    // early 3 the order gets three, and TypedCount stays as it is.
    const int count = isCount ? typed.count : before ? before->take() : 1;
    if (!product || editOrder(host.answer(CurrentOrderState{}), addProductsToOrder, *product, count))
        refuseCode(screen, code);
}

// The list holds text, count included; takeNextCodes reads it back with countedCode, so both have
// to keep to one form.
static void addToNext(Host& host, const CountedCode& counted) {
    auto& codes = host.answer(NextCodesState{});
    codes.set(*codes + QStringList(textOf(counted)));
}

static void keepForNext(const QWidget* screen, Host& host, const QString& code) {
    EarlyKeys& early = EarlyKeys::of(screen);
    // One more lay behind the others: the amount is for all of them, unless it was confirmed, too.
    if (early.hold(payKey)) return early.isOver() ? refuseCode(screen, code) : addToNext(host, {1, code});
    // Before "pay", typed text is this code's count: a 3 makes three pieces. If it holds a code
    // itself, it is dropped and the scanned one goes in once. It is forgotten before the problem
    // is looked at, or a refused count would stick to the next scan.
    const QString problem = countProblem(*early.text());
    const CountedCode typed = countedCode(*early.text());
    early.forget();
    if (!problem.isEmpty()) return refuseCode(screen, code, problem);
    addToNext(host, {typed.code.isEmpty() ? typed.count : 1, code});
}

/// Whoever has pressed "pay" types the amount in one go.
static bool keepAmount(const QWidget* screen, const QKeyEvent& key) {
    static constexpr std::array ways{Qt::Key_F1, Qt::Key_F2, Qt::Key_F3, Qt::Key_F5};
    EarlyKeys& early = EarlyKeys::of(screen);
    if (std::ranges::find(ways, key.key()) == ways.end()) return early.take(key);
    early.keep(key);
    return true;
}

// The order of the questions matters: once payKey is held, what is typed is the amount's, even an
// Enter. payKey itself is kept when the next customer has goods, and wipes half-typed text. False
// leaves the key to the window.
static bool keepForNext(const QWidget* screen, Host& host, const QKeyEvent& key) {
    EarlyKeys& early = EarlyKeys::of(screen);
    if (early.hold(payKey)) return keepAmount(screen, key);
    if (key.key() == payKey && !host.answer(NextCodesState{})->isEmpty()) {
        early.forget();
        early.keep(key);
        return true;
    }
    if (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter) {
        const CountedCode typed = countedCode(*early.text());
        if (typed.code.isEmpty()) return false;
        // Digits are kept even if no product has them, and takeNextCodes notes them as unsold
        // later; other text has to be a known code.
        const bool isNumber = std::ranges::all_of(typed.code, [](QChar each) { return each.isDigit(); });
        if (isNumber || soldWithCode(*host.answer(CatalogProductsQuery{}), typed.code)) {
            early.forget();
            addToNext(host, typed);
        } else {
            // A name is looked for where its goods can be seen.
            QApplication::beep();
        }
        return true;
    }
    const bool erases = key.key() == Qt::Key_Backspace && !early.text()->isEmpty();
    if (!erases && !writesText(key)) return false;
    early.keep(key);
    return true;
}

void takeOverSale(KeyKeeper* window, Host& host, OverSale over) {
    const auto isChecking = [over] { return over.isChecking && over.isChecking(); };
    const auto tell = [over] {
        if (over.kept) over.kept();
    };
    takeCodes(window, [window, &host, isChecking, tell](const QString& code) {
        if (!isChecking()) {
            keepForNext(window, host, code);
            return tell();
        }
        // Whoever has confirmed the payment is with the next customer.
        EarlyKeys::of(window).isOver() ? refuseCode(window, code) : addMeanwhile(window, host, code);
    });
    window->whenTyped([window, &host, isChecking, tell](const QKeyEvent& key) {
        if (isChecking()) return keepAmount(window, key);
        const bool isKept = keepForNext(window, host, key);
        if (isKept) tell();
        return isKept;
    });
}

Task<> takeGoods(const QWidget* screen, Host& host, Product product, int count) {
    // A second bag would share the weight of the first.
    if (isWaitingForWeight(*host.answer(CurrentOrderState{}), product.id))
        refuseCode(screen, product.name);
    else if (editOrder(host.answer(CurrentOrderState{}), addProductsToOrder, product, count))
        refuseQuantity(screen);
    else
        co_await weighAdded(screen, host, std::move(product));
}

Task<> takeNextCodes(const QWidget* screen, Host& host) {
    const auto& codes = host.answer(NextCodesState{});
    EarlyKeys& early = EarlyKeys::of(screen);
    while (!codes->isEmpty()) {
        // Read before the change takes the entry off the list, as a stamp or an unsold code still
        // needs it below. Codes added while a weight is asked for are met on a later turn.
        const QString code = countedCode(codes->front()).code;
        if (const auto product = host.write(TakeNextCodeChange{})) {
            // What was typed behind the last one is its weight.
            const bool isWeighed = product->unit == ItemUnit::kilogram && !hasScale(host);
            if (isWeighed && codes->isEmpty() && !early.hold(payKey)) early.press();
            co_await weighAdded(screen, host, *product);
        } else if (!takeStamp(screen, host, code))
            editOrder(host.answer(CurrentOrderState{}), noteUnsold, code);
    }
    // The paid sale may still stand before it.
    if (!layerOf(screen).isOpen()) early.press();
}

Task<> hearOfNewGoods(const Host& host) {
    co_await withLimit(host.carryOut(HearNewsCommand()), 2s, SyncPullResult());
}

Task<bool> weighWhatWaits(const QWidget* screen, Host& host) {
    // The line lies in the order, which may change during the question. typeWeight has its own
    // copy of the product, and each turn looks for a waiting line anew.
    while (const OrderLine* line = lineToWeigh(*host.answer(CurrentOrderState{}))) {
        const bool isWeighed = co_await typeWeight(screen, host, line->product);
        if (!isWeighed) co_return false;
    }
    co_return true;
}

}  // namespace zeq
