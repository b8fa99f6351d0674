/*
 * Holds up the end of the program in two steps: first without a limit until the last sale is no
 * longer being kept, then for a limited time while something prints.
 */
#include "app/shell/before_end.h"

#include "app/checkout/checkout.h"
#include "app/printing/printing.h"

namespace zeq {

Task<bool> finishSaleAndPaper(const Host& host) {
    const auto& sale = host.answer(LastSaleState{});
    if (sale->stage == LastSaleStatus::keeping) {
        while (sale->stage == LastSaleStatus::keeping)
            co_await pause(100ms);
        if (sale->stage != LastSaleStatus::posted) co_return false;
        // Its receipt goes to the printer meanwhile.
        co_await pause(500ms);
    }
    constexpr milliseconds longestPaper = 20s, glance = 100ms;
    // At most 200 pauses of 100 ms; after that the answer is true even if printing goes on.
    for (milliseconds waited{}; waited < longestPaper && host.answer(IsPrintingQuery{}); waited += glance)
        co_await pause(glance);
    co_return true;
}

}  // namespace zeq
