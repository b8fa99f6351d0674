/*
 * Drives the till's tax receipt screens against a simulated tax service and server: turning a
 * citizen's receipt into an organisation's, finding one by its scanned code, asking for the buyer
 * and setting the branch up. A test usually makes its sales by command, puts a page or panel on
 * the stage and works it by key, pointer or scan. It then checks what the tax service received,
 * what the till answers to a query, or what is still shown. The work behind a press runs on in the
 * event loop, so steps wait for a widget or a count before the next one. Some states are made by
 * changing the till's tables in SQL beneath the running till.
 */
#include "app/database/database.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/ui/branch_setup_page.h"
#include "app/fiscal/ui/buyer_dialog.h"
#include "app/fiscal/ui/correction_panel.h"
#include "app/fiscal/ui/e_receipt_page.h"
#include "app/fiscal/ui/e_receipt_status.h"
#include "app/fiscal/ui/missing_parts.h"
#include "app/kit/marks/pill.h"
#include "app/printing/hardware_module.h"
#include "app/printing/printing.h"
#include "app/sample/reference_data.h"
#include "app/server/till_access.h"
#include "app/sync/sync.h"
#include "tests/checkout/joined_till.h"
#include "tests/kit/shown_stage.h"
#include "tests/printing/played_printer.h"
#include "tests/support/pictures.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

class FiscalPages : public PagesOf<JoinedTill> {
  protected:
    // Keeps a sale without the payment dialog: the order is priced by the till's own rules and its
    // whole due is tendered in cash. Quantities are in thousandths, so 1000 is one piece.
    void sell(const char16_t* name) {
        add(name, 1000);
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        CompleteSaleCommand sale{{}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}};
        const auto outcome = waitFor(till->host().carryOut(std::move(sale)));
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(outcome));
    }
    void signInOwner() {
        PinSignIn& signIn = till->access().pinSignIn();
        till->lock();
        signIn.choosePinPerson(shop::sampleId(u"staff-owner"_s));
        signIn.setPinDigits(u"1111"_s);
        run(signIn.submitPinSignIn());
        ASSERT_TRUE(*till->access().signedIn());
    }
    /// Of a sale's receipt that should name an organisation.
    CorrectionPanel* askForBuyer(const LocalReceipt& sale) {
        auto* panel = new CorrectionPanel(till->host());
        open(panel);
        // The panel is on the stage before it gets its sale, and has settled before the press, so
        // that the button belongs to this sale.
        panel->setSale(sale.id);
        settle();
        window->press(u"ebarimt-amend"_s);
        waitToSee(u"b2b-dialog"_s);
        // Given back so that a test can point the panel at another sale while the dialog is still
        // open.
        return panel;
    }
    // Needs the buyer dialog open with its number field focused. The first Return looks the number
    // up and the second accepts the name found, so the name has to be seen in between.
    void nameOrganisation() {
        type(u"37900846788"_s);
        window->key(Qt::Key_Return);
        waitToSee(u"b2b-name"_s);
        window->key(Qt::Key_Return);
    }
    void picture(const QString& name) { keepPictures(u"fiscal-"_s + name, window->stage, window->theme); }
};

TEST_F(FiscalPages, ACitizensReceiptBecomesAnOrganisations) {
    sell(u"Сүүтэй цай");
    sell(u"Сүүтэй цай");
    open(new EReceiptPage(till->host()));
    until([&] { return shows(u"ebarimt-amend"_s); });
    settle();
    picture(u"list"_s);
    // The other one is too new for a late filing, too.
    EXPECT_FALSE(static_cast<Control*>(window->spot(u"ebarimt-backfill"_s).widget)->canAct());
    window->press(u"ebarimt-amend"_s);
    waitToSee(u"b2b-dialog"_s);
    EXPECT_FALSE(shows(u"buyer-tabs"_s));
    nameOrganisation();
    // Two sales filed two receipts, so the correction is the third, at index 2.
    until([&] { return taxService.receipts().size() == 3; });
    waitToSee(u"ebarimt-correction-receipt"_s);
    picture(u"corrected"_s);
    const Json& filed = taxService.receipts()[2];
    EXPECT_EQ(filed["type"], "B2B_RECEIPT");
    // The correction names the receipt it replaces. Index 1 is the later sale's, the one that the
    // page had chosen by itself.
    EXPECT_EQ(filed["inactiveId"], taxService.receipts()[1]["id"]);
    // A push is started at each look until nothing is pending. No refusals after that means that
    // the server took the correction's records as well as the sales.
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    EXPECT_EQ(till->sync().summary()->refused, 0);
}

