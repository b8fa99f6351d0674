/*
 * Turns unsent order lines into a ticket per station, prints them in turn and keeps a numbered log
 * that publish() hands to watchers. A table's order goes straight to print() and is marked as sent
 * station by station, while counter orders and cancel tickets first go through owe(), which keeps
 * them in the database, and then printOwed(), which forgets them once printed. The log may change
 * while a coroutine waits for a printer, so entries are looked up by number again after a wait.
 * resume() picks up the kept tickets of an earlier run, retry() prints logged ones again and
 * dismiss() drops them.
 */
#include "app/kitchen/kitchen_dispatch.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/kitchen/order_number_rules.h"
#include "app/printing/paper_mark.h"
#include "app/printing/printer_bytes.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

// Stands where a table's tickets have the table's id, so that one source field tells the two kinds
// apart.
const QString counterSource = u"counter"_s;

}  // namespace

std::optional<PrinterConfig> printerOf(const Host& host, const QString& station) {
    // Outer spaces and case don't count: a printer called " Bar " serves the station "bar". Of two
    // with the same name the first in the list wins. Without a match the answer is empty, which
    // print() turns into noPrinter.
    for (const PrinterConfig& printer : *host.answer(PrintersQuery{})) {
        if (printer.role == PrinterRole::kitchen &&
            printer.name.trimmed().compare(station.trimmed(), Qt::CaseInsensitive) == 0)
            return printer;
    }
    return {};
}

QString currentActorName(const Host& host) {
    const auto& staff = *host.answer(SignedInStaffQuery{});
    return staff ? staff->displayName : host.answer(CurrentActorQuery{}).name;
}

/// While it lives the kitchen is busy with one kind of work, whatever ends it.
class KitchenDispatch::Busy {
  public:
    // works is sending_ or repeating_, held by reference. Publishing at both ends lets watchers
    // see the work begin and end.
    Busy(KitchenDispatch& dispatch, int& works) : dispatch_(dispatch), works_(works) {
        ++works_;
        dispatch_.publish();
    }
    ~Busy() {
        --works_;
        dispatch_.publish();
    }
    // A copy would count the work down a second time when it is destroyed.
    Busy(const Busy&) = delete;

  private:
    KitchenDispatch& dispatch_;
    int& works_;
};

/// The tickets that are printed at one go. It logs what came of them at its end, also when an error ends it.
class KitchenDispatch::Round {
  public:
    Round(KitchenDispatch& dispatch, QString source) : dispatch_(dispatch), source_(std::move(source)) {}
    ~Round() {
        // The stations that printed share one entry, such as "Bar, Grill". A problem gets an entry
        // of its own, because retry() and dismiss() go by an entry's number.
        if (!printed_.isEmpty()) dispatch_.log(source_, KitchenOutcome::sent, printed_.join(u", "_s));
        for (Problem& problem : problems_)
            dispatch_.log(source_, problem.outcome, problem.station, std::move(problem.owed));
        dispatch_.publish();
    }
    Round(const Round&) = delete;

    /// A table's lines stay unsent and are sent again with the next order; the counter has only its tickets.
    bool note(KitchenOutcome outcome, const QString& station, std::optional<OwedTicket> owed = {}) {
        // For a printed ticket owed is dropped, since nothing is left to print again.
        const bool isOut = outcome == KitchenOutcome::sent;
        if (isOut)
            printed_ << station;
        else
            problems_.push_back({outcome, station, std::move(owed)});
        return isOut;
    }
    bool allPrinted() const { return problems_.empty(); }

  private:
    struct Problem {
        KitchenOutcome outcome;
        QString station;
        std::optional<OwedTicket> owed;
    };

    KitchenDispatch& dispatch_;
    QString source_;
    QStringList printed_;
    std::vector<Problem> problems_;
};

KitchenDispatch::KitchenDispatch(Database& database, const Host& host) : database_(database), host_(host) {}

