/*
 * Plays scans, typed counts and weights into a till whose cashier doesn't watch the screen, and
 * checks that goods end up in the order or are named in a notice that stays. hit() and scan() put
 * things in; pieces() reads the order's lines and stands() the notices. An unknown code first
 * shows in the code field and moves to the notice when another one follows, so many tests scan
 * once more before they look. Delayed answers of the tax service let codes arrive in the middle of
 * a payment.
 */
#include <QRandomGenerator>

#include "app/catalog/catalog.h"
#include "app/core/device_settings.h"
#include "app/database/rows/catalog.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/overlays/notice_stack.h"
#include "app/sale/order_edits.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

/// Somebody who scans a trolley and looks at the goods, not at the screen.
class Trolley : public Register {
  protected:
    const QString unknown = u"8690000000017"_s, unknownToo = u"8690000000024"_s;

    // Goes to the native window and not to the focused widget, as type() does, so the window
    // itself decides who gets the keys. Only Latin-1 characters can be sent: toLatin1() turns a
    // Cyrillic letter into 0, which is why product names are inserted into the field directly.
    void hit(const QString& keys) {
        for (const QChar each : keys) {
            QTest::keyClick(window->windowHandle(), each.toLatin1());
            QTest::qWait(60);
        }
        settle();
    }
    // Doesn't settle, so the next key or scan can arrive while this one is still at work. Whoever
    // needs the result has to settle or wait.
    void hit(Qt::Key key) { QTest::keyClick(window->windowHandle(), key); }
    /// 0: it isn't in the order.
    qint64 pieces(const QString& name) {
        // In thousandths, as the order keeps it: one piece is 1000, a weight of 0.8 is 800.
        for (const OrderLine& each : order()->lines)
            if (each.product.name == name) return each.quantity.value;
        return 0;
    }
    /// It stays until somebody has read it.
    bool stands(const QString& text) {
        // Passing notices don't count here; isTold() accepts those as well.
        return std::ranges::any_of(
            *layerOf(window->findChild<Stage*>()).notices(),
            [&](const Notice& notice) { return notice.persistent && notice.text.contains(text); });
    }
    /// At another till, a moment ago.
    void enterElsewhere(const QString& code) {
        // Writes to the server's book alone, so the till has to learn of the product from there.
        // What isn't overwritten is copied: the product from Багет, the barcode from the first
        // row, so both must exist. The name becomes "new-" and the code, which is what pieces() is
        // asked for.
        shop::Book& book = server.cafe().book;
        const QString id = u"new-"_s + code;
        Json goods = book.rows(u"product"_s).at(product(u"Багет"_s)->id);
        goods["id"] = id;
        goods["name"] = id;
        goods["sku"] = id;
        book.put(u"product"_s, id, goods);
        Json barcode = book.rows(u"barcode"_s).begin()->second;
        barcode["id"] = u"code-"_s + code;
        barcode["code"] = code;
        barcode["product_id"] = id;
        book.put(u"barcode"_s, u"code-"_s + code, barcode);
    }
    /// The first payment of the day asks whether the till stands in the shop.
    void answerFirstQuestion() {
        // Needs goods in the order. openPayment() answers the question and Escape leaves the
        // payment again, so that later a bare F12 with keys right behind it isn't held up by it.
        // Both conditions are awaited, as the order must be free for scans again.
        openPayment();
        key(Qt::Key_Escape);
        until([&] { return !lastSaleIsPaid() && !shows(u"sell-payment-dialog"_s); });
        settle();
    }
};

TEST_F(Trolley, AnUnknownCodeIsNamedUntilSomebodyHasReadIt) {
    scan(codeOf(u"Багет"_s));
    scan(unknown);
    EXPECT_TRUE(shows(u"sell-not-found"_s));
    EXPECT_FALSE(stands(unknown)) << "it is in sight";
    scan(codeOf(u"Круассан"_s));
    EXPECT_TRUE(stands(unknown + u" баркод бүртгэлгүй"_s));
    // This count is used up by the unknown code and must not reach the goods behind it.
    hit(u"2*"_s);
    scan(unknownToo);
    hit(u"3*"_s);
    scan(codeOf(u"Багет"_s));
    // One from the first scan and three from 3*.
    EXPECT_EQ(pieces(u"Багет"_s), 4000);
    EXPECT_TRUE(stands(unknown) && stands(unknownToo));
    picture(u"41-unsold"_s, allShapes());

    // It goes with its customer, and comes back with him.
    key(Qt::Key_F4);
    EXPECT_FALSE(stands(unknown));
    key(Qt::Key_F6);
    // F6 alone may not have brought the order back yet; then Enter picks it.
    if (order()->lines.empty()) key(Qt::Key_Return);
    EXPECT_TRUE(stands(unknown) && stands(unknownToo));
    openPayment();
    EXPECT_TRUE(stands(unknown));
    picture(u"42-unsold-payment"_s, allShapes());
    type(u"50000"_s);
    key(Qt::Key_Return);
    until([&] { return shows(u"sale-result"_s); });
    EXPECT_FALSE(stands(unknown));
}

