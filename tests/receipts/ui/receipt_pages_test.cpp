/*
 * Drives the pages of receipts, returns and payments as a cashier would, by presses, keys and
 * scans, against a till with a played tax service and printers. Most tests sell something, set a
 * fault at the tax service or in the database, go through a window, and then look at what was
 * kept: the returns of the sale, the receipts in force, the state of payment requests. Faults have
 * to be set before the press that sends the request. Where a test starts the till again, the
 * window goes first and is opened anew afterwards.
 */
#include "app/database/database.h"
#include "app/fiscal/filed_receipt.h"
#include "app/fiscal/ui/unanswered_receipt.h"
#include "app/kit/input/idle_lock.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/pill.h"
#include "app/kit/overlays/layer.h"
#include "app/printing/hardware_module.h"
#include "app/receipts/receipt_copy.h"
#include "app/receipts/ui/payments_page.h"
#include "app/receipts/ui/receipt_inspector.h"
#include "app/receipts/ui/receipts_page.h"
#include "app/receipts/ui/refund_pill.h"
#include "app/receipts/ui/return_sale_picker.h"
#include "app/receipts/ui/returns_page.h"
#include "app/receipts/ui/unfinished_returns.h"
#include "app/receipts/ui/unprinted_receipts.h"
#include "tests/kit/shown_stage.h"
#include "tests/printing/papers.h"
#include "tests/printing/played_printer.h"
#include "tests/receipts/returning_till.h"
#include "tests/support/pictures.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

class ReceiptPages : public PagesOf<ReturningTill> {
  protected:
    // Quantities are in thousandths: 3000 is three pieces, 1350 is 1.35 of a weighed good. The
    // price is asked for only after all goods are in the order. A QR kind is paid with money that
    // has already arrived, any other kind with a plain tender of the whole sum.
    LocalReceipt sold(const std::vector<std::pair<const char16_t*, qint64>>& goods, PaymentKind kind) {
        for (const auto& [name, quantity] : goods)
            add(name, quantity);
        const Tugriks due = price().due;
        return sell({.tenders = {isQrPayment(kind) ? arrived(kind, due) : tender(kind, due)}});
    }
    /// Of one piece, for the first reason; it only has to be confirmed.
    void beginReturn() {
        open(new ReceiptsPage(till->host()));
        waitToSee(u"receipt-return"_s);
        window->press(u"receipt-return"_s);
        waitToSee(u"return-sheet"_s);
        // No field is pressed before this, so the sheet has to open with the cursor in the
        // quantity of the first line.
        type(u"1"_s);
        window->press(u"return-reason-pick-0"_s);
    }
    void picture(const QString& name) { keepPictures(u"receipts-"_s + name, window->stage, window->theme); }
};

