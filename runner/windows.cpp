#include "runner/windows.h"

#include <QApplication>
#include <QPalette>

#include "app/core/text.h"
#include "app/fiscal/ui/branch_setup_page.h"
#include "app/fiscal/ui/e_receipt_page.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/kitchen/ui/kitchen_routes_page.h"
#include "app/printing/ui/hardware_page.h"
#include "runner/first_frame.h"

namespace zeq {

bool isSystemDark() {
    const QPalette palette = QApplication::palette();
    return palette.color(QPalette::Window).lightness() < palette.color(QPalette::WindowText).lightness();
}

TillWindows::TillWindows(Till& till, WindowChannel& channel) : till_(till), channel_(channel) {
    theme_.setPlatformDark(isSystemDark());
    addPages();
}

void TillWindows::addPages() {
    const auto display = [this](QWidget* parent) {
        return new DisplaySettingsScreen(till_, theme_, preferences_, parent);
    };
    till_.addModule({.id = u"settings"_s,
                     .pages = {{u"settings.accessibility"_s, display}, {u"settings.window"_s, display}}});
    const auto devices = [this](QWidget* parent) {
        return new HardwarePage({till_.devices(), till_.printing()}, parent);
    };
    till_.addModule({.id = u"hardware"_s, .pages = {{u"settings.hardware"_s, devices}}});
    const auto receipts = [this](QWidget* parent) { return new EReceiptPage(till_.host(), parent); };
    const auto fiscal = [this](QWidget* parent) { return new BranchSetupPage(till_.host(), parent); };
    till_.addModule(
        {.id = u"fiscal"_s, .pages = {{u"reports.ebarimt"_s, receipts}, {u"settings.ebarimt"_s, fiscal}}});
    const auto routes = [this](QWidget* parent) {
        return new KitchenRoutesPage(till_.kitchen(), till_.host(), parent);
    };
    till_.addModule(
        {.id = u"kitchen"_s,
         .pages = {{u"settings.kitchenPrinting"_s, routes}, {u"settings.counterKitchenPrinting"_s, routes}}});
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
