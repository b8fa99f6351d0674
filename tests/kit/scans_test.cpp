#include "app/kit/input/scans.h"

#include <QWindow>

#include "app/codes/codes.h"
#include "app/core/clock.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/input/native_key.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/layer.h"
#include "tests/kit/shown_stage.h"

namespace zeq {
namespace {

struct Desk : QWidget {
    Desk() {
        column(this)->add(amount);
        takeCodes(this, [this](const QString& code) { codes << code; });
    }
    AmountField* amount = new AmountField(u"amount"_s, {});
    QStringList codes;
};

/// A desk in a window of its own, whose field has the focus, and keys that come each so long after the one
/// before.
struct Keys {
    ManualClock clock{Instant(1h)};
    Desk* desk = new Desk;
    ShownStage window{desk};
    milliseconds time = 1h;

    Keys() { desk->amount->input()->setFocus(); }

    void press(QChar character, milliseconds pause) {
        clock.advance(pause);
        settle();
        const bool isEnter = character == u'\r';
        QKeyEvent event(QEvent::KeyPress, isEnter ? int(Qt::Key_Return) : character.unicode(), {},
                        QString(character));
        event.setTimestamp(quint64((time += pause).count()));
        QCoreApplication::sendEvent(window.stage.windowHandle(), &event);
        settle();
    }
    void scan(const QString& code, const std::function<milliseconds(int)>& pauseBefore) {
        for (int i = 0; i < code.size(); ++i)
            press(code[i], pauseBefore(i));
    }
    /// Held up for so long before one of its characters.
    void scanTorn(const QString& code, int place, milliseconds pause) {
        scan(code, [&](int i) { return i == place ? pause : 5ms; });
    }
};

// A busy PC or a loose cable holds it up. Half a code would be another one's, or nobody's.
TEST(Scans, ACodeStaysWholeWhereverItIsHeldUp) {
    const QString code = u"4860012345678\r"_s;
    for (int place = 2; place < code.size(); ++place) {
        Keys keys;
        const Desk* desk = keys.desk;
        keys.scanTorn(code, place, 150ms);
        EXPECT_EQ(desk->codes, QStringList{code.chopped(1)}) << place;
        EXPECT_EQ(desk->amount->text(), QString()) << place;
    }
}

// Its beginning was typed by then: the check digit tells whose it is.
TEST(Scans, ACodeThatIsTornForLongIsJoined) {
    const QString code = withCheckDigit(u"486001234567"_s) + u'\r';
    for (const auto& [place, tear] :
         {std::pair(1, 150ms), std::pair(1, 600ms), std::pair(3, 700ms), std::pair(7, 800ms)}) {
        Keys keys;
        const Desk* desk = keys.desk;
        keys.scanTorn(code, place, tear);
        EXPECT_EQ(desk->codes, QStringList{code.chopped(1)}) << place;
        EXPECT_EQ(desk->amount->text(), QString()) << place;
        // Whoever types a digit and scans a whole code means both.
        for (const QString& other : {code, u"036000291452\r"_s}) {
            keys.press(u'4', 300ms);
            keys.scanTorn(other, 0, 300ms);
            EXPECT_EQ(desk->codes.last(), other.chopped(1));
        }
        EXPECT_EQ(desk->amount->text(), u"44"_s);
    }
}

// With a pause behind each key a scanner seems to type. What stood in the field stands there again.
TEST(Scans, ACodeIsNoNumberHoweverItComes) {
    const QString code = withCheckDigit(u"486001234567"_s) + u'\r';
    const std::vector<std::pair<const char*, std::function<milliseconds(int)>>> scanners{
        {"slow", [](int) { return 70ms; }},
        {"uneven", [](int place) { return place % 2 ? 40ms : 80ms; }},
        {"torn", [](int place) { return place == 2 ? 700ms : 5ms; }}};
    for (const auto& [name, pauseBefore] : scanners) {
        SCOPED_TRACE(name);
        Keys keys;
        Desk* desk = keys.desk;
        for (const bool isMarked : {false, true}) {
            desk->codes.clear();
            desk->amount->setText(u"15 000"_s);
            desk->amount->input()->setFocus();
            isMarked ? desk->amount->input()->selectAll() : desk->amount->input()->deselect();
            keys.press(u'\r', 2s);
            keys.scan(code, [&](int place) { return place == 0 ? 2s : pauseBefore(place); });
            EXPECT_EQ(desk->codes, QStringList{code.chopped(1)});
            EXPECT_EQ(desk->amount->amount(), Tugriks(15'000));
        }
    }
}

// A person's number has thirteen digits, too: a taxpayer's.
TEST(Scans, ALongNumberIsTyped) {
    Keys keys;
    auto* number = new NumberField(u"number"_s, {}, {.mostDigits = 14, .keepsZeros = true});
    keys.desk->layout()->addWidget(number);
    settle();
    number->input()->setFocus();
    const QString typed = withCheckDigit(u"486001234567"_s);
    for (const QChar digit : typed)
        keys.press(digit, 140ms);
    keys.press(u'\r', 140ms);
    EXPECT_EQ(number->text(), typed);
    EXPECT_TRUE(keys.desk->codes.isEmpty());
}

// Windows' Mongolian layout writes №-"₮:._,%? with the digits' keys, and digits with Shift.
TEST(Scans, ACountIsTypedInEveryLayout) {
    struct Press {
        char16_t written;
        int digit;
        bool isShifted = false;
    };
    const std::vector<std::pair<std::vector<Press>, QString>> cases{
        {{{u'"', 3}, {u'8', 8, true}}, u"3*"_s},
        {{{u'№', 1}, {u'-', 2}, {u'8', 8, true}}, u"12*"_s},
        {{{u'3', 3, true}, {u'8', 8, true}}, u"38"_s},
        // Linux' one.
        {{{u'3', 3}, {u',', 8, true}}, u"3*"_s},
        {{{u'3', 3}, {u'*', 8, true}}, u"3*"_s},
    };
    for (const auto& [presses, expected] : cases) {
        ManualClock clock(Instant(1h));
        auto* search = new KitSearchField(u"search"_s, {});
        ShownStage window(holder(&column()->add(search).stretch()));
        search->input()->setFocus();
        milliseconds time = 1h;
        for (const Press& press : presses) {
            // X counts the places from 8.
            const quint32 first = 8 - keyPlace(QKeyEvent(QEvent::KeyPress, 0, Qt::NoModifier, 8, 0, 0));
            QKeyEvent event(QEvent::KeyPress, press.written,
                            press.isShifted ? Qt::ShiftModifier : Qt::NoModifier,
                            first + quint32(press.digit) + 1, 0, 0, QString(press.written));
            event.setTimestamp(quint64((time += 150ms).count()));
            QCoreApplication::sendEvent(window.stage.windowHandle(), &event);
            clock.advance(150ms);
            settle();
        }
        EXPECT_EQ(search->text(), expected);
    }
}

// Both codes stand on a bottle.
TEST(Scans, AStampThatIsntTakenIsNamed) {
    ShownStage window(new QWidget);
    const QString stamp = u"0123456789ABCDEF0123456789ABCDEF"_s;
    refuseCode(window.stage.content(), stamp);
    refuseCode(window.stage.content(), stamp.first(13));
    const auto& notices = window.stage.layer().notices().value();
    ASSERT_EQ(notices.size(), 2u);
    EXPECT_TRUE(notices.front().text.contains(u"татварын тэмдэг"_s));
    EXPECT_TRUE(notices.back().text.contains(stamp.first(13)));
}

TEST(Scans, QuickFingersTypeNoCode) {
    Keys keys;
    const Desk* desk = keys.desk;
    const std::vector<std::pair<QChar, milliseconds>> typed{
        {u'1', 300ms}, {u'5', 15ms}, {u'4', 90ms}, {u'3', 15ms}, {u'2', 110ms}};
    for (const auto& [character, pause] : typed)
        keys.press(character, pause);
    // By a keypad's key for three.
    for (const milliseconds pause : {70ms, 2ms, 2ms, 80ms, 2ms, 2ms})
        keys.press(u'0', pause);
    keys.press(u'\r', 60ms);
    EXPECT_EQ(desk->amount->amount(), Tugriks(15'432'000'000));
    EXPECT_TRUE(desk->codes.isEmpty());
}

// Two fingers that nearly meet, the key for three zeros, Enter.
TEST(Scans, ThreeZerosAreOnePress) {
    Keys keys;
    const Desk* desk = keys.desk;
    const std::vector<std::pair<QChar, milliseconds>> typed{{u'1', 300ms}, {u'2', 15ms}, {u'0', 90ms},
                                                            {u'0', 2ms},   {u'0', 2ms},  {u'\r', 120ms}};
    for (const auto& [character, pause] : typed)
        keys.press(character, pause);
    EXPECT_EQ(desk->amount->amount(), Tugriks(12000));
    EXPECT_TRUE(desk->codes.isEmpty());
}

}  // namespace
}  // namespace zeq
