/*
 * Carries a counter sale from its receipt to an opened number, the kitchen's tickets and the
 * board. The screen's command and the news of a kept sale meet in numbered, which starts the work;
 * openFree then seeks a number that the server doesn't refuse, and isTaken queues each try and
 * waits for the verdict. today_ feeds active_, and from these come the ready labels and the next
 * number. isDeaf_ and patience_ carry the outcome of one try on to the next. A parked row keeps
 * the sale until its tickets are taken up, so start can go on with it later.
 */
#include "app/kitchen/order_numbers_module.h"

#include <algorithm>

#include "app/admin/sale_modes.h"
#include "app/core/stopwatch.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"
#include "app/kitchen/kitchen_tickets.h"
#include "app/server/staff_access.h"
#include "app/server/terminal_device.h"
#include "app/sync/refusals.h"
#include "app/sync/sync_messages.h"
#include "app/sync/verdict.h"

namespace zeq {

namespace {

constexpr int mostAttempts = 5;

// Paid orders without an open number stand among the parked ones.
const QString counterKind = u"counter"_s;

void noteCounterSale(Database& database, const LocalReceipt& sale) {
    database.put(LocalParkedOrderRow{.id = counterKind + u':' + sale.id,
                                     .kind = counterKind,
                                     .slot = sale.id,
                                     .parkedAt = sale.completedAt,
                                     .snapshot = jsonText(receiptToJson(sale)),
                                     .registration = readRegistrationId(database)});
}

void forgetCounterSale(Database& database, const QString& saleId) {
    database.remove<LocalParkedOrderRow>(counterKind + u':' + saleId);
}

/// Whether this customer's number is open already.
bool isOpened(Database& database, const OrderNumber& wanted, Instant paidAt) {
    // `wanted` has no id yet, as isTaken gives one on opening, so label, summary and time tell
    // whether it is the same order.
    const auto numbers = readOrderNumbers(database, wanted.branchId, wanted.businessDate);
    // Stored times are whole seconds.
    const Instant since = std::chrono::floor<std::chrono::seconds>(paidAt);
    return std::ranges::any_of(numbers, [&](const OrderNumber& number) {
        return number.label() == wanted.label() && number.summary == wanted.summary &&
               number.createdAt >= since;
    });
}

/// Whoever paid as long before midnight is called as long after it.
constexpr auto overMidnight = 2h;

std::optional<Instant> endOfEvening(Database& database, Instant readAt) {
    // Tells when the board is due to be read again: for a reading at 00:30 that is 02:00, when the
    // evening's numbers leave it; for one at 14:00, the end of the day.
    const Instant end = startOfDay(businessDay(readAt)) + overMidnight;
    return readAt < end ? end : endOfDay(database, readAt);
}

/// Those of the evening before that are still called.
std::vector<OrderNumber> numbersOverMidnight(Database& database, const QString& branchId) {
    const Instant midnight = startOfDay(today());
    if (now() >= midnight + overMidnight) return {};
    std::vector<OrderNumber> numbers =
        readOrderNumbers(database, branchId, dayText(businessDay(midnight - overMidnight)));
    // At 00:30 a number of 22:10 is still called, and one of 21:50 isn't.
    std::erase_if(numbers,
                  [&](const OrderNumber& number) { return number.createdAt < midnight - overMidnight; });
    return numbers;
}

}  // namespace

// Members are built in the order of the class, which puts each live value after those its reader
// uses: active_ must stay behind today_, and readyLabels_ and next_ behind active_.
OrderNumbersModule::OrderNumbersModule(Database& database, const Host& host)
    : database_(database),
      host_(host),
      numbering_(database, readCounterNumbering),
      today_(
          database,
          [this](Database& from) {
              const QString branchId = host_.answer(CurrentBranchQuery{})->id;
              return readOrderNumbers(from, branchId, dayText(today()));
          },
          endOfDay),
      active_(
          database,
          [this](Database& from) {
              auto numbers = numbersOverMidnight(from, host_.answer(CurrentBranchQuery{})->id);
              numbers.insert(numbers.end(), today_->begin(), today_->end());
              // Goes by the order of the enum: handed and cancelled stand after ready. Reordering
              // the states would change what the board shows.
              std::erase_if(numbers,
                            [](const OrderNumber& number) { return number.state > OrderNumberState::ready; });
              return numbers;
          },
          endOfEvening),
      readyLabels_(
          database, [this](Database&) { return readReadyLabels(); }, endOfEvening),
      next_(
          database, [this](Database&) { return readNext(); }, endOfDay) {}

TillModule OrderNumbersModule::module() {
    return {
        .id = u"ordernumbers"_s,
        .handlers = {
            answers<ActiveOrderNumbersQuery>([this](auto&) -> auto& { return active_; }),
            answers<ReadyNumberLabelsQuery>([this](auto&) -> auto& { return readyLabels_; }),
            answers<NextOrderNumberQuery>([this](auto&) -> auto& { return next_; }),
            answers<CounterScreenState>([this](auto&) -> auto& { return screen_; }),
            writes<NoteCounterSaleChange>(
                [this](auto& change) { noteCounterSale(database_, change.receipt); }),
            writes<SetOrderNumberStateChange>([this](auto& change) { move(change); }),
            carriesOut<NumberCounterSaleCommand>(
                [this](auto command) { return answerOf(std::move(command.receipt)); }),
            hears<SaleKeptEvent>([this](auto sale) { return hearOf(std::move(sale)); }),
            hears<GoodsReturnedEvent>([this](auto returned) { return hearOfReturn(std::move(returned)); }),
        }};
}

void OrderNumbersModule::start() {
    const QString registration = readRegistrationId(database_);
    for (const auto& row : database_.all<LocalParkedOrderRow>("WHERE kind = ?", counterKind)) {
        // Inside the loop, so that a row which can't be read is reported and the others are still
        // taken up.
        try {
            const bool isOwed = row.registration == registration && now() - row.parkedAt < longestOwed;
            if (!isOwed) {
                database_.remove<LocalParkedOrderRow>(row.id);
                continue;
            }
            const Json snapshot = storedJson(row.snapshot);
            // Goes past numbered, as no screen waits for this answer. `true` makes number look for
            // one that was opened before the program ended; otherwise the customer would get a
            // second.
            flows_.start(number(receiptFromJson(Fields(snapshot, row.id)), true),
                         u"number an earlier sale"_s);
        } catch (...) {
            reportFailure(std::current_exception(), u"read an unfinished order of the counter"_s);
        }
    }
}

NextOrderNumber OrderNumbersModule::readNext() const {
    const QString day = dayText(today());
    const QString prefix = numbering_->prefix;
    const qint64 next = nextCounterNumber(*numbering_, day, highestNumberOf(*today_, prefix), *today_);
    // The same choice as in openFree, so that the number shown in advance fits the one given:
    // without the server's word one of this till's share, else one that nobody from the evening
    // has.
    return {day, prefix, isDeaf_ ? ownNumber(next, prefix) : notCalled(next, prefix)};
}

// Two customers would come for one coffee.
qint64 OrderNumbersModule::notCalled(qint64 number, const QString& prefix) const {
    std::vector<OrderNumber> evening = *active_;
    const auto isOfToday = [day = dayText(today())](const OrderNumber& each) {
        return each.businessDate == day;
    };
    // Callers have weighed today's numbers already; here the evening's can still stand in the way.
    // If 47 is still called from 23:00, 47 becomes 48.
    std::erase_if(evening, isOfToday);
    return freeOrderNumber(number, evening, prefix);
}

NumberShare OrderNumbersModule::shareOf(const QString& prefix) const {
    return numberShareOf(database_, host_.answer(CurrentBranchQuery{})->id, prefix,
                         *host_.answer(ThisTerminalQuery{}));
}

qint64 OrderNumbersModule::ownNumber(qint64 number, const QString& prefix) const {
    // Today's handed ones count, too, and active_ adds the evening's. Today's open ones come in
    // twice, which changes nothing: freeOrderNumber gathers them in a set.
    std::vector<OrderNumber> known = *today_;
    known.insert(known.end(), active_->begin(), active_->end());
    return freeNumberIn(shareOf(prefix), number, known, prefix);
}

QStringList OrderNumbersModule::readReadyLabels() const {
    if (!host_.answer(SaleModeSetupQuery{})->has(SaleMode::counter)) return {};
    std::vector<OrderNumber> ready = *active_;
    std::erase_if(ready, [](const OrderNumber& number) { return number.state != OrderNumberState::ready; });
    std::ranges::stable_sort(ready, std::greater(), &OrderNumber::readySince);
    QStringList labels;
    for (const OrderNumber& number : ready)
        labels << number.label();
    return labels;
}

bool OrderNumbersModule::saveNumbering(const QString& prefix, qint64 startNumber) {
    // An empty prefix passes as well. A digit can't: number takes all digits at the end of a label
    // for the number, so a prefix of 4 before 47 would read as 447.
    static const QRegularExpression letter(u"\\p{L}?"_s);
    const QString capital = prefix.trimmed().toUpper();
    if (!matchesWhole(letter, capital) || startNumber < 1 || startNumber > highestOrderNumber) return false;
    requirePermission(host_, Permission::settingsWrite);
    database_.transaction([&] {
        // Read inside the transaction and changed in place, so the day and the last number stay
        // and the count goes on.
        LocalCounterNumberingRow row = readCounterNumbering(database_);
        row.prefix = capital;
        row.startNumber = startNumber;
        database_.put(row);
    });
    return true;
}

void OrderNumbersModule::move(const SetOrderNumberStateChange& change) {
    // Searches the active ones, so a number that is handed, cancelled or gone from the board is
    // left alone.
    const auto number = std::ranges::find(*active_, change.id, &OrderNumber::id);
    if (number == active_->end() || !canMoveOrderNumber(number->state, change.state)) return;
    moveOrderNumber(database_, change.id, change.state, now());
    // The customers' screen may hang at another till.
    flows_.start(host_.carryOut(PushNowCommand()), u"tell of an order's number"_s);
}

const Pending<LocalReceipt>& OrderNumbersModule::numbered(const LocalReceipt& receipt) {
    // exchange notes the new id at once and gives the old one, so a second ask for the same sale
    // finds them equal and gets the same answer.
    if (std::exchange(lastSaleId_, receipt.id) != receipt.id) {
        lastNumbered_ = {};
        flows_.start(finishNumbering(receipt, lastNumbered_), u"number a sale"_s);
    }
    return lastNumbered_;
}

// The screen may have gone while the sale was kept: its customer is called all the same.
Task<> OrderNumbersModule::hearOf(SaleKeptEvent sale) {
    if (!sale.receipt.callNumber.isEmpty()) numbered(sale.receipt);
    co_return;
}

/// What came back of the sale, as it was ordered.
static std::vector<OrderLine> returnedLines(const GoodsReturnedEvent& returned) {
    std::vector<OrderLine> lines;
    for (const ReturnedLine& back : returned.record.lines) {
        // The cast turns a negative index into a huge one, which is skipped as well.
        if (size_t(back.lineIndex) >= returned.sale.totals.lines.size()) continue;
        lines.push_back(returned.sale.totals.lines[size_t(back.lineIndex)].line);
        lines.back().quantity = back.quantity;
    }
    return lines;
}

// Nobody will come for it: no cook makes it, and nobody calls.
Task<> OrderNumbersModule::hearOfReturn(GoodsReturnedEvent returned) {
    const LocalReceipt& sale = returned.sale;
    const QString day = dayText(businessDay(sale.completedAt));
    // Kept in a local, as the iterator below points into it and is used again after the wait for
    // the kitchen.
    const auto numbers = readOrderNumbers(database_, host_.answer(CurrentBranchQuery{})->id, day);
    // One that another till took first may stand there, too.
    const auto number =
        std::ranges::find(numbers.rbegin(), numbers.rend(), sale.callNumber, &OrderNumber::label);
    if (sale.callNumber.isEmpty() || number == numbers.rend()) co_return;
    // Somebody may have taken it off the board before. Where nobody moves them on, old ones are made by now.
    using enum OrderNumberState;
    // readyAt also marks an order that was ready before it was cancelled.
    const bool isMade = number->readyAt || number->state == ready || number->state == handed;
    if (!isMade && isStillAwaited(sale.completedAt)) {
        SendCounterOrderToKitchenCommand tickets{{}, u"№"_s + sale.callNumber, {}, returnedLines(returned)};
        tickets.takenBack = returned.record.reason;
        co_await host_.carryOut(std::move(tickets));
    }
    // After a part return somebody still comes for the rest, so the number stays open.
    if (returned.isWhole) move({{}, number->id, cancelled});
}

Task<LocalReceipt> OrderNumbersModule::answerOf(LocalReceipt receipt) {
    co_return co_await numbered(receipt);
}

Task<> OrderNumbersModule::finishNumbering(LocalReceipt receipt, Pending<LocalReceipt> answer) {
    try {
        answer.give(co_await number(std::move(receipt)));
    } catch (...) {
        // Both are needed: fail passes the error to whoever waits on the answer, and the rethrow
        // passes it to the flow that runs this.
        answer.fail(std::current_exception());
        throw;
    }
}

Task<LocalReceipt> OrderNumbersModule::number(LocalReceipt receipt, bool wasCutShort) {
    static const QRegularExpression form(u"([0-9]+)\\z"_s);
    const auto digits = form.match(receipt.callNumber);
    // Without digits at the end, as on a receipt with no call number, nothing is opened and no
    // ticket is printed. "А47" parts into "А" and 47.
    if (!digits.hasMatch()) co_return receipt;
    std::vector<OrderLine> lines;
    for (const SaleLineTotals& sold : receipt.totals.lines) {
        // A line with a serviceCharge above zero goes neither into the summary nor to the kitchen.
        if (sold.line.serviceCharge <= BasisPoints()) lines.push_back(sold.line);
    }
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    OrderNumberRequest request{.number = {.branchId = host_.answer(CurrentBranchQuery{})->id,
                                          .prefix = receipt.callNumber.left(digits.capturedStart()),
                                          .number = digits.captured().toLongLong(),
                                          .businessDate = dayText(businessDay(receipt.completedAt)),
                                          .summary = orderLinesSummary(lines),
                                          .takeAway = receipt.takeAway}};
    if (staff) request.staffId = staff->staffId;
    const bool isOpen = wasCutShort && isOpened(database_, request.number, receipt.completedAt);
    // Without a branch, or with number 0, none is opened, but the tickets still go out with the
    // label as it is.
    if (!request.number.branchId.isEmpty() && request.number.number > 0 && !isOpen) {
        request.number.number = co_await openFree(request);
        const QString label = request.number.label();
        if (receipt.callNumber != label) host_.write(RenumberSaleChange{{}, receipt.id, label});
        receipt.callNumber = label;
        // Noted with the label that it has now: after a cut, start reads it from this row, and
        // isOpened must find the number that was opened, not the one first asked for.
        noteCounterSale(database_, receipt);
    }
    // The cashier goes on meanwhile: what a station couldn't print stands on the counter's screen.
    SendCounterOrderToKitchenCommand tickets{
        {}, u"№"_s + receipt.callNumber, receipt.takeAway ? u"Авч явах"_s : u"Энд идэх"_s, std::move(lines)};
    // After a power cut its tickets know what the kitchen lacks.
    tickets.together = [this, id = receipt.id] { forgetCounterSale(database_, id); };
    if (wasCutShort) tickets.paidEarlier = receipt.completedAt;
    flows_.start(host_.carryOut(std::move(tickets)), u"print the counter's tickets"_s);
    // A copy, so that boardShown stays while takeAway falls back for the next order.
    CounterMemory screen = *screen_;
    screen.takeAway = false;
    screen_.set(screen);
    co_return receipt;
}

Task<qint64> OrderNumbersModule::openFree(OrderNumberRequest request) {
    OrderNumber& number = request.number;
    for (int attempt = 0; attempt < mostAttempts; ++attempt) {
        if (!co_await isTaken(request)) break;
        const auto numbers = readOrderNumbers(database_, number.branchId, number.businessDate);
        // The refused number counts as taken even if no row shows it: 47 refused and 52 highest
        // make 53; with 46 highest it is 48. Once 9999 is reached, the search goes round from the
        // number after the refused one.
        const qint64 highest = std::max(number.number, highestNumberOf(numbers, number.prefix));
        number.number = highest >= highestOrderNumber
                            ? freeOrderNumber(number.number % highestOrderNumber + 1, numbers, number.prefix)
                            : notCalled(highest + 1, number.prefix);
    }
    // Another till may be giving the same one just now.
    if (isDeaf_ && !shareOf(number.prefix).has(number.number)) {
        const qint64 own = ownNumber(number.number, number.prefix);
        // One transaction, so the queue can't be left with the old number cancelled and no new one
        // opened. The new opening needs its own id, since the old one names the cancelled number.
        database_.transaction([&] {
            moveOrderNumber(database_, number.id, OrderNumberState::cancelled, now());
            number.number = own;
            number.id = newUuidV7();
            openOrderNumber(database_, request);
        });
    }
    database_.transaction([&] {
        // Read again here, because the settings may have been saved during the waits.
        // nextCounterNumber goes on from the number that was given in the end.
        LocalCounterNumberingRow row = readCounterNumbering(database_);
        row.businessDate = number.businessDate;
        row.lastNumber = number.number;
        database_.put(row);
    });
    co_return number.number;
}

// Without the server's word in time the number counts as free: the sale is made.
Task<bool> OrderNumbersModule::isTaken(OrderNumberRequest& request) {
    try {
        // Each try gets its own time and id, so a refused opening isn't mixed up with the next
        // one.
        request.number.createdAt = now();
        request.number.id = newUuidV7();
        const QString operation = openOrderNumber(database_, request);
        const Stopwatch watch;
        const OperationVerdict verdict =
            co_await host_.carryOut(HearVerdictCommand{{}, operation, patience_});
        // A server that hangs costs the first customer the wait, not each one.
        const bool hangs = verdict.kind == OperationVerdict::pending && watch.time() >= patience_;
        // A pending verdict that comes before the wait is over, or any other verdict, sets the
        // wait back to five seconds.
        patience_ = hangs ? 1s : longestWait;
        // openFree and readNext go by this: while no verdict comes, numbers are taken from the
        // till's own share.
        isDeaf_ = verdict.kind == OperationVerdict::pending;
        const bool isTaken = verdict.reasonCode == u"order_numbers.taken"_s;
        // The next number takes its place.
        if (isTaken) putAside(database_, operation);
        co_return isTaken;
    } catch (...) {
        reportFailure(std::current_exception(), u"open an order number"_s);
    }
    co_return false;
}

}  // namespace zeq
