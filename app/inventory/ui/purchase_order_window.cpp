/*
 * Shows one purchase order in a panel window, with a body chosen by its status: a draft gets an
 * editable form, any other status a read-only view from which the order can be received or
 * cancelled. Both bodies get a callback that dismisses the window's answer, so each decides for
 * itself when the window ends. Changes go through the orders of the inventory, which give back a
 * refusal to show, or nothing when the change went through. After a delivery the stored order is
 * compared with the one on show, and the window closes once they differ.
 */
#include "app/inventory/ui/purchase_order_window.h"

#include "app/core/day_text.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/inventory/ui/receiving_editor.h"
#include "app/inventory/ui/supply_form.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/tables/document_lines.h"

namespace zeq {

namespace {

// Turns order lines into entry lines with their figures as text: for the draft form with the
// ordered quantity, for a delivery with what is still awaited. A product that the catalogue
// doesn't hold is skipped, and so is a quantity of zero, so the result can be shorter than
// order.lines and places in the two need not match.
std::vector<EntryLine> entriesOf(const StockDesk& desk, const PurchaseOrder& order, bool onlyAwaited) {
    std::vector<EntryLine> lines;
    for (const PurchaseOrderLine& line : order.lines) {
        const Product* product = desk.products()->find(line.productId);
        // A line of which nothing is awaited gives zero here and drops out below, so a delivery
        // lists only the goods still to come.
        const Thousandths quantity = onlyAwaited ? line.awaited() : line.quantity;
        if (product && !quantity.isZero())
            lines.push_back({*product, formatThousandths(quantity), groupedDigits(line.unitCost.value)});
    }
    return lines;
}

// The editable body for a draft, new or stored. An empty id_ marks one that has not been stored
// yet: it has no delete button, and the window closes after its first save. Supplier, storage,
// note and lines are read from the form on saving, but the day comes straight from expected_,
// which is made here and lent to the form.
class OrderDraft : public QWidget {
  public:
    OrderDraft(const StockDesk& desk, const PurchaseOrder& order, std::function<void()> close);
    QWidget* footer() const { return footer_; }
    /// Closes the window; what was typed is asked about first.
    Task<> leave();

  private:
    void save(bool isSent);
    Task<> remove();

