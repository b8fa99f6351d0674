/*
 * Shows the payment window and turns what is entered there into a CheckoutPayment. Its parts work
 * on one shared desk; when the summary of the desk's model changes, the footer, the confirm button
 * and the status of the sale are brought up to date. Confirming goes through fixed steps: the
 * summary must allow it, large change is asked about, each payment by phone is waited for, and
 * only then is the window answered. The arrangement is chosen anew from the room and the text
 * scale whenever the size or the look changes.
 */
#include "app/checkout/ui/payment_window.h"

#include "app/checkout/checkout.h"
#include "app/checkout/ui/order_review.h"
#include "app/checkout/ui/party_cards.h"
#include "app/checkout/ui/tender_panel.h"
#include "app/core/text.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/stage.h"
#include "app/receipts/ui/payment_question.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"

namespace zeq {

namespace {

/// The window's content: three columns, two with a row below the amounts, or everything in one.
class PaymentBody : public QWidget {
  public:
    PaymentBody(std::shared_ptr<PaymentDesk> desk, Answer<CheckoutPayment> answer);
    QWidget* footer() { return footer_; }

  protected:
    // After its first field has asked for the focus.
    void showEvent(QShowEvent*) override { EarlyKeys::of(this).press(); }
    void resizeEvent(QResizeEvent*) override {
        arrange();
        // The footer has one row more on a wide screen, so a new size can change its rows as well.
        refresh_.ask();
    }
    bool event(QEvent* event) override;

  private:
    RowTile* orderRow();
    Task<> showOrder();
    void bindKeys();
    void arrange();
    void arrangeColumns(double width, double height, bool isCompact);
    void arrangeTwo(double width, double height);
    void arrangeStacked(double width, double height);
    void arrangeBeside(double width, double height);
    double heightOf(const QWidget* part, double width) const;
    void place(QWidget* widget, QRectF box);
    Task<bool> meansChange();
    Task<> confirm();
    void refresh();
    void tellDisplay();

