/*
 * Corrects the e-receipt of a kept sale, shows the new receipt and has it printed. The buttons ask
 * for a buyer first, while resend() takes the one of the refused filing; both end in carryOut().
 * That starts correctAndPrint() in the background and waits for two answers from it, first on the
 * filing and then on the print. The background task works on its own copy of the sale, and leaves
 * problems in UntoldCorrectionsState if the panel is gone. As sale_ may change during each wait,
 * results are matched by the sale's id before they go on the panel.
 */
#include "app/fiscal/ui/correction_panel.h"

#include <QPointer>

#include "app/checkout/checkout.h"
#include "app/core/literals.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/ui/buyer_dialog.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/notices.h"
#include "app/printing/paper_mark.h"
#include "app/printing/printing.h"
#include "app/printing/receipt_paper.h"
#include "app/printing/receipt_printing.h"
#include "app/server/staff_access.h"

namespace zeq {

static const QString corrected = u"И-баримтад бүртгэгдлээ. Шинэ баримт доор, хэвлэгдэнэ."_s;

namespace {

using CorrectionOutcome = std::variant<CorrectedReceipt, Refusal>;

/// Of a sale that no longer shows.
QString textElsewhere(const LocalReceipt& sale, const QString& problem) {
    return u"Баримт №%1: %2"_s.arg(sale.number, problem);
}

// The record is made as accepted without asking for its state, as a CorrectedReceipt comes only
// where the filing wasn't refused. The filing is then the new one, whatever the query put there.
ReceiptSheet sheetOf(const Host& host, const CorrectedReceipt& corrected) {
    const FiscalReceipt record = fiscalReceiptFor(corrected.sale, FiscalReceiptState::accepted);
    ReceiptSheet sheet = host.answer(ReceiptSheetQuery{{}, corrected.sale, record});
    sheet.filing = corrected.filed;
    return sheet;
}

/// The till may lock meanwhile, and the page go: the customer waits for the paper still.
Task<> correctAndPrint(const Host& host, CorrectReceiptCommand command, QPointer<QWidget> page,
                       Pending<CorrectionOutcome> filed, Pending<PrintAnswer> printed) {
    // Copied first, because the command is moved away below and tellNext() still needs the sale.
    const LocalReceipt sale = command.sale;
    const auto tellNext = [&](const QString& problem, bool isFiled) {
        // While the page lives, it tells the problem itself from the two pending answers; noting
        // it here too would tell it twice.
        if (page) return;
        auto& state = host.answer(UntoldCorrectionsState{});
        auto untold = *state;
        untold.push_back({sale, textElsewhere(sale, problem), isFiled});
        state.set(std::move(untold));
    };
    std::optional<CorrectionOutcome> outcome;
    try {
        outcome = co_await host.carryOut(std::move(command));
    } catch (...) {
        // With the page gone nobody waits for the filing, so the failure goes on to whoever runs
        // this task. Otherwise it goes to the waiting carryOut().
        if (!page) throw;
        filed.fail(std::current_exception());
        co_return;
    }
    // Given before the printing starts, so the panel can show the new receipt while the printer
    // works. After a refusal nothing is ever given to printed, and carryOut() returns without
    // waiting for it.
    filed.give(*outcome);
    if (const auto* refusal = std::get_if<Refusal>(&*outcome)) co_return tellNext(refusal->text, false);
    PrintReceiptCommand print{{}, sheetOf(host, std::get<CorrectedReceipt>(*outcome))};
    const PrintAnswer problem = co_await host.carryOut(std::move(print));
    printed.give(problem);
    if (problem) tellNext(notPrintedText(*problem), true);
}

}  // namespace

CorrectionPanel::CorrectionPanel(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      result_(new KitMessageBanner(u"ebarimt-correction-result"_s)),
      amend_(button(u"ebarimt-amend"_s, u"Байгууллагаар засах"_s, CorrectionKind::organisation)),
      fileLate_(button(u"ebarimt-backfill"_s, u"Нөхөж бүртгэх"_s, CorrectionKind::lateFiling)),
      printAgain_(
          new KitButton(u"ebarimt-correction-print-again"_s, u"Дахин хэвлэх"_s, KitButtonTone::tonal)),
      paper_(new PaperView(u"ebarimt-correction-receipt"_s, PaperFit::whole, {240, 320})),
      refresh_(this, [this] { refresh(); }) {
    printAgain_->whenPressed([this] { return print(*sheet_); });
    column(this)->gap(12).add(result_).add(printAgain_).add(amend_).add(fileLate_).add(paper_);
    // What refresh() decides rests on the filings, the till's settings and the rights of whoever
    // is signed in, so a change in any of the three asks for it.
    refresh_.watch(host.answer(FilingChangesQuery{}));
    refresh_.watch(host.answer(FiscalTerminalSettingsQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh();
}

KitButton* CorrectionPanel::button(const QString& key, const QString& label, CorrectionKind kind) {
    auto* button = new KitButton(key, label, KitButtonTone::secondary);
    button->setCompact(true);
    button->whenPressed([this, kind] { return correct(kind); });
    return button;
}

void CorrectionPanel::setSale(const QString& id) {
    // Setting the same sale again keeps its message and new receipt. With no sale, an empty id
    // changes nothing; with sale A shown, A returns here, while B or an empty id goes on and
    // clears the panel.
    if (sale_ ? sale_->id == id : id.isEmpty()) return;
    sale_ = id.isEmpty() ? std::nullopt : host_.answer(SaleHistoryQuery{}).find(id);
    sheet_.reset();
    tell({}, false);
    setShown(printAgain_, false);
    refresh();
}

void CorrectionPanel::tell(const QString& text, bool isProblem) {
    result_->setText(text, isProblem ? Tone::problem : Tone::good);
}

Task<> CorrectionPanel::correct(CorrectionKind kind) {
    if (!sale_) co_return;
    // The list beside it may go on to another one while the buyer is asked for.
    const LocalReceipt asked = *sale_;
    // By default offersCitizen is false, so both buttons offer organisations only.
    const BuyerChoice choice;
    const auto buyer = co_await askReceiptBuyer(this, host_, choice);
    if (buyer) co_await carryOut(kind, asked, *buyer);
}

Task<> CorrectionPanel::resend() {
    if (!sale_) co_return;
    std::optional<ReceiptBuyer> buyer;
    const auto filings = host_.answer(FilingsOfSaleQuery{{}, sale_->id});
    // A filing without a buyer's number is sent again without a buyer.
    if (!filings.empty() && filings.front().row.buyerTin) {
        const FiscalFilingRow& refused = filings.front().row;
        buyer = ReceiptBuyer{*refused.buyerTin, refused.buyerName.value_or(QString()), {}, true};
    }
    co_await carryOut(CorrectionKind::resend, *sale_, std::move(buyer));
}

Task<> CorrectionPanel::carryOut(CorrectionKind kind, LocalReceipt asked, std::optional<ReceiptBuyer> buyer) {
    tell({}, false);
    // The background task gets copies of these and answers through them, while this coroutine
    // waits on its own.
    const Pending<CorrectionOutcome> filed;
    const Pending<PrintAnswer> printed;
    CorrectReceiptCommand command{{}, kind, asked, std::move(buyer)};
    background(u"correct a receipt"_s, correctAndPrint(host_, std::move(command), this, filed, printed));
    const CorrectionOutcome outcome = co_await filed;
    // Another sale may show by now: the customer gets the paper all the same.
    const bool isShown = sale_ && sale_->id == asked.id;
    if (const auto* refusal = std::get_if<Refusal>(&outcome)) {
        isShown ? tell(refusal->text, true) : tellElsewhere(asked, refusal->text);
        co_return;
    }
    if (isShown) {
        const ReceiptSheet sheet = sheetOf(host_, std::get<CorrectedReceipt>(outcome));
        const auto& printer = *host_.answer(ReceiptPrinterQuery{});
        // Without a printer set up, the receipt is still shown, on a default roll.
        Paper paper = receiptPaper(receiptPrintData(sheet), printer ? printer->roll : PaperRoll());
        if (host_.answer(PapersAreMarkedQuery{})) paper = withTrialMark(std::move(paper));
        paper_->setPaper(paper);
        // Has to be set before refresh(), which then shows the paper and hides both correction
        // buttons, and before tellPrinted(), which takes a result without a sheet for one of
        // another sale.
        sheet_ = sheet;
        tell(corrected, false);
        refresh();
    }
    tellPrinted(asked, co_await printed);
}

// Takes the sheet by value: setSale() may clear sheet_ while the printer is busy.
Task<> CorrectionPanel::print(ReceiptSheet sheet) {
    const LocalReceipt sale = sheet.receipt;
    PrintReceiptCommand command{{}, std::move(sheet)};
    tellPrinted(sale, co_await host_.carryOut(std::move(command)));
}

void CorrectionPanel::tellPrinted(const LocalReceipt& sale, PrintAnswer problem) {
    // A print that went well for a sale no longer shown is passed over in silence; only a problem
    // is told.
    if (!sheet_ || sheet_->receipt.id != sale.id) {
        if (problem) tellElsewhere(sale, notPrintedText(*problem));
        return;
    }
    // A printer that took it may have spoilt it: the code is on no other paper.
    setShown(printAgain_, true);
    // The filing stands even if the paper failed, so the text says both: first that it is
    // registered, then what went wrong with the print.
    tell(problem ? corrected + u' ' + notPrintedText(*problem) : corrected, problem.has_value());
}

void CorrectionPanel::tellElsewhere(const LocalReceipt& sale, const QString& problem) {
    showNotice(this, textElsewhere(sale, problem), {.isError = true, .persistent = true});
}

void CorrectionPanel::refresh() {
    setShown(paper_, sheet_.has_value());
    setShown(amend_, !sheet_);
    setShown(fileLate_, !sheet_);
    if (!sale_) return;
    const auto filings = host_.answer(FilingsOfSaleQuery{{}, sale_->id});
    const CorrectionFacts facts{tillFilesReceipts(host_), filings, now()};
    // A missing permission goes before any reason that lies in the receipt. An empty text stands
    // for no block.
    const auto refusal = permissionRefusal(host_, Permission::fiscalRetry);
    amend_->setBlocked((refusal ? refusal : correctionBlockReason(facts, *sale_)).value_or(QString()));
    fileLate_->setBlocked((refusal ? refusal : lateFilingBlockReason(facts, *sale_)).value_or(QString()));
}

}  // namespace zeq
