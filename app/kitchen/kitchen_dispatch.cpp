#include "app/kitchen/kitchen_dispatch.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/kitchen/order_numbers.h"
#include "app/printing/paper_mark.h"
#include "app/printing/printer_bytes.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

const QString counterSource = u"counter"_s;

/// Kitchen printers are called as their stations.
std::optional<PrinterConfig> printerOf(const Host& host, const QString& station) {
    for (const PrinterConfig& printer : *host.answer(PrintersQuery{})) {
        if (printer.role == PrinterRole::kitchen &&
            printer.name.trimmed().compare(station.trimmed(), Qt::CaseInsensitive) == 0)
            return printer;
    }
    return {};
}

}  // namespace

QString currentActorName(const Host& host) {
    const auto& staff = *host.answer(SignedInStaffQuery{});
    return staff ? staff->displayName : host.answer(CurrentActorQuery{}).name;
}

/// While it lives the kitchen is busy, whatever ends it.
class KitchenDispatch::Busy {
  public:
    explicit Busy(KitchenDispatch& dispatch) : dispatch_(dispatch) {
        ++dispatch_.running_;
        dispatch_.publish();
    }
    ~Busy() {
        --dispatch_.running_;
        dispatch_.publish();
    }
    Busy(const Busy&) = delete;

  private:
    KitchenDispatch& dispatch_;
};

/// The tickets that are printed at one go. It logs what came of them at its end, also when an error ends it.
class KitchenDispatch::Round {
  public:
    Round(KitchenDispatch& dispatch, QString source)
        : dispatch_(dispatch), busy_(dispatch), source_(std::move(source)) {}
    ~Round() {
        if (!printed_.isEmpty()) dispatch_.log(source_, KitchenOutcome::sent, printed_.join(u", "_s));
        for (Printed& problem : problems_) {
            const QString station = problem.ticket.station;
            dispatch_.log(source_, problem.outcome, station,
                          keepsTickets ? std::optional(std::move(problem.ticket)) : std::nullopt);
            dispatch_.log_.back().saleId = saleId;
        }
    }
    Round(const Round&) = delete;

    Task<bool> print(KitchenTicket ticket) {
        Printed printed = co_await dispatch_.print(source_, std::move(ticket));
        if (printed.outcome == KitchenOutcome::sent) {
            printed_ << printed.ticket.station;
            co_return true;
        }
        problems_.push_back(std::move(printed));
        co_return false;
    }
    bool allPrinted() const { return problems_.empty(); }

    /// A table's lines stay unsent and are sent again with the next order; the counter has only its tickets.
    bool keepsTickets = false;
    QString saleId;

  private:
    KitchenDispatch& dispatch_;
    const Busy busy_;
    QString source_;
    QStringList printed_;
    std::vector<Printed> problems_;
};

KitchenDispatch::KitchenDispatch(Database& database, const Host& host) : database_(database), host_(host) {}

KitchenTicket KitchenDispatch::ticketOf(const QString& tableId, const QString& station, Instant at) const {
    KitchenTicket ticket{.station = station, .sentAt = at};
    ticket.tableLabel = host_.answer(TableNameQuery{{}, tableId}).value_or(QString());
    if (ticket.tableLabel.isEmpty()) ticket.tableLabel = host_.answer(CurrentOrderState{})->source.reference;
    ticket.staffName = host_.answer(TableStaffNameQuery{{}, tableId}).value_or(QString());
    if (ticket.staffName.isEmpty()) ticket.staffName = currentActorName(host_);
    ticket.guests = host_.answer(TableGuestsQuery{{}, tableId});
    return ticket;
}

