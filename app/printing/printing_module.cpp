#include "app/printing/printing_module.h"

#include "app/admin/branch_reader.h"
#include "app/core/literals.h"
#include "app/fiscal/merchant.h"
#include "app/members/member.h"
#include "app/printing/filed_receipt.h"
#include "app/printing/paper_mark.h"
#include "app/printing/printer_bytes.h"
#include "app/printing/receipt_paper.h"

namespace zeq {

namespace {

std::optional<PrinterConfig> printerFor(const HardwareSettings& settings, PrinterRole role) {
    const PrinterConfig* printer = settings.printerFor(role);
    return printer ? std::optional(*printer) : std::nullopt;
}

QString jobOfTest(PrinterRole role) {
    if (role == PrinterRole::kitchen) return u"ZEQ kitchen test"_s;
    return role == PrinterRole::label ? u"ZEQ label test"_s : u"ZEQ test"_s;
}

}  // namespace

PrintingModule::PrintingModule(Database& database, const Host& host, Hardware& hardware,
                               const Observable<QString>& shopName, std::shared_ptr<RawPrinters> printers)
    : database_(database),
      host_(host),
      hardware_(hardware),
      shopName_(shopName),
      queue_(std::move(printers)),
      printers_([this] { return hardware_.settings()->printers; }, hardware.settings()),
      receiptPrinter_([this] { return printerFor(*hardware_.settings(), PrinterRole::receipt); },
                      hardware.settings()),
      labelPrinter_([this] { return printerFor(*hardware_.settings(), PrinterRole::label); },
                    hardware.settings()) {}

TillModule PrintingModule::module() {
    return {.id = u"printing"_s,
            .needs = {u"settings"_s},
            .handlers = {
                answers<PrintersQuery>([this](auto&) -> auto& { return printers_; }),
                answers<ReceiptPrinterQuery>([this](auto&) -> auto& { return receiptPrinter_; }),
                answers<LabelPrinterQuery>([this](auto&) -> auto& { return labelPrinter_; }),
                answers<ReceiptSheetQuery>([this](auto& query) { return sheetOf(query); }),
                carriesOut<PrintCommand>([this](auto command) { return print(std::move(command.document)); }),
                carriesOut<PrintLabelsCommand>([this](auto command) { return printLabels(command.job); }),
                carriesOut<PrintRawCommand>([this](auto command) {
                    const PrinterConfig* printer = hardware_.settings()->printer(command.printerId);
                    return send(printer ? std::optional(*printer) : std::nullopt, command.jobName,
                                [bytes = command.bytes](auto&) { return bytes; });
                }),
                carriesOut<OpenCashDrawerCommand>([this](auto) { return openDrawer(); }),
                hears<SaleKeptEvent>([this](SaleKeptEvent sale) { return openDrawerFor(std::move(sale)); }),
                carriesOut<TestPrintCommand>([this](auto command) { return testPrinter(command.printer); }),
                carriesOut<PrintReceiptCommand>([this](auto command) {
                    const QString number = command.sheet.receipt.number;
                    return print({number, [data = receiptPrintData(command.sheet)](const PaperRoll& roll) {
                                      return receiptPaper(data, roll);
                                  }});
                }),
            }};
}

// Nothing is drawn for a printer that can't be reached anyway.
Task<bool> PrintingModule::send(std::optional<PrinterConfig> printer, QString job, BytesOf bytes) {
    if (!printer || !isUsable(printer->connection)) co_return false;
    QByteArray content;
    try {
        content = bytes(*printer);
    } catch (...) {
        reportFailure(std::current_exception(), u"draw "_s + job);
        co_return false;
    }
    co_return co_await queue_.send(printer->connection, job, content);
}

Task<bool> PrintingModule::print(PrintDocument document) {
    const QString job = u"ZEQ "_s + document.title;
    return send(*receiptPrinter_, job,
                [this, paper = std::move(document.paper)](const PrinterConfig& printer) {
                    return escPosBytes(printedPaper(marked(database_, paper(printer.roll))));
                });
}

Task<bool> PrintingModule::printLabels(const LabelJob& job) {
    const auto printer = job.copies >= 1 ? *labelPrinter_ : std::nullopt;
    return send(printer, u"ZEQ labels"_s, [this, job](const PrinterConfig& printer) {
        const Paper paper = labelPaper({job.name, job.barcode, job.price, now()}, printer.label);
        return tsplBytes(printer, printedPaper(marked(database_, paper)), job.copies);
    });
}

Task<bool> PrintingModule::openDrawer() {
    return send(*receiptPrinter_, u"ZEQ drawer"_s, [](auto&) { return drawerPulse(); });
}

static Task<> askForDrawer(const Host& host) {
    co_await host.carryOut(OpenCashDrawerCommand());
}

void openCashDrawer(const Host& host) {
    background(u"open the drawer"_s, askForDrawer(host));
}

Task<> PrintingModule::openDrawerFor(SaleKeptEvent sale) {
    const bool isCash = std::ranges::any_of(sale.receipt.payments, [](const PaymentTender& payment) {
        return payment.kind == PaymentKind::cash && !payment.deposit && payment.amount.value >= 1;
    });
    if (isCash) co_await openDrawer();
}

Task<bool> PrintingModule::testPrinter(const PrinterConfig& printer) {
    return send(printer, jobOfTest(printer.role), [shop = sampleShop()](const PrinterConfig& printer) {
        const MonoBitmap picture = printedPaper(samplePaper(printer, shop, now()));
        return printer.role == PrinterRole::label ? tsplBytes(printer, picture, 1) : escPosBytes(picture);
    });
}

Task<QStringList> PrintingModule::systemPrinterNames() const {
    auto ask = [printers = queue_.printers()] { return printers->names(); };
    co_return co_await onWorker(std::move(ask));
}

Task<std::optional<bool>> PrintingModule::tryPrinter(QString id) {
    co_return co_await runFor(tests_, tryNow(id));
}

Task<std::optional<bool>> PrintingModule::tryNow(QString id) {
    const PrinterConfig* printer = hardware_.settings()->printer(id);
    if (!printer) co_return std::nullopt;
    const bool printed = co_await testPrinter(*printer);
    hardware_.notePrinterTest(id, printed);
    if (!hardware_.settings()->printer(id)) co_return std::nullopt;
    co_return printed;
}

MerchantFiscalSettings PrintingModule::merchantOf(const QString& branchId) const {
    return host_.answer(MerchantSettingsQuery{{}, branchId});
}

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

ReceiptSheet PrintingModule::sheetOf(const ReceiptSheetQuery& query) const {
    const LocalReceipt& receipt = query.receipt;
    ReceiptSheet sheet{.receipt = receipt, .shopName = *shopName_, .record = query.record};
    if (const auto row = database_.find<MirrorBranchRow>(receipt.branchId)) {
        const Branch branch = branchFromRow(*row);
        sheet.headerName = branch.name;
        sheet.address = branch.address;
        sheet.phone = branch.phone;
    }
    sheet.merchantTin = merchantOf(receipt.branchId).merchantTin;
    if (receipt.credit > Tugriks() && receipt.customerId) {
        if (const auto member = host_.answer(MemberQuery{{}, *receipt.customerId}))
            sheet.debtor = member->name;
    }
    const auto& filed = *host_.answer(LastFiledSaleQuery{});
    if (filed && filed->key == receipt.id) sheet.filing = printedFiling(*filed, receipt);
    return sheet;
}

}  // namespace zeq