// Whoever wants one for a company afterwards brings the paper.
TEST_F(FiscalPages, AReceiptIsFoundByTheCodeOnItsPaper) {
    sell(u"Сүүтэй цай");
    sell(u"Сүүтэй цай");
    // History gives the newest sale first: sales[0] is the second one made and sales[1] the first.
    const auto sales = till->host().answer(SaleHistoryQuery{}).page({.length = 2});
    const auto filed = till->host().answer(FiledReceiptQuery{{}, sales[1].id});
    open(new EReceiptPage(till->host()));
    // The newer sale's row has to be seen before the scan, or its absence afterwards would prove
    // nothing.
    waitToSee(u"ebarimt-row-"_s + sales[0].id);
    scanInto(&window->stage, filed->qrData);
    waitToGo(u"ebarimt-row-"_s + sales[0].id);
    EXPECT_TRUE(shows(u"ebarimt-row-"_s + sales[1].id));
    EXPECT_TRUE(shows(u"ebarimt-amend"_s));
}

// The list beside it may go on by itself, such as when a filter no longer has the receipt.
TEST_F(FiscalPages, TheBuyerGetsTheReceiptThatWasAskedFor) {
    sell(u"Сүүтэй цай");
    sell(u"Сүүтэй цай");
    const auto sales = till->host().answer(SaleHistoryQuery{}).page({.length = 2});
    CorrectionPanel* panel = askForBuyer(sales[0]);
    // The panel moves on to the older sale while the dialog for the newer one is open. The buyer
    // named next still belongs to the newer.
    panel->setSale(sales[1].id);
    nameOrganisation();
    until([&] { return taxService.receipts().size() == 3; });
    // sales[0] was filed second, so its receipt is at index 1. Index 0 here would mean that the
    // dialog had followed the panel.
    EXPECT_EQ(taxService.receipts()[2]["inactiveId"], taxService.receipts()[1]["id"]);
}

// Whoever looks at the next receipt meanwhile isn't told of the last one, and can't print it from there.
TEST_F(FiscalPages, APrinterIsWaitedForAtTheReceiptThatItPrints) {
    sell(u"Сүүтэй цай");
    sell(u"Сүүтэй цай");
    const auto sales = till->host().answer(SaleHistoryQuery{}).page({.length = 2});
    PlayedPrinter printer;
    // Without a roll the print is still waiting when the panel moves to the other sale. The new
    // roll below lets it finish there.
    printer.roll = 0;
    printer.tellsPaper = false;
    till->devices().hardware().putPrinter(
        {.id = u"bills"_s, .name = u"Касс"_s, .connection = printer.address()});
    CorrectionPanel* panel = askForBuyer(sales[0]);
    nameOrganisation();
    waitToSee(u"ebarimt-correction-receipt"_s);
    panel->setSale(sales[1].id);
    printer.putNewRoll();
    until([&] { return !printer.papers.empty(); });
    // Paper may come out before the job has ended. Only after the end can the absence of a result
    // or a button to print again mean something.
    until([&] { return !till->host().answer(IsPrintingQuery{}); });
    settle();
    EXPECT_FALSE(shows(u"ebarimt-correction-print-again"_s));
    EXPECT_FALSE(shows(u"ebarimt-correction-result"_s));
}

// The till locks while the service works, and takes the page along.
TEST_F(FiscalPages, ACorrectedReceiptPrintsWhoeverHasGone) {
    sell(u"Сүүтэй цай");
    sell(u"Сүүтэй цай");
    const auto sales = till->host().answer(SaleHistoryQuery{}).page({.length = 2});
    PlayedPrinter printer;
    const auto correctAndGo = [&](const LocalReceipt& sale) {
        askForBuyer(sale);
        // The answer takes 300 ms, so the window is gone before the corrected receipt comes back
        // and the printing has no page to rely on.
        taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(300ms));
        nameOrganisation();
        // Once the dialog has gone the buyer has been accepted. Taking the window away earlier
        // would give the correction up instead of leaving it under way.
        waitToGo(u"b2b-dialog"_s);
        window.reset();
    };
    till->devices().hardware().putPrinter(
        {.id = u"bills"_s, .name = u"Касс"_s, .connection = printer.address()});
    correctAndGo(sales[0]);
    until([&] { return !printer.papers.empty(); });
    EXPECT_EQ(taxService.receipts().size(), 3u);

    // With no printer left the second correction can't come out on paper, so the till has to leave
    // a message instead.
    till->devices().hardware().removePrinter(u"bills"_s);
    correctAndGo(sales[1]);
    const auto& untold = till->host().answer(UntoldCorrectionsState{});
    until([&] { return !untold->empty(); });
    EXPECT_TRUE(untold->front().text.contains(sales[1].number)) << "whoever signs in next reads of it";
}