    // Held by value, so the widget doesn't lean on the lifetime of the reference it was built
    // from.
    const StockDesk desk_;
    const QString id_;
    const std::function<void()> close_;
    DateField* expected_;
    SupplyForm* form_;
    InspectorFooter* footer_;
};

OrderDraft::OrderDraft(const StockDesk& desk, const PurchaseOrder& order, std::function<void()> close)
    : desk_(desk),
      id_(order.id),
      close_(std::move(close)),
      expected_(new DateField(u"po-expected"_s, u"Хүлээгдэх огноо"_s)),
      footer_(new InspectorFooter({.cancelKey = u"po-save-draft"_s,
                                   .saveLabel = u"Нийлүүлэгчид илгээх"_s,
                                   .saveKey = u"po-submit"_s,
                                   .cancelLabel = u"Ноорог хадгалах"_s})) {
    expected_->setDecoration({.label = u"Хүлээгдэх огноо"_s, .hint = u"ЖЖЖЖ-СС-ӨӨ"_s});
    expected_->setWrongText(u"Огноог ЖЖЖЖ-СС-ӨӨ хэлбэрээр оруулна уу."_s);
    expected_->setValue(order.expectedOn);
    // Made in the body, not in the initialiser list, because it takes expected_ with its label,
    // error text and first value already set.
    form_ = new SupplyForm(desk,
                           {.key = u"po"_s,
                            .about = u"Хэнээс, аль агуулах руу, хэзээ ирэхээр захиалах."_s,
                            .quantity = u"Тоо"_s,
                            .noLines = u"Захиалах бараа нэмээгүй байна."_s,
                            .aboutLines = u"Уншуулж эсвэл хайж нэмнэ. Нэгж өртөг барааны худалдан авах "
                                          u"үнээр эхэлнэ."_s},
                           {order.supplierId, order.storageId, order.note, entriesOf(desk, order, false)},
                           true, expected_);
    const auto choose = [this](std::optional<QDate> day) {
        expected_->setValue(day);
        form_->touch();
    };
    // Attached after the stored day was set, so filling in the field at the start doesn't reach
    // touch(). Picking and clearing share one path: clearing passes an empty day.
    expected_->whenChanged(choose);
    expected_->addClear(u"po-expected-clear"_s, u"Арилгах"_s, [choose] { choose({}); });
    column(this)->add(form_, 1);
    // Both footer buttons save here: the one in the cancel slot stores the draft, the one in the
    // save slot also sends it. Leaving without saving goes through leave() instead.
    footer_->whenCancelled([this] { save(false); });
    footer_->whenSaved([this] { save(true); });
    if (id_.isEmpty()) return;
    auto* remove = new KitButton(u"po-delete"_s, u"Ноорог устгах"_s, KitButtonTone::secondary);
    // this-> is needed, because a plain remove would name the button declared above and not the
    // method.
    remove->whenPressed([this] { return this->remove(); });
    footer_->setLeading(remove);
}

void OrderDraft::save(bool isSent) {
    // A wrong day stands at its field, and needs no notice.
    const bool isDayRead = !endTyping(*this);
    // The lines are checked even when the day can't be read, and the form is told which of the two
    // it is. Nothing is stored unless both are in order.
    const auto lines = form_->checkLines(isDayRead);
    if (!isDayRead || !lines) return;
    const PurchaseOrderDraft draft{
        id_, form_->supplierId(), form_->storageId(), expected_->value(), form_->note(), *lines};
    // A refusal ends the save before stored() is reached, so the form still counts as unsaved and
    // the window stays open.
    if (const auto refusal = desk_.inventory.orders().save(draft, isSent)) return form_->refuse(*refusal);
    form_->stored();
    // Only a draft that already had an id stays open after saving. A new one has to close: id_ is
    // const and still empty, so a second save from the same window would again go out as an order
    // without an id.
    if (isSent || id_.isEmpty()) return close_();
    showNotice(this, savedText);
}

Task<> OrderDraft::leave() {
    // Text that a field can't take has not reached any value, so the form is told of it before
    // mayClose() decides whether to ask.
    if (endTyping(*this)) form_->touch();
    if (co_await form_->mayClose()) close_();
}

// Reached only from the button that a stored draft gets, so id_ isn't empty here. Nothing is
// deleted unless the question is confirmed, and a refusal is shown in the form while the window
// stays.
Task<> OrderDraft::remove() {
    const bool isSure = co_await ask(this, {.title = u"Устгах уу?"_s,
                                            .confirm = u"Устгах"_s,
                                            .message = u"Энэ ноорог захиалга бүр мөсөн устна."_s,
                                            .danger = true,
                                            .cancelKey = u"po-delete-cancel"_s,
                                            .confirmButtonKey = u"po-delete-confirm"_s});
    if (!isSure) co_return;
    if (const auto refusal = desk_.inventory.orders().deleteDraft(id_)) co_return form_->refuse(*refusal);
    close_();
}

/// An order that the supplier has, or had.
class OrderView : public QWidget {
  public:
    OrderView(const StockDesk& desk, const PurchaseOrder& order, std::function<void()> close);
    QWidget* footer() const { return footer_; }

  private:
    QWidget* makeCancelForm();
    QWidget* makeFacts() const;
    QWidget* makeLines() const;
    void makeFooter();
    void openCancelForm(bool isOpen);
    void cancel();
    Task<> receive();

