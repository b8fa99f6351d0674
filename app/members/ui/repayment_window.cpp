#include "app/members/ui/repayment_window.h"

#include "app/checkout/pay_checks.h"
#include "app/checkout/payment.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/drawer/drawer.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/marks/pill.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/stage.h"
#include "app/printing/printing.h"
#include "app/receipts/ui/payment_icon.h"
#include "app/receipts/ui/payment_question.h"
#include "app/sale/sale_texts.h"

namespace zeq {

namespace {

const QString tooMuch = u"Өрөөс их байна"_s;

class RepaymentForm : public QWidget {
  public:
    RepaymentForm(const MembersDesk& desk, const MemberProfile& member, std::vector<PaymentMethod> methods,
                  const Answer<Done>& answer)
        : desk_(desk),
          member_(member),
          debt_(desk.members.credit().debtOf(member.id)),
          methods_(std::move(methods)),
          answer_(answer),
          amount_(new AmountField(u"repayment-amount"_s, {.label = u"Төлөх дүн"_s, .suffix = u"₮"_s},
                                  AmountField::Size::large)),
          tooMuch_(kitBadge(tooMuch, Tone::problem, u"repayment-too-much"_s)) {
        amount_->setAutofocus(true);
        addNumberPad(amount_, {.title = u"Төлөх дүн"_s, .isMoney = true});
        connect(amount_, &AmountField::amountEdited, this, [this] { refresh(); });
        // What waits for a phone is chosen, not met by an Enter.
        const auto atTill = std::ranges::find_if(
            methods_, [](const PaymentMethod& method) { return !isQrPayment(method.kind); });
        if (atTill != methods_.end()) chosen_ = size_t(atTill - methods_.begin());
        makeFooter();
        auto* all = column(this);
        all->gap(12).add(makeMember()).space(4);
        for (size_t place = 0; place < methods_.size(); ++place)
            all->add(makeMethod(place));
        all->add(makeAmount()).add(tooMuch_, 0, Qt::AlignLeft);
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
            bindKey(this, key, [this] { confirm_->press(); });
        connect(amount_, &KitTextField::submitted, this, [this] { confirm_->press(); });
        // Another till may take some of it meanwhile.
        refresh_.watch(desk.members.credit().debts());
        refresh();
    }
    PanelSummaryFooter* footer() const { return footer_; }