TEST_F(ReceiptPages, AReturnFromTheReceiptToTheLists) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 3000}, {u"Алим", 1350}}, PaymentKind::cash);
    sold({{u"Багет", 1000}}, PaymentKind::qpay);
    // This request belongs to no sale. It waits until the payments page is opened at the end of
    // the test.
    till->host().write(TakePaymentChange{{}, method(PaymentKind::storepay), Tugriks(45'000)});
    open(new ReceiptsPage(till->host()));
    waitToSee(u"receipt-return"_s);
    type(u"0001"_s);
    // Only the first sale has a second line, so this line shows that the search has moved the
    // inspector away from the later sale, which has a single one.
    until([&] { return window->spot(u"receipt-line-1"_s); });
    settle();
    picture(u"list"_s);

    window->press(u"receipt-return"_s);
    waitToSee(u"return-sheet"_s);
    // Without a reason nothing comes back, and nothing typed is lost.
    type(u"1"_s);
    window->press(u"return-save"_s);
    settle();
    EXPECT_TRUE(returnsOf(sale).empty());
    picture(u"return"_s);
    const auto isStock = [&] {
        // Looked up anew at each call rather than kept, so it tells the state of the box that is
        // on the sheet now.
        return dynamic_cast<const Control*>(window->spot(u"return-restock-0"_s).widget)->isChecked();
    };
    window->press(u"return-reason-pick-0"_s);
    EXPECT_FALSE(isStock()) << "what is broken can't be sold again";
    // From this press on the choice is the cashier's: another reason may no longer change it,
    // while before it the first reason cleared the box by itself.
    window->press(u"return-restock-0"_s);
    window->press(u"return-reason-pick-2"_s);
    EXPECT_TRUE(isStock()) << "somebody has decided";
    window->press(u"return-reason-pick-1"_s);
    window->press(u"return-save"_s);
    waitToGo(u"return-sheet"_s);
    const auto returns = returnsOf(sale);
    ASSERT_EQ(returns.size(), 1u);
    EXPECT_EQ(returns[0].reason, u"Буруу бараа");
    // One of the three pieces at 2500 comes back; the apples stay with the customer and add
    // nothing.
    EXPECT_EQ(returns[0].amount(), Tugriks(2500));
    EXPECT_EQ(returns[0].refunds.at(0).amount, Tugriks(2500));
    // Rows are painted parts of one widget, not widgets of their own, so the text is read from the
    // part that the spot names. A row that isn't there gives an empty text, and the wait goes on.
    const auto rowText = [&] {
        const Spot row = window->spot(u"receipts-row-"_s + sale.id);
        return row ? dynamic_cast<PaintedParts*>(row.widget)->part(row.part).name : QString();
    };
    until([&] { return rowText().contains(u"хэсэгчлэн буцаасан"_s); });
    picture(u"returned"_s);

    open(new ReturnsPage(till->host()));
    waitToSee(u"return-detail-line-0"_s);
    picture(u"returns"_s);
    window->press(u"returns-new"_s);
    waitToSee(u"return-pick-search"_s);
    picture(u"pick"_s);
    // One match and Enter: that sale.
    type(u"0002"_s);
    window->key(Qt::Key_Return);
    waitToSee(u"return-sheet"_s);
    window->press(u"return-all"_s);
    window->press(u"return-reason-pick-0"_s);
    window->press(u"return-save"_s);
    // The money of a QPay sale goes back by hand: nobody forgets it.
    waitToSee(u"payment-request-later"_s);
    picture(u"send-back"_s);
    window->press(u"payment-request-later"_s);
    waitToGo(u"payment-request-later"_s);
    waitToGo(u"return-pick"_s);
    EXPECT_FALSE(window->spot(u"return-sheet"_s)) << "Enter has opened it twice";
    EXPECT_EQ(SaleReturns(till->database()).finishedCount(), 2);

    open(new PaymentsPage(till->host()));
    waitToSee(u"payment-check"_s);
    picture(u"payments"_s);
    window->press(u"payment-check"_s);
    waitToSee(u"payment-request-yes"_s);
    picture(u"question"_s);
    // Counted while the question is still open. The key has to settle one request and no more: the
    // wait ends only when the list is shorter by exactly one.
    const size_t waiting = till->host().answer(WaitingPaymentsQuery{})->size();
    window->key(Qt::Key_F12);
    until([&] { return till->host().answer(WaitingPaymentsQuery{})->size() + 1 == waiting; });
}

// A slow printer: the next receipt is looked at before the last one has come out.
TEST_F(ReceiptPages, OnlyWhatWasPrintedIsNoLongerMissing) {
    const LocalReceipt printed = sold({{u"Багет", 1000}}, PaymentKind::cash);
    const LocalReceipt missing = sold({{u"Багет", 1000}}, PaymentKind::cash);
    PlayedPrinter printer;
    // Without paper, and without a word about it, the printer leaves the job of the first receipt
    // under way. That gives the inspector time to go on to the other receipt before the new roll
    // lets the paper out.
    printer.roll = 0;
    printer.tellsPaper = false;
    till->devices().hardware().putPrinter(
        {.id = u"bills"_s, .name = u"Касс"_s, .connection = printer.address()});
    auto* inspector = new ReceiptInspector(till->host(), ScreenLayout::wide);
    open(inspector);
    tellUnprinted(inspector, till->host(), printed);
    tellUnprinted(inspector, till->host(), missing);
    inspector->setReceipt(printed);
    settle();
    window->press(u"receipt-reprint"_s);
    inspector->setReceipt(missing);
    printer.putNewRoll();
    const auto isMissing = [&](const LocalReceipt& sale) {
        return std::ranges::any_of(*layerOf(inspector).notices(),
                                   [&](const Notice& notice) { return notice.text.contains(sale.number); });
    };
    // Both notices stand there at first. The wait ends as soon as either one goes, even the wrong
    // one, and the next line then tells which it was.
    until([&] { return isMissing(printed) != isMissing(missing); });
    EXPECT_TRUE(isMissing(missing));
}

/// The code that a scanner reads from the papers' bytes.
QString codeOn(const QByteArray& bytes) {
    MonoBitmap paper{576, 0, {}};
    // The length is given because the fourth byte is a zero, at which a plain C string would end.
    const QByteArray band("\x1dv0\0", 4);
    for (qsizetype at = bytes.indexOf(band); at >= 0; at = bytes.indexOf(band, at)) {
        // The header of such a band has 8 bytes, and the last two hold the number of rows, low
        // byte first: 44 and 1 make 44 + 256 = 300 rows, which at 72 bytes a row are 21600 bytes
        // of picture.
        const int rows = uchar(bytes[at + 6]) + 256 * uchar(bytes[at + 7]);
        paper.bytes += bytes.mid(at + 8, rows * paper.rowBytes());
        paper.height += rows;
        // The search goes on behind the picture, so dots that happen to look like the command are
        // not taken for another band.
        at += 8 + rows * paper.rowBytes();
    }
    return scannedFrom(paper);
}

TEST_F(ReceiptPages, TheReceiptOfWhatStaysComesOutOfThePrinter) {
    const QDir bills(folder.path() + u"/printers/bills"_s);
    bills.mkpath(u"."_s);
    till->devices().hardware().putPrinter(
        {.id = u"bills"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"bills"_s}});
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::cash);
    // The folder lists its files by name, so codeOfLast() counts on a later paper having a later
    // name.
    const auto papers = [&] { return bills.entryList({u"*ZEQ "_s + sale.number + u"*"_s}, QDir::Files); };
    const auto codeOfLast = [&] {
        QFile file(bills.filePath(papers().value(papers().size() - 1)));
        return file.open(QFile::ReadOnly) ? codeOn(file.readAll()) : QString();
    };
    beginReturn();
    window->press(u"return-save"_s);
    // The file can be there before it is whole, so the queue has to be idle as well before its
    // code is read.
    until([&] { return papers().size() == 1 && !till->host().answer(IsPrintingQuery{}); });
    const QString code = QString::fromStdString(taxService.receipts().back()["qrData"]);
    EXPECT_EQ(codeOfLast(), code);

    // The lights went out, and the customer still waits.
    window.reset();
    openTill();
    until([&] { return !till->access().signIn().state()->isBusy(); });
    signIn();
    // The receipt in force after the return is the new one. Asked for again after the start it
    // still comes as a receipt, not as a copy, and with the same code as the first paper.
    EXPECT_FALSE(waitFor(printAgain(till->host(), sale)).isCopy);
    EXPECT_EQ(papers().size(), 2);
    EXPECT_EQ(codeOfLast(), code);
}

