#include "runner/windows.h"

#include <QApplication>
#include <QPalette>

#include "app/kitchen/ui/kitchen_problems.h"
#include "app/shell/ui/till_pages.h"
#include "runner/first_frame.h"

namespace zeq {

bool isSystemDark() {
    const QPalette palette = QApplication::palette();
    return palette.color(QPalette::Window).lightness() < palette.color(QPalette::WindowText).lightness();
}

TillWindows::TillWindows(Till& till, WindowChannel& channel) : till_(till), channel_(channel) {
    theme_.setPlatformDark(isSystemDark());
    addTillPages(till_, theme_, preferences_);
}

void TillWindows::show() {
    main_ = std::make_unique<TillWindow>(till_, theme_, preferences_);
    channel_.serve(
        {[this] { return main_->isFullScreen(); },
         [this](bool fullscreen) { fullscreen ? main_->showFullScreen() : main_->showMaximized(); }},
        [this] { return secondScreen() != nullptr; }, [this] { return openCustomerWindow(); });
    announceKitchenTickets(main_.get(), till_.host());
    new FirstFrame(main_.get());
    main_->resize(1280, 720);
    main_->showMaximized();
    main_->playIntro();
    if (secondScreen()) openCustomerWindow();
}

QScreen* TillWindows::secondScreen() const {
    for (QScreen* screen : QApplication::screens()) {
        if (screen != main_->screen()) return screen;
    }
    return nullptr;
}

bool TillWindows::openCustomerWindow() {
    if (!customer_) customer_ = std::make_unique<CustomerWindow>(channel_);
    customer_->placeOn(secondScreen());
    return customer_->isVisible();
}

}  // namespace zeq
