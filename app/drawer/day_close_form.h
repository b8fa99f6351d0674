#pragma once

#include <map>

#include "app/drawer/drawer_day.h"

namespace zeq {

/// Why the counted cash isn't the expected.
enum class CashGapReason { changeGiven, miscount, takenOut, other };
template <>
std::span<const Name<CashGapReason>> namesOf<CashGapReason>();

/// Banknotes by their face value.
using NoteCounts = std::map<qint64, qint64>;
/// All face values, those that weren't counted with 0.
std::vector<CashNoteCount> noteCountsOf(const NoteCounts& counts);

/// What a person says when the day is closed.
struct DayCloseForm {
    NoteCounts counts;
    /// None: as much as the last close left in the drawer.
    std::optional<Tugriks> keep;
    std::optional<CashGapReason> reason;
    /// For another reason.
    QString reasonText;

    /// Empty: none was given.
    QString reasonShown() const;
};

/// Puts it into the day that is being closed. No more can stay in the drawer than was counted.
void fillDayClose(DrawerDayClose& close, const DayCloseForm& form, std::optional<Tugriks> lastKept);
/// Whether the counted cash differs from the expected by more than notes can show.
bool needsReason(const DrawerDayClose& close);
bool isReasonMissing(const DrawerDayClose& close);

/// Whether an opening amount is so unlike the last close that it is asked about.
bool isLargeOpeningCash(Tugriks amount, std::optional<Tugriks> lastKept);

}  // namespace zeq