KitchenTicket KitchenDispatch::ticketOf(const QString& tableId, const QString& station, Instant at) const {
    KitchenTicket ticket{.station = station, .sentAt = at};
    ticket.tableLabel = host_.answer(TableNameQuery{{}, tableId}).value_or(QString());
    // A missing name and an empty one both end up as an empty string, so one test leads to the
    // order's own reference.
    if (ticket.tableLabel.isEmpty()) ticket.tableLabel = host_.answer(CurrentOrderState{})->source.reference;
    ticket.staffName = host_.answer(TableStaffNameQuery{{}, tableId}).value_or(QString());
    if (ticket.staffName.isEmpty()) ticket.staffName = currentActorName(host_);
    ticket.guests = host_.answer(TableGuestsQuery{{}, tableId});
    return ticket;
}

Task<KitchenDispatch::Printed> KitchenDispatch::print(QString source, KitchenTicket ticket) {
    const auto printer = printerOf(host_, ticket.station);
    // Leaves before a number is given, so a station without a printer uses up none and nothing is
    // recorded as tried.
    if (!printer) co_return Printed{KitchenOutcome::noPrinter, std::move(ticket)};
    // Stands until the printer answers. If something throws before that, the ticket counts as
    // failed and as perhaps printed.
    PrintAnswer problem = PrintProblem::unreadable;
    // A table's cancel tickets get their number in printOwed(), and the counter's go by their
    // order's label, so neither kind is numbered here.
    const bool isOfTable = !ticket.isVoid && source != counterSource;
    try {
        if (isOfTable) numberTableTicket(database_, source, ticket);
        ticket.letter = readCounterNumbering(database_).prefix;
        // The counter's have their order's number: "№А47".
        const QString number = ticket.number > 0 ? QString::number(ticket.number) : ticket.tableLabel.mid(1);
        // The job's title: number 12 gives "kitchen 12", and without a number the label "№А47"
        // loses its first character and gives "kitchen А47". The lambda holds its own copy of the
        // ticket, so it doesn't depend on this one.
        PrintCommand job{{},
                         (ticket.isVoid ? u"cancel "_s : u"kitchen "_s) + number.trimmed(),
                         [ticket](const PaperRoll& roll) { return kitchenPaper(ticket, roll); },
                         printer->id};
        problem = co_await host_.carryOut(std::move(job));
        // With the printer away nothing came out, so the number can be given back. A repeated
        // ticket keeps its number, as an earlier attempt may already have put it on paper.
        if (isOfTable && !ticket.isRepeated && problem == PrintProblem::away)
            takeTicketBack(database_, source, ticket);
    } catch (...) {
        reportFailure(std::current_exception(), u"print a kitchen ticket"_s);
    }
    record(source, ticket, !problem);
    // After any other problem part of the ticket may lie in the kitchen, so the next attempt has
    // to say that it is a repeat.
    if (problem && problem != PrintProblem::away) ticket.isRepeated = true;
    const KitchenOutcome outcome = !problem                           ? KitchenOutcome::sent
                                   : problem == PrintProblem::noPaper ? KitchenOutcome::noPaper
                                                                      : KitchenOutcome::failed;
    co_return Printed{outcome, std::move(ticket)};
}

// The kitchen has its paper whether the server hears of it or not.
void KitchenDispatch::record(const QString& source, const KitchenTicket& ticket, bool printed) const {
    // An error here is reported and goes no further. If it left this method, a ticket that did
    // come out would look unprinted to the callers and could be printed again.
    try {
        const auto& staff = *host_.answer(SignedInStaffQuery{});
        recordKitchenTicket(database_, {ticket, printed, host_.answer(CurrentBranchQuery{})->id, source,
                                        staff ? staff->staffId : QString()});
    } catch (...) {
        reportFailure(std::current_exception(), u"record a kitchen ticket"_s);
    }
}

