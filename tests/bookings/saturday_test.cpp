/*
 * Plays random salon days at three simulated tills and checks afterwards that guests, orders,
 * bookings and drawers agree. The constructor opens the drawers, pass() mixes bookings and visits
 * with troubles, end() brings the lines back and finishes the guests, and check() compares, in
 * that order. Beside the program's own books, Saturday keeps a model: guests with their fate,
 * current booking and money given, and the takings by till. Steps that move money change both
 * sides, so a difference shows that a deposit or a sale was lost or counted twice. The seed sets
 * the random choices.
 */
#include <gtest/gtest.h>

#include <QRandomGenerator>
#include <iostream>

#include "app/admin/branch.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/drawer/drawer_module.h"
#include "app/sale/sale.h"
#include "app/server/till_access.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "tests/business/house_rules.h"

namespace zeq {
namespace {

/// A Saturday in the salon: three receptionists sell the same hours, their lines go and come, and a refusal
/// may reach a guest before they come, in the chair, or at home. Guests are booked, welcomed and paid for at
/// any desk, and who was taken for missing comes late. What the receptionists' hands took and gave must be
/// what the drawers say.
class Saturday {
  public:
    /// `isCutOff`: from the first hour to the evening no desk hears of the others.
    explicit Saturday(quint32 seed, bool isCutOff = false)
        : random_(seed), business_(opening_, 3, seed), isCutOff_(isCutOff) {
        // The model's cash starts at the same 50'000 as the drawer, so that later differences can
        // come from deposits and sales alone.
        for (const auto& till : business_.tills()) {
            signIn(*till);
            till->till().drawer().openDay(Tugriks(50'000));
            cash_[till->number()] = Tugriks(50'000);
        }
        // The rules are drawn one by one, so a day may have none of them, a few, or all four.
        for (const HouseRule rule :
             {HouseRule::noVat, HouseRule::noReceipts, HouseRule::taxesOnTop, HouseRule::dishesOfTheDay})
            if (inHundred(30)) rules_.insert(rule);
        setHouseRules(business_, rules_);
    }

    void pass() {
        // Nine hours in steps of 60 to 460 seconds make about 125 rounds, fewer where a step such
        // as joinAgain() lets time pass itself. The first failure ends the day, before later steps
        // can bury its cause.
        while (now() < opening_ + 9h && !testing::Test::HasFailure()) {
            business_.pass(std::chrono::seconds(60 + upTo(400)));
            for (const auto& till : business_.tills()) {
                if (isCutOff_ && now() > opening_ + 1h) till->line().state = PlayedLine::down;
                // On a cut-off day the condition fails before the draw, so the same seed gives
                // another sequence of random numbers there.
                if (!isCutOff_ && inHundred(8)) turnLine(*till);
                if (inHundred(1)) losePower(*till);
                // joinAgain() and helpOut() bring the line up to reach the server, which would end
                // the isolation of a cut-off day.
                if (!isCutOff_ && inHundred(1)) joinAgain(*till);
                if (inHundred(3)) closeDay(*till);
                if (!isCutOff_ && inHundred(1)) helpOut(*till);
                if (inHundred(70)) promise(*till);
                if (inHundred(25)) call(*till);
                if (inHundred(25)) missThoseOfTheOther(*till);
            }
            // The references hold because guests_ grows in promise() alone, which runs in the loop
            // above and not in follow().
            for (Guest& guest : guests_)
                follow(guest);
        }
    }

    void end() {
        for (const auto& till : business_.tills())
            till->line().state = PlayedLine::up;
        // The tills exchange what they know before the last visits are played. The calls that
        // follow may still move a guest to another hour or send them away.
        business_.synchronise();
        for (const auto& till : business_.tills())
            call(*till);
        for (Guest& guest : guests_) {
            // Whoever was given up rings for the next day.
            if (guest.fate == Guest::gone && inHundred(50)) comeLate(guest, 24h);
            // This is no else-if: comeLate() can leave a guest expected or served, and come()
            // leaves them served, so one guest may run through all three steps here.
            if (guest.fate == Guest::expected) come(guest);
            if (guest.fate == Guest::served) pay(guest);
        }
        // The last visits have queued operations of their own. They are sent, and bookings refused
        // meanwhile are settled, because check() wants nothing pending and no refused booking
        // left.
        business_.synchronise();
        for (const auto& till : business_.tills())
            call(*till);
    }

    void check() {
        std::map<QString, int> sales;
        // Orders are counted by the appointment they belong to. A paid guest must have exactly one
        // and anybody else none, so a lost sale shows as well as a doubled one.
        for (const auto& [id, order] : business_.book().rows(u".order"_s))
            ++sales[order.value("appointment_id", Json("")).get<QString>()];
        int paid = 0, servedWithoutHour = 0;
        for (const Guest& guest : guests_) {
            EXPECT_EQ(sales[guest.id], guest.fate == Guest::paid ? 1 : 0) << guest.name.toStdString();
            paid += guest.fate == Guest::paid;
            // For a paid guest the sum must match exactly. Others may have left a kept deposit
            // behind, so only a negative sum is wrong: more was handed back than they had given.
            if (guest.fate == Guest::paid)
                EXPECT_EQ(guest.gave, guest.bill) << guest.name.toStdString();
            else
                EXPECT_GE(guest.gave, Tugriks()) << guest.name.toStdString();
            // A paid guest's appointment may be missing in the server's book, when the visit took
            // place at a till whose booking was refused later. That is counted, not failed.
            const bool isKnown = business_.book().find(u"appointment"_s, guest.id);
            servedWithoutHour += guest.fate == Guest::paid && !isKnown;
        }
        // Without this a day on which hardly anybody paid would pass, having tested next to
        // nothing.
        EXPECT_GT(paid, 8);
        // Nobody can tell whose hour it is that two desks gave without a deposit.
        const QDate day = businessDay(opening_);
        // The next day is included because end() lets late guests book an hour 24 hours on.
        for (const Appointment& each : book(*business_.tills()[0]).between(day, day.addDays(1))) {
            const bool isOpen = each.state == AppointmentState::booked && each.deposit > Tugriks();
            EXPECT_FALSE(isOpen) << each.customerName.toStdString() << " is still expected at "
                                 << clockText(each.startsAt).toStdString() << ", with a deposit";
        }
        for (const auto& till : business_.tills()) {
            SCOPED_TRACE("till " + std::to_string(till->number()));
            EXPECT_EQ(till->till().sync().summary()->pending, 0);
            EXPECT_TRUE(book(*till).refused()->empty());
            // Stored refusals are reported one by one with type and reason, so the output names
            // the operation and not just a number.
            for (const RefusedOperation& refused : readRefusals(till->database())) {
                ADD_FAILURE() << refused.record.operationType.toStdString() << ' '
                              << refused.record.reasonCode.value_or(QString()).toStdString();
            }
            countMoney(*till);
        }
        std::cout << guests_.size() << " guests, " << paid << " paid, " << lost_ << " called, " << moved_
                  << " came at another hour, " << servedWithoutHour
                  << " served in an hour that was given away, " << missed_ << " taken for missing, "
                  << doubted_ << " deposits in doubt, " << doubled_ << " with two hours, " << late_
                  << " late, " << alongs_ << " of them with their deposit, " << indebted_ << " on credit, "
                  << joined_ << " tills joined again; rules " << namesOf(rules_) << "\n";
    }

  private:
    // What the guest themselves would know. The name carries a running number and is how call()
    // finds the guest of a refused booking. The id follows the booking that counts now and changes
    // with a new hour, and till is the desk that deals with them at present, owned by business_.
    struct Guest {
        // The usual way is expected, served, paid. giveUp() and call() lead to gone, and
        // comeLate() leads back from there to expected or served. Paid is the end.
        enum Fate { expected, served, paid, gone };
        QString name;
        QString id;
        PlayedTill* till;
        Instant start;
        /// Of the hour that was changed.
        QString formerId = {};
        Fate fate = expected;
        /// All in all, at any till.
        Tugriks gave;
        /// Once it is paid.
        Tugriks bill;
    };
    static constexpr Tugriks deposit{8000};

    // bounded() leaves out its limit, so the 1 is added to include the highest: upTo(2) gives 0, 1
    // or 2, which fits the three tills.
    int upTo(int highest) { return random_.bounded(highest + 1); }
    bool inHundred(int chance) { return random_.bounded(100) < chance; }
    static AppointmentBook& book(PlayedTill& till) { return till->bookings().book(); }
    /// Below 0: the guest gets it back.
    void hand(Guest& guest, PlayedTill& till, Tugriks amount, DepositMethod way = DepositMethod::cash) {
        // A transfer changes the guest's sum but neither of the till's, as it lies neither in the
        // drawer nor on the card terminal.
        guest.gave += amount;
        if (way == DepositMethod::cash) cash_[till.number()] += amount;
        if (way == DepositMethod::card) cards_[till.number()] += amount;
    }
    /// From the drawer, the way it came, or not at all.
    DepositEnd anyEnd(const Appointment& appointment) {
        const std::vector<DepositEnd> ends = depositEnds(appointment);
        // Without any end on offer the deposit counts as kept, for which endDeposit() moves no
        // money.
        return ends.empty() ? DepositEnd::kept : ends[size_t(upTo(int(ends.size()) - 1))];
    }
    // Money given back leaves as cash however it came: a card deposit of 8000 lowers cash_ and not
    // cards_. Sent back, it lowers the sum of its own method, which must therefore be set. Other
    // ends change nothing.
    void endDeposit(Guest& guest, PlayedTill& till, const Appointment& appointment, DepositEnd end) {
        if (end == DepositEnd::givenBack) hand(guest, till, -appointment.deposit);
        if (end == DepositEnd::sentBack) hand(guest, till, -appointment.deposit, *appointment.depositMethod);
    }
    /// Beside their bill what stands as paid ahead with their hour, which may be a later one.
    static bool owesDeposit(const Guest& guest) {
        // Somebody who has gone owes only if they got too much: 8000 paid and handed back at two
        // desks leaves -8000.
        if (guest.fate == Guest::gone) return guest.gave < Tugriks();
        if (guest.fate == Guest::paid) return guest.gave < guest.bill;
        // Before the bill, the measure is the deposit shown at the guest's own till. An hour that
        // till doesn't know counts as one without a deposit.
        const auto hour = book(*guest.till).find(guest.id);
        return guest.gave < (hour ? hour->deposit : Tugriks());
    }
    /// The receptionist asks around, and hears the truth.
    void askAround(Guest& guest, PlayedTill& till, const Appointment& appointment) {
        // This is read before hand() runs, which changes the very sum that owesDeposit() compares.
        const bool isDue = owesDeposit(guest);
        // The book gives back a refusal, so false means that it went through. The same holds for
        // move(), settleRefused(), endDoubled() and closeDay() below.
        EXPECT_FALSE(book(till).deposits().endDoubt(appointment, isDue));
        if (isDue) hand(guest, till, appointment.deposit);
        ++doubted_;
    }

    void signIn(PlayedTill& till) {
        const bool isFirst = till.number() == 1;
        till.signIn(shop::sampleId(isFirst ? u"staff-manager"_s : u"staff-cashier"_s),
                    isFirst ? u"2222"_s : u"4444"_s);
    }
    // A line that is up goes hanging or down, any other comes up. The two fault counts are drawn
    // anew either way, so a line that has just come up can still have some.
    void turnLine(PlayedTill& till) {
        PlayedLine& line = till.line();
        const auto off = inHundred(30) ? PlayedLine::hanging : PlayedLine::down;
        line.state = line.state == PlayedLine::up ? off : PlayedLine::up;
        line.breaks = inHundred(50) ? upTo(40) : 0;
        line.serverFails = inHundred(30) ? upTo(40) : 0;
    }
    void losePower(PlayedTill& till) {
        till.restart();
        signIn(till);
    }

    /// The office withdrew it by mistake.
    void joinAgain(PlayedTill& till) {
        // The till has to hear that it was revoked, so the line is brought up and its faults are
        // cleared before the wait below.
        const auto line = std::exchange(till.line().state, PlayedLine::up);
        till.line().breaks = till.line().serverFails = till.line().nonsense = 0;
        business_.server().access().revoke(till->access().terminal()->deviceId);
        // Another one after a restart.
        const auto membership = [&]() -> DeviceSignIn& { return till->access().signIn(); };
        while (membership().state()->isRegistered())
            business_.pass(10s);
        // The old state counts for the restart only, so the till may come back with or without a
        // line. Afterwards the line is up for joining and is left up.
        till.line().state = line;
        if (inHundred(50)) till.restart();
        till.line().state = PlayedLine::up;
        while (membership().state()->isBusy())
            business_.pass(100ms);
        business_.finish(membership().resendJoinRequest());
        // Half of them withdraw the repeated request and send a new one. Both ways have to end
        // with a registered till.
        if (inHundred(50)) {
            business_.finish(membership().cancelJoinRequest());
            business_.finish(membership().sendJoinRequest(u"ZEQ-101"_s));
        }
        business_.finish(membership().checkJoinStatus());
        ASSERT_TRUE(membership().state()->isRegistered());
        while (!till->sync().summary()->caughtUpAt)
            business_.pass(100ms);
        signIn(till);
        ASSERT_TRUE(*till->access().signedIn());
        // A failed ASSERT leaves the method earlier, so only tills that have joined and signed in
        // are counted.
        ++joined_;
    }
    static Tugriks expectedCash(PlayedTill& till) {
        const DrawerModule& drawer = till->drawer();
        return expectedDrawerCash(drawer.state()->openDay->openingCash, *drawer.totals());
    }
    // Card money is compared in two sums, deposits and sales, as the drawer tells them apart. The
    // maps give a default Tugriks() for a till that has had no card yet.
    void countMoney(PlayedTill& till) {
        EXPECT_EQ(expectedCash(till), cash_[till.number()]);
        EXPECT_EQ(till->drawer().totals()->cardDeposits, cards_[till.number()]);
        EXPECT_EQ(till->drawer().totals()->cardSales, soldByCard_[till.number()]);
    }
    /// Until the next one is opened nobody gives or takes cash. What needs none can be ended.
    void closeDay(PlayedTill& till) {
        // The count has to come first: closing starts a new day, and the model's sums are set back
        // with it.
        countMoney(till);
        DayCloseForm& form = till->drawer().closeForm();
        form.reason = CashGapReason::miscount;
        EXPECT_FALSE(till->drawer().closeDay(till->drawer().closeOf(form)));
        // This runs over a copy, since ending a doubt can change the book's own list.
        for (const RefusedBooking& refused : std::vector(*book(till).refused())) {
            const bool isDoubled = refused.doubt == DepositDoubt::movedElsewhere;
            if (refused.appointment.deposit.isZero() || isDoubled) continue;
            if (refused.doubt == DepositDoubt::none) {
                // Cash can't leave a closed drawer, so the book must turn this down. The entry
                // then waits for a later call().
                EXPECT_TRUE(book(till).settleRefused(refused, DepositEnd::givenBack));
                continue;
            }
            EXPECT_TRUE(book(till).deposits().endDoubt(refused.appointment, true));
            Guest& guest = *std::ranges::find(guests_, refused.appointment.customerName, &Guest::name);
            // With nothing due, ending the doubt moves no money and must work on a closed day. A
            // guest who owes the deposit is left until the drawer is open.
            if (!owesDeposit(guest)) askAround(guest, till, refused.appointment);
        }
        till->drawer().openDay(Tugriks(50'000));
        cash_[till.number()] = Tugriks(50'000);
        // The totals of the new day begin at nothing, so the card sums are cleared together with
        // the cash. Otherwise the next countMoney() would compare two days with one.
        cards_[till.number()] = soldByCard_[till.number()] = {};
    }

    void give(PlayedTill& till, const QString& branch) {
        const auto line = std::exchange(till.line().state, PlayedLine::up);
        till.line().breaks = till.line().serverFails = till.line().nonsense = 0;
        shop::Book& devices = business_.server().access().book();
        // The whole record is copied, changed in one field and put back, so the device keeps its
        // other values.
        Json device = *devices.find(u".device"_s, till->access().terminal()->deviceId);
        device["branch_id"] = branch;
        devices.put(u".device"_s, device["device_id"].get<QString>(), device);
        business_.pass(2min);
        till.line().state = line;
        // The branch is checked after the day has been closed and opened anew, when the till must
        // stand in the new one.
        closeDay(till);
        EXPECT_EQ(till->host().answer(CurrentBranchQuery{})->id, branch);
    }
    /// The till stands in another branch for a while; whoever lost their hour at it is called from there.
    void helpOut(PlayedTill& till) {
        give(till, shop::sampleId(u"branch-zaisan"_s));
        call(till);
        give(till, shop::sampleId(u"branch-peace"_s));
    }

    BookingRequest wish(const QString& name) {
        // Whole quarters since the opening, then one to eight more, so the hour lies ahead. 80
        // minutes after opening, 80 / 15 gives 5, and the start falls 90 to 195 minutes after
        // opening. With two rooms the three desks often want the same hour.
        const auto quarters = (now() - opening_) / 15min + 1 + upTo(7);
        const QString room = inHundred(50) ? u"resource-meeting"_s : u"resource-workshop"_s;
        return {.resourceId = shop::sampleId(room),
                .customerName = name,
                .customerPhone = u"99112233"_s,
                .startsAt = opening_ + quarters * 15min,
                .services = {{shop::sampleId(u"product-Хурлын өрөө 1 цаг"_s), 60}}};
    }

    void promise(PlayedTill& till) {
        BookingRequest request = wish(u"Зочин %1"_s.arg(guests_.size() + 1));
        request.id = newUuidV7();
        // Of the bookings with a deposit 60 in 100 are paid in cash. Card gets 60 in 100 of the
        // rest, which is 24, and 16 remain for transfers.
        if (inHundred(70)) {
            request.deposit = deposit;
            request.depositMethod = inHundred(60)   ? DepositMethod::cash
                                    : inHundred(60) ? DepositMethod::card
                                                    : DepositMethod::transfer;
        }
        // The guest, the way and the sum are copied out here, because the request is moved into
        // book() below.
        Guest guest{request.customerName, request.id, &till, request.startsAt};
        const DepositMethod way = request.depositMethod.value_or(DepositMethod::cash);
        const Tugriks ahead = request.deposit;
        // A booking turned down at the desk leaves no guest and no money, and its number goes to
        // the next one.
        if (business_.finish(book(till).book(std::move(request)))) return;
        hand(guest, till, ahead, way);
        guests_.push_back(guest);
    }

    /// Two desks have given them another hour: what they said last counts.
    void askForHour(const Guest& guest, PlayedTill& till, const RefusedBooking& doubled) {
        // The hour the model follows is what the guest said last. If it is the doubled one, their
        // other booked hours of the day are cancelled below, so that one stands. The deposits are
        // kept and no money changes hands.
        const bool comes = guest.id == doubled.appointment.id;
        EXPECT_FALSE(book(till).endDoubled(doubled, comes));
        const QDate day = businessDay(opening_);
        for (const Appointment& each : book(till).between(day, day)) {
            const bool isOther = each.customerName == guest.name && each.id != guest.id;
            if (comes && isOther && each.state == AppointmentState::booked)
                EXPECT_FALSE(book(till).move(each.id, AppointmentState::cancelled, DepositEnd::kept));
        }
        ++doubled_;
    }

    /// Somebody telephones everybody who has lost their hour.
    void call(PlayedTill& till) {
        // The loop takes a copy, because settling one booking may remove others from the list.
        // Each entry goes through the cases below in order, and the first that fits ends it, so
        // their order matters.
        for (const RefusedBooking& refused : std::vector(*book(till).refused())) {
            // It went with another one of theirs.
            if (!book(till).findRefused(refused.operationId)) continue;
            const auto guest = std::ranges::find(guests_, refused.appointment.customerName, &Guest::name);
            ASSERT_NE(guest, guests_.end());
            if (refused.doubt == DepositDoubt::movedElsewhere) {
                askForHour(*guest, till, refused);
                continue;
            }
            if (refused.doubt != DepositDoubt::none) {
                askAround(*guest, till, refused.appointment);
                continue;
            }
            // Both their hours may have been refused: the one with the deposit is settled first.
            const bool isAsked = guest->id == refused.appointment.id || refused.later.contains(guest->id);
            const bool hasOther = !isAsked || (guest->fate == Guest::gone && !guest->formerId.isEmpty());
            // No desk hears of an hour that the server didn't take: they say that they have been there.
            const bool isUnheard = guest->fate != Guest::expected && !isAsked &&
                                   !business_.book().find(u"appointment"_s, guest->id);
            // Such a guest needs no new hour, so the refusal is settled without money. Having
            // another hour isn't enough while a deposit hangs on the refused one: that has to be
            // ended or carried over below.
            const bool isSpokenFor = isUnheard || (hasOther && refused.appointment.deposit.isZero());
            const auto old = book(till).find(refused.moves);
            if (old || isSpokenFor) {
                EXPECT_FALSE(book(till).settleRefused(refused, DepositEnd::kept));
                // A refused change leaves the old hour standing, and the model goes back to it.
                // old is set here, since isSpokenFor didn't bring us in.
                if (!isSpokenFor) std::tie(guest->id, guest->start) = std::pair(old->id, old->startsAt);
                continue;
            }
            // Another desk has given them an hour, too: their deposit is there.
            const QDate day = businessDay(opening_);
            const auto known = book(till).between(day, day);
            const auto second = std::ranges::find_if(known, [&](const Appointment& each) {
                return each.customerName == guest->name && each.state == AppointmentState::booked;
            });
            // Without a deposit there is nothing to give back, so the refused booking is dropped
            // and the model follows the hour from the other desk.
            if (refused.appointment.deposit.isZero() && second != known.end()) {
                EXPECT_FALSE(book(till).settleRefused(refused, DepositEnd::kept));
                std::tie(guest->id, guest->start) = std::pair(second->id, second->startsAt);
                continue;
            }
            EXPECT_EQ(guest->fate, Guest::expected) << "nobody is called who was served, or given up";
            ++lost_;
            BookingRequest other = wish(guest->name);
            other.replaces = refused.operationId;
            other.takeId();
            const QString id = other.id;
            const Instant start = other.startsAt;
            // Half of them try another hour, which takes the place of the refused one and leaves
            // guest.gave as it is. If they don't, or it is turned down too, the deposit is ended
            // below.
            if (inHundred(50) && !business_.finish(book(till).book(std::move(other)))) {
                guest->id = id;
                guest->start = start;
                continue;
            }
            const DepositEnd end = anyEnd(refused.appointment);
            EXPECT_FALSE(book(till).settleRefused(refused, end));
            // Asked a second time the book has to refuse, or one deposit would leave the drawer
            // twice.
            EXPECT_TRUE(book(till).settleRefused(refused, DepositEnd::givenBack)) << "once";
            endDeposit(*guest, till, refused.appointment, end);
            guest->fate = Guest::gone;
        }
    }

    /// Who came to a till without a line, or was given up there, is still expected at this one.
    void missThoseOfTheOther(PlayedTill& till) {
        for (Guest& guest : guests_) {
            const auto shown = book(till).find(guest.id);
            // Left out are this till's own guests, those still expected anywhere, and bookings
            // this till doesn't show.
            if (guest.till == &till || guest.fate == Guest::expected || !shown) continue;
            if (shown->state != AppointmentState::booked) continue;
            const auto state = inHundred(50) ? AppointmentState::noShow : AppointmentState::cancelled;
            const DepositEnd end = anyEnd(*shown);
            EXPECT_FALSE(book(till).move(guest.id, state, end));
            // The money moves but the guest's fate stays. If somebody in the chair elsewhere paid
            // 8000 ahead, their sum falls to 0, and owesDeposit() then finds the 8000 due again.
            endDeposit(guest, till, *shown, end);
            ++missed_;
        }
    }

    void follow(Guest& guest) {
        if (guest.fate == Guest::served && inHundred(20)) return pay(guest);
        if (guest.fate == Guest::gone && inHundred(15)) return comeLate(guest);
        if (guest.fate != Guest::expected) return;
        if (inHundred(1)) return giveUp(guest, AppointmentState::cancelled);
        // Who has changed it once isn't sure of the new one either.
        if (inHundred(guest.formerId.isEmpty() ? 3 : 15)) changeHour(guest);
        // changeHour() doesn't end the round, so this compares with the start it may just have
        // set.
        if (now() >= guest.start) inHundred(75) ? come(guest) : giveUp(guest, AppointmentState::noShow);
    }

    /// Whoever was given up stands at a desk after all, or rings there.
    void comeLate(Guest& guest, std::chrono::hours later = {}) {
        PlayedTill& till = *business_.tills()[size_t(upTo(2))];
        const auto missed = book(till).find(guest.id);
        if (!missed || missed->canBePaid()) return;
        if (missed->state == AppointmentState::booked) {
            // Nobody has told this desk. Whoever got their deposit back elsewhere says so, and begins anew.
            if (guest.gave < missed->deposit) {
                EXPECT_FALSE(book(till).move(guest.id, AppointmentState::cancelled, DepositEnd::kept));
                return;
            }
            EXPECT_FALSE(book(till).move(guest.id, AppointmentState::arrived));
            guest.till = &till;
            guest.fate = Guest::served;
            return;
        }
        const bool hasLeft = book(till).deposits().hasLeft(*missed);
        // The guest knows what they got back at another desk.
        const bool counts = guest.gave > Tugriks();
        // This runs one way only. The book may still believe in a deposit that was paid back at
        // another desk, but it must know of one the guest has left here.
        EXPECT_TRUE(hasLeft || !counts) << guest.name.toStdString() << " has lost what they paid ahead";
        BookingRequest request = wish(guest.name);
        if (later > 0h) request.startsAt = opening_ + later + 15min * upTo(30);
        // The earlier deposit goes along with the new booking, so the request names none of its
        // own and hand() isn't called.
        if (counts) request.follows = missed->id;
        request.takeId();
        if (business_.finish(book(till).book(request))) return;
        std::tie(guest.id, guest.start, guest.till) = std::tuple(request.id, request.startsAt, &till);
        guest.formerId = missed->id;
        guest.fate = Guest::expected;
        ++late_;
        alongs_ += counts;
    }

    /// To another desk, where they are known.
    void walk(Guest& guest, AppointmentState state) {
        PlayedTill& other = *business_.tills()[size_t(upTo(2))];
        const auto shown = book(other).find(guest.id);
        // A desk that doesn't know the booking, or has an order for it, can't take the guest, who
        // then stays with their till.
        if (!shown || shown->orderId) return;
        // A guest already in the chair may meet a desk that still shows them as booked, and it is
        // told of the arrival. Otherwise the desk must show a visit that can be paid, or the very
        // state asked for, before the guest moves there.
        if (state == AppointmentState::arrived && shown->state == AppointmentState::booked)
            EXPECT_FALSE(book(other).move(guest.id, AppointmentState::arrived));
        else if (state == AppointmentState::arrived ? !shown->canBePaid() : shown->state != state)
            return;
        guest.till = &other;
    }

    /// Whoever has lost their hour is told at the desk, if nobody has called.
    void come(Guest& guest) {
        walk(guest, AppointmentState::booked);
        // Their till no longer shows the hour, so it was refused. call() settles it, and the guest
        // comes in a later round if they have a new one.
        if (!book(*guest.till).find(guest.id)) return call(*guest.till);
        EXPECT_FALSE(book(*guest.till).move(guest.id, AppointmentState::arrived));
        guest.fate = Guest::served;
    }

    /// Mostly a bit later, at the same person.
    void changeHour(Guest& guest) {
        // Whoever answers the telephone may not have heard of an earlier change.
        PlayedTill& till = inHundred(70) ? *guest.till : *business_.tills()[size_t(upTo(2))];
        // A desk that hasn't heard of the last change may still show the hour before it, and the
        // new change then starts from that one.
        const QString known = book(till).find(guest.id) ? guest.id : guest.formerId;
        const auto old = book(till).find(known);
        if (!old || old->state != AppointmentState::booked) return;
        // Whoever got their deposit back elsewhere says so.
        if (guest.gave < old->deposit) return;
        BookingRequest request = wish(guest.name);
        request.moves = old->id;
        request.takeId();
        if (inHundred(60)) {
            request.resourceId = old->resourceId;
            request.startsAt = old->startsAt + 30min;
        }
        const auto refusal = business_.finish(book(till).book(request));
        // A change turned down outright leaves the guest as they were. One kept among the refused
        // bookings counts as made, and call() later leads them back or finds another hour.
        if (refusal && !book(till).findRefused(request.id)) return;
        guest.formerId = old->id;
        guest.id = request.id;
        guest.till = &till;
        guest.start = request.startsAt;
        ++moved_;
    }

    void giveUp(Guest& guest, AppointmentState state) {
        const auto appointment = book(*guest.till).find(guest.id);
        // The guest stays expected when their till doesn't show the hour, as there is no booking
        // to end.
        if (!appointment) return;
        // The appointment was read before move(), so endDeposit() works with the deposit as it
        // stood.
        const DepositEnd end = anyEnd(*appointment);
        EXPECT_FALSE(book(*guest.till).move(guest.id, state, end));
        endDeposit(guest, *guest.till, *appointment, end);
        guest.fate = Guest::gone;
    }

    void pay(Guest& guest) {
        walk(guest, AppointmentState::arrived);
        PlayedTill& till = *guest.till;
        const auto appointment = book(till).find(guest.id);
        ASSERT_TRUE(appointment) << "whoever has come stays";
        EXPECT_TRUE(appointment->canBePaid());
        EXPECT_NE(appointment->state, AppointmentState::noShow) << "who has come isn't missing";
        // The deposit pays part of the bill below, so any doubt about it has to end first, with
        // the guest paying it again if it is due.
        if (book(till).deposits().doubtOf(*appointment) != DepositDoubt::none)
            askAround(guest, till, *appointment);
        // Some only take something along: what is left of their deposit goes back to them.
        if (inHundred(15)) book(till).setVisitLines(guest.id, {{shop::sampleId(u"product-Багет"_s)}});
        const auto& products = *till->host().answer(CatalogProductsQuery{});
        till.order().set(visitOrderOf(guest.id,
                                      visitItems(*appointment, book(till).visitLines(*appointment), products),
                                      *till->bookings().resources()));
        const SaleTotals totals = priceOrder(*till.order(), priceRules(till->host()));
        CompleteSaleCommand sale{{}, *till.order(), totals, {}};
        // The deposit covers the bill as far as it reaches. With 8000 ahead, a bill of 12000
        // leaves a rest of 4000, while one of 3000 uses 3000 and leaves 5000 to go back.
        const Tugriks ahead = std::min(appointment->deposit, totals.due), rest = totals.due - ahead;
        const DepositMethod way = appointment->depositMethod.value_or(DepositMethod::cash);
        // Only a deposit that didn't come in cash can go back the way it came. The choice is set
        // before the sale, which ends the deposit.
        const bool isSentBack = way != DepositMethod::cash && inHundred(50);
        if (isSentBack) book(till).deposits().setRestEnd(guest.id, DepositEnd::sentBack);
        const bool isOnCredit = rest > Tugriks() && inHundred(20);
        if (isOnCredit) {
            sale.order.customerId = shop::sampleId(u"member-%1"_s.arg(3 + 3 * upTo(4)));
            sale.payment.credit = rest;
            ++indebted_;
        }
        // Two pay for one visit.
        const Tugriks byCard = isOnCredit || inHundred(70) ? Tugriks() : Tugriks(rest.value / 2);
        for (const PaymentMethod& method : *till->host().answer(PaymentMethodsQuery{})) {
            const Tugriks part = method.kind == PaymentKind::cash   ? rest - byCard
                                 : method.kind == PaymentKind::card ? byCard
                                                                    : Tugriks();
            if (part > Tugriks() && !isOnCredit)
                sale.payment.tenders.push_back(
                    {.methodId = method.id, .methodName = method.name, .kind = method.kind, .amount = part});
        }
        if (auto deposit = depositTenderOf(*appointment)) {
            // The tender is cut to the part the bill needs, so the payments add up to the amount
            // due.
            deposit->amount = ahead;
            sale.payment.tenders.push_back(*deposit);
        }
        const SaleOutcome outcome = business_.finish(till->host().carryOut(std::move(sale)));
        // The message is built only on failure, when the outcome holds a SaleRefusal and std::get
        // can't throw.
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(outcome))
            << std::get<SaleRefusal>(outcome).text.toStdString();
        // This is zero, or negative when the deposit was higher than the bill: 3000 - 8000 hands
        // back 5000. The guest's 8000 then become 3000, which is the bill.
        hand(guest, till, ahead - appointment->deposit, isSentBack ? way : DepositMethod::cash);
        // Credit counts as given by the guest but reaches no drawer. Otherwise the cash part goes
        // through hand().
        isOnCredit ? void(guest.gave += rest) : hand(guest, till, rest - byCard);
        // The card part goes round hand(), which would book it under card deposits in cards_. This
        // is a sale and belongs in soldByCard_.
        guest.gave += byCard;
        soldByCard_[till.number()] += byCard;
        guest.bill = totals.due;
        guest.fate = Guest::paid;
        EXPECT_TRUE(book(till).find(guest.id)->orderId) << "nobody pays twice";
    }

    // The date is fixed, so a seed plays the same day whenever it runs. It must stay declared
    // before business_, as members are initialised in that order and business_ is built from it.
    const Instant opening_ = startOfDay(QDate(2026, 5, 2)) + 9h;
    QRandomGenerator random_;
    PlayedBusiness business_;
    std::vector<Guest> guests_;
    /// By till.
    std::map<int, Tugriks> cash_, cards_, soldByCard_;
    HouseRules rules_;
    const bool isCutOff_;
    int indebted_ = 0, doubled_ = 0, late_ = 0, alongs_ = 0;
    int lost_ = 0, moved_ = 0, missed_ = 0, doubted_ = 0, joined_ = 0;
};

/// ZEQ_SATURDAYS: so many of them, from the seed ZEQ_SATURDAY_SEED on.
void playSaturdays(quint32 usualSeed, bool areCutOff) {
    // Unset or 0 still plays one day. With 20 days from seed 100 on, the seeds are 100 to 119.
    const int wanted = std::max(qEnvironmentVariableIntValue("ZEQ_SATURDAYS"), 1);
    const quint32 first = qEnvironmentVariableIsSet("ZEQ_SATURDAY_SEED")
                              ? qEnvironmentVariableIntValue("ZEQ_SATURDAY_SEED")
                              : usualSeed;
    // The first seed that fails is the last one played, and the trace below prints it, so that day
    // can be played again alone.
    for (int round = 0; round < wanted && !testing::Test::HasFailure(); ++round) {
        SCOPED_TRACE("seed " + std::to_string(first + quint32(round)));
        Saturday day(first + quint32(round), areCutOff);
        day.pass();
        day.end();
        day.check();
    }
}

// This one has everything.
TEST(Saturday, EveryGuestIsServedAndPaysOnce) {
    playSaturdays(5, false);
}

// From the second hour on the tills book without knowing of each other, so clashes and doubled
// hours pile up until end() brings the lines back.
TEST(Saturday, ThreeDesksWithoutALineAgreeInTheEvening) {
    playSaturdays(5, true);
}

}  // namespace
}  // namespace zeq
