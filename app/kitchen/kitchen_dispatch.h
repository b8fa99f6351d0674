#pragma once

#include "app/kitchen/kitchen.h"
#include "app/kitchen/kitchen_tickets.h"

namespace zeq {

/// Who acts: the person signed in, else whoever the till names.
QString currentActorName(const Host& host);

/// Prints the kitchen's tickets, one station after another, and keeps a log of what became of them for this
/// run of the program.
class KitchenDispatch {
  public:
    KitchenDispatch(Database& database, const Host& host);

    const Observable<KitchenDispatchState>& state() const { return state_; }

    Task<bool> sendTableOrder(QString tableId);
    Task<bool> sendCounterOrder(SendCounterOrderToKitchenCommand order);
    /// Keeps tickets that tell stations what they no longer have to make, together with the change that takes
    /// it out of the order: a power cut leaves both or neither.
    std::vector<OwedTicket> oweVoids(const QString& tableId, std::vector<KitchenTicket> tickets,
                                     const std::function<void()>& takeOut) const;
    Task<> printVoids(std::vector<OwedTicket> owed);
    /// What stations hadn't heard when the program ended.
    void resume();
    Task<> retry(std::vector<int> numbers);
    void dismiss(int number);
    /// What a station wasn't sent of the table needn't be told once it is out of the order.
    void forgetRemoved(const QString& tableId);
    /// Only what a kitchen still has to hear of outlives the table.
    void forgetTable();

    /// With everything that a table's tickets say of it; without lines.
    KitchenTicket ticketOf(const QString& tableId, const QString& station, Instant at) const;

  private:
    struct Logged {
        KitchenDispatchEntry entry;
        /// None: it can't be printed again.
        std::optional<KitchenTicket> ticket;
        /// Of a cancel ticket that is kept until it is printed.
        QString owedId = {};
        /// Of a paid order of the counter.
        QString saleId = {};
        /// The kitchen hasn't got it.
        bool isOwed() const { return ticket && entry.outcome != KitchenOutcome::cancelPrinted; }
    };
    struct Printed {
        KitchenOutcome outcome;
        KitchenTicket ticket;
    };
    class Busy;
    class Round;

    Task<Printed> print(QString source, KitchenTicket ticket);
    Task<> printVoid(OwedTicket owed);
    void record(const QString& source, const KitchenTicket& ticket, bool printed) const;
    void markSent(const QString& tableId, const StationLines& sent, Instant at) const;
    const KitchenStations& stations() const { return *host_.answer(KitchenStationsQuery{}); }
    void log(const QString& source, KitchenOutcome outcome, const QString& text,
             std::optional<KitchenTicket> ticket = {});
    std::vector<Logged>::iterator logged(int number);
    void noteProblem(const std::vector<int>& numbers, KitchenOutcome problem);
    void publish();
    /// Once no station lacks anything of the sale, or somebody has put it aside, it isn't tried again.
    void settle(const QString& saleId) const;

    Database& database_;
    const Host& host_;
    std::vector<Logged> log_;
    int lastNumber_ = 0;
    int running_ = 0;
    Observable<KitchenDispatchState> state_;
};

}  // namespace zeq
