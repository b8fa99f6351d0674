#include <gtest/gtest.h>

#include "tests/business/finger/finger_evening.h"

namespace zeq {
namespace {

/// By hand, a whole evening: ZEQ_PARTIES=40 ZEQ_EVENING_SEED=7.
void liveEvening(const HouseRules& rules) {
    const int parties = qEnvironmentVariableIntValue("ZEQ_PARTIES");
    const int seed = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    FingerEvening evening(quint32(seed > 0 ? seed : 3), rules);
    evening.live(parties > 0 ? parties : 4);
    evening.check();
}

TEST(FingerEvening, EveryDishIsCookedAsAskedAndPaidOnce) {
    liveEvening({HouseRule::serviceCharge});
}

TEST(FingerEvening, SoItIsWhereNothingIsSoldWithoutStock) {
    liveEvening({HouseRule::nothingBelowZero, HouseRule::noDiscount, HouseRule::voidsWithoutReason});
}

TEST(FingerEvening, SoItIsWithTaxesOnTopAndWithoutATaxRegister) {
    liveEvening({HouseRule::taxesOnTop, HouseRule::noReceipts, HouseRule::serviceCharge});
}

/// By hand, with those of ZEQ_HOUSE_RULES or the seed: see `drawHouseRules`.
TEST(FingerEvening, SoItIsWhateverTheRules) {
    const int seed = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    QRandomGenerator random(quint32(seed > 0 ? seed : 1));
    const HouseRules rules = drawHouseRules(random);
    SCOPED_TRACE(namesOf(rules));
    liveEvening(rules);
}

}  // namespace
}  // namespace zeq
