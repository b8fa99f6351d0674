/*
 * Carries out what the cashier can do with the cart: discount, clearing, member, debt repayment,
 * receipts, kitchen and tables. An action reads fresh facts where it needs them, may wait for a
 * dialog, then edits the shared order or sends a command to the host, and mostly gives the focus
 * back at its end. Since the order can change during a wait, later steps read it again through
 * order(). Dialogs and the hooks for focus and clearing come from the screen in CartWork.
 */
#include "app/sale/ui/cart_actions.h"

#include "app/checkout/ui/member_picker.h"
#include "app/core/text.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kitchen/ui/unsent_lines.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale_texts.h"
#include "app/server/staff_access.h"

namespace zeq {

Task<> enterOrderDiscount(const QWidget* from, SaleOrderController& order, BasisPoints most) {
    const BasisPoints now = order->discount;
    // A discount of zero opens the prompt empty, so there is nothing to delete before typing.
    NumberPrompt prompt{.title = u"Хөнгөлөлт"_s,
                        .initial = now.isZero() ? QString() : formatPercent(now),
                        .isDecimal = true,
                        .unit = u"%"_s,
                        .hint = mostPercentText(most),
                        .icon = KitIconName::discount};
    // Text that can't be read counts as zero here and so isn't over the limit. The edit below
    // judges the text that is finally entered.
    prompt.isOver = [most](const QString& text) {
        return parsePercentHundredths(text).value_or(BasisPoints()) > most;
    };
    const auto text = co_await promptText(from, std::move(prompt));
    // No text means that the prompt was called off, and the discount stays.
    if (text) {
        const auto problem = editOrder(order, setDiscountFromText, *text, most);
        if (problem) {
            const bool isTooHigh = problem == OrderEditProblem::discountTooHigh;
            showNotice(from, discountRefusal(isTooHigh, most), {.isError = true});
        }
    }
}

CartActions::CartActions(QWidget* panel, Host& host, CartWork work, std::function<void()> refresh)
    : panel_(panel),
      host_(host),
      work_(std::move(work)),
      refresh_(std::move(refresh)),
      action_(panel),
      typing_(panel) {}

CartFacts CartActions::facts() const {
    return readCartFacts(host_);
}

// The hook is optional; a screen without it keeps the focus as it is.
void CartActions::refocus() const {
    if (work_.refocus) work_.refocus();
}

Task<> CartActions::enterDiscount() {
    co_await enterOrderDiscount(panel_, order(), facts().mostDiscount);
    refocus();
}

void CartActions::removeDiscount() {
    // The same edit as for a typed discount, with no text and a maximum of zero.
    editOrder(order(), setDiscountFromText, QString(), BasisPoints());
}

Task<> CartActions::clearOrder() {
    // A copy from before the question. It decides whether clearing is allowed and what the
    // question says; the order itself is read again after the answer.
    const CartFacts facts = this->facts();
    const QString refusal = facts.clearRefusal();
    if (!refusal.isEmpty()) {
        // An empty order says so itself.
        if (!facts.order.lines.empty()) showNotice(panel_, refusal, {.isError = true});
        co_return;
    }
    const bool isSent = facts.hasSentLines();
    const QString what = rowCountText(qint64(facts.order.lines.size())) + u" арилна."_s +
                         moneyToGiveBackText(host_, facts.order);
    // Without a value the cashier has called it off. An empty reason is a yes to the plain
    // question, which asks for none.
    std::optional<QString> reason;
    // A reason is asked for when lines have gone to the kitchen and the screen has a dialog for
    // it. Otherwise the plain question does.
    if (isSent && work_.dialogs.pickVoidReason) {
        reason = co_await work_.dialogs.pickVoidReason(panel_, what);
    } else {
        Question question{.title = u"Захиалга цэвэрлэх үү?"_s,
                          .confirm = u"Цэвэрлэх"_s,
                          .message = what,
                          .danger = true,
                          .confirmKey = Qt::Key_F8,
                          .key = u"sell-clear-question"_s};
        if (co_await ask(panel_, std::move(question))) reason.emplace();
    }
    if (reason) {
        // Required before the order is touched, and after the answer, just when sent lines are to
        // be voided.
        if (isSent) requirePermission(host_, Permission::kitchenVoid);
        // The table stays the one that it was for. What is added while the kitchen's papers print is the next
        // order.
        SaleOrder cleared{.source = order()->source};
        // Filled and sent only for an order with sent lines.
        VoidTableLinesCommand all{.reason = *reason};
        if (isSent) {
            // With sent lines the order keeps its lines for now, and the command names each
            // product with an empty new quantity. Lines of one product share one entry. Without
            // sent lines, only the source is left.
            cleared.lines = order()->lines;
            for (const OrderLine& line : cleared.lines)
                all.newQuantities[line.product.id] = {};
        }
        // The order and the screen change before the kitchen is awaited, so the cashier needn't
        // wait for it.
        order().set(std::move(cleared));
        if (work_.cleared) work_.cleared();
        if (isSent) co_await host_.carryOut(std::move(all));
    }
    refocus();
}

Task<> CartActions::pickMember() {
    const auto member = co_await findMember(panel_, host_);
    // A search that was called off leaves the order's member as it was.
    if (member) editOrder(order(), setOrderMember, member);
    refocus();
}

void CartActions::removeMember() {
    // An optional without a value takes the member off the order.
    editOrder(order(), setOrderMember, std::optional<QString>());
    refocus();
}

Task<> CartActions::takeRepayment() {
    const CartFacts facts = this->facts();
    // Needs a member on the order and a screen that has this dialog.
    if (!facts.member || !work_.dialogs.takeRepayment) co_return;
    const bool isPaid = co_await work_.dialogs.takeRepayment(panel_, *facts.member);
    if (isPaid) {
        showNotice(panel_, u"Төлбөр бүртгэгдлээ."_s);
        // He came for his debt alone: what is sold next is somebody else's.
        if (order()->lines.empty()) editOrder(order(), setOrderMember, std::optional<QString>());
        // Called even if the order wasn't edited, since the payment alone changes no line.
        refresh_();
    }
    refocus();
}

Task<> CartActions::showReceipts() {
    const QString refusal = facts().mayNotReadReceipts;
    // An empty refusal means that the receipts may be read. Otherwise its text is shown, and the
    // dialog isn't opened.
    if (!refusal.isEmpty()) co_return showNotice(panel_, refusal, {.isError = true});
    co_await work_.dialogs.showReceipts(panel_);
    refocus();
}

Task<> CartActions::sendToKitchen() {
    const CartFacts facts = this->facts();
    // While one sending runs, a second press does nothing, and neither does one with no unsent
    // lines.
    if (facts.isSending || !facts.hasUnsentLines()) co_return;
    co_await sendOrderToKitchen(panel_, host_);
}

Task<> CartActions::leaveTable() {
    // A screen without the dialog leaves the table unasked. With it, a no keeps the table and ends
    // here.
    bool mayLeave = true;
    if (work_.dialogs.confirmUnsentLines) mayLeave = co_await work_.dialogs.confirmUnsentLines(panel_);
    if (!mayLeave) co_return;
    host_.write(LeaveTableChange());
    refocus();
}

Task<> CartActions::moveTable() {
    // Needs the screen to have supplied this dialog. The focus returns when it has ended, whether
    // or not a table was moved.
    co_await work_.dialogs.moveTable(panel_);
    refocus();
}

}  // namespace zeq
