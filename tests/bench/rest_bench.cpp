#include <ctime>

#include "app/core/literals.h"
#include "app/shell/ui/customer_window.h"
#include "app/shell/window_channel.h"
#include "tests/bench/bench.h"
#include "tests/support/flow.h"

namespace zeq::bench {
namespace {

/// What the customer's side of the counter costs all day long while nobody buys.
void run() {
    WindowChannel channel;
    const Theme theme;
    CustomerWindow window(channel, theme);
    window.resize(1366, 768);
    window.show();
    settle();
    const std::clock_t before = std::clock();
    const double seconds = secondsOf([] {
        const Instant end = now() + 5s;
        while (now() < end)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    });
    report(u"the customer's window at rest"_s,
           100.0 * double(std::clock() - before) / CLOCKS_PER_SEC / seconds, u"% of a core"_s, u"under 1"_s);
}

const Topic topic("rest", run);

}  // namespace
}  // namespace zeq::bench
