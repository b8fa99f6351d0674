/*
 * Shows what the current table owes, as a paper preview and as figures, and offers printing,
 * payment, discounts and moves to other tables. The constructor builds the widgets empty and then
 * subscribes one refresh to the order, payment, printing, table, staff and kitchen states. A
 * refresh prices the order anew into data_, from which the preview, the figures and the pay button
 * are filled, and gives the buttons their work or takes it away. Changes to the order come back to
 * the screen through that subscription.
 */
#include "app/tables/ui/bill_screen.h"

#include "app/checkout/checkout.h"
#include "app/core/switched.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/pill.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/printing/printing.h"
#include "app/printing/ui/paper_view.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/cart_actions.h"
#include "app/server/staff_access.h"
#include "app/tables/bill.h"
#include "app/tables/send_rounds.h"
#include "app/tables/ui/order_lines.h"
#include "app/tables/ui/table_panels.h"

namespace zeq {

namespace {

constexpr double paperWidth = 380;

Label* text(const QString& key, TextRole role = {.size = 15, .weight = TextWeight::strong, .tabular = true}) {
    auto* label = new Label({}, role);
    label->setObjectName(key);
    return label;
}

Label* reason(const QString& key, const QString& words) {
    auto* label = new Label(words, {.size = 13, .colour = &SurfaceTheme::inkMuted});
    label->setObjectName(key);
    return label;
}

}  // namespace

BillScreen::BillScreen(TablesModule& tables, Host& host, std::function<void()> pay, QWidget* parent)
    : QWidget(parent),
      tables_(tables),
      host_(host),
      paying_(host.answer(OrderBeingPaidQuery{})),
      pay_(std::move(pay)),
      all_(row(this)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"table-bill"_s);
    all_->gap(16).add(makePaper()).add(makePanel(), 1);
    bindKey(this, Qt::Key_F12, pay_);
    refresh_.watch(order());
    refresh_.watch(paying_);
    refresh_.watch(printing_);
    refresh_.watch(tables.open().state());
    refresh_.watch(tables.open().current());
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh_.watch(host.answer(KitchenDispatchQuery{}));
    watchPriceRules(refresh_, host);
    // The first refresh comes last, since it writes to labels that makePaper and makePanel create.
    refresh();
}

QWidget* BillScreen::makePaper() {
    paper_ = new PaperView(u"bill-paper"_s, PaperFit::actual, {paperWidth, 480});
    auto* scroll = new ScrollBox(paper_);
    scroll->takeRest();
    QWidget* side = holder(&column()->add(scroll, 1));
    side->setObjectName(u"bill-paper-side"_s);
    return side;
}

// Called by makePanel. The rows stay in place whatever the order holds: showFigures hides single
// labels in them and rewrites the rest, so the pointers set here have to be there before the first
// refresh.
QWidget* BillScreen::makeFigures() {
    lines_ = text(u"bill-lines"_s);
    subtotal_ = text(u"bill-subtotal"_s);
    serviceLabel_ = text(u"bill-service-label"_s);
    serviceReason_ = reason(u"bill-service-reason"_s, {});
    serviceAmount_ = text(u"bill-service-amount"_s);
    service_ = new KitToggleChip(u"bill-service"_s, {});
    discountLabel_ = text(u"bill-discount-label"_s);
    discountReason_ = reason(u"bill-discount-reason"_s, {});
    discount_ = new KitToggleChip(u"bill-discount"_s, {});
    due_ = text(u"bill-due"_s, {.size = 28, .weight = TextWeight::heavy, .tabular = true});
    auto* box = new KitCard(KitCardSize::small, u"bill-box"_s);
    auto* all = column(box);
    all->insets(16, 14).gap(10).add(&row()->gap(10).add(lines_, 1).add(subtotal_));
    all->add(&row()->gap(10).add(serviceLabel_, 1).add(serviceReason_).add(serviceAmount_).add(service_));
    all->add(&row()->gap(10).add(discountLabel_, 1).add(discountReason_).add(discount_));
    all->add(divider());
    all->add(
        &row()->gap(10).add(new Label(u"Төлөх"_s, {.size = 16, .weight = TextWeight::bold}), 1).add(due_));
    return box;
}