// As a bar code on the buyer's phone. Goods may have codes as long.
TEST_F(FiscalPages, ACitizensNumberIsScanned) {
    // Gives one of the goods a code of eight digits, as long as the citizen's number scanned
    // below.
    till->database().run(
        "UPDATE mirror_barcodes SET code = '87654321' WHERE id = (SELECT MIN(id) FROM mirror_barcodes)");
    settle();
    open(new QWidget);
    Flows flows;
    std::optional<ReceiptBuyer> buyer;
    // The lambda captures nothing and takes all it needs as parameters. A coroutine keeps its
    // parameters in its own frame, while captures would go with the temporary lambda at the end of
    // this statement.
    flows.start([](const QWidget* from, const Host& host, std::optional<ReceiptBuyer>& buyer) -> Task<> {
        buyer = co_await askReceiptBuyer(from, host, {.offersCitizen = true, .startsWithCitizen = true});
    }(&window->stage, till->host(), buyer));
    waitToSee(u"buyer-consumer-no"_s);
    settle();
    // The code belongs to goods, so it isn't taken for a citizen's number and there is nothing to
    // confirm yet.
    scanInto(&window->stage, u"87654321"_s);
    EXPECT_FALSE(static_cast<Control*>(window->spot(u"b2b-confirm"_s).widget)->canAct());
    scanInto(&window->stage, u"12345678"_s);
    window->press(u"b2b-confirm"_s);
    until([&] { return buyer.has_value(); });
    EXPECT_EQ(buyer->consumerNumber, u"12345678");
}

TEST_F(FiscalPages, ABuyersNameCanBeWrittenWhileTheRegisterIsSilent) {
    sell(u"Сүүтэй цай");
    askForBuyer(till->host().answer(SaleHistoryQuery{}).page({.length = 1}).front());
    // The lookup is held back for 60 seconds while the test's clock moves by 5. The field for a
    // typed name therefore comes from the waiting, not from an answer.
    server.http().fail(u"/v1/fiscal-terminal/taxpayer-lookups"_s, shop::Fault::late(60s));
    ManualClock clock(now());
    type(u"37900846788"_s);
    window->key(Qt::Key_Return);
    waitToSee(u"b2b-asking"_s);
    clock.advance(5s);
    waitToSee(u"b2b-typed-name"_s);
    EXPECT_FALSE(shows(u"b2b-asking"_s));
}

// The service has the organisation's receipt, the till couldn't keep it.
TEST_F(FiscalPages, WhatOnlyTheTaxOfficeAnnulsIsNotedWhereItShows) {
    sell(u"Сүүтэй цай");
    const LocalReceipt sale = till->host().answer(SaleHistoryQuery{}).page({.length = 1}).front();
    const ReceiptBuyer buyer{QString::fromLatin1(sample::taxpayers()[1].code), u"Байгууллага"_s, {}, true};
    // The trigger aborts the insert of the reversal's record alone; other records still go to the
    // outbox. That parts the till from the service just after the service has filed the new
    // receipt.
    till->database().run(
        "CREATE TRIGGER full BEFORE INSERT ON outbox_records WHEN NEW.operation_type = "
        "'fiscal.record_reversal' "
        "BEGIN SELECT RAISE(ABORT, 'full'); END");
    waitFor(till->host().carryOut(CorrectReceiptCommand{{}, CorrectionKind::organisation, sale, buyer}));
    // Dropped before the page opens, so that such records can be written again from here on.
    till->database().run("DROP TRIGGER full");
    open(new EReceiptPage(till->host()));
    waitToSee(u"ebarimt-annulled"_s);
    picture(u"left"_s);
    window->press(u"ebarimt-annulled"_s);
    waitToSee(u"question-yes"_s);
    window->press(u"question-yes"_s);
    until([&] { return !shows(u"ebarimt-annulled"_s); });
    // Saying yes settles the filing itself, not just the mark on its row.
    EXPECT_TRUE(till->fiscal().filings().unanswered().empty());
}

