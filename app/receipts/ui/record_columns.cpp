#include "app/receipts/ui/record_columns.h"

#include "app/admin/payment_method.h"
#include "app/core/text.h"

namespace zeq {

ListColumn moneyColumn(const QString& key, const QString& label, RowFunction<Tugriks> amount) {
    return {.key = key,
            .label = label,
            .cell = amount.mapped<TextCell>([](Tugriks money) {
                return toneTextCell(formatMoney(money),
                                    money < Tugriks() ? TextTone::danger : TextTone::normal);
            }),
            .number = amount.mapped<std::optional<double>>(
                [](Tugriks money) { return std::optional<double>(money.value); }),
            .totalText = [](double sum) { return formatMoney(Tugriks(qRound64(sum))); },
            .endsNarrowRows = true};
}

std::vector<PickerOption> paymentMethodOptions(const Host& host) {
    std::vector<PickerOption> options;
    for (const PaymentMethod& method : *host.answer(PaymentMethodsQuery{}))
        options.push_back({.value = method.name, .label = method.name});
    return options;
}

}  // namespace zeq
