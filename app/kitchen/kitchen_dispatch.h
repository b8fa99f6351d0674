#pragma once

#include "app/kitchen/kitchen.h"
#include "app/kitchen/kitchen_tickets.h"
#include "app/printing/printer_settings.h"

namespace zeq {

/// Who acts: the person signed in, else whoever the till names.
QString currentActorName(const Host& host);
/// Kitchen printers are called as their stations.
std::optional<PrinterConfig> printerOf(const Host& host, const QString& station);

/// Prints the kitchen's tickets, one station after another, and keeps a log of what became of them for this
/// run of the program.
class KitchenDispatch {
  public:
    KitchenDispatch(Database& database, const Host& host);

    const Observable<KitchenDispatchState>& state() const { return state_; }

    Task<bool> sendTableOrder(QString tableId);
    Task<bool> sendCounterOrder(SendCounterOrderToKitchenCommand order);
    /// Tells stations what they no longer have to make. The tickets are kept together with the change that
    /// takes it out of the order: a power cut leaves both or neither. Nobody waits for them to be printed.
    void sendVoids(const QString& tableId, std::vector<KitchenTicket> tickets,
                   const std::function<void()>& takeOut);
    /// Prints what stations hadn't heard when the program ended; of what is older it tells.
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
        /// The kitchen hasn't got it. None: it can't be printed again.
        std::optional<OwedTicket> owed;
    };
    struct Printed {
        KitchenOutcome outcome;
        KitchenTicket ticket;
    };
    struct OwedPrinted {
        KitchenOutcome outcome;
        OwedTicket owed;
    };
    class Busy;
    class Round;

    Task<Printed> print(QString source, KitchenTicket ticket);
    std::vector<OwedTicket> owe(const QString& source, std::vector<KitchenTicket> tickets,
                                const std::function<void()>& together) const;
    Task<OwedPrinted> printOwed(OwedTicket owed);
    Task<> printVoids(std::vector<OwedTicket> owed);
    /// Takes what came back out of the ticket that its station still lacks. Whether it never heard of it.
    bool takeFromOwed(const KitchenTicket& back);
    Task<bool> printForCounter(std::vector<OwedTicket> owed);
    void record(const QString& source, const KitchenTicket& ticket, bool printed) const;
    void markSent(const QString& tableId, const StationLines& sent, Instant at) const;
    const KitchenStations& stations() const { return *host_.answer(KitchenStationsQuery{}); }
    /// Stands there until somebody has it printed or puts it aside.
    void logOwed(std::vector<OwedTicket> owed);
    void log(const QString& source, KitchenOutcome outcome, const QString& text,
             std::optional<OwedTicket> owed = {});
    std::vector<Logged>::iterator logged(int number);
    void noteProblem(const std::vector<int>& numbers, KitchenOutcome problem);
    void publish();

    Database& database_;
    const Host& host_;
    std::vector<Logged> log_;
    int lastNumber_ = 0;
    int sending_ = 0, repeating_ = 0;
    Observable<KitchenDispatchState> state_;
    Flows flows_;
};

}  // namespace zeq
