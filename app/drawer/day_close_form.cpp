/*
 * Carries what a person enters at the close over into the day's record, and decides which amounts
 * are unusual enough to be asked about. fillDayClose has to run before isReasonMissing, which
 * looks at the notes and the reason it has put in.
 */
#include "app/drawer/day_close_form.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

template <>
std::span<const Name<CashGapReason>> namesOf<CashGapReason>() {
    static constexpr Name<CashGapReason> names[] = {
        {CashGapReason::changeGiven, u"changeGiven", u"Хариулт илүү өгсөн"},
        {CashGapReason::miscount, u"miscount", u"Тоолоход алдсан"},
        {CashGapReason::takenOut, u"takenOut", u"Кассаас мөнгө авсан"},
        {CashGapReason::other, u"other", u"Бусад"},
    };
    return names;
}

std::vector<CashNoteCount> noteCountsOf(const NoteCounts& counts) {
    std::vector<CashNoteCount> notes;
    for (const qint64 note : banknotes()) {
        const auto counted = counts.find(note);
        notes.push_back({note, counted == counts.end() ? 0 : counted->second});
    }
    return notes;
}

QString DayCloseForm::reasonShown() const {
    if (!reason) return {};
    return *reason == CashGapReason::other ? reasonText.trimmed() : labelOf(*reason);
}

void fillDayClose(DrawerDayClose& close, const DayCloseForm& form, std::optional<Tugriks> lastKept) {
    // The notes go in first, because counted() below adds them up. With 50 000 counted, a wish to
    // keep 80 000 becomes 50 000.
    close.notes = noteCountsOf(form.counts);
    close.reason = form.reasonShown();
    const Tugriks wish = form.keep ? *form.keep : lastKept.value_or(Tugriks());
    close.keep = std::clamp(wish, Tugriks(), close.counted());
}

bool needsReason(const DrawerDayClose& close) {
    // The smallest banknote is 10, so a gap of 9 passes in either direction and one of 10 needs a
    // reason.
    return std::abs((close.counted() - close.expected()).value) >= banknotes().back();
}

bool isReasonMissing(const DrawerDayClose& close) {
    return needsReason(close) && close.reason.isEmpty();
}

bool isLargeOpeningCash(Tugriks amount, std::optional<Tugriks> lastKept) {
    // Ten times the last close or more: after 20 000, an opening with 200 000 is asked about and
    // one with 199 999 isn't.
    if (lastKept && lastKept->value >= 1) return amount.value / 10 >= lastKept->value;
    return amount.value >= 1'000'000;
}

}  // namespace zeq
