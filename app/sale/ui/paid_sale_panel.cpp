/*
 * Shows a sale that has been paid: its head, its payments, how the printing goes and a preview of
 * the receipt. paidSaleOf first gathers what the panel needs from the host, and the constructor
 * builds the widgets from that. Afterwards only the print's state changes the content, through
 * showPrinting, while resizeEvent turns the two halves. Enter either prints again or finishes,
 * depending on whether the print failed.
 */
#include "app/sale/ui/paid_sale_panel.h"

#include "app/checkout/receipt_summary.h"
#include "app/checkout/ui/take_goods.h"
#include "app/core/literals.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/brand/brand_marks.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/stage.h"
#include "app/printing/paper_mark.h"
#include "app/printing/receipt_paper.h"
#include "app/printing/ui/paper_view.h"

namespace zeq {

namespace {

// In the look's units: from this width on the two halves stand side by side.
constexpr double widthForTwo = 600;

struct PrintText {
    QString title;
    QString subtitle;
    bool isProblem = false;
};

PrintText printText(const SaleReceiptPrint& print) {
    // A print without a state yet counts as still printing.
    switch (print.state()->value_or(ReceiptPrintState::printing)) {
        case ReceiptPrintState::printed:
            return {u"Баримт хэвлэгдлээ"_s, u"Хуулбар: Тайлан → Баримт"_s};
        case ReceiptPrintState::failed:
            return {u"Хэвлэгдсэнгүй"_s,
                    print.problem() == PrintProblem::noPaper ? u"Цаас дууссан"_s : u"Принтерээ шалгана уу"_s,
                    true};
        case ReceiptPrintState::noPrinter:
            return {u"Принтер сонгоогүй"_s, u"Тохиргоо → Тоног төхөөрөмж"_s, true};
        case ReceiptPrintState::printing:
            break;
    }
    // Reached only while printing; the other states have returned above.
    return {u"Хэвлэж байна…"_s, {}};
}

}  // namespace

// Finds out how the receipt stands with the tax before the sheet is asked for. The flag for a
// missing tax receipt is set for a taxed sale that this till should have filed but didn't, and for
// a sale without taxed lines.
PaidSale paidSaleOf(const Host& host, const LocalReceipt& receipt) {
    const bool isTaxed = hasTaxedLines(receipt.totals);
    const bool tillFiles = host.answer(CurrentMerchantSettingsQuery{}).has_value();
    // The last filed sale counts only if its key is this receipt's id; otherwise it belongs to
    // another sale.
    const bool isFiled = tillFiles && host.answer(LastFiledSaleQuery{})->has_value() &&
                         host.answer(LastFiledSaleQuery{})->value().key == receipt.id;
    // Only what was sold on credit is kept without the receipt that it would need.
    const bool isUnfiled = tillFiles && isTaxed && !isFiled;
    // The record marked as not filed goes into the sheet only in that one case. In the others the
    // sheet is asked for without a record.
    const auto record =
        isUnfiled ? std::optional(fiscalReceiptFor(receipt, FiscalReceiptState::notFiled)) : std::nullopt;
    const ReceiptSheetQuery sheet{{}, receipt, record};
    return {host.answer(sheet), isUnfiled || !isTaxed, host.answer(PapersAreMarkedQuery{})};
}

// print is shared, so the panel keeps it alive for as long as it shows its state and may print
// again.
PaidSalePanel::PaidSalePanel(const PaidSale& sale, Host& host, const PaperRoll& roll,
                             std::shared_ptr<SaleReceiptPrint> print, std::function<void()> done)
    : print_(std::move(print)),
      done_(std::move(done)),
      printing_(new RowTile(u"sale-print-status"_s, rowStyles::list, {})),
      again_(new KitIconButton(u"sale-print-again"_s, KitIconName::print, u"Дахин хэвлэх"_s,
                               KitIconButtonStyle::tonal, 48)),
      refresh_(this, [this] { showPrinting(); }) {
    setObjectName(u"sale-result-focus"_s);
    // Qt tells the main Enter key from the one on the number pad, so both are bound.
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
        bindKey(this, key, [this] { submit(); });
    takeOverSale(this, host, {.kept = [this] { done_(); }});
    // Without focus the button can't take Enter for itself, and the key reaches submit.
    again_->setFocusPolicy(Qt::NoFocus);
    again_->whenPressed([this] { print_->printAgain(); });
    printing_->addTrailing(again_);

    auto* facts = new FactList(u"sale"_s);
    std::vector<FactRow> rows;
    for (const PaymentFact& fact : receiptPaymentSummary(sale.sheet.receipt))
        rows.push_back({fact.label, fact.value});
    facts->setFacts(rows);
    // The facts scroll and take the spare height, so the head and the printing row stay in view
    // when there are many payments.
    auto* texts = column();
    texts->gap(12)
        .add(makeHead(sale))
        .add(new ScrollBox(holder(&column()->add(facts).stretch())), 1)
        .add(printing_);
    QWidget* beside = holder(texts);
    beside->setObjectName(u"sale-result-column"_s);

    auto* paper = new PaperView(u"sale-receipt"_s, PaperFit::whole, {320, 300});
    // The preview is made for the same roll as given, and gets the trial mark only for a trial
    // sale.
    Paper printed = receiptPaper(receiptPrintData(sale.sheet), roll);
    paper->setPaper(sale.isTrial ? withTrialMark(std::move(printed)) : printed);
    auto* preview = new KitCard(KitCardSize::small, u"sale-receipt-column"_s);
    column(preview)->insets(12).add(paper, 1);

    auto* halves = row(this);
    // The preview is added first and the texts second. resizeEvent relies on this order for its
    // indexes and direction.
    halves->gap(16).add(preview, 4).add(beside, 7);
    halves_ = halves;
    // Later states come through the watch; the call after it shows the present one.
    refresh_.watch(print_->state());
    showPrinting();
}

QWidget* PaidSalePanel::makeHead(const PaidSale& sale) {
    auto* title = new Label(u"Төлбөр төлөгдлөө"_s,
                            {.size = 18, .weight = TextWeight::heavy, .lineHeight = 1.3}, {.lines = 2});
    title->setObjectName(u"sale-paid"_s);
    auto* number = new Label(u"Баримт №"_s + sale.sheet.receipt.number,
                             {.size = 14, .colour = &SurfaceTheme::inkMuted, .tabular = true});
    number->setObjectName(u"sale-number"_s);
    auto* texts = column();
    texts->add(title).add(number);
    auto* line = row();
    line->gap(14).add(new SuccessSeal(u"sale-seal"_s, 44), 0, Qt::AlignVCenter).add(texts, 1);
    // Both additions at the right are optional: the badge depends on hasNoTaxReceipt, the large
    // number on a call number that isn't empty.
    if (sale.hasNoTaxReceipt)
        line->add(kitBadge(u"Татварын баримт биш"_s, Tone::care, u"sale-not-tax-receipt"_s), 0,
                  Qt::AlignVCenter);
    // What the guest is called by, not what the shop keeps the sale by.
    if (const QString& call = sale.sheet.receipt.callNumber; !call.isEmpty()) {
        auto* caption = new Label(u"Захиалгын дугаар"_s, {.size = 14, .colour = &SurfaceTheme::inkMuted});
        auto* figure = new Label(call, {.size = 32, .weight = TextWeight::heavy, .tabular = true});
        figure->setObjectName(u"sale-call-number"_s);
        line->add(holder(&column()->add(caption, 0, Qt::AlignRight).add(figure, 0, Qt::AlignRight)), 0,
                  Qt::AlignVCenter);
    }
    auto* card = new KitCard;
    column(card)->insets(16, 12).add(line);
    return card;
}

void PaidSalePanel::showPrinting() {
    // Text, icon, tone and the button follow from this one reading. Printing again is possible
    // after a print, a failure or a missing printer, but not while printing still runs.
    const PrintText text = printText(*print_);
    printing_->setContent(
        {.title = text.title,
         .subtitle = text.subtitle,
         .mark = {.icon = text.isProblem ? KitIconName::alert : KitIconName::print,
                  .colourKey = ColourKey(0),
                  .size = 36,
                  .tone = text.isProblem ? &SurfaceTheme::toneOrange : &SurfaceTheme::toneBlue},
         .isDanger = text.isProblem});
    // The roll may have ended in the middle of the code: only the receipt itself has it.
    again_->setEnabled(*print_->state() == ReceiptPrintState::printed || text.isProblem);
    // The key is named only when submit would really print again.
    again_->setNote(print_->hasFailed() ? u"Enter"_s : QString());
}

// Where it is narrow the receipt follows below.
void PaidSalePanel::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    const bool hasRoom = lookOf(this).units(double(width())) >= widthForTwo;
    // From bottom to top the first half, the preview, lands below the texts.
    halves_->setDirection(hasRoom ? QBoxLayout::LeftToRight : QBoxLayout::BottomToTop);
    // Side by side the halves share the width 4 to 7. Stacked, the preview gets all the spare
    // height and the texts only what they need.
    halves_->setStretch(0, hasRoom ? 4 : 1);
    halves_->setStretch(1, hasRoom ? 7 : 0);
}

// A receipt that didn't print isn't passed over.
void PaidSalePanel::submit() {
    // After a failure Enter presses the button, so it takes the same way as a press by hand. In
    // any other state, also while still printing, it finishes.
    print_->hasFailed() ? again_->press() : done_();
}

}  // namespace zeq