// The names are collected by an order without lines, after the first one was put aside. Taking
// that one up must not replace them with its own empty list.
TEST_F(Trolley, WhatIsUnknownStaysNamedWhenItsCustomersOrderIsTakenUp) {
    scan(codeOf(u"Багет"_s));
    key(Qt::Key_F4);
    scan(unknown);
    scan(unknownToo);
    key(Qt::Key_F6);
    if (order()->lines.empty()) key(Qt::Key_Return);
    ASSERT_EQ(pieces(u"Багет"_s), 1000);
    EXPECT_TRUE(stands(unknown) && stands(unknownToo));
}

// No other code follows here, so opening the payment has to turn what the code field shows into a
// notice.
TEST_F(Trolley, TheLastCodeIsNamedOverThePaymentToo) {
    scan(codeOf(u"Багет"_s));
    scan(unknown);
    openPayment();
    EXPECT_TRUE(stands(unknown));
}

TEST_F(Trolley, ACountIsForItsOwnCode) {
    hit(u"3*"_s);
    scan(unknown);
    scan(codeOf(u"Круассан"_s));
    // Were the count kept for the next good code, this would be 3000.
    EXPECT_EQ(pieces(u"Круассан"_s), 1000) << "the three were of what nobody knows";
    // By its name it is sold after all.
    hit(u"2*"_s);
    scan(unknownToo);
    hit(u"aguul"_s);
    spot(u"sell-code"_s).focus();
    // The whole text is replaced, so neither the code nor the letters typed behind it are left.
    // The 2* still belongs to this entry, which makes 2000 below, and the code it stood for is no
    // longer named.
    static_cast<KitTextField*>(spot(u"sell-code"_s).widget)->input()->selectAll();
    static_cast<KitTextField*>(spot(u"sell-code"_s).widget)->input()->insert(u"Багет"_s);
    settle();
    QTest::qWait(60);
    key(Qt::Key_Return);
    EXPECT_EQ(pieces(u"Багет"_s), 2000);
    EXPECT_FALSE(stands(unknownToo));
}

// A typed code that is typed over was a slip of the hand, unlike a scanned one, behind which there
// are goods. So no notice is left.
TEST_F(Trolley, WhoCorrectsATypedCodeKnowsOfIt) {
    hit(u"4870"_s);
    hit(Qt::Key_Return);
    settle();
    ASSERT_TRUE(shows(u"sell-not-found"_s));
    hit(codeOf(u"Багет"_s));
    hit(Qt::Key_Return);
    settle();
    EXPECT_EQ(pieces(u"Багет"_s), 1000);
    EXPECT_FALSE(stands(u"4870"_s));
}

