/*
 * Drives a whole till in preview with random input and passes if the till has recorded no error of
 * its own. The fixture starts a Till in a memory folder and puts a window on it. The test then
 * calls doAnything() over and over, which signs in if needed, does one random thing and lets the
 * till settle. One seeded generator makes the choices, so the seed decides both the business and
 * the course of a run.
 */
#include <gtest/gtest.h>

#include "app/catalog/catalog.h"
#include "app/core/data_folder.h"
#include "app/core/open_page.h"
#include "app/core/wrong_clock.h"
#include "app/database/database.h"
#include "app/kit/motion/motion.h"
#include "app/preview/preview.h"
#include "app/server/till_access.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/window_channel.h"
#include "tests/shell/any_hand.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

/// Somebody who tries the till presses, types and scans whatever comes, on all pages, while hours pass.
/// ZEQ_PRESSES=9000 does so for longer, ZEQ_PRESSES_SEED makes it somebody else: the even ones have a salon.
class AnyPress : public testing::Test {
  protected:
    void SetUp() override {
        setMotionPreferences({.animationsDisabled = true});
        const QString business = seed % 2 ? u"shop"_s : u"salon"_s;
        till = std::make_unique<Till>(Till::Place{.folder = memoryFolder(), .previewOf = business}, windows);
        addTillPages(*till, theme, preferences);
        till->start();
        window = std::make_unique<TillWindow>(*till, theme, preferences);
        window->resize(1366, 768);
        window->show();
        window->activateWindow();
        settle();
    }

    void signIn() {
        PinSignIn& signIn = till->access().pinSignIn();
        signIn.preselectSignInPerson(*till->access().staffOffered());
        signIn.setPinDigits(previewPin);
        waitFor(signIn.submitPinSignIn());
    }
    void doAnything() {
        // A press may lock the till, so somebody is signed in again before the next thing is
        // tried.
        if (!*till->access().signedIn()) signIn();
        // Out of a hundred, 2 open a page, 66 tap, 15 type, 12 press a key, 4 scan a product and 1
        // moves the clock.
        const int what = hand.random.bounded(100);
        if (what < 2) {
            till->host().write(OpenMenuChange{{}, hand.any(till->host().pages())->id});
        } else if (what < 68) {
            hand.tapAnything(*window,
                             [](const Control& control, int part) { return part >= 0 || control.hasWork(); });
        } else if (what < 83) {
            hand.typeAnything(*window);
        } else if (what < 95) {
            hand.pressAnyKey(*window);
        } else if (what < 99) {
            const ProductList& products = *till->host().answer(CatalogProductsQuery{});
            scanInto(window.get(),
                     std::next(products.begin(), hand.random.bounded(int(products.size())))->sku);
        } else {
            // Adds 0 to 89 minutes to what the inner call returns, so the shifts add up over a
            // run.
            setClockWrong(setClockWrong({}) + std::chrono::minutes(hand.random.bounded(90)));
        }
        settle();
    }

    // Stands before the hand, which is initialised from it. The usual 7 is odd, so it gives a
    // shop.
    const int seed = wishedNumber("ZEQ_PRESSES_SEED", 7);
    AnyHand hand{seed};
    WindowChannel windows;
    Theme theme;
    Observable<DisplayPreferences> preferences;
    std::unique_ptr<Till> till;
    std::unique_ptr<TillWindow> window;
};

TEST_F(AnyPress, LeavesAPreviewWithoutAFailure) {
    for (int presses = wishedNumber("ZEQ_PRESSES", 1000); presses > 0; --presses)
        doAnything();
    // The presses themselves expect nothing: what went wrong is read from the outbox at the end,
    // one test failure for each record.
    Rows failures =
        till->database().query("SELECT payload FROM outbox_records WHERE operation_type = 'app_error'");
    while (failures.next())
        ADD_FAILURE() << failures.get<QString>(0).toStdString();
}

}  // namespace
}  // namespace zeq
