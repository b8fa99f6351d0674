#pragma once

#include <map>
#include <memory>

#include "app/core/turns.h"
#include "app/printing/network_printer.h"

namespace zeq {

/// Brings jobs to printers, one at a time to each. A job goes on when whoever asked for it has gone, and
/// nobody but its asker waits for it.
class PrintQueue {
  public:
    explicit PrintQueue(std::shared_ptr<RawPrinters> printers) : printers_(std::move(printers)) {}

    using Draw = std::function<QByteArray()>;
    /// None: the printer took it all. `draw` makes the job's bytes, on a worker: the window doesn't wait.
    Task<std::optional<PrintProblem>> send(PrinterConnection printer, PrintJob job, Draw draw = {});
    bool isBusy() const { return jobs_.anyRunning(); }
    const std::shared_ptr<RawPrinters>& printers() const { return printers_; }

  private:
    struct Device {
        Turns turns;
        PrinterHabits habits;
        /// How many jobs came, and how many of them waited while it was away: those needn't wait once more.
        int jobs = 0;
        int missed = 0;
    };
    Task<std::optional<PrintProblem>> sendInTurn(PrinterConnection printer, PrintJob job, Draw draw);
    std::shared_ptr<Device> deviceOf(const PrinterConnection& connection);

    std::shared_ptr<RawPrinters> printers_;
    std::map<QString, std::shared_ptr<Device>> devices_;
    Flows jobs_;
};

}  // namespace zeq