void KitchenDispatch::markSent(const QString& tableId, const StationLines& sent, Instant at) const {
    if (sent.lines.empty()) return;
    MarkKitchenSentChange change{{}, tableId, {}};
    for (const auto& [line, quantity] : sent.lines)
        change.sends[line->product.id] = {at, quantity, sent.station, line->note};
    // Forgetting the tried ticket and marking its lines belong in one transaction, so that neither
    // stands without the other. Lines without a station have no tried ticket to forget.
    database_.transaction([&] {
        if (!sent.station.isEmpty()) forgetTriedTicket(database_, tableId, sent.station);
        host_.write(change);
    });
}

Task<bool> KitchenDispatch::sendTableOrder(QString tableId) {
    // A second send during the first would find the same lines still unmarked and print them
    // twice.
    if (sending_ > 0) co_return false;
    // Relies on the order in which KitchenOutcome is declared: the table's entries up to failed
    // make room for this round's news, and outcomes declared after it stay.
    std::erase_if(log_, [&](const Logged& old) {
        return old.entry.source == tableId && old.entry.outcome <= KitchenOutcome::failed;
    });
    const Busy busy(*this, sending_);
    // Declared after busy and therefore destroyed before it: the results are logged and published
    // while the kitchen still counts as busy.
    Round round(*this, tableId);
    // The waiter may go on ordering while the tickets are printed, or have gone on to another table before
    // the news is there.
    const SaleOrderController& order = host_.answer(CurrentOrderState{});
    // A copy, since the order may change during the waits below. The grouped lines point into it,
    // so it must stay untouched once unsent is made.
    std::vector<OrderLine> lines = order->lines;
    co_await host_.carryOut(HearOfTableCommand());
    // Takes over what the news brought, unless the till has another order by now. In that case the
    // copy from before the wait is sent.
    if (order->source == OrderSource{SaleMode::table, tableId}) lines = order->lines;
    const UnsentLines unsent = groupUnsentLines(lines, stations());
    const Instant at = now();
    // Lines that no station cooks need no paper and are marked at once, so they stop counting as
    // unsent.
    markSent(tableId, unsent.unrouted, at);
    for (const StationLines& station : unsent.stations) {
        KitchenTicket ticket = ticketOf(tableId, station.station, at);
        for (const auto& [line, quantity] : station.lines)
            ticket.lines.push_back(ticketLineOf(*line, quantity));
        const Printed printed = co_await print(tableId, std::move(ticket));
        const bool isOut = round.note(printed.outcome, station.station);
        // What was taken out meanwhile is cancelled there, also where it was ordered again since.
        if (isOut && isTicketTried(database_, tableId, station.station)) markSent(tableId, station, at);
    }
    co_return round.allPrinted();
}

Task<bool> KitchenDispatch::sendCounterOrder(SendCounterOrderToKitchenCommand order) {
    // Grouping looks at what hasn't been sent yet. Clearing the sent amount makes the whole order
    // count.
    for (OrderLine& line : order.lines)
        line.sentQuantity = {};
    const UnsentLines unsent = groupUnsentLines(order.lines, stations());
    const Instant at = now();
    std::vector<KitchenTicket> tickets;
    for (const StationLines& station : unsent.stations) {
        // For an order paid earlier, a station that already has its paper is left out, so that
        // just the rest is printed.
        if (order.paidEarlier && isTicketPrinted(database_, station.station, order.label, *order.paidEarlier))
            continue;
        tickets.push_back({.station = station.station,
                           .tableLabel = order.label,
                           .staffName = currentActorName(host_),
                           .sentAt = at,
                           .isVoid = order.takenBack.has_value(),
                           .reason = order.takenBack.value_or(QString()),
                           .diningNote = order.diningNote});
        for (const auto& [line, quantity] : station.lines)
            tickets.back().lines.push_back(ticketLineOf(*line, quantity));
    }
    if (order.takenBack) {
        // The test itself changes the waiting tickets. It is true where the station can't have
        // heard of the order yet, and such a station needs no cancel ticket.
        std::erase_if(tickets, [this](const KitchenTicket& back) { return takeFromOwed(back); });
        sendVoids(counterSource, std::move(tickets), order.together);
        co_return true;
    }
    // The change in together is made in the transaction that keeps the tickets, even if there are
    // none to keep.
    std::vector<OwedTicket> owed = owe(counterSource, std::move(tickets), order.together);
    // What is no longer awaited isn't printed unasked. Its tickets go to the log, where they wait
    // for retry() or dismiss().
    if (order.paidEarlier && !isStillAwaited(*order.paidEarlier)) {
        logOwed(std::move(owed));
        co_return false;
    }
    co_return owed.empty() || co_await printForCounter(std::move(owed));
}

