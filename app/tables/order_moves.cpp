#include "app/tables/order_moves.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

namespace {

QString joinedNotes(const QString& existing, const QString& incoming) {
    if (existing.isEmpty()) return incoming;
    if (incoming.isEmpty() || incoming == existing) return existing;
    return existing + u", "_s + incoming;
}

}  // namespace

OrderLine combineOrderLines(OrderLine existing, const OrderLine& incoming) {
    existing.quantity += incoming.quantity;
    existing.sentQuantity += incoming.sentQuantity;
    existing.sends.insert(existing.sends.end(), incoming.sends.begin(), incoming.sends.end());
    std::ranges::stable_sort(existing.sends, {}, &KitchenSend::at);
    if (!existing.staffId) existing.staffId = incoming.staffId;
    existing.note = joinedNotes(existing.note, incoming.note);
    return existing;
}

SaleOrder mergeOrderLines(SaleOrder order, const std::vector<OrderLine>& lines) {
    for (const OrderLine& line : lines) {
        const auto same = std::ranges::find(order.lines, line.product.id,
                                            [](const OrderLine& known) { return known.product.id; });
        if (same == order.lines.end())
            order.lines.push_back(line);
        else
            *same = combineOrderLines(std::move(*same), line);
    }
    return order;
}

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
        moving.sends.insert(moving.sends.begin(), taken);
        send->quantity -= taken.quantity;
        left -= taken.quantity;
    }
    staying.quantity -= moving.quantity;
    staying.sentQuantity -= moving.sentQuantity;
    std::erase_if(staying.sends, [](const KitchenSend& send) { return send.quantity <= Thousandths(); });
    if (staying.quantity <= Thousandths()) split.staying.reset();
    return split;
}

SaleOrder withKitchenSends(SaleOrder order, const std::map<QString, Thousandths>& sent,
                           const std::map<QString, KitchenSend>& sends) {
    for (OrderLine& line : order.lines) {
        const auto now = sent.find(line.product.id);
        if (now == sent.end()) continue;
        line.sentQuantity =
            std::clamp(std::max(line.sentQuantity, now->second), Thousandths(), line.quantity);
        const auto send = sends.find(line.product.id);
        if (send != sends.end()) line.sends.push_back(send->second);
    }
    return order;
}

}  // namespace zeq