TEST_F(Trolley, AScanEndsAWeightThatIsBeingTyped) {
    scan(codeOf(u"Алим"_s));
    // With nothing typed the pad has no weight to take: the goods go into the order, and the pad
    // stays open for the apples.
    scan(codeOf(u"Багет"_s));
    EXPECT_TRUE(shows(u"number-pad"_s)) << "nothing is typed yet";
    hit(u"0.8"_s);
    scan(codeOf(u"Багет"_s));
    until([&] { return !shows(u"number-pad"_s); });
    hit(u"3*"_s);
    scan(codeOf(u"Круассан"_s));
    EXPECT_EQ(pieces(u"Алим"_s), 800);
    // One was scanned over the empty pad, the other ended the weight.
    EXPECT_EQ(pieces(u"Багет"_s), 2000);
    EXPECT_EQ(pieces(u"Круассан"_s), 3000);

    // A second bag, and the first one's weight was typed without Enter.
    scan(codeOf(u"Алим"_s));
    hit(u"1"_s);
    scan(codeOf(u"Алим"_s));
    // 800 of the first bag and 1000 of the second. The same scan that confirmed the 1 opens the
    // pad again for the third.
    until([&] { return pieces(u"Алим"_s) == 1800; });
    EXPECT_TRUE(shows(u"number-pad"_s));
    hit(u"99"_s);
    // The weight is refused, so the code that should have ended it isn't sold but named.
    scan(codeOf(u"Багет"_s));
    EXPECT_TRUE(shows(u"number-pad"_s)) << "nobody weighs that";
    EXPECT_TRUE(stands(codeOf(u"Багет"_s)));
    hit(u"2"_s);
    hit(Qt::Key_Return);
    until([&] { return !shows(u"number-pad"_s); });
    // 1800 and 2000: the 2 takes the place of the refused 99 and isn't put behind it.
    EXPECT_EQ(pieces(u"Алим"_s), 3800);
    scan(codeOf(u"Багет"_s));
    EXPECT_EQ(pieces(u"Багет"_s), 3000);
    EXPECT_FALSE(stands(codeOf(u"Багет"_s))) << "it is sold after all";
}

// A digit directly before a code could be a count or a slip. The code is not sold, the cashier is
// told how a count is written, and the code stays named until it is scanned properly.
TEST_F(Trolley, ANumberWithoutItsSignIsNoCount) {
    hit(u"3"_s);
    scan(codeOf(u"Багет"_s));
    EXPECT_TRUE(order()->lines.empty());
    EXPECT_TRUE(isTold(u"3*"_s) && stands(codeOf(u"Багет"_s)));
    hit(u"3*"_s);
    scan(codeOf(u"Багет"_s));
    EXPECT_EQ(pieces(u"Багет"_s), 3000);
    EXPECT_FALSE(stands(codeOf(u"Багет"_s)));

    openPayment();
    hit(Qt::Key_F1);
    // The late receipt keeps the sale in its keeping state long enough to type and scan into it.
    taxService.http().fail(u"/rest/receipt"_s, Fault::late(1500ms));
    hit(Qt::Key_Return);
    until([&] { return shows(u"sale-keeping"_s); });
    hit(u"2"_s);
    scan(codeOf(u"Круассан"_s));
    // The 2 without its sign spoils the code here too, so it isn't held back for the next order
    // but must be named.
    EXPECT_TRUE(till->host().answer(NextCodesState{})->isEmpty());
    until([&] { return shows(u"sale-result"_s); });
    EXPECT_TRUE(stands(codeOf(u"Круассан"_s))) << "it was the next customer's";
}

// Cash and card take the same path: F12, the means of payment, Enter and a scan, all before the
// payment window is there. The order must keep its single line, and both stray codes must be named
// once the sale is paid.
TEST_F(Trolley, WhatIsScannedBehindTheEnterIsntTheLastCustomers) {
    scan(codeOf(u"Багет"_s));
    answerFirstQuestion();
    for (const bool isCard : {false, true}) {
        // The first round still has its goods from above; the second starts with the order that
        // was emptied at the end of the loop.
        if (order()->lines.empty()) scan(codeOf(u"Багет"_s));
        taxService.http().fail(u"/rest/"_s, Fault::late(1500ms), 3);
        hit(Qt::Key_F12);
        isCard ? hit(Qt::Key_F2) : hit(u"20000"_s);
        hit(Qt::Key_Return);
        scan(codeOf(u"Круассан"_s));
        until([&] { return shows(u"sell-payment-dialog"_s); });
        // The window takes no goods either.
        scan(codeOf(u"Хар шоколад 70% 100 г"_s));
        EXPECT_EQ(order()->lines.size(), 1u);
        // The window is open now, so the payment itself may go at full speed.
        taxService.http().clearFaults();
        // Not by way of the window, where an Enter right behind the first one is still that one's.
        key(Qt::Key_Return);
        until([&] { return shows(u"sale-result"_s); });
        EXPECT_TRUE(stands(codeOf(u"Круассан"_s)));
        EXPECT_TRUE(stands(codeOf(u"Хар шоколад 70% 100 г"_s)));
        // One that comes too soon isn't meant for the paid sale.
        until([&] {
            if (shows(u"sale-result"_s)) key(Qt::Key_Return);
            return !shows(u"sale-result"_s);
        });
        // Scanned again for the next customer, both are sold, and that takes their names away.
        scan(codeOf(u"Круассан"_s));
        scan(codeOf(u"Хар шоколад 70% 100 г"_s));
        EXPECT_FALSE(stands(codeOf(u"Круассан"_s)));
        // Leaves nothing of this round for the card's one, neither goods nor names.
        order().set({});
    }
}

