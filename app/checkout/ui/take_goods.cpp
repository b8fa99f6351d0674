#include "app/checkout/ui/take_goods.h"

#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/core/sooner.h"
#include "app/core/text.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/input/scans.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/notices.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/sale/scale.h"

namespace zeq {

namespace {

bool hasScale(const Host& host) {
    return host.answer(ScaleQuery{}).isSetUp();
}

void refuseQuantity(const QWidget* screen) {
    showNotice(screen, u"Буруу тоо"_s, {.isError = true, .key = u"sell-quantity"_s});
}

/// Again, until it is a weight, or the scale has given one. False: given up.
Task<bool> typeWeight(const QWidget* screen, Host& host, Product product) {
    SaleOrderController& order = host.answer(CurrentOrderState{});
    while (isWaitingForWeight(*order, product.id)) {
        NumberPrompt prompt{
            .title = product.name + u" · жин"_s,
            .isDecimal = true,
            .unit = u"кг"_s,
            .hint = formatThousandths(heaviestWeight) + u" кг хүртэл"_s,
            .isOver = [](const QString& text) { return !text.isEmpty() && !parseWeight(text); },
            .confirm = u"Болсон"_s,
            .icon = KitIconName::weightScale,
            .takeCode = [screen, &host](const QString& code) { addMeanwhile(screen, host, code); }};
        const Pending<std::optional<QString>> answer;
        const Watch weighed = order.watch([&order, id = product.id, answer] {
            if (!isWaitingForWeight(*order, id)) answer.give(std::nullopt);
        });
        const auto text = co_await orSooner(promptText(screen, std::move(prompt)), answer);
        if (!isWaitingForWeight(*order, product.id)) co_return true;
        if (!text) co_return false;
        const auto weight = parseWeight(*text);
        if (!weight || editOrder(order, weighOrderLine, product.id, *weight)) refuseQuantity(screen);
    }
    co_return true;
}

/// A scale that says nothing for a second isn't waited for: somebody has to type the weight after all. The
/// next goods are scanned meanwhile.
class SilentScale : public QObject {
  public:
    SilentScale(QWidget* screen, Host& host, Product product)
        : QObject(screen), screen_(screen), host_(host), product_(std::move(product)) {
        wait();
    }

  private:
    void wait() {
        patience_.set(1s, [this] { look(); });
    }
    // It may be unplugged at any time, and whatever else is asked or shown comes first.
    void look() {
        if (!isWaitingForWeight(*host_.answer(CurrentOrderState{}), product_.id)) return deleteLater();
        const bool isBusy = layerOf(screen_).isOpen() || !screen_->isVisible();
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
        new SilentScale(const_cast<QWidget*>(screen), host, std::move(product));
        co_return;
    }
    const bool isWeighed = co_await typeWeight(screen, host, product);
    if (!isWeighed) editOrder(host.answer(CurrentOrderState{}), giveUpWeight, product.id);
    co_await weighWhatWaits(screen, host);
}

}  // namespace

void addMeanwhile(const QWidget* screen, Host& host, const QString& code) {
    const Product* product = soldWithCode(*host.answer(CatalogProductsQuery{}), code);
    if (!product || editOrder(host.answer(CurrentOrderState{}), addProductToOrder, *product))
        refuseCode(screen, code);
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

Task<> takeCode(const QWidget* screen, Host& host, QString code) {
    if (const Product* product = soldWithCode(*host.answer(CatalogProductsQuery{}), code))
        co_await takeGoods(screen, host, Product(*product));
    else
        showNotice(screen, unknownBarcodeText(code), {.isError = true});
}

Task<> takeNextCodes(const QWidget* screen, Host& host) {
    const auto& codes = host.answer(NextCodesState{});
    while (!codes->isEmpty()) {
        const QString code = codes->front();
        if (const auto product = host.write(TakeNextCodeChange{}))
            co_await weighAdded(screen, host, *product);
        else
            showNotice(screen, unknownBarcodeText(code), {.isError = true});
    }
}

Task<bool> weighWhatWaits(const QWidget* screen, Host& host) {
    while (const OrderLine* line = lineToWeigh(*host.answer(CurrentOrderState{}))) {
        const bool isWeighed = co_await typeWeight(screen, host, line->product);
        if (!isWeighed) co_return false;
    }
    co_return true;
}

}  // namespace zeq
