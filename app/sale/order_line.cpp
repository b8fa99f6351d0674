/*
 * Works out how an order line changes when its quantity is set anew or the kitchen drops part of
 * it, and what the lines take from stock. withQuantity and voidFromLine both leave the batches to
 * deductSentQuantity and finish in withNoteAfter, which gets the line from before and after. They
 * work on copies, so the caller has to store the result. Batches are expected oldest first, since
 * the newest are taken from the back.
 */
#include "app/sale/order_line.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/sale/remarks.h"

namespace zeq {

namespace {

Thousandths sentIn(const std::vector<KitchenSend>& sends) {
    Thousandths sum;
    for (const KitchenSend& send : sends)
        sum += send.quantity;
    return sum;
}

// Keeps one entry for each product id: the first product seen gives the entry its data, later ones
// only add their quantity.
void addQuantity(std::vector<ProductQuantity>& sums, const Product& product, bool isCounted,
                 Thousandths quantity) {
    if (!isCounted || quantity <= Thousandths()) return;
    const auto known = std::find_if(sums.begin(), sums.end(),
                                    [&](const auto& entry) { return entry.product.id == product.id; });
    if (known == sums.end()) {
        sums.push_back({product, quantity});
    } else {
        known->quantity += quantity;
    }
}

}  // namespace

const OrderLine* lineOf(const SaleOrder& order, const QString& productId) {
    const auto line =
        std::ranges::find(order.lines, productId, [](const OrderLine& line) { return line.product.id; });
    return line == order.lines.end() ? nullptr : &*line;
}

QString limitTo500Chars(const QString& text) {
    return firstCharacters(text.trimmed(), 500);
}

OrderLine withQuantity(OrderLine line, Thousandths quantity) {
    const OrderLine before = line;
    line.quantity = quantity;
    // Take 5 ordered and sent in batches of 3 and 2, now set to 4: 4 count as sent, the batches
    // still hold 5, so 1 comes off the newer one and 3 and 1 are left.
    line.sentQuantity = std::min(line.sentQuantity, quantity);
    const Thousandths sent = sentIn(line.sends);
    if (sent > line.sentQuantity) line.sends = deductSentQuantity(line.sends, sent - line.sentQuantity);
    return withNoteAfter(before, std::move(line));
}

std::vector<KitchenSend> deductSentQuantity(std::vector<KitchenSend> sends, Thousandths quantity,
                                            std::optional<Instant> sentAt, const QString& remark) {
    const auto deduct = [&](std::optional<Instant> at) {
        for (auto send = sends.rbegin(); send != sends.rend() && quantity > Thousandths(); ++send) {
            if (at && send->at != *at) continue;
            const Thousandths taken = std::min(quantity, send->quantity), before = send->quantity;
            send->quantity -= taken;
            const qint64 pieces = remarkedPieces({}, before), left = remarkedPieces({}, send->quantity);
            send->note = remark.isEmpty() ? noteForPieces(send->note, pieces, left)
                                          : noteWithout(send->note, pieces, remark, pieces - left);
            quantity -= taken;
        }
    };
    // With batches of 3 at 10:00 and 2 at 10:05, taking 4 off those of 10:00 empties that batch
    // first; the second pass takes the missing 1 from 10:05. Emptied batches go only after both
    // passes.
    if (sentAt) deduct(sentAt);
    deduct({});
    std::erase_if(sends, [](const KitchenSend& send) { return send.quantity <= Thousandths(); });
    return sends;
}

OrderLine voidFromLine(OrderLine line, Thousandths quantity, std::optional<Instant> sentAt,
                       const QString& remark) {
    const OrderLine before = line;
    // No more can be dropped than counts as sent, and a negative quantity drops nothing.
    const Thousandths voided =
        std::clamp(quantity, Thousandths(), std::max(line.sentQuantity, Thousandths()));
    const Thousandths inBatches = sentIn(line.sends);
    const Thousandths unbatched = std::max(line.sentQuantity - inBatches, Thousandths());
    // With 5 sent, 3 of them in batches, dropping 3 takes the 2 unbatched and 1 from the batches;
    // if a time is named, all 3 come from the batches.
    const Thousandths fromBatches =
        sentAt ? std::min(voided, inBatches) : std::max(voided - unbatched, Thousandths());
    line.sends = deductSentQuantity(std::move(line.sends), fromBatches, sentAt, remark);
    line.quantity -= voided;
    line.sentQuantity -= voided;
    return withNoteAfter(before, std::move(line));
}

bool lineNeedsKitchenSend(const OrderLine& line, const std::function<QString(const Product&)>& stationOf) {
    return line.sentQuantity < line.quantity && !stationOf(line.product).isEmpty();
}

std::vector<ProductQuantity> sumQuantitiesByProduct(const std::vector<OrderLine>& lines,
                                                    const ProductList& products) {
    std::vector<ProductQuantity> sums;
    sums.reserve(lines.size());
    for (const OrderLine& line : lines) {
        if (line.product.kind != ItemKind::composite) {
            // The order may have been begun before somebody switched the counting on or off.
            const Product* product = products.find(line.product.id);
            addQuantity(sums, line.product, (product ? *product : line.product).trackStock, line.quantity);
            continue;
        }
        for (const ProductComponent& component : line.product.components) {
            const Product* product = products.find(component.productId);
            // Both quantities are in thousandths, so one factor is divided out again: 2 composites
            // with 0.5 of a component give 2000 × 500 / 1000 = 1000, which is 1. A component
            // counts as itself, even if it is a composite too.
            const auto quantity = multiplyDivide(line.quantity.value, component.quantity.value, 1000);
            if (product && quantity) addQuantity(sums, *product, product->trackStock, Thousandths(*quantity));
        }
    }
    return sums;
}

}  // namespace zeq
