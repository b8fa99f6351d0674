#include "app/kit/input/scans.h"

#include <QWindow>

#include "app/codes/codes.h"
#include "app/core/clock.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/layer.h"
#include "tests/kit/shown_stage.h"

namespace zeq {
namespace {

/// Keys at the window, each so long after the one before.
struct Keys {
    ManualClock& clock;
    ShownStage& window;
    milliseconds time = 1h;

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
};

struct Desk : QWidget {
    Desk() {
        column(this)->add(amount);
        takeCodes(this, [this](const QString& code) { codes << code; });
    }
    AmountField* amount = new AmountField(u"amount"_s, {});
    QStringList codes;
};

// A busy PC or a loose cable holds it up. Half a code would be another one's, or nobody's.
TEST(Scans, ACodeStaysWholeWhereverItIsHeldUp) {
    const QString code = u"4860012345678\r"_s;
    for (int place = 2; place < code.size(); ++place) {
        ManualClock clock(Instant(1h));
        auto* desk = new Desk;
        ShownStage window(desk);
        desk->amount->input()->setFocus();
        Keys keys{clock, window};
        for (int i = 0; i < code.size(); ++i)
            keys.press(code[i], i == place ? 150ms : 5ms);
        EXPECT_EQ(desk->codes, QStringList{code.chopped(1)}) << place;
        EXPECT_EQ(desk->amount->text(), QString()) << place;
    }
}

// Its beginning was typed by then: the check digit tells whose it is.
TEST(Scans, ACodeThatIsTornForLongIsJoined) {
    const QString code = withCheckDigit(u"486001234567"_s) + u'\r';
    for (const auto& [place, tear] :
         {std::pair(1, 150ms), std::pair(1, 600ms), std::pair(3, 700ms), std::pair(7, 800ms)}) {
        ManualClock clock(Instant(1h));
        auto* desk = new Desk;
        ShownStage window(desk);
        desk->amount->input()->setFocus();
        Keys keys{clock, window};
        for (int i = 0; i < code.size(); ++i)
            keys.press(code[i], i == place ? tear : 5ms);
        EXPECT_EQ(desk->codes, QStringList{code.chopped(1)}) << place;
        EXPECT_EQ(desk->amount->text(), QString()) << place;
        // Whoever types a digit and scans a whole code means both.
        for (const QString& other : {code, u"036000291452\r"_s}) {
            keys.press(u'4', 300ms);
            for (int i = 0; i < other.size(); ++i)
                keys.press(other[i], i == 0 ? 300ms : 5ms);
            EXPECT_EQ(desk->codes.last(), other.chopped(1));
        }
        EXPECT_EQ(desk->amount->text(), u"44"_s);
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
    ManualClock clock(Instant(1h));
    auto* desk = new Desk;
    ShownStage window(desk);
    desk->amount->input()->setFocus();
    Keys keys{clock, window};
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
    ManualClock clock(Instant(1h));
    auto* desk = new Desk;
    ShownStage window(desk);
    desk->amount->input()->setFocus();
    Keys keys{clock, window};
    const std::vector<std::pair<QChar, milliseconds>> typed{{u'1', 300ms}, {u'2', 15ms}, {u'0', 90ms},
                                                            {u'0', 2ms},   {u'0', 2ms},  {u'\r', 120ms}};
    for (const auto& [character, pause] : typed)
        keys.press(character, pause);
    EXPECT_EQ(desk->amount->amount(), Tugriks(12000));
    EXPECT_TRUE(desk->codes.isEmpty());
}

}  // namespace
}  // namespace zeq
