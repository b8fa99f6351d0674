#include "app/shell/ui/till_window.h"

#include <QCoreApplication>

#include "app/checkout/checkout.h"
#include "app/core/device_settings.h"
#include "app/core/literals.h"
#include "app/fiscal/ui/missing_parts.h"
#include "app/kit/brand/brand_marks.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/motion/motion.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/notices.h"
#include "app/preview/preview.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/server/till_access.h"
#include "app/shell/before_end.h"
#include "app/shell/ui/brand_intro.h"
#include "app/shell/ui/owner_pin_dialog.h"
#include "app/shell/ui/preview_strip.h"
#include "app/shell/ui/sign_in_screen.h"
#include "app/shell/ui/terminal_shell.h"
#include "app/sync/sync.h"

namespace zeq {

static const QString closingNotice = u"closing"_s;

TillWindow::TillWindow(Till& till, Theme& theme, Observable<DisplayPreferences>& preferences)
    : till_(till),
      theme_(theme),
      preferences_(preferences),
      tableTotals_(till.settings().tableTotalsFile()),
      stage_(theme, this),
      idle_(*this, [&till] { till.lock(); }),
      refresh_(this, [this] { refresh(); }) {
    setWindowTitle(u"ZEQ POS · Касс"_s);
    new DataTableScope(this, tableTotals_);
    if (till.isPreview())
        strip_ = new PreviewStrip(
            theme,
            u"Туршилтын касс · ПИН %1 · Энд хийсэн зүйл хадгалагдахгүй, хаашаа ч илгээгдэхгүй"_s.arg(
                previewPin),
            this);
    preferences.watch(this, [this] { applyPreferences(); });
    refresh_.watch(till.session());
    refresh_.watch(till.settings().idleLockMinutes());
    refresh_.watch(till.access().signIn().state());
    refresh_.watch(till.sync().summary());
    refresh_.ask();
    // Nobody stands there to answer, and nothing may hold the PC up.
    connect(
        qApp, &QGuiApplication::commitDataRequest, this, [this] { mayLeave_ = true; }, Qt::DirectConnection);
}

void TillWindow::playIntro() {
    intro_ = new BrandIntroOverlay(this);
    connect(intro_, &BrandIntroOverlay::seen, &refresh_, &Refresh::ask);
}

void TillWindow::refresh() {
    // The first picture doesn't wait for what it covers.
    if (intro_ && intro_->isVisible() && !intro_->isSeen()) return;
    const bool isSignedIn = till_.session()->has_value();
    if (isSignedIn != signedIn_) {
        signedIn_ = isSignedIn;
        isGreeted_ = false;
        flows_.endAll();
        // Who was asked whether to close has gone.
        leaving_.endAll();
        if (isSignedIn)
            stage_.setContent(new TerminalShell(till_, menuFolded_, [this] {
                // What is stored when its field is left needs the person's rights.
                if (QWidget* field = focusWidget()) field->clearFocus();
                till_.lock();
            }));
        else
            stage_.setContent(new SignInScreen(till_, theme_));
        // What was typed behind the PIN, as soon as the page stands.
        early_.set(0ms, [this] { passEarlyKeys(); });
    }
    followRegistration();
    // A dialog would hide the seal.
    if (isSignedIn && (!seal_ || seal_->isHidden())) greet();
    idle_.setMinutes(isSignedIn ? *till_.settings().idleLockMinutes() : 0);
    if (intro_ && till_.access().signIn().state()->phase != AuthPhase::restoring) intro_->setReady();
}

void TillWindow::passEarlyKeys() {
    EarlyKeys& early = EarlyKeys::of(&stage_);
    // Whoever is asked something at once didn't mean that.
    const bool isAsked = stage_.layer().isOpen() && !qobject_cast<KeyKeeper*>(focusWidget());
    signedIn_ == true && !isAsked ? early.press() : early.forget();
}

// Whoever asked for the till has turned to something else meanwhile: the seal is seen from afar.
void TillWindow::followRegistration() {
    using Status = DeviceRegistrationStatus;
    const AuthState& state = *till_.access().signIn().state();
    const Status before = std::exchange(registration_, state.registration.status);
    const bool isNew = before != Status::registered && registration_ == Status::registered;
    const bool isAnswer = before == Status::pending || state.phase == AuthPhase::done;
    if (isNew && isAnswer && !prefersReducedMotion())
        seal_ = new SuccessOverlay(&stage_, [this] { refresh_.ask(); });
}

void TillWindow::greet() {
    const QString owner = ownerToAskForPin(till_);
    const bool wantsPin = !owner.isEmpty() && owner != askedForPin_;
    const bool isFirst = !isGreeted_ && till_.sync().summary()->caughtUpAt;
    if (wantsPin) askedForPin_ = owner;
    isGreeted_ |= isFirst;
    if (wantsPin || isFirst) flows_.start(ask(wantsPin, isFirst), u"greet a person"_s);
}

Task<> TillWindow::ask(bool forPin, bool forGoods) {
    if (forPin) co_await showOwnerPinDialog(&stage_, till_);
    const Host& host = till_.host();
    if (!forGoods || permissionRefusal(host, Permission::catalogWrite)) co_return;
    // A new shop begins with its goods, not with its cash.
    const auto missing = missingForSale(host);
    if (!missing.empty() && missing.front().key == u"items") co_await offerMissingParts(&stage_, host);
}

std::optional<Question> TillWindow::questionBeforeClosing() const {
    if (mayLeave_ || signedIn_ != true) return {};
    Question question{.title = u"Хаах уу?"_s, .confirm = u"Хаах"_s};
    const Host& host = till_.host();
    if (till_.isPreview())
        question.message = u"Туршилтын өгөгдөл устана."_s;
    else if (IdleHold::isAny() && !*host.answer(OrderBeingPaidQuery{}))
        question.message = u"Энд өөрчилсөн зүйл хадгалагдаагүй байна."_s;
    else if (!host.answer(CurrentOrderState{})->lines.empty())
        question.message = u"Захиалга хадгалагдсан: дахин нээхэд хэвээр байна."_s;
    else
        return {};
    return question;
}

Task<> TillWindow::closeAfter(Question question) {
    mayLeave_ = co_await zeq::ask(&stage_, std::move(question));
    if (mayLeave_) {
        close();
    } else {
        mayEnd_ = false;
    }
}

void TillWindow::setDesktop(const DesktopLook& look) {
    desktop_ = look;
    applyPreferences();
}

// The till's own choice goes before the system's.
void TillWindow::applyPreferences() {
    stage_.setTextScale(preferences_->textScale == 1 ? desktop_.textScale : preferences_->textScale);
    setMotionPreferences({.animationsDisabled = preferences_->reducedMotion || desktop_.wantsLessMotion,
                          .accessibleNavigation = desktop_.hasScreenReader});
}

void TillWindow::comeToFront() {
    if (closing_.anyRunning()) {
        closing_.endAll();
        mayLeave_ = false;
        showNotice(&stage_, {}, {.key = closingNotice});
    }
    setWindowState(windowState() & ~Qt::WindowMinimized);
    raise();
    activateWindow();
}

void TillWindow::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    stage_.setGeometry(strip_ ? strip_->takeFrom(rect()) : rect());
}

