#include "app/inventory/purchase_order.h"

#include "app/core/text.h"
#include "app/inventory/entry_lines.h"

namespace zeq {

template <>
std::span<const Name<PurchaseOrderStatus>> namesOf<PurchaseOrderStatus>() {
    using Status = PurchaseOrderStatus;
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

std::optional<QDate> parseOrderDate(const QString& text) {
    static const QRegularExpression form(u"\\A(\\d{4})[-/.](\\d{1,2})[-/.](\\d{1,2})\\z"_s);
    const auto match = form.match(text.trimmed());
    const QDate day(match.captured(1).toInt(), match.captured(2).toInt(), match.captured(3).toInt());
    return match.hasMatch() && day.isValid() ? std::optional(day) : std::nullopt;
}

}  // namespace zeq
