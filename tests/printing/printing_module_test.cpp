/*
 * Sends print and drawer commands through the host and checks what arrives at the printer.
 * PrintingTill puts folders in the place of the system's print queues, so a finished job is a
 * numbered file that can be listed and read back. The queue itself is tested with printers that
 * are slow or stuck, to show that jobs to one printer take turns while stuck printers leave the
 * shared workers free. The rest covers what surrounds a job: the sheet a receipt is printed from,
 * the state shown while it prints, copies, and the drawer that opens on a cash sale.
 */
#include "app/printing/printing_module.h"

#include <gtest/gtest.h>
#include <QSemaphore>
#include <QThread>

#include "app/core/host.h"
#include "app/core/workers.h"
#include "app/database/rows/bookings.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/merchant.h"
#include "app/printing/kitchen_paper.h"
#include "app/printing/paper_prints.h"
#include "app/printing/printer_bytes.h"
#include "app/printing/sale_receipt_print.h"
#include "tests/printing/papers.h"
#include "tests/printing/played_printer.h"
#include "tests/support/flow.h"

using namespace zeq;

namespace {

// A till with only the modules that printing asks. The order of the members matters: the folder
// comes first because hardware and the printers take paths in it, and printing comes last because
// it is built from the members above it. The handlers capture this and hand out references to
// filing and filed, so a test that sets filed changes what the next question is answered.
struct PrintingTill {
    QTemporaryDir folder;
    Database database{u":memory:"_s};
    Hardware hardware{folder.path()};
    Observable<QString> shopName{u"Номин"_s};
    Observable<std::optional<FiledReceipt>> filed;
    Live<FiscalTerminalSettings> filing{database, loadFiscalTerminalSettings};
    Host host;
    PrintingModule printing{database, host, hardware, shopName,
                            std::make_shared<FolderPrinters>(folder.filePath(u"queues"_s))};

    PrintingTill() {
        // Makes the one queue that exists. A printer with another queue name, such as "unplugged",
        // is answered with PrintProblem::away.
        QDir(folder.path()).mkpath(u"queues/EPSON"_s);
        host.start(
            {printing.module(),
             {.id = u"settings"_s},
             {.id = u"fiscal"_s,
              .handlers = {answers<FiledReceiptQuery>([](auto&) { return std::optional<FiledReceipt>(); }),
                           answers<MerchantSettingsQuery>([](auto&) { return MerchantFiscalSettings(); }),
                           answers<FiscalTerminalSettingsQuery>([this](auto&) -> auto& { return filing; }),
                           answers<LastFiledSaleQuery>([this](auto&) -> auto& { return filed; })}}});
    }
    void addPrinter(PrinterRole role, PrinterConnection connection) {
        // The id follows from the role, so adding a role a second time puts a printer with the
        // same id. ALateAnswerDoesntTouchTheNextReceipt uses this to move the receipt printer to
        // another queue.
        hardware.putPrinter(
            {.id = wireText(role), .name = labelOf(role), .role = role, .connection = connection});
    }
    QStringList jobs() const {
        return QDir(folder.filePath(u"queues/EPSON"_s)).entryList(QDir::Files, QDir::Name);
    }
    QByteArray job(const QString& name) const {
        // The result of read is dereferenced unchecked, so the name must be that of a job already
        // in the folder.
        return *DeviceFile(folder.filePath(u"queues/EPSON/"_s + name)).read();
    }
    // Blocks until the command is answered. An empty answer means the job went out, which is why
    // success is tested with EXPECT_FALSE.
    template <class Command>
    PrintAnswer carryOut(Command command) {
        return waitFor(host.carryOut(std::move(command)));
    }
};

}  // namespace

