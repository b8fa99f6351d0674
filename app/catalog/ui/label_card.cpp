#include "app/catalog/ui/label_card.h"

#include "app/catalog/ui/label_printing.h"
#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

static constexpr int mostCopies = 999;

/// Empty: its labels can be printed.
static QString labelProblem(const PrinterConfig* printer, const Product& product) {
    if (!printer) return u"Принтер сонгоогүй"_s;
    if (product.barcodes.isEmpty()) return u"Баркод алга."_s;
    return printableCode(product.barcodes) ? QString() : u"Зураасан код хэвлэх боломжгүй"_s;
}

LabelCard::LabelCard(const CatalogDesk& desk, const Product& product)
    : KitCard(KitCardSize::small, u"barcodes-print"_s),
      desk_(desk),
      product_(product),
      copies_(new KitStepper(u"barcodes-copies"_s)),
      print_(new KitButton(u"barcodes-print-go"_s, u"Хэвлэх"_s, KitButtonTone::secondary)) {
    const PrinterConfig* printer = labelPrinterOf(desk.host);
    const QString problem = labelProblem(printer, product);
    RowStyle style = rowStyles::side;
    style.titleSize = 16;
    auto* title = new RowTile({}, style,
                              {.title = u"Шошго хэвлэх"_s,
                               .subtitle = problem.isEmpty() ? placeOf(*printer) : problem,
                               .mark = {.icon = KitIconName::print, .colourKey = ColourKey(2)}});
    print_->setIcon(KitIconName::print);
    if (problem.isEmpty()) print_->whenPressed([this] { return print(); });
    auto* line = row();
    line->gap(12).add(copies_).add(print_, 1);
    column(this)->insets(14, 10).gap(8).add(title).add(line);
    refresh();
}

void LabelCard::refresh() {
    const auto step = [this](int next) {
        return [this, next] {
            count_ = next;
            refresh();
        };
    };
    KitStepper::Steps steps;
    if (count_ > 1) steps.less = step(count_ - 1);
    if (count_ < mostCopies) steps.more = step(count_ + 1);
    copies_->set(QString::number(count_), std::move(steps));
}

Task<> LabelCard::print() {
    const PrintedLabels printed =
        co_await printLabels(desk_, product_, printableCode(product_.barcodes).value(), count_);
    showNotice(this, printed.text, {.isError = !printed.isPrinted});
}

}  // namespace zeq
