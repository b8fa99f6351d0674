#pragma once

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/sale/order.h"

namespace zeq {

struct PaymentDesk;

/// Money that somebody gave for a sale that wasn't kept: it must not be taken again.
struct TakenPayment {
    /// As it was entered, until the order ends. Null: there is none.
    std::shared_ptr<PaymentDesk> desk;
    OrderSource source;
    /// Its credit or its points were refused: only its money still counts.
    bool isEnteredAnew = false;
    /// The screen on which somebody was told.
    std::weak_ptr<Done> toldOn;
    Watch order;
};

/// The till's, since its order goes along from one way of selling to another, and to the next person.
struct TakenPaymentState : HostQuery<TakenPayment&> {};

}  // namespace zeq