// An Enter that came too early means nothing once its payment was left.
TEST_F(Trolley, AnEarlyEnterEndsWithItsPayment) {
    scan(codeOf(u"Багет"_s));
    answerFirstQuestion();
    // Holds the payment window back, so that the Enter below comes before it.
    taxService.http().fail(u"/rest/"_s, Fault::late(300ms), 3);
    hit(Qt::Key_F12);
    hit(Qt::Key_Return);
    until([&] { return shows(u"sell-payment-dialog"_s); });
    settle();
    key(Qt::Key_Escape);
    until([&] { return !lastSaleIsPaid(); });
    settle();
    // Opens the number pad and leaves it empty; the next scan is then sold over it, one piece.
    scan(codeOf(u"Алим"_s));
    scan(codeOf(u"Круассан"_s));
    EXPECT_EQ(pieces(u"Круассан"_s), 1000);
}

// The code is missing from the catalog but has a row in the library, so the till finds a name and
// asks for the price. Other goods must not wait for that answer.
TEST_F(Trolley, GoodsAreScannedOnWhileANewOnesPriceIsAskedFor) {
    till->database().put(
        ProductLibraryRow{u"8650000000017"_s, u"Сүүтэй талх"_s, u"сүүтэй талх"_s, u"Талх"_s, u"2349000"_s});
    scan(u"8650000000017"_s);
    until([&] { return shows(u"sell-library-found"_s); });
    scan(codeOf(u"Багет"_s));
    scan(codeOf(u"Круассан"_s));
    // Only the two known goods; the new one has no price yet.
    EXPECT_EQ(order()->lines.size(), 2u);
    key(Qt::Key_Escape);
    until([&] { return !shows(u"number-pad"_s); });
    settle();
    EXPECT_TRUE(shows(u"sell-not-found"_s)) << "it isn't in the order";
    // Pushes the given-up code out of the code field, and from then on the notice has to name it.
    scan(codeOf(u"Багет"_s));
    EXPECT_TRUE(stands(u"8650000000017"_s));
}

TEST_F(Trolley, EachPieceOfWhatTheLibraryKnowsIsSold) {
    const QString code = u"8650000000017"_s;
    till->database().put(
        ProductLibraryRow{code, u"Сүүтэй талх"_s, u"сүүтэй талх"_s, u"Талх"_s, u"2349000"_s});
    scan(code);
    scan(code);
    until([&] { return shows(u"sell-library-found"_s); });
    // The third piece comes while the price is being asked for. It must neither end up in the
    // price nor get lost: two before and one now make 3000.
    scan(code);
    hit(u"2500"_s);
    hit(Qt::Key_Return);
    until([&] { return !order()->lines.empty(); });
    settle();
    EXPECT_EQ(pieces(u"Сүүтэй талх"_s), 3000);
    EXPECT_FALSE(stands(code));
}

TEST_F(Trolley, GoodsThatAnotherTillHasJustEnteredAreSold) {
    const QString code = u"4009900000001"_s;
    enterElsewhere(code);
    scan(code);
    // The till has to ask the server first, so the line comes a little later than the scan.
    until([&] { return !order()->lines.empty(); });
    EXPECT_FALSE(shows(u"sell-not-found"_s));
    // Whoever has scanned on finds it there, too.
    enterElsewhere(unknown);
    scan(unknown);
    scan(codeOf(u"Багет"_s));
    // Both goods from elsewhere and the Багет that was scanned while the second one was being
    // looked up.
    until([&] { return order()->lines.size() == 3; });
    // The next scan may have had the code named already; the name has to go when the goods are
    // found.
    until([&] { return !stands(unknown); });
}

// The same code comes again 30 ms later, perhaps before the server has answered for the first one.
// Each scan is a piece of its own, so three must make 3000.
TEST_F(Trolley, EachPieceOfWhatWasJustEnteredElsewhereCounts) {
    enterElsewhere(unknown);
    for (int i = 0; i < 3; ++i) {
        scan(unknown);
        QTest::qWait(30);
    }
    until([&] { return pieces(u"new-"_s + unknown) == 3000; });
    until([&] { return !stands(unknown); });
}