    const StockDesk desk_;
    // A snapshot from when the window was opened. It isn't updated while the window stands;
    // receive() compares the stored order with it.
    const PurchaseOrder order_;
    const std::function<void()> close_;
    // This and the next two stay null for an order that is over. Neither the form nor the button
    // is built then, so openCancelForm() and cancel(), which use them unchecked, have nothing left
    // that calls them.
    QWidget* cancelForm_ = nullptr;
    KitTextField* reason_ = nullptr;
    KitButton* cancelButton_ = nullptr;
    InspectorFooter* footer_;
};

OrderView::OrderView(const StockDesk& desk, const PurchaseOrder& order, std::function<void()> close)
    : desk_(desk), order_(order), close_(std::move(close)) {
    auto* all = column(this);
    all->gap(16);
    // Added first, so that the question opens above the facts and lines. It starts hidden.
    if (!order.isOver()) all->add(makeCancelForm());
    auto* about = new InspectorSection(u"Захиалга"_s, u"Илгээсэн захиалга засагдахгүй."_s);
    auto* goods = new InspectorSection(u"Бараа"_s, u"Захиалсан болон одоогоор хүлээн авсан тоо хэмжээ."_s);
    all->add(&about->add(makeFacts())).add(&goods->add(makeLines()));
    makeFooter();
}

QWidget* OrderView::makeCancelForm() {
    reason_ = new KitTextField(u"po-cancel-reason"_s, {.label = u"Цуцлах шалтгаан"_s});
    reason_->setMaxLength(1000);
    // An error from the last try goes as soon as the reason is edited. Submitting the field does
    // the same as pressing the confirm button.
    connect(reason_, &KitTextField::textEdited, this, [this] { reason_->setError({}); });
    connect(reason_, &KitTextField::submitted, this, [this] { cancel(); });
    auto* keep = new KitButton(u"po-cancel-keep"_s, u"Буцах"_s, KitButtonTone::secondary);
    keep->whenPressed([this] { openCancelForm(false); });
    auto* confirm = new KitButton(u"po-cancel-confirm"_s, u"Цуцлах"_s, KitButtonTone::danger);
    confirm->whenPressed([this] { cancel(); });
    auto* form = new KitCard(KitCardSize::small, u"po-cancel-form"_s);
    auto* banner = new KitMessageBanner(u"po-cancel-question"_s,
                                        u"Цуцлах уу? Хүлээн авсан бараа нөөцөд хэвээр үлдэнэ."_s);
    column(form)->insets(16).gap(12).add(banner).add(reason_).add(
        &row()->gap(8).stretch().add(keep).add(confirm));
    setShown(form, false);
    return cancelForm_ = form;
}

QWidget* OrderView::makeFacts() const {
    const auto dayOf = [](const std::optional<Instant>& moment) {
        return moment ? formatSlashDate(businessDay(*moment)) : u"—"_s;
    };
    std::vector<FactRow> facts{
        {u"Төлөв"_s, labelOf(order_.status)},
        {u"Нийлүүлэгч"_s, orDash(desk_.supplierName(order_.supplierId))},
        {u"Агуулах"_s, orDash(desk_.storageName(order_.storageId))},
        {u"Хүлээгдэх огноо"_s, order_.expectedOn ? formatSlashDate(*order_.expectedOn) : u"—"_s},
        {u"Илгээсэн огноо"_s, dayOf(order_.submittedAt)}};
    // Five facts stand for any order, a cancelled one adds two and a note adds one, so the list
    // has between five and eight rows.
    if (order_.status == PurchaseOrderStatus::cancelled) {
        facts.push_back({u"Цуцалсан огноо"_s, dayOf(order_.cancelledAt)});
        facts.push_back({u"Цуцлах шалтгаан"_s, order_.cancelReason});
    }
    if (!order_.note.isEmpty()) facts.push_back({u"Тэмдэглэл"_s, order_.note});
    auto* list = new FactList(u"po-detail"_s);
    list->setFacts(facts);
    return list;
}

// Unlike entriesOf(), this keeps a line whose product is not in the catalogue: it shows a dash for
// the name, no code, and quantities without a unit. The rows therefore match the lines of the
// order one to one.
QWidget* OrderView::makeLines() const {
    auto* table =
        new DocumentLines(u"po-read-line"_s, {{u"qty"_s, u"Захиалсан"_s, DocumentColumn::figure, 110},
                                              {u"received"_s, u"Хүлээн авсан"_s, DocumentColumn::figure, 120},
                                              {u"cost"_s, u"Нэгж өртөг"_s, DocumentColumn::figure, 110},
                                              {u"amount"_s, u"Дүн"_s, DocumentColumn::figure, 120}});
    std::vector<DocumentLine> lines;
    for (const PurchaseOrderLine& line : order_.lines) {
        const Product* product = desk_.products()->find(line.productId);
        const auto quantity = [product](Thousandths amount) {
            return product ? quantityText(amount, product->unit) : formatThousandths(amount);
        };
        const auto amount = line.amount();
        lines.push_back({line.productId,
                         product ? product->name : u"—"_s,
                         product ? product->sku : QString(),
                         {{quantity(line.quantity)},
                          {quantity(line.received)},
                          {formatMoney(line.unitCost)},
                          {amount ? formatMoney(*amount) : u"—"_s}}});
    }
    table->setLines(lines);
    // The sum is optional, as each line's amount is. Where there is none a dash is shown, so no
    // one takes a missing figure for zero.
    const auto total = order_.total();
    auto* sum = new FactList(u"po-total"_s);
    sum->setFacts({{u"Нийт дүн"_s, total ? formatMoney(*total) : u"—"_s}});
    return holder(&column()->gap(12).add(table).add(sum));
}

// Chooses the buttons by the state of the order: receiving is offered while it is awaited,
// cancelling until it is over, closing in any case. Without the purchasing right the receive
// button gets no handler, and the cancel button is blocked with the refusal as its reason.
void OrderView::makeFooter() {
    const QString refusal = desk_.refusal(Permission::purchasingWrite);
    InspectorFooter::Buttons buttons{.cancelKey = u"po-close"_s, .cancelLabel = u"Хаах"_s};
    if (order_.isAwaited()) {
        buttons.saveLabel = u"Бараа хүлээн авах"_s;
        buttons.saveKey = u"po-receive"_s;
    }
    footer_ = new InspectorFooter(buttons);
    footer_->whenCancelled([this] { close_(); });
    if (order_.isAwaited() && refusal.isEmpty()) footer_->whenSaved([this] { return receive(); });
    if (order_.isOver()) return;
    cancelButton_ = new KitButton(u"po-cancel"_s, u"Захиалга цуцлах"_s, KitButtonTone::secondary);
    cancelButton_->whenPressed([this] { openCancelForm(true); });
    cancelButton_->setBlocked(refusal);
    footer_->setLeading(cancelButton_);
}

// The error is cleared both on opening and on closing, but the typed reason stays, so it is there
// again when the form is reopened. The footer button is off while the form is open.
void OrderView::openCancelForm(bool isOpen) {
    reason_->setError({});
    setShown(cancelForm_, isOpen);
    cancelButton_->setEnabled(!isOpen);
    if (isOpen) reason_->setFocus();
}

void OrderView::cancel() {
    const auto refusal = desk_.inventory.orders().cancel(order_.id, reason_->text());
    if (!refusal) return close_();
    // A refusal can name the field it concerns by object name. If that is the reason, the text
    // stands at the field as well as in the notice; the form stays open either way.
    if (refusal->field == reason_->objectName()) reason_->setError(refusal->text);
    showNotice(this, refusal->text, {.isError = true});
}

// What is still to come stands in the delivery, at the costs of the order.
Task<> OrderView::receive() {
    Delivery delivery{.supplierId = order_.supplierId,
                      .storageId = order_.storageId,
                      .lines = entriesOf(desk_, order_, true),
                      .orderId = order_.id};
    co_await receiveDelivery(this, desk_, std::move(delivery));
    // The receiving window gives no answer about what happened in it. A stored order that differs
    // from the snapshot means this view is out of date, so it closes; if nothing was booked and
    // nothing else changed the order, it stays.
    if (desk_.inventory.orders().find(order_.id) != order_) close_();
}

}  // namespace

// The order is taken by value and so lives in the coroutine for as long as the window is awaited.
// That lets the builder below capture it by reference.
Task<> openPurchaseOrder(const QWidget* from, const StockDesk& desk, PurchaseOrder order) {
    const bool isDraft = order.status == PurchaseOrderStatus::draft;
    // A draft scrolls inside its own form and doesn't close on a tap beside the window, so a slip
    // of the hand can't end the typing. The read-only view is the other way round in both.
    const PanelWindow window{.key = u"purchase-orders-inspector"_s,
                             .head = {.title = order.id.isEmpty() ? u"Шинэ захиалга"_s : order.reference,
                                      .icon = KitIconName::purchaseOrder,
                                      .subtitle = labelOf(order.status),
                                      .closeKey = u"inspector-close"_s},
                             .width = 1000,
                             .bodyScrollsItself = isDraft,
                             .closesByTap = !isDraft};
    const auto build = [&](const Answer<Done>& answer) {
        // Captures the answer by value, since the body keeps this callback and calls it long after
        // the builder has returned.
        const auto close = [answer] { answer.dismiss(); };
        if (!isDraft) {
            auto* view = new OrderView(desk, order, close);
            return KitPanelWindow::Content{.body = view, .footer = view->footer()};
        }
        // Only a draft hands over a close step of its own, which lets leave() ask about unsaved
        // changes before the window goes.
        auto* draft = new OrderDraft(desk, order, close);
        return KitPanelWindow::Content{
            .body = draft, .footer = draft->footer(), .close = [draft] { return draft->leave(); }};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
