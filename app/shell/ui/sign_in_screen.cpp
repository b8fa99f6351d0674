/*
 * Shows either the card for signing in or the one for joining the till to a business, as its
 * registration stands. Watched state, reshaping and a switch of ways all ask refresh_ for a
 * refresh(), which first follows the registration, then settles the way, and then works out a key
 * for the card that is due. Only a new key builds a card, so other changes leave typed text alone.
 * The parts that outlast a single refresh are kept as QPointers, which turn null when their card
 * is deleted.
 */
#include "app/shell/ui/sign_in_screen.h"

#include "app/admin/branch.h"
#include "app/core/literals.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/input/tab_stops.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/server/till_access.h"
#include "app/shell/ui/join_panel.h"
#include "app/shell/ui/owner_pane.h"
#include "app/shell/ui/pin_panel.h"
#include "app/shell/ui/sign_in_parts.h"
#include "app/shell/ui/step_indicator.h"
#include "app/sync/sync.h"

namespace zeq {

namespace {

QString nameOf(SignInWay way) {
    return way == SignInWay::person ? u"person"_s : way == SignInWay::owner ? u"owner"_s : u"code"_s;
}

std::vector<StepItem> stepsOf(SignInWay way) {
    const StepItem signIn{u"Нэвтрэх"_s, u"Нэр, ПИН-ээр"_s};
    if (way == SignInWay::owner) return {{u"Эзэмшигч"_s, u"Имэйл, нууц үг"_s}, signIn};
    // Every way but the owner's gets these steps. That includes person, which waysOffered puts
    // first once the till is registered, while the join card may still stand to show the last
    // step.
    return {{u"Код оруулах"_s, u"Байгууллагын код"_s, u"Код"_s},
            {u"Зөвшөөрөл"_s, u"Эзэмшигч зөвшөөрнө"_s},
            signIn};
}

}  // namespace

// status_ starts with the present registration, so the first follow() finds no change and a till
// registered long ago isn't taken for one that has just joined.
SignInScreen::SignInScreen(Till& till, Theme& theme, QWidget* parent)
    : QWidget(parent),
      till_(till),
      theme_(theme),
      frame_(new SignInFrame),
      status_(till.access().signIn().state()->registration.status),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"sign-in"_s);
    column(this)->add(frame_, 1);
    whenReshaped(this, [this] { refresh_.ask(); });
    refresh_.watch(till.access().signIn().state());
    refresh_.watch(till.access().pinSignIn().state());
    refresh_.watch(till.host().answer(CurrentBranchQuery{}));
    refresh_.watch(till.access().terminal());
    refresh();
}

bool SignInScreen::focusNextPrevChild(bool next) {
    return tabInside(*this, next);
}

void SignInScreen::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    fitName();
}

void SignInScreen::fitName() {
    const Look& look = lookOf(this);
    // Only a tall layout under 720 units gives up the name. The join card sets no name_, hence the
    // check for null.
    const bool isShort = look.layout() == ScreenLayout::tall && height() < look.px(720);
    if (name_) setShown(name_, !isShort);
}

bool SignInScreen::isBusy() const {
    return till_.access().signIn().state()->isBusy() ||
           till_.access().pinSignIn().state()->phase == PinSignInPhase::submitting;
}

// The order matters: refresh and waysAndTheme take the first way for segment 0 and the owner's for
// segment 1.
std::vector<SignInWay> SignInScreen::waysOffered() const {
    return {till_.access().signIn().state()->isRegistered() ? SignInWay::person : SignInWay::code,
            SignInWay::owner};
}

void SignInScreen::switchSignInWay(SignInWay way) {
    // The way stays while a request is under way, as the resets below concern both sign-in flows.
    if (way == way_ || isBusy()) return;
    till_.access().pinSignIn().reset();
    till_.access().signIn().resetSignInFlow();
    // The focused field belongs to the card that the next refresh replaces, so it gives up the
    // focus first.
    if (QWidget* focus = focusWidget()) focus->clearFocus();
    way_ = way;
    refresh_.ask();
}

// What the till's membership has become while somebody looks on.
void SignInScreen::follow() {
    const Status before = std::exchange(status_, till_.access().signIn().state()->registration.status);
    if (before == status_) return;
    // Only pending to registered counts, so coming back from revoked doesn't. The flag then holds
    // the join card in place until the callback of JoinPanel clears it.
    if (status_ == Status::registered && before == Status::pending) justJoined_ = true;
}

