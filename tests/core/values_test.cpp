/*
 * Pins down the basic values: rounding and overflow, the texts of amounts, days and moments,
 * alarms, JSON fields and the removal of credentials from text. Most cases are tables of input and
 * expected result, chosen at the edges where a simpler way would go wrong. The alarm tests move a
 * manual clock by hand or let real time pass in the event loop.
 */
#include "app/core/values.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDeadlineTimer>

#include "app/core/clock.h"
#include "app/core/json.h"
#include "app/core/redaction.h"
#include "app/core/text.h"
#include "app/core/wrong_clock.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

constexpr qint64 largest = std::numeric_limits<qint64>::max();
constexpr qint64 smallest = std::numeric_limits<qint64>::min();

TEST(Values, ProductsRoundAndNeverOverflow) {
    // 333 × 1.5 is 499.5; halves go away from zero, so the negative price below gives -500.
    EXPECT_EQ(priceOf(Tugriks(333), Thousandths(1500)), Tugriks(500));
    EXPECT_EQ(priceOf(Tugriks(-333), Thousandths(1500)), Tugriks(-500));
    EXPECT_EQ(priceOf(Tugriks(largest), Thousandths(1000)), Tugriks(largest));
    EXPECT_EQ(priceOf(Tugriks(largest), Thousandths(1001)), std::nullopt);
    EXPECT_EQ(multiplyDivide(1, 1, 0), std::nullopt);
    // The result would be one more than the largest qint64, so there is none to give.
    EXPECT_EQ(multiplyDivide(smallest, 1, -1), std::nullopt);
    // -2.5 becomes -3, again away from zero.
    EXPECT_EQ(multiplyDivide(5, 1, -2), -3);
    // Unlike the products above, this rounds down: 1234.567 gives 1234, and a millionth below zero
    // gives a whole -1.
    EXPECT_EQ(toThousandths(Millionths(1'234'567)), Thousandths(1234));
    EXPECT_EQ(toThousandths(Millionths(-1)), Thousandths(-1));
}

