#pragma once

#include "app/drawer/drawer_day.h"
#include "app/printing/paper.h"

namespace zeq {

/// A closed business day as its paper tells it.
struct DayClosePrint {
    QString shopName;
    QString branchName;
    DrawerDayClose close;
    /// The ways to pay that it names.
    std::vector<SalesPart> ways{salesParts().begin(), salesParts().end()};
};

Paper dayClosePaper(const DayClosePrint& print, const PaperRoll& roll);

}  // namespace zeq