TEST_F(Trolley, ACountBehindANumberIsForTheNextCode) {
    scan(codeOf(u"Алим"_s));
    hit(u"0.8"_s);
    // The pause parts the weight from what follows: 0.8 is the weight and 3* the count of the next
    // code. Without it the keys would read 0.83*, as at the end of this test.
    QTest::qWait(1600);
    hit(u"3*"_s);
    scan(codeOf(u"Круассан"_s));
    until([&] { return !shows(u"number-pad"_s); });
    EXPECT_EQ(pieces(u"Алим"_s), 800);
    EXPECT_EQ(pieces(u"Круассан"_s), 3000);
    tap(u"sell-line-"_s + product(u"Круассан"_s)->id + u"-count"_s);
    hit(u"7"_s);
    QTest::qWait(1600);
    hit(u"2*"_s);
    scan(codeOf(u"Багет"_s));
    until([&] { return pieces(u"Багет"_s) > 0; });
    // The 7 replaces the three that were there; 2* went to the next code and not into this count.
    EXPECT_EQ(pieces(u"Круассан"_s), 7000);
    EXPECT_EQ(pieces(u"Багет"_s), 2000);

    // In one go nobody knows where the weight ends.
    scan(codeOf(u"Алим"_s));
    // Could be 0.8 and 3* or 0.83 and a bare sign. Neither weight nor count is guessed: the
    // croissants stay at 7000 and the code is named.
    hit(u"0.83*"_s);
    scan(codeOf(u"Круассан"_s));
    EXPECT_TRUE(stands(codeOf(u"Круассан"_s)));
    hit(u"1"_s);
    hit(Qt::Key_Return);
    until([&] { return !shows(u"number-pad"_s); });
    // 800 from before and 1000 now; nothing of the unclear entry is left in the pad.
    EXPECT_EQ(pieces(u"Алим"_s), 1800);
    EXPECT_EQ(pieces(u"Круассан"_s), 7000);
}

// A name stands for a number of pieces and not just for a code. Three are scanned behind the Enter
// of a payment, so one sold piece must not clear it.
TEST_F(Trolley, ACodeStaysNamedUntilAllItsPiecesAreSold) {
    const QString code = codeOf(u"Круассан"_s);
    scan(codeOf(u"Багет"_s));
    answerFirstQuestion();
    taxService.http().fail(u"/rest/"_s, Fault::late(1500ms), 3);
    hit(Qt::Key_F12);
    hit(Qt::Key_F2);
    hit(Qt::Key_Return);
    // Without waiting for the payment window, so none of the three can belong to the order that is
    // being paid.
    for (int piece = 0; piece < 3; ++piece)
        scan(code);
    until([&] { return shows(u"sell-payment-dialog"_s); });
    taxService.http().clearFaults();
    // One that comes too soon isn't meant for the window.
    until([&] {
        if (shows(u"sell-payment-dialog"_s)) key(Qt::Key_Return);
        return shows(u"sale-result"_s);
    });
    until([&] {
        if (shows(u"sale-result"_s)) key(Qt::Key_Return);
        return !shows(u"sale-result"_s);
    });
    // Two more lie among those that were taken.
    scan(code);
    EXPECT_TRUE(stands(code));
    // With the one just sold this makes three, as many as were named.
    hit(u"2*"_s);
    scan(code);
    EXPECT_FALSE(stands(code));
}

// The apples are scanned while the last sale is still being kept, and their weight is typed when
// its result is already showing. Digits and Enter must all go to the weight: 1.5 makes 1500, with
// no key lost to the result.
TEST_F(Trolley, AWeightThatIsTypedOverThePaidSaleIsWhole) {
    scan(codeOf(u"Багет"_s));
    openPayment();
    hit(Qt::Key_F1);
    taxService.http().fail(u"/rest/receipt"_s, Fault::late(700ms));
    hit(Qt::Key_Return);
    until([&] { return shows(u"sale-keeping"_s); });
    scan(codeOf(u"Алим"_s));
    until([&] { return shows(u"sale-result"_s); });
    hit(u"1.5"_s);
    hit(Qt::Key_Return);
    until([&] { return !shows(u"number-pad"_s) && !order()->lines.empty(); });
    EXPECT_EQ(pieces(u"Алим"_s), 1500);
}