TEST(Printing, NothingIsSentWithoutAPrinter) {
    PrintingTill till;
    bool drawn = false;
    PrintCommand command{{}, u"0001"_s, [&](const PaperRoll&) {
                             drawn = true;
                             return Paper{};
                         }};
    EXPECT_EQ(till.carryOut(command), PrintProblem::noPrinter);
    EXPECT_EQ(till.carryOut(OpenCashDrawerCommand{}), PrintProblem::noPrinter);
    till.addPrinter(PrinterRole::receipt, SystemPrinter{u"unplugged"_s});
    EXPECT_EQ(till.carryOut(OpenCashDrawerCommand{}), PrintProblem::away);
    // An id that no printer has is a refusal of its own, even though a receipt printer is set up
    // by now.
    command.printerId = u"gone"_s;
    EXPECT_EQ(till.carryOut(command), PrintProblem::noPrinter) << "it isn't printed elsewhere";
    // The paper is drawn only once a printer is found, since its roll decides the drawing; both
    // refusals come before that.
    EXPECT_FALSE(drawn);
}

TEST(Printing, EachJobReachesItsPrinterUnderItsName) {
    PrintingTill till;
    till.addPrinter(PrinterRole::receipt, SystemPrinter{u"EPSON"_s});
    till.addPrinter(PrinterRole::label, SystemPrinter{u"EPSON"_s});
    till.addPrinter(PrinterRole::kitchen, SystemPrinter{u"EPSON"_s});
    const LabelJob labels{u"Тараг"_s, u"487000000001"_s, Tugriks(4500), 3};

    EXPECT_FALSE(till.carryOut(OpenCashDrawerCommand{}));
    EXPECT_FALSE(till.carryOut(PrintLabelsCommand{{}, labels}));
    // Zero copies are refused before anything is queued: the next file below is number 0003.
    EXPECT_TRUE(till.carryOut(PrintLabelsCommand{{}, {.copies = 0}}));
    // The tests run in the order in which the printers were added, receipt, label, kitchen, and
    // the expected names 0003 to 0005 follow it.
    for (const PrinterConfig& printer : till.hardware.settings()->printers)
        EXPECT_FALSE(till.carryOut(TestPrintCommand{{}, printer}));
    const auto sheet = soldSheet({soldLine(u"tea"_s, u"Цай"_s, 5000)});
    EXPECT_FALSE(till.carryOut(PrintReceiptCommand{{}, sheet}));

    EXPECT_EQ(till.jobs(), (QStringList{u"0001 ZEQ drawer.bin"_s, u"0002 ZEQ labels.bin"_s,
                                        u"0003 ZEQ test.bin"_s, u"0004 ZEQ label test.bin"_s,
                                        u"0005 ZEQ kitchen test.bin"_s, u"0006 ZEQ 0042.bin"_s}));
    EXPECT_EQ(till.job(u"0001 ZEQ drawer.bin"_s), drawerPulse());
    // Three copies are one job whose last command carries the count, not three jobs.
    EXPECT_TRUE(till.job(u"0002 ZEQ labels.bin"_s).endsWith("PRINT 3,1\r\n"));
    EXPECT_TRUE(till.job(u"0006 ZEQ 0042.bin"_s).startsWith("\x1b@\x1dv0"));
}

TEST(Printing, EachPaperTakesTheSameRoadToItsPrinter) {
    PrintingTill till;
    PlayedPrinter printer;
    till.addPrinter(PrinterRole::kitchen, printer.address());
    const PrintCommand ticket{
        {}, u"kitchen 1"_s, [](const PaperRoll& roll) { return kitchenPaper({}, roll); }, u"kitchen"_s};
    EXPECT_FALSE(till.carryOut(ticket));
    EXPECT_EQ(printer.papers.size(), 1u);
    // The same command now fails because the printer reports an empty roll, so the printer's own
    // state reaches the answer and not just whether it could be connected to.
    printer.roll = 0;
    EXPECT_EQ(till.carryOut(ticket), PrintProblem::noPaper);
}

