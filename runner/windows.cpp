#include "runner/windows.h"

#include <QApplication>
#include <QPalette>

#include "app/core/text.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/kitchen/ui/kitchen_routes_page.h"
#include "app/kitchen/ui/unsent_lines.h"
#include "app/printing/ui/hardware_page.h"
#include "app/sale/ui/sell_page.h"
#include "app/tables/ui/floor_editor.h"
#include "app/tables/ui/table_page.h"
#include "app/tables/ui/table_panels.h"
#include "app/tables/ui/void_reason.h"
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

// What an order needs of features whose screens stand above the order's own.
CartDialogs TillWindows::cartDialogs() {
    return {.pickVoidReason = pickVoidReason,
            .confirmUnsentLines =
                [this](const QWidget* from) { return confirmUnsentKitchenLines(from, till_.host()); },
            .moveTable = [this](const QWidget* from) { return openMoveTablePanel(from, till_.tables()); },
            .kitchenProblems =
                [this](const QString& tableId) { return new KitchenProblems(till_.host(), tableId); }};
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
    const auto sell = [this](QWidget* parent) { return new SellPage(till_.host(), cartDialogs(), parent); };
    const auto tables = [this](QWidget* parent) {
        return new TablePage(till_.tables(), till_.host(), parent);
    };
    const auto floor = [this](QWidget* parent) {
        return new FloorEditor(till_.tables(), till_.host(), parent);
    };
    till_.addModule(
        {.id = u"sell"_s,
         .pages = {{u"sell"_s, sell}, {u"sell.table"_s, tables}, {u"settings.floorPlan"_s, floor}}});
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
