/*
 * Starts writing a long count sheet four times and drops the flow that asked for it each time,
 * then waits until the background workers are done.
 */
#include "app/counts/count_paper.h"

#include <gtest/gtest.h>

#include <QThread>

#include "app/core/literals.h"
#include "app/core/workers.h"

namespace zeq {
namespace {

// Whoever asked for it leaves the page.
TEST(CountPaper, IsWrittenToItsEndWhoeverHasGone) {
    CountSheet paper{.kind = CountSheet::Kind::toCount, .name = u"Тооллого"_s, .storage = u"Агуулах"_s};
    for (int i = 0; i < 3000; ++i)
        paper.lines.push_back({.name = u"Бараа %1"_s.arg(i), .sku = u"S%1"_s.arg(i)});
    struct Screen {
        static Task<> open(CountSheet paper) { co_await openCountPaper(std::move(paper)); }
    };
    for (int i = 0; i < 4; ++i) {
        // Goes out of scope 5 ms after the start, while 3000 lines may still be in the making.
        Flows screen;
        paper.printedAt = now() + std::chrono::seconds(i);
        screen.start(Screen::open(paper));
        QThread::msleep(5);
    }
    workers().waitForDone();
}

}  // namespace
}  // namespace zeq
