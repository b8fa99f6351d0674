/*
 * Lets two tills share one network printer for an evening: after each sale its receipt is printed
 * while the other till's ticket comes to the same printer. Papers are told apart by their number
 * of black dots. The test draws each receipt once more from its sale, counts its dots, and expects
 * the papers that came out to give the same counts in the order of the sales.
 */
#include "app/fiscal/sale_receipt_state.h"
#include "app/printing/hardware_module.h"
#include "app/printing/print_queue.h"
#include "app/printing/printer_bytes.h"
#include "app/printing/receipt_paper.h"
#include "app/receipts/receipt_copy.h"
#include "tests/printing/papers.h"
#include "tests/printing/played_printer.h"
#include "tests/receipts/returning_till.h"

namespace zeq {
namespace {

/// An evening at one network printer, which the kitchen's till uses, too.
class BusyPrinter : public ReturningTill {
  protected:
    PlayedPrinter printer;
    PrintQueue otherTill{printersIn(u"none"_s)};

    static int blackOf(const Paper& paper) {
        int black = 0;
        for (const char byte : printedPaper(paper).bytes)
            black += std::popcount(uchar(byte));
        return black;
    }
    /// The receipt itself, with its code.
    int receiptOf(const LocalReceipt& sale) {
        const FiscalReceipt record = withFilings(fiscalReceiptFor(sale, FiscalReceiptState::notFiled),
                                                 till->host().answer(FilingsOfSaleQuery{{}, sale.id}));
        const ReceiptSheet sheet = till->host().answer(ReceiptSheetQuery{{}, sale, record});
        EXPECT_TRUE(sheet.filing);
        return blackOf(receiptPaper(receiptPrintData(sheet), {}));
    }
    // A row of 576 dots takes 72 bytes, and one dot is set in each of the first rows, so ticket 3
    // has exactly 3 black dots.
    Task<PrintAnswer> ticket(int number) {
        MonoBitmap picture{576, 200, QByteArray(72 * 200, '\0')};
        for (int dot = 0; dot < number; ++dot)
            picture.bytes[dot * 72] = '\x80';
        return otherTill.send(printer.address(), {PrintJob::paper, u"ticket"_s, escPosBytes(picture)});
    }
};

TEST_F(BusyPrinter, GivesEverySaleItsReceiptWholeAndInOrder) {
    till->devices().hardware().putPrinter(
        {.id = u"bills"_s, .name = u"Касс"_s, .connection = printer.address()});
    std::vector<int> receipts;
    constexpr int sales = 5, spoilt = 3;
    for (int number = 1; number <= sales; ++number) {
        SCOPED_TRACE(number);
        add(u"Кола 0.5 л", number * 1000);
        const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
        Started other(ticket(number));
        if (number == spoilt) {
            EXPECT_FALSE(waitFor(other.answer()));
            // Nothing else may be under way when the short roll goes in, or it would run out on
            // another paper than the receipt.
            until([&] { return !till->host().answer(IsPrintingQuery{}); });
            printer.roll = 300;
            EXPECT_TRUE(waitFor(printAgain(till->host(), sale)).problem);
            printer.putNewRoll();
        }
        const PrintedAgain printed = waitFor(printAgain(till->host(), sale));
        EXPECT_FALSE(printed.problem);
        EXPECT_FALSE(printed.isCopy);
        if (number != spoilt) EXPECT_FALSE(waitFor(other.answer()));
        receipts.push_back(receiptOf(sale));
    }
    const DrawerDayClose day = till->drawer().closeOf({});
    EXPECT_FALSE(waitFor(till->drawer().print(day)));
    // The receipts are asked for six times in all, but the drawer opens once for each sale.
    EXPECT_EQ(printer.drawerPulses, sales);
    EXPECT_EQ(printer.letters, 0);
    // The spoilt one may come to its end on the new roll.
    std::vector<int> whole;
    for (const int black : printer.papers) {
        // Tickets have 1 to 5 black dots and drop out here, and so does the paper of the day's
        // close.
        if (black > sales && std::ranges::find(receipts, black) != receipts.end()) whole.push_back(black);
    }
    // Only neighbours are joined, so a receipt that came out of its turn still fails the
    // comparison.
    whole.erase(std::ranges::unique(whole).begin(), whole.end());
    EXPECT_EQ(whole, receipts);
}

}  // namespace
}  // namespace zeq
