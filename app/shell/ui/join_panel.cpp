/*
 * Leads a till through joining a business with four views laid in one column, of which refresh()
 * shows the one that fits the registration status. The builders store the widgets that refresh()
 * later fills, so they must all run before the first refresh. Presses start coroutines on the
 * shared DeviceSignIn, and its observed state comes back through refresh_, which sets texts,
 * errors and busy marks again from scratch. An alarm that sets itself anew asks for the owner's
 * answer while a request is pending. The form's own error and the just-joined flag live here, not
 * in that state, so changing them must be followed by refresh_.ask().
 */
#include "app/shell/ui/join_panel.h"

#include <QUrl>

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/pill.h"
#include "app/kit/marks/status_mark.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/shell/ui/organisation_code_field.h"
#include "app/shell/ui/owner_pane.h"
#include "app/shell/ui/sign_in_parts.h"
#include "app/shell/ui/step_dots.h"

namespace zeq {

namespace {

// The pause runs from one alarm to the next. It doesn't wait for the answer to the last question.
constexpr auto pollInterval = 10s;

/// What the person can do about it.
QString adviceFor(DeviceAccessErrorReason reason) {
    // Being offline gets a text that asks to try again; other reasons share their wording with the
    // owner's sign-in.
    return reason == DeviceAccessErrorReason::offline ? u"Сүлжээгүй байна. Дахин оролдоно уу."_s
                                                      : problemText(reason);
}

// Builds the frame the four views share: mark, title, rows, then the buttons side by side. `mark`
// may be null, as in the code view, and `key` becomes the object name of the whole view.
QWidget* view(const QString& key, QWidget* mark, QWidget* title, const QList<QWidget*>& rows,
              const QList<QWidget*>& actions) {
    auto* lines = column();
    // The ring of a focused button lies round it.
    lines->insets(4).gap(14).stretch();
    if (mark) lines->add(mark, 0, Qt::AlignLeft);
    lines->add(title);
    for (QWidget* each : rows)
        lines->add(each);
    auto* buttons = row();
    buttons->gap(12);
    for (QWidget* action : actions)
        buttons->add(action);
    lines->add(&buttons->stretch()).stretch();
    QWidget* all = holder(lines);
    all->setObjectName(key);
    return all;
}

Label* subtitle() {
    return paragraph({}, {.size = 15, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted});
}

}  // namespace

/// "Байгууллагын код  ABC-123" on a card.
class JoinFact : public KitCard {
  public:
    // The name takes the spare width and may wrap to two lines, while the badge stays at the end
    // of the line. The badge starts without text until setValue() is called.
    JoinFact(const QString& key, KitIconName icon, const QString& name, Tone tone = Tone::plain)
        : KitCard(KitCardSize::small, key),
          name_(new Label(name, {.size = 15, .weight = TextWeight::strong}, {.lines = 2})),
          value_(kitBadge({}, tone, key + u"-value"_s)),
          tone_(tone) {
        auto* line = row();
        line->gap(12).add(iconTile(icon, 40)).add(name_, 1).add(value_);
        column(this)->insets(14, 10).add(line);
    }
    void setName(const QString& name) { name_->setText(name); }
    // An empty value hides the badge, so the card then shows its icon and name alone.
    void setValue(const QString& value) {
        value_->setText(value, tone_);
        setShown(value_, !value.isEmpty());
    }

