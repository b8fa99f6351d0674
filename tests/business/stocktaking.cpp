/*
 * Plays one stock count at a time. `begin` starts it at one till and lets the others join, `count`
 * types in what lies on the shelves, and `finish` ends it and sets the books to what was found.
 * `room_` keeps the storage in between and is emptied last.
 */
#include "tests/business/stocktaking.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/counts/counts_module.h"

namespace zeq {

void Stocktaking::begin(PlayedTill& till) {
    till->counts().start(u"Тооллого"_s, today(), till->host().answer(StoragesQuery{})->front());
    const StockCount count = *till->counts().state()->count;
    room_ = count.storageId;
    business_.pass(2s);
    // Others join at the server: while it doesn't know the count, nobody can.
    if (!business_.book().find(u".count"_s, count.id)) return;
    for (const auto& other : business_.tills())
        if (other->number() != till.number()) other->helpCounting(count);
}

std::optional<Thousandths> Stocktaking::count(PlayedTill& till, const QString& product) {
    // A till without a count adds nothing, and the product stays uncounted, so another till can
    // still count it.
    if (shelves_.isCounted(product) || !till->counts().state()->count) return {};
    const Thousandths found = shelves_.count(room_, product);
    till->counts().recordEntry({.productId = product}, found);
    // It is sent with what else is typed in this second.
    business_.pass(2s);
    return found;
}

void Stocktaking::finish(PlayedTill& till, StockCountMode mode) {
    const auto& state = till->counts().state();
    const Watch watch = state.watch([] {});
    till->counts().finish(mode);
    business_.pass(10s);
    EXPECT_EQ(state->count->status, StockCountStatus::finished) << state->refusal.toStdString();
    shelves_.finishCount(room_, mode == StockCountMode::full);
    for (const auto& counter : business_.tills())
        counter->till().counts().clear();
    room_.clear();
}

}  // namespace zeq
