#pragma once

#include <map>
#include <memory>

#include "app/core/turns.h"
#include "app/printing/printer_settings.h"
#include "platform/raw_printers.h"

namespace zeq {

/// Brings bytes to printers, one job at a time to each. A job goes on when whoever asked for it has gone, and
/// nobody but its asker waits for it.
class PrintQueue {
  public:
    explicit PrintQueue(std::shared_ptr<RawPrinters> printers) : printers_(std::move(printers)) {}

    /// False: the printer didn't take it all, for whatever reason.
    Task<bool> send(PrinterConnection printer, QString job, QByteArray bytes);
    const std::shared_ptr<RawPrinters>& printers() const { return printers_; }

  private:
    Task<bool> sendInTurn(PrinterConnection printer, QString job, QByteArray bytes);

    std::shared_ptr<RawPrinters> printers_;
    std::map<QString, Turns> turns_;
    Flows jobs_;
};

/// Waits for the printer, some seconds at most in which nothing moves.
bool sendOverNetwork(const NetworkPrinter& printer, const QByteArray& bytes);

}  // namespace zeq
