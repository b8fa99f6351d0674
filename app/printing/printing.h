#pragma once

#include <functional>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/printing/printer_settings.h"

namespace zeq {

// Every command here answers whether the printer took the whole job. None throws, and a slow printer holds up
// nobody but its asker.

struct PrintersQuery : HostQuery<const Observable<std::vector<PrinterConfig>>&> {};
/// None: the till has no receipt printer.
struct ReceiptPrinterQuery : HostQuery<const Observable<std::optional<PrinterConfig>>&> {};
struct LabelPrinterQuery : HostQuery<const Observable<std::optional<PrinterConfig>>&> {};

/// A paper that is drawn when its printer is known.
struct PrintDocument {
    /// A receipt's number, or what it is.
    QString title;
    std::function<Paper(const PaperRoll&)> paper;
};
/// On the receipt printer.
struct PrintCommand : HostCommand<bool> {
    PrintDocument document;
};

struct LabelJob {
    QString name;
    QString barcode;
    Tugriks price;
    qint64 copies = 1;
};
struct PrintLabelsCommand : HostCommand<bool> {
    LabelJob job;
};

struct PrintRawCommand : HostCommand<bool> {
    QString printerId;
    QByteArray bytes;
    QString jobName;
};

struct OpenCashDrawerCommand : HostCommand<bool> {};
/// For cash that comes or goes. Nobody waits for it.
void openCashDrawer(const Host& host);

/// A sample, on this printer as it is set here.
struct TestPrintCommand : HostCommand<bool> {
    PrinterConfig printer;
};

}  // namespace zeq
