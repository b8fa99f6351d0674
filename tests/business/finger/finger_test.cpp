#include <gtest/gtest.h>

#include "tests/business/finger/finger_evening.h"

namespace zeq {
namespace {

/// By hand, a whole evening: ZEQ_PARTIES=40 ZEQ_EVENING_SEED=7.
void liveEvening(bool isStrict) {
    const int parties = qEnvironmentVariableIntValue("ZEQ_PARTIES");
    const int seed = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    FingerEvening evening(quint32(seed > 0 ? seed : 3), isStrict);
    evening.live(parties > 0 ? parties : 4);
    evening.check();
}

TEST(FingerEvening, EveryDishIsCookedAsAskedAndPaidOnce) {
    liveEvening(false);
}

TEST(FingerEvening, SoItIsWhereNothingIsSoldWithoutStock) {
    liveEvening(true);
}

}  // namespace
}  // namespace zeq
