/*
 * Checks how fitText sets a name into a box: it breaks the text into lines and scales it down
 * until it fits.
 */
#include "app/sale/ui/item_tile.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {

TEST(FitText, ShrinksAndBalances) {
    const TextStyle style{15, TextWeight::bold};
    const FittedText& little = fitText(u"Сүү"_s, style, {130, 60}, 1);
    EXPECT_EQ(little.lines, QStringList{u"Сүү"_s});
    EXPECT_EQ(little.scale, 1);
    const FittedText& two = fitText(u"Өглөөний цайны багц"_s, style, {130, 60}, 1);
    EXPECT_EQ(two.lines.size(), 2);
    const FittedText& low = fitText(u"Өглөөний цайны багц"_s, style, {130, 24}, 1);
    EXPECT_EQ(low.lines.size(), 1);
    // The style has size 15, so the scale may not fall below 0.8: the text stays at 12 or larger
    // even in a low box.
    EXPECT_GE(low.scale * 15, 12);
    // A long word shrinks before it breaks.
    const FittedText& word = fitText(u"Үйлчилгээний хураамж"_s, style, {95, 60}, 1);
    EXPECT_EQ(word.lines, (QStringList{u"Үйлчилгээний"_s, u"хураамж"_s}));
    EXPECT_LT(word.scale, 1);
}

}  // namespace zeq