TEST_F(ReceiptPages, AReceiptWhoseSaleWasNotKeptIsAnnulledWithoutAQuestion) {
    add(u"Кола 0.5 л", 1000);
    // The trigger makes the insert of the sale fail. By then the tax service has registered the
    // receipt, which leaves one in force without a sale.
    till->database().run(
        "CREATE TRIGGER full BEFORE INSERT ON local_sales BEGIN SELECT RAISE(ABORT, 'full'); END");
    // Faults are used up in turn. A delay of nothing lets the first request through, so that the
    // second one is dropped; with the dropped fault alone the registration itself would be lost
    // and nothing would be left to annul.
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(0ms));
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::dropped());
    const CheckoutPayment payment{.tenders = {tender(PaymentKind::cash, price().due)}};
    const auto outcome = waitFor(till->host().carryOut(CompleteSaleCommand{{}, *order(), price(), payment}));
    EXPECT_TRUE(std::holds_alternative<SaleRefusal>(outcome));
    till->database().run("DROP TRIGGER full");
    ASSERT_EQ(receiptsInForce(), 1u);

    open(new QWidget);
    // From here on this name hides the fixture's open(), so the window has to be opened before the
    // list is taken.
    const auto open = till->fiscal().filings().unanswered();
    // Nothing is pressed while this is waited for. A question on the stage would keep it from
    // ending.
    EXPECT_TRUE(waitFor(askWhatIsRegistered(&window->stage, till->host(), open.at(0))));
    EXPECT_EQ(receiptsInForce(), 0u);
    EXPECT_TRUE(till->fiscal().filings().unanswered().empty());
}

