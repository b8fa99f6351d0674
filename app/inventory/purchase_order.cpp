/*
 * Gives each order status its wire word and its label for people, and adds up the amounts of an
 * order's lines.
 */
#include "app/inventory/purchase_order.h"

#include "app/core/text.h"
#include "app/inventory/entry_lines.h"

namespace zeq {

template <>
std::span<const Name<PurchaseOrderStatus>> namesOf<PurchaseOrderStatus>() {
    using Status = PurchaseOrderStatus;
    // Static, because the returned span only points at the array, which must outlive the call.
    static constexpr Name<Status> names[] = {
        {Status::draft, u"draft", u"Ноорог"},
        {Status::submitted, u"submitted", u"Илгээсэн"},
        {Status::partiallyReceived, u"partially_received", u"Хэсэгчлэн хүлээн авсан"},
        {Status::received, u"received", u"Хүлээн авсан"},
        {Status::cancelled, u"cancelled", u"Цуцлагдсан"},
    };
    return names;
}

std::optional<Tugriks> PurchaseOrder::total() const {
    return sumOfAmounts(lines, [](const PurchaseOrderLine& line) { return line.amount(); });
}

}  // namespace zeq