TEST_F(FiscalPages, WhatTheOfficeCorrectsWhileThePageIsOpenStays) {
    signInOwner();
    open(new BranchSetupPage(till->host()));
    settle();
    const QString branch = till->host().answer(CurrentBranchQuery{})->id;
    // Changes the district beneath the open page. Saving the branch number afterwards must not
    // write back the district that the page had read when it opened.
    till->database().run("UPDATE mirror_branches SET fiscal_district_code = '2301' WHERE id = ?", branch);
    settle();
    // Selects what the field holds first, so that the number replaces it instead of being added to
    // it.
    const auto typeNumber = [&](const QString& number) {
        window->spot(u"ebarimt-branch-no"_s).focus();
        window->key(Qt::Key_A, Qt::ControlModifier);
        type(number);
    };
    // Another branch of the same company has it.
    typeNumber(u"002"_s);
    EXPECT_FALSE(static_cast<Control*>(window->spot(u"ebarimt-save"_s).widget)->canAct());
    picture(u"number-taken"_s);
    typeNumber(u"005"_s);
    window->press(u"ebarimt-save"_s);
    const auto settings = till->host().answer(MerchantSettingsQuery{{}, branch});
    EXPECT_EQ(settings.branchNo, u"005"_s);
    EXPECT_EQ(settings.districtCode, u"2301"_s);
}

// Two owners gave it while one of them had no line.
TEST_F(FiscalPages, TwoBranchesThatFileAsOneAreTold) {
    const auto isTold = [&] {
        return std::ranges::count(missingForSale(till->host()), u"number"_s, &MissingPart::key) > 0;
    };
    EXPECT_FALSE(isTold());
    // Gives all branches the same number, this till's included, which is what makes them file as
    // one.
    till->database().run("UPDATE mirror_branches SET fiscal_branch_no = '001'");
    EXPECT_TRUE(isTold());
    // Ids differ from row to row, so each branch now has a taxpayer number of its own and the
    // equal branch numbers no longer clash.
    till->database().run("UPDATE mirror_branches SET fiscal_merchant_tin = id");
    EXPECT_FALSE(isTold()) << "two companies may number alike";
}

/// A till that joined while the server had other things to do would sell all day without a receipt.
TEST_F(FiscalPages, NoWordOfTheServerIsNotToldAsSwitchedOff) {
    // First the settings say that filing is off, then there are no settings. The order matters,
    // since the update needs the row that the delete takes away.
    const std::pair<const char*, QString> words[] = {
        {"UPDATE fiscal_terminal_settings SET filing = 'off'", u"И-баримт унтраасан"_s},
        {"DELETE FROM fiscal_terminal_settings", u"И-баримт ажиллахгүй"_s}};
    for (const auto& [change, told] : words) {
        till->database().run(change);
        open(new EReceiptChip(till->host()));
        EXPECT_EQ(window->stage.findChild<Pill*>()->accessibleName(), told);
    }
}

// A cashier can't choose the printer, and has to be able to say on the phone what the till lacks.
TEST_F(FiscalPages, WhoMayNotMendItReadsWhatIsMissing) {
    const auto missing = missingForSale(till->host());
    ASSERT_EQ(missing.size(), 1u);
    const QString row = u"missing-"_s + missing.front().key;
    // The one who may mend it comes first, because the role isn't given its permissions back
    // afterwards.
    for (const bool mayMend : {true, false}) {
        if (!mayMend) {
            const QString id = shop::sampleId(u"role-manager"_s);
            Json role = *server.cafe().book.find(u"roles"_s, id);
            role["permissions"] = {"orders.create"};
            role["is_system"] = false;
            // The role is changed at the server and pulled, so the till learns of it the way it
            // would in a shop.
            server.cafe().book.amend(u"roles"_s, id, role);
            waitFor(till->sync().pull().pullOnce());
        }
        open(new QWidget);
        Flows flows;
        flows.start(showMissingParts(&window->stage, till->host()), u"a press"_s);
        settle();
        EXPECT_EQ(shows(row), !mayMend);
    }
}

TEST_F(FiscalPages, AnOwnerSetsTheBranchUp) {
    open(new BranchSetupPage(till->host()));
    settle();
    // Whoever is signed in at first may not set the branch up. The same page has to become usable
    // once the owner signs in, without being opened again.
    EXPECT_FALSE(static_cast<Control*>(window->spot(u"ebarimt-check"_s).widget)->canAct());
    signInOwner();
    settle();
    window->spot(u"ebarimt-branch-no"_s).focus();
    window->key(Qt::Key_A, Qt::ControlModifier);
    type(u"7"_s);
    waitToSee(u"ebarimt-save-reason"_s);
    picture(u"setup"_s);
    // Added to the 7 that is there already: one digit brings a reason why it can't be saved, and
    // 777 is accepted.
    type(u"77"_s);
    window->press(u"ebarimt-save"_s);
    const QString branch = till->host().answer(CurrentBranchQuery{})->id;
    EXPECT_EQ(till->host().answer(MerchantSettingsQuery{{}, branch}).branchNo, u"777");
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    EXPECT_EQ(server.cafe().book.rows(u"branch"_s).at(branch)["fiscal_branch_no"], "777");
}

}  // namespace
}  // namespace zeq
