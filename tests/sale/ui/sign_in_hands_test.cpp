/*
 * Plays a cashier who types the PIN and goes straight on with cash or a count, and checks where
 * the extra keys end up. The keys go to the native window while the PIN is being checked; the
 * tests then read the opening cash field or the order. After a right PIN the rest must arrive,
 * after a wrong one it must be gone.
 */
#include "app/kit/fields/kit_text_field.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

/// Whoever signs in goes on typing while the till still checks the PIN.
class SignInHands : public SellingWindow {
  protected:
    // Returns once a session exists; what the remaining keys do may still be under way, so callers
    // wait for it themselves.
    void signInWith(const QString& keys) {
        till->lock();
        settle();
        for (const QChar each : keys) {
            QTest::keyClick(window->windowHandle(), each.toLatin1());
            QTest::qWait(60);
        }
        until([&] { return till->session()->has_value(); });
    }
    QString textIn(const QString& key) {
        // A field that isn't there answers "no" and its key, so it can't pass for an empty one.
        const auto* field = dynamic_cast<const KitTextField*>(spot(key).widget);
        return field ? field->text() : u"no "_s + key;
    }
};

TEST_F(SignInHands, TheOpeningCashFollowsThePin) {
    signInWith(u"222250000"_s);
    until([&] { return textIn(u"drawer-opening-field"_s) == u"50 000"_s; });
}

TEST_F(SignInHands, ACountFollowsThePin) {
    openDay();
    // 2222 is the PIN, and 3* is left over as the count for the next scan: 3000 thousandths.
    signInWith(u"22223*"_s);
    until([&] { return shows(u"sell-times"_s); });
    scan(codeOf(u"Круассан"_s));
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_EQ(order()->lines.front().quantity, Thousandths(3000));
}

TEST_F(SignInHands, WhatFollowsAWrongPinIsForgotten) {
    till->lock();
    settle();
    for (const QChar each : u"999950000"_s) {
        QTest::keyClick(window->windowHandle(), each.toLatin1());
        QTest::qWait(5);
    }
    until([&] { return till->access().pinSignIn().state()->phase == PinSignInPhase::invalidPin; });
    settle();
    // This time the PIN goes in without any keys, so text in the cash field could only be left
    // from the 50000 typed behind the wrong PIN.
    PinSignIn& signIn = till->access().pinSignIn();
    signIn.setPinDigits(u"2222"_s);
    run(signIn.submitPinSignIn());
    until([&] { return shows(u"drawer-opening-field"_s); });
    settle();
    EXPECT_EQ(textIn(u"drawer-opening-field"_s), QString());
}

}  // namespace
}  // namespace zeq
