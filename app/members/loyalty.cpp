/*
 * Works out the points that an amount of money earns.
 */
#include "app/members/loyalty.h"

namespace zeq {

qint64 loyaltyPointsFor(const LoyaltyProgram& program, Tugriks amount) {
    if (!program.active || program.unitAmount <= Tugriks() || program.pointsPerUnit <= 0 ||
        amount <= Tugriks())
        return 0;
    // Divides first, so only full units count: 2500 at 3 points per 1000 gives 2 * 3 = 6.
    return amount.value / program.unitAmount.value * program.pointsPerUnit;
}

}  // namespace zeq
