/*
 * Turns the host's payment methods into picker options, with the method's name as both value and
 * label, in the host's order.
 */
#include "app/receipts/ui/record_columns.h"

#include "app/admin/payment_method.h"
#include "app/core/text.h"

namespace zeq {

std::vector<PickerOption> paymentMethodOptions(const Host& host) {
    std::vector<PickerOption> options;
    for (const PaymentMethod& method : *host.answer(PaymentMethodsQuery{}))
        options.push_back({.value = method.name, .label = method.name});
    return options;
}

}  // namespace zeq