QWidget* BillScreen::makePanel() {
    title_ = text(u"bill-title"_s, {.size = 24, .weight = TextWeight::heavy, .lineHeight = 1.25});
    title_->setPlace({.lines = 2});
    requested_ = kitBadge(u"Тооцоо хүссэн"_s, Tone::care, u"bill-requested"_s);
    meta_ = mutedLine(u"bill-meta"_s);
    print_ = new KitButton(u"bill-print"_s, u"Тооцоо хэвлэх"_s, KitButtonTone::secondary);
    payButton_ = new KitButton(u"bill-pay"_s, {});
    merge_ = new KitButton(u"bill-merge"_s, u"Ширээ нэгтгэх"_s, KitButtonTone::secondary);
    moveLine_ = new KitButton(u"bill-move-line"_s, u"Мөр шилжүүлэх"_s, KitButtonTone::secondary);
    back_ = new KitButton(u"bill-back"_s, u"← Захиалга руу"_s, KitButtonTone::quiet);
    auto* all = column();
    all->gap(12).add(&row()->gap(10).add(title_, 1).add(requested_, 0, Qt::AlignVCenter));
    all->add(&row()->gap(10).add(meta_, 1).add(reason(u"bill-receipts"_s, u"1 баримт"_s)));
    problems_ = new KitchenProblems(host_, {});
    all->add(makeFigures()).add(problems_).add(payButton_).add(print_);
    all->add(&row()->gap(8).add(merge_, 1).add(moveLine_, 1));
    all->add(back_, 0, Qt::AlignLeft).stretch();
    auto* panel = new Surface(&SurfaceTheme::panel, 22, &SurfaceTheme::shadowRaised, u"bill-panel"_s);
    column(panel)->insets(20).add(new ScrollBox(holder(all)), 1);
    return panel;
}

// Reads the current table without a check, so there must be one; refresh makes sure of it first. A
// table without an occupancy gives a bill without a number of guests, and a branch without a
// record gives one with an empty name and address.
BillPaperData BillScreen::bill(const SaleTotals& totals) const {
    const CurrentTable& current = *tables_.open().current().value();
    const CurrentBranch& branch = *host_.answer(CurrentBranchQuery{});
    const TableOccupancy* occupancy = tables_.open().state()->occupancyOf(current.id);
    const BillHead head{.branchName = branch.record ? branch.record->name : QString(),
                        .branchAddress = branch.record ? branch.record->address : QString(),
                        .tableName = current.name,
                        .printedAt = now(),
                        .guests = occupancy ? occupancy->guests : std::nullopt,
                        .waiter = tables_.waiterOf(current.id)};
    return billPaperData(head, totals, order()->discount);
}

void BillScreen::refresh() {
    const auto& current = *tables_.open().current();
    // The subscriptions can also fire while no table is chosen or its bill isn't shown; bill()
    // would then have no table to read.
    if (!current || !current->showsBill) return;
    const SaleOrder& order = *this->order();
    const TablesState& state = *tables_.open().state();
    const TableOccupancy* occupancy = state.occupancyOf(current->id);
    // Printing, paying, moving a line and changing a charge or discount need at least one line and
    // no payment under way. Merging asks only for the latter, so a table with an empty order can
    // still be merged.
    const bool mayAct = !*paying_ && !order.lines.empty();
    const PriceRules rules = priceRules(host_);
    // Comes before the preview and showFigures, which both read data_ instead of pricing again.
    data_ = bill(priceOrder(order, rules));
    paper_->setPaper(billPreview(data_));
    title_->setText(current->name + u" · тооцоо"_s);
    setShown(requested_, occupancy && occupancy->billRequestedAt);
    meta_->setText(billMetaText(occupancy ? occupancy->guests : std::nullopt,
                                data_.waiter.value_or(QString()), state.openedAt(current->id)));
    showFigures(order, rules, mayAct);

    // While printing_ is true the button gets an empty Work, so a second press starts no second
    // print; the watch on printing_ brings the work back.
    print_->whenPressed(mayAct && !*printing_ ? Work([this] { return this->print(); }) : Work());
    payButton_->setLabel({.text = u"Төлөх "_s + formatMoney(data_.due), .shortcut = u"F12"_s});
    problems_->setSource(current->id);
    // Lines on their way to the kitchen would go out again at another table.
    const bool isSending = host_.answer(KitchenDispatchQuery{})->busy;
    // Paying waits for the kitchen, as merging and moving a line do; printing isn't held back by
    // it.
    payButton_->whenPressed(mayAct && !isSending ? Work(pay_) : Work());
    merge_->whenPressed(
        *paying_ || isSending ? Work() : Work([this] { return openMergeTablesPanel(this, tables_, host_); }));
    moveLine_->whenPressed(
        mayAct && !isSending ? Work([this] { return openMoveLinePanel(this, tables_, host_); }) : Work());
    back_->whenPressed(*paying_ ? Work() : Work([this] { tables_.open().showBill(false); }));
}

