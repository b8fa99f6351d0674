/*
 * Takes papers, labels and drawer pulses from the till's commands to the print queue, and answers
 * which printers are set and what a sale's receipt has to show. A handler picks a printer and
 * passes a function that makes the paper; print() checks the printer, makes the paper and queues
 * the rest of the drawing. The receipt and label printers are derived from the hardware settings.
 * Handlers and derived values hold `this`, so the module has to stay at its address and outlive
 * them.
 */
#include "app/printing/printing_module.h"

#include "app/admin/branch_reader.h"
#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/database/preview_tables.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/merchant.h"
#include "app/members/member.h"
#include "app/printing/paper_mark.h"
#include "app/printing/printer_bytes.h"
#include "app/printing/receipt_paper.h"

namespace zeq {

namespace {

// A copy doesn't depend on the settings that the pointer leads into, so it can be kept over a
// wait. Null becomes none.
std::optional<PrinterConfig> copyOf(const PrinterConfig* printer) {
    return printer ? std::optional(*printer) : std::nullopt;
}

QString jobOfTest(PrinterRole role) {
    if (role == PrinterRole::kitchen) return u"ZEQ kitchen test"_s;
    return role == PrinterRole::label ? u"ZEQ label test"_s : u"ZEQ test"_s;
}

}  // namespace

// The functions of the derived printers read `hardware_`, which is therefore declared, and so
// initialised, before them.
PrintingModule::PrintingModule(Database& database, const Host& host, Hardware& hardware,
                               const Observable<QString>& shopName, std::shared_ptr<RawPrinters> printers)
    : database_(database),
      host_(host),
      hardware_(hardware),
      shopName_(shopName),
      queue_(std::move(printers)),
      printers_([this] { return hardware_.settings()->printers; }, hardware.settings()),
      receiptPrinter_([this] { return copyOf(hardware_.settings()->printerFor(PrinterRole::receipt)); },
                      hardware.settings()),
      labelPrinter_([this] { return copyOf(hardware_.settings()->printerFor(PrinterRole::label)); },
                    hardware.settings()) {}

TillModule PrintingModule::module() {
    return {.id = u"printing"_s,
            .needs = {u"settings"_s},
            .handlers = {
                answers<IsPrintingQuery>([this](auto&) { return queue_.isBusy(); }),
                answers<PrintersQuery>([this](auto&) -> auto& { return printers_; }),
                answers<ReceiptPrinterQuery>([this](auto&) -> auto& { return receiptPrinter_; }),
                answers<LabelPrinterQuery>([this](auto&) -> auto& { return labelPrinter_; }),
                answers<PapersAreMarkedQuery>([this](auto&) { return hasPreviewTables(database_); }),
                answers<ReceiptSheetQuery>([this](auto& query) { return sheetOf(query); }),
                carriesOut<PrintCommand>([this](PrintCommand command) {
                    // An id that no printer has gives null, and print() then answers noPrinter. It
                    // doesn't fall back to the receipt printer, which stands in for an empty id
                    // alone.
                    const PrinterConfig* printer = hardware_.settings()->printer(command.printerId);
                    return print(command.printerId.isEmpty() ? *receiptPrinter_ : copyOf(printer),
                                 u"ZEQ "_s + command.title,
                                 [paper = std::move(command.paper)](const PrinterConfig& printer) {
                                     return paper(printer.roll);
                                 });
                }),
                carriesOut<PrintLabelsCommand>([this](auto command) { return printLabels(command.job); }),
                carriesOut<OpenCashDrawerCommand>([this](auto) { return openDrawer(); }),
                hears<SaleKeptEvent>([this](SaleKeptEvent sale) { return openDrawerFor(std::move(sale)); }),
                carriesOut<TestPrintCommand>([this](auto command) { return testPrinter(command.printer); }),
                carriesOut<PrintReceiptCommand>([this](auto command) {
                    // The print data is worked out here and owned by the function, so the
                    // command's sheet needn't live on until the paper is made.
                    return print(*receiptPrinter_, u"ZEQ "_s + command.sheet.receipt.number,
                                 [data = receiptPrintData(command.sheet)](const PrinterConfig& printer) {
                                     return receiptPaper(data, printer.roll);
                                 });
                }),
            }};
}

// Nothing is drawn for a printer that can't be reached anyway.
Task<PrintAnswer> PrintingModule::print(std::optional<PrinterConfig> printer, QString job, PaperOf paper,
                                        qint64 copies) {
    // The parameters are taken by value because the coroutine needs them after its caller's own
    // variables may be gone.
    if (!printer) co_return PrintProblem::noPrinter;
    if (!isUsable(printer->connection)) co_return PrintProblem::away;
    const bool isLabel = printer->role == PrinterRole::label;
    std::function<QByteArray()> draw;
    try {
        // The capture makes and marks the paper right here, inside the try, where the database is
        // read. The function handed to the queue has a finished paper and needs only to turn it
        // into a picture and bytes.
        draw = [printer, isLabel, copies, paper = marked(database_, paper(*printer))] {
            const MonoBitmap picture = printedPaper(paper);
            // `copies` counts for label printers alone; the other papers go out once.
            return isLabel ? tsplBytes(*printer, picture, copies) : escPosBytes(picture);
        };
    } catch (...) {
        reportFailure(std::current_exception(), u"write "_s + job);
        co_return PrintProblem::unreadable;
    }
    co_return co_await queue_.send(printer->connection, {isLabel ? PrintJob::labels : PrintJob::paper, job},
                                   std::move(draw));
}

// The job is copied into the function, as the reference may not last until the paper is made.
// Fewer than 1 copy is treated like a missing label printer: for 0 copies print() answers
// noPrinter and sends nothing.
Task<PrintAnswer> PrintingModule::printLabels(const LabelJob& job) {
    const auto printer = job.copies >= 1 ? *labelPrinter_ : std::nullopt;
    return print(
        printer, u"ZEQ labels"_s,
        [job](const PrinterConfig& printer) {
            return labelPaper({job.name, job.barcode, job.price, now(), job.unit}, printer.label);
        },
        job.copies);
}

Task<PrintAnswer> PrintingModule::openDrawer() {
    // The drawer's pulse goes through the receipt printer, so a till without one can't open its
    // drawer. The copy keeps the choice steady while the queue works.
    const auto printer = *receiptPrinter_;
    if (!printer) co_return PrintProblem::noPrinter;
    co_return co_await queue_.send(printer->connection,
                                   {PrintJob::drawerPulse, u"ZEQ drawer"_s, drawerPulse()});
}

// One fitting payment is enough: a sale paid with 5,000 by card and 1,000 in cash opens the
// drawer. A cash payment that is a deposit or comes to less than 1 doesn't count.
Task<> PrintingModule::openDrawerFor(SaleKeptEvent sale) {
    const bool isCash = std::ranges::any_of(sale.receipt.payments, [](const PaymentTender& payment) {
        return payment.kind == PaymentKind::cash && !payment.deposit && payment.amount.value >= 1;
    });
    if (isCash) co_await openDrawer();
}

// The shop is read at the call, the time when the paper is made. The printer is the one passed in,
// which needn't match the saved settings.
Task<PrintAnswer> PrintingModule::testPrinter(const PrinterConfig& printer) {
    return print(printer, jobOfTest(printer.role), [shop = sampleShop()](const PrinterConfig& printer) {
        return samplePaper(printer, shop, now());
    });
}

Task<QStringList> PrintingModule::systemPrinterNames() const {
    // The function holds its own handle to the printers and not `this`, so the worker touches no
    // member of the module.
    auto ask = [printers = queue_.printers()] { return printers->names(); };
    co_return co_await onDevice(std::move(ask));
}

Task<std::optional<PrintAnswer>> PrintingModule::tryPrinter(QString id) {
    co_return co_await runFor(tests_, tryNow(id));
}

Task<std::optional<PrintAnswer>> PrintingModule::tryNow(QString id) {
    // This pointer is good until the wait below. testPrinter() copies the printer before that, and
    // afterwards the id is looked up afresh.
    const PrinterConfig* printer = hardware_.settings()->printer(id);
    if (!printer) co_return std::nullopt;
    const PrintAnswer problem = co_await testPrinter(*printer);
    // No problem means success, hence the negation.
    hardware_.notePrinterTest(id, !problem);
    // The printer may have been removed while the sample was printing; the answer is then none, as
    // if it had been missing from the start.
    if (!hardware_.settings()->printer(id)) co_return std::nullopt;
    co_return std::optional(problem);
}

MerchantFiscalSettings PrintingModule::merchantOf(const QString& branchId) const {
    return host_.answer(MerchantSettingsQuery{{}, branchId});
}

// Without a branch record the shop has an empty name and no table. The table number stands on
// samples just for branches that sell at tables.
SampleShop PrintingModule::sampleShop() const {
    const CurrentBranch current = readCurrentBranch(database_);
    const MerchantFiscalSettings merchant = merchantOf(current.id);
    SampleShop shop{.name = current.record ? current.record->name : QString(),
                    .merchantName = merchant.merchantName,
                    .merchantTin = merchant.merchantTin,
                    .files = host_.answer(FiscalTerminalSettingsQuery{})->tillFiles()};
    if (current.record && std::ranges::count(current.record->saleModes, SaleMode::table)) shop.table = u"3"_s;
    return shop;
}

// Goes by the branch of the receipt, which may differ from the current one. If its row is missing,
// header name, address and phone stay empty.
ReceiptSheet PrintingModule::sheetOf(const ReceiptSheetQuery& query) const {
    const LocalReceipt& receipt = query.receipt;
    ReceiptSheet sheet{.receipt = receipt, .shopName = *shopName_, .record = query.record};
    if (const auto row = database_.find<MirrorBranchRow>(receipt.branchId)) {
        const Branch branch = branchFromRow(*row);
        sheet.headerName = branch.name;
        sheet.address = branch.address;
        sheet.phone = branch.phone;
    }
    const MerchantFiscalSettings merchant = merchantOf(receipt.branchId);
    sheet.merchantTin = merchant.merchantTin;
    sheet.merchantName = merchant.merchantName;
    // A debtor is named if part of the sale is on credit and the customer can still be found;
    // otherwise the name stays empty.
    if (receipt.credit > Tugriks() && receipt.customerId) {
        if (const auto member = host_.answer(MemberQuery{{}, *receipt.customerId}))
            sheet.debtor = member->name;
    }
    const auto& filed = *host_.answer(LastFiledSaleQuery{});
    // The last filing may have been replaced since. If it is A and the record names B, A is passed
    // over, and an accepted record leads to the kept receipt instead.
    const bool isReplaced = query.record && filed && query.record->receiptId != filed->receiptId;
    if (filed && filed->key == receipt.id && !isReplaced) {
        sheet.filing = *filed;
    } else if (query.record && query.record->state == FiscalReceiptState::accepted) {
        // The kept receipt has to carry the record's id as well. With no match the sheet has no
        // filing, and its figures come from the record or the sale.
        auto kept = host_.answer(FiledReceiptQuery{{}, receipt.id});
        if (kept && kept->receiptId == query.record->receiptId) sheet.filing = std::move(kept);
    }
    return sheet;
}

}  // namespace zeq
