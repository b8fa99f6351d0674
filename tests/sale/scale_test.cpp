/*
 * Tests how weights are read from a scale's bytes, and when Scale opens, drops and reopens its
 * port. In the tests with a PlayedPort the opener mostly keeps the Take callback, through which
 * the test then sends frames; empty bytes mean that the port is lost. Time is moved by a
 * ManualClock, and settle runs before a sent reading is looked at. The last two tests open ports
 * through besideWindow, which must not hold up its caller.
 */
#include "app/sale/scale.h"

#include <gtest/gtest.h>

#include <QSemaphore>

#include "tests/support/flow.h"

using namespace zeq;

namespace {

// A weight of five characters, 15 blanks and a line feed before the carriage return make a frame
// of 22 bytes.
QByteArray frame(const QByteArray& weight) {
    return weight + QByteArray(15, ' ') + "\n\r";
}

/// A port that the test plays.
struct PlayedPort : SerialPort {
    // The port writes to the test's own bool, which thus shows how long the port lives. That bool
    // has to outlive the Scale, so it is declared first.
    explicit PlayedPort(bool& open) : open(open) { open = true; }
    ~PlayedPort() override { open = false; }
    bool& open;
};

}  // namespace

TEST(ScaleFrames, ReadsTheWeightField) {
    // A blank between digits, a weight of six characters or a line end the wrong way round gives
    // no reading at all. Junk before a frame doesn't spoil the frame.
    struct {
        QByteArray bytes;
        std::optional<qint64> grams;
    } const cases[] = {{frame("  250"), 250},
                       {frame(" -125"), -125},
                       {frame("30000"), 30000},
                       {frame("2 50 "), {}},
                       {frame("--125"), {}},
                       {frame("     "), {}},
                       {frame("12a45"), {}},
                       {frame("   250"), {}},
                       {"  250" + QByteArray(15, ' ') + "\r\n", {}},
                       {QByteArray(500, 'x') + "\n\r" + frame("    7"), 7}};
    for (const auto& one : cases) {
        const auto readings = ScaleFrames().take(one.bytes);
        ASSERT_EQ(readings.size(), one.grams ? 1u : 0u) << one.bytes.constData();
        if (!one.grams) continue;
        EXPECT_EQ(readings[0].grams, *one.grams);
    }
}

TEST(ScaleFrames, IsSteadyAfterThreeAlikeInWhateverPieces) {
    ScaleFrames frames;
    const QByteArray bytes = frame("  250").repeated(4) + frame("  251");
    QString steady;
    // The third and fourth 250 are steady, and the 251 begins the count again.
    for (const char byte : bytes)
        for (const auto& reading : frames.take(QByteArray(1, byte)))
            steady += reading.steady ? u'1' : u'0';
    EXPECT_EQ(steady, QStringLiteral("00110"));
}

TEST(ScaleFrames, WeightsHaveThreeDecimals) {
    EXPECT_EQ(kilogramText(1234), QStringLiteral("1.234"));
    // In whole numbers -50 / 1000 is 0, which has no sign, so a small negative weight is checked
    // too.
    EXPECT_EQ(kilogramText(-50), QStringLiteral("-0.050"));
    EXPECT_EQ(kilogramText(0), QStringLiteral("0.000"));
}

TEST(Scale, HoldsItsPortOnlyWhileSomebodyWatches) {
    ManualClock clock(Instant(0s));
    Observable<QString> port(QStringLiteral("COM3"));
    bool open = false, plugged = false;
    int attempts = 0;
    SerialPort::Take say;
    Scale scale(port, [&](const QString&, SerialPort::Take take) -> std::unique_ptr<SerialPort> {
        ++attempts;
        say = std::move(take);
        return plugged ? std::make_unique<PlayedPort>(open) : nullptr;
    });
    EXPECT_EQ(attempts, 0);
    {
        const Watch watching = scale.watch([] {});
        EXPECT_EQ(attempts, 1);
        // The attempt at the start of watching found no port. The second one comes 3 seconds
        // later, and the third 3 seconds after the loss.
        plugged = true;
        clock.advance(3s);
        EXPECT_TRUE(open);
        say(frame("  250"));
        settle();
        EXPECT_EQ(scale->reading, (ScaleReading{250, false}));

        say({});
        settle();
        EXPECT_FALSE(open) << "it was unplugged";
        EXPECT_EQ(scale->reading, std::nullopt);
        clock.advance(3s);
        EXPECT_TRUE(open);
    }
    EXPECT_FALSE(open);
    clock.advance(10s);
    EXPECT_EQ(attempts, 3) << "nobody watches: no further attempt";
}