    std::shared_ptr<PaymentDesk> desk_;
    Answer<CheckoutPayment> answer_;
    QWidget* order_;
    RowTile* orderRow_;
    TenderPanel* tenders_;
    QWidget *buyer_, *member_, *buyerRow_, *memberRow_;
    PanelPrimaryAction* confirm_;
    PanelSummaryFooter* footer_;
    // The excess over the member's credit limit at the last look, kept to notice the step from
    // none to some.
    Tugriks overLimit_;
    Refresh refresh_;
};

/// It came in as many parts as there are requests.
std::vector<PaymentTender> partsByPhone(const Host& host, const PaymentTender& tender) {
    // Splits one tender along the confirmed requests of its method; what they don't cover becomes
    // a last part without a reference. With 10 000 to split and confirmed requests of 4 000 and 3
    // 000, the parts are 4 000, 3 000 and again 3 000.
    std::vector<PaymentTender> parts;
    Tugriks left = tender.amount;
    const auto add = [&](Tugriks amount, std::optional<QString> reference) {
        // Once nothing is left, further requests come to zero and make no part.
        if (amount.isZero()) return;
        parts.push_back(tender);
        parts.back().amount = amount;
        parts.back().attemptId = std::move(reference);
        left -= amount;
    };
    for (const QString& reference : host.answer(CurrentOrderState{})->requests) {
        const auto request = host.answer(PaymentRequestQuery{{}, reference});
        const bool hasCome = request && request->state == PaymentRequestState::confirmed;
        // A request may be larger than what is left. It is cut then, so that the parts add up to
        // the tender and `left` never falls below zero.
        if (hasCome && request->methodId == tender.methodId) add(std::min(request->amount, left), reference);
    }
    add(left, {});
    return parts;
}

constexpr double gapOfParts = 16;
/// Nobody hands over so much more than is due: a digit was typed twice.
constexpr Tugriks unlikelyChange(100'000);

// The parts are built from `desk_`, because the parameter has been moved from by then. That needs
// `desk_` to be declared ahead of them, and `confirm_` ahead of the footer that takes it.
PaymentBody::PaymentBody(std::shared_ptr<PaymentDesk> desk, Answer<CheckoutPayment> answer)
    : desk_(std::move(desk)),
      answer_(std::move(answer)),
      order_(orderReview(*desk_)),
      orderRow_(orderRow()),
      tenders_(new TenderPanel(*desk_)),
      buyer_(new BuyerCard(*desk_)),
      member_(new MemberCard(*desk_)),
      buyerRow_(new BuyerRow(*desk_)),
      memberRow_(new MemberRow(*desk_)),
      confirm_(new PanelPrimaryAction(u"payment-confirm"_s, u"Төлбөр батлах"_s, KitIconName::checkCircle)),
      footer_(new PanelSummaryFooter(confirm_)),
      refresh_(this, [this] { refresh(); }) {
    // The footer isn't among them: it is handed to the panel window through `footer`.
    for (QWidget* part :
         std::initializer_list<QWidget*>{order_, orderRow_, tenders_, buyer_, member_, buyerRow_, memberRow_})
        part->setParent(this);
    // The desk is shared and can outlive this window. The pointer turns null with the panel, and a
    // later call does nothing.
    desk_->refocus = [panel = QPointer(tenders_)] {
        if (panel) panel->focusLast();
    };
    confirm_->setHint(u"Enter"_s);
    confirm_->whenPressed([this] { return confirm(); });
    connect(tenders_, &TenderPanel::confirmed, confirm_, &Control::press);
    bindKeys();
    refresh_.watch(desk_->model.summary());
    refresh();
    tellDisplay();
}

void PaymentBody::bindKeys() {
    constexpr Qt::Key keys[] = {Qt::Key_F1, Qt::Key_F2, Qt::Key_F3};
    for (int i = 0; i < 3; ++i)
        bindKey(this, keys[i], [this, i] { tenders_->chooseMethod(i); });
    // Whoever has pressed a button before means an amount all the same.
    for (const QChar digit : u"0123456789"_s)
        bindKey(this, Qt::Key(digit.unicode()), [this, digit] { tenders_->typeDigit(digit); });
    bindKey(this, Qt::Key_F5, [this] { tenders_->chooseCredit(); });
    // Return goes through the button's own press, so that key and button run the same checks. The
    // shake shows that the key was noticed although the button is blocked.
    bindKey(this, Qt::Key_Return, [this] {
        if (!confirm_->blockedReason().isEmpty()) shake(confirm_);
        confirm_->press();
    });
}

// Stands for the review where there is no room for its column. Its amount is that of the whole
// sale, what was paid before included.
RowTile* PaymentBody::orderRow() {
    RowTile* row = miniCard(u"payment-order-line"_s);
    row->setContent({.title = rowCountText(qint64(desk_->sale.lines.size())),
                     .mark = {.icon = KitIconName::bag, .colourKey = ColourKey(3)},
                     .value = formatMoney(desk_->sale.due)});
    row->whenPressed([this] { return showOrder(); });
    return row;
}

Task<> PaymentBody::showOrder() {
    const auto build = [this](const Answer<Done>&) -> QWidget* {
        // A second review is built for the dialog, because `order_` stays a hidden child of this
        // window.
        QWidget* review = orderReview(*desk_);
        review->setMinimumHeight(lookOf(this).px(260));
        return review;
    };
    const OverlayOptions options{.shape = OverlayShape::box, .key = u"small-window"_s, .width = 520};
    co_await showAppDialog<Done>(this, build, options);
}

// Change of 99 999 passes without a question, 100 000 is asked about. After a no the cashier is
// back at the amount, and nothing is confirmed.
Task<bool> PaymentBody::meansChange() {
    const Tugriks change = desk_->model.summary()->change;
    if (change < unlikelyChange) co_return true;
    Question question{.title = u"Хариулт "_s + formatMoney(change) + u". Зөв үү?"_s, .confirm = u"Зөв"_s};
    const bool isMeant = co_await ask(this, std::move(question));
    if (!isMeant) desk_->refocus();
    co_return isMeant;
}

// Each return ahead of `answer_` leaves the window open with what was entered. The payment is
// built after the question about the change, so it holds the entries as they stand then.
Task<> PaymentBody::confirm() {
    // The order of the two matters: nobody is asked about the change of a payment that can't be
    // confirmed yet.
    if (!desk_->model.summary()->canConfirm || !co_await meansChange()) co_return;
    auto payment = desk_->model.buildCheckoutPayment();
    if (!payment) co_return;
    if (desk_->filesReceipts) payment->buyer = *desk_->buyer;
    std::vector<PaymentTender> parts;
    for (const PaymentTender& tender : payment->tenders) {
        // Only payments by phone have to be waited for; the others are taken over as they are.
        if (!isQrPayment(tender.kind)) {
            parts.push_back(tender);
            continue;
        }
        // The result is used without a check, so the method of each tender must be among the
        // terms. They also hold methods that are switched off but have money given. It is a copy,
        // because other code runs during the wait below.
        const PaymentMethod method =
            *std::ranges::find(desk_->model.terms().methods, tender.methodId, &PaymentMethod::id);
        const bool hasCome = co_await takeByPhone(this, desk_->host, method, tender.amount);
        // Another part may not come, and the customer go on in another way.
        desk_->model.noteArrival(method.id, moneyGiven(*desk_->host.answer(CurrentOrderState{}), method.id));
        if (!hasCome) {
            // The payments by phone that came before this one are noted in the model already, so
            // the cashier goes on from there.
            desk_->refocus();
            co_return;
        }
        // Split only after the wait, since the parts are read from the state that the requests
        // have by then.
        std::ranges::move(partsByPhone(desk_->host, tender), std::back_inserter(parts));
    }
    // Replaced as a whole after the loop, which still walks through the old tenders.
    payment->tenders = std::move(parts);
    answer_(std::move(*payment));
}

// Builds all rows anew and settles on one reason: too much comes first, then too little, and
// otherwise the change is shown.
void PaymentBody::refresh() {
    const PaymentSummary& summary = *desk_->model.summary();
    const auto money = [](qint64 amount) { return formatMoney(Tugriks(amount)); };
    std::vector<SummaryRow> rows{
        {.label = u"Төлөх дүн"_s, .value = formatMoney(summary.due), .key = u"payment-total"_s}};
    // What was received is the part that counts plus the change: for 8 000 due and a note of 10
    // 000 that is 8 000 + 2 000.
    if (screenLayoutOf(this) == ScreenLayout::wide)
        rows.push_back({.label = u"Авсан"_s, .value = formatMoney(summary.applied + summary.change)});
    const auto counted = [&](const QString& label, Tugriks amount, const QString& key = {}) {
        rows.push_back({.label = label,
                        .value = formatMoney(amount),
                        .key = key,
                        .target = amount.value,
                        .format = money});
    };
    QString reason;
    if (summary.over > Tugriks()) {
        rows.push_back({.label = u"Илүү"_s, .value = formatMoney(summary.over)});
        reason = formatMoney(summary.over) + u" илүү байна"_s;
    } else if (summary.missing > Tugriks()) {
        counted(u"Дутуу"_s, summary.missing);
        reason = formatMoney(summary.missing) + u" дутуу байна"_s;
    } else {
        counted(u"Хариулт"_s, summary.change, u"payment-change"_s);
        // Shown only if the summary can't be confirmed although the amounts fit; what remains as
        // the reason is the credit limit.
        reason = u"Хязгаар хэтэрсэн"_s;
    }
    footer_->setRows(std::move(rows));
    // An empty text frees the button.
    confirm_->setBlocked(summary.canConfirm ? QString() : reason);
    tellDisplay();
}

void PaymentBody::tellDisplay() {
    const PaymentSummary& summary = *desk_->model.summary();
    auto& shown = desk_->host.answer(LastSaleState{});
    // At other stages the status is left alone, so that a window still open doesn't write into a
    // sale that has gone on.
    if (shown->stage == LastSaleStatus::posting) {
        // Copied, changed and set in one go, so that whoever watches the status gets it whole.
        LastSaleStatus status = *shown;
        status.payment = summary;
        shown.set(std::move(status));
    }
    // The members' book notes who tried to lend more than he may.
    const auto& member = desk_->model.entries()->member;
    // Only the step over the limit counts. With 1 000 allowed and a credit growing from 900 to 1
    // 200 and 1 500, the check is asked at 1 200 and not again at 1 500. Going back below the
    // limit makes the next step count anew.
    const bool isNewlyOver = overLimit_.isZero() && summary.overLimit > Tugriks();
    if (isNewlyOver && !desk_->isOwner && member)
        desk_->host.answer(CheckMemberCreditQuery{{}, member->id, summary.credit, {}});
    overLimit_ = summary.overLimit;
}

// Compares the room in units of the look, not in pixels. A tall screen is stacked; a tight one has
// the amounts with small rows beside them; a wide or low one gets three columns; what remains gets
// two. Since the tight limit grows with the text, a width of 900 is enough at a text scale of 1
// but not at 1.25, where the limit is 1 000.
void PaymentBody::arrange() {
    const Look& look = lookOf(this);
    const QSizeF room = look.units(QSizeF(size()));
    const ScreenLayout layout = look.layout();
    const bool isTall = layout == ScreenLayout::tall;
    const bool isCompact = !isTall && room.height() < 510;
    // Three columns of large letters leave no room for an amount.
    const bool isTight = !isTall && room.width() < 800 * look.textScale;
    // The large cards and the small rows show the same things, so one set is visible exactly when
    // the other is hidden.
    for (QWidget* part : {order_, buyer_, member_})
        part->setVisible(!isTall && !isTight);
    for (QWidget* part : std::initializer_list<QWidget*>{orderRow_, buyerRow_, memberRow_})
        part->setVisible(isTall || isTight);
    tenders_->setCompact(isCompact);
    if (isTall) {
        arrangeStacked(room.width(), room.height());
    } else if (isTight) {
        arrangeBeside(room.width(), room.height());
    } else if (layout == ScreenLayout::wide || room.height() < 680) {
        arrangeColumns(room.width(), room.height(), isCompact);
    } else {
        arrangeTwo(room.width(), room.height());
    }
}

void PaymentBody::place(QWidget* widget, QRectF box) {
    const Look& look = lookOf(this);
    // QRect counts its lower right corner as inside, hence one pixel less. Edges are turned into
    // pixels rather than widths and heights, so that rounding errors don't add up from one part to
    // the next.
    widget->setGeometry(QRect(QPoint(look.px(box.left()), look.px(box.top())),
                              QPoint(look.px(box.right()) - 1, look.px(box.bottom()) - 1)));
}

// Shares the width out in proportion, after both gaps are taken off. At a width of 1232 with
// normal texts the proportions are 10, 13 and 7: one share is 1200 / 30 = 40, and the columns get
// 400, 520 and 280.
void PaymentBody::arrangeColumns(double width, double height, bool isCompact) {
    // Large texts need their room where amounts are typed.
    const bool isLarge = lookOf(this).textScale > 1.2, isNarrow = width < 1150 && !isLarge;
    const double order = isCompact  ? 7
                         : isNarrow ? 8
                                    : 10,
                 tenders = isNarrow && !isCompact ? 15
                           : isCompact || isLarge ? 14
                                                  : 13,
                 details = isCompact ? 6 : 7;
    const double share = (width - 2 * gapOfParts) / (order + tenders + details);
    const double second = order * share + gapOfParts;
    const double third = second + tenders * share + gapOfParts;
    const double half = (height - gapOfParts) / 2;
    place(order_, {0, 0, order * share, height});
    place(tenders_, {second, 0, tenders * share, height});
    // The last column takes what is left instead of its share, so it ends exactly at the edge.
    place(buyer_, {third, 0, width - third, half});
    place(member_, {third, half + gapOfParts, width - third, half});
}

// The order gets 8 of 21 shares, the rest 13, with the amounts above and both cards below. In 856
// by 766 the columns are 320 and 520 wide; the amounts are 500 high, and the cards 250 high and
// 252 wide each.
void PaymentBody::arrangeTwo(double width, double height) {
    const double share = (width - gapOfParts) / 21;
    const double second = 8 * share + gapOfParts;
    const double upper = (height - gapOfParts) * 2 / 3;
    const double half = (13 * share - gapOfParts) / 2;
    place(order_, {0, 0, 8 * share, height});
    place(tenders_, {second, 0, 13 * share, upper});
    place(buyer_, {second, upper + gapOfParts, half, height - upper - gapOfParts});
    place(member_, {second + half + gapOfParts, upper + gapOfParts, half, height - upper - gapOfParts});
}

// The width goes in as pixels and the height comes back in units, rounded up so that no line is
// cut off. Qt answers -1 where a height doesn't depend on the width, so this suits only parts
// whose height does.
double PaymentBody::heightOf(const QWidget* part, double width) const {
    const Look& look = lookOf(this);
    return std::ceil(look.units(part->layout() ? part->layout()->heightForWidth(look.px(width))
                                               : part->heightForWidth(look.px(width))));
}

// The amounts take the full height, while the rows keep their own heights and stand below each
// other from the top. At a width of 616 the rows get 216 and the amounts 384.
void PaymentBody::arrangeBeside(double width, double height) {
    const double details = (width - gapOfParts) * 0.36;
    const double tenders = width - gapOfParts - details;
    place(tenders_, {0, 0, tenders, height});
    double top = 0;
    for (QWidget* row : std::initializer_list<QWidget*>{orderRow_, buyerRow_, memberRow_}) {
        const double high = heightOf(row, details);
        place(row, {tenders + gapOfParts, top, details, high});
        top += high + gapOfParts;
    }
}

void PaymentBody::arrangeStacked(double width, double height) {
    constexpr double gap = 12;
    const double half = (width - gap) / 2;
    const double top = heightOf(orderRow_, width);
    // The higher of the two sets the height of both, so that they line up.
    const double bottom = std::max(heightOf(buyerRow_, half), heightOf(memberRow_, half));
    place(orderRow_, {0, 0, width, top});
    // The amounts get whatever height the rows leave, which is why the rows are measured first.
    place(tenders_, {0, top + gap, width, height - top - bottom - 2 * gap});
    place(buyerRow_, {0, height - bottom, half, bottom});
    place(memberRow_, {half + gap, height - bottom, half, bottom});
}

bool PaymentBody::event(QEvent* event) {
    // A new look can change units and text scale without a new size, and then no resize would
    // come.
    if (event->type() == lookChangeEvent()) arrange();
    return QWidget::event(event);
}

}  // namespace

Task<std::optional<CheckoutPayment>> takePayment(const QWidget* from, std::shared_ptr<PaymentDesk> desk) {
    const PanelWindow window{.key = u"sell-payment-dialog"_s,
                             .head = {.title = u"Төлбөр авах"_s,
                                      .icon = KitIconName::payment,
                                      .closeKey = u"inspector-close"_s,
                                      .closeLabel = u"Хаах"_s},
                             .bodyScrollsItself = true,
                             .closesByTap = false};
    // Catching by reference holds here, because the coroutine keeps its variables until the window
    // has ended. The body takes its own share in the desk.
    const auto build = [&](const Answer<CheckoutPayment>& answer) {
        auto* body = new PaymentBody(desk, answer);
        return KitPanelWindow::Content{body, body->footer()};
    };
    co_return co_await showPanelWindow<CheckoutPayment>(from, window, build);
}

}  // namespace zeq