Task<KitchenDispatch::Printed> KitchenDispatch::print(QString source, KitchenTicket ticket) {
    const auto printer = printerOf(host_, ticket.station);
    if (!printer) co_return Printed{KitchenOutcome::noPrinter, std::move(ticket)};
    PrintAnswer problem = PrintProblem::unreadable;
    const bool isOfTable = !ticket.isVoid && source != counterSource;
    try {
        if (isOfTable)
            numberTableTicket(database_, source, ticket);
        else if (ticket.number == 0)
            ticket.number = nextKitchenTicketNumber(database_, ticket.station, ticket.sentAt);
        PrintCommand job{{},
                         u"%1 %2"_s.arg(ticket.isVoid ? u"cancel"_s : u"kitchen"_s).arg(ticket.number),
                         [ticket](const PaperRoll& roll) { return kitchenPaper(ticket, roll); },
                         printer->id};
        problem = co_await host_.carryOut(std::move(job));
        if (isOfTable && !ticket.isRepeated && problem == PrintProblem::away)
            forgetTriedTicket(database_, source, ticket.station);
    } catch (...) {
        reportFailure(std::current_exception(), u"print a kitchen ticket"_s);
    }
    record(source, ticket, !problem);
    if (problem && problem != PrintProblem::away) ticket.isRepeated = true;
    const KitchenOutcome outcome = !problem                           ? KitchenOutcome::sent
                                   : problem == PrintProblem::noPaper ? KitchenOutcome::noPaper
                                                                      : KitchenOutcome::failed;
    co_return Printed{outcome, std::move(ticket)};
}

// The kitchen has its paper whether the server hears of it or not.
void KitchenDispatch::record(const QString& source, const KitchenTicket& ticket, bool printed) const {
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
    database_.transaction([&] {
        if (!sent.station.isEmpty()) forgetTriedTicket(database_, tableId, sent.station);
        host_.write(change);
    });
}

Task<bool> KitchenDispatch::sendTableOrder(QString tableId) {
    if (running_ > 0) co_return false;
    std::erase_if(log_, [&](const Logged& old) {
        return old.entry.source == tableId && old.entry.outcome <= KitchenOutcome::failed;
    });
    Round round(*this, tableId);
    // The waiter may go on ordering while the tickets are printed.
    const std::vector<OrderLine> lines = host_.answer(CurrentOrderState{})->lines;
    const UnsentLines unsent = groupUnsentLines(lines, stations());
    const Instant at = now();
    markSent(tableId, unsent.unrouted, at);
    for (const StationLines& station : unsent.stations) {
        KitchenTicket ticket = ticketOf(tableId, station.station, at);
        for (const auto& [line, quantity] : station.lines)
            ticket.lines.push_back(ticketLineOf(*line, quantity));
        const bool isOut = co_await round.print(std::move(ticket));
        // What was taken out meanwhile is cancelled there, also where it was ordered again since.
        if (isOut && isTicketTried(database_, tableId, station.station)) markSent(tableId, station, at);
    }
    co_return round.allPrinted();
}

Task<bool> KitchenDispatch::sendCounterOrder(SendCounterOrderToKitchenCommand order) {
    for (OrderLine& line : order.lines)
        line.sentQuantity = {};
    const UnsentLines unsent = groupUnsentLines(order.lines, stations());
    if (unsent.stations.empty()) co_return true;
    // What a station still lacks stays until somebody has printed it or put it aside.
    std::erase_if(log_, [](const Logged& old) { return old.entry.source == counterSource && !old.isOwed(); });
    Round round(*this, counterSource);
    round.keepsTickets = true;
    round.saleId = order.saleId;
    const Instant at = now();
    for (const StationLines& station : unsent.stations) {
        if (order.stationsAside.contains(station.station) ||
            (order.firstTriedAt &&
             isTicketPrinted(database_, station.station, order.label, *order.firstTriedAt)))
            continue;
        KitchenTicket ticket{.station = station.station,
                             .tableLabel = order.label,
                             .staffName = currentActorName(host_),
                             .sentAt = at,
                             .diningNote = order.diningNote,
                             .isRepeated = order.firstTriedAt.has_value()};
        for (const auto& [line, quantity] : station.lines)
            ticket.lines.push_back(ticketLineOf(*line, quantity));
        co_await round.print(std::move(ticket));
    }
    co_return round.allPrinted();
}

std::vector<OwedTicket> KitchenDispatch::oweVoids(const QString& tableId, std::vector<KitchenTicket> tickets,
                                                  const std::function<void()>& takeOut) const {
    std::vector<OwedTicket> owed;
    database_.transaction([&] {
        for (KitchenTicket& ticket : tickets) {
            owed.push_back({newUuidV7(now()), tableId, std::move(ticket)});
            keepOwedTicket(database_, owed.back());
        }
        takeOut();
    });
    return owed;
}

Task<> KitchenDispatch::printVoids(std::vector<OwedTicket> owed) {
    for (OwedTicket& each : owed)
        co_await printVoid(std::move(each));
}

