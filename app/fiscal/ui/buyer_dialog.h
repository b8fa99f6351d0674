#pragma once

#include "app/checkout/payment.h"
#include "app/core/host.h"

class QWidget;

namespace zeq {

/// Whom an e-receipt may be for, as the dialog offers it.
struct BuyerChoice {
    /// Not only organisations.
    bool offersCitizen = false;
    bool startsWithCitizen = false;
};

/// Asks whom an e-receipt is for, and the tax authority who an organisation is. None: nobody was chosen.
Task<std::optional<ReceiptBuyer>> askReceiptBuyer(const QWidget* from, const Host& host, BuyerChoice choice);

}  // namespace zeq
