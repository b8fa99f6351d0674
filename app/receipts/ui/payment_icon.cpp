/*
 * Picks the icon for a kind of payment; a card has none of its own and leaves the switch for the
 * general payment icon.
 */
#include "app/receipts/ui/payment_icon.h"

namespace zeq {

KitIconName iconOf(PaymentKind kind) {
    switch (kind) {
        case PaymentKind::cash:
            return KitIconName::cash;
        case PaymentKind::qpay:
            return KitIconName::qr;
        case PaymentKind::storepay:
            return KitIconName::bag;
        case PaymentKind::transfer:
            return KitIconName::bank;
        case PaymentKind::card:
            break;
    }
    return KitIconName::payment;
}

}  // namespace zeq
