/*
 * Lets a chain live day by day and checks it after each, stopping at the first failure.
 */
#include "tests/business/chain.h"

#include <gtest/gtest.h>

namespace zeq {
namespace {

/// ZEQ_CHAIN_DAYS and ZEQ_CHAIN_SEED: longer, and another one.
TEST(Chain, EverythingStaysWhereItBelongsWhileTheOfficeMovesIt) {
    // Unset or unreadable gives 0, and with it the short run of 30 days.
    const int wanted = qEnvironmentVariableIntValue("ZEQ_CHAIN_DAYS");
    Chain chain(quint32(qEnvironmentVariableIntValue("ZEQ_CHAIN_SEED")));
    for (int day = 0; day < (wanted > 0 ? wanted : 30) && !testing::Test::HasFailure(); ++day) {
        SCOPED_TRACE("day " + std::to_string(day + 1));
        chain.liveADay(wanted > 0 ? 40 : 8);
        chain.check();
    }
}

}  // namespace
}  // namespace zeq
