/*
 * Shows one kept sale from top to bottom: the sum that was due, number and time, the sold lines,
 * further facts, and the button that takes the sale back. setReceipt keeps a copy, and refresh
 * fills the widgets from it together with what the host answers about returns, printer, staff and
 * day. A change in a watched answer therefore redraws the same sale. Printing and taking back
 * start from the buttons or from F9 and F8, and both read the kept copy, so a sale has to be set
 * before either can run.
 */
#include "app/receipts/ui/receipt_inspector.h"

#include <ranges>

#include "app/checkout/receipt_summary.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/drawer/drawer.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/kit/tables/list_column.h"
#include "app/members/member.h"
#include "app/receipts/receipt_copy.h"
#include "app/receipts/ui/return_editor.h"
#include "app/receipts/ui/unprinted_receipts.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// The place serves as id, since one product may stand on two lines. The colour follows the
// category, or the name where the product has none.
SideListItem itemOf(const SaleLineTotals& priced, size_t place) {
    const Product& product = priced.line.product;
    return {
        .id = QString::number(place),
        .name = product.name,
        .subtitle = quantityText(priced.line.quantity, product.unit) + u" × "_s + formatMoney(product.price),
        .value = formatMoney(priced.amount),
        .mark = {.name = product.name, .colourKey = ColourKey(product.categoryId.value_or(product.name))}};
}

}  // namespace

ReceiptInspector::ReceiptInspector(const Host& host, ScreenLayout layout, QWidget* parent)
    : QWidget(parent),
      host_(host),
      paid_(new KitListHero(u"receipt-paid"_s, u"Төлсөн дүн"_s)),
      print_(new PanelPrimaryAction(u"receipt-reprint"_s, u"Хэвлэх"_s, KitIconName::print)),
      head_(new RowTile(u"receipts-inspector"_s, rowStyles::list, {})),
      lines_(new KitSideList(u"receipt-line"_s, u"Бараа"_s)),
      facts_(new FactList(u"receipt"_s)),
      takeBack_(new KitIconButton(u"receipt-return"_s, KitIconName::returns, u"Буцаалт"_s,
                                  KitIconButtonStyle::well, 48)),
      refresh_(this, [this] { refresh(); }) {
    paid_->setAction(print_);
    print_->whenPressed([this] { return printAgain(); });
    print_->setHint(u"F9"_s);
    takeBack_->whenPressed([this] { return takeSaleBack(this, host_, *sale_); });
    takeBack_->setNote(u"F8"_s);
    // The keys press the buttons instead of starting the work themselves, so a key and a tap go
    // the same way.
    bindKey(this, Qt::Key_F9, [this] { print_->press(); });
    bindKey(this, Qt::Key_F8, [this] { takeBack_->press(); });
    auto* sold = column();
    sold->gap(14).add(lines_).add(facts_).stretch();
    QWidget* middle = holder(sold);
    if (layout != ScreenLayout::tall) middle = new ScrollBox(middle);
    column(this)->insets(0, 0, 0, 10).gap(14).add(paid_).add(head_).add(middle, 1).add(takeBack_);
    // refresh asks the host anew for these, so a change in one of them can alter the facts or
    // block a button while the sale stays the same.
    refresh_.watch(host.answer(ReturnCountQuery{}));
    refresh_.watch(host.answer(DayOpenQuery{}));
    refresh_.watch(host.answer(ReceiptPrinterQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh_.watch(host.answer(MembersQuery{}));
}

void ReceiptInspector::setReceipt(const LocalReceipt& sale) {
    sale_ = sale;
    refresh();
}

void ReceiptInspector::refresh() {
    // A watched answer may change before a sale was ever set.
    if (!sale_) return;
    paid_->setFigure({.value = formatMoney(sale_->totals.due), .key = u"receipt-paid-amount"_s});
    print_->setBlocked(*host_.answer(ReceiptPrinterQuery{}) ? QString() : u"Принтер алга"_s);
    const QString table = sale_->tableName.isEmpty() ? QString() : u"Ширээ: "_s + sale_->tableName;
    head_->setContent({.title = u"Баримт №"_s + sale_->number,
                       .subtitle = withDots({formatSlashDateTime(sale_->completedAt), sale_->actor, table}),
                       .mark = {.icon = KitIconName::receipt, .size = 40}});
    std::vector<SideListItem> lines;
    for (const SaleLineTotals& priced : sale_->totals.lines)
        lines.push_back(itemOf(priced, lines.size()));
    lines_->setItems(lines, QString::number(lines.size()) + u" мөр"_s);

    std::vector<FactRow> facts;
    // Both kinds of discount make one row, as a negative sum: 500 and 300 read as -800. Without a
    // discount the row is left out.
    if (const Tugriks off = sale_->totals.discountTotal + sale_->totals.ruleDiscountTotal; !off.isZero())
        facts.push_back({u"Хөнгөлөлт"_s, formatMoney(-off)});
    const auto member = sale_->customerId ? host_.answer(MemberQuery{{}, *sale_->customerId}) : std::nullopt;
    if (member) facts.push_back({u"Гишүүн"_s, member->name});
    // The banner shows what was due.
    for (const PaymentFact& fact : receiptPaymentSummary(*sale_) | std::views::drop(1))
        facts.push_back({fact.label, fact.value});
    const auto returns = host_.answer(ReturnsOfSaleQuery{{}, sale_->id});
    for (const SaleReturnRecord& record : returns)
        facts.push_back({record.number, formatMoney(-record.amount())});
    facts_->setFacts(facts);
    // The first reason found wins: the right of the signed-in person, then what the sale and its
    // returns forbid, then a closed day.
    auto refusal = returnsRefusal(host_);
    if (const auto problem = refundBlockReason(*sale_, returns); problem && !refusal)
        refusal = returnProblemMessage(*problem);
    // all_of also holds for an empty list, so a sale without tenders counts as cash and needs an
    // open day too.
    const bool isCash = std::ranges::all_of(
        sale_->payments, [](const PaymentTender& payment) { return payment.kind == PaymentKind::cash; });
    if (!refusal && isCash && !*host_.answer(DayOpenQuery{}))
        refusal = returnProblemMessage(RefundProblem::dayClosed);
    takeBack_->setBlocked(refusal.value_or(QString()));
}

Task<> ReceiptInspector::printAgain() {
    // Another one may show by the time that it is out.
    const LocalReceipt sale = *sale_;
    // The qualifier is needed: the member function of the same name hides the free one.
    const PrintedAgain printed = co_await zeq::printAgain(host_, sale);
    showNotice(this, printed.notice(), {.isError = printed.problem.has_value()});
    if (!printed.problem) tellPrinted(this, sale);
}

}  // namespace zeq