bool KitchenDispatch::takeFromOwed(const KitchenTicket& back) {
    // Yesterday's of the same number may lie there, too.
    const auto waiting = std::ranges::find_if(log_, [&](const Logged& logged) {
        return logged.owed && !logged.owed->ticket.isVoid && logged.owed->source == counterSource &&
               logged.owed->ticket.tableLabel == back.tableLabel &&
               logged.owed->ticket.station == back.station && isStillAwaited(logged.owed->ticket.sentAt);
    });
    if (waiting == log_.end()) return false;
    KitchenTicket& ticket = waiting->owed->ticket;
    // It may come out just now, or did before the paper ended.
    const bool isUnknown = !ticket.isRepeated && repeating_ == 0;
    // If 3 are owed and 1 comes back, 2 stay on the ticket. If all 3 come back, the line goes, and
    // the ticket goes with its last line.
    for (const KitchenTicketLine& gone : back.lines) {
        const auto line = std::ranges::find(ticket.lines, gone.productId, &KitchenTicketLine::productId);
        if (line != ticket.lines.end()) line->quantity -= gone.quantity;
    }
    std::erase_if(ticket.lines, [](const KitchenTicketLine& line) { return line.quantity <= Thousandths(); });
    // dismiss() erases the entry that waiting and ticket refer to, so neither may be used after
    // it. That is why isUnknown is read further up.
    if (ticket.lines.empty())
        dismiss(waiting->entry.number);
    else
        renewOwedTicket(database_, *waiting->owed);
    return isUnknown;
}

Task<bool> KitchenDispatch::printForCounter(std::vector<OwedTicket> owed) {
    // What a station still lacks stays until somebody has printed it or put it aside.
    std::erase_if(log_, [](const Logged& old) { return old.entry.source == counterSource && !old.owed; });
    Round round(*this, counterSource);
    for (OwedTicket& each : owed) {
        // The ticket is moved away in the next line, so the station's name has to be copied first.
        const QString station = each.ticket.station;
        OwedPrinted printed = co_await printOwed(std::move(each));
        round.note(printed.outcome, station, std::move(printed.owed));
    }
    co_return round.allPrinted();
}

std::vector<OwedTicket> KitchenDispatch::owe(const QString& source, std::vector<KitchenTicket> tickets,
                                             const std::function<void()>& together) const {
    std::vector<OwedTicket> owed;
    database_.transaction([&] {
        for (KitchenTicket& ticket : tickets) {
            // forgetOwedTicket() finds the ticket by this id once it is printed or put aside.
            owed.push_back({newUuidV7(now()), source, std::move(ticket)});
            keepOwedTicket(database_, owed.back());
        }
        if (together) together();
    });
    return owed;
}

Task<KitchenDispatch::OwedPrinted> KitchenDispatch::printOwed(OwedTicket owed) {
    try {
        const bool isCounted = owed.ticket.isVoid && owed.source != counterSource;
        // A table's cancel ticket gets its number at the first attempt and keeps it for later
        // ones. Without a printer it stays at 0, so that no number is used up for a ticket that
        // can't come out.
        if (isCounted && owed.ticket.number == 0 && printerOf(host_, owed.ticket.station))
            owed.ticket.number = nextKitchenTicketNumber(database_, owed.ticket.station, owed.ticket.sentAt);
        // Should the program end now, it may have come out.
        OwedTicket tried = owed;
        // The mark goes on the kept copy alone. owed stays as it was, so the print below doesn't
        // come out as a repeat because of it.
        tried.ticket.isRepeated = true;
        renewOwedTicket(database_, tried);
    } catch (...) {
        reportFailure(std::current_exception(), u"keep a kitchen ticket"_s);
    }
    Printed printed = co_await print(owed.source, owed.ticket);
    owed.ticket = std::move(printed.ticket);
    // Otherwise the ticket is kept as print() left it. A first attempt at a printer that was away
    // thus loses the mark set above, while one that ran out of paper holds it.
    if (printed.outcome == KitchenOutcome::sent)
        forgetOwedTicket(database_, owed.id);
    else
        renewOwedTicket(database_, owed);
    co_return OwedPrinted{printed.outcome, std::move(owed)};
}

