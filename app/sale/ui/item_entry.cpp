#include "app/sale/ui/item_entry.h"

#include "app/catalog/catalog.h"
#include "app/catalog/library_product.h"
#include "app/core/literals.h"
#include "app/kit/box.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/notices.h"
#include "app/kit/rows/row_tile.h"
#include "app/printing/scale.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/sale/ui/sell_search.h"

namespace zeq {

namespace {

std::optional<Thousandths> quantityOf(const SaleOrder& order, const QString& productId) {
    for (const OrderLine& line : order.lines) {
        if (line.product.id == productId) return line.quantity;
    }
    return {};
}

bool hasScale(const Host& host) {
    return host.handles<ScaleQuery>() && host.answer(ScaleQuery{}).isSetUp();
}

QWidget* libraryTile(const LibraryProduct& found) {
    return new RowTile(u"sell-library-found"_s, rowStyles::list,
                       {.title = found.name,
                        .subtitle = found.shelf + u" · "_s + found.barcode,
                        .mark = {.name = found.name},
                        .value = u"Бараа санд олдлоо"_s,
                        .tone = NoticeTone::good});
}

}  // namespace

ItemEntry::ItemEntry(QWidget* screen, Host& host, SellSearch& search)
    : screen_(screen), host_(host), search_(search), action_(screen) {}

void ItemEntry::addById(const QString& productId) {
    const Product* product = host_.answer(CatalogProductsQuery{})->find(productId);
    if (product) add(Product(*product));
}

void ItemEntry::addByCode(const QString& code) {
    for (const Product* product : host_.answer(CatalogProductsQuery{})->withCode(code)) {
        if (product->active) return add(Product(*product));
    }
    showNotice(screen_, unknownBarcodeText(code), {.isError = true});
}

void ItemEntry::add(const Product& product) {
    SaleOrderController& order = host_.answer(CurrentOrderQuery{});
    const auto before = quantityOf(*order, product.id);
    const int count = search_.take();
    search_.focusField();
    if (editOrder(order, addProductToOrder, product)) {
        showNotice(screen_, u"Буруу тоо"_s, {.isError = true, .key = u"sell-quantity"_s});
    } else if (product.unit == ItemUnit::piece && count > 1) {
        const Thousandths all = before.value_or(Thousandths()) + Thousandths(count * 1000);
        editOrder(order, setOrderLineQuantity, product.id, all);
    } else if (product.unit == ItemUnit::kilogram && !hasScale(host_)) {
        action_.run([this, product, before] { return askWeight(product, before); });
    }
}

Task<bool> ItemEntry::typeWeight(Product product) {
    NumberPrompt prompt{.title = product.name + u" · жин"_s,
                        .isDecimal = true,
                        .unit = u"кг"_s,
                        .icon = KitIconName::weightScale};
    const auto text = co_await promptText(screen_, std::move(prompt));
    SaleOrderController& order = host_.answer(CurrentOrderQuery{});
    co_return text && !editOrder(order, setOrderLineQuantityForProduct, product.id, *text);
}

Task<> ItemEntry::askWeight(Product product, std::optional<Thousandths> before) {
    const bool isWeighed = co_await typeWeight(product);
    if (!isWeighed) {
        SaleOrderController& order = host_.answer(CurrentOrderQuery{});
        if (before)
            editOrder(order, setOrderLineQuantity, product.id, *before);
        else
            editOrder(order, removeProductFromOrder, product.id);
    }
    search_.focusField();
}

Task<bool> ItemEntry::completeWeight() {
    const SaleOrder order = *host_.answer(CurrentOrderQuery{});
    const auto waits = [&order](const OrderLine& line) { return order.weighingProductId == line.product.id; };
    const auto line = std::ranges::find_if(order.lines, waits);
    if (line == order.lines.end()) co_return true;
    const bool isWeighed = co_await typeWeight(line->product);
    co_return isWeighed;
}

void ItemEntry::lookUp(const QString& code) {
    search_.setUnknownCode(code);
    if (search_.mayAddItem() && host_.handles<LibraryProductQuery>())
        action_.run([this, code] { return offerFromLibrary(code); });
}

Task<> ItemEntry::offerFromLibrary(QString code) {
    const LibraryProductQuery query{{}, code};
    const auto found = host_.answer(query);
    if (!found) co_return;
    search_.take();
    NumberPrompt prompt{.title = u"Шинэ бараа"_s,
                        .isMoney = true,
                        .label = u"Зарах үнэ"_s,
                        .confirm = u"Нэмээд зарах"_s,
                        .icon = KitIconName::product};
    prompt.content = [&found] { return libraryTile(*found); };
    const auto price = co_await promptText(screen_, std::move(prompt));
    search_.focusField();
    if (!price) co_return;
    QuickAddProductCommand add;
    add.name = found->name;
    add.barcode = found->barcode;
    add.price = *price;
    add.newCategoryName = found->shelf;
    const auto added = co_await host_.carryOut(std::move(add));
    if (const auto* product = std::get_if<Product>(&added)) {
        this->add(*product);
    } else {
        showNotice(screen_, u"Бараа нэмэгдсэнгүй."_s, {.isError = true});
        search_.setUnknownCode(code);
    }
}

}  // namespace zeq