TEST(Values, TextsOfMoneyAndQuantities) {
    // -100 must get no space behind its minus, and the smallest value has no positive counterpart
    // in qint64 to format instead.
    const std::pair<qint64, const char*> money[] = {{0, "0 ₮"},
                                                    {950, "950 ₮"},
                                                    {1'234'567, "1 234 567 ₮"},
                                                    {-25'000, "-25 000 ₮"},
                                                    {-1, "-1 ₮"},
                                                    {-100, "-100 ₮"},
                                                    {smallest, "-9 223 372 036 854 775 808 ₮"}};
    for (const auto& [value, text] : money)
        EXPECT_EQ(formatMoney(Tugriks(value)), QString::fromUtf8(text));
    // Zeros at the end go, those inside stay. -1 has a whole part of zero and must still show its
    // minus.
    const std::pair<qint64, const char*> quantities[] = {{0, "0"},        {1000, "1"},     {1250, "1.25"},
                                                         {1005, "1.005"}, {-2500, "-2.5"}, {-1, "-0.001"}};
    for (const auto& [value, text] : quantities) {
        EXPECT_EQ(formatThousandths(Thousandths(value)), QString::fromUtf8(text));
    }
}

TEST(Values, DecimalTextsAreReadWholeOrNotAtAll) {
    // Up to twelve digits before the point and six behind it; the last text uses them all. Spaces
    // around the number, a plus and leading zeros are accepted.
    const std::pair<const char*, qint64> good[] = {{" 2.000001 ", 2'000'001},
                                                   {"+3", 3'000'000},
                                                   {"-0.25", -250'000},
                                                   {"007.1", 7'100'000},
                                                   {"999999999999.999999", 999'999'999'999'999'999}};
    for (const auto& [text, value] : good) {
        EXPECT_EQ(parseDecimalMillionths(QString::fromUtf8(text)), Millionths(value)) << text;
    }
    // Among these are thirteen digits, seven decimals, a point without digits on one side, and a
    // digit of another script.
    for (const char* bad : {"1.", ".5", "1,5", "1 000", "1e3", "1234567890123", "0.1234567", "", "٣"}) {
        EXPECT_EQ(parseDecimalMillionths(QString::fromUtf8(bad)), std::nullopt) << bad;
    }
}

TEST(Text, AFormMustFitTheWholeText) {
    // A plain search would be content with the first alternative, "a", inside "ab", and $ also
    // matches before a final newline. The whole text has to fit, so "ab" passes and "bb\n"
    // doesn't.
    const QRegularExpression form(u"a|ab|b+$"_s);
    for (const char* good : {"a", "ab", "bb"})
        EXPECT_TRUE(matchesWhole(form, QString::fromUtf8(good))) << good;
    for (const char* bad : {"", "abb", "a\n", "bb\n", "xa"}) {
        EXPECT_FALSE(matchesWhole(form, QString::fromUtf8(bad))) << bad;
    }
}

TEST(Clock, DaysAreUlaanbaatars) {
    // Ulaanbaatar is eight hours ahead of UTC, so 16:30 on the last day of 2026 is already 00:30
    // on the first of January there.
    const auto moment = parseIso(u"2026-12-31T16:30:00Z"_s);
    ASSERT_TRUE(moment);
    EXPECT_EQ(businessDay(*moment), QDate(2027, 1, 1));
    EXPECT_EQ(minuteOfDay(*moment), 30);
    EXPECT_EQ(startOfDay(QDate(2027, 1, 1)), *moment - 30min);
    EXPECT_EQ(parseIso(u"2027-01-01T00:30:00.5+08:00"_s), *moment + 500ms);
    EXPECT_EQ(isoText(*moment), u"2026-12-31T16:30:00.000Z");
    for (const char* bad :
         {"yesterday", "2026-02-30T00:00:00Z", "2026-01-01T25:00:00Z", "2026-01-01T00:00:00Z\n"}) {
        EXPECT_EQ(parseIso(QString::fromUtf8(bad)), std::nullopt) << bad;
    }
}

TEST(Clock, AlarmsRingInTheirOrderAndNotAfterTheirEnd) {
    ManualClock clock(Instant(0ms));
    QString rung;
    Alarm late, early, cancelled;
    // A single advance rings all three. The early alarm sets itself again inside its own callback,
    // and that second counts from the moment it rang: b comes at 2s, before c at 3s, not after the
    // whole 10s.
    late.set(3s, [&] { rung += u'c'; });
    early.set(1s, [&] {
        rung += u'a';
        early.set(1s, [&] { rung += u'b'; });
    });
    cancelled.set(2s, [&] { rung += u'x'; });
    cancelled.cancel();
    clock.advance(10s);
    EXPECT_EQ(rung, u"abc");
}

TEST(Clock, AlarmsRingThoughThePcsClockIsSetBackByWeeks) {
    bool rang = false;
    Alarm alarm;
    alarm.set(20ms, [&] { rang = true; });
    // Set back only after the alarm was set. An alarm that waited for a time of day would now ring
    // a month late; the loop below gives it five real seconds.
    setClockWrong(-30 * 24h);
    for (const QDeadlineTimer end(5000); !rang && !end.hasExpired();)
        QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
    EXPECT_TRUE(rang);
    // The shift isn't bound to this test, so it has to be undone for those that follow.
    setClockWrong(0ms);
}

TEST(Json, FieldsNameWhatIsWrong) {
    // 5.0 is written with a point but is whole, so it reads as an integer. The second q is a
    // number where a quantity must be text.
    const Json json = Json::parse(R"({"a":{"n":5.0,"t":"x","list":[{"q":"1.5"},{"q":1}]}})");
    const Fields fields(json, u"product"_s);
    EXPECT_EQ(fields.object("a").integer("n"), 5);
    EXPECT_EQ(fields.object("a").objects("list")[0].quantity("q"), Millionths(1'500'000));
    // Gives the path named by the exception, or "nothing" when the read succeeds, so that a
    // missing exception shows up as a wrong path.
    const auto pathOf = [](const std::function<void()>& read) {
        try {
            read();
        } catch (const FeedFormatException& wrong) {
            return wrong.path();
        }
        return u"nothing"_s;
    };
    EXPECT_EQ(pathOf([&] { fields.object("a").objects("list")[1].quantity("q"); }), u"product.a.list[1].q");
    EXPECT_EQ(pathOf([&] { fields.text("missing"); }), u"product.missing");
    // Read leniently, a text in the place of an optional integer counts as absent.
    EXPECT_EQ(Fields(json, {}, Fields::lenient).object("a").optionalInteger("t"), std::nullopt);
}

TEST(Redaction, CredentialsLeaveNoTrace) {
    // Only the secret value goes; names, spacing and neighbouring fields stay. An escaped quote
    // doesn't end a password, and a pin is also found in JSON that is itself a string inside JSON.
    const std::pair<const char*, const char*> cases[] = {
        {"Authorization: Bearer abc.def_12", "Authorization: [REDACTED]"},
        {"Bearer abcdefg", "Bearer abcdefg"},
        {"with zeq_dev_a-1 inside", "with [REDACTED] inside"},
        {R"({"pin":"1234","name":"Бат"})", R"({"pin":"[REDACTED]","name":"Бат"})"},
        {R"({"new_password":"a\"b","join_key": "x","key":"y"})",
         R"({"new_password":"[REDACTED]","join_key": "[REDACTED]","key":"y"})"},
        {R"({"body":"{\"pin\":\"1234\",\"a\":1}"})", R"({"body":"{\"pin\":\"[REDACTED]\",\"a\":1}"})"},
        {"hash $argon2id$v=19$m=1,t=1,p=4$c2FsdA$aGFzaA end", "hash [REDACTED] end"},
    };
    for (const auto& [text, clean] : cases)
        EXPECT_EQ(redacted(QString::fromUtf8(text)), QString::fromUtf8(clean));
}

}  // namespace
}  // namespace zeq
