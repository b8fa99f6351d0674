/*
 * Plays scans and a person's keys through the X server into a kit window and checks which become
 * codes and which stay typing. Page collects the outcomes side by side: codes, amount, presses and
 * the dialog's answer. A test focuses a place or opens the dialog, sends keys and mostly waits
 * with until, since the keys come back through the window's event loop. Under a changed Layout,
 * keys go by number instead of by character.
 */
#include "app/kit/input/scans.h"

#include <gmock/gmock.h>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/layer.h"
#include "app/shell/ui/organisation_code_field.h"
#include "tests/window/real_window.h"

namespace zeq {
namespace {

// Digits only, because Scanner::scan makes the key's number from digitValue(): 8 is played as key
// 17, 0 as key 19.
const QStringList codes{u"8651149611378"_s, u"4860012345678"_s, u"10011"_s};

/// A sale's page: a place for codes, an amount, a button and a question for a number.
class Page : public QWidget {
  public:
    Page() {
        auto* goods = new KitTextField(u"goods"_s, {.hint = u"Бараа"_s});
        takeCodes(goods, [this](const QString& code) { taken << code; });
        auto* button = new KitButton(u"button"_s, u"Төлөх"_s);
        button->whenPressed([this] { ++presses; });
        auto* ask = new KitButton(u"ask"_s, u"Тоо"_s);
        ask->whenPressed([this] { return askNumber(); });
        column(this)->gap(20).add(goods).add(amount).add(button).add(ask).stretch();
    }
    // The coroutine is suspended here until the dialog ends, and answer stays empty so long.
    Task<> askNumber() { answer = co_await promptText(this, {.title = u"Тоо"_s}); }

