#pragma once

#include <functional>

#include "app/core/host.h"
#include "app/core/item_unit.h"
#include "app/core/observable.h"
#include "app/printing/printer_settings.h"
#include "platform/raw_printers.h"

namespace zeq {

/// None: the printer took it all.
using PrintAnswer = std::optional<PrintProblem>;
// Every command here gives one. None throws, and a slow printer holds up nobody but its asker.

/// What is wrong and what to do, to follow a colon: "баримтын принтерийн цаас дууссан. Цаас солино уу."
QString printProblemText(PrintProblem problem, PrinterRole role);
/// "Хэвлэгдсэнгүй: …"
QString notPrintedText(PrintProblem problem, PrinterRole role = PrinterRole::receipt);

/// Whether a paper or the drawer's pulse is on its way.
struct IsPrintingQuery : HostQuery<bool> {};
struct PrintersQuery : HostQuery<const Observable<std::vector<PrinterConfig>>&> {};
/// None: the till has no receipt printer.
struct ReceiptPrinterQuery : HostQuery<const Observable<std::optional<PrinterConfig>>&> {};
struct LabelPrinterQuery : HostQuery<const Observable<std::optional<PrinterConfig>>&> {};

/// Prints a paper, which is drawn when its printer is known.
struct PrintCommand : HostCommand<PrintAnswer> {
    /// A receipt's number, or what it is.
    QString title;
    std::function<Paper(const PaperRoll&)> paper;
    /// Empty: the receipt printer.
    QString printerId = {};
};

struct LabelJob {
    QString name;
    QString barcode;
    Tugriks price;
    qint64 copies = 1;
    /// What the price is for.
    ItemUnit unit = ItemUnit::piece;
};
struct PrintLabelsCommand : HostCommand<PrintAnswer> {
    LabelJob job;
};

struct OpenCashDrawerCommand : HostCommand<PrintAnswer> {};
/// For cash that comes or goes. Nobody waits for it.
void openCashDrawer(const Host& host);

/// A sample, on this printer as it is set here.
struct TestPrintCommand : HostCommand<PrintAnswer> {
    PrinterConfig printer;
};

}  // namespace zeq