void BillScreen::showFigures(const SaleOrder& order, const PriceRules& rules, bool mayAct) {
    lines_->setText(u"Хоол, ундаа · "_s + rowCountText(qint64(order.lines.size())));
    subtotal_->setText(formatMoney(data_.itemsTotal));
    // Charged means that there is a service charge and this order hasn't waived it. The chip then
    // offers to take it off, else to add it.
    const bool isCharged = rules.serviceCharge && !order.serviceChargeWaived;
    // Taken off, it is a discount like any other.
    const bool lacksRight = permissionRefusal(host_, Permission::ordersDiscount).has_value();
    // Only taking the charge off needs the right. With the charge on and the right missing,
    // isClosed is true and the chip has no work; on an order that has it waived, isCharged is
    // false, so isClosed is too, and anyone may put the charge back.
    const bool isClosed = isCharged && lacksRight;
    serviceLabel_->setText(rules.serviceCharge ? serviceChargeLabel(rules.serviceCharge->rate)
                                               : u"Үйлчилгээ"_s);
    serviceReason_->setText(rules.serviceCharge ? u"Эрх алга"_s : u"Тохируулаагүй"_s);
    setShown(serviceReason_, !rules.serviceCharge || isClosed);
    serviceAmount_->setText(data_.serviceCharge ? formatMoney(data_.serviceCharge->amount) : QString());
    setShown(serviceAmount_, data_.serviceCharge.has_value());
    service_->setText(isCharged ? u"Хасах"_s : u"Нэмэх"_s);
    // Stores the state seen at this refresh as the new waiver: true takes the charge off, false
    // puts it back. The edit changes the watched order, and the refresh that follows turns the
    // chip's label round.
    service_->whenPressed(rules.serviceCharge && mayAct && !isClosed ? Work([this, isCharged] {
        editOrder(this->order(), [isCharged](SaleOrder& order) { order.serviceChargeWaived = isCharged; });
    })
                                                                     : Work());

    // A highest discount of zero means that none may be given; the chip then has no work and a
    // reason appears beside it.
    const BasisPoints highest = highestDiscount(host_);
    const bool mayDiscount = !highest.isZero();
    discountLabel_->setText(data_.discount
                                ? data_.discount->label + u" · "_s + formatMoney(-data_.discount->amount)
                                : u"Хөнгөлөлт"_s);
    setShown(discountReason_, !mayDiscount);
    // No role opens what the branch or this till has closed.
    discountReason_->setText(lacksRight ? u"Эрх алга"_s : u"Хаалттай"_s);
    discount_->setText(order.discount.isZero() ? u"+ Хөнгөлөлт"_s : formatPercent(order.discount) + u'%');
    discount_->setSelected(!order.discount.isZero());
    discount_->whenPressed(mayDiscount && mayAct ? Work([this, highest] {
        return enterOrderDiscount(this, this->order(), highest);
    })
                                                 : Work());
    due_->setText(formatMoney(data_.due));
}

Task<> BillScreen::print() {
    if (!*host_.answer(ReceiptPrinterQuery{})) {
        showNotice(this, u"Касс принтер алга."_s, {.isError = true});
        co_return;
    }
    // The preview has the time of the last change.
    data_ = bill(priceOrder(*order(), priceRules(host_)));
    // Lives until the coroutine ends, so it also spans the wait for the printer.
    const Switched prints(printing_, true);
    const PrintAnswer problem = co_await tables_.printBill(tables_.open().current()->value().id, data_);
    showNotice(this,
               problem ? u"Тооцоо хэвлэгдсэнгүй: "_s + printProblemText(*problem, PrinterRole::receipt)
                       : u"Тооцоо хэвлэгдлээ."_s,
               {.isError = problem.has_value()});
}

// Runs on each resize. The width is compared in the look's units, not in pixels: at 819 the paper
// is hidden, at 820 it is shown. The paper's side is found by the object name that makePaper gives
// it, so the two must stay alike; otherwise findChild returns null and setFixedWidth has nothing
// to work on.
void BillScreen::arrange() {
    const Look& look = lookOf(this);
    const bool isNarrow = look.units(double(width())) < 820;
    // A bill that is looked at on a phone-like window is read in the figures.
    setShown(findChild<QWidget*>(u"bill-paper-side"_s), !isNarrow);
    findChild<QWidget*>(u"bill-paper-side"_s)->setFixedWidth(look.px(paperWidth));
}

void BillScreen::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    arrange();
}

}  // namespace zeq
