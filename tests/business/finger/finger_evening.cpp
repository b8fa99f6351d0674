/*
 * Plays a random evening with two waiters and keeps its own count beside the tills: `ordered_` and
 * `remarked_` are changed along with the taps. `live` draws a waiter, a party and an action from
 * the seeded `random_` until everybody has come and gone. `check` then holds the printed kitchen
 * tickets and the sales in the business's book against those counts. So a step that changes an
 * order has to change the counts too. One more draw anywhere shifts the later ones, and the same
 * seed then gives another evening.
 */
#include "tests/business/finger/finger_evening.h"

#include "app/core/text.h"
#include "app/fiscal/filing_checks.h"
#include "app/kitchen/kitchen.h"
#include "app/sale/item_shelves.h"
#include "app/sale/remarks.h"
#include "app/tables/floor_facts.h"
#include "app/tables/tables_module.h"
#include "tests/business/trade.h"

namespace zeq {

// A remark's place here is the number of its button: the third entry is tapped as table-note-2.
// `orderDish` draws from 0 to 3, so its bound has to follow the length of this list. `check`
// searches the tickets for the same texts.
const QStringList FingerEvening::remarks{u"Халуун ногоогүй"_s, u"Сонгиногүй"_s, u"Хурдан"_s,
                                         u"Сүүлд гаргах"_s};

// `business_` is built with the help of `has`, which reads `rules_`, so `rules_` has to stay
// declared before it. With `pastMidnight` the evening begins at 23:00 and crosses into the next
// day after an hour.
FingerEvening::FingerEvening(quint32 seed, const HouseRules& rules)
    : random_(seed),
      rules_(rules),
      business_(startOfDay(QDate(2026, 5, 1)) + (has(HouseRule::pastMidnight) ? 23h : 17h), 2, seed) {
    // Comes before the waiters begin, as `beginAtTables` already asks the till for its sale modes.
    setHouseRules(business_, rules);
    const std::pair<const char*, const char*> staff[] = {{"staff-manager", "2222"}, {"staff-owner", "1111"}};
    for (size_t i = 0; i < 2; ++i) {
        waiters_.push_back(std::make_unique<Finger>(business_, i));
        waiters_[i]->beginAtTables(QString::fromUtf8(staff[i].first), QString::fromUtf8(staff[i].second));
    }
}

// Searches the first hall alone and takes its first table that is active and free, reservations
// taken into account. There has to be at least one hall.
std::optional<QString> FingerEvening::freeTable(Finger& waiter) {
    // Two waiters don't run to the same table.
    business_.synchronise();
    TablesModule& tables = waiter.till()->tables();
    const Hall hall = tablesByZone(tables.branchTables()).front();
    for (const DiningTable& table : hall.tables) {
        const FloorFacts facts(*tables.open().state(), *tables.reservations().list(), now());
        if (table.active && facts.statusOf(table) == TableStatus::free) return table.id;
    }
    return {};
}

void FingerEvening::clean(Finger& waiter) {
    business_.synchronise();
    // A copy, because the taps below change the state that it is read from.
    const auto dirty = waiter.till()->tables().open().state()->toClean;
    for (const auto& [table, since] : dirty) {
        if (!waiter.sees(u"sell-table-"_s + table)) continue;
        waiter.tap(u"sell-table-"_s + table);
        waiter.tap(u"cleaning-done"_s);
    }
}

// False means that nobody was seated; the dirty tables are cleaned then, so that a later try may
// find one free. On success the new party is the last of `parties_`, where `live` picks it up to
// serve it.
bool FingerEvening::seatNext(Finger& waiter) {
    const auto table = freeTable(waiter);
    if (!table) {
        clean(waiter);
        return false;
    }
    waiter.tap(u"sell-table-"_s + *table);
    waiter.tap(u"guests-%1"_s.arg(1 + upTo(5)));
    // The host goes on to the next party; the table stays theirs.
    if (upTo(1) == 0) {
        backToFloor(waiter);
        EXPECT_TRUE(waiter.till()->tables().open().state()->isHeldHere(*table));
        // Opened again, as the caller goes on to order at this table.
        waiter.tap(u"sell-table-"_s + *table);
    }
    parties_.push_back({&waiter, *table});
    return true;
}

std::pair<QString, QString> FingerEvening::chooseDish(Finger& waiter) {
    const auto dishes = dishesByPiece(waiter, has(HouseRule::noStations));
    // `upTo` includes its bound, so the last index is the highest draw. The list has to hold at
    // least one dish.
    return dishes[size_t(upTo(int(dishes.size()) - 1))];
}

void FingerEvening::orderDish(Finger& waiter) {
    if (waiter.sees(u"table-show-menu"_s)) waiter.tap(u"table-show-menu"_s);
    const auto [category, id] = chooseDish(waiter);
    waiter.tap(u"table-category-"_s + category);
    // One to three pieces, as `upTo(2)` gives 0, 1 or 2.
    const int pieces = 1 + upTo(2);
    for (int piece = 0; piece < pieces; ++piece)
        waiter.tap(u"table-dish-"_s + id);
    ordered_[id] += pieces;
    // One dish in three gets a remark, on average.
    if (upTo(2) > 0) return;
    showOrder(waiter);
    // A tap on the remark counts for one piece, so there may be no more taps than pieces: of 3
    // pieces, 1 + `upTo(2)` gives 1 to 3 of them the remark.
    const int remark = upTo(3), times = 1 + upTo(pieces - 1);
    for (int time = 0; time < times; ++time)
        waiter.tap(u"table-note-%1"_s.arg(remark));
    remarked_[remarkKey(id, remarks[remark])] += times;
}

void FingerEvening::serve(Party& party) {
    for (int dishes = 1 + upTo(2); dishes > 0; --dishes)
        orderDish(*party.waiter);
    party.waiter->tap(u"sell-kitchen-send"_s);
    // `sees` doesn't wait, so the question is answered if it shows by the end of the tap on send.
    if (party.waiter->sees(u"kitchen-short-order"_s)) party.waiter->tap(u"kitchen-short-order"_s);
}

// Goes by way of the floor, so it works from whichever page the waiter has open.
void FingerEvening::open(const Party& party) {
    backToFloor(*party.waiter);
    party.waiter->tap(u"sell-table-"_s + party.tableId);
}

void FingerEvening::moveGuests(Party& party) {
    const auto table = freeTable(*party.waiter);
    if (!table) return;
    open(party);
    showOrder(*party.waiter);
    // Read before the move: guests who have ordered must keep the time at which their table was
    // opened.
    const auto since = party.waiter->till()->tables().open().state()->openedAt(party.tableId);
    party.waiter->tap(u"sell-table-move"_s);
    party.waiter->tap(u"sell-move-row-"_s + *table);
    // Changed before the early return below, or later steps would open the table that they have
    // left.
    party.tableId = *table;
    // Who hasn't ordered yet begins anew.
    if (party.waiter->till().order()->lines.empty()) return;
    EXPECT_EQ(party.waiter->till()->tables().open().state()->openedAt(*table), since);
}

// Needs a second line, so that something stays to be paid later. The first line moves to a free
// table and is paid there at once; that table never becomes a party of its own, and the counts
// stay as they are, since the dish is still ordered once and paid once.
void FingerEvening::payAlone(Party& party) {
    const auto table = freeTable(*party.waiter);
    if (!table) return;
    open(party);
    if (party.waiter->till().order()->lines.size() < 2) return;
    const QString line = party.waiter->till().order()->lines.front().product.id;
    moveLine(*party.waiter, line, *table);
    backToFloor(*party.waiter);
    party.waiter->tap(u"sell-table-"_s + *table);
    pay(*party.waiter);
}

/// Friends meet: another table of the same waiter comes to this one.
void FingerEvening::mergeTables(Party& party) {
    const auto other = std::ranges::find_if(parties_, [&](const Party& each) {
        return each.waiter == party.waiter && each.tableId != party.tableId;
    });
    if (other == parties_.end()) return;
    open(party);
    showOrder(*party.waiter);
    party.waiter->tap(u"table-more"_s);
    party.waiter->tap(u"table-more-merge"_s);
    party.waiter->tap(u"table-merge-row-"_s + other->tableId);
    party.waiter->tap(u"question-yes"_s);
    // The parties behind it move up, so `party` may mean another one from here on and mustn't be
    // used again. `live` does nothing more with it in that turn.
    parties_.erase(other);
}

// The floor, the order, the bill and the other till.
void FingerEvening::compareSums(const Party& party) {
    open(party);
    if (party.waiter->till().order()->lines.empty()) return;
    Finger& waiter = *party.waiter;
    const Host& host = waiter.till()->host();
    // Reckoned from the order and the till's price rules, and formatted, so that it can be
    // compared as text with what the pages show.
    const QString sum = formatMoney(priceOrder(*waiter.till().order(), priceRules(host)).due);
    showOrder(waiter);
    EXPECT_EQ(waiter.read(u"table-total"_s), sum);
    waiter.tap(u"table-view-bill"_s);
    EXPECT_EQ(waiter.read(u"bill-due"_s), sum);
    waiter.tap(u"bill-back"_s);
    backToFloor(waiter);
    const QString tile = u"sell-table-"_s + party.tableId;
    EXPECT_TRUE(waiter.read(tile).contains(sum)) << waiter.read(tile).toStdString();
    // The other till can show the same sum only after it has heard of the order.
    business_.synchronise();
    Finger& other = *waiters_[&waiter == waiters_[0].get() ? 1 : 0];
    backToFloor(other);
    business_.pass(1s);
    EXPECT_TRUE(other.read(tile).contains(sum)) << other.read(tile).toStdString();
    // The table is held by the first till, so its tile opens the held page here, which has to be
    // closed again at the end.
    other.tap(tile);
    EXPECT_EQ(other.read(u"held-total"_s), sum);
    other.tap(u"held-back"_s);
}

// The order has to be open at this till. A third of the payments, unless the house gives no
// discount, go through the bill with 5 entered as its discount, and the rest straight from the
// order. Both end in `payAll`.
void FingerEvening::pay(Finger& waiter) {
    if (upTo(2) == 0 && !has(HouseRule::noDiscount)) {
        showOrder(waiter);
        waiter.tap(u"table-view-bill"_s);
        waiter.tap(u"bill-discount"_s);
        waiter.enter(u"5"_s);
        waiter.tap(u"bill-pay"_s);
    } else {
        showOrder(waiter);
        waiter.tap(u"sell-pay"_s);
    }
    payAll(waiter);
}

// Which questions come before the payment dialog, and in what order, depends on the order and the
// house, so each turn answers those that show. The pay button is tapped again at turns 29, 59, 89
// and so on, and from whichever page is open: the bill has a button of its own.
void FingerEvening::payAll(Finger& waiter) {
    for (int wait = 0; !waiter.sees(u"sell-payment-dialog"_s); ++wait) {
        if (wait == 200) waiter.giveUp(u"paying"_s);
        // What changes under a finger takes no tap: a person taps once more.
        if (wait % 30 == 29) waiter.tap(waiter.sees(u"bill-pay"_s) ? u"bill-pay"_s : u"sell-pay"_s);
        if (waiter.sees(u"confirm-shop-yes"_s)) waiter.tap(u"confirm-shop-yes"_s);
        if (waiter.sees(u"sell-short-ok"_s)) waiter.tap(u"sell-short-ok"_s);
        if (waiter.sees(u"kitchen-unsent-skip"_s)) waiter.tap(u"kitchen-unsent-skip"_s);
        business_.pass(100ms);
    }
    // If several methods are of one kind, the last of them is taken.
    QString cash, card;
    for (const PaymentMethod& method : *waiter.till()->host().answer(PaymentMethodsQuery{})) {
        if (method.kind == PaymentKind::cash) cash = method.id;
        if (method.kind == PaymentKind::card) card = method.id;
    }
    // Half of the guests pay some of it in cash and the rest by card.
    if (upTo(1) == 0) {
        waiter.tap(u"payment-amount-"_s + cash + u"-keys"_s);
        waiter.enter(u"1000"_s);
        waiter.tap(u"payment-full-"_s + card);
    } else {
        // The other half of the guests pay everything in one way, cash or card at even odds, which
        // makes a quarter of all for either.
        waiter.tap(u"payment-full-"_s + (upTo(1) == 0 ? cash : card));
    }
    waiter.tap(u"payment-confirm"_s);
    waiter.awaits(u"sale-next"_s);
    waiter.tap(u"sale-next"_s);
}

// A turn does one thing: it seats a new party while fewer than 8 sit there, lets somebody who
// booked come, or draws an action for one party. `came` counts those whom `seatNext` seated; those
// who booked come on top of them. If no table was free, the turn goes on to the other choices.
void FingerEvening::live(int parties) {
    int came = 0;
    while (came < parties || !parties_.empty() || !booked_.empty()) {
        Finger& waiter = *waiters_[size_t(upTo(1))];
        if (came < parties && parties_.size() < 8) {
            backToFloor(waiter);
            if (seatNext(waiter)) {
                ++came;
                serve(parties_.back());
                continue;
            }
        }
        // Once nobody else is left they come at once, otherwise in one turn of six, and who booked
        // last comes first.
        if (!booked_.empty() && (parties_.empty() || upTo(5) == 0)) {
            const Party booked = booked_.back();
            booked_.pop_back();
            seatBooked(booked);
            continue;
        }
        if (parties_.empty()) continue;
        const size_t place = size_t(upTo(int(parties_.size()) - 1));
        Party& party = parties_[place];
        // Of the 12 values, 9, 10 and 11 fall to the default case. So about a quarter of these
        // turns end a party's stay, which is what brings the loop to its end.
        const int what = upTo(11);
        if (qEnvironmentVariableIsSet("ZEQ_NOTES"))
            qWarning(
                "%s till %d table %s: %d", qPrintable(clockText(now())), party.waiter->till().number(),
                qPrintable(
                    party.waiter->till()->host().answer(TableNameQuery{{}, party.tableId}).value_or(u"?"_s)),
                what);
        // Until somebody needs to know what the others did, he works alone now and then.
        PlayedLine& line = party.waiter->till().line();
        line.breaks = 10;
        // One turn in four the line fails before the action begins: one in eight it is down, one
        // in eight it hangs.
        if (upTo(3) == 0) line.state = upTo(1) == 0 ? PlayedLine::down : PlayedLine::hanging;
        switch (what) {
            case 0:
                open(party);
                serve(party);
                break;
            case 1:
                moveGuests(party);
                break;
            case 2:
                payAlone(party);
                break;
            case 3:
                compareSums(party);
                break;
            case 4:
                mergeTables(party);
                break;
            case 5:
                takeBack(party);
                break;
            case 6:
                serveWithoutPaper(party);
                break;
            case 7:
                // Nobody takes away what isn't there.
                if (!has(HouseRule::nothingBelowZero) && !has(HouseRule::tablesOnly))
                    sellTakeAway(*party.waiter);
                break;
            case 8:
                bookTable(*party.waiter);
                break;
            default:
                open(party);
                if (!leaveEmpty(party)) pay(*party.waiter);
                // Comes last, because `party` refers into this vector.
                parties_.erase(parties_.begin() + ptrdiff_t(place));
        }
        business_.pass(1min);
    }
    // What a till did alone has to reach the book before `check` reads it.
    business_.synchronise();
}

// Sums up the kitchen's tickets by dish and by remark. A void counts against what was sent before:
// a ticket for 3 pieces and a void of 1 leave 2.
void FingerEvening::check() {
    Pieces cooked, told;
    for (const auto& [id, record] : business_.book().rows(u".operation"_s)) {
        const Json& operation = record["operation"];
        if (operation["operation_type"] != "kitchen.ticket") continue;
        // Without paper the cook never saw it. A round that is sent again gives another ticket,
        // and counting both would double the dishes.
        if (!operation["payload"]["printed"].get<bool>()) continue;
        const int sign = operation["payload"]["kind"] == "void" ? -1 : 1;
        for (const Json& line : operation["payload"]["lines"]) {
            const QString product = line["product_id"].get<QString>();
            const qint64 pieces = line["quantity"].get<QString>().toLongLong();
            cooked[product] += sign * pieces;
            const QString note = line["note"].is_null() ? QString() : line["note"].get<QString>();
            for (const QString& remark : remarks) {
                // A remark that isn't in the note adds no entry, since an entry of 0 would already
                // make the two maps differ.
                if (const qint64 with = piecesWith(note, remark, pieces))
                    told[remarkKey(product, remark)] += sign * with;
            }
        }
    }
    // No station or no printer means no printed ticket, so there is nothing to compare with the
    // counts.
    if (has(HouseRule::noStations) || has(HouseRule::noKitchenPrinters)) {
        EXPECT_TRUE(cooked.empty());
    } else {
        EXPECT_EQ(cooked, ordered_);
        EXPECT_EQ(told, remarked_);
    }
    // A dish that was taken back entirely stands at 0 here and, by its ticket and its void, at 0
    // in `cooked`. So it has to stay until those two are compared, and goes before the sales,
    // where what nobody bought need not appear.
    std::erase_if(ordered_, [](const auto& dish) { return dish.second == 0; });
    Pieces sold;
    // The book counts in thousandths of a piece: 3000 is 3.
    for (const auto& [product, quantity] : Trade(business_.book()).sums().sold)
        if (ordered_.contains(product)) sold[product] = quantity / 1000;
    EXPECT_EQ(sold, ordered_) << "every dish is paid once";
}

}  // namespace zeq
