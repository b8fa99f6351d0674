#pragma once

#include "app/checkout/checkout.h"
#include "app/database/database.h"
#include "app/fiscal/merchant.h"
#include "app/printing/hardware.h"
#include "app/printing/print_queue.h"
#include "app/printing/printing.h"
#include "app/printing/receipt_printing.h"
#include "app/printing/sample_papers.h"

namespace zeq {

/// The till's printers for everybody else: draws papers for them and sends the bytes.
class PrintingModule {
  public:
    /// `shopName`: how this PC calls the shop; empty: as its branch.
    PrintingModule(Database& database, const Host& host, Hardware& hardware,
                   const Observable<QString>& shopName, std::shared_ptr<RawPrinters> printers);

    TillModule module();
    SampleShop sampleShop() const;
    /// Of the system's printers; asked on a worker.
    Task<QStringList> systemPrinterNames() const;
    /// Prints a sample and notes with the printer what came of it, also when the asker has gone. None: there
    /// is no such printer any more.
    Task<std::optional<PrintAnswer>> tryPrinter(QString id);

  private:
    Task<std::optional<PrintAnswer>> tryNow(QString id);
    using PaperOf = std::function<Paper(const PrinterConfig&)>;
    /// The one way on which papers reach printers.
    Task<PrintAnswer> print(std::optional<PrinterConfig> printer, QString job, PaperOf paper,
                            qint64 copies = 1);
    Task<PrintAnswer> printLabels(const LabelJob& job);
    Task<PrintAnswer> openDrawer();
    /// The change has to come out of it.
    Task<> openDrawerFor(SaleKeptEvent sale);
    Task<PrintAnswer> testPrinter(const PrinterConfig& printer);
    ReceiptSheet sheetOf(const ReceiptSheetQuery& query) const;
    MerchantFiscalSettings merchantOf(const QString& branchId) const;

    Database& database_;
    const Host& host_;
    Hardware& hardware_;
    const Observable<QString>& shopName_;
    PrintQueue queue_;
    Derived<std::vector<PrinterConfig>> printers_;
    Derived<std::optional<PrinterConfig>> receiptPrinter_, labelPrinter_;
    Flows tests_;
};

}  // namespace zeq
