// What happens less often in an evening.
#include "app/kitchen/kitchen.h"
#include "app/sale/remarks.h"
#include "app/tables/tables_module.h"
#include "tests/business/finger/finger_evening.h"

namespace zeq {

// Keeps both counts in step with what the guests gave back. Nothing changes if `takeBackDish`
// finds no dish to take.
void FingerEvening::takeBack(Party& party) {
    open(party);
    const auto back = takeBackDish(*party.waiter, random_);
    if (!back) return;
    business_.pass(1s);
    ordered_[back->productId] -= back->pieces;
    // Quantities are in thousandths, so 3000 sent and one piece back leave 2.
    const qint64 pieces = back->sent.quantity.value / 1000, left = pieces - back->pieces;
    for (const QString& remark : remarks) {
        const qint64 had = piecesWith(back->sent.note, remark, pieces);
        const bool goes = had == pieces || remark == back->remark;
        // If nothing is left, the remark goes for all pieces that had it. Otherwise it goes for
        // one piece, and only if all had it or the piece given back did: with 3 pieces sent, 2 of
        // them "Хурдан", its count falls from 2 to 1 if `back->remark` is "Хурдан" and stays at 2
        // if not.
        if (had > 0) remarked_[remarkKey(back->productId, remark)] -= left == 0 ? had : goes ? 1 : 0;
    }
}

void FingerEvening::serveWithoutPaper(Party& party) {
    open(party);
    Finger& waiter = *party.waiter;
    waiter.till().setPaper(false);
    serve(party);
    business_.pass(2s);
    waiter.till().setPaper(true);
    const auto& lines = waiter.till().order()->lines;
    // What was ordered beyond `sentQuantity` hasn't reached the kitchen yet.
    const bool isLeft =
        std::ranges::any_of(lines, [](const OrderLine& line) { return line.quantity > line.sentQuantity; });
    if (!isLeft) return;
    showOrder(waiter);
    waiter.tap(u"kitchen-send-again"_s);
    if (waiter.sees(u"kitchen-short-order"_s)) waiter.tap(u"kitchen-short-order"_s);
    business_.pass(2s);
    // Once there is paper again, sending has to clear the button. Where the kitchen has no
    // printers it stays.
    EXPECT_EQ(waiter.sees(u"kitchen-send-again"_s), has(HouseRule::noKitchenPrinters));
}

void FingerEvening::sellTakeAway(Finger& waiter) {
    backToFloor(waiter);
    waiter.tap(u"sell-takeaway"_s);
    const auto [category, id] = chooseDish(waiter);
    waiter.tap(u"counter-category-"_s + category);
    waiter.tap(u"counter-dish-"_s + id);
    ++ordered_[id];
    waiter.tap(u"sell-pay"_s);
    payAll(waiter);
    business_.pass(2s);
    // The other steps begin at the tables, so the till has to be brought back to them.
    waiter.tap(u"sell-mode-table"_s);
}

void FingerEvening::bookTable(Finger& waiter) {
    const auto table = freeTable(waiter);
    // At most two bookings wait at a time.
    if (!table || booked_.size() > 1) return;
    backToFloor(waiter);
    // Qualified, because this method hides the free function of the same name.
    zeq::bookTable(waiter, *table);
    booked_.push_back({&waiter, *table});
}

void FingerEvening::seatBooked(const Party& booked) {
    backToFloor(*booked.waiter);
    booked.waiter->tap(u"sell-table-"_s + booked.tableId);
    booked.waiter->tap(u"reservation-seat"_s);
    // Two is the party that the free `bookTable` has to have entered.
    EXPECT_EQ(booked.waiter->till()->host().answer(TableGuestsQuery{{}, booked.tableId}), 2);
    parties_.push_back(booked);
    serve(parties_.back());
}

// The table has to be open already. The caller takes the party out of `parties_`.
bool FingerEvening::leaveEmpty(Party& party) {
    if (!party.waiter->till().order()->lines.empty()) return false;
    showOrder(*party.waiter);
    party.waiter->tap(u"table-more"_s);
    party.waiter->tap(u"table-more-free"_s);
    return true;
}

}  // namespace zeq
