/*
 * Sends the command that opens the cash drawer as a background task, so the caller goes on at
 * once.
 */
#include "app/bookings/ui/open_drawer.h"

#include "app/core/literals.h"
#include "app/printing/printing.h"

namespace zeq {

static Task<> kick(const Host& host) {
    co_await host.carryOut(OpenCashDrawerCommand());
}

void openDrawer(const Host& host) {
    background(u"open the drawer for a deposit"_s, kick(host));
}

}  // namespace zeq
