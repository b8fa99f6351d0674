/*
 * Opens the till's window and the customer's, and keeps them in step with the desktop's look, the
 * touch keyboard and the monitors. show() builds the till's window first, because the handlers
 * that it registers afterwards reach through main_. Changes of monitors start one shared timer
 * instead of acting at once; its timeout runs followScreens(), which tells the channel whether
 * there is a second screen and opens or dismisses the customer's window.
 */
#include "runner/windows.h"

#include <QApplication>

#include "app/core/device_settings.h"
#include "app/database/database.h"
#include "app/database/read_beside.h"
#include "app/database/way_back.h"
#include "app/kit/input/text_keys.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/update_consent.h"
#include "app/shell/window_channel.h"
#include "platform/shortcut.h"
#include "runner/first_frame.h"
#include "runner/start_report.h"

namespace zeq {

TillWindows::TillWindows(Till& till, WindowChannel& channel) : till_(till), channel_(channel) {
    keepDisplayChoices(this, till.settings().folder(), theme_, preferences_);
    addTillPages(till_, theme_, preferences_);
}

void TillWindows::show() {
    main_ = std::make_unique<TillWindow>(till_, theme_, preferences_);
    desktop_.look().watch(this, [this] { followDesktop(); });
    followDesktop();
    channel_.serve([this](bool fullscreen) { fullscreen ? main_->showFullScreen() : main_->showMaximized(); },
                   [this] { return openCustomerWindow(); });
    main_->installEventFilter(this);
    announceKitchenTickets(main_.get(), till_.host());
    new FirstFrame(main_.get(), [this] {
        endWayBack(till_.database());
        till_.host().publish(WindowShownEvent{});
        reportStart("opened");
        followTouchKeys();
        // The window's own program goes with its release.
        if (const QString launcher = till_.update().launcher(); QFile::exists(launcher))
            pinAs(main_->winId(), launcher, u"ZEQ POS"_s);
    });
    main_->resize(1280, 720);
    main_->showMaximized();
    main_->playIntro();

    // Starting a running timer begins its interval anew, so a burst of signals ends in one
    // timeout: changes at 0 and 200 ms are looked at once, at 500 ms.
    screensChanged_.setSingleShot(true);
    screensChanged_.setInterval(300);
    connect(&screensChanged_, &QTimer::timeout, this, &TillWindows::followScreens);
    connect(qApp, &QGuiApplication::screenAdded, this, &TillWindows::watchScreen);
    connect(qApp, &QGuiApplication::screenRemoved, &screensChanged_, qOverload<>(&QTimer::start));
    // screenAdded comes only for monitors plugged in later; those already there have to be watched
    // by hand.
    for (QScreen* screen : QApplication::screens())
        watchScreen(screen);
    // The timer that watchScreen() has just started would place the customer's window only 300 ms
    // later.
    followScreens();
}

void TillWindows::followDesktop() {
    theme_.setPlatformDark(desktop_.look()->isDark);
    main_->setDesktop(*desktop_.look());
}

void TillWindows::followTouchKeys() {
    TextKeys* keys = TextKeys::of(&main_->stage());
    touchKeys_ = std::make_unique<TouchKeys>(main_->winId(), [this, keys](int covered) {
        // The keyboard reports physical pixels, the stage counts logical ones. At a ratio of 1.5,
        // 301 covered pixels are 200.67 and become 201: rounded down, a covered strip would count
        // as free.
        keys->setCovered(qCeil(covered / main_->devicePixelRatio()));
    });
    connect(keys, &TextKeys::wanted, this, [this] { touchKeys_->show(); });
    connect(keys, &TextKeys::left, this, [this] { touchKeys_->hide(); });
}

void TillWindows::watchScreen(QScreen* screen) {
    connect(screen, &QScreen::geometryChanged, &screensChanged_, qOverload<>(&QTimer::start));
    screensChanged_.start();
}

void TillWindows::followScreens() {
    const bool hasSecond = secondScreen();
    channel_.setSecondaryDisplay(hasSecond);
    if (hasSecond) {
        openCustomerWindow();
    } else if (customer_) {
        customer_->leaveScreen();
    }
}

bool TillWindows::eventFilter(QObject* window, QEvent* event) {
    if (event->type() == QEvent::WindowStateChange) channel_.noteMainFullscreen(main_->isFullScreen());
    // Moved to the customer's monitor, the till would vanish behind the customer's window.
    const bool isMoved = event->type() == QEvent::Move && customer_ && customer_->isVisible();
    // customersScreen_ is the monitor chosen at the last placement. Moves within the till's own
    // monitor leave secondScreen() equal to it and start nothing.
    if (isMoved && customersScreen_ != secondScreen()) screensChanged_.start();
    return QObject::eventFilter(window, event);
}

QScreen* TillWindows::secondScreen() const {
    const QScreen* own = QApplication::screenAt(main_->geometry().center());
    for (QScreen* screen : QApplication::screens()) {
        // The window's centre decides, also when it spans two monitors. If the centre lies on
        // none, screenAt() gives null and the window's own screen is passed over instead.
        if (screen != (own ? own : main_->screen())) return screen;
    }
    return nullptr;
}

bool TillWindows::openCustomerWindow() {
    if (!customer_) customer_ = std::make_unique<CustomerWindow>(channel_, theme_);
    customersScreen_ = secondScreen();
    customer_->placeOn(customersScreen_);
    return customer_->isVisible();
}

}  // namespace zeq