// While nothing in the window has the focus, keys come here: shortcuts work all the same.
void TillWindow::keyPressEvent(QKeyEvent* event) {
    if (passesKey_) return event->ignore();
    passesKey_ = true;
    QCoreApplication::sendEvent(&stage_, event);
    passesKey_ = false;
}

// The tax service may have filed the receipt by now: who pays next would have to look it up there by hand.
// And the customer waits for the paper.
void TillWindow::closeEvent(QCloseEvent* event) {
    const bool isKeeping = till_.host().answer(LastSaleState{})->stage == LastSaleStatus::keeping;
    if (!mayEnd_ && (isKeeping || till_.host().answer(IsPrintingQuery{}))) {
        if (!closing_.anyRunning()) {
            showNotice(
                &stage_,
                isKeeping ? u"Борлуулалт бүртгэгдмэгц ZEQ хаагдана"_s : u"Хэвлэж дуусмагц ZEQ хаагдана"_s,
                {.key = closingNotice});
            closing_.start(closeWhenDone(), u"close the till"_s);
        }
        return event->ignore();
    }
    if (auto question = questionBeforeClosing()) {
        event->ignore();
        if (!leaving_.anyRunning()) leaving_.start(closeAfter(*std::move(question)), u"leave the till"_s);
        return;
    }
    QWidget::closeEvent(event);
    // The customer's window must not keep the program alive.
    QCoreApplication::quit();
}

Task<> TillWindow::closeWhenDone() {
    mayEnd_ = co_await finishSaleAndPaper(till_.host());
    if (mayEnd_) {
        close();
    } else {
        // Who stays may have another order by then.
        mayLeave_ = false;
    }
}

}  // namespace zeq
