/*
 * Makes returns and corrections, starts the till again and checks what the notices then tell. The
 * changes are made without any page, so nobody has seen them when the till opens; ReturnNotices is
 * then put on an empty page, and the tests read the notices from that page's layer. One test takes
 * the offer to print and waits for paper, the other compares the words for cash with those for
 * money by phone.
 */
#include "app/fiscal/fiscal_module.h"
#include "app/kit/overlays/layer.h"
#include "app/printing/hardware_module.h"
#include "app/printing/printing.h"
#include "app/receipts/ui/return_notices.h"
#include "tests/kit/shown_stage.h"
#include "tests/printing/played_printer.h"
#include "tests/receipts/returning_till.h"

namespace zeq {
namespace {

using PapersAfterStart = PagesOf<ReturningTill>;

// Both take the place of the paper that the customer has, and the power fails before they are printed.
TEST_F(PapersAfterStart, NewReceiptsForReturnsAndCorrectionsArePrintedAtAPress) {
    const auto sellTwo = [&] {
        add(u"Кола 0.5 л", 2000);
        return sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    };
    const LocalReceipt returned = sellTwo(), corrected = sellTwo();
    // Quantities are in thousandths: one piece of the two goes back, so something stays that needs
    // a new receipt.
    EXPECT_EQ(refusalOf(request(returned, {{0, Thousandths(1000)}})), QString());
    const ReceiptBuyer buyer{u"37900846788"_s, u"Байгууллага"_s, {}, true};
    const CorrectReceiptCommand correct{{}, CorrectionKind::organisation, corrected, buyer};
    EXPECT_TRUE(std::holds_alternative<CorrectedReceipt>(waitFor(till->host().carryOut(correct))));

    openTill();
    signIn();
    PlayedPrinter printer;
    till->devices().hardware().putPrinter(
        {.id = u"bills"_s, .name = u"Касс"_s, .connection = printer.address()});
    auto* page = new QWidget;
    open(page);
    new ReturnNotices(till->host(), page);
    const auto& notices = layerOf(page).notices();
    for (const LocalReceipt& sale : {returned, corrected}) {
        SCOPED_TRACE(sale.number.toStdString());
        // Looks through the list anew at each call, because notices come and go while the test
        // waits. A notice without an offer doesn't count, even if it names the sale.
        const auto noticeOfSale = [&] {
            return std::ranges::find_if(*notices, [&](const Notice& notice) {
                return notice.offer && notice.text.contains(u"№"_s + sale.number);
            });
        };
        until([&] { return noticeOfSale() != notices->end(); }, u"told"_s);
        const size_t before = printer.papers.size();
        // The offer is copied out first: taking it can change the list, and with it the notice
        // that the iterator points to.
        const auto offer = noticeOfSale()->offer;
        offer->take();
        // A grown number of papers alone could be seen while the job still runs, so the queue has
        // to be idle, too.
        until([&] { return printer.papers.size() > before && !till->host().answer(IsPrintingQuery{}); });
        until([&] { return noticeOfSale() == notices->end(); }, u"over"_s);
    }
}

// Money by phone has a place of its own where somebody says that it went.
TEST_F(PapersAfterStart, OnlyMoneyOutOfTheDrawerIsAskedAfter) {
    add(u"Кола 0.5 л", 1000);
    const LocalReceipt byPhone = sell({.tenders = {arrived(PaymentKind::qpay, price().due)}});
    add(u"Кола 0.5 л", 1000);
    const LocalReceipt inCash = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    for (const LocalReceipt& sale : {byPhone, inCash})
        EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());

    openTill();
    signIn();
    auto* page = new QWidget;
    open(page);
    new ReturnNotices(till->host(), page);
    const auto& notices = layerOf(page).notices();
    // The notice is found by the number of the return, not of the sale. Both notices can stand
    // there at once, so each text is picked by its own number.
    const auto told = [&](const LocalReceipt& sale) {
        const QString number = returnsOf(sale).front().number;
        const auto isOfSale = [&](const Notice& notice) { return notice.text.contains(number); };
        until([&] { return std::ranges::any_of(*notices, isOfSale); });
        return std::ranges::find_if(*notices, isOfSale)->text;
    };
    EXPECT_TRUE(told(inCash).contains(u"Мөнгө өгсөн эсэхээ"_s));
    EXPECT_FALSE(told(byPhone).contains(u"Мөнгө өгсөн эсэхээ"_s));
}

}  // namespace
}  // namespace zeq