void SignInScreen::refresh() {
    follow();
    const auto offered = waysOffered();
    // A way can also drop out by itself: code is no longer offered once the till is registered,
    // and person, the initial value, isn't before that.
    const bool isWaiting = justJoined_ || status_ == Status::pending || status_ == Status::revoked;
    // While the till waits for its owner's word there is nothing to choose.
    if (isWaiting || std::ranges::find(offered, way_) == offered.end()) way_ = offered.front();
    const bool signsIn = status_ == Status::registered && !justJoined_;
    // The card for joining has a form of its own on tall layouts.
    const bool isTall = lookOf(this).layout() == ScreenLayout::tall;
    // Gives keys such as "join-tall-code" or "sign-in-owner". Since the layout is part of the
    // joining keys, turning the window builds that card anew, while a sign-in card stays.
    QString card = (signsIn ? u"sign-in-"_s : isTall ? u"join-tall-"_s : u"join-"_s) + nameOf(way_);
    // Both names may come with the first synchronisation. By name and PIN nothing that was typed lies in the
    // card.
    if (signsIn && way_ == SignInWay::person) card += tillName() + u'\n' + branchName();
    if (card != card_) {
        card_ = card;
        signsIn ? showSignInCard() : showJoinCard();
    }
    if (ways_) {
        ways_->setSelected(way_ == offered.front() ? 0 : 1);
        ways_->setEnabled(!isBusy());
        // A preview has no server that knows an e-mail.
        setShown(ways_, !till_.isPreview() && (signsIn || !isWaiting));
    }
    // Waiting forces the first way, which is never the owner's, so the owner's list of two steps
    // only ever gets step 0.
    if (steps_) steps_->setCurrent(justJoined_ ? 2 : isWaiting ? 1 : 0);
    if (join_) join_->setJustJoined(justJoined_);
}

QWidget* SignInScreen::waysAndTheme(bool isRegistered) {
    ways_ = new KitSegmentedChoice(u"sign-in-ways"_s);
    const auto offered = waysOffered();
    ways_->setOptions({isRegistered ? ChoiceOption{u"way-person"_s, u"Нэр, ПИН"_s}
                                    : ChoiceOption{u"way-code"_s, u"Кодоор"_s},
                       {u"way-owner"_s, isRegistered ? u"Имэйл"_s : u"Имэйлээр"_s}});
    // The ways are captured as they were when the control was built, so each place keeps matching
    // its label even if the registration changes before the next refresh.
    ways_->whenChosen([this, offered](int place) { switchSignInWay(offered[size_t(place)]); });
    auto* line = row();
    line->gap(12).add(ways_).stretch().add(themeToggle(theme_));
    return holder(line);
}

QString SignInScreen::tillName() const {
    const QString name = till_.access().terminal()->displayName;
    return name.isEmpty() ? u"Касс"_s : name;
}

QString SignInScreen::branchName() const {
    const auto& branch = *till_.host().answer(CurrentBranchQuery{});
    return branch.record ? branch.record->name : QString();
}

void SignInScreen::showSignInCard() {
    auto* lines = column();
    name_ = brandHeader(tillName(), branchName());
    lines->gap(18).add(name_);
    lines->add(waysAndTheme(true));
    if (way_ == SignInWay::person) {
        lines->add(new PinPanel(till_.access(), till_.sync().pull().status(),
                                [this] { switchSignInWay(SignInWay::owner); }),
                   1);
        // The header is new and no resize need follow, so it is fitted to the present height here.
        fitName();
        frame_->setCard(u"sign-in-card"_s, holder(lines), {760, 710});
        return;
    }
    lines->add(titleBlock(u"Эзэмшигч нэвтрэх"_s, u"Имэйл, нууц үгээрээ"_s));
    lines->add(new OwnerPane(till_.access().signIn(), backOfficeAddress(till_.serverAddress())));
    // A height of 0 lets the card be as high as its content. The PIN card above names 710 instead,
    // and its panel stretches to fill that.
    frame_->setCard(u"sign-in-card"_s, holder(lines), {560, 0});
}

void SignInScreen::showJoinCard() {
    const bool isTall = lookOf(this).layout() == ScreenLayout::tall;
    steps_ =
        new StepIndicator(isTall ? StepIndicator::Form::strip : StepIndicator::Form::column, stepsOf(way_));
    QWidget* body = nullptr;
    if (way_ == SignInWay::owner) {
        auto* lines = column();
        lines->gap(18).stretch().add(titleBlock(u"Эзэмшигч нэвтрэх"_s, u"Хүсэлтгүй шууд холбоно."_s));
        lines->add(new OwnerPane(till_.access().signIn(), backOfficeAddress(till_.serverAddress())))
            .stretch();
        body = holder(lines);
    } else {
        // With the flag cleared and the till registered, the next refresh works out a sign-in key
        // and so replaces this card.
        join_ = new JoinPanel(till_.access().signIn(), backOfficeAddress(till_.serverAddress()), [this] {
            justJoined_ = false;
            way_ = SignInWay::person;
            refresh_.ask();
        });
        body = join_;
    }
    auto* left = column();
    left->gap(22).add(brandHeader()).add(steps_, isTall ? 0 : 1);
    auto* right = column();
    // Only the body scrolls. The choice of ways and the theme switch stay in view above it.
    right->gap(12).add(waysAndTheme(false)).add(new ScrollBox(body), 1);
    Box* all = isTall ? column() : row();
    // Side by side, the steps and the form share the width 4 to 6. On tall layouts the steps take
    // just the height they need and the form gets the rest.
    all->gap(isTall ? 16 : 44).add(holder(left), isTall ? 0 : 4).add(holder(right), isTall ? 1 : 6);
    frame_->setCard(u"join-card"_s, holder(all),
                    {lookOf(this).layout() == ScreenLayout::wide ? 1000.0 : 900.0, 670});
}

}  // namespace zeq
