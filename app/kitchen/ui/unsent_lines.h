#pragma once

#include "app/checkout/pay_checks.h"
#include "app/core/host.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// Once no ticket is on its way: lines that are being printed still count as unsent, and would go out again.
Task<> ticketsPrinted(const Host& host);

/// What "Захиалах" does. Where nothing is sold below zero, whoever orders hears first what stock lacks:
/// guests pay for all that they were served; `accepted` is what he has heard. Where another till has taken
/// the guests over it has sent their dishes, too: that is asked first. False: some station printed
/// nothing, or nothing was sent.
Task<bool> sendOrderToKitchen(const QWidget* from, const Host& host,
                              std::vector<StockShortage> accepted = {});

/// Asks what to do with lines that the kitchen hasn't got yet, and sends them when told so. True: whoever
/// asked may go on; also at once when there are none.
Task<bool> confirmUnsentKitchenLines(const QWidget* from, const Host& host);

}  // namespace zeq
