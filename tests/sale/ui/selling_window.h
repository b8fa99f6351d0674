#pragma once

#include <QDir>
#include <QTest>

#include "app/drawer/drawer.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/filing_checks.h"
#include "app/kit/motion/motion.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/painted_parts.h"
#include "app/kit/stage.h"
#include "app/printing/hardware_module.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "tests/checkout/joined_till.h"
#include "tests/support/scan.h"

namespace zeq {

/// What a cashier can sell without a word: no weights, no excise stamps.
inline std::vector<const Product*> plainGoods(const Host& host) {
    std::vector<const Product*> goods;
    for (const Product& product : *host.answer(CatalogProductsQuery{})) {
        const bool isPlain = product.active && product.unit == ItemUnit::piece && !product.barcodes.isEmpty();
        if (isPlain && linesWithStamps(host, {{.product = product}}).empty()) goods.push_back(&product);
    }
    return goods;
}

/// A cashier at the till's window, who has keys, a finger and a scanner.
class SellingWindow : public JoinedTill {
  protected:
    Theme theme;
    Observable<DisplayPreferences> preferences;
    std::unique_ptr<TillWindow> window;

    /// As every till does: on a busy machine the tax service takes its time, too.
    SellingWindow() { taxLimits = {.head = 20s, .body = 20s}; }
    void SetUp() override {
        setMotionPreferences({.animationsDisabled = true});
        JoinedTill::SetUp();
        openWindow();
    }
    void openWindow() {
        window = std::make_unique<TillWindow>(*till, theme, preferences);
        preferences.set({1, true});
        window->resize(1366, 768);
        window->show();
        window->activateWindow();
        settle();
        // A till whose day isn't open begins with that.
        tap(u"menu-sell"_s);
    }
    /// The power fails and comes back.
    void restart() {
        window.reset();
        openTill();
        until([&] { return !till->access().signIn().state()->isBusy(); });
        signIn();
        openWindow();
    }
    void addPages() override { addTillPages(*till, theme, preferences); }

    Spot spot(const QString& key) { return findSpot(window.get(), key); }
    bool shows(const QString& key) { return bool(spot(key)); }
    void tap(const QString& key) {
        const Spot found = spot(key);
        ASSERT_TRUE(found) << key.toStdString();
        QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
        settle();
    }
    QWidget* focus() { return window->focusWidget() ? window->focusWidget() : window.get(); }
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(focus(), key, modifiers);
        settle();
    }
    void type(const QString& text) {
        QTest::keyClicks(focus(), text);
        settle();
    }
    void scan(const QString& code) { scanInto(window.get(), code); }

    /// What it prints lands in files.
    void addPrinter() {
        QDir(folder.path()).mkpath(u"printers/bills"_s);
        till->devices().hardware().putPrinter(
            {.id = u"bills"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"bills"_s}});
    }
    /// How many papers of this title.
    qsizetype printed(const QString& title) {
        return QDir(folder.path() + u"/printers/bills"_s)
            .entryList({u"*"_s + title + u"*"_s}, QDir::Files)
            .size();
    }
    void openDay() {
        till->drawer().openDay(Tugriks(50'000));
        settle();
    }
    QString codeOf(const QString& name) {
        const Product* found = product(name);
        if (!found) return {};
        return found->barcodes.isEmpty() ? found->sku : found->barcodes.front();
    }
    const Product* product(const QString& name) {
        for (const Product& each : *till->host().answer(CatalogProductsQuery{})) {
            if (each.name == name) return &each;
        }
        return nullptr;
    }

    /// In both themes and in all the window's shapes.
    void picture(const QString& name, const std::vector<QSize>& sizes = {{1366, 768}}, double textScale = 1) {
        const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
        if (folder.isEmpty()) return;
        QDir().mkpath(folder);
        const QSize usual = window->size();
        for (const ThemeModeChoice mode : {ThemeModeChoice::light, ThemeModeChoice::dark}) {
            theme.choose(mode);
            preferences.set({textScale, true});
            for (const QSize size : sizes) {
                window->resize(size);
                settle();
                window->grab().save(u"%1/sale-%2-%3-%4%5.png"_s.arg(
                    folder, name, mode == ThemeModeChoice::dark ? u"dark"_s : u"light"_s,
                    QString::number(size.width()), textScale > 1 ? u"-large"_s : QString()));
            }
        }
        theme.choose(ThemeModeChoice::light);
        preferences.set({1, true});
        window->resize(usual);
        settle();
    }
    static const std::vector<QSize>& allShapes() {
        static const std::vector<QSize> all{{1366, 768}, {1024, 768}, {900, 700}, {600, 960}};
        return all;
    }
};

/// Somebody who sells at the register, with a printer and an open day.
class Register : public SellingWindow {
  protected:
    void SetUp() override {
        SellingWindow::SetUp();
        addPrinter();
        openDay();
    }
    const OrderLine& line(size_t place = 0) { return order()->lines.at(place); }
    bool isTold(const QString& text) {
        return std::ranges::any_of(*layerOf(window->findChild<Stage*>()).notices(),
                                   [&](const Notice& notice) { return notice.text.contains(text); });
    }
    bool lastSaleIsPaid() { return *till->host().answer(OrderBeingPaidQuery{}); }
    /// Past the questions whether the kitchen should know, and whether the till stands in the shop.
    void openPayment() {
        const auto isNext = [this] { return shows(u"confirm-shop"_s) || shows(u"sell-payment-dialog"_s); };
        key(Qt::Key_F12);
        until([&] { return shows(u"kitchen-unsent-skip"_s) || isNext(); });
        if (shows(u"kitchen-unsent-skip"_s)) tap(u"kitchen-unsent-skip"_s);
        until(isNext);
        if (shows(u"confirm-shop"_s)) key(Qt::Key_Return);
        until([&] { return shows(u"sell-payment-dialog"_s); });
        settle();
    }
    /// The card gives the money, and the tax service refuses the receipt.
    void chargeInVain() {
        taxService.http().fail(u"/rest/receipt"_s,
                               shop::Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
        openPayment();
        key(Qt::Key_F2);
        QTest::keyClick(focus(), Qt::Key_Return);
        until([&] { return shows(u"pay-unkept-close"_s); });
        tap(u"pay-unkept-close"_s);
    }
    void payInCash(const QString& amount) {
        // While the last sale's window goes it would count as this one's.
        until([&] { return !shows(u"sale-result"_s); });
        openPayment();
        type(amount);
        key(Qt::Key_Return);
        until([&] { return shows(u"sale-result"_s); });
        settle();
    }
};

}  // namespace zeq