TEST(Printing, JobsToOnePrinterWaitForEachOther) {
    // Two jobs at once: whole, one after the other.
    struct SlowPrinters : RawPrinters {
        QStringList names() override { return {}; }
        std::optional<PrintProblem> send(const QString&, const QString&, const QByteArray& bytes) override {
            for (const char byte : bytes) {
                log += byte;
                // Four bytes take about 20 ms, long enough for a second job to mix its bytes in if
                // the queue let it start, which would leave something like "abab" in the log.
                QThread::msleep(5);
            }
            return {};
        }
        QByteArray log;
    };
    const auto printers = std::make_shared<SlowPrinters>();
    PrintQueue queue(printers);
    std::vector<Task<PrintAnswer>> jobs;
    jobs.push_back(queue.send(SystemPrinter{u"EPSON"_s}, {.name = u"a"_s, .bytes = "aaaa"}));
    jobs.push_back(queue.send(SystemPrinter{u"EPSON"_s}, {.name = u"b"_s, .bytes = "bbbb"}));
    // Two empty answers, one success for each job.
    EXPECT_EQ(waitFor(together(std::move(jobs))), std::vector<PrintAnswer>(2));
    EXPECT_EQ(printers->log, "aaaabbbb");
}

TEST(Printing, PrintersThatAreAwayHoldUpNothingElse) {
    struct StuckPrinters : RawPrinters {
        QStringList names() override { return {}; }
        std::optional<PrintProblem> send(const QString&, const QString&, const QByteArray&) override {
            // The semaphore starts at zero, so each send holds its thread until the test releases
            // it.
            plug.acquire();
            return PrintProblem::away;
        }
        QSemaphore plug;
    };
    // One stuck job for each thread of the shared pool. If printing ran there, no thread would be
    // left for the sign-in below.
    const int count = workers().maxThreadCount();
    const auto printers = std::make_shared<StuckPrinters>();
    PrintQueue queue(printers);
    Flows jobs;
    for (int printer = 0; printer < count; ++printer) {
        // The queue and the name are parameters, not captures: a coroutine keeps its parameters in
        // its own frame, while captures would die with this lambda at the end of the round.
        const auto send = [](PrintQueue& queue, QString name) -> Task<> {
            co_await queue.send(SystemPrinter{name}, {.name = u"ticket"_s, .bytes = "a"});
        };
        // Each job has a printer name of its own, as jobs to one printer would wait for each other
        // and only one would be stuck.
        jobs.start(send(queue, QString::number(printer)));
    }
    settle();
    bool isLetIn = false;
    const auto signIn = [](bool& isLetIn) -> Task<> { isLetIn = co_await onWorker([] { return true; }); };
    jobs.start(signIn(isLetIn));
    // A limit, so that a sign-in that never gets a thread ends as a failed check and not as an
    // endless wait.
    const QDeadlineTimer aWhile(3s);
    until([&] { return isLetIn || aWhile.hasExpired(); });
    EXPECT_TRUE(isLetIn);
    // One permit for each stuck send. They must all be over before the queue, which they hold by
    // reference, is destroyed.
    printers->plug.release(count);
    until([&] { return !jobs.anyRunning(); });
}

TEST(Printing, ReceiptsNameTheirBranch) {
    PrintingTill till;
    till.database.put(MirrorBranchRow{.id = u"branch"_s,
                                      .name = u"Төв салбар"_s,
                                      .addressLine1 = u"Сөүлийн гудамж 3"_s,
                                      .phone = u"7700"_s});
    // The receipt carries only the id of its branch; name, address and phone have to come from the
    // row put above, and the shop's name from shopName.
    const auto sheet = till.host.answer(ReceiptSheetQuery{{}, {.branchId = u"branch"_s}});
    EXPECT_EQ(QStringList({sheet.shopName, sheet.headerName, sheet.address, sheet.phone}),
              (QStringList{u"Номин"_s, u"Төв салбар"_s, u"Сөүлийн гудамж 3"_s, u"7700"_s}));
}

