/*
 * Gives each kind of payment the icon that stands for it.
 */
#pragma once

#include "app/checkout/payment.h"
#include "app/kit/look/kit_icon_name.h"

namespace zeq {

KitIconName iconOf(PaymentKind kind);

}  // namespace zeq
