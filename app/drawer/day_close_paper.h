#pragma once

#include "app/drawer/drawer_day.h"
#include "app/printing/paper.h"

namespace zeq {

/// A closed business day as its paper tells it.
struct DayClosePrint {
    QString shopName;
    QString branchName;
    DrawerDayClose close;
};

Paper dayClosePaper(const DayClosePrint& print, const PaperRoll& roll);

}  // namespace zeq
