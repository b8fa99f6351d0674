// What happens less often in an evening.
#include "app/kitchen/kitchen.h"
#include "app/sale/remarks.h"
#include "app/tables/tables_module.h"
#include "tests/business/finger/finger_evening.h"

namespace zeq {

void FingerEvening::takeBack(Party& party) {
    open(party);
    const auto& lines = party.waiter->till().order()->lines;
    const auto sent = std::ranges::find_if(lines, [](const OrderLine& line) { return !line.sends.empty(); });
    if (sent == lines.end()) return;
    const QString id = sent->product.id;
    const KitchenSend send = sent->sends.front();
    const qint64 pieces = send.quantity.value / 1000;
    Finger& waiter = *party.waiter;
    showOrder(waiter);
    int round = 0;
    while (!waiter.sees(u"table-sent-%1-%2-menu"_s.arg(round).arg(id)))
        if (++round > 50) waiter.giveUp(u"a dish that was sent"_s);
    const QString menu = u"table-sent-%1-%2"_s.arg(round).arg(id);
    waiter.tap(menu + u"-menu"_s);
    const QStringList some = remarksOfSome(send.note, pieces);
    qint64 gone = pieces;
    QString which;
    if (pieces > 1 && upTo(1) == 0) {
        gone = 1;
        const int place = upTo(int(some.size())) - 1;
        if (place >= 0) which = some[place];
        waiter.tap(menu + u"-cancel-one"_s + (place >= 0 ? u"-%1"_s.arg(place) : QString()));
    } else {
        waiter.tap(menu + u"-cancel"_s);
    }
    waiter.tap(u"kitchen-void-reason-0"_s);
    waiter.tap(u"kitchen-void-confirm"_s);
    business_.pass(1s);
    ordered_[id] -= gone;
    const qint64 left = pieces - gone;
    for (const QString& remark : remarks) {
        const qint64 had = piecesWith(send.note, remark, pieces);
        const bool goes = had == pieces || remark == which;
        if (had > 0) remarked_[remarkKey(id, remark)] -= left == 0 ? had : goes ? 1 : 0;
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
    const bool isLeft =
        std::ranges::any_of(lines, [](const OrderLine& line) { return line.quantity > line.sentQuantity; });
    if (!isLeft) return;
    showOrder(waiter);
    waiter.tap(u"kitchen-send-again"_s);
    if (waiter.sees(u"kitchen-short-order"_s)) waiter.tap(u"kitchen-short-order"_s);
    business_.pass(2s);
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
    waiter.tap(u"sell-mode-table"_s);
}

void FingerEvening::bookTable(Finger& waiter) {
    const auto table = freeTable(waiter);
    if (!table || booked_.size() > 1) return;
    backToFloor(waiter);
    waiter.tap(u"sell-reserve"_s);
    waiter.tap(u"reservation-table"_s);
    waiter.tap(u"reservation-table-"_s + *table);
    // The next whole hour is offered.
    waiter.tap(u"reservation-time"_s);
    waiter.tap(u"reservation-time-apply"_s);
    waiter.write(u"reservation-guest"_s, u"Dulmaa"_s);
    waiter.tap(u"reservation-phone-keys"_s);
    waiter.enter(u"99112233"_s);
    waiter.tap(u"reservation-party-keys"_s);
    waiter.enter(u"2"_s);
    waiter.tap(u"reservation-save"_s);
    // Without a line the till waits a moment for the server's word.
    for (int wait = 0; waiter.sees(u"reservation-save"_s) && wait < 20; ++wait)
        business_.pass(1s);
    if (waiter.sees(u"reservation-save"_s)) waiter.giveUp(u"booking a table"_s);
    booked_.push_back({&waiter, *table});
}

void FingerEvening::seatBooked(const Party& booked) {
    backToFloor(*booked.waiter);
    booked.waiter->tap(u"sell-table-"_s + booked.tableId);
    booked.waiter->tap(u"reservation-seat"_s);
    EXPECT_EQ(booked.waiter->till()->host().answer(TableGuestsQuery{{}, booked.tableId}), 2);
    parties_.push_back(booked);
    serve(parties_.back());
}

bool FingerEvening::leaveEmpty(Party& party) {
    if (!party.waiter->till().order()->lines.empty()) return false;
    showOrder(*party.waiter);
    party.waiter->tap(u"table-more"_s);
    party.waiter->tap(u"table-more-free"_s);
    return true;
}

}  // namespace zeq