void KitchenDispatch::sendVoids(const QString& tableId, std::vector<KitchenTicket> tickets,
                                const std::function<void()>& takeOut) {
    // owe() runs before the flow starts, so the tickets are kept and takeOut is done by the time
    // this returns.
    flows_.start(printVoids(owe(tableId, std::move(tickets), takeOut)), u"print cancel tickets"_s);
}

Task<> KitchenDispatch::printVoids(std::vector<OwedTicket> owed) {
    for (OwedTicket& each : owed) {
        OwedPrinted printed = co_await printOwed(std::move(each));
        // Both are copied because printed.owed may be moved into the log below.
        const QString source = printed.owed.source, station = printed.owed.ticket.station;
        if (printed.outcome == KitchenOutcome::sent)
            log(source, KitchenOutcome::cancelPrinted, station);
        else
            log(source, KitchenOutcome::cancelNotPrinted, station, std::move(printed.owed));
        publish();
    }
}

void KitchenDispatch::resume() {
    std::vector<OwedTicket> voids, paid, old;
    for (OwedTicket& owed : readOwedTickets(database_)) {
        // Age is looked at first: a cancel ticket that is no longer awaited goes to the log like
        // other old ones instead of being printed.
        const bool isAwaited = isStillAwaited(owed.ticket.sentAt);
        (!isAwaited ? old : owed.ticket.isVoid ? voids : paid).push_back(std::move(owed));
    }
    logOwed(std::move(old));
    flows_.start(printVoids(std::move(voids)), u"print earlier cancel tickets"_s);
    // Even with an empty list printForCounter() would clear the counter's finished entries and
    // publish, hence the test. printVoids() does nothing with an empty one.
    if (!paid.empty()) flows_.start(printForCounter(std::move(paid)), u"print earlier tickets"_s);
}

// A printer that was away for an hour has many to print. Each stands in the log until it is printed.
Task<> KitchenDispatch::retry(std::vector<int> numbers) {
    // Two retries at once could print the same entry twice.
    if (repeating_ > 0) co_return;
    const Busy busy(*this, repeating_);
    std::optional<Logged> done;
    for (const int number : numbers) {
        // An entry may have been dismissed during an earlier print and is then passed over.
        // printOwed() gets a copy, so the entry stays in the log meanwhile.
        const auto asked = logged(number);
        if (asked == log_.end() || !asked->owed) continue;
        OwedPrinted printed = co_await printOwed(*asked->owed);
        // Somebody may have put it aside meanwhile.
        const auto stands = logged(number);
        // Take 4, 5 and 6, none of them a cancel ticket. If 4 prints and 5 meets the end of the
        // paper, 4 leaves the log, 5 and 6 both show noPaper, and 6 isn't tried.
        if (printed.outcome != KitchenOutcome::sent) {
            if (stands != log_.end()) stands->owed = std::move(printed.owed);
            noteProblem(numbers, printed.outcome);
            break;
        }
        if (stands == log_.end()) continue;
        done = std::move(*stands);
        log_.erase(stands);
        publish();
    }
    // One entry stands for the whole run and names the station of the last ticket printed. It
    // becomes visible when busy ends and publishes.
    if (!done) co_return;
    const KitchenTicket& last = done->owed->ticket;
    log(done->entry.source, last.isVoid ? KitchenOutcome::cancelPrinted : KitchenOutcome::sent, last.station);
}

