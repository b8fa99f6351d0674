/*
 * Walks through the preview of a till as a person would, with taps and keys on a shown window, and
 * checks what is open, where the focus is and what is asked before something gets lost. The
 * fixture's constructor starts a till in a memory folder for the business it is given, and
 * signIn() must come before the menu can be used. Input is followed by settle(), so that the
 * checks see the finished state. Several walks also hand pictures of the pages to keepPictures()
 * on the way.
 */
#include <gtest/gtest.h>

#include <QTest>

#include "app/admin/sale_modes.h"
#include "app/core/data_folder.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/drawer/drawer.h"
#include "app/drawer/drawer_module.h"
#include "app/kit/motion/motion.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/notice_stack.h"
#include "app/kit/painted_parts.h"
#include "app/preview/preview.h"
#include "app/shell/ui/terminal_shell.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "app/shell/window_channel.h"
#include "tests/support/pictures.h"

namespace zeq {
namespace {

/// Somebody who tries the till, with a finger alone.
class PreviewWalk : public testing::Test {
  protected:
    // The business is a constructor argument so that a derived fixture can choose it before the
    // till is built, which happens right here.
    explicit PreviewWalk(const QString& business = {}) {
        setMotionPreferences({.animationsDisabled = true});
        till_ =
            std::make_unique<Till>(Till::Place{.folder = memoryFolder(), .previewOf = business}, windows_);
        addTillPages(*till_, theme_, preferences_);
        till_->start();
        window_ = std::make_unique<TillWindow>(*till_, theme_, preferences_);
        window_->resize(1366, 768);
        window_->show();
        settle();
    }
    Spot spot(const QString& key) { return findSpot(window_.get(), key); }
    // Waits until the key has a spot and then looks it up afresh. The press goes to the middle of
    // the spot's own box, since one widget may paint several parts.
    void tap(const QString& key) {
        until([&] { return bool(spot(key)); }, key);
        const Spot found = spot(key);
        QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
        settle();
    }
    // Taps the PIN digit by digit on the keypad and returns once the terminal is there, so that
    // what follows finds the menu.
    void signIn() {
        for (const QChar digit : previewPin)
            tap(u"keypad-"_s + digit);
        until([&] { return bool(spot(u"terminal"_s)); });
        settle();
    }
    void keep(const QString& name) {
        // Three sizes, from a wide window to a narrow, upright one, so that a page is pictured in
        // more than one layout.
        keepPictures(name, window_->stage(), theme_, {{1366, 742}, {1024, 742}, {600, 934}});
    }
    /// The ids of those that opened.
    QStringList openEveryPage() {
        const auto* shell = window_->findChild<TerminalShell*>();
        QStringList opened;
        for (const ModulePage* page : till_->host().pages()) {
            const MenuPage* entry = menuPage(page->id);
            // Pages without a menu entry, and those that the menu refuses to open, are passed over
            // in silence. A caller that counts on a page has to look for it in the returned list.
            if (!entry || !till_->host().answer(OpenMenuRefusalQuery{{}, page->id}).isEmpty()) continue;
            till_->host().write(OpenMenuChange{{}, page->id});
            settle();
            // Writing the change isn't proof enough: the shell must really show the page that was
            // asked for.
            EXPECT_TRUE(shell->page() && shell->page()->id == page->id) << page->id.toStdString();
            keep(u"preview-"_s + page->id);
            opened << page->id;
        }
        return opened;
    }
    void openEveryWayToSell() {
        tap(u"menu-sell"_s);
        // Asks the till for its modes, so a shop and a salon each go through their own.
        for (const SaleMode mode : till_->host().answer(SaleModeSetupQuery{})->modes) {
            tap(u"sell-mode-"_s + wireText(mode));
            keep(u"preview-sell-"_s + wireText(mode));
        }
    }