TEST(Printing, AReceiptThatWasReplacedIsNotPrintedAgain) {
    PrintingTill till;
    till.filed.set(FiledReceipt{.key = u"sale"_s, .receiptId = u"first"_s});
    const LocalReceipt sale{.id = u"sale"_s};
    // Without a record, a matching sale key is enough to give the filing.
    EXPECT_TRUE(till.host.answer(ReceiptSheetQuery{{}, sale}).filing);
    FiscalReceipt record{.state = FiscalReceiptState::accepted, .receiptId = u"first"_s};
    EXPECT_TRUE(till.host.answer(ReceiptSheetQuery{{}, sale, record}).filing);
    // The record now names another receipt than the filing does, so the filing is out of date and
    // its code must not be printed.
    record.receiptId = u"for an organisation"_s;
    EXPECT_FALSE(till.host.answer(ReceiptSheetQuery{{}, sale, record}).filing);
}

TEST(SaleReceiptPrint, ALateAnswerDoesntTouchTheNextReceipt) {
    PrintingTill till;
    SaleReceiptPrint print(till.host);
    LocalReceipt first = soldSheet({soldLine(u"tea"_s, u"Цай"_s, 5000)}).receipt;
    print.show(first, {});
    EXPECT_EQ(*print.state(), ReceiptPrintState::noPrinter);

    till.addPrinter(PrinterRole::receipt, SystemPrinter{u"unplugged"_s});
    // This job is bound to fail, as its queue doesn't exist, and its answer is still out when the
    // second receipt is shown. If that answer counted, the state would end as a failure instead of
    // printed.
    print.printAgain();
    EXPECT_EQ(*print.state(), ReceiptPrintState::printing);
    till.addPrinter(PrinterRole::receipt, SystemPrinter{u"EPSON"_s});
    LocalReceipt second = first;
    second.id = u"second"_s;
    second.number = u"0043"_s;
    print.show(second, {});
    until([&] { return *print.state() != ReceiptPrintState::printing; });
    EXPECT_EQ(*print.state(), ReceiptPrintState::printed);
    // Showing the same receipt again must not print it again; settle gives a stray job time to
    // appear before the files are counted.
    print.show(second, {});
    settle();
    EXPECT_EQ(till.jobs(), QStringList{u"0001 ZEQ 0043.bin"_s}) << "each receipt prints once by itself";
}

TEST(PaperPrints, CopiesGoToTheReceiptPrinter) {
    PrintingTill till;
    till.addPrinter(PrinterRole::receipt, SystemPrinter{u"EPSON"_s});
    const LocalReceipt receipt = soldSheet({soldLine(u"tea"_s, u"Цай"_s, 5000)}).receipt;
    const PrintedAgain printed = waitFor(printReceiptAgain(till.host, receipt, {}));
    EXPECT_FALSE(printed.problem);
    EXPECT_TRUE(printed.isCopy);
    EXPECT_EQ(till.jobs(), QStringList{u"0001 ZEQ 0042.bin"_s});
}

TEST(Printing, CashSalesOpenTheDrawer) {
    PrintingTill till;
    till.addPrinter(PrinterRole::receipt, SystemPrinter{u"EPSON"_s});
    SaleKeptEvent sale{{}, soldSheet({soldLine(u"tea"_s, u"Цай"_s, 5000)}).receipt, {}};
    till.host.publish(sale);
    until([&] { return till.jobs().size() == 1; });
    EXPECT_EQ(till.jobs(), QStringList{u"0001 ZEQ drawer.bin"_s});
    sale.receipt.payments[0].kind = PaymentKind::card;
    till.host.publish(sale);
    // Nothing is expected to happen here, so there is no condition to wait for, only time for a
    // wrong second pulse to arrive.
    settle();
    EXPECT_EQ(till.jobs().size(), 1);
}
