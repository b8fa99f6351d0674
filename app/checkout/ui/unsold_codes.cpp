/*
 * Refused codes are kept in the order and named in one notice that stays until somebody closes it.
 * The order and the notices both ask refresh_, which runs tell: new codes show the notice again,
 * and a closed notice takes its codes out of the order. told_ holds what the notice last named, so
 * the two can be compared.
 */
#include "app/checkout/ui/unsold_codes.h"

#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/core/literals.h"
#include "app/kit/input/scans.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"

namespace zeq {

static const QString noticeKey = u"sell-unsold"_s;

UnsoldCodes::UnsoldCodes(QWidget* page, Host& host)
    : QObject(page), page_(page), host_(host), refresh_(nullptr, [this] { tell(); }) {
    hearRefusedCodes(page, [&host](const QString& code) { noteUnsoldCode(host, code); });
    refresh_.watch(host.answer(CurrentOrderState{}));
    // The order may already hold codes when the page is made.
    refresh_.ask();
}

void UnsoldCodes::tell() {
    if (!Stage::windowOf(page_)) return;
    SaleOrderController& order = host_.answer(CurrentOrderState{});
    const NoticeQueue& notices = layerOf(page_).notices();
    const bool isShown = std::ranges::count(*notices, noticeKey, &Notice::key) > 0;
    // Somebody has closed it, unless it made room for others.
    if (!told_.isEmpty() && !isShown) {
        // told_ is emptied either way. In a full queue others may have pushed the notice out, so
        // its codes stay in the order and are shown again below.
        const QStringList read = std::exchange(told_, {});
        if (notices->size() < NoticeQueue::most) editOrder(order, forgetUnsold, read);
    }
    const QStringList codes = order->unsold + order->unsoldNext;
    if (codes == told_) return;
    told_ = codes;
    showNotice(page_, text(codes), {.isError = true, .persistent = !codes.isEmpty(), .key = noticeKey});
    closing_ = notices.watch([this] { refresh_.ask(); });
}

QString UnsoldCodes::text(const QStringList& codes) const {
    const ProductList& products = *host_.answer(CatalogProductsQuery{});
    QStringList unknown, refused, all = codes;
    all.removeDuplicates();
    for (const QString& code : all) {
        const bool isCode = std::ranges::all_of(code, [](QChar each) { return each.isDigit(); });
        // Counted in the full list, not the one without duplicates: 12, 12 and 7 become "2 × 12"
        // and "7".
        const qsizetype pieces = codes.count(code);
        const QString named = pieces > 1 ? u"%1 × %2"_s.arg(QString::number(pieces), code) : code;
        (isCode && !soldWithCode(products, code) ? unknown : refused) << named;
    }
    QStringList lines;
    if (!unknown.isEmpty()) lines << unknownBarcodeText(unknown.join(u", "_s));
    if (!refused.isEmpty()) lines << u"Бараа нэмэгдсэнгүй: "_s + refused.join(u", "_s);
    return lines.join(u'\n');
}

// What is refused during a payment goes to the next customer's list; tell names both lists
// together.
void noteUnsoldCode(const Host& host, const QString& code) {
    if (*host.answer(OrderBeingPaidQuery{}))
        editOrder(host.answer(CurrentOrderState{}), noteUnsoldNext, code);
    else
        editOrder(host.answer(CurrentOrderState{}), noteUnsold, code);
}

}  // namespace zeq