  private:
    Label* name_;
    Pill* value_;
    // Kept because the badge takes its tone again with each new text.
    Tone tone_;
};

JoinPanel::JoinPanel(DeviceSignIn& signIn, const QString& backOffice, std::function<void()> goOn,
                     QWidget* parent)
    : QWidget(parent), signIn_(signIn), refresh_(this, [this] { refresh(); }) {
    auto* views = column(this);
    // A braced list is evaluated from left to right, so each view is built and stored in its
    // member before the loop adds it to the column.
    for (QWidget* each : {codeView_ = codeView(backOffice), waitingView_ = waitingView(backOffice),
                         revokedView_ = revokedView(), approvedView_ = approvedView(std::move(goOn))}) {
        views->add(each, 1);
    }
    // By now the widget pointers, which have no initial value in the header, are set; refresh()
    // uses them without a check.
    refresh_.watch(signIn.state());
    refresh();
    pollFromTimeToTime();
}

QWidget* JoinPanel::codeView(const QString& backOffice) {
    code_ = new OrganisationCodeField(u"tenant-id"_s);
    code_->setAutofocus(true);
    // Typing takes back the form's own error at once. An error from the sign-in state stays until
    // that state drops its reason.
    connect(code_, &CodeEntry::textEdited, this, [this] {
        formError_.clear();
        refresh_.ask();
    });
    send_ = new KitButton(u"join-send"_s, u"Хүсэлт илгээх"_s);
    // Enter in the code field presses the button, so both ways run the same send().
    connect(code_, &CodeEntry::submitted, send_, &Control::press);
    send_->whenPressed([this] { return send(); });
    rejected_ = kitBadge(u"Зөвшөөрөөгүй"_s, Tone::problem);
    codeSubtitle_ = subtitle();
    auto* head = column();
    head->gap(8)
        .add(rejected_, 0, Qt::AlignLeft)
        .add(titleBlock(u"Төхөөрөмж бүртгүүлэх"_s))
        .add(codeSubtitle_);
    Label* where = subtitle();
    where->setText(u"Кодыг эзэмшигч оффисоос харна: "_s + QUrl(backOffice).authority());
    // Without a back office address the line would end after its colon, so it is hidden.
    setShown(where, !backOffice.isEmpty());
    return view(u"join-code"_s, nullptr, holder(head), {code_, where}, {send_});
}

QWidget* JoinPanel::waitingView(const QString& backOffice) {
    waitingMark_ = new StatusMark(StatusMarkKind::wait, KitIconName::history);
    dots_ = new StepDots;
    waitingShop_ = new JoinFact(u"join-shop"_s, KitIconName::branch, u"Байгууллагын код"_s);
    waitingNumber_ =
        new JoinFact(u"join-request-number"_s, KitIconName::pos, u"Энэ кассын дугаар"_s, Tone::news);
    auto* where = new JoinFact(u"join-office"_s, KitIconName::person, u"Эзэмшигч энд зөвшөөрнө"_s);
    where->setValue(QUrl(backOffice).authority() + u"/tills"_s);
    // With an empty address the value would be a bare "/tills", so the whole card goes.
    setShown(where, !backOffice.isEmpty());
    waitingProblem_ = paragraph({}, {.size = 15, .colour = &AppColors::warningText});
    waitingProblem_->setObjectName(u"join-problem"_s);
    cancel_ = new KitButton(u"join-cancel"_s, u"Хүсэлт цуцлах"_s, KitButtonTone::danger);
    cancel_->setIcon(KitIconName::close);
    cancel_->whenPressed([this] { return cancel(); });
    check_ = new KitButton(u"join-check"_s, u"Төлөв шалгах"_s);
    check_->whenPressed([this] { return signIn_.checkJoinStatus(); });
    return view(u"join-waiting"_s, waitingMark_,
                titleBlock(u"Зөвшөөрөл хүлээж байна"_s, u"Өөрөө шалгаж байна"_s, dots_),
                {waitingProblem_, waitingShop_, waitingNumber_, where}, {cancel_, check_});
}

QWidget* JoinPanel::revokedView() {
    revokedText_ = subtitle();
    again_ = new KitButton(u"join-again"_s, u"Дахин илгээх"_s);
    again_->whenPressed([this] { return signIn_.resendJoinRequest(); });
    return view(u"device-locked"_s, new StatusMark(StatusMarkKind::problem, KitIconName::lock),
                titleBlock(u"Эрх цуцлагдсан"_s), {revokedText_}, {again_});
}

// The button needs no member because refresh() doesn't change it. The card gets its name and its
// value from refresh().
QWidget* JoinPanel::approvedView(std::function<void()> goOn) {
    auto* next = new KitButton(u"join-sign-in"_s, u"Нэвтрэх"_s);
    next->setAutofocus(true);
    next->whenPressed(std::move(goOn));
    approvedShop_ = new JoinFact(u"join-approved-shop"_s, KitIconName::branch, {});
    return view(u"join-approved"_s, new StatusMark(StatusMarkKind::ok, KitIconName::check),
                titleBlock(u"Зөвшөөрлөө"_s), {approvedShop_}, {next});
}

void JoinPanel::setJustJoined(bool joined) {
    justJoined_ = joined;
    refresh_.ask();
}

// Brings all four views up to date, the hidden ones too, so a view is already right when the
// status switches to it.
void JoinPanel::refresh() {
    using enum DeviceRegistrationStatus;
    const AuthState& state = *signIn_.state();
    const DeviceRegistration& till = state.registration;
    // The flag wins over the status: with justJoined_ set and the status still pending, the
    // welcome shows and the waiting view doesn't.
    const bool isApproved = justJoined_ || till.status == registered;
    setShown(approvedView_, isApproved);
    setShown(waitingView_, !isApproved && till.status == pending);
    setShown(revokedView_, !isApproved && till.status == revoked);
    // A rejected till returns to the code view, where another code can be sent at once; the badge
    // and the subtitle tell the two cases apart.
    setShown(codeView_, !isApproved && (till.status == unregistered || till.status == rejected));

    const bool isBusy = state.isBusy();
    // Writes the label on each refresh, so the text passed here replaces the one given when the
    // button was built. Change both together.
    const auto show = [&](KitButton* button, const QString& label) {
        button->setLabel({isBusy ? u"Шалгаж байна"_s : label});
        button->setBusy(isBusy);
    };
    show(send_, u"Хүсэлт илгээх"_s);
    show(check_, u"Төлөв шалгах"_s);
    show(again_, u"Дахин илгээх"_s);
    cancel_->setEnabled(!isBusy);
    code_->setEnabled(!isBusy);

    setShown(rejected_, till.status == DeviceRegistrationStatus::rejected);
    codeSubtitle_->setText(till.status == DeviceRegistrationStatus::rejected ? u"Эзэмшигчтэй холбогдоно уу."_s
                                                                             : u"Эзэмшигч зөвшөөрнө."_s);
    // The form's own error comes before the state's reason; with neither, the empty text clears
    // the field's error.
    code_->setError(!formError_.isEmpty() ? formError_ : state.reason ? adviceFor(*state.reason) : QString());
    waitingProblem_->setText(state.reason ? adviceFor(*state.reason) : QString());
    setShown(waitingProblem_, state.reason.has_value());
    // A reason from the latest action comes before the one stored with the registration. If
    // resending fails offline, the view says so; with no reason, or plain revocation, it sends the
    // person to the owner.
    const auto reason = state.reason ? state.reason : till.reason;
    revokedText_->setText(!reason || *reason == DeviceAccessErrorReason::revoked
                              ? u"Эзэмшигчтэй холбогдоно уу."_s
                              : adviceFor(*reason));
    const QString code = till.joinCode.value_or(QString());
    waitingShop_->setValue(code);
    approvedShop_->setName(till.deviceName.value_or(u"Байгууллагын код"_s));
    approvedShop_->setValue(code);
    waitingNumber_->setValue(till.confirmationCode.value_or(QString()));
    // Hides the whole card when there is no number; setValue() alone would hide just its badge.
    setShown(waitingNumber_, till.confirmationCode.has_value());
}

// Each alarm sets the next one, whatever the status. That way a request sent later is polled
// without anybody starting the alarm again.
void JoinPanel::pollFromTimeToTime() {
    poll_.set(pollInterval, [this] {
        if (signIn_.state()->registration.status == DeviceRegistrationStatus::pending) {
            waitingMark_->ping();
            dots_->ping();
            flows_.start(signIn_.pollJoinStatus(), u"ask for the owner's word"_s);
        }
        pollFromTimeToTime();
    });
}

// A code that fails the format check sets the form's error and nothing is sent. The focus returns
// to the field on both paths.
Task<> JoinPanel::send() {
    const QString code = tidyJoinCode(code_->text());
    formError_ = isJoinCodeFormat(code) ? QString() : u"Кодоо бүтэн оруулна уу."_s;
    refresh_.ask();
    if (formError_.isEmpty()) co_await signIn_.sendJoinRequest(code);
    code_->setFocus();
}

// Nothing happens unless the question is confirmed. After that the code is emptied once the
// request has ended, without a look at its outcome.
Task<> JoinPanel::cancel() {
    const Question question{
        .title = u"Хүсэлт цуцлах уу?"_s, .confirm = u"Тийм, цуцлах"_s, .cancel = u"Үгүй"_s, .danger = true};
    if (!co_await ask(this, question)) co_return;
    co_await signIn_.cancelJoinRequest();
    code_->setText({});
    code_->setFocus();
}

}  // namespace zeq