TEST_F(ReceiptPages, ACorrectionThatWasNotKeptIsAnnulledWithoutAQuestion) {
    // Sold while filing is off, the sale has no receipt at the tax service. The resend below
    // therefore files its first one, and the numbers in force go from 0 to 1.
    till->database().run("UPDATE fiscal_terminal_settings SET filing = 'off'");
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::cash);
    till->database().run("UPDATE fiscal_terminal_settings SET filing = 'till'");
    // Each call carries the command out anew; it doesn't just look whether the receipt has been
    // sent. The three calls give no for a correction that can't be kept, no while its receipt is
    // still unanswered, and yes once that one is annulled.
    const auto isSent = [&] {
        const CorrectReceiptCommand resend{{}, CorrectionKind::resend, sale, {}};
        return std::holds_alternative<CorrectedReceipt>(waitFor(till->host().carryOut(resend)));
    };
    till->database().run(
        "CREATE TRIGGER full BEFORE INSERT ON outbox_records BEGIN SELECT RAISE(ABORT, 'full'); END");
    EXPECT_FALSE(isSent());
    till->database().run("DROP TRIGGER full");
    EXPECT_FALSE(isSent()) << "it stands there already";

    open(new QWidget);
    const auto open = till->fiscal().filings().unanswered();
    EXPECT_TRUE(waitFor(askWhatIsRegistered(&window->stage, till->host(), open.at(0))));
    EXPECT_EQ(receiptsInForce(), 0u);
    EXPECT_TRUE(isSent());
    EXPECT_EQ(receiptsInForce(), 1u);
}

TEST_F(ReceiptPages, AReturnWithoutAnAnswerGoesOnWhereItWasMade) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::cash);
    beginReturn();
    // The request is lost before the service has registered anything, so "no" is the true answer
    // to the question. The sheet stays open with what was entered, and a second press on save
    // finishes the same return.
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::dropped());
    window->press(u"return-save"_s);
    waitToSee(u"receipt-unanswered-no"_s);
    window->press(u"receipt-unanswered-no"_s);
    waitToGo(u"receipt-unanswered-no"_s);
    window->press(u"return-save"_s);
    waitToGo(u"return-sheet"_s);
    EXPECT_EQ(returnsOf(sale).size(), 1u);
}

class PatientReceiptPages : public ReceiptPages {
  protected:
    // The till stops waiting after 2 s while the service answers after 4 s, so the question is on
    // the screen when the answer comes.
    PatientReceiptPages() { taxLimits = {.head = 2s, .body = 2s}; }
};

TEST_F(PatientReceiptPages, AReturnWhoseAnswerComesAfterAllGoesOnByItself) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 3000}}, PaymentKind::cash);
    beginReturn();
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(4s));
    window->press(u"return-save"_s);
    waitToSee(u"receipt-unanswered-no"_s);
    // No button is pressed between the question and this wait: the late answer alone has to close
    // both the question and the sheet, and the return is kept once.
    waitToGo(u"return-sheet"_s);
    EXPECT_EQ(returnsOf(sale).size(), 1u);
    EXPECT_FALSE(waitFor(printAgain(till->host(), sale)).isCopy) << "the old paper is void";
}

TEST_F(ReceiptPages, AReturnWhoseReceiptIsSeenToBeGoneEndsByItself) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::cash);
    open(new ReceiptsPage(till->host()));
    waitToSee(u"receipt-return"_s);
    window->press(u"receipt-return"_s);
    waitToSee(u"return-sheet"_s);
    window->press(u"return-all"_s);
    window->press(u"return-reason-pick-0"_s);
    // The service does what it is asked, but the answer is lost, and that twice, so one more
    // request by the till doesn't clear up the doubt. The receipt is gone there while the till
    // can't know it, and "yes" is the true answer.
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::lostAnswer(), 2);
    window->press(u"return-save"_s);
    waitToSee(u"receipt-unanswered-yes"_s);
    picture(u"gone"_s);
    window->press(u"receipt-unanswered-yes"_s);
    waitToGo(u"return-sheet"_s);
    until([&] { return returnsOf(sale).size() == 1; });
    EXPECT_EQ(till->host().answer(ResumedReturnsState{})->size(), 1u) << "its money is told of";
}

