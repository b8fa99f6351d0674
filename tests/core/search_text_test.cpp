/*
 * Checks that names sort by the Mongolian alphabet, the same for QString and for UTF-8. By plain
 * character codes Ё would come before А, and Ө and Ү after Я.
 */
#include "app/core/search_text.h"

#include <gtest/gtest.h>

#include <QStringList>
#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

TEST(Names, StandInTheOrderOfTheAlphabet) {
    const QStringList inOrder{{},         u"2 давхар"_s, u"Latte"_s, u"А"_s,     u"аарц"_s,  u"Ая"_s,
                              u"Ель"_s,   u"Ёотон"_s,    u"Жимс"_s,  u"ом"_s,    u"Өндөг"_s, u"өрөм"_s,
                              u"Пицца"_s, u"Ус"_s,       u"Үзэм"_s,  u"Фанта"_s, u"Я"_s};
    QStringList names = inOrder;
    std::ranges::reverse(names);
    std::ranges::sort(names, nameIsBefore);
    EXPECT_EQ(names, inOrder);
    std::vector<std::string> stored;
    for (const QString& name : inOrder)
        stored.push_back(name.toStdString());
    EXPECT_TRUE(std::ranges::is_sorted(
        stored, [](std::string_view a, std::string_view b) { return compareNames(a, b) < 0; }));
    // Names that differ only in case still have a fixed order.
    EXPECT_NE(compareNames(u"Өндөг", u"өндөг"), std::strong_ordering::equal);
}

}  // namespace zeq