    QStringList taken;
    int presses = 0;
    AmountField* amount = new AmountField(u"amount"_s, {.label = u"Дүн"_s});
    std::optional<QString> answer;
};

TEST(RealWindow, ACodeIsNeverAnAmountNorAPress) {
    auto* page = new Page;
    RealWindow window(page);
    // A leaked code would leave digits in the amount, or press the button with its Enter. Clearing
    // taken lets a round count its own three codes.
    for (const QString& focus : {u"amount"_s, u"button"_s, u"goods"_s}) {
        page->taken.clear();
        findSpot(&window.stage, focus).focus();
        RealWindow::scan(codes);
        until([&] { return page->taken == codes; }, focus);
    }
    EXPECT_EQ(page->amount->text(), QString());
    EXPECT_EQ(page->presses, 0);

    // A person's keys arrive, and in their order.
    findSpot(&window.stage, u"amount"_s).focus();
    RealWindow::type(u"150000"_s);
    RealWindow::press(u"BackSpace"_s);
    until([&] { return page->amount->amount() == Tugriks(15000); });
    findSpot(&window.stage, u"button"_s).focus();
    RealWindow::press(u"Return"_s);
    until([&] { return page->presses == 1; });
}

TEST(RealWindow, WhatAPersonTypedWhileTheWindowWasBusyIsNoCode) {
    auto* page = new Page;
    RealWindow window(page);
    findSpot(&window.stage, u"amount"_s).focus();
    // Unlike OnScreen::input, execute blocks without running the event loop, so six digits and
    // Return pile up and reach the window together. That must not make them a code. The --args 1
    // ends the text after one word, so key Return is a command of its own.
    QProcess::execute(u"xdotool"_s, OnScreen::typed(u"150000"_s) + QStringList{u"key"_s, u"Return"_s});
    until([&] { return page->amount->amount() == Tugriks(150000); });
    Scanner::scan(codes);
    until([&] { return page->taken == codes; });
    EXPECT_EQ(page->amount->amount(), Tugriks(150000));
}

/// What a person presses, whatever the layout makes of it. xdotool takes the keys' numbers.
QStringList keysOf(const QString& digits) {
    QStringList words{u"key"_s, u"--delay"_s, u"150"_s};
    // Keys 10 to 18 are 1 to 9 and key 19 is 0: 205 gives 11, 19, 14, and then 36 for Enter.
    for (const QChar digit : digits)
        words << QString::number(digit == u'0' ? 19 : 9 + digit.digitValue());
    return words << u"36"_s;
}

// The layout belongs to the X server and outlives the test, so the destructor sets us again.
// Declared before the window, it is in force when the window opens and until it is gone.
struct Layout {
    explicit Layout(const QString& name) { QProcess::execute(u"setxkbmap"_s, {name}); }
    ~Layout() { QProcess::execute(u"setxkbmap"_s, {u"us"_s}); }
};

TEST(RealWindow, AnOrganisationsCodeIsTypedInTheMongolianLayout) {
    const Layout mongolian(u"mn"_s);
    auto* code = new OrganisationCodeField(u"tenant-id"_s);
    RealWindow window(holder(&column()->add(code).stretch()));
    findSpot(&window.stage, u"tenant-id"_s).focus();
    // The places of Z, E, Q, 3, 0 and 3.
    OnScreen::input({u"key"_s, u"--delay"_s, u"150"_s, u"52"_s, u"26"_s, u"24"_s, u"12"_s, u"19"_s, u"12"_s});
    until([&] { return code->text() == u"ZEQ303"_s; });
}

TEST(RealWindow, DigitsAreDigitsInEveryLayout) {
    const Layout withoutDigits(u"fr"_s);
    auto* page = new Page;
    RealWindow window(page);
    findSpot(&window.stage, u"amount"_s).focus();
    OnScreen::scan({codes.front()});
    until([&] { return page->taken == QStringList{codes.front()}; });
    EXPECT_EQ(page->amount->text(), QString());
    OnScreen::input(keysOf(u"168"_s));
    until([&] { return page->amount->amount() == Tugriks(168); });
    window.click(u"ask"_s);
    window.afterMotions();
    // The test focuses nothing here: the dialog must take the keys itself, and the Enter from
    // keysOf ends it.
    OnScreen::input(keysOf(u"205"_s));
    until([&] { return page->answer == u"205"_s; });
}

// As in Windows' Mongolian layout, where the upper row writes №-"₮:._,%? and the point's key a letter.
TEST(RealWindow, NumbersOfAllKindsAreTypedWithoutDigitsInTheLayout) {
    const Layout withoutDigits(u"fr"_s);
    auto* weight = new NumberField(u"weight"_s, {}, {.isDecimal = true, .isSigned = true});
    auto* phone = new KitTextField(u"phone"_s, {});
    auto* member = new KitSearchField(u"member"_s, {});
    auto* name = new KitTextField(u"name"_s, {});
    // name gets no number pad and is the counterpart: keys 18 and 10 must give 91 in phone and
    // member, but not there.
    for (KitTextField* field : std::initializer_list<KitTextField*>{phone, member})
        addNumberPad(field, {.keepsZeros = true});
    RealWindow window(holder(&column()->add(weight).add(phone).add(member).add(name).stretch()));
    const auto type = [&](const QString& key, const QStringList& keys) {
        findSpot(&window.stage, key).focus();
        OnScreen::input(QStringList{u"key"_s, u"--delay"_s, u"150"_s} + keys);
        QTest::qWait(100);
    };
    // The places of -, 1, 6, point and 5.
    type(u"weight"_s, {u"20"_s, u"10"_s, u"15"_s, u"60"_s, u"14"_s});
    EXPECT_EQ(weight->text(), u"-16.5"_s);
    for (const QString& key : {u"phone"_s, u"member"_s, u"name"_s})
        type(key, {u"18"_s, u"10"_s});
    EXPECT_EQ(phone->text(), u"91"_s);
    EXPECT_EQ(member->text(), u"91"_s);
    EXPECT_NE(name->text(), u"91"_s);
}

TEST(RealWindow, ASecondEnterBelongsToTheCode) {
    auto* page = new Page;
    RealWindow window(page);
    findSpot(&window.stage, u"button"_s).focus();
    // The empty second code has no digits, so Scanner plays just its Enter. With the button
    // focused, a second Enter that got through would count as a press.
    for (const QString& code : codes)
        Scanner::scan({code, {}});
    until([&] { return page->taken == codes; });
    // until can't show that nothing happens, so a late press gets 200 ms to turn up.
    QTest::qWait(200);
    EXPECT_EQ(page->presses, 0);
    RealWindow::press(u"Return"_s);
    until([&] { return page->presses == 1; });
}

TEST(RealWindow, ACodeThatNobodyTakesIsNamed) {
    auto* page = new Page;
    RealWindow window(page);
    window.click(u"ask"_s);
    window.afterMotions();
    RealWindow::scan({codes.front()});
    until([&] { return !window.stage.layer().notices()->empty(); });
    EXPECT_TRUE(page->taken.isEmpty());
    EXPECT_FALSE(page->answer);
    EXPECT_THAT(window.stage.layer().notices()->front().text.toStdString(),
                testing::HasSubstr(codes.front().toStdString()));
    RealWindow::type(u"12"_s);
    RealWindow::press(u"Return"_s);
    // Exactly 12, so no digit of the scan has stayed in the dialog.
    EXPECT_EQ(page->answer, u"12"_s);
}

}  // namespace
}  // namespace zeq
