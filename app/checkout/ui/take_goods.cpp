#include "app/checkout/ui/take_goods.h"

#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/notices.h"
#include "app/kit/scans.h"
#include "app/printing/scale.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"

namespace zeq {

namespace {

bool hasScale(const Host& host) {
    return host.answer(ScaleQuery{}).isSetUp();
}

void refuseQuantity(const QWidget* screen) {
    showNotice(screen, u"Буруу тоо"_s, {.isError = true, .key = u"sell-quantity"_s});
}

/// Again, until it is a weight. False: given up.
Task<bool> typeWeight(const QWidget* screen, Host& host, Product product) {
    while (true) {
        NumberPrompt prompt{
            .title = product.name + u" · жин"_s,
            .isDecimal = true,
            .unit = u"кг"_s,
            .hint = formatThousandths(heaviestWeight) + u" кг хүртэл"_s,
            .isOver = [](const QString& text) { return !text.isEmpty() && !parseWeight(text); },
            .confirm = u"Болсон"_s,
            .icon = KitIconName::weightScale};
        const auto text = co_await promptText(screen, std::move(prompt));
        if (!text) co_return false;
        const auto weight = parseWeight(*text);
        if (weight && !editOrder(host.answer(CurrentOrderState{}), weighOrderLine, product.id, *weight))
            co_return true;
        refuseQuantity(screen);
    }
}

}  // namespace

Task<> takeGoods(const QWidget* screen, Host& host, Product product, int count) {
    SaleOrderController& order = host.answer(CurrentOrderState{});
    if (editOrder(order, addProductsToOrder, product, count)) {
        refuseQuantity(screen);
    } else if (product.unit == ItemUnit::kilogram && !hasScale(host)) {
        const bool isWeighed = co_await typeWeight(screen, host, product);
        if (!isWeighed) editOrder(order, giveUpWeight, product.id);
    }
}

Task<> takeCode(const QWidget* screen, Host& host, QString code) {
    if (const Product* product = soldWithCode(*host.answer(CatalogProductsQuery{}), code))
        co_await takeGoods(screen, host, Product(*product));
    else
        showNotice(screen, unknownBarcodeText(code), {.isError = true});
}

Task<> takeNextCodes(const QWidget* screen, Host& host) {
    if (host.answer(NextCodesState{})->isEmpty()) co_return;
    const QStringList unknown = host.write(TakeNextCodesChange{});
    if (!unknown.isEmpty()) showNotice(screen, unknownBarcodeText(unknown.join(u", "_s)), {.isError = true});
    if (!hasScale(host)) co_await weighWhatWaits(screen, host);
}

Task<bool> weighWhatWaits(const QWidget* screen, Host& host) {
    while (const OrderLine* line = lineToWeigh(*host.answer(CurrentOrderState{}))) {
        const bool isWeighed = co_await typeWeight(screen, host, line->product);
        if (!isWeighed) co_return false;
    }
    co_return true;
}

}  // namespace zeq