// When the till is locked the code is just in the code field and not yet in a notice. It has to
// survive the signing in, so that the next scan can name it.
TEST_F(Trolley, ALockedTillForgetsNoCode) {
    scan(codeOf(u"Багет"_s));
    scan(unknown);
    tap(u"menu-lock"_s);
    until([&] { return shows(u"person-list"_s); });
    signIn();
    until([&] { return shows(u"sell-code"_s); });
    settle();
    scan(codeOf(u"Круассан"_s));
    EXPECT_TRUE(stands(unknown));
}

TEST_F(Trolley, OtherNoticesTakeNoNameAway) {
    scan(codeOf(u"Багет"_s));
    scan(unknown);
    scan(codeOf(u"Круассан"_s));
    ASSERT_TRUE(stands(unknown));
    // Three more notices that stay, each under its own key so that none replaces another. They
    // compete with the one for unsold codes for room on the screen.
    for (const QString& other : {u"1"_s, u"2"_s, u"3"_s})
        showNotice(window->findChild<Stage*>()->content(), other, {.persistent = true, .key = other});
    settle();
    EXPECT_TRUE(order()->unsold.contains(unknown));
    EXPECT_TRUE(stands(unknown));
    // tap() fails the test when it finds no such spot, so the notice has to be there for the
    // finger, too.
    tap(u"toast-sell-unsold"_s);
}

TEST_F(Trolley, ANameCoversNoTabOfANarrowWindow) {
    window->resize(600, 960);
    settle();
    scan(codeOf(u"Багет"_s));
    scan(unknown);
    scan(codeOf(u"Круассан"_s));
    const Spot notice = spot(u"toast-sell-unsold"_s), tabs = spot(u"sell-mode"_s);
    ASSERT_TRUE(notice && tabs);
    // The two widgets may have different parents, so their places are compared in the window's
    // coordinates.
    const auto placeOf = [this](const Spot& each) {
        return QRect(each.widget->mapTo(window.get(), QPoint()), each.widget->size());
    };
    // Its shadow may.
    EXPECT_LE(placeOf(notice).bottom() - KitMessageBox::halo, placeOf(tabs).top());
}

TEST_F(Trolley, GoodsAmongStampsAreNamed) {
    const Product* wine = nullptr;
    // Picks goods by what the till itself would ask stamps for, not by a name; if there are
    // several the last one is taken.
    for (const Product& each : *till->host().answer(CatalogProductsQuery{}))
        if (!linesWithStamps(till->host(), {{.product = each}}).empty()) wine = &each;
    ASSERT_TRUE(wine);
    scan(codeOf(u"Багет"_s));
    answerFirstQuestion();
    // Only after the first question was answered, since that goes through a payment, and this line
    // would bring up the stamps there.
    scan(codeOf(wine->name));
    key(Qt::Key_F12);
    until([&] { return shows(u"excise-dialog"_s); });
    // An ordinary barcode isn't a stamp. The dialog doesn't sell it, so it has to be named while
    // the dialog is open.
    scan(codeOf(u"Круассан"_s));
    EXPECT_TRUE(stands(codeOf(u"Круассан"_s)));
    scan(u"0123456789ABCDEF0123456789ABCDEF"_s);
    scan(unknown);
    EXPECT_TRUE(stands(unknown));
}

