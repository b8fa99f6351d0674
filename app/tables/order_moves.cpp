/*
 * Moves dishes between orders and keeps money, stamps and kitchen batches in step with them.
 * mergeOrders joins two orders, line by line through combineOrderLines; splitOrderLine divides one
 * line, and takeSpareMoney and takeSpareStamps cut what was given and scanned down to what an
 * order still needs. withKitchenSends enters printed batches. They rely on a line's sends running
 * from the oldest to the latest.
 */
#include "app/tables/order_moves.h"

#include <algorithm>

#include "app/checkout/pay_checks.h"
#include "app/core/literals.h"
#include "app/sale/order_edits.h"
#include "app/sale/order_line.h"
#include "app/sale/remarks.h"

namespace zeq {

OrderLine combineOrderLines(OrderLine existing, const OrderLine& incoming) {
    // The notes are worked out from both lines as they were before the sums, so this copy has to
    // come first.
    const OrderLine before = existing;
    existing.quantity += incoming.quantity;
    existing.sentQuantity += incoming.sentQuantity;
    existing.sends.insert(existing.sends.end(), incoming.sends.begin(), incoming.sends.end());
    // splitOrderLine takes batches from the back, so the joined ones must be in order of time
    // again.
    std::ranges::stable_sort(existing.sends, {}, &KitchenSend::at);
    if (!existing.staffId) existing.staffId = incoming.staffId;
    return withNotesOf(before, incoming, std::move(existing));
}

SaleOrder mergeOrders(SaleOrder order, const SaleOrder& other) {
    for (const auto& [methodId, amount] : other.given)
        order.given[methodId] += amount;
    for (const QString& reference : other.requests)
        addMoneyRequest(order, reference);
    for (const auto& [productId, codes] : other.stamps)
        order.stamps[productId] += codes;
    // The order that is merged into keeps its own member; the other's counts only where it has
    // none.
    if (!order.customerId) order.customerId = other.customerId;
    for (const OrderLine& line : other.lines) {
        const auto same = std::ranges::find(order.lines, line.product.id,
                                            [](const OrderLine& known) { return known.product.id; });
        if (same == order.lines.end())
            order.lines.push_back(line);
        else
            *same = combineOrderLines(std::move(*same), line);
    }
    return order;
}

// Fills the methods in the order of the map until `due` is used up. With 5000 due and 3000 and
// 4000 given, the first keeps 3000, the second 2000, and 2000 of the second is spare. `due` must
// not be below zero.
std::map<QString, Tugriks> takeSpareMoney(SaleOrder& order, Tugriks due) {
    std::map<QString, Tugriks> spare;
    for (auto& [methodId, amount] : order.given) {
        const Tugriks stays = std::min(amount, due);
        if (stays < amount) spare[methodId] = amount - stays;
        due -= stays;
        amount = stays;
    }
    std::erase_if(order.given, [](const auto& each) { return each.second.isZero(); });
    return spare;
}

// Counts by the line as it stands, so its quantity must be reduced first. The front of the list
// stays: of five codes with three needed, the last two come back. Without a line, all do.
StampCodes takeSpareStamps(SaleOrder& order, const QString& productId) {
    const auto scanned = order.stamps.find(productId);
    if (scanned == order.stamps.end()) return {};
    const OrderLine* line = lineOf(order, productId);
    const QStringList codes = scanned->second;
    scanned->second = codes.first(std::min<qsizetype>(line ? stampsOf(*line) : 0, codes.size()));
    const QStringList spare = codes.mid(scanned->second.size());
    if (scanned->second.isEmpty()) order.stamps.erase(scanned);
    return spare.isEmpty() ? StampCodes() : StampCodes{{productId, spare}};
}

// Five ordered, sent as two and later one; two are to go. The later batch goes whole, the earlier
// gives one, so two sent pieces move. Three stay, one of them sent. A quantity outside the line's
// is clamped.
SplitLine splitOrderLine(const OrderLine& line, Thousandths quantity) {
    SplitLine split{line, line};
    OrderLine& moving = split.moving;
    OrderLine& staying = *split.staying;
    moving.quantity = std::clamp(quantity, Thousandths(), line.quantity);
    moving.sentQuantity = std::min(moving.quantity, line.sentQuantity);
    moving.sends.clear();
    Thousandths left = moving.sentQuantity;
    for (auto send = staying.sends.rbegin(); send != staying.sends.rend() && left > Thousandths(); ++send) {
        KitchenSend taken = *send;
        taken.quantity = std::min(send->quantity, left);
        if (taken.quantity <= Thousandths()) continue;
        // Both counts must be taken before the batch shrinks below, since its note is divided by
        // them.
        const qint64 pieces = remarkedPieces(line.product, send->quantity),
                     goes = remarkedPieces(line.product, taken.quantity);
        taken.note = noteForPieces(send->note, pieces, goes);
        send->note = noteWithout(send->note, pieces, taken.note, goes);
        // Batches are met from the latest back, so each goes in front to keep the oldest first.
        moving.sends.insert(moving.sends.begin(), taken);
        send->quantity -= taken.quantity;
        left -= taken.quantity;
    }
    staying.quantity -= moving.quantity;
    staying.sentQuantity -= moving.sentQuantity;
    std::erase_if(staying.sends, [](const KitchenSend& send) { return send.quantity <= Thousandths(); });
    const qint64 unsent = unsentPieces(line), goes = unsentPieces(moving);
    moving = withNoteAfter(line, std::move(moving));
    staying = withNoteAfter(line, std::move(staying));
    // What was said of those that go isn't said of the others.
    if (goes > 0 && goes < unsent) staying.note = noteWithout(line.note, unsent, moving.note, goes);
    if (staying.quantity <= Thousandths()) split.staying.reset();
    return split;
}

SaleOrder withKitchenSends(SaleOrder order, const std::map<QString, KitchenSend>& sends) {
    for (OrderLine& line : order.lines) {
        const auto send = sends.find(line.product.id);
        if (send == sends.end()) continue;
        const OrderLine before = line;
        // Some may have been taken back during printing: with three on the ticket and two left in
        // the order, two count as sent.
        line.sentQuantity = std::min(line.sentQuantity + send->second.quantity, line.quantity);
        line.sends.push_back(send->second);
        line = withNoteAfter(before, std::move(line));
        // More of it was ordered while the ticket came out.
        const qint64 unsent = unsentPieces(before), left = unsentPieces(line);
        // Three were unsent and one still is: the note loses what the ticket said of the other
        // two.
        if (left > 0) line.note = noteWithout(before.note, unsent, send->second.note, unsent - left);
    }
    return order;
}

}  // namespace zeq
