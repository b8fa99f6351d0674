/*
 * Lets a person choose how many labels of a product to print, and prints them. The card itself is
 * short-lived: count, product and running actions are kept in the page's LabelWish, which a card
 * made anew picks up where the last one stopped. Anything that may finish later therefore holds on
 * to the wish and not to the card.
 */
#include "app/catalog/ui/label_card.h"

#include "app/catalog/ui/label_printing.h"
#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

/// Empty: its labels can be printed.
static QString labelProblem(const PrinterConfig* printer, const Product& product) {
    // The printer is asked about first, since without one no barcode would help.
    if (!printer) return u"Принтер сонгоогүй"_s;
    if (product.barcodes.isEmpty()) return u"Баркод алга."_s;
    return printableCode(product.barcodes) ? QString() : u"Зураасан код хэвлэх боломжгүй"_s;
}

Task<std::optional<int>> askForCopies(const QWidget* from, int now) {
    const auto isWrong = [](const QString& text) {
        // An empty field isn't called wrong while typing; it ends as no answer. A number too long
        // for an int makes toInt() give 0, so it is refused like 0 itself.
        return !text.isEmpty() && (text.toInt() < 1 || text.toInt() > mostCopies);
    };
    NumberPrompt prompt{.title = u"Хэдэн шошго?"_s,
                        .initial = QString::number(now),
                        .hint = u"1–%1"_s.arg(mostCopies),
                        .isOver = isWrong,
                        .icon = KitIconName::print};
    const auto text = co_await promptText(from, std::move(prompt));
    co_return text && !text->isEmpty() ? std::optional(text->toInt()) : std::nullopt;
}

// At 1 there is no step down and at mostCopies none up, so stepping can't leave the range that
// typing allows.
void setCopies(KitStepper& stepper, int now, const std::function<void(int)>& choose,
               std::function<void()> type) {
    KitStepper::Steps steps{.value = std::move(type)};
    if (now > 1) steps.less = [choose, now] { choose(now - 1); };
    if (now < mostCopies) steps.more = [choose, now] { choose(now + 1); };
    stepper.set(QString::number(now), std::move(steps));
}

static Task<> printWished(LabelWish& wish, CatalogDesk desk, Product product) {
    // value() throws without a printable code. The button gets its action only where
    // labelProblem() found nothing, which includes that code.
    const QString code = printableCode(product.barcodes).value();
    // Desk and product are the coroutine's own copies, as the card that started it may be gone
    // before the printer answers.
    const PrintedLabels printed = co_await printLabels(desk, product, code, wish.count);
    showNotice(wish.page, printed.text, {.isError = !printed.isPrinted});
}

static Task<> typeCopies(LabelWish& wish) {
    const QString product = wish.productId;
    const auto count = co_await askForCopies(wish.page, wish.count);
    // The page may have moved on to another product while the number was typed; the answer was
    // meant for the earlier one and is dropped.
    if (!count || wish.productId != product) co_return;
    wish.count = *count;
    wish.changed();
}

LabelCard::LabelCard(const CatalogDesk& desk, const Product& product, LabelWish& wish)
    : KitCard(KitCardSize::small, u"barcodes-print"_s),
      wish_(wish),
      copies_(new KitStepper(u"barcodes-copies"_s)),
      print_(new KitButton(u"barcodes-print-go"_s, u"Хэвлэх"_s, KitButtonTone::secondary)) {
    // Another product starts at 1 again, while a card made anew for the same one keeps the count:
    // after 5 labels of A, A still shows 5 and B shows 1.
    if (std::exchange(wish.productId, product.id) != product.id) wish.count = 1;
    const PrinterConfig* printer = labelPrinterOf(desk.host);
    const QString problem = labelProblem(printer, product);
    RowStyle style = rowStyles::side;
    style.titleSize = 16;
    auto* title = new RowTile({}, style,
                              {.title = u"Шошго хэвлэх"_s,
                               .subtitle = problem.isEmpty() ? placeOf(*printer) : problem,
                               .mark = {.icon = KitIconName::print, .colourKey = ColourKey(2)}});
    print_->setIcon(KitIconName::print);
    // The card may be made while labels are still being printed, so it has to take over the busy
    // state.
    print_->setBusy(wish.action.isRunning());
    if (problem.isEmpty()) {
        print_->whenPressed([&wish, desk, product] {
            wish.action.run([&wish, desk, product] { return printWished(wish, desk, product); });
        });
    }
    auto* line = row();
    line->gap(12).add(copies_).add(print_, 1);
    column(this)->insets(14, 10).gap(8).add(title).add(line);
    refresh();
}

void LabelCard::refresh() {
    const auto choose = [this](int count) {
        wish_.count = count;
        refresh();
    };
    // The steps hold the count of this moment, which is why choose() ends in another refresh().
    // Typing captures the wish alone, as it may outlast the card.
    setCopies(*copies_, wish_.count, choose,
              [&wish = wish_] { wish.typing.run([&wish] { return typeCopies(wish); }); });
}

}  // namespace zeq
