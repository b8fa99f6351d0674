/*
 * Walks a complete till through its window by simulated keys and clicks, against a shop server
 * that runs inside the test, and compares what the window shows with what the till's host, session
 * and settings report. The fixture starts the server, then the till, then the window. Most tests
 * then join the shop, sign somebody in and go on from there. Helpers find a part of the window by
 * its key, act on it and let the till settle, while anything that depends on a server's answer is
 * waited for. Some tests reach past the window and change the server's book, the till's database
 * or the clock. Pictures are taken along the way when a folder is named for them.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>
#include <QTest>
#include <ranges>

#include "app/admin/branch.h"
#include "app/admin/payment_request.h"
#include "app/admin/role_office.h"
#include "app/catalog/catalog.h"
#include "app/catalog/catalog_module.h"
#include "app/core/device_settings.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/database/database.h"
#include "app/drawer/drawer.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/merchant.h"
#include "app/fiscal/ui/map_point_picker.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/motion/motion.h"
#include "app/kit/painted_parts.h"
#include "app/sale/sale.h"
#include "app/sample/sample_business.h"
#include "app/server/staff_records.h"
#include "app/server/till_access.h"
#include "app/shell/ui/terminal_shell.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "app/shell/update_consent.h"
#include "app/shell/window_channel.h"
#include "app/sync/sync.h"
#include "tests/shop/shop_server.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

/// A person at a new till: joins, signs in, looks round. By keys and taps alone, as far as the window shows
/// it.
class Walk : public testing::Test {
  protected:
    // The order matters: the server has to run before its address goes to the till, and the pages
    // are added before the till starts and the window is built. Animations go off first, so that
    // nothing built later begins with them on.
    Walk() {
        setMotionPreferences({.animationsDisabled = true});
        // With no delay, the first collect call after the request already approves it, since
        // Access::collect compares the present with the time of asking plus this value. Left
        // empty, the till would wait for somebody to decide.
        shop_.access().approveAfter = 0ms;
        shop_.start();
        // Points into this test's own folder, so that runs don't share the file.
        // AnOwnerSetsAPinAndAgreesToAnUpdate reads it back from the same place.
        qputenv("ZEQ_UPDATE_REQUEST_FILE", (folder_.path() + u"/state/update-request.json"_s).toUtf8());
        till_ = std::make_unique<Till>(Till::Place{folder_.path(), {}, shop_.url()}, windows_);
        addTillPages(*till_, theme_, preferences_);
        till_->start();
        window_ = std::make_unique<TillWindow>(*till_, theme_, preferences_);
        window_->resize(1366, 768);
        window_->show();
        settle();
    }

    // The result tests as false when the window has no such part, which is what shows() and tap()
    // rely on.
    Spot spot(const QString& key) { return findSpot(window_.get(), key); }
    bool shows(const QString& key) { return bool(spot(key)); }
    // Settles once more after the part has appeared, so that a click that follows meets the final
    // layout and not a passing one.
    void waitToSee(const QString& key) {
        until([&] { return shows(key); }, key);
        settle();
    }
    // A missing part ends this helper and not the calling test, for a fatal assertion returns just
    // from the function it stands in. The failure is recorded all the same, and the steps after it
    // still run.
    void tap(const QString& key) {
        const Spot found = spot(key);
        ASSERT_TRUE(found) << key.toStdString();
        // The click goes to the middle of the part's box, in the widget's own coordinates, and not
        // to the middle of the widget: a part may be a painted piece of a larger widget.
        QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
        settle();
    }
    // Takes Latin-1 text alone, since toLatin1() turns any other character into a zero. The focus
    // is looked up for each character, so typing follows when a full field hands the focus on, as
    // the PIN dialog needs.
    void type(const QString& text) {
        for (const QChar character : text)
            QTest::keyClick(focus(), character.toLatin1());
        settle();
    }
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(focus(), key, modifiers);
        settle();
    }
    // With no focused child, keys go to the window itself, so the shortcuts can still be tried.
    QWidget* focus() {
        QWidget* focus = window_->focusWidget();
        return focus ? focus : window_.get();
    }

    /// In the branch that the till belongs to, as far as the first sale.
    void openDay() {
        // Expects the page for opening the day to be in sight already, which is where a sign-in
        // leads while no day is open.
        spot(u"drawer-opening-field"_s).focus();
        type(u"50000"_s);
        key(Qt::Key_Return);
        waitToSee(u"confirm-shop"_s);
        // Return says yes to the question whether this is the right shop. The day isn't open
        // before that answer, as TheDayIsOpenedLookedAfterAndClosed shows by saying no.
        key(Qt::Key_Return);
        waitToSee(u"sell-pay"_s);
        EXPECT_TRUE(till_->host().answer(DayOpenQuery{}).value());
    }

    /// The till asks by itself, too, and may be faster.
    void checkJoin() {
        if (shows(u"join-check"_s)) tap(u"join-check"_s);
        waitToSee(u"join-approved"_s);
    }
    // Needs a till that hasn't joined yet. It ends with the tap that leads to the sign-in and
    // doesn't wait for the list of people, so callers wait for what they need next.
    void join(const QString& code = u"zeq101"_s) {
        waitToSee(u"join-code"_s);
        spot(u"tenant-id"_s).focus();
        type(code);
        key(Qt::Key_Return);
        waitToSee(u"join-waiting"_s);
        checkJoin();
        tap(u"join-sign-in"_s);
    }

    void signInOwner() { signIn("staff-owner"); }
    // The id is the sample's short name, such as staff-cashier, and has to be in sampleStaff(),
    // where the PIN is found. The list of people must be in sight or about to come.
    void signIn(const QByteArray& id) {
        const auto& offered = till_->access().staffOffered();
        // The people come from the server after joining, so the list may still be empty at this
        // point.
        until([&] { return !offered->empty(); });
        settle();
        const auto& all = shop::sampleStaff();
        const auto person = std::ranges::find(all, id, [](const auto& each) { return QByteArray(each.id); });
        tap(u"person-"_s + shop::sampleId(QString::fromLatin1(id)));
        type(QString::fromLatin1(person->pin));
        key(Qt::Key_Return);
        waitToSee(u"terminal"_s);
    }

    /// In both themes, and now and then in all the window's shapes and with large texts.
    void picture(const QString& name, bool everyShape = false) {
        // Without the variable nothing below runs, so an ordinary run touches neither theme nor
        // size and saves no files.
        const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
        if (folder.isEmpty()) return;
        QDir().mkpath(folder);
        const QSize usual = window_->size();
        // With every shape there are three sizes, two text scales and two themes, which makes 12
        // pictures. Otherwise there are two, one for each theme.
        const std::vector<QSize> sizes =
            everyShape ? std::vector<QSize>{usual, {1024, 768}, {600, 960}} : std::vector<QSize>{usual};
        for (const ThemeModeChoice mode : {ThemeModeChoice::light, ThemeModeChoice::dark}) {
            theme_.choose(mode);
            for (const QSize size : sizes) {
                for (const double scale : everyShape ? std::vector<double>{1, 1.5} : std::vector<double>{1}) {
                    preferences_.set({scale, true});
                    window_->resize(size);
                    settle();
                    // The page 06-hub in the dark, 600 wide and with large text, becomes
                    // 06-hub-dark-600-large.png. The height isn't in the name, so the sizes above
                    // need different widths or they would overwrite one another.
                    const QString file = u"%1/%2-%3-%4%5.png"_s.arg(
                        folder, name, mode == ThemeModeChoice::dark ? u"dark"_s : u"light"_s,
                        QString::number(size.width()), scale > 1 ? u"-large"_s : QString());
                    window_->grab().save(file);
                    pictures_ << file;
                }
            }
        }
        // Puts back the light theme, plain scale and former size, so the steps after a picture go
        // on in the usual window. Theme and scale go to these fixed values and not to what was set
        // before, so a scale that a test has chosen is gone after a picture.
        theme_.choose(ThemeModeChoice::light);
        preferences_.set({1, true});
        window_->resize(usual);
        settle();
    }

    // The order of the members is the order of their lives. Destruction runs backwards, so the
    // window goes before the till, and the till before the preferences, theme, channel and server
    // that it was given. The folder with its files goes last.
    QTemporaryDir folder_;
    ShopServer shop_;
    WindowChannel windows_;
    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::unique_ptr<Till> till_;
    std::unique_ptr<TillWindow> window_;
    // The files saved in this test, for the list that the first test prints at its end.
    QStringList pictures_;
};

TEST_F(Walk, FromTheFirstStartToTheHubAndBack) {
    waitToSee(u"join-code"_s);
    picture(u"01-join-code"_s, true);
    spot(u"tenant-id"_s).focus();
    type(u"zeq"_s);
    key(Qt::Key_Return);
    // Half a code must not leave the page. The field also keeps its text, so the 101 typed next
    // completes it to zeq101.
    EXPECT_TRUE(shows(u"join-code"_s));
    type(u"101"_s);
    key(Qt::Key_Return);
    waitToSee(u"join-waiting"_s);
    EXPECT_FALSE(shows(u"join-problem"_s));
    // Loses the answer to the next question about the request. The till has to tell of the problem
    // and still get its approval when checkJoin asks again, for the request itself remains in the
    // server's book.
    shop_.http().fail(u"/v1/device-access/requests/collect"_s, Fault::dropped());
    tap(u"join-check"_s);
    waitToSee(u"join-problem"_s);
    picture(u"02-join-waiting"_s, true);
    checkJoin();
    picture(u"03-join-approved"_s);
    tap(u"join-sign-in"_s);
    waitToSee(u"person-list"_s);
    const auto staff = shop::sampleStaff();
    // Chosen by role, so the test doesn't depend on where the owner stands in the sample or on the
    // id.
    const auto owner = std::find_if(staff.begin(), staff.end(),
                                    [](const auto& each) { return QByteArray(each.role) == "owner"; });
    const auto& offered = till_->access().staffOffered();
    until([&] { return !offered->empty(); });
    settle();

    // Found by name among the people that the till offers, because the key of the person's button
    // is made from the id in the till's own row.
    const auto person = std::find_if(offered->begin(), offered->end(), [&](const MirrorStaffRow& row) {
        return row.displayName == QString::fromUtf8(owner->name);
    });
    ASSERT_NE(person, offered->end());
    tap(u"person-"_s + person->id);
    type(u"0000"_s);
    key(Qt::Key_Return);
    // The PIN is judged in the background. Looking at the phase before it leaves submitting would
    // say nothing about the result.
    until([&] { return till_->access().pinSignIn().state()->phase != PinSignInPhase::submitting; });
    settle();
    EXPECT_EQ(till_->access().pinSignIn().state()->phase, PinSignInPhase::invalidPin);
    picture(u"04-wrong-pin"_s, true);

    // Typed straight after the refusal, with nothing erased first: the wrong digits must be gone
    // from the field by then, or this PIN would fail too.
    type(QString::fromLatin1(owner->pin));
    key(Qt::Key_Return);
    waitToSee(u"terminal"_s);
    EXPECT_TRUE(shows(u"drawer-open-day"_s)) << "the day isn't open yet";
    picture(u"05-first-page"_s, true);
    openDay();
    tap(u"menu-settings"_s);
    waitToSee(u"settings-card-accessibility"_s);
    picture(u"06-hub"_s, true);
    tap(u"settings-card-accessibility"_s);
    waitToSee(u"display-settings"_s);
    picture(u"07-display-settings"_s, true);
    // Escape leads back from a page to the hub it was opened from, not out of the settings.
    key(Qt::Key_Escape);
    EXPECT_TRUE(shows(u"settings-card-accessibility"_s));
    tap(u"sync-status"_s);
    waitToSee(u"sync-details"_s);
    picture(u"08-sync-details"_s);
    key(Qt::Key_Escape);
    tap(u"menu-lock"_s);
    waitToSee(u"person-list"_s);
    // Locking has to end the session itself, and not merely cover the window with the list.
    EXPECT_EQ(till_->session().value(), std::nullopt);
    for (const QString& file : pictures_)
        std::printf("%s\n", qPrintable(file));
}

// By hands that don't wait for the till: what it shows by itself takes nothing of it.
TEST_F(Walk, ANewShopTakesWhatIsTypedBehindThePin) {
    join(u"zeq303"_s);
    waitToSee(u"way-owner"_s);
    tap(u"way-owner"_s);
    spot(u"owner-email"_s).focus();
    type(u"khulan@shine.example"_s);
    spot(u"owner-password"_s).focus();
    type(samplePassword);
    key(Qt::Key_Return);
    waitToSee(u"owner-pin-dialog"_s);
    // Eight digits fill both fields of the dialog: 4321 as the PIN and 4321 again to confirm it.
    // The test unlocks with 4321 further down.
    type(u"43214321"_s);
    key(Qt::Key_Return);
    waitToSee(u"missing-parts"_s);
    // The list of missing parts has just come up by itself. A second Return, meant for the PIN
    // dialog, must not close it unread.
    key(Qt::Key_Return);
    EXPECT_TRUE(shows(u"missing-parts"_s)) << "Enter was the PIN's";

    // No field is focused by hand here: the amount has to land in the opening field although the
    // list of missing parts has come up. The field shows it grouped by thousands.
    type(u"150000"_s);
    EXPECT_EQ(static_cast<KitTextField*>(spot(u"drawer-opening-field"_s).widget)->text(), u"150 000"_s);
    key(Qt::Key_Return);
    waitToSee(u"sell-code"_s);
    tap(u"menu-lock"_s);
    waitToSee(u"person-list"_s);
    // The PIN, Return and then 12 for the search, sent in one go. There is no settling between the
    // keys, so the last two may arrive before the page that they are meant for is there.
    for (const Qt::Key each :
         {Qt::Key_4, Qt::Key_3, Qt::Key_2, Qt::Key_1, Qt::Key_Return, Qt::Key_1, Qt::Key_2}) {
        QTest::keyClick(focus(), each);
        QCoreApplication::processEvents();
    }
    waitToSee(u"sell-code"_s);
    const auto* search = static_cast<KitTextField*>(spot(u"sell-code"_s).widget);
    // Waited for and not read at once, since the early keys may reach the search some time after
    // the page appears. Both must arrive, and in their order.
    until([&] { return search->text() == u"12"_s; }, u"12 in the search"_s);
}

TEST_F(Walk, FiveWrongPinsLockWhicheverWayOneLooks) {
    join();
    const auto& offered = till_->access().staffOffered();
    until([&] { return !offered->empty(); });
    settle();
    tap(u"person-"_s + offered->front().id);
    const auto& state = till_->access().pinSignIn().state();
    // Each attempt waits for its verdict before the next begins, so that five separate refusals
    // are counted and no digits fall into a check that is still running.
    for (int attempt = 0; attempt < 5; ++attempt) {
        type(u"0000"_s);
        key(Qt::Key_Return);
        until([&] { return state->phase != PinSignInPhase::submitting; });
        settle();
    }
    EXPECT_EQ(state->phase, PinSignInPhase::lockedOut);
    picture(u"09-locked"_s);
    tap(u"way-owner"_s);
    waitToSee(u"owner-email"_s);
    picture(u"10-owner"_s, true);
    tap(u"way-person"_s);
    waitToSee(u"person-list"_s);
    // Going to the owner's way and back must not lift the lock.
    EXPECT_TRUE(till_->access().pinSignIn().isPinLockActive());
}

TEST_F(Walk, WhoeverIsBarredAtWorkFindsTheSignIn) {
    join();
    signIn("staff-cashier");
    shop::Book& book = shop_.cafe().book;
    // A copy is changed and put back, so the change enters the book through put() like any other.
    Json cashier = *book.find(u"staff"_s, shop::sampleId(u"staff-cashier"_s));
    cashier["status"] = "terminated";
    book.put(u"staff"_s, shop::sampleId(u"staff-cashier"_s), cashier);
    // Nobody touches the window between this and the next line: the pull alone has to end the
    // cashier's session and bring back the list of people.
    till_->sync().pull().start();
    waitToSee(u"person-list"_s);

    // The office names the branch anew while a wrong PIN is told.
    tap(u"person-"_s + shop::sampleId(u"staff-manager"_s));
    type(u"0000"_s);
    // No Return was sent, so the fourth digit by itself has to submit the PIN.
    until([&] { return till_->access().pinSignIn().state()->phase == PinSignInPhase::invalidPin; });
    settle();
    Json branch = *book.find(u"branch"_s, shop::sampleId(u"branch-peace"_s));
    branch["name"] = "Шинэ салбар";
    book.put(u"branch"_s, shop::sampleId(u"branch-peace"_s), branch);
    till_->sync().pull().start();
    // Shows that the new name has reached the till. Without this wait the check below could pass
    // before the change had any chance to disturb the page.
    until([&] { return till_->host().answer(CurrentBranchQuery{})->record->name == u"Шинэ салбар"; });
    settle();
    EXPECT_TRUE(shows(u"person-list"_s));
}

TEST_F(Walk, AnOwnerSetsAPinAndAgreesToAnUpdate) {
    // Published before the till joins, so the till can learn of it without a further step in the
    // test.
    shop_.releases().publish(u"9.9.9"_s, "package", {}, u"Хурдан хайлт"_s);
    join();
    tap(u"way-owner"_s);
    waitToSee(u"owner-email"_s);
    spot(u"owner-email"_s).focus();
    type(u"bolormaa@altangadas.example"_s);
    spot(u"owner-password"_s).focus();
    type(u"Altan-Gadas-2026"_s);
    key(Qt::Key_Return);
    waitToSee(u"owner-pin-dialog"_s);
    spot(u"owner-pin"_s).focus();
    type(u"9876"_s);
    // The confirmation differs from the PIN in its last digit, so Return must not close the
    // dialog. Backspace then takes away the 5, and a 6 makes it 9876, equal to the first.
    type(u"9875"_s);
    key(Qt::Key_Return);
    picture(u"11-owner-pin"_s);
    key(Qt::Key_Backspace);
    type(u"6"_s);
    key(Qt::Key_Return);
    until([&] { return !shows(u"owner-pin-dialog"_s); });

    waitToSee(u"update-status"_s);
    tap(u"update-status"_s);
    waitToSee(u"update-dialog"_s);
    picture(u"12-update"_s);
    tap(u"update-request"_s);
    EXPECT_TRUE(till_->update().status()->isRequested());
    // The agreement has to be on disk as well as in the status: the file must name the version
    // that was agreed to.
    QFile request(folder_.path() + u"/state/update-request.json"_s);
    ASSERT_TRUE(request.open(QIODevice::ReadOnly));
    EXPECT_EQ(parseJson(request.readAll())->value("version", ""), "9.9.9");
    // There is no launcher beside this till.
    tap(u"update-now"_s);
    EXPECT_TRUE(shows(u"update-block-reason"_s));
    key(Qt::Key_Escape);

    tap(u"menu-lock"_s);
    waitToSee(u"person-list"_s);
    tap(u"person-"_s + shop::sampleId(u"staff-owner"_s));
    type(u"9876"_s);
    key(Qt::Key_Return);
    waitToSee(u"terminal"_s);
    EXPECT_TRUE(shows(u"drawer-open-day"_s));
    // Opens the day without the page, since only the next sign-in matters here: with a day already
    // open, it must lead elsewhere than to the drawer.
    till_->drawer().openDay(Tugriks());
    tap(u"menu-lock"_s);
    waitToSee(u"person-list"_s);
    tap(u"person-"_s + shop::sampleId(u"staff-owner"_s));
    type(u"9876"_s);
    key(Qt::Key_Return);
    waitToSee(u"terminal"_s);
    EXPECT_FALSE(shows(u"drawer-today"_s)) << "an open day is no place to start";
    picture(u"13-first-page"_s);
}

TEST_F(Walk, AnUpdateWaitsForTheSaleThatIsBeingRecorded) {
    QDir(folder_.path()).mkpath(u"launcher"_s);
    QFile launcher(folder_.path() + u"/launcher/zeq-launcher.exe"_s);
    ASSERT_TRUE(launcher.open(QIODevice::WriteOnly));
    // The script leaves an empty file beside itself for each way it was called. Run with -load it
    // makes called-load, and without an argument it makes called.
    launcher.write("#!/bin/sh\ntouch \"${0%/*}/called$1\"\n");
    launcher.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    launcher.close();
    const auto called = [&](const char* how) {
        return QFile::exists(folder_.path() + u"/launcher/called"_s + QString::fromLatin1(how));
    };
    shop_.releases().publish(u"9.9.9"_s, "package");
    join();
    signInOwner();
    waitToSee(u"update-status"_s);
    tap(u"update-status"_s);
    waitToSee(u"update-dialog"_s);
    // Sets the stage of the last sale directly, so the test can hold a sale in the midst of
    // recording for as long as it likes.
    auto& sale = till_->host().answer(LastSaleState{});
    sale.set({.stage = LastSaleStatus::keeping});
    tap(u"update-now"_s);
    // Loading may go ahead during the sale. The call without an argument has to wait, and the
    // settling that follows gives it time to come too early and be caught.
    until([&] { return called("-load"); });
    settle();
    EXPECT_FALSE(called(""));
    sale.set({.stage = LastSaleStatus::posted});
    until([&] { return called(""); });
}

/// Counts how often layouts ask to be worked out again.
struct Unrest : QObject {
    // A filter on the application sees the events of all widgets, so one object is enough. Qt
    // drops the filter when the object dies, which ends each count with its round.
    Unrest() { qApp->installEventFilter(this); }
    bool eventFilter(QObject*, QEvent* event) override {
        asked += event->type() == QEvent::LayoutRequest;
        // Passes every event on to its receiver, so counting changes nothing in the layouts.
        return false;
    }
    int asked = 0;
};

TEST_F(Walk, EveryPageOfTheMenuOpens) {
    join();
    signInOwner();
    // All ways of working at once.
    till_->database().run("UPDATE mirror_branches SET sales_channels = ?",
                          uR"(["register","table","counter","booking"])"_s);
    settle();
    const auto* shell = window_->findChild<TerminalShell*>();
    int opened = 0;
    for (const ModulePage* page : till_->host().pages()) {
        const MenuPage* entry = menuPage(page->id);
        // Pages without an entry in the menu, and those for the counter mode alone, can't be
        // opened this way.
        if (!entry || entry->mode == PageMode::onlyCounter) continue;
        till_->host().write(OpenMenuChange{{}, page->id});
        settle();
        ASSERT_TRUE(shell->page() && shell->page()->id == page->id) << page->id.toStdString();
        // Opening a page must move the focus into it. Left in the menu, the first keys would go to
        // the wrong place.
        EXPECT_FALSE(focus()->objectName().startsWith(u"menu"_s)) << page->id.toStdString();
        // What a page has asked the server for may come a little later.
        int asked = 1;
        for (int round = 0; round < 10 && asked; ++round) {
            Unrest unrest;
            settle();
            asked = unrest.asked;
        }
        EXPECT_EQ(asked, 0) << page->id.toStdString() << " never comes to rest";
        picture(u"page-"_s + page->id, true);
        ++opened;
    }
    // Guards the loop itself: if the entries were missing, every page would be skipped and the
    // test would pass without having looked at anything.
    EXPECT_GT(opened, 20);
}

TEST_F(Walk, AnOwnerSetsThisTillAndShowsTheShopOnTheMap) {
    join();
    signInOwner();
    // It has no printer yet.
    waitToSee(u"shop-missing"_s);
    till_->host().write(OpenMenuChange{{}, u"settings.deviceAccess"_s});
    waitToSee(u"this-till-page"_s);
    picture(u"16-this-till"_s, true);
    tap(u"this-till-idle-lock"_s);
    key(Qt::Key_Backspace);
    type(u"30"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(*till_->settings().idleLockMinutes(), 30);

    tap(u"this-till-place"_s);
    waitToSee(u"shop-place-map"_s);
    auto* map = static_cast<MapPointPicker*>(spot(u"shop-place-map"_s).widget);
    const QString branch = till_->host().answer(CurrentBranchQuery{})->id;
    // Asks the host anew at each call, so the same question serves before and after saving.
    const auto stored = [&] { return till_->host().answer(MerchantSettingsQuery{{}, branch}).location; };
    const auto before = stored();
    ASSERT_TRUE(before);
    // Clicks 60 to the right of the middle and 40 below it, so that the chosen point can differ
    // from the one stored before.
    QTest::mouseClick(map, Qt::LeftButton, {}, map->rect().center() + QPoint(60, 40));
    settle();
    picture(u"17-map"_s, true);
    tap(u"shop-place-save"_s);
    EXPECT_NE(stored(), before);
    EXPECT_EQ(stored()->accuracyM, 0);
}

TEST_F(Walk, TheDayIsOpenedLookedAfterAndClosed) {
    join();
    signInOwner();
    picture(u"20-open"_s, true);
    tap(u"drawer-count-by-note"_s);
    tap(u"drawer-open-note-10000-row-count-more"_s);
    picture(u"21-open-by-note"_s, true);
    tap(u"drawer-open"_s);
    waitToSee(u"confirm-shop"_s);
    // Saying no must leave the day closed and the page ready for a second try, which the next tap
    // makes.
    tap(u"confirm-shop-no"_s);
    EXPECT_FALSE(till_->host().answer(DayOpenQuery{}).value()) << "the day would belong to the wrong branch";
    picture(u"21-not-here"_s);
    tap(u"drawer-open"_s);
    waitToSee(u"confirm-shop"_s);
    key(Qt::Key_Return);
    waitToSee(u"sell-pay"_s);
    tap(u"menu-drawer"_s);
    tap(u"drawer-take-out"_s);
    type(u"2500000"_s);
    tap(u"drawer-move-reason-other"_s);
    type(u"Office paper, printer ink and a taxi to the bank and back"_s);
    picture(u"22-take-out"_s, true);
    key(Qt::Key_Return);
    picture(u"23-day"_s, true);
    const QString next = sampleId(u"branch-zaisan"_s);
    // Moves the till to another branch while its day is open, as a new policy from the office
    // would. The day has to end where it began, so the current branch may not change until the
    // drawer is closed. The window announces the move until then.
    till_->database().run("UPDATE device_policies SET branch_id = ?", next);
    waitToSee(u"till-moves"_s);
    EXPECT_NE(till_->host().answer(CurrentBranchQuery{})->id, next);
    picture(u"23-moves-later"_s, true);
    tap(u"drawer-close-day"_s);
    tap(u"drawer-note-20000-row-count-more"_s);
    tap(u"drawer-reason-other"_s);
    type(u"late"_s);
    picture(u"24-count"_s, true);
    tap(u"drawer-close-print"_s);
    waitToSee(u"drawer-closed"_s);
    EXPECT_FALSE(till_->host().answer(DayOpenQuery{}).value());
    // Closing the day is what lets the move take effect, with no further step by anyone.
    EXPECT_EQ(till_->host().answer(CurrentBranchQuery{})->id, next);
    picture(u"25-closed"_s, true);
    tap(u"drawer-done"_s);
    waitToSee(u"person-list"_s);
    signInOwner();
    picture(u"26-open-again"_s, true);
}

TEST_F(Walk, ADayThatNobodyClosedIsToldAboveTheOrder) {
    join();
    signInOwner();
    openDay();
    EXPECT_FALSE(shows(u"day-left-open"_s));
    // Starts at 04:58:30 today. A day dated yesterday isn't yet called forgotten at that hour. Two
    // minutes later it is 05:00:30, and the notice has to appear.
    ManualClock clock(startOfDay(today()) + 5h - 90s);
    till_->database().run("UPDATE local_drawer_days SET business_date = ?", dayText(today().addDays(-1)));
    // Leaves the order and comes back, so that the page is shown anew after the date was changed
    // behind it.
    tap(u"menu-drawer"_s);
    tap(u"menu-sell"_s);
    EXPECT_FALSE(shows(u"day-left-open"_s)) << "a bar is still open";
    clock.advance(2min);
    settle();
    EXPECT_TRUE(shows(u"day-left-open"_s));
    picture(u"27-left-open"_s, true);
    tap(u"day-left-open-close"_s);
    EXPECT_TRUE(shows(u"drawer-close-day"_s) && shows(u"drawer-old-day"_s));
    EXPECT_FALSE(shows(u"day-left-open"_s)) << "the page says it itself";
}

TEST_F(Walk, EachRoleFindsItsDaysWork) {
    join();
    signIn("staff-storekeeper");
    // Each role is checked for what it must not see as well as for what it must, so a menu that
    // showed everything would fail.
    EXPECT_TRUE(shows(u"menu-catalog"_s) && !shows(u"menu-sell"_s) && !shows(u"menu-drawer"_s));
    picture(u"14-storekeeper"_s);
    tap(u"menu-lock"_s);
    waitToSee(u"person-list"_s);
    signIn("staff-cashier");
    EXPECT_TRUE(shows(u"menu-sell"_s) && shows(u"menu-drawer"_s) && !shows(u"menu-stock"_s));
    EXPECT_TRUE(shows(u"drawer-open-day"_s));
    openDay();
    picture(u"15-cashier"_s);
}

TEST_F(Walk, WhatTheMenuOffersToARoleOpens) {
    join();
    signInOwner();
    // Three roles that an owner makes by switching menus on, and nothing else.
    const std::pair<QString, QStringList> made[] = {
        {u"Guide"_s, {u"drawer"_s, u"sell"_s, u"catalog"_s, u"reports"_s}},
        {u"Buyer"_s, {u"stock"_s, u"customers"_s}},
        {u"Books"_s, {u"reports"_s, u"settings"_s}}};
    till_->host().write(OpenMenuChange{{}, u"settings.roles"_s});
    for (const auto& [name, menus] : made) {
        waitToSee(u"roles-new"_s);
        tap(u"roles-new"_s);
        waitToSee(u"role-name"_s);
        type(name);
        // Switches on the menus and no single rights, because the role has to work with what a
        // menu brings along by itself.
        for (const QString& menu : menus)
            spot(u"role-menu-"_s + menu).press();
        settle();
        if (name == u"Guide") picture(u"30-new-role"_s, true);
        spot(u"record-save"_s).press();
        // The form has to be gone before the next round looks for the button that makes a new
        // role.
        until([&] { return !shows(u"role-name"_s); });
    }
    picture(u"31-roles"_s, true);
    till_->drawer().openDay(Tugriks());
    std::vector<std::pair<QString, QString>> roles;
    for (const Role& role : *till_->roles().roles()) {
        if (!role.isOwner()) roles.emplace_back(role.id, role.name);
    }
    // Three roles were made above, so three others besides the owner's must have been there
    // already.
    ASSERT_EQ(roles.size(), 6u);

    const QString barista = shop::sampleId(u"staff-barista"_s);
    const auto* shell = window_->findChild<TerminalShell*>();
    for (const auto& [role, name] : roles) {
        SCOPED_TRACE(name.toStdString());
        // One person wears the roles in turn. Each replaces the one before, so rights can't add up
        // from round to round.
        MirrorStaffRow row = *staffRowById(till_->database(), barista);
        row.roleIds = jsonText(QStringList{role});
        till_->database().put(row);
        // A new sign-in follows each change, so that the menu is built for the new role.
        tap(u"menu-lock"_s);
        waitToSee(u"person-list"_s);
        signIn("staff-barista");
        // Looked up again for each role, since the shell from before the lock may no longer exist.
        shell = window_->findChild<TerminalShell*>();
        picture(u"32-"_s + name);
        int menus = 0;
        for (const MenuSectionText& section : menuSections()) {
            if (!shows(u"menu-"_s + section.id)) continue;
            ++menus;
            tap(u"menu-"_s + section.id);
            picture(u"33-%1-%2"_s.arg(name, section.id));
            for (const MenuPage& page : menuPages()) {
                // Goes back to the section's front for each page, because the card opened in the
                // round before has led away from it.
                tap(u"menu-"_s + section.id);
                const QString card = section.id + u"-card-"_s + page.name();
                if (page.section != section.section || !shows(card)) continue;
                spot(card).press();
                settle();
                // Compares addresses: the shell must show the very entry of menuPages() whose card
                // was pressed.
                EXPECT_EQ(shell->page(), &page) << page.id.toStdString();
                for (const auto* banner : window_->findChildren<KitMessageBanner*>()) {
                    // A page that needs no right can't report a missing one. For the others, a
                    // visible banner saying so means that the menu offered something that the role
                    // may not use.
                    if (!banner->isVisible() || !page.right) continue;
                    EXPECT_NE(banner->accessibleName(), missingRightText(*page.right))
                        << page.id.toStdString();
                }
            }
        }
        const auto own = std::ranges::find(made, name, &std::pair<QString, QStringList>::first);
        // A role made here must show at least the menus switched on for it: four for Guide, two
        // each for Buyer and Books. The roles that were there before must show at least three.
        EXPECT_GE(menus, own == std::end(made) ? 3 : int(own->second.size()));
    }
}

/// The office has deleted the category that somebody gave to many goods at once.
TEST_F(Walk, ChangesThatWereTakenBackLeaveTheListTogether) {
    join();
    signInOwner();
    // Makes the server turn down twelve calls, one for each product changed below.
    shop_.judge(u"api.call"_s, u"rejected"_s, u"catalog.category_not_found"_s, 12);
    const ProductList goods = *till_->host().answer(CatalogProductsQuery{});
    // Each product is a copy with 100 added to its price, saved by itself. That gives twelve
    // separate changes, so the list has something to gather.
    for (Product product : goods | std::views::take(12)) {
        product.price += Tugriks(100);
        till_->catalog().products().save(product);
    }
    till_->sync().push().start();
    // All twelve have to be refused before the list opens, or the button for all of them would be
    // tried on a part.
    until([&] { return till_->sync().summary()->refused == 12; }, u"refused"_s);
    tap(u"sync-status"_s);
    waitToSee(u"sync-aside-all"_s);
    picture(u"09-taken-back"_s, true);
    tap(u"sync-aside-all"_s);
    waitToSee(u"sync-aside-confirm"_s);
    picture(u"10-taken-back-question"_s);
    tap(u"question-yes"_s);
    until([&] { return till_->sync().summary()->refused == 0; });
    settle();
    EXPECT_FALSE(shows(u"sync-aside-all"_s));
}

TEST_F(Walk, ThePinsKeysComeFirstInANarrowWindow) {
    join();
    waitToSee(u"person-list"_s);
    // Each row holds a window size, the least height of a key and the least height of the list. In
    // the smaller window the keys may shrink from 60 to 44, while the names give way further, from
    // 180 to 70.
    for (const auto& [size, leastKey, leastNames] :
         {std::tuple(QSize(440, 900), 60, 180), {QSize(400, 640), 44, 70}}) {
        window_->resize(size);
        settle();
        EXPECT_GE(spot(u"keypad-5"_s).box().height(), leastKey) << size.height();
        EXPECT_GE(spot(u"person-list"_s).widget->height(), leastNames) << size.height();
    }
}

TEST_F(Walk, MoneyToSendBackShowsInTheNarrowestHead) {
    join();
    signInOwner();
    openDay();
    const PaymentMethod& method = till_->host().answer(PaymentMethodsQuery{})->front();
    till_->host().write(RequestRefundChange{{}, method.id, method.name, Tugriks(5000), u"RT-0001"_s});
    // With the server gone the pull fails, and the notice about syncing takes its place in the
    // head too. The refund has to stay visible beside it, first at 600 wide and then with text
    // half as large again.
    shop_.stop();
    till_->sync().pull().start();
    waitToSee(u"sync-care-status"_s);
    EXPECT_TRUE(shows(u"refunds-status"_s));
    window_->resize(600, 960);
    settle();
    EXPECT_TRUE(shows(u"refunds-status"_s));
    preferences_.set({1.5, true});
    settle();
    EXPECT_TRUE(shows(u"refunds-status"_s));
    picture(u"refunds"_s, true);
}

TEST_F(Walk, AnOwnerWhoClosesTheWindowLeavesTheCashierAtWork) {
    join();
    signIn("staff-manager");
    // Kept to compare at the end: whoever was at work before the owner's window opened must still
    // be signed in after it.
    const QString manager = till_->access().signedIn()->value().staffId;
    till_->host().write(OpenMenuChange{{}, u"settings.deviceAccess"_s});
    waitToSee(u"sign-in-with-email"_s);
    tap(u"sign-in-with-email"_s);
    waitToSee(u"owner-email"_s);
    spot(u"owner-email"_s).focus();
    type(u"bolormaa@altangadas.example"_s);
    spot(u"owner-password"_s).focus();
    type(u"Altan-Gadas-2026"_s);
    // Holds the server's answer back for a second and a half, so that the window can be cancelled
    // while the sign-in is under way.
    shop_.http().fail(u"/v1/auth/owner/login"_s, Fault::late(1500ms));
    key(Qt::Key_Return);
    ASSERT_TRUE(till_->access().signIn().state()->isBusy());
    tap(u"owner-cancel"_s);
    // Waits for the sign-in to end, since an answer that comes after the cancelling is just what
    // could replace the manager.
    until([&] { return !till_->access().signIn().state()->isBusy(); });
    EXPECT_EQ(till_->access().signedIn()->value().staffId, manager);
}

TEST_F(Walk, AnIdleTillLocksItselfAndKeepsItsOrder) {
    join();
    signInOwner();
    SaleOrder order;
    order.heldBy = u"Болор"_s;
    till_->host().answer(CurrentOrderState{}).set(order);

    ManualClock clock(now() + 2s);
    const int minutes = *till_->settings().idleLockMinutes();
    // A key press starts the idle time again. With a limit of ten minutes the clock runs 9:59, a
    // key is pressed, and it runs 9:59 more without a lock. Two further seconds make 10:01 since
    // the last key, and the till locks.
    key(Qt::Key_Escape);
    clock.advance(minutes * 1min - 1s);
    settle();
    EXPECT_TRUE(shows(u"terminal"_s));
    key(Qt::Key_Escape);
    clock.advance(minutes * 1min - 1s);
    settle();
    EXPECT_TRUE(shows(u"terminal"_s));
    clock.advance(2s);
    settle();
    EXPECT_FALSE(shows(u"terminal"_s));
    EXPECT_TRUE(shows(u"person-list"_s));
    // The lock ends the work of the person and not the order, which has to be the same afterwards
    // in every part that is compared.
    EXPECT_EQ(*till_->host().answer(CurrentOrderState{}), order);
}

}  // namespace
}  // namespace zeq
