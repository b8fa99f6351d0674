/*
 * Checks the ending sinceDay puts behind a date, which follows the last number as it is read in
 * Mongolian: day 1 takes -ээс, day 2 -оос and day 6 -гаас.
 */
#include "app/core/since_text.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {

TEST(SinceText, EndsAsTheDayIsReadAloud) {
    const std::pair<int, QString> cases[] = {{1, u"2026/12/01-ээс"_s},  {2, u"2026/12/02-оос"_s},
                                             {5, u"2026/12/05-аас"_s},  {6, u"2026/12/06-гаас"_s},
                                             {10, u"2026/12/10-аас"_s}, {20, u"2026/12/20-иос"_s},
                                             {30, u"2026/12/30-аас"_s}, {31, u"2026/12/31-ээс"_s}};
    for (const auto& [day, text] : cases)
        EXPECT_EQ(sinceDay({2026, 12, day}), text);
}

}  // namespace zeq
