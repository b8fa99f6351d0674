#pragma once

#include <QRandomGenerator>
#include <set>

#include "tests/business/played_business.h"

namespace zeq {

/// What a restaurant may have set otherwise than the sample business.
enum class HouseRule {
    taxesOnTop,
    /// Whoever runs it pays no VAT, and its goods bear none.
    noVat,
    noReceipts,
    serviceCharge,
    /// Everything is counted, and there is none of it.
    nothingBelowZero,
    noDiscount,
    voidsWithoutReason,
    noStations,
    /// They have no printer.
    noKitchenPrinters,
    /// There are tables, and no other way of selling.
    tablesOnly,
    noCredit,
    /// Every dish costs a fifth less, until midnight.
    dishesOfTheDay,
    /// Who serves may do nothing but that.
    strictRoles,

    // Of the evening itself.
    pastMidnight,
    badLines,
    twoTills,
};
using HouseRules = std::set<HouseRule>;

/// Each stands this way or the other. ZEQ_HOUSE_RULES names them instead: "noVat,twoTills", or "-".
HouseRules drawHouseRules(QRandomGenerator& random);
std::string namesOf(const HouseRules& rules);
/// Once the tills have joined. They hear of it with their next pull.
void setHouseRules(PlayedBusiness& business, const HouseRules& rules);

}  // namespace zeq