  private:
    QWidget* makeMember() {
        const RowContent content{.title = member_.name,
                                 .subtitle = debtText(debt_),
                                 .mark = {.name = member_.name},
                                 .value = u"Оноо нэмэгдэхгүй"_s,
                                 .tone = Tone::plain};
        return head_ = new RowTile(u"repayment-member"_s, rowStyles::list, content);
    }
    QWidget* makeMethod(size_t place) {
        const PaymentMethod& method = methods_[place];
        auto* tile = new RowTile(u"repayment-method-"_s + method.id, rowStyles::choice,
                                 {.title = method.name,
                                  .mark = {.icon = iconOf(method.kind), .size = 36},
                                  .toggle = RowToggle::radio});
        tile->whenPressed([this, place] {
            chosen_ = place;
            refresh();
            amount_->setFocus(Qt::OtherFocusReason);
        });
        tiles_.push_back(tile);
        return tile;
    }
    QWidget* makeAmount() {
        auto* full = new KitIconButton(u"repayment-full"_s, {}, u"Бүтэн"_s, KitIconButtonStyle::tonal, 56);
        full->whenPressed([this] { setAmount(debt_); });
        clear_ = new KitIconButton(u"repayment-clear"_s, {}, u"Арилгах"_s, KitIconButtonStyle::well, 56);
        auto* line = row();
        line->gap(10).add(amount_, 1).add(full).add(clear_);
        return holder(line);
    }
    void makeFooter() {
        confirm_ =
            new PanelPrimaryAction(u"repayment-confirm"_s, u"Төлбөр бүртгэх"_s, KitIconName::checkCircle);
        confirm_->setHint(u"Enter"_s);
        confirm_->whenPressed([this] { return confirm(); });
        footer_ = new PanelSummaryFooter(confirm_);
    }
    void setAmount(Tugriks amount) {
        amount_->setAmount(amount);
        amount_->setFocus(Qt::OtherFocusReason);
        refresh();
    }
    void refresh() {
        debt_ = desk_.members.credit().debtOf(member_.id);
        RowContent head = head_->content();
        // Whoever takes cash now should know that the same money may be on its way.
        const Tugriks awaited = desk_.members.credit().awaitedFrom(member_.id);
        head.subtitle = debtText(debt_);
        if (!awaited.isZero())
            head.subtitle = withDots({head.subtitle, formatMoney(awaited) + u" хүлээгдэж байна"_s});
        head_->setContent(std::move(head));
        const Tugriks amount = amount_->amount();
        for (size_t place = 0; place < tiles_.size(); ++place)
            tiles_[place]->setOn(place == chosen_);
        clear_->whenPressed(amount.isZero() ? Work() : Work([this] { setAmount({}); }));
        setShown(tooMuch_, amount > debt_);
        footer_->setRows({{.label = u"Төлөх"_s, .value = formatMoney(amount), .key = u"repayment-pays"_s},
                          {.label = u"Үлдэх өр"_s,
                           .value = formatMoney(std::max(debt_ - amount, Tugriks())),
                           .key = u"repayment-left"_s,
                           .muted = true}});
    }
    Task<> confirm() {
        const Tugriks amount = amount_->amount();
        const PaymentMethod method = methods_[chosen_];
        if (amount < Tugriks(1)) co_return refuse(u"Дүн оруулна уу."_s);
        if (amount > debt_) co_return refuse(tooMuch);
        // The next day begins with what was counted then, and would miss this money.
        if (method.kind == PaymentKind::cash && !*desk_.host.answer(DayOpenQuery{}))
            co_return refuse(u"Өдөр нээгээгүй тул бэлэн мөнгө авахгүй. Эхлээд өдрөө нээнэ үү."_s);
        if (isQrPayment(method.kind)) {
            if (!co_await hasArrived(amount, method)) co_return;
        } else if (desk_.members.credit().repay(member_.id, amount, method)) {
            co_return refuse(tooMuch);
        }
        if (method.kind == PaymentKind::cash) openCashDrawer(desk_.host);
        answer_(Done{});
    }
    // What arrives later repays the debt as well, as soon as somebody has seen it.
    Task<bool> hasArrived(Tugriks amount, PaymentMethod method) {
        CreditLedger& credit = desk_.members.credit();
        PaymentRequest request = credit.awaitRepayment(member_, amount, method);
        if (co_await hasMoneyCome(this, desk_.host, std::move(request))) {
            credit.takeArrived();
            co_return true;
        }
        refresh();
        refuse(method.name + u": мөнгө орсныг баталгаажуулахад өр хасагдана."_s);
        co_return false;
    }
    void refuse(const QString& problem) { showNotice(this, problem, {.isError = true}); }

    MembersDesk desk_;
    MemberProfile member_;
    Tugriks debt_;
    std::vector<PaymentMethod> methods_;
    Answer<Done> answer_;
    size_t chosen_ = 0;
    AmountField* amount_;
    Pill* tooMuch_;
    KitIconButton* clear_;
    std::vector<RowTile*> tiles_;
    RowTile* head_;
    PanelPrimaryAction* confirm_;
    PanelSummaryFooter* footer_;
    Refresh refresh_{this, [this] { refresh(); }};
};

}  // namespace

Task<bool> takeRepayment(const QWidget* from, MembersDesk desk, MemberProfile member) {
    std::vector<PaymentMethod> methods = *desk.host.answer(PaymentMethodsQuery{});
    std::erase_if(methods, [](const PaymentMethod& method) { return !method.enabled; });
    if (const auto refusal = paymentMethodsRefusal(methods)) {
        showNotice(from, *refusal, {.isError = true});
        co_return false;
    }
    const PanelWindow window{
        .key = u"repayment-dialog"_s,
        .head = {.title = u"Кредит төлөх"_s, .icon = KitIconName::wallet, .closeKey = u"repayment-cancel"_s},
        .width = 640,
        .closesByTap = false};
    const auto build = [&](const Answer<Done>& answer) {
        auto* form = new RepaymentForm(desk, member, methods, answer);
        return KitPanelWindow::Content{.body = form, .footer = form->footer()};
    };
    const auto paid = co_await showPanelWindow<Done>(from, window, build);
    co_return paid.has_value();
}

}  // namespace zeq
