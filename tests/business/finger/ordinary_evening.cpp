/*
 * Plays three people at three tills as coroutines on one clock, and compares the tills with a
 * ledger of its own. A person's flow rests until a moment of its own; `live` takes the earliest
 * turn from `turns_`, lets time pass up to it and resumes that flow. While time passes,
 * `checkFloor` holds the floors on show against `guests_`. Whatever changes a table has to change
 * its guests' dishes and stamp `changed_` as well, because the checks stay quiet until the news
 * can have reached the other tills. `check` compares the sales and tickets at the end.
 */
#include "tests/business/finger/ordinary_evening.h"

#include <gtest/gtest.h>

#include <QRegularExpression>

#include "app/admin/payment_method.h"
#include "app/checkout/sale_history.h"
#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/drawer/drawer_module.h"
#include "app/drawer/drawer_store.h"
#include "app/sale/sale.h"
#include "app/tables/floor_facts.h"
#include "app/tables/tables_module.h"
#include "tests/business/house_rules.h"
#include "tests/business/trade.h"

namespace zeq {

namespace {

/// By then each till has heard of what another one did.
constexpr auto newsAfter = 10s;
/// A table's own till has to hear of it first, and then the others of what it did.
constexpr auto newsOfNewsAfter = 20s;
/// That till is locked, and asks now and then.
constexpr auto lateNewsAfter = 3min;
// Counts parties, not heads: it is compared with the size of `guests_`.
constexpr size_t mostGuests = 8;
/// At the first, second and third till.
constexpr std::pair<const char16_t*, const char16_t*> staff[] = {
    {u"staff-manager", u"2222"}, {u"staff-owner", u"1111"}, {u"staff-cashier", u"4444"}};

/// Each line is rounded, and what is taken off it.
bool isSameSum(double sum, double expected, size_t lines) {
    // Allows 2 for each line and 1 for the whole, so a bill of three lines may differ by 7.
    return std::abs(sum - expected) <= 2.0 * double(lines) + 1;
}

/// The last sum in a text; none: it names none.
std::optional<double> sumIn(const QString& text) {
    static const QRegularExpression sum(u"([0-9\\s]*[0-9])\\s*₮"_s,
                                        QRegularExpression::UseUnicodePropertiesOption);
    std::optional<double> last;
    for (auto found = sum.globalMatch(text); found.hasNext();) {
        QString digits = found.next().captured(1);
        digits.removeIf([](QChar letter) { return !letter.isDigit(); });
        last = digits.toDouble();
    }
    return last;
}

}  // namespace

OrdinaryEvening::OrdinaryEvening(quint32 seed)
    : random_(seed), business_(startOfDay(QDate(2026, 5, 1)) + 18h, 3, seed) {
    // Half of the evenings have a service charge. `service_` is the ledger's side of that rule, so
    // `priceOf` is right only while the two agree.
    if (inHundred(50)) {
        service_ = 0.1;
        setHouseRules(business_, {HouseRule::serviceCharge});
    }
    for (size_t i = 0; i < 3; ++i) {
        const auto& [name, pin] = staff[i];
        people_.emplace_back(business_, i)
            .finger.beginAtTables(QString::fromUtf16(name), QString::fromUtf16(pin));
    }
    business_.synchronise();
    // The first till's first hall is the whole floor of this evening; tables elsewhere are neither
    // used nor checked.
    const TablesModule& tables = people_.front().finger.till()->tables();
    const Hall hall = tablesByZone(tables.branchTables()).front();
    for (const DiningTable& table : hall.tables)
        if (table.active) tables_ << table.id;
}

// `number` counts from 1 and `staff` from 0.
void OrdinaryEvening::Person::signIn() {
    const auto& [name, pin] = staff[number - 1];
    finger.till().signIn(shop::sampleId(QString::fromUtf16(name)), QString::fromUtf16(pin));
}

void OrdinaryEvening::note(const Person& person, const QString& what, const QString& tableId,
                           const QString& details) {
    // Cuts the time of day out of the ISO text: from 2026-05-01T18:00:05 the 8 characters from
    // place 11 are 18:00:05. The line is kept whether or not the log is wanted, since a failure
    // prints the story.
    story_ << u"%1 till %2 %3 %4 %5"_s.arg(isoText(now() + 8h).mid(11, 8))
                  .arg(person.number)
                  .arg(what, tableId.isEmpty() ? QString() : u"at "_s + nameOf(tableId), details);
    static const bool isWanted = qEnvironmentVariableIsSet("ZEQ_EVENING_LOG");
    if (isWanted) qInfo().noquote() << story_.back();
}

// Writes the story's last line before it throws, so that the printed story ends with what went
// wrong. Within `live` the exception is caught in `work` or `pass`, which turn it into a test
// failure.
void OrdinaryEvening::fail(const Person& person, const QString& what, const QString& tableId) {
    note(person, u"!! "_s + what, tableId);
    person.finger.keepPicture(u"ordinary-evening"_s);
    throw std::runtime_error(what.toStdString());
}

QString OrdinaryEvening::nameOf(const QString& tableId) {
    const auto name = people_.front().finger.till()->host().answer(TableNameQuery{{}, tableId});
    return name.value_or(tableId);
}

// Two people wait at tables and the third keeps the door. It ends when no flow has a turn left or
// at the first failure.
void OrdinaryEvening::live(std::chrono::minutes time) {
    closing_ = now() + time;
    for (Person& person : people_) {
        person.plan = closing_ - time;
        flows_.start(work(person, person.number == 3 ? keepTheDoor(person) : waitTables(person)));
    }
    while (!turns_.empty() && !testing::Test::HasFailure()) {
        // The turn is taken out before it runs, because the resumed flow may put its next one into
        // `turns_`.
        const auto next = turns_.extract(turns_.begin());
        pass(next.key());
        if (!testing::Test::HasFailure()) next.mapped()();
    }
    // After a failure some flows are still waiting. They are ended and their turns dropped, so
    // that none is resumed later.
    flows_.endAll();
    turns_.clear();
}

OrdinaryEvening::Rest OrdinaryEvening::rest(Person& person, int shortest, int longest) {
    // Counts from the planned moment, not from now, so the time spent tapping is part of the rest:
    // planned for 18:00:00, a rest of 10 s ends at 18:00:10 even if the taps took until 18:00:04.
    // `bounded` excludes its upper end, hence the + 1.
    return restUntil(person, person.plan + 1s * random_.bounded(shortest, longest + 1));
}

// Whoever is late goes on at the next full five seconds.
OrdinaryEvening::Rest OrdinaryEvening::restUntil(Person& person, Instant moment) {
    constexpr auto step = 5s;
    // Whole steps since midnight, and one more: at 18:00:07 that is 64807 / 5 = 12961, plus one,
    // times 5 = 64810, or 18:00:10. At exactly 18:00:05 it is 18:00:10 too, so the moment lies
    // after now and the flow can't be resumed on the spot without end.
    const Instant next = startOfDay(today()) + ((now() - startOfDay(today())) / step + 1) * step;
    person.plan = moment > now() ? moment : next;
    return {*this, person.plan};
}

// Awaits the duties inside the try, so whatever they throw arrives here with the last 60 lines of
// the story. The failure recorded here is what stops the loop in `live`.
Task<> OrdinaryEvening::work(Person& person, Task<> duties) {
    try {
        co_await std::move(duties);
    } catch (const std::exception& error) {
        ADD_FAILURE() << "till " << person.number << ": " << error.what() << '\n'
                      << story_.mid(std::max<qsizetype>(story_.size() - 60, 0)).join(u'\n').toStdString();
    }
}

void OrdinaryEvening::pass(Instant until) {
    while (now() < until) {
        // In steps of 3 s at most, so that the floors are looked at between two turns as well: 7 s
        // go as 3, 3 and 1. A failed look ends the passing early, and `live` sees the failure.
        business_.pass(std::min<milliseconds>(until - now(), 3s));
        for (Person& person : people_) {
            try {
                checkFloor(person);
            } catch (const std::exception& error) {
                ADD_FAILURE() << error.what() << '\n' << story_.join(u'\n').toStdString();
                return;
            }
        }
    }
}

// Whoever looks there for ten seconds knows what is true.
void OrdinaryEvening::checkFloor(Person& person) {
    // Leaving the floor starts the count anew; what counts is an unbroken look.
    if (!person.finger.sees(u"sell-floor"_s)) {
        person.looksSince.reset();
        return;
    }
    if (!person.looksSince) person.looksSince = now();
    // Nobody takes an order away from whoever looks at it.
    for (Person& other : people_)
        if (const auto& open = *other.finger.till()->tables().open().current()) changed_[open->id] = now();
    // A till whose day is closed is locked and hears late, so a table that still counts as in use
    // is given 3 minutes then in place of 20 s.
    const bool areAllThere = std::ranges::all_of(people_, &Person::isDayOpen);
    const milliseconds longest = areAllThere ? milliseconds(newsOfNewsAfter) : milliseconds(lateNewsAfter);
    for (const QString& id : tables_) {
        // Counts from the later of two moments: when the person began to look and when the table
        // last changed. A table that hasn't changed yet has no stamp, so the look decides.
        const milliseconds time = now() - std::max(*person.looksSince, changed_[id]);
        if (time <= newsAfter) continue;
        const QString shown = person.finger.read(u"sell-table-"_s + id);
        const auto sum = sumIn(shown);
        // Where guests sit and owe something, the tile has to name about that sum; guests who
        // haven't ordered yet aren't checked. At an empty table no sum may show after 10 s, and
        // the table may not count as in use once `longest` is over.
        if (const Guests guests = guestsAt(id)) {
            const auto owed = owedBy(*guests);
            if (owed && (!sum || !isSameSum(*sum, *owed, guests->owed.size())))
                fail(person, u"the floor shows \"%1\" instead of %2"_s.arg(shown).arg(*owed), id);
        } else if (sum || (time > longest && person.finger.till()->tables().open().state()->isInUse(id))) {
            fail(person, u"the floor shows guests who have gone: "_s + shown, id);
        }
    }
}

double OrdinaryEvening::priceOf(const Party& guests, const QString& productId) const {
    const Json& product = *const_cast<PlayedBusiness&>(business_).book().find(u"product"_s, productId);
    const bool isCoffee = shop::textOf(product, "category_id") == shop::sampleId(u"category-Кофе"_s);
    // With 10 percent service, a coffee of 10 000 at a discount of 5 comes to 10 000 * 0.9 * 0.95
    // * 1.1 = 9 405. Nothing is rounded here; `isSameSum` makes up for that.
    return product["price_amount"].get<double>() * (isCoffee ? 0.9 : 1) * (100 - guests.discount) / 100 *
           (1 + service_);
}

std::optional<double> OrdinaryEvening::owedBy(const Party& guests) const {
    // No dishes gives no sum rather than 0, so that `checkFloor` doesn't look for a sum on the
    // tile of guests who are still choosing.
    if (guests.owed.empty()) return {};
    double sum = 0;
    for (const Dish& dish : guests.owed)
        sum += priceOf(guests, dish.productId);
    return sum;
}

// Null if nobody sits there. The pointer is shared, so a caller keeps the party even after it has
// left `guests_`.
OrdinaryEvening::Guests OrdinaryEvening::guestsAt(const QString& tableId) const {
    const auto found =
        std::ranges::find_if(guests_, [&](const Guests& each) { return each->tableId == tableId; });
    return found == guests_.end() ? nullptr : *found;
}

// Asks both sides: the ledger has nobody there and no change within the last 10 s, and this till
// shows the wanted status with no reservation coming up. With `cleaning` it finds a table to
// clean.
std::optional<QString> OrdinaryEvening::emptyTable(Person& person, TableStatus status) {
    TablesModule& tables = person.finger.till()->tables();
    const FloorFacts facts(*tables.open().state(), *tables.reservations().list(), now());
    const auto isSuch = [&](const QString& id) {
        // A colleague may have just promised it to somebody.
        return !guestsAt(id) && !facts.upcoming(id) && now() - changed_[id] > newsAfter &&
               facts.statusOf(*tableWithId(*tables.open().tables(), id)) == status;
    };
    const auto found = std::ranges::find_if(tables_, isSuch);
    return found == tables_.end() ? std::nullopt : std::optional(*found);
}

// Nobody serves the same guests as a colleague has served a moment ago.
OrdinaryEvening::Guests OrdinaryEvening::anyGuests() {
    // `isServed` marks guests with whom some flow is busy. Those at the door can be drawn too, and
    // `waitTables` deals with them.
    std::vector<Guests> idle;
    std::ranges::copy_if(guests_, std::back_inserter(idle), [this](const Guests& each) {
        return !each->isServed && now() - changed_[each->tableId] > newsAfter;
    });
    return idle.empty() ? nullptr : idle[size_t(upTo(int(idle.size()) - 1))];
}

// Goes on after closing time until all guests have gone, with one exception: the first waiter
// closes his day at his first turn after it and leaves the rest to the others.
Task<> OrdinaryEvening::waitTables(Person& waiter) {
    while (now() < closing_ || !guests_.empty()) {
        co_await rest(waiter, 3, 30);
        backToFloor(waiter.finger);
        // He looks for a table.
        co_await rest(waiter, 1, 3);
        const Guests guests = anyGuests();
        // One draw from 0 to 99 decides the turn. While there is room, below 25 seats new guests,
        // so paying has 25 to 44, a fifth of the turns. When the house is full, it has everything
        // below 45. After closing time every guest who is drawn is asked to pay, whatever the
        // number.
        const int what = upTo(99);
        const bool isOpen = now() < closing_;
        if (!isOpen && waiter.number == 1) {
            // The others' guests are still there, and maybe his own.
            if (guests) opens(waiter, *guests);
            closeDay(waiter);
            co_return;
        }
        if (isOpen && guests_.size() < mostGuests && (!guests || what < 25)) {
            co_await seatNext(waiter);
            continue;
        }
        if (!guests) continue;
        if (guests->isAtDoor) {
            // Whoever still sits there wants another coffee.
            if (what < 10 && isOpen) co_await orderMore(waiter, guests);
            continue;
        }
        // Set before the first rest, during which the other flows run, and cleared at the end of
        // the turn. Without it, two waiters could be busy with the same guests.
        guests->isServed = true;
        if (!isOpen || what < 45) {
            // Those who owe something go to the door in 60 of 100 cases. The flag and the place in
            // `atDoor_` are set together: the flag keeps waiters away, the list is what the
            // cashier works through.
            if (!guests->owed.empty() && inHundred(60)) {
                note(waiter, u"sends guests to the door"_s, guests->tableId);
                guests->isAtDoor = true;
                atDoor_.push_back(guests);
            } else {
                co_await payAtTable(waiter, guests);
            }
        } else if (what < 65) {
            co_await orderMore(waiter, guests);
        } else if (what < 75) {
            co_await giveDiscount(waiter, guests);
        } else if (what < 80) {
            moveGuests(waiter, *guests);
        } else if (what < 85) {
            mergeTables(waiter, *guests);
        } else if (what < 90) {
            partGuests(waiter, *guests);
        } else if (what < 96) {
            takeBack(waiter, guests);
        } else {
            book(waiter);
        }
        guests->isServed = false;
    }
}

// Takes the guests in the order in which they came to the door. They leave the list before they
// are charged and go to its end again if they still owe something, for instance because the till
// refused the payment.
Task<> OrdinaryEvening::keepTheDoor(Person& cashier) {
    while (now() < closing_ || !guests_.empty()) {
        co_await rest(cashier, 2, 15);
        backToFloor(cashier.finger);
        if (atDoor_.empty()) continue;
        const Guests guests = atDoor_.front();
        atDoor_.erase(atDoor_.begin());
        // Nobody walks there faster than the news.
        co_await restUntil(cashier, changed_[guests->tableId] + newsAfter);
        if (!guests->hasLeft) co_await charge(cashier, guests);
        // What came meanwhile they pay, too.
        if (!guests->hasLeft) atDoor_.push_back(guests);
    }
}

Task<> OrdinaryEvening::seatNext(Person& waiter) {
    Finger& finger = waiter.finger;
    backToFloor(finger);
    // The stamp keeps the cleaned table out of the search below for 10 s, so these guests get
    // another one.
    if (const auto dirty = emptyTable(waiter, TableStatus::cleaning)) {
        finger.tap(u"sell-table-"_s + *dirty);
        finger.tap(u"cleaning-done"_s);
        changed_[*dirty] = now();
    }
    const auto table = emptyTable(waiter);
    if (!table) co_return;
    // Already marked as served, so that no colleague picks them during the rest before their first
    // order.
    const Guests guests =
        guests_.emplace_back(std::make_shared<Party>(Party{.tableId = *table, .isServed = true}));
    changed_[*table] = now();
    finger.tap(u"sell-table-"_s + *table);
    finger.tap(u"guests-%1"_s.arg(1 + upTo(5)));
    note(waiter, u"seats guests"_s, *table);
    co_await rest(waiter, 2, 20);
    order(waiter, *guests);
    guests->isServed = false;
    if (inHundred(60)) backToFloor(finger);
}

// Taps one or two lines of one or two pieces each. The ledger keeps a `Dish` for each piece,
// because pieces are paid for and taken back one by one.
void OrdinaryEvening::order(Person& person, Party& guests) {
    Finger& finger = person.finger;
    QStringList names;
    std::vector<Dish> dishes;
    for (int lines = 1 + upTo(1); lines > 0; --lines) {
        if (finger.sees(u"table-show-menu"_s)) finger.tap(u"table-show-menu"_s);
        const auto all = dishesByPiece(finger);
        const auto& [category, id] = all[size_t(upTo(int(all.size()) - 1))];
        finger.tap(u"table-category-"_s + category);
        for (int pieces = 1 + upTo(1); pieces > 0; --pieces) {
            finger.tap(u"table-dish-"_s + id);
            dishes.push_back({id, {}});
            names << finger.till().product(id).name;
        }
    }
    finger.tap(u"sell-kitchen-send"_s);
    if (finger.sees(u"kitchen-short-order"_s)) finger.tap(u"kitchen-short-order"_s);
    if (finger.sees(u"kitchen-elsewhere-order"_s))
        fail(person, u"a new dish can't have been sent elsewhere"_s, guests.tableId);
    // The dishes enter the ledger after they were sent and carry that moment, by which `notePaid`
    // judges whether the paying till could have known of them.
    for (Dish& dish : dishes) {
        dish.orderedAt = now();
        ++served_[dish.productId];
        guests.owed.push_back(dish);
    }
    changed_[guests.tableId] = now();
    note(person, u"orders"_s, guests.tableId, names.join(u", "_s));
}

// True if the table opens at this till, false if another till holds it; the held page then stays
// open, and `openHere` goes on from there. Anything else would mean that the till knows nothing of
// the guests, which is a failure.
bool OrdinaryEvening::opens(Person& person, const Party& guests) {
    Finger& finger = person.finger;
    backToFloor(finger);
    finger.tap(u"sell-table-"_s + guests.tableId);
    const QString shown = finger.awaitsOneOf({u"sell-table-back"_s, u"held-back"_s, u"guests-cancel"_s,
                                              u"cleaning-done"_s, u"reservation-seat"_s});
    if (shown == u"sell-table-back"_s) return true;
    if (shown != u"held-back"_s)
        fail(person, u"guests sit there, and the till shows nobody: "_s + shown, guests.tableId);
    return false;
}

// Brings the order to this till, taking it over from the one that holds it if need be. The
// question before that must not call the other till dead, as all of them work, and no notice of
// another sum may follow.
void OrdinaryEvening::openHere(Person& person, const Party& guests) {
    if (opens(person, guests)) return;
    Finger& finger = person.finger;
    if (!finger.sees(u"held-pay-here"_s)) fail(person, u"guests can't order or pay here"_s, guests.tableId);
    finger.tap(u"held-pay-here"_s);
    finger.awaits(u"held-pay-question"_s);
    const QString title = finger.read(u"held-pay-question"_s);
    note(person, u"takes guests over"_s, guests.tableId, title);
    if (title.contains(u"ажиллахгүй"_s)) fail(person, u"a till that works is taken for dead"_s);
    finger.tap(u"question-yes"_s);
    finger.awaits(u"sell-table-back"_s);
    if (finger.isTold(u"held-other-sum"_s)) fail(person, u"no discount is missing"_s, guests.tableId);
}

// `guests` is passed by value, here and in the other flows, so that the party lives on through the
// rests even if somebody else charges it and takes it out of `guests_`.
Task<> OrdinaryEvening::orderMore(Person& waiter, Guests guests) {
    // He has walked from their table.
    openHere(waiter, *guests);
    co_await rest(waiter, 1, 10);
    // They may have paid at the door during the rest, and then nothing more may be ordered for
    // them.
    if (guests->hasLeft) {
        backToFloor(waiter.finger);
        co_return;
    }
    order(waiter, *guests);
    if (inHundred(60)) backToFloor(waiter.finger);
}

Task<> OrdinaryEvening::giveDiscount(Person& waiter, Guests guests) {
    // Ends quietly if the table is held elsewhere, since the bill is then not open to this waiter.
    if (guests->owed.empty() || !opens(waiter, *guests)) co_return;
    Finger& finger = waiter.finger;
    showOrder(finger);
    finger.tap(u"table-view-bill"_s);
    finger.tap(u"bill-discount"_s);
    // 5, 10, 15 or 20. It replaces an earlier discount rather than adding to it.
    guests->discount = 5 * (1 + upTo(3));
    finger.enter(QString::number(guests->discount));
    changed_[guests->tableId] = now();
    note(waiter, u"gives a discount"_s, guests->tableId, QString::number(guests->discount));
    // Half of them go to the door while this till still has their bill open, so the cashier may
    // take them over during the rest. That is why the bill's back button is tapped only if it is
    // still there.
    guests->isAtDoor = inHundred(50);
    if (guests->isAtDoor) atDoor_.push_back(guests);
    co_await rest(waiter, 5, 40);
    if (finger.sees(u"bill-back"_s)) finger.tap(u"bill-back"_s);
}

// They may change their mind and pay at the door, as he stands there with their bill.
Task<> OrdinaryEvening::payAtTable(Person& waiter, Guests guests) {
    // A waiter charges only at the till that holds the table; taking over is the cashier's part.
    if (guests->owed.empty() || !opens(waiter, *guests)) co_return;
    // In 30 of 100 cases the guests join the queue at the door as well, so two tills may charge
    // them at once.
    if (inHundred(30)) {
        note(waiter, u"looks at the bill of guests who go to the door"_s, guests->tableId);
        guests->isAtDoor = true;
        atDoor_.push_back(guests);
    }
    co_await rest(waiter, 3, 40);
    // The till may have seen that they are gone.
    if (!waiter.finger.sees(u"sell-table-back"_s)) co_return;
    co_await charge(waiter, guests);
}

// True once the payment dialog is open, false if the till warned that the guests pay elsewhere and
// the person gave way. Nothing here rests, so no other person acts in between, and `isAtOther`
// holds to the end.
bool OrdinaryEvening::beginPayment(Person& person, const Party& guests) {
    Finger& finger = person.finger;
    const bool isAtOther = guests.hasLeft || (guests.isAtDoor && person.number != 3);
    showOrder(finger);
    finger.tap(u"sell-pay"_s);
    for (;;) {
        // The dialog comes last in the list, so a question that shows along with it is answered
        // first.
        const QString shown =
            finger.awaitsOneOf({u"pay-twice-question"_s, u"kitchen-unsent-skip"_s, u"sell-short-ok"_s,
                                u"confirm-shop-yes"_s, u"sell-payment-dialog"_s});
        if (shown == u"sell-payment-dialog"_s) {
            if (guests.hasLeft) fail(person, u"guests who have paid are charged again"_s, guests.tableId);
            return true;
        }
        if (shown == u"kitchen-unsent-skip"_s)
            fail(person, u"what was sent counts as not sent"_s, guests.tableId);
        if (shown == u"pay-twice-question"_s) {
            const QString title = finger.read(shown);
            // The warning is right only if the guests have paid or stand at the door while a
            // waiter charges them. In other cases it is a false alarm, and fails.
            if (!isAtOther) fail(person, u"is asked for nothing: "_s + title, guests.tableId);
            note(person, u"is told that they pay elsewhere"_s, guests.tableId);
            finger.tap(u"question-no"_s);
            return false;
        }
        finger.tap(shown);
    }
}

// Two people may do this for the same guests at once. After each rest it asks again whether they
// have left, and if so waits until the news must be here: then the till has either closed the page
// by itself or has to refuse the payment.
Task<> OrdinaryEvening::charge(Person& person, Guests guests) {
    Finger& finger = person.finger;
    if (person.number == 3) openHere(person, *guests);
    co_await rest(person, 1, 4);
    // He may be faster than any news.
    if (guests->hasLeft) co_await restUntil(person, changed_[guests->tableId] + newsAfter);
    if (guests->hasLeft && !finger.sees(u"sell-table-back"_s)) co_return;
    // What was ordered shortly before this moment may be missing from the bill.
    const Instant begun = now();
    note(person, u"charges"_s, guests->tableId);
    const bool isOpen = beginPayment(person, *guests);
    if (!isOpen) {
        backToFloor(finger);
        co_return;
    }
    // They look for their purse; the waiter waits for those who stand at the door.
    do
        co_await rest(person, 2, 20);
    while (guests->isAtDoor && person.number != 3 && !guests->hasLeft);
    const bool havePaid = guests->hasLeft;
    if (havePaid) co_await restUntil(person, changed_[guests->tableId] + newsAfter);
    // The news has closed the dialog by itself, so there is nothing left to refuse.
    if (havePaid && !finger.sees(u"sell-payment-dialog"_s)) co_return;
    QString way;
    const PaymentKind kind = inHundred(60) ? PaymentKind::cash : PaymentKind::card;
    for (const PaymentMethod& method : *finger.till()->host().answer(PaymentMethodsQuery{}))
        if (method.kind == kind) way = method.id;
    finger.tap(u"payment-full-"_s + way);
    finger.tap(u"payment-confirm"_s);
    // A dialog that is still open after they paid has to end in the question, never in a second
    // sale. If they haven't paid, the question is the failure.
    const QString shown = finger.awaitsOneOf({u"sale-next"_s, u"pay-twice-question"_s});
    if (shown == u"pay-twice-question"_s) {
        if (!havePaid) fail(person, u"is asked for nothing: "_s + finger.read(shown), guests->tableId);
        finger.tap(u"question-no"_s);
        if (finger.sees(u"inspector-close"_s)) finger.tap(u"inspector-close"_s);
        backToFloor(finger);
        co_return;
    }
    if (havePaid) fail(person, u"two open payments charge guests twice"_s, guests->tableId);
    notePaid(person, guests, begun);
    finger.tap(u"sale-next"_s);
}

void OrdinaryEvening::notePaid(Person& person, const Guests& guests, Instant begun) {
    // The newest receipt of this till. No rest lies between the payment and this line, so it is
    // the sale just made.
    const LocalReceipt sale = SaleHistory(person.finger.till().database()).page({.length = 1}).front();
    note(person, u"is paid"_s, guests->tableId, formatMoney(sale.totals.due));
    ++sales_;
    // `closeDay` expects the drawer to hold the opening sum and this cash, so card payments are
    // left out.
    for (const PaymentTender& tender : sale.payments)
        if (tender.kind == PaymentKind::cash) person.cash += tender.amount;
    double expected = 0;
    for (const SaleLineTotals& line : sale.totals.lines) {
        // The service charge is a line of its own and no dish; `priceOf` already has it in the
        // price of each dish.
        if (!line.line.serviceCharge.isZero()) continue;
        // Strikes out one dish of the ledger for each piece paid: a quantity of 2000 is 2 pieces.
        // A piece without a dish means that they pay for what they haven't had.
        for (qint64 piece = line.line.quantity.value / 1000; piece > 0; --piece) {
            const QString& id = line.line.product.id;
            const auto dish = std::ranges::find(guests->owed, id, &Dish::productId);
            if (dish == guests->owed.end())
                fail(person, u"guests pay for what they haven't had: "_s + line.line.product.name,
                     guests->tableId);
            guests->owed.erase(dish);
            expected += priceOf(*guests, id);
        }
    }
    if (!isSameSum(double(sale.totals.due.value), expected, sale.totals.lines.size()))
        fail(person, u"guests pay %1 instead of %2"_s.arg(sale.totals.due.value).arg(expected),
             guests->tableId);
    // What is left may only be what the till couldn't know yet. If the charge began at 18:30:00, a
    // dish of 18:29:55 may stay unpaid, one of 18:29:40 may not.
    for (const Dish& left : guests->owed)
        if (left.orderedAt + newsAfter < begun)
            fail(person, u"nobody pays for "_s + person.finger.till().product(left.productId).name,
                 guests->tableId);
    changed_[guests->tableId] = now();
    // Flows that still hold this party learn from `hasLeft` that it has paid; the lists forget it
    // below.
    guests->hasLeft = guests->owed.empty();
    if (!guests->hasLeft) {
        // Their table's own till has to hear of it before it tells the others what is left.
        changed_[guests->tableId] += newsAfter;
        return;
    }
    // `guests` has to be the caller's own pointer and not a reference to an entry of either list,
    // as erasing moves the entries while it compares them.
    std::erase(guests_, guests);
    std::erase(atDoor_, guests);
}

void OrdinaryEvening::moveGuests(Person& waiter, Party& guests) {
    const auto table = emptyTable(waiter);
    if (!table || !opens(waiter, guests)) return;
    showOrder(waiter.finger);
    waiter.finger.tap(u"sell-table-move"_s);
    waiter.finger.tap(u"sell-move-row-"_s + *table);
    note(waiter, u"moves guests"_s, guests.tableId, u"to "_s + nameOf(*table));
    // Both tables change, the one they left and the one they took, so both are given time for the
    // news.
    changed_[guests.tableId] = changed_[*table] = now();
    guests.tableId = *table;
}

// Friends meet. The bill keeps the discount of those who stay.
void OrdinaryEvening::mergeTables(Person& waiter, Party& guests) {
    const auto& state = waiter.finger.till()->tables().open().state();
    // The friends have to sit at a table that this till holds, and nobody may be serving them or
    // about to charge them at the door.
    const auto friends = std::ranges::find_if(guests_, [&](const Guests& each) {
        return each.get() != &guests && !each->isServed && !each->isAtDoor &&
               state->isHeldHere(each->tableId);
    });
    if (friends == guests_.end() || !opens(waiter, guests)) return;
    // A pointer of its own, because the entry that `friends` points to is erased below.
    const Guests joining = *friends;
    showOrder(waiter.finger);
    waiter.finger.tap(u"table-more"_s);
    waiter.finger.tap(u"table-more-merge"_s);
    waiter.finger.tap(u"table-merge-row-"_s + joining->tableId);
    waiter.finger.tap(u"question-yes"_s);
    note(waiter, u"merges tables"_s, joining->tableId, u"into "_s + nameOf(guests.tableId));
    std::ranges::copy(joining->owed, std::back_inserter(guests.owed));
    changed_[guests.tableId] = changed_[joining->tableId] = now();
    joining->hasLeft = true;
    std::erase(guests_, joining);
}

// Some of them sit down elsewhere with one of the dishes.
void OrdinaryEvening::partGuests(Person& waiter, Party& guests) {
    const auto table = emptyTable(waiter);
    if (!table || !opens(waiter, guests)) return;
    // A copy: `moveLine` changes the order, and the name of the line is still needed afterwards.
    const auto lines = waiter.finger.till().order()->lines;
    if (lines.size() < 2) return;
    const QString dish = lines.front().product.id;
    moveLine(waiter.finger, dish, *table);
    note(waiter, u"parts guests"_s, guests.tableId,
         u"%1 to %2"_s.arg(lines.front().product.name, nameOf(*table)));
    const Guests others =
        guests_.emplace_back(std::make_shared<Party>(Party{.tableId = *table, .discount = guests.discount}));
    // Puts the dishes that move in front and returns the rest. If dish A moves, A, B, A becomes A,
    // A, B, and `stay` begins at B: the others get both A and these guests keep B. The others have
    // the same discount, given above.
    const auto stay =
        std::ranges::stable_partition(guests.owed, [&](const Dish& each) { return each.productId == dish; });
    others->owed.assign(guests.owed.begin(), stay.begin());
    guests.owed.erase(guests.owed.begin(), stay.begin());
    changed_[guests.tableId] = changed_[*table] = now();
}

void OrdinaryEvening::takeBack(Person& waiter, const Guests& guests) {
    if (!opens(waiter, *guests)) return;
    const auto back = takeBackDish(waiter.finger, random_);
    if (!back) return;
    for (qint64 piece = back->pieces; piece > 0; --piece) {
        // Any piece of that product will do, as the ledger's price doesn't depend on when it was
        // ordered.
        const auto dish = std::ranges::find(guests->owed, back->productId, &Dish::productId);
        if (dish == guests->owed.end()) fail(waiter, u"they hadn't ordered it"_s, guests->tableId);
        guests->owed.erase(dish);
    }
    // The tickets and sales have to come out lower by the same pieces in `check`.
    served_[back->productId] -= back->pieces;
    note(waiter, u"takes a dish back"_s, guests->tableId, waiter.finger.till().product(back->productId).name);
    changed_[guests->tableId] = now();
    if (!guests->owed.empty()) return;
    // They wanted nothing else.
    showOrder(waiter.finger);
    // With nothing to pay, no payment will free the table, so the waiter frees it himself.
    waiter.finger.tap(u"table-more"_s);
    waiter.finger.tap(u"table-more-free"_s);
    note(waiter, u"says that guests have gone"_s, guests->tableId);
    guests->hasLeft = true;
    std::erase(guests_, guests);
}

void OrdinaryEvening::book(Person& waiter) {
    backToFloor(waiter.finger);
    if (const auto table = emptyTable(waiter)) {
        bookTable(waiter.finger, *table);
        changed_[*table] = now();
        note(waiter, u"books"_s, *table);
    }
}

void OrdinaryEvening::endDay() {
    // The first waiter may have closed already in `waitTables`, and nobody closes twice.
    for (Person& person : people_)
        if (person.isDayOpen) closeDay(person);
    business_.sleepUntil(startOfDay(today().addDays(1)) + 9h);
    for (Person& person : people_) {
        person.signIn();
        DrawerModule& drawer = person.finger.till()->drawer();
        // The new day starts with what was kept in the drawer, or with nothing if the till knows
        // of no such sum. The cash of the day before is cleared below, since `closeDay` adds the
        // two.
        person.opening = drawer.state()->lastKept.value_or(Tugriks());
        drawer.openDay(person.opening);
        person.isDayOpen = true;
        person.cash = {};
        person.finger.till()->host().write(OpenMenuChange{{}, u"sell"_s});
    }
    // As long as `newsAfter`, so the tills can hear of each other before the people go on.
    business_.pass(10s);
}

void OrdinaryEvening::closeDay(Person& person) {
    Finger& finger = person.finger;
    // Comes before the closing, while the till is still signed in and its day open.
    checkUnpaid(person);
    Tugriks left = person.opening + person.cash;
    // Counts the drawer note by note, each taking what it can and leaving the rest to the next: 62
    // 500 with a note of 20 000 gives 3 of them and leaves 2 500. This relies on the larger notes
    // coming first.
    for (const qint64 note : banknotes()) {
        finger.till()->drawer().closeForm().counts[note] = left.value / note;
        left = Tugriks(left.value % note);
    }
    finger.till()->host().write(OpenMenuChange{{}, u"drawer"_s});
    finger.tap(u"drawer-close-day"_s);
    if (finger.sees(u"drawer-next"_s)) finger.tap(u"drawer-next"_s);
    finger.tap(u"drawer-close-print"_s);
    finger.tap(u"drawer-done"_s);
    person.isDayOpen = false;
    const DrawerDayClose close = readClosedDays(finger.till().database(), {today(), today()}).front();
    note(person, u"closes the day"_s, {}, formatMoney(close.expected()));
    // The till has to expect exactly what the ledger has, with no allowance for rounding.
    if (close.expected() != person.opening + person.cash)
        fail(person,
             u"the drawer has %1 too much"_s.arg((person.opening + person.cash - close.expected()).value));
    person.signIn();
    finger.till()->host().write(OpenMenuChange{{}, u"sell"_s});
    // Signing in after the closing has to lead to the floor, even if a table was open before. An
    // order that opens here could still be changed or paid.
    if (finger.awaitsOneOf({u"sell-tables"_s, u"sell-table-back"_s}) == u"sell-table-back"_s)
        fail(person, u"guests can order and pay after the day was closed"_s);
    finger.till()->lock();
}

// What was paid elsewhere isn't owed.
void OrdinaryEvening::checkUnpaid(Person& person) {
    // Any table that changed within the last 10 s puts the whole check off, because the sum covers
    // all tables. A stamp that lies ahead, as after a part payment, counts as news too.
    const auto isNews = [](const auto& change) { return now() - change.second <= newsAfter; };
    if (std::ranges::any_of(changed_, isNews)) return;
    const TablesState& state = *person.finger.till()->tables().open().state();
    double owed = 0;
    size_t dishes = 0;
    for (const Guests& guests : guests_) {
        // Guests who haven't ordered, or whose order this till doesn't know, can't be part of its
        // sum.
        if (!state.orderOf(guests->tableId)) continue;
        owed += owedBy(*guests).value_or(0);
        dishes += guests->owed.size();
    }
    const UnpaidTables unpaid = person.finger.till()->host().answer(UnpaidTablesQuery{});
    if (!isSameSum(double(unpaid.due.value), owed, dishes))
        fail(person, u"%1 count as unpaid in place of %2"_s.arg(unpaid.due.value).arg(owed));
}

// Compares the whole book with the ledger: the number of sales, and for each product in `served_`
// the pieces paid and the pieces cooked.
void OrdinaryEvening::check() {
    business_.synchronise();
    const Trade::Sums sums = Trade(business_.book()).sums();
    EXPECT_EQ(sums.sales, sales_);
    for (const auto& [id, pieces] : served_) {
        const std::string name = people_.front().finger.till().product(id).name.toStdString();
        // Turns thousandths into pieces and takes a missing product as 0, so a dish that was taken
        // back entirely, with 0 in `served_`, agrees as well.
        const auto in = [&id = id](const auto& all) { return all.contains(id) ? all.at(id) / 1000 : 0; };
        EXPECT_EQ(in(sums.sold), pieces) << "paid of " << name;
        EXPECT_EQ(in(sums.cooked), pieces) << "cooked of " << name;
    }
}

}  // namespace zeq
