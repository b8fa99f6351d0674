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
    /// All dishes come from there.
    barAlone,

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

/// Changes rules while guests sit there, and changes them back.
class HouseOffice {
  public:
    explicit HouseOffice(PlayedBusiness& business) : business_(business) {}

    /// One that wasn't there from the beginning. The tills hear of it with their next pull.
    void turnOne(QRandomGenerator& random, HouseRules& rules, bool allHear);

  private:
    PlayedBusiness& business_;
    std::map<HouseRule, std::function<void()>> undo_;
};

}  // namespace zeq
