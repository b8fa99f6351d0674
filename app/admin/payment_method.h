#pragma once

#include <QString>
#include <vector>

#include "app/core/host.h"
#include "app/core/names.h"
#include "app/database/live.h"

namespace zeq {

enum class PaymentKind { cash, qpay, storepay, card, transfer };
template <>
std::span<const Name<PaymentKind>> namesOf<PaymentKind>();

/// A way to pay that the business has set up.
struct PaymentMethod {
    QString id;
    /// A short one, such as "CASH".
    QString code;
    QString name;
    PaymentKind kind = PaymentKind::cash;
    bool enabled = true;
    qint64 position = 0;
    bool operator==(const PaymentMethod&) const = default;
};

/// In the order in which they are offered, disabled ones too.
std::vector<PaymentMethod> readPaymentMethods(Database& database);
struct PaymentMethodsQuery : HostQuery<const Live<std::vector<PaymentMethod>>&> {};

}  // namespace zeq