TEST_F(ReceiptPages, AnUnfinishedReturnIsLookedAfterAndGivenUp) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::cash);
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::dropped());
    // The refusal is expected here. What it leaves behind is the unfinished return whose id names
    // the buttons on the page.
    EXPECT_NE(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    const QString id = till->host().answer(UnfinishedReturnsQuery{})->at(0).record.id;
    open(new UnfinishedReturns(till->host()));
    waitToSee(u"return-check-"_s + id);
    picture(u"unfinished"_s);
    window->press(u"return-check-"_s + id);
    waitToSee(u"receipt-unanswered-no"_s);
    window->press(u"receipt-unanswered-no"_s);
    // Giving up is waited for only after the answer that nothing is registered. Before that a
    // receipt might stand at the service for a return that no longer exists.
    waitToSee(u"return-give-up-"_s + id);
    picture(u"untouched"_s);
    window->press(u"return-give-up-"_s + id);
    waitToSee(u"question-yes"_s);
    window->press(u"question-yes"_s);
    until([&] { return till->host().answer(UnfinishedReturnsQuery{})->empty(); });
}

TEST_F(ReceiptPages, AReplacementThatStoodThereIsAnnulledAndTheReturnGoesOn) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 3000}}, PaymentKind::cash);
    beginReturn();
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::lostAnswer());
    window->press(u"return-save"_s);
    waitToSee(u"receipt-unanswered-no"_s);
    // The replacement was registered although its answer was lost. It is cancelled at the service
    // itself, past the till, which goes on holding it as unanswered.
    taxService.cancel(shop::textOf(Json(taxService.receipts().back()), "id"));
    window->press(u"receipt-unanswered-yes"_s);
    // What stands there has to be annulled there first.
    waitToGo(u"receipt-unanswered-no"_s);
    waitToSee(u"receipt-unanswered-yes"_s);
    window->press(u"receipt-unanswered-yes"_s);
    waitToGo(u"receipt-unanswered-yes"_s);
    window->press(u"return-save"_s);
    waitToGo(u"return-sheet"_s);
    EXPECT_EQ(returnsOf(sale).size(), 1u);
    // The receipt of the sale, the lost replacement and the one from the second save have all been
    // registered, and only the last may still count.
    EXPECT_EQ(receiptsInForce(), 1u);
}

TEST_F(ReceiptPages, WhileAReturnIsMadeItsWindowStaysAndTheTillOpen) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 3000}}, PaymentKind::cash);
    beginReturn();
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(2s));
    window->press(u"return-save"_s);
    // Shows that the save is under way. The keys that follow would otherwise reach a sheet that
    // may still be closed or saved a second time.
    ASSERT_TRUE(window->spot(u"return-keeping"_s));
    window->key(Qt::Key_Escape);
    window->key(Qt::Key_Return);
    {
        // Ten minutes pass on the manual clock against a limit of one, and the till still may not
        // lock. The block ends the clock together with the idle lock, so the waits below run on
        // real time again.
        int locks = 0;
        ManualClock clock(now());
        IdleLockHolder idle(window->stage, [&] { ++locks; });
        idle.setMinutes(1);
        clock.advance(10min);
        EXPECT_EQ(locks, 0);
    }
    // If the answer had already come, the keys and the idle lock would have been tried on a
    // finished return and proved nothing.
    ASSERT_TRUE(returnsOf(sale).empty()) << "the service has answered too early for this test";
    EXPECT_TRUE(window->spot(u"return-sheet"_s));
    waitToGo(u"return-sheet"_s);
    EXPECT_EQ(returnsOf(sale).size(), 1u);
    EXPECT_TRUE(till->host().answer(ResumedReturnsState{})->empty()) << "it was told where it was made";
}

