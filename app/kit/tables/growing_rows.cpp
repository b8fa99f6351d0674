/*
 * Reads a list portion by portion until enough sieved rows are there, the query gives nothing
 * more, or reading fails. `readAgain` starts over, and `reachTo` only raises the goal.
 */
#include "app/kit/tables/growing_rows.h"

#include <algorithm>

#include "app/core/error.h"
#include "app/core/literals.h"

namespace zeq {

void GrowingRows::readAgain(const QString& search, const ListFilterState& filters, int rows) {
    flows_.endAll();
    search_ = search;
    filters_ = &filters;
    rows_ = last_ = {};
    wanted_ = rows;
    isComplete_ = false;
    error_.clear();
    flows_.start(readOn(), u"read a list"_s);
}

void GrowingRows::reachTo(int rows) {
    // A running `readOn` compares with `wanted_` at each turn, so it picks up the new goal and
    // needs no second flow.
    wanted_ = std::max(wanted_, rows);
    if (filters_ && !isComplete_ && !flows_.anyRunning()) flows_.start(readOn(), u"read a list"_s);
}

Task<> GrowingRows::readOn() {
    while (!isComplete_ && rows_.size() < wanted_) {
        co_await readPortion();
        // Keys and presses come first.
        co_await pause(1ms);
    }
}

Task<> GrowingRows::readPortion() {
    // What shows at first is there at once, and whoever goes far gets there in longer steps.
    constexpr int firstScreen = 40;
    // The step grows with what is kept: 40 at first, then 100 while few rows pass, 500 at 500
    // rows, never above 2000.
    const int length = last_.isEmpty() ? firstScreen : std::clamp(rows_.size(), 100, 2000);
    RowList found;
    try {
        if (last_.isEmpty() && count_) total_ = count_();
        const void* last = last_.isEmpty() ? nullptr : last_[last_.size() - 1];
        const RowsWanted wanted{search_, *filters_, length};
        const RowList portion = co_await query_(last, wanted);
        // The raw portion decides, not the sieved one: a portion whose rows all fail the sieve
        // still moves `last_` on.
        isComplete_ = portion.isEmpty();
        if (!isComplete_) last_ = portion;
        found = sieve_(portion);
    } catch (...) {
        reportFailure(std::current_exception(), u"read a list"_s);
        error_ = describe(std::current_exception());
        isComplete_ = true;
    }
    if (!found.isEmpty()) rows_ = rows_.joined(found);
    if (isComplete_ || !found.isEmpty()) changed_();
}

}  // namespace zeq
