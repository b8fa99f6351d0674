/*
 * Signs an owner in by email and password and, when the account offers several branches, lets the
 * person choose this till's branch. The fields' own errors and the typed_ flag are kept here;
 * everything else shown comes from the observed sign-in state through refresh(). signIn() checks
 * the fields, empties the password and awaits the request, whose outcome returns as an error or as
 * branch tiles. The helpers at the top word problems, derive the back office's address from the
 * API's and open web pages.
 */
#include "app/shell/ui/owner_pane.h"

#include <QDesktopServices>
#include <QLineEdit>
#include <QUrl>

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/error_line.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

/// Puts the button behind a password that shows and hides it.
static void addPasswordEye(KitTextField* field) {
    auto* eye = iconOnlyButton(u"password-visibility-icon"_s, KitIconName::passwordVisible,
                               u"Нууц үг харуулах"_s, KitIconButtonStyle::plain, 40);
    field->setObscured(true);
    // Reads the field's echo mode at each press instead of keeping a flag, so the icon and label
    // follow what the field really does.
    eye->whenPressed([field, eye] {
        const bool wasHidden = field->input()->echoMode() == QLineEdit::Password;
        field->setObscured(!wasHidden);
        eye->setIcon(wasHidden ? KitIconName::passwordHidden : KitIconName::passwordVisible);
        eye->setLabel(wasHidden ? u"Нууц үг нуух"_s : u"Нууц үг харуулах"_s);
    });
    field->addTrailing(eye);
    eye->show();
}

// In the owner's sign-in, a wrong owner is told as a wrong email or password; other cases take the
// general label.
QString problemText(DeviceAccessErrorReason reason, bool isOwnerSignIn) {
    if (isOwnerSignIn && reason == DeviceAccessErrorReason::invalidOwner)
        return u"Имэйл эсвэл нууц үг буруу"_s;
    return labelOf(reason);
}

// A host "api.x" becomes "office.x" with the same port; another host is kept but gets port 5174.
// The scheme is carried over, the path is not.
QString backOfficeAddress(const QString& apiAddress) {
    const QUrl api(apiAddress);
    // An empty result tells the panes to hide what needs the back office.
    if (!api.isValid() || api.host().isEmpty()) return {};
    QUrl office;
    office.setScheme(api.scheme());
    const QString prefix = u"api."_s;
    if (api.host().startsWith(prefix)) {
        office.setHost(u"office."_s + api.host().mid(prefix.size()));
        // Without a port in the API's address this passes on -1, which QUrl takes as no port.
        office.setPort(api.port());
    } else {
        office.setHost(api.host());
        office.setPort(5174);
    }
    return office.toString();
}

void openInBrowser(const QString& address) {
    const QUrl url(address, QUrl::StrictMode);
    // Other schemes, and an empty address, are passed over silently.
    if (url.scheme() == u"http" || url.scheme() == u"https") QDesktopServices::openUrl(url);
}