Task<> KitchenDispatch::printVoid(OwedTicket owed) {
    const Busy busy(*this);
    const QString station = owed.ticket.station, id = owed.id;
    Printed printed = co_await print(owed.source, std::move(owed.ticket));
    const bool isPrinted = printed.outcome == KitchenOutcome::sent;
    log(owed.source, isPrinted ? KitchenOutcome::cancelPrinted : KitchenOutcome::cancelNotPrinted, station,
        std::move(printed.ticket));
    if (isPrinted)
        forgetOwedTicket(database_, id);
    else
        log_.back().owedId = id;
}

void KitchenDispatch::resume() {
    for (OwedTicket& owed : readOwedTickets(database_)) {
        log(owed.source, KitchenOutcome::cancelNotPrinted, QString(owed.ticket.station),
            std::move(owed.ticket));
        log_.back().owedId = owed.id;
    }
    publish();
}

// A printer that was away for an hour has many to print. Each stands in the log until it is printed.
Task<> KitchenDispatch::retry(std::vector<int> numbers) {
    if (running_ > 0) co_return;
    const Busy busy(*this);
    std::optional<Logged> done;
    for (const int number : numbers) {
        const auto asked = logged(number);
        if (asked == log_.end() || !asked->ticket) continue;
        const QString source = asked->entry.source;
        Printed printed = co_await print(source, *asked->ticket);
        // Somebody may have put it aside meanwhile.
        const auto stands = logged(number);
        if (printed.outcome != KitchenOutcome::sent) {
            if (stands != log_.end()) stands->ticket = std::move(printed.ticket);
            noteProblem(numbers, printed.outcome);
            break;
        }
        if (stands == log_.end()) continue;
        if (!stands->owedId.isEmpty()) forgetOwedTicket(database_, stands->owedId);
        done = std::move(*stands);
        log_.erase(stands);
        settle(done->saleId);
        publish();
    }
    if (!done) co_return;
    log(done->entry.source, done->ticket->isVoid ? KitchenOutcome::cancelPrinted : KitchenOutcome::sent,
        done->ticket->station);
}

/// The station's other tickets wait for the same.
void KitchenDispatch::noteProblem(const std::vector<int>& numbers, KitchenOutcome problem) {
    for (Logged& waiting : log_) {
        const bool isAsked = std::ranges::find(numbers, waiting.entry.number) != numbers.end();
        if (isAsked && waiting.ticket && !waiting.ticket->isVoid) waiting.entry.outcome = problem;
    }
}

std::vector<KitchenDispatch::Logged>::iterator KitchenDispatch::logged(int number) {
    return std::ranges::find(log_, number, [](const Logged& logged) { return logged.entry.number; });
}

void KitchenDispatch::dismiss(int number) {
    const auto found = logged(number);
    if (found == log_.end()) return;
    if (!found->owedId.isEmpty()) forgetOwedTicket(database_, found->owedId);
    const QString saleId = found->saleId;
    if (!saleId.isEmpty()) host_.write(PutCounterTicketAsideChange{{}, saleId, found->ticket->station});
    log_.erase(found);
    settle(saleId);
    publish();
}

void KitchenDispatch::settle(const QString& saleId) const {
    if (saleId.isEmpty() || std::ranges::find(log_, saleId, &Logged::saleId) != log_.end()) return;
    host_.write(ForgetCounterSaleChange{{}, saleId});
}

void KitchenDispatch::forgetRemoved(const QString& tableId) {
    if (log_.empty()) return;
    const UnsentLines unsent = groupUnsentLines(host_.answer(CurrentOrderState{})->lines, stations());
    const size_t over = std::erase_if(log_, [&](const Logged& old) {
        return old.entry.source == tableId && old.entry.isProblem() && !old.ticket &&
               std::ranges::find(unsent.stations, old.entry.text, &StationLines::station) ==
                   unsent.stations.end();
    });
    if (over > 0) publish();
}

void KitchenDispatch::forgetTable() {
    std::erase_if(log_, [](const Logged& logged) { return !logged.isOwed(); });
    publish();
}

void KitchenDispatch::log(const QString& source, KitchenOutcome outcome, const QString& text,
                          std::optional<KitchenTicket> ticket) {
    const QString label = !ticket ? QString() : ticket->tableLabel.isEmpty() ? u"—"_s : ticket->tableLabel;
    log_.push_back({{++lastNumber_, source, outcome, text, label}, std::move(ticket)});
}

void KitchenDispatch::publish() {
    KitchenDispatchState state{.busy = running_ > 0};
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
