/*
 * Checks the measuring and wrapping of text against each other: the widths that textWidth() gives
 * serve as the yardstick for the estimates and as the room into which wrappedText() must fit its
 * lines. No width is written down as a number, so the checks hold whatever the font's exact
 * measures are.
 */
#include "app/text/text_painting.h"

#include <gmock/gmock.h>

#include "app/core/literals.h"

namespace zeq {

TEST(TextPainting, FiguresInCellsAreEquallyWide) {
    const TextStyle plain{.size = 16};
    const TextStyle cells = withTabularFigures(plain);
    // Without cells a 1 must be narrower than an 8, or the equality below would prove nothing
    // about them.
    EXPECT_LT(textWidth(u"111"_s, plain), textWidth(u"888"_s, plain));
    EXPECT_DOUBLE_EQ(textWidth(u"1 111"_s, cells), textWidth(u"8 888"_s, cells));
}

TEST(TextPainting, EstimatesAreCloseToTheExactWidth) {
    for (const TextStyle& style : {TextStyle{.size = 14}, TextStyle{.size = 14, .tabular = true}}) {
        for (const QString& text : {u"Өргөө Үнэ"_s, u"1 234 567 ₮"_s, u"Milk 2.5%"_s}) {
            EXPECT_NEAR(estimatedTextWidth(text, style), textWidth(text, style), 2) << text.toStdString();
        }
    }
}

TEST(TextPainting, WrapsAndEndsTheLastLineWithAnEllipsis) {
    const TextStyle style{.size = 14};
    const QString text = u"нэг хоёр гурав дөрөв тав зургаа долоо найм"_s;
    const double width = textWidth(u"нэг хоёр гурав"_s, style) + 1;
    const QStringList all = wrappedText(text, style, width);
    EXPECT_EQ(all.join(u' '), text);
    EXPECT_GE(all.size(), 3);
    const QStringList two = wrappedText(text, style, width, 2);
    // Stops the test here on a wrong count, because two[1] is read next.
    ASSERT_EQ(two.size(), 2);
    EXPECT_TRUE(two[1].endsWith(u'…'));
    EXPECT_LE(textWidth(two[1], style), width + 0.5);
    // The empty paragraph between two line breaks stays as an empty line.
    EXPECT_EQ(wrappedText(u"a\n\nb"_s, style, 100), (QStringList{u"a"_s, {}, u"b"_s}));
    // There is room for the 2, yet it goes to the next line with its unit.
    const double room = textWidth(u"Сургалт · 2"_s, style) + 3;
    EXPECT_EQ(wrappedText(u"Сургалт · 2 ц · 30 мин"_s, style, room).front(), u"Сургалт ·"_s);
}

TEST(TextPainting, WordsBreakOnlyWhenShrinkingDoesNotHelp) {
    const TextStyle style{.size = 14};
    const double word = textWidth(u"Орлогоос"_s, style);
    // At 0.8 of its width the word stays whole; at 0.4 it is split.
    EXPECT_EQ(wrappedText(u"Орлогоос тооцно"_s, style, word * 0.8),
              (QStringList{u"Орлогоос"_s, u"тооцно"_s}));
    EXPECT_GT(wrappedText(u"Орлогоос"_s, style, word * 0.4).size(), 1);
}

}  // namespace zeq
