/*
 * Gives each kind of payment its word and reads the payment methods from the mirror, those with
 * the same position by name.
 */
#include "app/admin/payment_method.h"

#include "app/database/rows/sales.h"

namespace zeq {

template <>
std::span<const Name<PaymentKind>> namesOf<PaymentKind>() {
    static constexpr Name<PaymentKind> names[] = {
        {PaymentKind::cash, u"cash"},         {PaymentKind::qpay, u"qpay"},
        {PaymentKind::storepay, u"storepay"}, {PaymentKind::card, u"card"},
        {PaymentKind::transfer, u"transfer"},
    };
    return names;
}

std::vector<PaymentMethod> readPaymentMethods(Database& database) {
    std::vector<PaymentMethod> methods;
    for (const auto& row :
         database.all<MirrorPaymentMethodRow>("ORDER BY sort_order, display_name COLLATE NAMES")) {
        // A newer server may know kinds that this till can't take.
        const auto kind = fromWire<PaymentKind>(row.kind);
        // Disabled methods are kept along with their flag, so whoever offers them has to look at
        // `enabled`.
        if (kind) methods.push_back({row.id, row.code, row.displayName, *kind, row.enabled, row.sortOrder});
    }
    return methods;
}

}  // namespace zeq