// One item in five is unknown, with counts and weights between them. ZEQ_TROLLEYS=200 fills more of them.
TEST_F(Trolley, EachCodeIsInTheOrderOrNamed) {
    // An unset seed counts as 0, so the dice start from 7 and the same trolleys come each time.
    // Another value gives other trolleys, which can be repeated with it.
    QRandomGenerator dice(quint32(qEnvironmentVariableIntValue("ZEQ_TROLLEY_SEED") + 7));
    // Four at least, also when the variable is missing or isn't a number.
    const int trolleys = std::max(4, qEnvironmentVariableIntValue("ZEQ_TROLLEYS"));
    // Without weights and stamps no plain item opens a window of its own, so a scan is sold at
    // once.
    std::vector<const Product*> shelf = plainGoods(till->host());
    const Product* apples = product(u"Алим"_s);
    // Stops after the first trolley that fails, as leftovers of it could spoil the next one.
    for (int trolley = 0; trolley < trolleys && !HasFailure(); ++trolley) {
        std::map<QString, qint64> meant;
        // Hides the fixture's code of the same name; here it is the list of this trolley's unsold
        // codes. The log keeps the order of events for the failure message.
        QStringList unknown, log;
        for (int item = 0; item < 10; ++item) {
            // 0 and 1 make an unknown code, 2 and 3 apples, 4 to 9 plain goods.
            const int what = dice.bounded(10);
            // One time in three there is a count, from 2 to 11, as the upper bound is excluded.
            const int count = dice.bounded(3) ? 1 : dice.bounded(2, 12);
            if (count > 1) {
                // Behind a weight that nobody has confirmed: the next goods have to be taken first.
                if (shows(u"number-pad"_s)) QTest::qWait(1600);
                log << QString::number(count) + u'*';
                hit(log.back());
            }
            if (what < 2) {
                // Padded to eight digits, so the code has thirteen: 42 gives 8690000000042.
                unknown << u"86900%1"_s.arg(dice.bounded(10'000'000), 8, 10, QChar(u'0'));
                log << unknown.back();
                scan(unknown.back());
            } else if (what < 4) {
                // From 1.5 to 8.5. Halves are exact in a double, so the conversion to thousandths
                // below loses nothing.
                const QString weight = QString::number(dice.bounded(1, 9)) + u".5"_s;
                log << apples->name << weight;
                scan(codeOf(apples->name));
                hit(weight);
                // A count in front of apples is used up but doesn't multiply: 3* and a weight of
                // 2.5 add 2500.
                meant[apples->name] += qint64(weight.toDouble() * 1000);
                // The next code ends it as well.
                if (dice.bounded(2)) {
                    log << u"Enter"_s;
                    hit(Qt::Key_Return);
                }
            } else {
                const Product& goods = *shelf[dice.bounded(quint32(shelf.size()))];
                log << goods.name;
                scan(goods.barcodes.front());
                meant[goods.name] += 1000 * count;
            }
        }
        // The last weight may have no code behind it to end it.
        if (shows(u"number-pad"_s)) key(Qt::Key_Return);
        settle();
        std::map<QString, qint64> sold;
        for (const OrderLine& each : order()->lines)
            sold[each.product.name] = each.quantity.value;
        // Comparing whole maps also catches goods that were sold but never meant.
        EXPECT_EQ(sold, meant) << log.join(u' ').toStdString();
        for (const QString& code : unknown) {
            // A code with nothing scanned after it is still in the code field and needs no notice
            // yet.
            const bool isInSight = static_cast<KitTextField*>(spot(u"sell-code"_s).widget)->text() == code;
            EXPECT_TRUE(isInSight || stands(code))
                << code.toStdString() << ": " << log.join(u' ').toStdString();
        }
        // Empties the order for the next trolley; goods left in it would be added to that one's
        // sums.
        key(Qt::Key_F8);
        key(Qt::Key_F8);
        until([&] { return order()->lines.empty(); });
        settle();
    }
}

// The counter is another way to show the sale, but the rules are the same: counts, names during
// the payment and goods from another till are each tried once.
TEST_F(Trolley, TheCounterNamesThemToo) {
    till->host().answer(ChosenSaleModeState{}).set(SaleMode::counter);
    settle();
    scan(unknown);
    hit(u"2*"_s);
    scan(codeOf(u"Багет"_s));
    EXPECT_EQ(pieces(u"Багет"_s), 2000);
    EXPECT_TRUE(stands(unknown));
    scan(unknownToo);
    openPayment();
    EXPECT_TRUE(stands(unknownToo));
    key(Qt::Key_Escape);
    until([&] { return !lastSaleIsPaid(); });
    settle();
    enterElsewhere(u"4009900000001"_s);
    scan(u"4009900000001"_s);
    // Багет and the goods entered elsewhere; the two unknown codes never make a line.
    until([&] { return order()->lines.size() == 2; });
}

TEST_F(Trolley, NobodyIsOfferedAProductWhoseNameIsACount) {
    hit(u"1200*"_s);
    auto* field = static_cast<KitTextField*>(spot(u"sell-code"_s).widget);
    // Goes in behind what was typed, so the field reads 1200*багет. The count is beyond the limit
    // that the notice names, and the whole entry is refused: nothing is sold, and the text isn't
    // treated as an unknown product either.
    field->input()->insert(u"багет"_s);
    settle();
    QTest::qWait(60);
    key(Qt::Key_Return);
    EXPECT_FALSE(shows(u"sell-not-found"_s));
    EXPECT_TRUE(isTold(u"999"_s));
    EXPECT_TRUE(order()->lines.empty());
}

}  // namespace
}  // namespace zeq
