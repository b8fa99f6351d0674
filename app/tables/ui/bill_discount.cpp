/*
 * Asks the cashier for a discount on the whole order in a dialog and writes it straight into the
 * order. openBillDiscount shows the dialog and waits for it; submitting the field and pressing the
 * confirm button share one step, which closes the dialog only once the edit is accepted.
 * Cancelling leaves the order as it was.
 */
#include "app/tables/ui/bill_discount.h"

#include "app/core/text.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale_texts.h"

namespace zeq {

namespace {

QWidget* discountDialog(SaleOrderController& order, BasisPoints highest, const Answer<Done>& answer) {
    auto* field = new NumberField(u"bill-discount-field"_s, {.label = u"Хөнгөлөлт"_s, .suffix = u"%"_s},
                                  {.isDecimal = true});
    const BasisPoints now = order->discount;
    // No discount gives an empty field rather than a zero; a present one is selected below, so
    // typing replaces it.
    field->setText(now.isZero() ? QString() : formatPercent(now));
    field->input()->selectAll();
    field->setAutofocus(true);
    auto* help = new Label(u"Дээд тал нь %1%."_s.arg(formatPercent(highest)),
                           {.size = 13, .colour = &SurfaceTheme::inkMuted});
    // Holds the order by reference, so the order must outlive the dialog. A refusal keeps the
    // dialog open and puts its error in place of the help.
    const auto apply = [&order, highest, answer, field, help] {
        const EditResult problem = editOrder(order, setDiscountFromText, field->text(), highest);
        if (!problem) return answer({});
        field->setError(discountRefusal(problem == OrderEditProblem::discountTooHigh, highest));
        setShown(help, false);
    };
    QObject::connect(field, &KitTextField::submitted, field, apply);
    auto* cancel = new KitButton(u"bill-discount-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    cancel->whenPressed([answer] { answer.dismiss(); });
    auto* confirm = new KitButton(u"bill-discount-apply"_s, u"Хэрэглэх"_s);
    confirm->whenPressed(apply);
    auto* body = column();
    body->insets(4).gap(6).add(field).add(help);
    return new KitDialogFrame(u"bill-discount-dialog"_s, u"Хөнгөлөлт"_s, holder(body), {cancel, confirm});
}

}  // namespace

Task<> openBillDiscount(const QWidget* from, SaleOrderController& order, BasisPoints highest) {
    const std::function<QWidget*(const Answer<Done>&)> build = [&](const Answer<Done>& answer) {
        return discountDialog(order, highest, answer);
    };
    co_await showAppDialog<Done>(from, build);
}

}  // namespace zeq