/// The station's other tickets wait for the same.
void KitchenDispatch::noteProblem(const std::vector<int>& numbers, KitchenOutcome problem) {
    for (Logged& waiting : log_) {
        const bool isAsked = std::ranges::find(numbers, waiting.entry.number) != numbers.end();
        // Cancel tickets keep cancelNotPrinted, because their sentence has to go on saying that it
        // was a cancellation.
        if (isAsked && waiting.owed && !waiting.owed->ticket.isVoid) waiting.entry.outcome = problem;
    }
}

std::vector<KitchenDispatch::Logged>::iterator KitchenDispatch::logged(int number) {
    return std::ranges::find(log_, number, [](const Logged& logged) { return logged.entry.number; });
}

void KitchenDispatch::dismiss(int number) {
    const auto found = logged(number);
    if (found == log_.end()) return;
    // If the ticket stayed in the database, resume() would print or log it again at the next
    // start.
    if (found->owed) forgetOwedTicket(database_, found->owed->id);
    log_.erase(found);
    publish();
}

void KitchenDispatch::forgetRemoved(const QString& tableId) {
    if (log_.empty()) return;
    const UnsentLines unsent = groupUnsentLines(host_.answer(CurrentOrderState{})->lines, stations());
    // In a problem entry the text is the station's name. Once the order has nothing unsent for
    // that station, the entry is dropped, but one with a kept ticket stays.
    const size_t over = std::erase_if(log_, [&](const Logged& old) {
        return old.entry.source == tableId && old.entry.isProblem() && !old.owed &&
               std::ranges::find(unsent.stations, old.entry.text, &StationLines::station) ==
                   unsent.stations.end();
    });
    if (over > 0) publish();
}

void KitchenDispatch::forgetTable() {
    std::erase_if(log_, [](const Logged& logged) { return !logged.owed; });
    publish();
}

void KitchenDispatch::logOwed(std::vector<OwedTicket> owed) {
    for (OwedTicket& each : owed) {
        const QString source = each.source, station = each.ticket.station;
        const auto outcome = each.ticket.isVoid ? KitchenOutcome::cancelNotPrinted : KitchenOutcome::failed;
        log(source, outcome, station, std::move(each));
    }
    // The tickets have been moved out, but the list keeps its length, so this still tells whether
    // something was logged.
    if (!owed.empty()) publish();
}

void KitchenDispatch::log(const QString& source, KitchenOutcome outcome, const QString& text,
                          std::optional<OwedTicket> owed) {
    // Read before owed is moved into the entry. A dash stands for a kept ticket that has no label,
    // and an empty label for an entry without a kept ticket.
    const QString label = !owed                               ? QString()
                          : owed->ticket.tableLabel.isEmpty() ? u"—"_s
                                                              : owed->ticket.tableLabel;
    // Numbers count up from 1 and aren't reused during a run, so one from an outdated view can't
    // hit another entry. Publishing is left to the caller.
    log_.push_back({{++lastNumber_, source, outcome, text, label}, std::move(owed)});
}

void KitchenDispatch::publish() {
    // The state is built anew from the log. Watchers get the entries, while the kept tickets stay
    // in here.
    KitchenDispatchState state{.busy = sending_ > 0, .repeats = repeating_ > 0};
    for (const Logged& logged : log_)
        state.entries.push_back(logged.entry);
    state_.set(std::move(state));
}

QString KitchenDispatchEntry::sentence() const {
    switch (outcome) {
        case KitchenOutcome::sent:
            return u"Илгээлээ: "_s + text;
        case KitchenOutcome::noPrinter:
            return text + u": принтер алга"_s;
        case KitchenOutcome::noPaper:
            return text + u": цаас дууссан"_s;
        case KitchenOutcome::failed:
            return text + u": хэвлэж чадсангүй"_s;
        case KitchenOutcome::cancelPrinted:
            return text + u": ЦУЦЛАВ хэвлэлээ"_s;
        case KitchenOutcome::cancelNotPrinted:
            return text + u": ЦУЦЛАВ хэвлэгдсэнгүй"_s;
    }
    return {};
}

}  // namespace zeq