// A port that belongs to the PC stays when the scale's cable is pulled.
TEST(Scale, ForgetsTheWeightOfAScaleThatFallsSilent) {
    ManualClock clock(Instant(0s));
    Observable<QString> port(QStringLiteral("COM3"));
    bool open = false;
    int openings = 0;
    SerialPort::Take say;
    Scale scale(port, [&](const QString&, SerialPort::Take take) {
        ++openings;
        say = std::move(take);
        return std::make_unique<PlayedPort>(open);
    });
    const Watch watching = scale.watch([] {});
    for (int i = 0; i < 5; ++i) {
        clock.advance(3s);
        say(frame("  250"));
        settle();
        EXPECT_EQ(scale->reading, (ScaleReading{250, i >= 2}));
    }
    EXPECT_EQ(openings, 1);
    // Gaps of 3 seconds kept the weight above, and 4 seconds of silence drop it. The port is then
    // opened once more, and not again in the minute that follows.
    clock.advance(4s);
    EXPECT_EQ(scale->reading, std::nullopt);
    clock.advance(1min);
    EXPECT_EQ(openings, 2) << "one that is switched off is left alone";
    say(frame("  300"));
    settle();
    EXPECT_EQ(scale->reading, (ScaleReading{300, false}));
}

TEST(Scale, AnswersWhenItSaysAnythingInTime) {
    Observable<QString> port(QStringLiteral("COM3"));
    bool open = false, speaks = true;
    Scale scale(port, [&](const QString&, SerialPort::Take take) -> std::unique_ptr<SerialPort> {
        if (speaks) take(frame("    0"));
        return std::make_unique<PlayedPort>(open);
    });
    EXPECT_TRUE(waitFor(scale.answers()));
    EXPECT_FALSE(open);
    speaks = false;
    ManualClock clock(Instant(0s));
    Started<bool> silent(scale.answers());
    // The question has to be waiting before the clock is moved, or the 4 seconds wouldn't count
    // for it.
    settle();
    clock.advance(4s);
    EXPECT_FALSE(waitFor(silent.answer()));
}

// A wireless one that is away holds up whoever opens it: the window goes on, and hears of it afterwards.
TEST(Scale, HearsLaterThatItsPortIsMissing) {
    std::atomic<int> lost = 0;
    const auto take = [&](const QByteArray& bytes) { lost += bytes.isEmpty(); };
    const auto port = besideWindow(SerialPort::open)(QStringLiteral("/no/such/port"), take);
    ASSERT_TRUE(port);
    until([&] { return lost == 1; });
}

TEST(Scale, APortThatOpensSlowlyHoldsUpNoOther) {
    // The semaphore is shared because the blocked opener may still use it when the test has
    // returned. If openings waited for one another, isTried would never be set.
    const auto away = std::make_shared<QSemaphore>();
    std::atomic<bool> isTried = false;
    const PortOpener open = besideWindow([away](const QString& name, const SerialPort::Take&) {
        if (name == QStringLiteral("phone")) away->acquire();
        return std::unique_ptr<SerialPort>();
    });
    const auto phone = open(QStringLiteral("phone"), [](const QByteArray&) {});
    const auto scale = open(QStringLiteral("scale"), [&](const QByteArray&) { isTried = true; });
    until([&] { return isTried.load(); });
    away->release();
}
