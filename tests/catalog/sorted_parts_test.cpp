/*
 * Applies the same random removals and additions to SortedParts and to a std::set, and after each
 * of 300 rounds compares their size, their order and the answer to a search.
 */
#include "app/catalog/sorted_parts.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace zeq {
namespace {

TEST(SortedParts, HoldWhatAPlainListWouldHoldAfterAnyChanges) {
    // A fixed seed, so that a failure comes again.
    std::mt19937 random(7);
    std::set<int> plain;
    SortedParts<int> parts;
    for (int round = 0; round < 300; ++round) {
        // Few and many, and now and then nearly all.
        const int changes = round % 50 == 49 ? 3000 : int(random() % 40);
        // What is in goes and what isn't comes, so no number is in both lists; the sets hand them
        // over sorted and without duplicates.
        std::set<int> gone, come;
        for (int i = 0; i < changes; ++i) {
            const int number = int(random() % 4000);
            (plain.contains(number) ? gone : come).insert(number);
        }
        parts = parts.changed({gone.begin(), gone.end()}, {come.begin(), come.end()});
        for (const int number : gone)
            plain.erase(number);
        plain.insert(come.begin(), come.end());

        ASSERT_EQ(parts.size(), plain.size());
        ASSERT_TRUE(std::equal(parts.begin(), parts.end(), plain.begin(), plain.end()));
        // Numbers end at 3999, so a search from 4000 on must give end().
        const int wanted = int(random() % 4100);
        const auto found = parts.firstBehind([&](int number) { return number < wanted; });
        const auto expected = plain.lower_bound(wanted);
        ASSERT_EQ(found == parts.end(), expected == plain.end());
        if (expected != plain.end()) ASSERT_EQ(*found, *expected);
    }
}

}  // namespace
}  // namespace zeq
