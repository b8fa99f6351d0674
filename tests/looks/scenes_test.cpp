/*
 * Leads the till through whole scenes with scans, keys and presses, and gives the album a picture
 * at each step. Each scene is one chain in which a step needs the state that the former one left,
 * so steps can't be swapped or taken out alone. `waitToSee` and `settle` stand between an action
 * and its picture, which would otherwise show a window halfway. The sale is looked at from both
 * sides of the counter, the other scenes in a single window.
 */
#include "app/checkout/checkout.h"
#include "app/kit/overlays/layer.h"
#include "app/members/member.h"
#include "app/sale/order_edits.h"
#include "app/server/till_access.h"
#include "app/shell/ui/customer_window.h"
#include "app/shell/ui/refusal_screen.h"
#include "tests/looks/album.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

using shop::Fault;

/// What no page of the menu shows: entering, being paid, and the customer's side of the counter.
class Scenes : public SellingWindow, public testing::WithParamInterface<QSize> {
  protected:
    void SetUp() override {
        // Whoever looks closely while the tax service is at work holds up its answer.
        taxLimits = {.head = 2min, .body = 2min};
        SellingWindow::SetUp();
        show(*window);
    }
    static void show(QWidget& shown) {
        // Sized before it is shown, so that its first layout already has the size of this run.
        shown.resize(GetParam());
        shown.show();
        settle();
    }
    void look(const QString& name) { album.look(name, *window); }
    void waitToSee(const QString& key) {
        // Waits for the thing itself and then lets the window come to rest, as it may appear
        // before it stands in its final place.
        until([&] { return shows(key); });
        settle();
    }

    Album album{theme, [this](double scale) { preferences.set({scale, true}); }};
};

TEST_P(Scenes, OfASale) {
    CustomerWindow customer(windows, theme);
    show(customer);
    const auto lookAtBoth = [&](const QString& name) {
        look(u"sale-"_s + name);
        album.look(u"customer-"_s + name, customer);
    };
    addPrinter();
    openDay();
    lookAtBoth(u"1-idle"_s);
    scan(codeOf(u"Багет"_s));
    lookAtBoth(u"2-first"_s);
    // The last one was already scanned above, so the order also meets an article that comes again.
    for (const char16_t* name : {u"Круассан", u"Хар шоколад 70% 100 г", u"Кола 1.5 л", u"Багет"})
        scan(codeOf(QString::fromUtf16(name)));
    // The text and the value say the same: 10 percent are 1000 basis points.
    editOrder(order(), setDiscountFromText, u"10"_s, BasisPoints(1000));
    // Takes whichever member comes first, so the sample data must hold at least one.
    editOrder(order(), setOrderMember, till->host().answer(MembersQuery{})->front().id);
    settle();
    lookAtBoth(u"3-order"_s);

    // The customer's window was shown after this one and may have become the active one, but the
    // keys are meant for the seller's.
    window->activateWindow();
    key(Qt::Key_F12);
    waitToSee(u"confirm-shop"_s);
    look(u"sale-4-place"_s);
    key(Qt::Key_Return);
    waitToSee(u"sell-payment-dialog"_s);
    lookAtBoth(u"5-payment"_s);
    // The key of the button ends with the id of the payment method, which is looked up rather than
    // written down.
    const QString qpay = tender(PaymentKind::qpay, {}).methodId;
    spot(u"payment-full-"_s + qpay).press();
    settle();
    lookAtBoth(u"6-by-phone"_s);
    spot(u"payment-confirm"_s).press();
    waitToSee(u"payment-request-later"_s);
    lookAtBoth(u"7-request"_s);
    spot(u"payment-request-later"_s).press();
    settle();
    look(u"sale-7-not-come"_s);
    // Leaves the payment after the request was put off. The order stays, so that the same sale can
    // be paid in cash below.
    key(Qt::Key_Escape);
    until([&] { return !shows(u"sell-payment-dialog"_s); });
    settle();
    key(Qt::Key_F12);
    waitToSee(u"sell-payment-dialog"_s);
    type(u"50000"_s);
    lookAtBoth(u"8-cash"_s);
    // Has to be set before Return sends the sale: the answer comes 900 ms late, and for that long
    // `sale-keeping` can be seen.
    taxService.http().fail(u"/rest/receipt"_s, Fault::late(900ms));
    key(Qt::Key_Return);
    waitToSee(u"sale-keeping"_s);
    lookAtBoth(u"9-keeping"_s);
    waitToSee(u"sale-result"_s);
    // The refused request is over.
    EXPECT_TRUE(window->stage().layer().notices()->empty());
    lookAtBoth(u"9-paid"_s);
}

TEST_P(Scenes, OfSigningIn) {
    till->lock();
    settle();
    look(u"enter-1-locked"_s);
    spot(u"person-"_s + shop::sampleId(u"staff-manager"_s)).press();
    settle();
    look(u"enter-2-chosen"_s);
    PinSignIn& signIn = till->access().pinSignIn();
    // The digits go straight to the sign-in instead of through keys; `run` then waits for the
    // refusal that the next picture shows.
    signIn.setPinDigits(u"9999"_s);
    run(signIn.submitPinSignIn());
    settle();
    look(u"enter-3-wrong"_s);
    spot(u"way-owner"_s).press();
    settle();
    look(u"enter-4-owner"_s);
}

TEST_P(Scenes, OfJoining) {
    // Declared before the till, so the folder is removed only after the till that keeps its data
    // there is gone.
    const QTemporaryDir elsewhere;
    Till fresh({elsewhere.path(), {}, server.url(), elsewhere.filePath(u"printers"_s)}, windows);
    addTillPages(fresh, theme, preferences);
    fresh.start();
    DeviceSignIn& joining = fresh.access().signIn();
    // Starting sets the sign-in to work by itself; the first picture waits until that is over.
    until([&] { return !joining.state()->isBusy(); });
    TillWindow entrance(fresh, theme, preferences);
    entrance.setDesktop({});
    show(entrance);
    album.look(u"join-1-code"_s, entrance);
    run(joining.sendJoinRequest(u"ZEQ-000"_s));
    settle();
    album.look(u"join-2-unknown"_s, entrance);
    run(joining.sendJoinRequest(u"ZEQ-101"_s));
    settle();
    album.look(u"join-3-waiting"_s, entrance);
    // The approval is asked for here by hand, so the picture doesn't depend on when the till would
    // ask.
    run(joining.checkJoinStatus());
    settle();
    album.look(u"join-4-approved"_s, entrance);
}

TEST_P(Scenes, OfARefusedStart) {
    Stage stage(theme);
    stage.setContent(refusalScreen(
        u"Серверийн хаяг (--api-url) буруу байна: \"http://b.mn\". Зөвхөн https хаяг хүлээн авна; http "
        "зөвхөн localhost, 127.0.0.1, ::1 дээр болно. Хаягийг засаад дахин нээнэ үү."_s));
    // The album changes the scale in the preferences, and a bare stage has to be told of it.
    preferences.watch(&stage, [&] { stage.setTextScale(preferences->textScale); });
    show(stage);
    album.look(u"refusal"_s, stage);
}

INSTANTIATE_TEST_SUITE_P(, Scenes, testing::ValuesIn(sizesToLookAt()),
                         [](const auto& shape) { return nameOf(shape.param); });

}  // namespace
}  // namespace zeq
