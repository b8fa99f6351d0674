/*
 * Shows a preview of an item's label and prints copies of it. The chosen code and the number of
 * copies live here, not in the draft, so changing them leaves the item unedited. Each change of
 * the draft runs refresh(), which brings the codes, the copies, the preview and the printer line
 * up to date. Printing saves the form first and then works from the stored product, while the
 * preview shows the draft.
 */
#include "app/catalog/ui/item_labels.h"

#include "app/catalog/ui/label_card.h"
#include "app/catalog/ui/label_printing.h"
#include "app/codes/codes.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/marks/label.h"
#include "app/printing/label_paper.h"
#include "app/printing/ui/paper_view.h"

namespace zeq {

ItemLabels::ItemLabels(ItemForm& form)
    : form_(form),
      preview_(new PaperView(u"barcodes-label-preview"_s, PaperFit::whole)),
      code_(new KitDropdownField(u"barcode-code"_s, {.label = u"Баркод"_s, .hint = u"Баркод алга."_s})),
      copies_(new KitStepper(u"label-copies"_s)),
      note_(paragraph({}, {.size = 13, .colour = &SurfaceTheme::inkMuted})),
      print_(new KitButton(u"label-print"_s, u"Шошго хэвлэх"_s, KitButtonTone::secondary)),
      all_(row(this)),
      typing_(this) {
    code_->whenChosen([this](int place) { choose(codesOf(form_.record()).value(place)); });
    print_->setIcon(KitIconName::print);
    print_->whenPressed([this] { return print(); });
    auto* copies = row();
    copies->gap(12).add(new Label(u"Хувь"_s, {.size = 15}), 1).add(copies_);
    QWidget* copiesRow = holder(copies);
    copiesRow->setObjectName(u"label-copies-row"_s);
    auto* controls = column();
    controls->gap(12).add(code_).add(copiesRow).add(note_).add(print_).stretch();
    all_->gap(16).add(preview_, 1, Qt::AlignCenter).add(controls, 1);
    // A service has no labels, so the whole part is hidden and its preview isn't drawn.
    form.show([this](const ItemDraft& draft) {
        const bool hasLabels = draft.kind != ItemKind::service;
        setShown(this, hasLabels);
        if (hasLabels) refresh();
    });
}

// Only what is printed changes, not the item.
void ItemLabels::choose(const QString& code) {
    labelCode_ = code;
    refresh();
}

// The choice is kept by its text, not its place, so it survives a reordering. If the chosen code
// is removed, the first one takes over; without codes the result is empty.
QString ItemLabels::chosenCode() const {
    const QStringList codes = codesOf(form_.record());
    return codes.contains(labelCode_) ? labelCode_ : codes.value(0);
}

void ItemLabels::refresh() {
    const QStringList codes = codesOf(form_.record());
    std::vector<PopupRow> rows;
    for (const QString& code : codes)
        rows.push_back({.key = u"barcode-code-"_s + code, .text = code});
    code_->setOptions(std::move(rows));
    // Without codes the place is -1, so none is selected.
    code_->setSelected(int(codes.indexOf(chosenCode())));
    code_->setEnabled(!codes.isEmpty());
    refreshCopies();
    refreshPreview();
    refreshPrinter();
}

void ItemLabels::refreshCopies() {
    const auto choose = [this](int count) {
        count_ = count;
        refreshCopies();
    };
    // The stepper gets the count and its callbacks anew each time; a step stores the count and
    // comes back here to show it.
    setCopies(*copies_, count_, choose, [this] { typing_.run([this] { return typeCopies(); }); });
}

void ItemLabels::refreshPreview() {
    const PrinterConfig* printer = labelPrinterOf(form_.desk().host);
    // Without a printer the preview still needs a size, and takes 50 × 30 mm.
    const LabelSize size = printer ? printer->label : LabelSize::mm50x30;
    const ItemDraft draft = form_.record();
    const PriceLabel label{draft.name.trimmed(), chosenCode(), form_.tillPrice().value_or(Tugriks()), now(),
                           draft.unit};
    // Stands for what the preview shows: new paper is made only when this text differs from the
    // last one. The time is left out, as it would differ at nearly every refresh.
    const QString wanted =
        u"%1\n%2\n%3\n%4"_s.arg(label.name, label.barcode, wireText(size)).arg(label.price.value);
    if (std::exchange(shown_, wanted) != wanted) preview_->setPaper(labelPaper(label, size));
}

void ItemLabels::refreshPrinter() {
    const PrinterConfig* printer = labelPrinterOf(form_.desk().host);
    const QString code = chosenCode();
    note_->setObjectName(printer && !code.isEmpty() ? u"label-printer-line"_s : u"label-print-reason"_s);
    // The missing barcode is named before the missing printer, so one reason shows at a time.
    if (code.isEmpty()) {
        note_->setText(u"Эхлээд баркод нэмнэ үү"_s);
    } else if (!printer) {
        note_->setText(u"Шошгоны принтер алга. Тохиргоо → Тоног төхөөрөмж."_s);
    } else {
        note_->setText(u"Принтер: %1 · %2×%3 мм"_s.arg(placeOf(*printer))
                           .arg(widthOf(printer->label))
                           .arg(heightOf(printer->label)));
    }
    // A code that isn't an EAN-13 leaves the button off, even with a printer.
    print_->setEnabled(printer && normalizeEan13(code));
}

Task<> ItemLabels::typeCopies() {
    // Closing the question without an answer keeps the count.
    count_ = (co_await askForCopies(this, count_)).value_or(count_);
    refreshCopies();
}

Task<> ItemLabels::print() {
    // Both are read before the form is saved, so that what was chosen at the press is printed,
    // whatever changes while waiting.
    const int copies = count_;
    const QString code = chosenCode();
    const std::optional<Refusal> problem = co_await form_.saveFirst();
    const QString failure = problem ? problem->text : QString();
    const Product* stored = form_.stored();
    // A new item that couldn't be saved has nothing stored to print. A known item goes on with its
    // stored version, and the notice says so.
    if (!stored) co_return showNotice(this, failure, {.isError = true});
    // Copied, as the stored product may change or move while the printer is awaited.
    const Product product = *stored;
    // A code typed just now may be missing from the stored version if saving failed; one of the
    // stored barcodes is then used.
    const auto printable =
        printableCode(product.barcodes.contains(code) ? QStringList{code} : product.barcodes);
    if (!printable) co_return;
    const PrintedLabels printed = co_await printLabels(form_.desk(), product, *printable, copies);
    const QString text =
        problem ? failure + u" Хадгалсан хувилбараар хэвлэнэ. "_s + printed.text : printed.text;
    showNotice(this, text, {.isError = !printed.isPrinted || problem});
}

void ItemLabels::resizeEvent(QResizeEvent*) {
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    all_->setDirection(isTall ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
}

}  // namespace zeq
