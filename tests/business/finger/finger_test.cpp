/*
 * Runs whole evenings as tests, with numbers from the environment, so that a run can be made
 * longer or repeated by its seed. The FingerEvening tests differ in their house rules alone and
 * share `liveEvening`, which plays one evening and then checks it. The OrdinaryEvening test plays
 * several in a row, each over two days.
 */
#include <gtest/gtest.h>

#include "tests/business/finger/finger_evening.h"
#include "tests/business/finger/ordinary_evening.h"

namespace zeq {
namespace {

/// By hand, a whole evening: ZEQ_PARTIES=40 ZEQ_EVENING_SEED=7.
void liveEvening(const HouseRules& rules) {
    // An unset variable reads as 0, which gives 4 parties and seed 3.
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
    // The seed draws the rules here and the evening in `liveEvening`, so one number repeats both.
    const int seed = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    QRandomGenerator random(quint32(seed > 0 ? seed : 1));
    const HouseRules rules = drawHouseRules(random);
    SCOPED_TRACE(namesOf(rules));
    liveEvening(rules);
}

/// ZEQ_ORDINARY: so many evenings, from seeds of their own.
TEST(OrdinaryEvening, EverybodyPaysOnceWhatHeHad) {
    const int wanted = qEnvironmentVariableIntValue("ZEQ_ORDINARY");
    const quint32 first = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    for (int round = 0; round < std::max(wanted, 1); ++round) {
        // Round n plays seed `first` + n: with 7 given, the third round is seed 9, and can be
        // repeated alone under that number.
        SCOPED_TRACE("seed " + std::to_string(first + quint32(round)));
        OrdinaryEvening evening(first + quint32(round));
        evening.live(wanted > 0 ? 30min : 5min);
        // The next day builds on the books of this one, so it isn't begun after a failure.
        if (testing::Test::HasFailure()) break;
        evening.endDay();
        evening.live(wanted > 0 ? 10min : 2min);
        evening.check();
        if (testing::Test::HasFailure()) break;
    }
}

}  // namespace
}  // namespace zeq
