/*
 * Takes goods into the order by product, by id or by code. Known products go through add() to
 * take(). An unknown code goes from lookUp() to askForUnknown(), which asks the server and then
 * tries the catalogue and the library. Both code lists hold one entry per scanned piece, so
 * counting a code gives its pieces. Look-up and taking have an action each, so that goods can be
 * taken while the server is slow.
 */
#include "app/sale/ui/item_entry.h"

#include <QApplication>

#include "app/catalog/catalog.h"
#include "app/catalog/library_product.h"
#include "app/checkout/checkout.h"
#include "app/checkout/ui/take_goods.h"
#include "app/core/literals.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/row_tile.h"
#include "app/sale/sale.h"
#include "app/sale/ui/sell_search.h"

namespace zeq {

namespace {

QWidget* libraryTile(const LibraryProduct& found) {
    return new RowTile(u"sell-library-found"_s, rowStyles::list,
                       {.title = found.name,
                        .subtitle = found.shelf + u" · "_s + found.barcode,
                        .mark = {.name = found.name},
                        .value = u"Бараа санд олдлоо"_s,
                        .tone = Tone::good});
}

}  // namespace

ItemEntry::ItemEntry(QWidget* screen, Host& host, SellSearch& search)
    : screen_(screen), host_(host), search_(search), action_(screen), taking_(screen) {}

void ItemEntry::addById(const QString& productId) {
    const Product* product = host_.answer(CatalogProductsQuery{})->find(productId);
    if (!product) return;
    // Scanned before the catalogue knew it, and once more now.
    const QString code = search_.unknownCode();
    // Two entries in asked_ and one in unknown_ make 3 earlier pieces. Removing them keeps
    // askForUnknown() from taking them a second time.
    const qsizetype earlier =
        product->barcodes.contains(code) ? asked_.removeAll(code) + unknown_.removeAll(code) : 0;
    add(Product(*product), int(earlier));
}

void ItemEntry::add(const Product& product, int earlier) {
    // From the tiles, without looking up. It may be the product's own code, which the catalogue has by now.
    if (!product.barcodes.contains(search_.unknownCode())) search_.leaveUnknown();
    const int count = search_.take() + earlier;
    search_.focusField();
    // The product and count are captured by value, as the coroutine goes on after this call.
    taking_.run([this, product, count] { return take(product, count); });
}

Task<> ItemEntry::take(Product product, int count) {
    co_await takeGoods(screen_, host_, std::move(product), count);
    search_.focusField();
}

void ItemEntry::lookUp(const QString& code) {
    // Without a readable catalogue every code would look unknown, so none is looked up.
    if (!host_.answer(CatalogProductsQuery{}).error().isEmpty()) {
        search_.take();
        return showNotice(screen_, u"Барааны жагсаалтыг уншиж чадсангүй. Програмыг хааж, дахин нээнэ үү."_s,
                          {.isError = true});
    }
    // Both codes stand on the bottle.
    if (takeStamp(screen_, host_, code)) return void(search_.take());
    QApplication::beep();
    // Added before the action is run: a look-up that is already under way finds the code in its
    // loop.
    unknown_ << code;
    action_.run([this] { return askForUnknown(); });
}

Task<> ItemEntry::askForUnknown() {
    while (!unknown_.isEmpty()) {
        // Emptying unknown_ lets scans during the wait gather there for the next round.
        asked_ = std::exchange(unknown_, {});
        co_await hearOfNewGoods(host_);
        // A copy, because addById() can change asked_ while this loop waits. With A, B, A asked
        // for and one more A scanned since, A is handled once with 3 pieces.
        QStringList each = asked_;
        each.removeDuplicates();
        for (const QString& code : each) {
            // More of the same may have been scanned while the server was asked.
            const int pieces = int((asked_ + unknown_).count(code));
            if (pieces == 0) continue;
            // The count includes the entries in unknown_, so they go once the code is settled. The
            // library is tried only for the code still in sight.
            if (takeIfKnown(code, pieces))
                unknown_.removeAll(code);
            else if (search_.unknownCode() == code && search_.mayAddItem())
                co_await offerFromLibrary(code, pieces);
        }
    }
}

// True means that the catalogue has the code, even if nothing is added. That is so while other
// goods are being taken, and for a code out of sight that the order no longer lists as unsold or
// that comes while an order is being paid.
bool ItemEntry::takeIfKnown(const QString& code, int pieces) {
    const Product* found = soldWithCode(*host_.answer(CatalogProductsQuery{}), code);
    if (!found) return false;
    const bool isLeft = host_.answer(CurrentOrderState{})->unsold.contains(code);
    const bool isPaid = *host_.answer(OrderBeingPaidQuery{});
    const bool isInSight = search_.unknownCode() == code;
    // While a weight is asked for it stays where it is named.
    if ((!isInSight && (!isLeft || isPaid)) || taking_.isRunning()) return true;
    // What stands in sight has its own count.
    if (isInSight) pieces += search_.take() - 1;
    taking_.run([this, product = Product(*found), pieces] { return take(product, pieces); });
    return true;
}

Task<> ItemEntry::offerFromLibrary(QString code, int pieces) {
    const LibraryProductQuery query{{}, code};
    const auto found = host_.answer(query);
    // With no library product the code stays in sight as unknown.
    if (!found) co_return;
    unknown_.removeAll(code);
    // The count in the search replaces one scanned piece: 3 scans with a count of 4 make 3 + 4 - 1
    // = 6.
    pieces += search_.take() - 1;
    NumberPrompt prompt{
        .title = u"Шинэ бараа"_s,
        .isMoney = true,
        .label = u"Зарах үнэ"_s,
        .confirm = u"Нэмээд зарах"_s,
        .icon = KitIconName::product,
        .takeCode = [this](const QString& next, bool) { addMeanwhile(screen_, host_, next); }};
    // A reference is enough, as this coroutine keeps the product until the prompt is answered.
    prompt.content = [&found] { return libraryTile(*found); };
    const auto price = co_await promptText(screen_, std::move(prompt));
    // It isn't in the order.
    if (!price) search_.keepUnknown(code);
    search_.focusField();
    if (!price) co_return;
    QuickAddProductCommand add = newItemFrom(*found);
    add.price = *price;
    const auto added = co_await host_.carryOut(std::move(add));
    // Any other result means that the product wasn't added; the code then goes back in sight.
    if (const auto* product = std::get_if<Product>(&added)) {
        // Also what was scanned while its price was asked for.
        pieces += int(host_.answer(CurrentOrderState{})->unsold.count(code));
        co_await take(*product, pieces);
    } else {
        showNotice(screen_, u"Бараа нэмэгдсэнгүй."_s, {.isError = true});
        search_.keepUnknown(code);
    }
}

}  // namespace zeq