    // The window is declared last and so destroyed first, before the till it shows; the till in
    // turn goes before the channel, theme and preferences that were handed over by reference.
    WindowChannel windows_;
    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::unique_ptr<Till> till_;
    std::unique_ptr<TillWindow> window_;
};

TEST_F(PreviewWalk, TheTabKeyReachesWhatANoticeOffers) {
    signIn();
    int taken = 0;
    const NoticeOffer offer{u"Хэвлэх"_s, [&taken] { ++taken; }};
    showNotice(&window_->stage(), u"Баримт хэвлэгдсэнгүй."_s,
               {.persistent = true, .key = u"paper"_s, .offer = std::make_shared<NoticeOffer>(offer)});
    settle();
    // Sends Tab to whatever has the focus now and names what has it afterwards, so repeated calls
    // walk along the whole chain.
    const auto tab = [] {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        settle();
        return QApplication::focusWidget()->objectName();
    };
    // The limit keeps the walk from going round forever when the notice can't be reached. At 200
    // the assertion stops the test before Return is pressed on something else.
    int steps = 0;
    while (tab() != u"toast-paper" && steps < 200)
        ++steps;
    ASSERT_LT(steps, 200);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    settle();
    EXPECT_EQ(taken, 1);
    // Once the offer is taken, the focus must not stay with the notice but go on inside the shell,
    // or somebody without a mouse would be stuck.
    EXPECT_NE(tab(), u"toast-paper");
    EXPECT_TRUE(window_->findChild<TerminalShell*>()->isAncestorOf(QApplication::focusWidget()));
}

TEST_F(PreviewWalk, ANoticeLeavesANarrowWindowsWaysToSellFree) {
    window_->resize(600, 960);
    signIn();
    showNotice(&window_->stage(), u"Баримт хэвлэгдсэнгүй. Принтер, цаасаа шалгаад дахин хэвлэнэ үү."_s,
               {.persistent = true, .key = u"paper"_s});
    settle();
    const auto* notice = window_->findChild<KitMessageBox*>(u"toast-paper"_s);
    const QWidget* ways = window_->findChild<QWidget*>(u"sell-mode"_s);
    ASSERT_TRUE(notice && ways);
    // The box is larger than what is seen of it, as its halo belongs to the widget. The halo is
    // taken off to get the visible lower edge, which must end above the middle of the row of
    // modes.
    const int bottom = notice->mapTo(window_.get(), QPoint(0, notice->height() - KitMessageBox::halo)).y();
    EXPECT_LT(bottom, ways->mapTo(window_.get(), ways->rect().center()).y());
}

TEST_F(PreviewWalk, EveryPageOpensAndSaysThatItIsNone) {
    signIn();
    till_->drawer().openDay(Tugriks());
    const QStringList opened = openEveryPage();
    // openEveryPage() would pass over these without a word if they were refused, so they are asked
    // for by name.
    for (const QString& page : {u"stock.purchaseOrders"_s, u"stock.consignment"_s, u"customers.loyalty"_s,
                                u"settings.serviceCharge"_s, u"settings.bookingHours"_s})
        EXPECT_TRUE(opened.contains(page)) << page.toStdString();
    const auto* strip = window_->findChild<QWidget*>(u"preview-strip"_s);
    ASSERT_TRUE(strip);
    EXPECT_TRUE(strip->isVisible());
    // The strip tells the PIN, without which nobody could get in again after locking.
    EXPECT_TRUE(strip->accessibleName().contains(previewPin));
    openEveryWayToSell();
}

struct SalonPreviewWalk : PreviewWalk {
    SalonPreviewWalk() : PreviewWalk(u"salon"_s) {}
};

TEST_F(SalonPreviewWalk, EveryPageOpens) {
    signIn();
    till_->drawer().openDay(Tugriks());
    openEveryPage();
    openEveryWayToSell();
}

TEST_F(PreviewWalk, KeysLeadFromTheMenuIntoThePage) {
    signIn();
    window_->activateWindow();
    const auto key = [&](Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(window_->focusWidget(), key, modifiers);
        settle();
        return window_->focusWidget()->objectName();
    };
    // Leads to the drawer page without a pointer, and Tab then has to reach something on that
    // page.
    key(Qt::Key_1, Qt::ControlModifier);
    QString focus = key(Qt::Key_Tab);
    // The state of the e-receipts stands in the head.
    if (!focus.startsWith(u"drawer-"_s)) focus = key(Qt::Key_Tab);
    EXPECT_TRUE(focus.startsWith(u"drawer-"_s)) << focus.toStdString();
    spot(u"menu-drawer"_s).focus();
    EXPECT_EQ(key(Qt::Key_Down), u"menu-sell"_s);
    EXPECT_EQ(key(Qt::Key_Up), u"menu-drawer"_s);
}

// Leaves a changed setting unsaved, goes through other pages and comes back. The change must still
// be waiting to be saved, and locking, which would lose it, must ask first.
TEST_F(PreviewWalk, SettingsThatWereNotSavedAreToldOfAndKept) {
    signIn();
    const auto open = [this](const QString& page) {
        till_->host().write(OpenMenuChange{{}, page});
        settle();
    };
    open(u"settings.salesChannels"_s);
    tap(u"business-type-booking"_s);
    open(u"catalog.items"_s);
    const auto& notices = *window_->stage().layer().notices();
    // Has to stop the test here, as back() on an empty list is undefined.
    ASSERT_FALSE(notices.empty());
    EXPECT_TRUE(notices.back().text.contains(u"хадгалаагүй"_s)) << notices.back().text.toStdString();
    for (const QString& page :
         {u"catalog.tags"_s, u"catalog.categories"_s, u"stock.stockLevels"_s, u"customers.customers"_s})
        open(page);
    open(u"settings.salesChannels"_s);
    EXPECT_TRUE(spot(u"channels-save"_s).widget->isEnabled());
    // The first tap only brings up the question, and the session lives on until it is answered
    // with yes.
    tap(u"menu-lock"_s);
    EXPECT_TRUE(till_->session()->has_value()) << "that would throw them away";
    tap(u"question-yes"_s);
    EXPECT_FALSE(till_->session()->has_value());
}

TEST_F(PreviewWalk, AsksBeforeAnHourOfTryingIsThrownAway) {
    signIn();
    // Closing asks as well. The window stays while the question is open and after a no; a second
    // close with a yes hides it, which is waited for as it needn't happen within the tap.
    window_->close();
    settle();
    EXPECT_TRUE(window_->isVisible());
    tap(u"question-no"_s);
    EXPECT_TRUE(window_->isVisible());
    window_->close();
    tap(u"question-yes"_s);
    until([&] { return !window_->isVisible(); });
}

}  // namespace
}  // namespace zeq
