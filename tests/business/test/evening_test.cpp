#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "tests/business/evening.h"

namespace zeq {
namespace {

/// ZEQ_EVENINGS: so many whole evenings, from seeds of their own.
TEST(Evening, ThreeTillsTakeNothingFromEachOther) {
    const int wanted = qEnvironmentVariableIntValue("ZEQ_EVENINGS");
    const quint32 first = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    for (int round = 0; round < std::max(wanted, 1); ++round) {
        SCOPED_TRACE("seed " + std::to_string(first + quint32(round)));
        Evening evening(first + quint32(round));
        evening.open();
        evening.pass(wanted > 0 ? 5h : 40min);
        evening.end();
        evening.check();
        if (testing::Test::HasFailure()) break;
    }
}

}  // namespace
}  // namespace zeq