OwnerPane::OwnerPane(DeviceSignIn& signIn, QString backOffice, Work cancel, QWidget* parent)
    : QWidget(parent),
      signIn_(signIn),
      backOffice_(std::move(backOffice)),
      email_(new KitTextField(u"owner-email"_s, {.label = u"Имэйл"_s})),
      password_(new KitTextField(u"owner-password"_s, {.label = u"Нууц үг"_s})),
      submit_(new KitButton(u"owner-sign-in"_s, u"Нэвтрэх"_s)),
      forgot_(new KitButton(u"owner-forgot"_s, u"Нууц үг мартсан?"_s, KitButtonTone::quiet)),
      refresh_(this, [this] { refresh(); }) {
    email_->input()->setInputMethodHints(Qt::ImhEmailCharactersOnly);
    email_->setAutofocus(true);
    connect(email_, &KitTextField::textEdited, this, [this] {
        emailError_.clear();
        refresh_.ask();
    });
    connect(email_, &KitTextField::submitted, this, [this] { password_->input()->setFocus(); });
    // typed_ takes the last attempt's failure off the field as soon as the person types the next
    // password.
    connect(password_, &KitTextField::textEdited, this, [this] {
        passwordError_.clear();
        typed_ = true;
        refresh_.ask();
    });
    connect(password_, &KitTextField::submitted, submit_, &Control::press);
    submit_->whenPressed([this] { return this->signIn(); });
    forgot_->whenPressed([this] { forgot(); });
    setShown(forgot_, !backOffice_.isEmpty());

    auto* rows = column();
    // Tiles are added to the inner column, so the question above them stays in place when the
    // branches change.
    branchRows_ = std::make_unique<KeyedRows<RowTile>>(&rows->gap(8));
    auto* question = new Label(u"Энэ касс аль салбарынх вэ?"_s, {.size = 18, .weight = TextWeight::heavy});
    question->setObjectName(u"pair-branch-title"_s);
    auto* choice = column();
    choice->gap(8).add(question).add(rows);
    branches_ = holder(choice);
    branches_->setObjectName(u"pair-branches"_s);
    auto* actions = row();
    actions->gap(12);
    addPasswordEye(password_);
    auto* all = column(this);
    all->gap(14).add(email_).add(password_).add(branches_);
    // Three buttons side by side would be small with large letters.
    cancel ? all->add(forgot_, 0, Qt::AlignLeft) : actions->add(forgot_);
    actions->stretch();
    // `cancel` is moved into the button here, so the choice of place for the forgotten-password
    // button has to come first.
    if (cancel) {
        auto* back = new KitButton(u"owner-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
        back->whenPressed(std::move(cancel));
        actions->add(back);
    }
    actions->add(submit_);
    all->add(actions).stretch();
    refresh_.watch(signIn.state());
    refresh();
}

// Defined here because deleting the branch rows needs their complete types.
OwnerPane::~OwnerPane() = default;

void OwnerPane::refresh() {
    const AuthState& state = *signIn_.state();
    const bool isBusy = state.isBusy();
    for (QWidget* control : QList<QWidget*>{email_, password_, forgot_})
        control->setEnabled(!isBusy);
    submit_->setLabel({isBusy ? u"Шалгаж байна"_s : u"Нэвтрэх"_s});
    submit_->setBusy(isBusy);
    // While branches are offered, pressing a tile goes on with the sign-in, so the button would
    // have nothing to do.
    setShown(submit_, state.branches.empty());
    email_->setError(emailError_);
    // Needing a branch isn't a failure, as the tiles answer it. A revoked till's reason isn't
    // shown as a password error either.
    const bool hasFailed = state.reason && !typed_ &&
                           *state.reason != DeviceAccessErrorReason::branchChoiceRequired &&
                           state.registration.status != DeviceRegistrationStatus::revoked;
    // An error found in the form comes before the one from the last request.
    password_->setError(!passwordError_.isEmpty() ? passwordError_
                        : hasFailed               ? problemText(*state.reason, true)
                                                  : QString());
    showBranches(state.branches);
}

void OwnerPane::showBranches(const std::vector<BranchChoice>& branches) {
    setShown(branches_, !branches.empty());
    QStringList ids;
    for (const BranchChoice& branch : branches)
        ids << branch.id;
    // A new tile gets just its key and its work. Name and enabled state are set in the loop below
    // at each refresh, so a renamed branch or a change of busy reaches the tiles that already
    // stand.
    branchRows_->set(ids, [this](const QString& id) {
        auto* tile = new RowTile(u"pair-branch-"_s + id, rowStyles::list, {});
        // Captures the id by value, since the press comes long after this call has returned.
        tile->whenPressed([this, id] { return signIn_.chooseBranch(id); });
        return tile;
    });
    for (const BranchChoice& branch : branches) {
        RowTile* tile = branchRows_->at(branch.id);
        tile->setContent({.title = branch.name, .mark = {.icon = KitIconName::branch}});
        tile->setEnabled(!signIn_.state()->isBusy());
    }
}

// Both fields are checked before anything is sent, so both errors can show together; the focus
// then goes to the email first.
Task<> OwnerPane::signIn() {
    // A second Enter: the till waits for its branch, not for the password.
    if (!signIn_.state()->branches.empty() && password_->text().isEmpty()) co_return;
    // Asks for one @ and, after it, a dot with something on both sides. It is static so that the
    // expression is built once.
    static const QRegularExpression form(u"[^\\s@]+@[^\\s@]+\\.[^\\s@]+"_s);
    const QString email = email_->text().trimmed();
    if (!matchesWhole(form, email)) emailError_ = u"Имэйл хаягаа шалгана уу."_s;
    if (password_->text().isEmpty()) passwordError_ = fillInText;
    if (!emailError_.isEmpty() || !passwordError_.isEmpty()) {
        (emailError_.isEmpty() ? password_ : email_)->input()->setFocus();
        refresh_.ask();
        co_return;
    }
    // The password is copied first, then the field is emptied, so it doesn't stay there while the
    // request runs.
    const QString password = password_->text();
    password_->setText({});
    // Must be false again before the request ends, or refresh() would hide its failure.
    typed_ = false;
    co_await signIn_.signInOwner(email, password);
    // The field was disabled during the request and is now empty, so the person can type again at
    // once.
    if (signIn_.state()->phase == AuthPhase::error) password_->input()->setFocus();
}

// Takes the email typed so far along to the page. A plus in it is encoded as %2B first, so it
// can't be mistaken for a blank.
void OwnerPane::forgot() {
    // As a query has it: a blank is a plus.
    const QString email =
        QString::fromLatin1(QUrl::toPercentEncoding(email_->text().trimmed())).replace(u"%20"_s, u"+"_s);
    openInBrowser(backOffice_ + u"/forgot?email="_s + email);
}

}  // namespace zeq