TEST_F(ReceiptPages, EachSumThatGoesBackIsFoundAndMarkedInAnyOrder) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::qpay);
    auto* head = row();
    head->add(refundPill(till->host()));
    open(holder(head));
    EXPECT_FALSE(window->spot(u"refunds-status"_s));
    // An empty text stands for a pill that is hidden: it stays in the stage when there is nothing
    // left to tell, so being there is not enough.
    const auto tellsOf = [&](const QString& text) {
        until([&] {
            const auto* pill = window->stage.findChild<Pill*>(u"refunds-status"_s);
            return text.isEmpty() ? !pill->isVisible() : pill->accessibleName() == text;
        });
    };
    // Of a return; of two orders that were cleared, with the same amount; and one that nobody has looked for.
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    const QString refund = till->host().answer(WaitingPaymentsQuery{})->front().reference;
    // Both sums are 5000, so only the reference tells them apart. The later one is settled first,
    // to catch a list that marks the first sum that fits.
    const QString first = *arrived(PaymentKind::qpay, Tugriks(5'000)).attemptId;
    const QString second = *arrived(PaymentKind::qpay, Tugriks(5'000)).attemptId;
    tellsOf(u"Буцаах мөнгө: 3"_s);
    const QString late =
        till->host().write(TakePaymentChange{{}, method(PaymentKind::storepay), Tugriks(700)}).reference;
    // The fourth sum is only asked about, not known to have come, and that changes the words of
    // the pill as well as its number.
    tellsOf(u"Буцаах, шалгах мөнгө: 4"_s);

    const auto stateOf = [&](const QString& reference) {
        return till->host().answer(PaymentRequestQuery{{}, reference})->state;
    };
    window->press(u"refunds-status"_s);
    waitToSee(u"open-money-"_s + second);
    picture(u"open-money"_s);
    window->press(u"open-money-"_s + second);
    waitToSee(u"payment-request-yes"_s);
    picture(u"open-money-one"_s);
    window->press(u"payment-request-yes"_s);
    waitToGo(u"open-money-"_s + second);
    EXPECT_EQ(stateOf(second), PaymentRequestState::returned);
    EXPECT_EQ(stateOf(first), PaymentRequestState::confirmed);

    window->press(u"open-money-"_s + late);
    waitToSee(u"payment-request-no"_s);
    // This money never came, so the answer is "no" and the sum leaves the list with nothing sent
    // back.
    window->press(u"payment-request-no"_s);
    waitToGo(u"open-money-"_s + late);
    window->press(u"open-money-"_s + refund);
    waitToSee(u"payment-request-yes"_s);
    window->press(u"payment-request-yes"_s);
    waitToGo(u"open-money-"_s + refund);
    // The request of a sale stays confirmed when money for a return goes back, since the sale did
    // take place. Only a sum without a sale becomes returned.
    EXPECT_EQ(stateOf(refund), PaymentRequestState::confirmed);
    window->key(Qt::Key_Escape);
    waitToGo(u"open-money-"_s + first);

    // The last one is asked about at once.
    tellsOf(u"Буцаах мөнгө: 1"_s);
    window->press(u"refunds-status"_s);
    waitToSee(u"payment-request-yes"_s);
    window->press(u"payment-request-yes"_s);
    // Of four sums three were settled in the list and the last one from the pill, which now has to
    // hide.
    tellsOf({});
    EXPECT_EQ(stateOf(first), PaymentRequestState::returned);
}

TEST_F(ReceiptPages, ThePaymentsPageSendsBackWhatNoSaleNeeds) {
    // The page is opened before the money comes, so it has to take up the new request while it is
    // on the screen.
    open(new PaymentsPage(till->host()));
    // Without any sale at this till.
    const QString reference = *arrived(PaymentKind::qpay, Tugriks(7'000)).attemptId;
    waitToSee(u"payment-check"_s);
    picture(u"payment-to-return"_s);
    window->press(u"payment-check"_s);
    waitToSee(u"payment-request-yes"_s);
    window->press(u"payment-request-yes"_s);
    until([&] {
        return till->host().answer(PaymentRequestQuery{{}, reference})->state ==
               PaymentRequestState::returned;
    });
    waitToGo(u"payment-check"_s);
}

// Goods mostly come back after the day is closed, and the code is what a scanner reads from their paper.
TEST_F(ReceiptPages, AnOldReceiptIsFoundByItsCode) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::cash);
    // Read before anything is forgotten: later the same query gives nothing, and the codes are
    // still needed for the scans.
    const auto filed = till->host().answer(FiledReceiptQuery{{}, sale.id});
    sold({{u"Багет", 1000}}, PaymentKind::cash);
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    const LocalReceipt other = sold({{u"Багет", 1000}}, PaymentKind::cash);
    EXPECT_EQ(refusalOf(request(other, {{0, Thousandths(1000)}})), QString());
    for (const bool isForgotten : {false, true}) {
        // The limit lies an hour ahead, so it covers even the receipts filed a moment ago. The
        // sale must be found by its code all the same.
        if (isForgotten) forgetFiledReceipts(till->database(), now() + 1h);
        EXPECT_EQ(bool(till->host().answer(FiledReceiptQuery{{}, sale.id})), !isForgotten);
        EXPECT_EQ(till->host().answer(SalesWithReceiptQuery{{}, filed->qrData}), QStringList{sale.id});
        for (const QString& code : {filed->qrData, filed->receiptId}) {
            open(new ReturnsPage(till->host()));
            // The row of the other return has to be seen first. Only then does its going show that
            // the scan has narrowed the list, and not that the list was still empty.
            waitToSee(u"returns-row-"_s + returnsOf(other).front().id);
            scanInto(&window->stage, code);
            waitToGo(u"returns-row-"_s + returnsOf(other).front().id);
            EXPECT_TRUE(window->spot(u"returns-row-"_s + returnsOf(sale).front().id));
        }
    }
}

// The page of returns asks for the paper, and most of it has never come back.
TEST_F(ReceiptPages, APaperIsScannedOnceForAReturn) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::cash);
    const LocalReceipt other = sold({{u"Багет", 1000}}, PaymentKind::cash);
    EXPECT_EQ(refusalOf(request(other, {{0, Thousandths(1000)}})), QString());
    open(new ReturnsPage(till->host()));
    waitToSee(u"returns-row-"_s + returnsOf(other).front().id);
    // This sale has no return yet, so the scan leaves the list without a row. The code has to be
    // carried over to the window that picks a sale.
    scanInto(&window->stage, till->host().answer(FiledReceiptQuery{{}, sale.id})->qrData);
    waitToGo(u"returns-row-"_s + returnsOf(other).front().id);
    window->press(u"returns-new"_s);
    waitToSee(u"return-pick-row-"_s + sale.id);
    EXPECT_FALSE(window->spot(u"return-pick-row-"_s + other.id));
    // The picker already holds the one scanned sale, so Enter takes it without a second scan.
    window->key(Qt::Key_Return);
    waitToSee(u"return-sheet"_s);
}

// Whoever asks for the last receipt at the counter means the customer who stands there.
TEST_F(ReceiptPages, TheCountersWindowsForgetWhoseReceiptWasLookedFor) {
    const LocalReceipt earlier = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::cash);
    const LocalReceipt last = sold({{u"Багет", 1000}}, PaymentKind::cash);
    const auto code = till->host().answer(FiledReceiptQuery{{}, earlier.id})->qrData;
    // The lambda captures nothing and so turns into the same kind of function pointer as
    // showReceipts(). Each window comes with the start of its row names, which lets one loop try
    // both.
    const std::pair<Task<> (*)(const QWidget*, const Host&), QString> windows[] = {
        {showReceipts, u"receipts-row-"_s},
        {[](const QWidget* from, const Host& host) { return pickSaleToReturn(from, host, {}); },
         u"return-pick-row-"_s}};
    for (const auto& [show, row] : windows) {
        open(new QWidget);
        Flows flows;
        // The first round ends with the earlier sale looked for. In the second the last sale has
        // to be in the list again, though nothing has cleared the search but closing the window.
        for (const bool isFirst : {true, false}) {
            flows.start(show(&window->stage, till->host()), u"a window"_s);
            waitToSee(row + last.id);
            EXPECT_TRUE(window->spot(row + earlier.id)) << isFirst;
            scanInto(&window->stage, code);
            waitToGo(row + last.id);
            window->key(Qt::Key_Escape);
            waitToGo(row + earlier.id);
        }
    }
}

// The power failed before the amount showed.
TEST_F(ReceiptPages, TheLastReturnIsToldAfterAStart) {
    const LocalReceipt sale = sold({{u"Кола 0.5 л", 2000}}, PaymentKind::cash);
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    // The window goes before the till is opened anew, as its widgets work with the host of the old
    // one.
    window.reset();
    openTill();
    const auto& told = till->host().answer(ResumedReturnsState{});
    ASSERT_EQ(told->size(), 1u);
    EXPECT_EQ(told->front().saleId, sale.id);
}

}  // namespace
}  // namespace zeq
